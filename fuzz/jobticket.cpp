// Job tickets that are read into a job. What was read is written and read again.
#include "datamodel/translators/xml/kpifparseexception.h"
#include "datamodel/translators/xml/kpiftranslator.h"
#include "drvmodel/support/datamodel.h"

namespace {

using namespace drv;

constexpr tagFeatureEnum kSpecialPages[] = {FeatureNamed("cover-front"), FeatureNamed("cover-back"),
                                            FeatureNamed("insert-sheet"), FeatureNamed("page-overrides")};

void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(FeatureNamed("copies"), RangeOfInteger(1, 99)).Add(kMediaCollection);
    for (tagFeatureEnum const page : kSpecialPages) {
        Capabilities(integrator).Add(page);
        Capabilities(integrator, FeatureIdWithContext(page)).Add(kMediaCollection);
    }
}

ByteBuffer Rewrite(FeatureServices& services, ByteBuffer const& ticket) {
    auto const translator = services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES);
    translator->ImportFromBuffer(ticket, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    ByteBuffer written;
    translator->ExportToBuffer(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    return written;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    static DataModel model(StatePrinter);
    try {
        ByteBuffer const written = Rewrite(model.services, ByteBuffer(data, size));
        if (Rewrite(model.services, written) != written) std::abort();
    } catch (KpifParseException const&) {
    }
    return 0;
}
