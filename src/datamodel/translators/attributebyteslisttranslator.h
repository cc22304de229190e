// Turns the settings of a tree into attribute bytes, the form in which they are stored, and takes such a list
// back into the tree.
#pragma once

#include "base/attributebytes.h"
#include "datamodel/translators/attributetranslator.h"
#include "datamodel/translators/importstate.h"

namespace drv {

class AttributeBytesListTranslator final : public AttributeTranslator {
public:
    // With notices, each import is a mass set: observers hear of it at its end, and one undo takes it back.
    AttributeBytesListTranslator(std::unique_ptr<AttributeFilter> filter, Settings& settings,
                                 IMassSets* notices = nullptr)
        : AttributeTranslator(std::move(filter)), settings_(settings), notices_(notices) {}

    AttributeBytesRawList ExportSettings() const;
    // Attributes that this version doesn't know are passed over. What can still be read of a damaged list is
    // laid over the settings; see importstate.h.
    void ImportSettings(AttributeBytesRawList const& list, SourceOfTranslatorDataEnum source,
                        ImportListOfValuesActionEnum action);

private:
    bool ExportAttributeList(ListValue const& list, SettingIdWithContext const& path,
                             AttributeBytesRawList& out) const;
    void ImportIntoTree(AttributeBytesRawList const& list, SourceOfTranslatorDataEnum source,
                        ImportListOfValuesActionEnum action);
    void ImportAttributeBytesList(AttributeBytesRawList const& list, SingleSettingsImportState& import) const;

    Settings& settings_;
    IMassSets* const notices_;
};

}  // namespace drv
