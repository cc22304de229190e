// Job tickets that are read into a job. What was read is written and read again.
//
// Exceptions may be alike in a ticket and not in the job, which tells an empty collection from none. They
// become one when the ticket is read again, and stay so.
#include "datamodel/translators/xml/kpifparseexception.h"
#include "datamodel/translators/xml/kpiftranslator.h"
#include "printer.h"

namespace {

using namespace drv;

ByteBuffer Rewrite(FeatureServices& services, ByteBuffer const& ticket) {
    auto const translator = services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES);
    translator->ImportFromBuffer(ticket, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    ByteBuffer written;
    translator->ExportToBuffer(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    return written;
}

std::string GetWithoutExceptions(ByteBuffer const& ticket) {
    std::string text(ticket.View());
    std::size_t const from = text.find("<page-overrides"), to = text.find("</page-overrides>");
    return to == std::string::npos ? text : text.erase(from, to - from);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    static DataModel model(StatePrinter);
    try {
        ByteBuffer const written = Rewrite(model.services, ByteBuffer(data, size));
        ByteBuffer const again = Rewrite(model.services, written);
        if (GetWithoutExceptions(again) != GetWithoutExceptions(written)) std::abort();
        if (again != written && Rewrite(model.services, again) != again) std::abort();
    } catch (KpifParseException const&) {
    }
    return 0;
}
