// A settings tree with 1,400 settings, for those who store and read them.
#pragma once

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/policies.h"

namespace drv {

// Trees and filters of one model are given the same policies, so a filter fits the trees made
// beside it.
class Model {
public:
    Settings MakeTree() {
        return Settings(SettingsContext(SETTINGS_CURRENT, {.changes = changes_, .policies = policies_},
                                        IOECONTEXT_EXCLUSIVE));
    }
    // Looks at each setting.
    std::unique_ptr<AttributeFilter> MakeFilter() {
        return std::make_unique<AllFeaturesAttributeFilter>(policies_, IOECONTEXT_EXCLUSIVE,
                                                            AttributeFilter::kAllValues);
    }
    // Every built-in setting that holds an option, a number or a text, and some of them again in an insert.
    Settings MakeFullTree() {
        // Counts only attributes that were really added, and the tree is returned in the middle of
        // a pass as soon as the number is reached.
        constexpr std::size_t kSettings = 1400;
        Settings settings = MakeTree();
        std::size_t count = 0;
        // The first pass over the table fills the top level. When the table runs out, list is
        // pointed into an insert and the next pass goes there.
        ListOfAttributes* list = &settings.GetListOfAttributes();
        while (true) {
            for (FeatureRow const& row : FeatureRows()) {
                if (row.IsList() || IsMemberOfMediaCollection(row.number)) continue;
                // A row whose syntax has no sample value gives null and isn't counted.
                if (auto value = MakeValue(row.syntax)) {
                    list->AddAttribute(std::make_unique<Attribute>(FeatureId(row.number), std::move(value)));
                    if (++count == kSettings) return settings;
                }
            }
            FeatureIdWithContext const insert(FeatureId(tagFeatureEnum{200}), ListOfValuesItemId(0));
            // The new list is handed over to the tree, so it has to be looked up again before it
            // can be filled.
            settings.SetValue(insert, std::make_unique<ListOfAttributes>());
            list = static_cast<ListOfAttributes*>(const_cast<ListValue*>(settings.FindListValue(insert)));
        }
    }

private:
    // Gives the same value for every setting of a syntax, so all full trees have equal content.
    static std::unique_ptr<AttributeValue> MakeValue(AttributeValueEnum syntax) {
        switch (syntax) {
            case AVTE_OPTION:
                return std::make_unique<OptionValue>(ValueId(tagValueEnum{5421}));
            case AVTE_INTEGER:
                return std::make_unique<IntegerValue>(7);
            case AVTE_STRING:
                return std::make_unique<StringValue>("a text");
            case AVTE_BOOLEAN:
                return std::make_unique<BooleanValue>(true);
            default:
                return nullptr;
        }
    }

    FeatureChangeObserverManager changes_{"Changes"};
    Policies policies_;
};

}  // namespace drv
