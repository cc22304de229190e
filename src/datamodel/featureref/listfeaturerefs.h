// Handles on settings that hold other settings: collections and lists. They hand out the handles on what
// stands in them, whether it exists or not. Asking for one of another kind than the setting has throws
// ExceptionFeatureIsOfADifferentType.
#pragma once

#include <optional>

#include "datamodel/featureref/valuefeaturerefs.h"

namespace drv {

class ListOfValuesRef;

// The handle that fits the setting: on the whole list where the path names no item of it.
std::unique_ptr<FeatureRef> CreateFeatureRef(FeatureRefComponents const& components,
                                             FeatureIdWithContext const& path);

// A collection: the whole job, a media collection, the description of a tray.
class ListOfFeaturesRef final : public FeatureRef {
public:
    ListOfFeaturesRef(FeatureRefComponents const& components, FeatureIdWithContext const& path)
        : FeatureRef(components, path, FEATURE_REF_LIST_OF_FEATURES) {}

    // `member`: the path from here, as in kMediaType or {kMediaSize, kWidth}.
    ListOfFeaturesRef GetListOfFeatures(FeatureIdWithContext const& member) const {
        return Get<ListOfFeaturesRef>(member);
    }
    ListOfValuesRef GetListOfValues(FeatureIdWithContext const& member) const;
    BooleanFeatureRef GetBooleanFeature(FeatureIdWithContext const& member) const {
        return Get<BooleanFeatureRef>(member);
    }
    IntegerFeatureRef GetIntegerFeature(FeatureIdWithContext const& member) const {
        return Get<IntegerFeatureRef>(member);
    }
    DimensionFeatureRef GetDimensionFeature(FeatureIdWithContext const& member) const {
        return Get<DimensionFeatureRef>(member);
    }
    OptionFeatureRef GetOptionFeature(FeatureIdWithContext const& member) const {
        return Get<OptionFeatureRef>(member);
    }
    RangeFeatureRef GetRangeFeature(FeatureIdWithContext const& member) const {
        return Get<RangeFeatureRef>(member);
    }
    RangeOfDimensionFeatureRef GetRangeOfDimensionFeature(FeatureIdWithContext const& member) const {
        return Get<RangeOfDimensionFeatureRef>(member);
    }
    ResolutionFeatureRef GetResolutionFeature(FeatureIdWithContext const& member) const {
        return Get<ResolutionFeatureRef>(member);
    }
    BytesFeatureRef GetBytesFeature(FeatureIdWithContext const& member) const {
        return Get<BytesFeatureRef>(member);
    }
    DateTimeFeatureRef GetDateTimeFeature(FeatureIdWithContext const& member) const {
        return Get<DateTimeFeatureRef>(member);
    }
    StringFeatureRef GetStringFeature(FeatureIdWithContext const& member) const {
        return Get<StringFeatureRef>(member);
    }

    // The handle that fits. A feature that belongs into the media collection is looked for there.
    std::unique_ptr<FeatureRef> GetFeature(FeatureId const& member) const;
    std::unique_ptr<FeatureRef> GetFeature(tagFeatureEnum member) const {
        return GetFeature(FeatureId(member));
    }
    std::unique_ptr<FeatureRef> GetFeature(FeatureIdWithContext const& member) const;

    std::unique_ptr<FeatureIdWithContext> GetAppropriateFeatureForDefaults(
        FeatureIdWithContext const& path) const;
    // Replaces the whole collection.
    void RestoreToDefaultValue();

    ListOfFeaturesCapability GetListOfFeaturesCapabilities() const;
    FeatureRefEnum GetFeatureRefType() const override { return FEATURE_REF_LIST_OF_FEATURES; }
    std::unique_ptr<CapabilitiesNode> GetCapabilities() const override {
        return std::make_unique<ListOfFeaturesCapability>(GetListOfFeaturesCapabilities());
    }
    std::unique_ptr<AttributeValue> GetDefaultAttributeValue() const override;
    std::unique_ptr<FeatureRef> Clone() const override { return std::make_unique<ListOfFeaturesRef>(*this); }

private:
    FeatureIdWithContext GetPath(FeatureIdWithContext const& member) const;
    template <class Ref>
    Ref Get(FeatureIdWithContext const& member) const {
        return Ref(GetFeatureRefComponents(), GetPath(member));
    }
};

// A list of plain values or of collections, with items that are numbered from 0.
class ListOfValuesRef final : public FeatureRef {
public:
    ListOfValuesRef(FeatureRefComponents const& components, FeatureIdWithContext const& path)
        : FeatureRef(components, path, FEATURE_REF_LIST_OF_VALUES) {}

    std::size_t GetNumItems() const;
    FeatureRefEnum GetContainedFeatureRefType() const { return GetKind(GetFeatureIdRef().GetSyntax()); }

    ListOfFeaturesRef GetListOfFeatures(unsigned item) const { return Get<ListOfFeaturesRef>(item); }
    BooleanFeatureRef GetBooleanFeature(unsigned item) const { return Get<BooleanFeatureRef>(item); }
    IntegerFeatureRef GetIntegerFeature(unsigned item) const { return Get<IntegerFeatureRef>(item); }
    DimensionFeatureRef GetDimensionFeature(unsigned item) const { return Get<DimensionFeatureRef>(item); }
    OptionFeatureRef GetOptionFeature(unsigned item) const { return Get<OptionFeatureRef>(item); }
    RangeFeatureRef GetRangeFeature(unsigned item) const { return Get<RangeFeatureRef>(item); }
    RangeOfDimensionFeatureRef GetRangeOfDimensionFeature(unsigned item) const {
        return Get<RangeOfDimensionFeatureRef>(item);
    }
    ResolutionFeatureRef GetResolutionFeature(unsigned item) const { return Get<ResolutionFeatureRef>(item); }
    BytesFeatureRef GetBytesFeature(unsigned item) const { return Get<BytesFeatureRef>(item); }
    DateTimeFeatureRef GetDateTimeFeature(unsigned item) const { return Get<DateTimeFeatureRef>(item); }
    StringFeatureRef GetStringFeature(unsigned item) const { return Get<StringFeatureRef>(item); }
    std::unique_ptr<FeatureRef> GetFeature(unsigned item) const;  // the handle that fits

    // The same handles for a new item: the one behind the last, if no number is given. It comes into being
    // when a value is written through the handle. With a number beyond that one, every write adds an item.
    using NewItem = std::optional<unsigned>;
    ListOfFeaturesRef CreateListOfFeatures(NewItem item = {}) const { return Get<ListOfFeaturesRef>(item); }
    BooleanFeatureRef CreateBooleanFeature(NewItem item = {}) const { return Get<BooleanFeatureRef>(item); }
    IntegerFeatureRef CreateIntegerFeature(NewItem item = {}) const { return Get<IntegerFeatureRef>(item); }
    DimensionFeatureRef CreateDimensionFeature(NewItem item = {}) const {
        return Get<DimensionFeatureRef>(item);
    }
    OptionFeatureRef CreateOptionFeature(NewItem item = {}) const { return Get<OptionFeatureRef>(item); }
    RangeFeatureRef CreateRangeFeature(NewItem item = {}) const { return Get<RangeFeatureRef>(item); }
    RangeOfDimensionFeatureRef CreateRangeOfDimensionFeature(NewItem item = {}) const {
        return Get<RangeOfDimensionFeatureRef>(item);
    }
    ResolutionFeatureRef CreateResolutionFeature(NewItem item = {}) const {
        return Get<ResolutionFeatureRef>(item);
    }
    BytesFeatureRef CreateBytesFeature(NewItem item = {}) const { return Get<BytesFeatureRef>(item); }
    DateTimeFeatureRef CreateDateTimeFeature(NewItem item = {}) const {
        return Get<DateTimeFeatureRef>(item);
    }
    StringFeatureRef CreateStringFeature(NewItem item = {}) const { return Get<StringFeatureRef>(item); }
    std::unique_ptr<FeatureRef> CreateFeature(NewItem item = {}) const;

    // Items that don't exist are passed over. Those behind a deleted one move up.
    void DeleteItem(FeatureRef const& item);
    void DeleteItem(unsigned item);
    void DeleteSpecificItems(std::vector<unsigned> const& items);
    void DeleteAllItems();
    void SwapItems(ListOfValuesItemId const& first, ListOfValuesItemId const& second);

    RangeCapability GetRangeCapabilities() const;
    FeatureRefEnum GetFeatureRefType() const override { return FEATURE_REF_LIST_OF_VALUES; }
    std::unique_ptr<CapabilitiesNode> GetCapabilities() const override {
        return std::make_unique<RangeCapability>(GetRangeCapabilities());
    }
    std::unique_ptr<AttributeValue> GetDefaultAttributeValue() const override;
    std::unique_ptr<FeatureRef> Clone() const override { return std::make_unique<ListOfValuesRef>(*this); }

private:
    FeatureIdWithContext GetPath(NewItem item) const;
    template <class Ref>
    Ref Get(NewItem item) const {
        return Ref(GetFeatureRefComponents(), GetPath(item));
    }
};

}  // namespace drv
