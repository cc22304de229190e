// States of whole models that are restored. What was restored is saved and restored again.
//
// What a damaged state lacks, handlers may add once more when it comes again. Then it stays the same.
#include "printer.h"

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    using namespace drv;
    DataModelManager& model = GetModel();
    auto const restore = [&model](ByteBuffer const& state) {
        model.ImportDataModelState(state, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        return model.ExportDataModelState();
    };
    ByteBuffer const saved = restore(ByteBuffer(data, size)), again = restore(saved);
    if (again != saved && restore(again) != again) std::abort();
    return 0;
}
