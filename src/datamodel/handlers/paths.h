// Paths of settings as handlers and other parts of the model write them:
//   GetPath({kMediaCollection, kInputTray})
#pragma once

#include <initializer_list>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

inline FeatureIdWithContext GetPath(std::initializer_list<tagFeatureEnum> features) {
    FeatureIdWithContext path;
    for (tagFeatureEnum const feature : features) path.PushFeature(feature);
    return path;
}

inline FeatureIdWithContext GetListItem(FeatureIdWithContext const& list, std::size_t index) {
    FeatureIdWithContext path = list;
    path.PushListOfValuesItemId(ListOfValuesItemId(static_cast<std::uint32_t>(index)));
    return path;
}

// The number of the list item that a path names; 0 when it names something else.
inline unsigned GetItemIndex(SettingIdWithContext const& path) {
    if (!path.NamesListItem()) return 0;
    return static_cast<ListOfValuesItemId const&>(path.GetLeafAttributeId()).GetItemIndex();
}

}  // namespace drv
