/*
 * Gives typed access to lists whose items are options, read either as features or as values. A
 * reference to features also keeps indexed sets, built on first use through the settings' feature
 * list cache and marked by areSetsValid_. Adding features changes these sets, while removing one
 * changes the list and discards them. A reference to values keeps no such sets and reads the list
 * each time.
 */
#include "datamodel/datamodeldll/settings/listsettingsreferences.h"

#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

namespace {

// The type must be checked before the cast. The caller passes its own name, so that the exception
// tells which public method met the wrong item.
OptionValue const& GetOption(ListOfValues const& list, std::size_t index, char const* function) {
    AttributeValue const& item = *list.GetAttributeValueByIndex(index);
    if (item.GetAttributeValueType() != AVTE_OPTION) Throw<ExceptionAttributeValueTypeMismatch>(function);
    return static_cast<OptionValue const&>(item);
}

}  // namespace

// Stops at the first match. If this reference has no features, the answer is false.
bool ListOfFeaturesSettingsReference::HasAtLeastOneFeatureInCommon(
    ListOfFeaturesSettingsReference const& other) const {
    SharedFeatureIdIndexedSets const& sets = GetAsSharedFeatureIdIndexedSets();
    for (std::size_t i = 0; i < sets.GetNumSharedFeatureIdSets(); ++i)
        for (auto const& feature : sets.GetSharedFeatureIdSetRef(i).GetFeatures())
            if (other.IsFeatureIdInList(*feature)) return true;
    return false;
}

void ListOfFeaturesSettingsReference::GetVectorOfFeatures(std::vector<FeatureId>& features) const {
    features.clear();
    // Sets that exist already are preferred to the list, since they may hold features added at an
    // index. A feature that is in two of the sets is then returned twice.
    if (areSetsValid_) {
        for (std::size_t i = 0; i < sets_.GetNumSharedFeatureIdSets(); ++i)
            for (auto const& feature : sets_.GetSharedFeatureIdSetRef(i).GetFeatures())
                features.push_back(*feature);
        return;
    }
    for (std::size_t i = 0; i < GetSize(); ++i)
        features.push_back(
            GetOption(*list_, i, "ListOfFeaturesSettingsReference::GetVectorOfFeatures").GetFeatureIdValue());
}

// Builds on demand although it is const. Without a list the result holds one empty set. The flag
// is set last, so an exception on the way leaves the next call to try again.
SharedFeatureIdIndexedSets const& ListOfFeaturesSettingsReference::GetAsSharedFeatureIdIndexedSets() const {
    if (!areSetsValid_) {
        sets_ = SharedFeatureIdIndexedSets(
            list_ ? settings_->GetFeatureListCache().GetOrComputeSupportedFeatures(*settings_, *path_, list_)
                  : SharedFeatureIdSet());
        areSetsValid_ = true;
    }
    return sets_;
}

SharedFeatureIdIndexedSets& ListOfFeaturesSettingsReference::GetAsNonConstSharedFeatureIdIndexedSets() {
    // Called for its effect: the sets must be built before they can be copied.
    GetAsSharedFeatureIdIndexedSets();
    for (SharedFeatureIdSet& set : sets_.GetOrCreateVectorOfSharedFeatureIdSet())
        set = SharedFeatureIdSet::CreateDeepCopy(set);  // a cache may hold it, too
    return sets_;
}

// With one set present, index 0 merges into that set, and index 1 stores the given set as a new
// one.
void ListOfFeaturesSettingsReference::AddFeaturesAtSpecificIndex(SharedFeatureIdSet const& features,
                                                                 std::size_t index) {
    if (index >= GetAsSharedFeatureIdIndexedSets().GetNumSharedFeatureIdSets()) {
        sets_.SetSharedFeatureIdSet(features, index);
        return;
    }
    // Taken through the non-const getter, so the insertion goes into a private copy and not into
    // the set that the settings' cache holds.
    FeatureIdSet& set =
        GetAsNonConstSharedFeatureIdIndexedSets().GetSharedFeatureIdSetRef(index).GetFeatures();
    set.insert(features.GetFeatures().begin(), features.GetFeatures().end());
}

// Removes the first match only and returns at once, so the index is not used after the list has
// shrunk. False means that nothing was changed.
bool ListOfFeaturesSettingsReference::RemoveFeatureIdFromList(FeatureId const& feature) {
    for (std::size_t i = 0; i < GetSize(); ++i) {
        if (!GetOption(*list_, i, "ListOfFeaturesSettingsReference::RemoveFeatureIdFromList")
                 .GetValue()
                 .IsEqual(feature))
            continue;
        list_->DeleteAttributeByIndex(i);
        // The sets were made before the deletion, so they are dropped and requested again at the
        // next use.
        areSetsValid_ = false;
        sets_ = SharedFeatureIdIndexedSets();
        return true;
    }
    return false;
}

// Throws for an index past the end and for an item that is not an option, so callers never get a
// substitute value.
ValueId const& ListOfValuesSettingsReference::GetValue(std::size_t index) const {
    constexpr char const* kFunction = "ListOfValuesSettingsReference::GetValue";
    if (index >= GetSize()) Throw<ExceptionIndexOutOfBounds>(kFunction);
    return GetOption(*list_, index, kFunction).GetValueIdValue();
}

bool ListOfValuesSettingsReference::IsValueIdInList(ValueId const& value) const {
    for (std::size_t i = 0; i < GetSize(); ++i)
        if (GetValue(i) == value) return true;
    return false;
}

CKString ListOfValuesSettingsReference::GetVraxDisplayStringForValueList() const {
    std::vector<ValueId> values;
    GetVectorOfValues(values);
    return ValueId::GetVraxDisplayStringForValueList(values);
}

void ListOfValuesSettingsReference::GetVectorOfValues(std::vector<ValueId>& values) const {
    values.clear();
    values.reserve(GetSize());
    for (std::size_t i = 0; i < GetSize(); ++i) values.push_back(GetValue(i));
}

// The caller gets a snapshot: later changes to the list don't show in it.
SharedPtr<std::vector<ValueId>> ListOfValuesSettingsReference::GetSharedVectorOfValues() const {
    auto values = MakeShared<std::vector<ValueId>>();
    GetVectorOfValues(*values);
    return values;
}

}  // namespace drv
