// Light views of settings that are lists of identifiers, made for one question or a few: the features that a
// collection supports, the values that an option offers. A view doesn't own its list and must not outlive it.
// Without a list it is empty.
#pragma once

#include "datamodel/attributes/featureidsets.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class Settings;

// A list of features. The first question about membership takes the features from the cache of the settings
// tree; questions after it cost a look-up.
class ListOfFeaturesSettingsReference {
public:
    ListOfFeaturesSettingsReference(Settings const& settings, SettingIdWithContext const& path,
                                    ListOfValues* list = nullptr)
        : settings_(&settings), path_(path.Clone()), list_(list) {}

    bool IsEmpty() const noexcept { return areSetsValid_ ? sets_.AreAllEmpty() : GetSize() == 0; }
    std::size_t GetSize() const noexcept { return list_ ? list_->GetSize() : 0; }  // of the list itself
    bool IsFeatureIdInList(FeatureId const& feature) const {
        return GetAsSharedFeatureIdIndexedSets().IsFeatureIdInAnySet(feature);
    }
    bool HasAtLeastOneFeatureInCommon(ListOfFeaturesSettingsReference const& other) const;
    void GetVectorOfFeatures(std::vector<FeatureId>& features) const;
    SharedFeatureIdIndexedSets const& GetAsSharedFeatureIdIndexedSets() const;

    // Change what this view and its copies answer. The settings stay as they are.
    SharedFeatureIdIndexedSets& GetAsNonConstSharedFeatureIdIndexedSets();
    void AddFeaturesAtSpecificIndex(SharedFeatureIdSet const& features, std::size_t index);

private:
    friend class Settings;

    bool RemoveFeatureIdFromList(FeatureId const& feature);  // whether it was there; only its first item goes

    Settings const* settings_;
    SharedPtr<SettingIdWithContext const> path_;
    ListOfValues* list_;
    mutable bool areSetsValid_ = false;
    mutable SharedFeatureIdIndexedSets sets_;
};

// A place in a list of values, for the view that gave it.
class ListOfValuesSettingsReferenceIterator {
private:
    friend class ListOfValuesSettingsReference;

    std::size_t position_ = 0;
};

// A list of values. Items that hold something else than a ValueId throw ExceptionAttributeValueTypeMismatch.
class ListOfValuesSettingsReference {
public:
    using Iterator = ListOfValuesSettingsReferenceIterator;

    explicit ListOfValuesSettingsReference(ListOfValues const* list = nullptr) : list_(list) {}
    explicit ListOfValuesSettingsReference(SharedPtr<ListOfValues const> const& list)
        : ownList_(list), list_(list.Get()) {}

    std::size_t GetSize() const noexcept { return list_ ? list_->GetSize() : 0; }
    bool IsValueIdInList(ValueId const& value) const;
    CKString GetVraxDisplayStringForValueList() const;  // the names, with commas between them
    void GetVectorOfValues(std::vector<ValueId>& values) const;
    SharedPtr<std::vector<ValueId>> GetSharedVectorOfValues() const;

    Iterator GetIterator() const noexcept { return {}; }
    bool IsValid(Iterator const& iterator) const noexcept { return iterator.position_ < GetSize(); }
    void Increment(Iterator& iterator) const noexcept { ++iterator.position_; }
    ValueId const& GetValue(Iterator const& iterator) const { return GetValue(iterator.position_); }

private:
    ValueId const& GetValue(std::size_t index) const;

    SharedPtr<ListOfValues const> ownList_;  // for a list that stands in no tree
    ListOfValues const* list_;
};

}  // namespace drv
