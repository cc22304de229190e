// Fixed sets of built-in features, which filters let pass.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

// Whether the path leads to one of them, or to a capability of one.
template <std::size_t size>
bool LeadsToOneOf(std::array<tagFeatureEnum, size> const& features, SettingIdWithContext const& path) {
    return std::find(features.begin(), features.end(), path.GetSetting().GetFeatureEnum()) != features.end();
}

}  // namespace drv
