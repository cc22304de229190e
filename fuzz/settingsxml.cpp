// Settings in XML documents that are taken into a settings tree. What was read is written and read again.
#include "datamodel/translators/filters/featuresetfilters.h"
#include "datamodel/translators/xml/attributetranslatorforxml.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/policies.h"

namespace {

using namespace drv;

constexpr XmlDocumentKind kSettings{.driverData = DriverVersionAttributes::KODD_KSDF,
                                    .emptyDocument = "<s/>"};

// Builds a settings tree of its own for each call, so nothing of one document can reach the output
// of another. A KpifParseException goes through to the caller.
ByteBuffer Rewrite(ByteBuffer const& document, ImportListOfValuesActionEnum action) {
    Policies const policies;
    FeatureChangeObserverManager changes("Changes");
    Settings settings(
        SettingsContext(SETTINGS_CURRENT, {.changes = changes, .policies = policies}, IOECONTEXT_INCLUSIVE));
    AttributeTranslatorForXml translator(std::make_unique<AllFeaturesAttributeFilter>(
                                             policies, IOECONTEXT_EXCLUSIVE, AttributeFilter::kAllValues),
                                         settings, kSettings);
    translator.ImportFromBuffer(document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
    ByteBuffer written;
    translator.ExportToBuffer(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    return written;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    try {
        // The first pass settles the form of the document. The second reads that form into a new,
        // equally empty tree, so merging has to give the same bytes as replacing did. The input
        // itself is not compared, since it may be written in another way, with other spacing for
        // instance.
        ByteBuffer const written = Rewrite(ByteBuffer(data, size), E_ACTION_REPLACE);
        if (Rewrite(written, E_ACTION_MERGE) != written) std::abort();
    } catch (KpifParseException const&) {
    }
    return 0;
}
