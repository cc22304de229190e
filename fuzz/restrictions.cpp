// Replies in which printers say what a user may not print.
#include "base/product.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/restrictions/cbrconstraints.h"
#include "datamodel/restrictions/cbrtexts.h"
#include "datamodel/restrictions/cbrtranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/policies.h"

namespace {

using namespace drv;

// Takes the constraints that StateConstraints states and drops them, as only the way there is
// tried here.
struct Constraints final : IConstraintsIntegratorMkII {
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const&) override {}
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    // Static, so the texts are loaded once and serve every input of the process.
    static ProductStringLoader const texts{ProductData()};
    Policies const policies;
    FeatureChangeObserverManager changes("Changes");
    Settings reply(
        SettingsContext(SETTINGS_CBRS, {.changes = changes, .policies = policies}, IOECONTEXT_EXCLUSIVE));
    ByteBuffer document(data, size);
    CbrTranslator::NoteArrival(document);
    // A document that can't be parsed is an ordinary outcome and ends the run here. Other
    // exceptions are not caught, so they show up as failures.
    try {
        CbrTranslator translator(reply);
        translator.ImportFromBuffer(document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        ByteBuffer written;
        translator.ExportToBuffer(written, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    } catch (KpifParseException const&) {
        return 0;
    }
    Constraints constraints;
    // The time and the clock difference are fixed, so that the outcome hangs on the input and not
    // on when it is run. The list is read from the tree that the import has filled.
    CbrList const list = ReadCbrList(reply, {.application = {}, .now = {}, .clockDifference = 12345});
    StateConstraints(list, constraints);
    Describe(list, false, texts);
    return 0;
}
