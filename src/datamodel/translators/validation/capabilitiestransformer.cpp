/*
 * Walks down from the job through the features that each collection supports, creates collections
 * that are missing and copies into them what is stated further out. FullyPopulateContext and
 * FullyPopulateMember call each other, one level deeper each time, and the Collection objects on
 * the stack form the chain through which Inherit searches outwards. One count of copies, shared by
 * the whole walk, bounds the work.
 */
#include "datamodel/translators/validation/capabilitiestransformer.h"

#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

// Values that are copied. A printer needs some thousand. Collections that a damaged description puts into
// each other in every order would need more than any memory holds; what they lack is found where it is
// stated.
constexpr std::size_t kMostCopies = 50'000;

// These stand inside a collection under kJobFeature, whatever the collection is, while its
// supported features are listed under its own feature.
constexpr CapabilityTypeEnum kListsInTheCollection[] = {CAPTYPE_REQUIRED_FEATURES, CAPTYPE_USER_DEFINABLE};

// Null when there is none, or when it doesn't count.
ListOfValues const* FindFeatures(ListValue const& members, CapabilityId const& capability) {
    Attribute const* const found = members.GetAttribute(capability);
    if (!found || !found->GetAttributeValuePtr()->IsSpecified()) return nullptr;
    return static_cast<ListOfValues const*>(found->GetAttributeValuePtr());
}

}  // namespace

void CapabilitiesTransformer::FullyPopulateCapabilities() {
    ExecutionContextLifetime const context({0, "CapabilitiesTransformer::FullyPopulateCapabilities"});
    FeatureIdWithContext const job;
    FullyPopulateContext({kJobFeature, job, settings_.GetListOfAttributes(), nullptr});
}

void CapabilitiesTransformer::FullyPopulateContext(Collection const& collection) {
    // The list of its supported members stands beside a collection, the others in it.
    Collection const& holder = collection.parent ? *collection.parent : collection;
    // The job has no parent and is its own holder. If the holder lacks the list, Inherit takes it
    // from further out, so a deeply nested collection can use the members stated for it at the
    // job.
    CapabilityId const members(collection.feature.GetFeatureEnum(), CAPTYPE_SUPPORTED_FEATURES);
    Inherit(holder, members);
    FeatureIdSet supported;
    // No list, or an unspecified one, ends the descent here. An empty but specified one goes on,
    // and RemoveUnsupported then leaves nothing in the two other lists.
    if (auto const* const list = FindFeatures(holder.members, members))
        Settings::GetFeatureIds(*list, supported);
    else
        return;
    for (auto const type : kListsInTheCollection) Inherit(collection, {kJobFeature, type});
    for (auto const& member : supported) FullyPopulateMember(collection, *member);
    // Only now, as collections in this one may support what it doesn't.
    for (auto const type : kListsInTheCollection)
        RemoveUnsupported(collection, {kJobFeature, type}, supported);
}

void CapabilitiesTransformer::FullyPopulateMember(Collection const& collection, FeatureId const& member) {
    ParentTypeEnum const parentType = member.GetParentTypeEnum();
    if (parentType == E_NOT_A_PARENT) {
        for (auto const type : CapabilityId::GetCapabilityTypes(member.GetFeatureEnum()))
            if (type != CAPTYPE_SUPPORTED_FEATURES) Inherit(collection, {member.GetFeatureEnum(), type});
        return;
    }
    if (parentType == E_VRAX_XXX_CONTEXT_PARENT || copies_ >= kMostCopies) return;
    // A collection within itself would be entered again and again: with A supporting B and B
    // supporting A, the walk stops at the second A.
    for (auto const* outer = &collection; outer; outer = outer->parent)
        if (outer->feature == member) return;

    ListOfValuesItemId const firstItem(0);  // capabilities are the same for all items
    NestedAttributeId::Way way;
    AttributeValue& value =
        *member.GetNestedAttributeId()
             .GetOrCreateAttribute(collection.members, &firstItem, AVTE_LISTOFATTRIBUTES, way)
             .GetAttributeValuePtr();
    if (value.GetAttributeValueType() != AVTE_LISTOFATTRIBUTES) return;
    auto const path = settings_.CreateChildSettingId(collection.path, member, false);
    // A new container is reported under its own path, before the item number joins it. A member
    // added to an existing container is reported by itself, with that number in its path.
    if (way.isContainerCreated) report_.AddNewSetting(*path, *way.container->GetAttributeValuePtr());
    if (way.container) path->PushListOfValuesItemId(firstItem);
    if (way.isAttributeCreated && !way.isContainerCreated) report_.AddNewSetting(*path, value);
    FullyPopulateContext({member, *path, value.GetListValue(), &collection});
}

void CapabilitiesTransformer::Inherit(Collection const& collection, CapabilityId const& capability) {
    // Presence alone counts, so an unspecified capability stays, and the search below stops at one
    // as well.
    if (collection.members.GetAttribute(capability)) return;
    Attribute const* found = nullptr;
    for (auto const* outer = collection.parent; outer && !found; outer = outer->parent)
        found = outer->members.GetAttribute(capability);
    // The limit is checked before a copy, not within it: at 49,999 a list of 10 items still goes
    // in whole and brings the count to 50,010.
    if (!found || copies_ >= kMostCopies) return;
    AttributeValue const& value = *collection.members.AddAttribute(*found)->GetAttributeValuePtr();
    copies_ += value.IsList() ? value.GetListValue().GetSize() + 1 : 1;
    report_.AddNewSetting(*settings_.CreateChildSettingId(collection.path, capability, false), value);
}

// With A, B and C listed but only A and C supported, a new list of A and C takes the place of the
// old one. Its items come in the order of the set, which need not be the order they had.
void CapabilitiesTransformer::RemoveUnsupported(Collection const& collection, CapabilityId const& capability,
                                                FeatureIdSet const& supported) {
    auto const* const list = FindFeatures(collection.members, capability);
    if (!list) return;
    FeatureIdSet features;
    Settings::GetFeatureIds(*list, features);
    std::erase_if(features, [&](auto const& feature) { return !supported.contains(*feature); });
    // Equal sizes mean that nothing dropped out: the list stays and no change is reported.
    if (features.size() == list->GetSize()) return;
    auto rest = std::make_unique<ListOfValues>(AVTE_OPTION);
    for (auto const& feature : features) rest->AddAttributeValue(std::make_unique<OptionValue>(*feature));
    collection.members.GetAttribute(capability)->SetAttributeValue(std::move(rest));
    report_.AddChange(*settings_.CreateChildSettingId(collection.path, capability, false), true, true);
}

}  // namespace drv
