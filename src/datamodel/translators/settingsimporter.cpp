/*
 * Walks a source list depth first and hands what it finds to one import state, which decides what
 * enters the destination; the overload for whole trees starts the same walk at both top lists.
 */
#include "datamodel/translators/settingsimporter.h"

namespace drv {

namespace {

void ImportMembers(ListValue const& list, SingleSettingsImportState& import) {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        auto const& id = member.GetAttributeIdAsSharedPtr();
        AttributeValue const& value = *member.GetAttributeValuePtr();
        // Values are cloned because the state takes ownership and the source must stay as it is.
        // CloseList belongs only to a list that OpenList has accepted; a refused one is skipped
        // with its members.
        if (!value.IsList()) {
            import.ImportNewAttribute(id, value.Clone());
        } else if (import.OpenList(id, value.GetAttributeValueType(), value.IsSpecified())) {
            ImportMembers(value.GetListValue(), import);
            import.CloseList();
        }
    }
}

}  // namespace

void SettingsImporter::ImportSettings(Settings const& source, ImportOptions const& options) {
    // Importing a tree into itself would change lists while they are being walked.
    if (&source == &destination_) return;
    ImportSettings(source.GetListOfAttributes(), FeatureIdWithContext(), destination_.GetListOfAttributes(),
                   options);
}

void SettingsImporter::ImportSettings(ListOfAttributes const& source, SettingIdWithContext const& path,
                                      ListOfAttributes& collection, ImportOptions const& options) {
    ExecutionContextLifetime const context({0, "SettingsImporter::ImportSettings"});
    SingleSettingsImportState import(destination_, GetAttributeFilter(), options, path, collection);
    ImportMembers(source, import);
    import.Finish();
}

}  // namespace drv
