#include "datamodel/featureref/listfeaturerefs.h"

#include "base/exception.h"
#include "datamodel/featureref/featurerefsupport.h"

namespace drv {

std::unique_ptr<FeatureRef> CreateFeatureRef(FeatureRefComponents const& components,
                                             FeatureIdWithContext const& path) {
    switch (FeatureRef::GetSyntax(path)) {
        case AVTE_OPTION:
            return std::make_unique<OptionFeatureRef>(components, path);
        case AVTE_INTEGER:
            return std::make_unique<IntegerFeatureRef>(components, path);
        case AVTE_DIMENSION:
            return std::make_unique<DimensionFeatureRef>(components, path);
        case AVTE_STRING:
            return std::make_unique<StringFeatureRef>(components, path);
        case AVTE_BOOLEAN:
            return std::make_unique<BooleanFeatureRef>(components, path);
        case AVTE_RANGEOFINTEGER:
            return std::make_unique<RangeFeatureRef>(components, path);
        case AVTE_RANGEOFDIMENSION:
            return std::make_unique<RangeOfDimensionFeatureRef>(components, path);
        case AVTE_RESOLUTION:
            return std::make_unique<ResolutionFeatureRef>(components, path);
        case AVTE_LISTOFVALUES:
            return std::make_unique<ListOfValuesRef>(components, path);
        case AVTE_LISTOFATTRIBUTES:
            return std::make_unique<ListOfFeaturesRef>(components, path);
        case AVTE_BYTES:
            return std::make_unique<BytesFeatureRef>(components, path);
        case AVTE_DATETIME:
            return std::make_unique<DateTimeFeatureRef>(components, path);
        default:
            Throw<ExceptionFeatureIsOfADifferentType>("CreateFeatureRef");
    }
}

ListOfValuesRef ListOfFeaturesRef::GetListOfValues(FeatureIdWithContext const& member) const {
    return Get<ListOfValuesRef>(member);
}

FeatureIdWithContext ListOfFeaturesRef::GetPath(FeatureIdWithContext const& member) const {
    FeatureIdWithContext path = GetFeatureIdWithContextRef();
    path.PushSettingIdWithContext(member);
    return path;
}

std::unique_ptr<FeatureRef> ListOfFeaturesRef::GetFeature(FeatureId const& member) const {
    auto const path =
        GetFeatureRefComponents().settings.CreateChildSettingId(GetFeatureIdWithContextRef(), member, false);
    return CreateFeatureRef(GetFeatureRefComponents(), FeatureIdWithContext(*path));
}

std::unique_ptr<FeatureRef> ListOfFeaturesRef::GetFeature(FeatureIdWithContext const& member) const {
    return CreateFeatureRef(GetFeatureRefComponents(), GetPath(member));
}

std::unique_ptr<FeatureIdWithContext> ListOfFeaturesRef::GetAppropriateFeatureForDefaults(
    FeatureIdWithContext const& path) const {
    return GetFeatureRefComponents().services.GetAppropriateFeatureForDefaults(path);
}

ListOfFeaturesCapability ListOfFeaturesRef::GetListOfFeaturesCapabilities() const {
    return MakeCapabilitiesNode<ListOfFeaturesCapability>(GetFeatureRefComponents(),
                                                          GetFeatureIdWithContextRef());
}

std::unique_ptr<AttributeValue> ListOfFeaturesRef::GetDefaultAttributeValue() const {
    auto value =
        GetFeatureRefComponents().defaults.GetFeatureDefaultAttributeValue(GetFeatureIdWithContextRef());
    if (!value) return std::make_unique<ListOfAttributes>();
    if (value->GetAttributeValueType() != AVTE_LISTOFATTRIBUTES)
        Throw<ExceptionFeatureIsOfADifferentType>("ListOfFeaturesRef::GetDefaultAttributeValue");
    return value;
}

void ListOfFeaturesRef::RestoreToDefaultValue() {
    ChangeSettings(GetFeatureRefComponents(), [&](Settings& settings) {
        settings.SetValue(GetFeatureIdWithContextRef(), GetDefaultAttributeValue());
    });
}

std::size_t ListOfValuesRef::GetNumItems() const {
    return GetFeatureRefComponents().settings.GetNumberOfListItems(GetFeatureIdWithContextRef());
}

FeatureIdWithContext ListOfValuesRef::GetPath(NewItem item) const {
    FeatureIdWithContext path = GetFeatureIdWithContextRef();
    path.PushListOfValuesItemId(ListOfValuesItemId(item ? *item : GetNumItems()));
    return path;
}

std::unique_ptr<FeatureRef> ListOfValuesRef::GetFeature(unsigned item) const { return CreateFeature(item); }

std::unique_ptr<FeatureRef> ListOfValuesRef::CreateFeature(NewItem item) const {
    return CreateFeatureRef(GetFeatureRefComponents(), GetPath(item));
}

void ListOfValuesRef::DeleteItem(FeatureRef const& item) {
    ChangeSettings(GetFeatureRefComponents(),
                   [&](Settings& settings) { settings.DeleteListItem(item.GetFeatureIdWithContextRef()); });
}

void ListOfValuesRef::DeleteItem(unsigned item) { DeleteSpecificItems({item}); }

void ListOfValuesRef::DeleteSpecificItems(std::vector<unsigned> const& items) {
    ChangeSettings(GetFeatureRefComponents(), [&](Settings& settings) {
        settings.DeleteListItems(GetFeatureIdWithContextRef(),
                                 std::vector<ListOfValuesItemId>(items.begin(), items.end()));
    });
}

void ListOfValuesRef::DeleteAllItems() {
    ChangeSettings(GetFeatureRefComponents(),
                   [&](Settings& settings) { settings.DeleteAllListItems(GetFeatureIdWithContextRef()); });
}

void ListOfValuesRef::SwapItems(ListOfValuesItemId const& first, ListOfValuesItemId const& second) {
    ChangeSettings(GetFeatureRefComponents(), [&](Settings& settings) {
        settings.SwapListItems(GetFeatureIdWithContextRef(), first, second);
    });
}

RangeCapability ListOfValuesRef::GetRangeCapabilities() const {
    return MakeCapabilitiesNode<RangeCapability>(GetFeatureRefComponents(), GetFeatureIdWithContextRef());
}

std::unique_ptr<AttributeValue> ListOfValuesRef::GetDefaultAttributeValue() const {
    auto value =
        GetFeatureRefComponents().defaults.GetFeatureDefaultAttributeValue(GetFeatureIdWithContextRef());
    bool const isList = value && value->GetAttributeValueType() == AVTE_LISTOFVALUES;
    return isList ? std::move(value) : std::make_unique<ListOfValues>();
}

}  // namespace drv
