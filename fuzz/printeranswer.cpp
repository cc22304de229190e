// Answers of printers that a running model takes over: how the printer is, and what a job can have.
#include "printer.h"

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    using namespace drv;
    constexpr tagValueEnum kGetAttributes = ValueNamed(FeatureNamed("operation-id"), "11");
    DataModelManager& model = GetModel();
    ByteBuffer const answer(data, size);
    model.ImportKsdfDocument(answer, true, {}, {}, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    model.ImportKsdfDocument(answer, true, {"job-template"}, ValueId(kGetAttributes),
                             E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    return 0;
}
