// Handlers write only what differs. To write the same value again changes nothing, but where a setting isn't
// there, a write makes it, and the collections around it.
#pragma once

#include <concepts>

#include "datamodel/featureref/listfeaturerefs.h"

namespace drv {

// Handles are taken as copies, as a write needs one of its own.
inline void SetIsSpecified(std::derived_from<FeatureRef> auto setting, bool isSpecified) {
    if (setting.IsSpecified() != isSpecified) setting.SetIsSpecified(isSpecified);
}

inline bool IsPutAside(ListOfFeaturesRef const& collection) {
    return collection.Exists() && !collection.IsSpecified();
}

// Also where the setting counts as unspecified already, as its collection does.
inline void PutAside(std::derived_from<FeatureRef> auto setting) {
    if (setting.Exists()) setting.SetIsSpecified(false);
}

// For a collection that may have been put aside. One that doesn't exist yet would begin like that of the job,
// which nobody has chosen here: it is made by what is written into it.
inline void BringBack(ListOfFeaturesRef const& collection) {
    if (collection.Exists()) SetIsSpecified(collection, true);
}

// Without a value, the setting becomes unspecified.
inline void Set(OptionFeatureRef setting, ValueId const& value) {
    if (setting.GetValue() != value) setting.SetValue(value);
}
template <std::derived_from<FeatureRef> Ref, class Value>
    requires(!std::same_as<Ref, OptionFeatureRef>)
void Set(Ref setting, Value const& value) {
    Value old;
    if (!setting.GetValue(old) || old != value) setting.SetValue(value);
}

}  // namespace drv
