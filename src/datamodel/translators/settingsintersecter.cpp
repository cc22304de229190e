/*
 * Compares two lists of one tree and takes out of the target what the reference doesn't share.
 * Compare descends through both and only notes paths and item numbers; IntersectSettings then
 * applies them all within one MassSet. The walk holds references into the tree, so nothing may
 * change before it ends.
 */
#include "datamodel/translators/settingsintersecter.h"

#include "datamodel/translators/memberpaths.h"

namespace drv {

namespace {

// Compares by value, so the position of an item doesn't matter.
bool HasItem(ListValue const* list, AttributeValue const& value) {
    for (std::size_t i = 0; list && i < list->GetSize(); ++i)
        if (list->GetAttribute(i)->GetAttributeValuePtr()->IsEqual(value)) return true;
    return false;
}

}  // namespace

void SettingsIntersecter::IntersectSettings(SettingIdWithContext const& reference,
                                            SettingIdWithContext const& target) {
    ExecutionContextLifetime const context({0, "SettingsIntersecter::IntersectSettings"});
    ListValue const* const list = settings_.FindListValue(target);
    if (!list) return;
    Differences differences;
    Compare(target, *list, settings_.FindListValue(reference), differences);
    MassSet reports(settings_);
    for (auto const& path : differences.settings) settings_.SetIsSpecified(*path, false);
    for (auto const& [path, items] : differences.items) settings_.DeleteListItems(*path, items);
    reports.Close();
}

void SettingsIntersecter::Compare(SettingIdWithContext const& path, ListValue const& target,
                                  ListValue const* reference, Differences& differences) const {
    // With target items A, B, C and a reference holding only B, others becomes 0 and 2. The
    // numbers count in the untouched list, so they go to DeleteListItems together: deleting 0
    // alone would shift 2 to 1.
    if (target.GetAttributeValueType() == AVTE_LISTOFVALUES) {
        std::vector<ListOfValuesItemId> others;
        for (std::size_t i = 0; i < target.GetSize(); ++i)
            if (!HasItem(reference, *target.GetAttribute(i)->GetAttributeValuePtr())) others.emplace_back(i);
        differences.items.emplace_back(path.Clone(), std::move(others));
        return;
    }
    MemberPaths paths(settings_, path.Clone());
    for (std::size_t i = 0; i < target.GetSize(); ++i) {
        Attribute const& member = *target.GetAttribute(i);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        auto const* const memberPath = paths.GetMember(member.GetAttributeIdAsSharedPtr());
        // What is unspecified has nothing to lose, and a collection that the filter refuses is
        // skipped with all its members.
        if (!value.IsSpecified() || !memberPath ||
            !GetAttributeFilter().IsSettingIncludedOnImport(*memberPath))
            continue;
        Attribute const* const other =
            reference ? reference->GetAttribute(*member.GetAttributeIdPtr()) : nullptr;
        AttributeValue const* const otherValue = other ? other->GetAttributeValuePtr() : nullptr;
        bool const isInBoth = otherValue && otherValue->IsSpecified();
        // Lists specified on both sides are entered and lose single members or items. One that the
        // reference lacks becomes unspecified as a whole, by one path.
        if (isInBoth && value.IsList())
            Compare(*memberPath, value.GetListValue(), &otherValue->GetListValue(), differences);
        else if (!isInBoth || !value.IsEqual(*otherValue))
            differences.settings.push_back(memberPath->Clone());
    }
}

}  // namespace drv
