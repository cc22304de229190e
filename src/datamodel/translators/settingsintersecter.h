// Leaves in one list of a settings tree only what another one holds, too. Used when several settings are
// shown as one: where they differ, nothing is specified.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/translators/attributetranslator.h"

namespace drv {

class SettingsIntersecter final : public AttributeTranslator {
public:
    SettingsIntersecter(std::unique_ptr<AttributeFilter> filter, Settings& settings)
        : AttributeTranslator(std::move(filter)), settings_(settings) {}

    // Both paths lead to lists of the same kind; the reference may be missing. Members of collections become
    // unspecified when the reference lacks them or has another value, and items of lists of values go.
    void IntersectSettings(SettingIdWithContext const& reference, SettingIdWithContext const& target);

private:
    // Observers may change the tree as soon as they hear of a difference: they wait until all are found.
    struct Differences {
        std::vector<std::unique_ptr<SettingIdWithContext>> settings;
        std::vector<std::pair<std::unique_ptr<SettingIdWithContext>, std::vector<ListOfValuesItemId>>> items;
    };

    void Compare(SettingIdWithContext const& path, ListValue const& target, ListValue const* reference,
                 Differences& differences) const;

    Settings& settings_;
};

}  // namespace drv
