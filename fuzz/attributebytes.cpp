// Stored settings that are taken into a settings tree, as they are and as if they were whole.
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/policies.h"

namespace {

using namespace drv;

Policies const policies;

void Import(AttributeBytesRawList const& list, ImportListOfValuesActionEnum action) {
    FeatureChangeObserverManager changes("Changes");
    Settings settings(
        SettingsContext(SETTINGS_CURRENT, {.changes = changes, .policies = policies}, IOECONTEXT_INCLUSIVE));
    FeatureIdWithContext const copies(tagFeatureEnum{43}), pages(tagFeatureEnum{188});
    settings.SetIntegerValue(copies, 7);
    settings.SetRangeOfIntegerValues(pages, {{2, 4}});
    AttributeBytesListTranslator translator(std::make_unique<AllFeaturesAttributeFilter>(
                                                policies, IOECONTEXT_EXCLUSIVE, AttributeFilter::kAllValues),
                                            settings);
    translator.ImportSettings(list, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
    translator.ExportSettings();
    // What can't be trusted takes nothing away.
    if (list.IsDamaged() && !(settings.IsSpecified(copies) && settings.GetNumberOfListItems(pages) > 0))
        std::abort();
}

// The same attributes in a list that passes for whole: one that stands in another has no checksum.
AttributeBytesRawList MakeWhole(AttributeBytesRawList const& list) {
    AttributeBytesRawList outer;
    outer.AddAttributeBytes({AttributeBytesFeatureId{}, AttributeBytesListValue{true, list}});
    AttributeBytes attribute;
    std::size_t position = 0;
    outer.Read(position, attribute);
    return std::get<AttributeBytesListValue>(attribute.value).members;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    AttributeBytesRawList const stored(ByteBuffer(data, size));
    AttributeBytesRawList const whole = MakeWhole(stored);
    Import(stored, E_ACTION_REPLACE);
    for (auto const action : {E_ACTION_REPLACE, E_ACTION_ADD, E_ACTION_MERGE}) Import(whole, action);
    AttributeBytesNameSpaces const spaces(ByteBuffer(data, size));
    spaces.GetNameSpaceAttributes(SETTINGS_CURRENT);
    return 0;
}
