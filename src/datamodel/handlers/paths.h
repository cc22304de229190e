// Paths of settings as handlers write them: GetPath({kMediaCollection, kInputTray})
#pragma once

#include <initializer_list>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

inline FeatureIdWithContext GetPath(std::initializer_list<tagFeatureEnum> features) {
    FeatureIdWithContext path;
    for (tagFeatureEnum const feature : features) path.PushFeature(feature);
    return path;
}

}  // namespace drv
