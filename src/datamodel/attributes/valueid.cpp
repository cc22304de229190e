// What a value's number stands for, and values made at run time.
#include <atomic>

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"

namespace drv {

namespace {

// One counter serves the whole process, while the dictionary is reached through per-thread
// storage. Being atomic, it doesn't hand the same number to two threads.
std::atomic<std::int32_t> nextValue = kFirstDynamicValue;  // for a value made on any thread

}  // namespace

ValueDictionary& ValueId::GetValueDictionaryInstance() {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetValueDictionary();
}

// The number has to be in the dictionary before its name, syntax or features are asked for.
// DoesValueIdExist tells whether it is.
ValueDictionaryEntry const& ValueId::GetEntry() const {
    return *GetValueDictionaryInstance().GetEntry(value_);
}

// A constructor can't answer that there is no such value. Use Find for a name that may be missing.
ValueId::ValueId(FeatureId const& feature, CKString const& valueName)
    : ValueId(GetValueDictionaryInstance().GetNumber(feature.GetFeatureEnum(), valueName)) {}

std::optional<ValueId> ValueId::Find(FeatureId const& feature, CKString const& valueName) {
    return GetValueDictionaryInstance().FindNumber(feature.GetFeatureEnum(), valueName);
}
std::optional<ValueId> ValueId::Find(FeatureId const& feature, std::string_view valueName) {
    return GetValueDictionaryInstance().FindNumber(feature.GetFeatureEnum(), valueName);
}
bool ValueId::DoesValueIdExist(FeatureId const& feature, CKString const& valueName) {
    return GetValueDictionaryInstance().Exists(feature.GetFeatureEnum(), valueName);
}
bool ValueId::DoesValueIdExist(tagValueEnum value) { return GetValueDictionaryInstance().Exists(value); }

// Goes by the number alone, so a value that CreateNewValue made with a chosen number below
// kFirstDynamicValue doesn't count as generated.
bool ValueId::IsDynamicallyGeneratedAttributeId() const { return value_ >= kFirstDynamicValue; }

AttributeValueEnum ValueId::GetSyntax() const { return GetEntry().syntax; }
CKString ValueId::GetValueName() const { return GetEntry().name; }
CKString ValueId::GetDisplayString() const { return GetEntry().displayString; }
FeatureIdList const& ValueId::GetAssociatedFeatures() const { return GetEntry().features; }
bool ValueId::IsAssociatedWithThisFeature(FeatureId const& feature) const {
    return GetAssociatedFeatures().IsFeatureInList(feature);
}
bool ValueId::IsAssociatedWithAnyFeature() const { return IsAssociatedWithThisFeature(kAnyFeature); }
// Const because the text belongs to the dictionary entry and not to the id. Other ids with this
// number read their text from the same entry.
void ValueId::ChangeAssociatedDisplayString(CKString const& displayString) const {
    GetValueDictionaryInstance().SetDisplayString(GetEntry(), displayString);
}

// If the counter stands at a number that CreateNewValue was already given, that number is drawn,
// found to exist and skipped, and the next one is tried. Numbers drawn are not put back.
tagValueEnum ValueId::GenerateUniqueValueEnum() {
    for (;;) {
        tagValueEnum const number{nextValue++};
        if (!DoesValueIdExist(number)) return number;  // a value may have been made with this number
    }
}

ValueId ValueId::CreateNewValue(FeatureId const& feature, CKString const& valueName, tagValueEnum number) {
    return CreateNewValueHelper(feature, valueName, nullptr, number);
}
ValueId ValueId::CreateNewValue(FeatureId const& feature, CKString const& valueName,
                                CKString const& displayString, tagValueEnum number) {
    return CreateNewValueHelper(feature, valueName, &displayString, number);
}

// Adds one entry that the feature and those sharing its values have in common. Without a display
// string the name is shown instead, and kUnspecified asks for a generated number.
ValueId ValueId::CreateNewValueHelper(FeatureId const& feature, CKString const& valueName,
                                      CKString const* displayString, tagValueEnum number) {
    auto& dictionary = GetValueDictionaryInstance();
    // The name must be free for this feature and a chosen number free altogether. Both are checked
    // before anything is added, so the exception leaves the dictionary as it was.
    bool const isNew = !dictionary.Exists(feature.GetFeatureEnum(), valueName) &&
                       (number == kUnspecified || !dictionary.Exists(number));
    if (!isNew) Throw<ExceptionDuplicateDictionaryIndexEntry>("ValueId::CreateNewValueHelper");

    FeatureIdList features;
    FeatureIdList const& sharers = feature.GetFeaturesWithSameValues();
    for (std::size_t i = 0; i < sharers.GetNumberOfFeatures(); ++i) {
        FeatureId const sharer = sharers.GetFeature(i);
        // It may have a value of its own by that name.
        if (!dictionary.Exists(sharer.GetFeatureEnum(), valueName)) features.AddFeature(sharer);
    }
    // The feature gets the value even if the list of sharers doesn't name it.
    features.AddFeature(feature);
    // Drawn only after the checks, so a refused name uses up no number.
    if (number == kUnspecified) number = GenerateUniqueValueEnum();
    dictionary.AddEntry(std::make_unique<ValueDictionaryEntry>(
        number, features, feature.GetSyntax(), valueName, displayString ? *displayString : valueName));
    return number;
}

ValueId ValueId::GetValueIdForStringValue(FeatureId const& feature, CKString const& valueName) {
    return GetValueIdForStringValueHelper(feature, valueName, nullptr);
}
ValueId ValueId::GetValueIdForStringValue(FeatureId const& feature, CKString const& valueName,
                                          CKString const& displayString) {
    return GetValueIdForStringValueHelper(feature, valueName, &displayString);
}

// A known name gives its value. An unknown one is created where the feature allows generated
// values; otherwise it is left to the constructor that looks names up.
ValueId ValueId::GetValueIdForStringValueHelper(FeatureId const& feature, CKString const& valueName,
                                                CKString const* displayString) {
    auto const known = Find(feature, valueName);
    if (!known && feature.AreDynamicallyGeneratedValuesAllowed())
        return CreateNewValueHelper(feature, valueName, displayString, kUnspecified);
    ValueId const value = known ? *known : ValueId(feature, valueName);
    // This reaches values that existed before as well, so the last display string given for a name
    // is the one that stays.
    if (displayString) value.ChangeAssociatedDisplayString(*displayString);
    return value;
}

void ValueId::ShareValuesBetweenTheseFeatures(FeatureId const& first, FeatureId const& second) {
    auto& dictionary = GetValueDictionaryInstance();
    // Taken before anything is shared. If first has A and second has B, this holds only A; read
    // after the next loop, it would hold B too, and B would be added to second again.
    auto const valuesOfFirst = dictionary.GetEntries(first.GetFeatureEnum());
    for (auto const* value : dictionary.GetEntries(second.GetFeatureEnum()))
        dictionary.AddFeature(*value, first);
    for (auto const* value : valuesOfFirst) dictionary.AddFeature(*value, second);
}

}  // namespace drv
