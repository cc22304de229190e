// Copying and comparing collections within a settings tree.
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "datamodel/translators/settingsimporter.h"
#include "datamodel/translators/settingsintersecter.h"

namespace drv {

namespace {

// Source values are cloned out of the tree before the target is touched, so a copy reads a stable
// value even where source and target overlap. Copies of collections end in CopyMembers, which
// makes the target if need be, settles whether it is specified, and then lets a SettingsImporter
// write the members. Its isLaidOver flag tells overlaying from replacing. Assignment and the
// intersection of lists are handed to an importer or an intersecter that works on this tree.
bool NamesCollection(SettingIdWithContext const& path) {
    SettingId const& setting = path.GetSetting();
    return setting.IsValidSyntax(AVTE_LISTOFATTRIBUTES) &&
           (path.NamesListItem() || setting.GetUniqueSyntax() == AVTE_LISTOFATTRIBUTES);
}

}  // namespace

// The services in the context are const and can't be assigned, so the values are imported and this
// tree keeps its own context.
Settings& Settings::operator=(Settings const& other) {
    SettingsImporter(std::make_unique<AllFeaturesAttributeFilter>(GetFeaturePolicies(), GetContextFilter(),
                                                                  AttributeFilter::kAllValues),
                     *this)
        .ImportSettings(other, {});
    return *this;
}

void Settings::CopyListOfAttributes(SettingIdWithContext const& source, SettingIdWithContext const& target,
                                    SettingIds const& excluded) {
    if (!NamesCollection(source) || !NamesCollection(target)) return;
    // Without a clone an empty collection stands in for the source, which empties the target
    // except for its excluded members.
    auto const value = CloneAttributeValue(source);
    CopyMembers(value ? static_cast<ListOfAttributes const&>(*value) : ListOfAttributes(), target, excluded,
                false);
}

void Settings::CopyAttributeValue(SettingIdWithContext const& source, SettingIdWithContext const& target,
                                  SettingIds const& excluded) {
    auto value = CloneAttributeValue(source);
    if (!value) return;
    if (value->GetAttributeValueType() == AVTE_LISTOFATTRIBUTES) {
        if (NamesCollection(target))
            CopyMembers(static_cast<ListOfAttributes const&>(*value), target, excluded, true);
    } else if (value->IsSpecified()) {
        // Plain values and lists are written whole; `excluded` matters for collections alone.
        SetValue(target, std::move(value));
    }
}

void Settings::CopyMembers(ListOfAttributes const& members, SettingIdWithContext const& target,
                           SettingIds const& excluded, bool isLaidOver) {
    MassSet reports(*this);
    bool const isNew = !FindListValue(target);
    if (isNew)
        AddSetting(target, std::make_unique<ListOfAttributes>(), [](AttributeValue&) { /* it stays */ });
    // An unspecified source that is laid over an existing, specified target leaves it specified.
    // In CopyListOfAttributes the same source makes the target unspecified.
    if (isNew || !isLaidOver || members.IsSpecified()) SetIsSpecified(target, members.IsSpecified());
    // Looked up after the steps above, which may have made the attribute. The cast below needs a
    // collection, so an absent attribute or another kind of value ends the copy here.
    Attribute* const attribute = FindAttribute(target);
    if (attribute && attribute->GetAttributeValuePtr()->GetAttributeValueType() == AVTE_LISTOFATTRIBUTES) {
        auto filter = std::make_unique<CustomAttributeFilter>(GetFeaturePolicies(), GetContextFilter(),
                                                              IOEFE_EXCLUSIVE);
        filter->SetImportRule({.settings = {excluded.begin(), excluded.end()}});
        SettingsImporter(std::move(filter), *this)
            .ImportSettings(members, target,
                            static_cast<ListOfAttributes&>(*attribute->GetAttributeValuePtr()),
                            {.isLaidOver = isLaidOver});
    }
    reports.Close();
}

void Settings::IntersectSettingValues(SettingIdWithContext const& reference,
                                      SettingIdWithContext const& target) {
    auto const value = CloneAttributeValue(target), other = CloneAttributeValue(reference);
    if (!value) return;
    if (!value->IsList()) {
        // A plain value stays specified if the reference has an equal one. Otherwise its status is
        // cleared, and nothing of the reference is written.
        if (value->IsSpecified() && !(other && value->IsEqual(*other))) SetIsSpecified(target, false);
    } else if (!other || other->GetAttributeValueType() == value->GetAttributeValueType()) {
        SettingsIntersecter(std::make_unique<AllFeaturesAttributeFilter>(
                                GetFeaturePolicies(), GetContextFilter(), AttributeFilter::kAllValues),
                            *this)
            .IntersectSettings(reference, target);
    }
}

}  // namespace drv
