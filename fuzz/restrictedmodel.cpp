// Restrictions that a model starts with. The user then chooses what is restricted, and reads why he can't.
#include "datamodel/restrictions/cbrservices.h"
#include "printer.h"

namespace {

using namespace drv;

// Starts a model that has two choices for sides and takes the input as its restrictions, then sets
// each choice and asks for the messages.
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagValueEnum kChoices[] = {ValueNamed(kSides, "one-sided"),
                                     ValueNamed(kSides, "two-sided-long-edge")};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            // The choices are added before the restrictions are imported, which may refer to them.
            Capabilities(integrator).Add(kSides, {kChoices[0], kChoices[1]});
            integrator.ImportCBRs(ByteBuffer(data, size));
        },
        DataModel::kWithoutHandlers);
    auto sides = model.services.GetOptionFeature(FeatureIdWithContext(kSides));
    // Both choices get their turn, so a restriction on either one can show in the message.
    for (tagValueEnum const choice : kChoices) {
        sides.SetValue(choice);
        sides.GetOptionCapabilities().GetCombinedOptionCbrButtonMsg();
    }
    model.manager.GetCbrServices().GetCbrReportForUi();
    return 0;
}
