// Folders that describe printers. A model starts with each. In the input, a line "== name" begins a file.
#include <fstream>

#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "deviceinterface/deviceinterface.h"
#include "platform/files.h"

namespace {

using namespace drv;

// Starts a model from a folder made of the input: WriteFiles cuts the input into four files,
// ProductData is made from their folder, and the device built on it fills the model. The folder
// stays from run to run, but all four files are written anew each time.
constexpr std::string_view kMark = "== ";

void WriteFiles(std::filesystem::path const& folder, std::string_view input) {
    for (std::string_view const name : {"product.ini", "settings.ini", "constraints.xml", "autoconfig.txt"}) {
        std::string const heading = std::string(kMark).append(name).append("\n");
        std::size_t const at = input.find(heading);
        // A file that the input doesn't name is written empty, which also wipes what an earlier
        // run put there.
        std::string_view const file = at == input.npos ? "" : input.substr(at + heading.size());
        // The file ends at the next mark, or with the input: "== settings.ini", "A=1", "==
        // product.ini" on three lines leaves "A=1" and its line break in settings.ini. The stream
        // closes with this statement, so the file is complete before it is read.
        std::ofstream(folder / name) << file.substr(0, file.find(kMark));
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    static std::filesystem::path const folder = platform::StateFolder() / "products" / "EC20";
    platform::MakeFolder(folder);
    WriteFiles(folder, {reinterpret_cast<char const*>(data), size});
    ProductData product(folder);
    ProductStringLoader const texts(product);
    DataModelManager model(DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, false, false);
    DeviceInterface device("Office", "", nullptr, DeviceInterface::kNoBidi, 0, product, "");
    std::vector<DataSource*> sources{&device};
    model.PopulateFromSourceData(sources, true);
    return 0;
}
