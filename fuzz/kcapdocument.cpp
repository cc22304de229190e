// Documents in which printers describe themselves, and those in which they answer.
#include "datamodel/translators/xml/kcaptranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/policies.h"

// Imports the input into new settings trees, exports them, and merges the export into the same
// trees, once for each kind of contents.
extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    using namespace drv;
    ByteBuffer const document(data, size);
    for (auto const contents : {EKCAP_DRIVER, EKCAP_KSDF}) {
        // Made anew in each round, so that the second kind of contents doesn't start with what the
        // first left behind.
        Policies const policies;
        FeatureChangeObserverManager changes("Changes");
        auto const makeTree = [&](SettingsEnum settings) {
            return Settings(
                SettingsContext(settings, {.changes = changes, .policies = policies}, IOECONTEXT_INCLUSIVE));
        };
        Settings capabilities = makeTree(SETTINGS_CAPABILITIES), defaults = makeTree(SETTINGS_DEFAULT),
                 current = makeTree(SETTINGS_CURRENT);
        // One tree of defaults fills three of the five places, so whatever goes to any of these
        // ends up together.
        KcapTranslator translator(contents, {capabilities, defaults, defaults, defaults, current},
                                  EKCAP_FULLY_POPULATE_ON_IMPORT);
        // A document that can't be parsed is an expected outcome: it skips the rest of this round,
        // and the loop goes on.
        try {
            translator.ImportFromBuffer(document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
            ByteBuffer written;
            translator.ExportToBuffer(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
            translator.ImportFromBuffer(written, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_MERGE);
        } catch (KpifParseException const&) {
        }
    }
    return 0;
}
