// Copies settings from one tree into another. See importstate.h for what becomes of the other settings there.
#pragma once

#include "datamodel/translators/attributetranslator.h"
#include "datamodel/translators/importstate.h"

namespace drv {

class SettingsImporter final : public AttributeTranslator {
public:
    SettingsImporter(std::unique_ptr<AttributeFilter> filter, Settings& destination)
        : AttributeTranslator(std::move(filter)), destination_(destination) {}

    void ImportSettings(Settings const& source, ImportOptions const& options);
    // The members of a collection, into the collection of the destination to which the path leads.
    void ImportSettings(ListOfAttributes const& source, SettingIdWithContext const& path,
                        ListOfAttributes& collection, ImportOptions const& options);

private:
    Settings& destination_;
};

}  // namespace drv
