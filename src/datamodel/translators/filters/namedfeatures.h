// A fixed set of built-in features, written down by their names.
#pragma once

#include <initializer_list>
#include <set>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/featuretable.h"

namespace drv {

class NamedFeatures {
public:
    NamedFeatures(std::initializer_list<std::u16string_view> names) {
        for (std::u16string_view const name : names) numbers_.insert(FindFeatureRow(name)->number);
    }
    // Whether the path leads to one of them, or to a capability of one.
    bool Contain(SettingIdWithContext const& path) const {
        return numbers_.count(path.GetSetting().GetFeatureEnum()) > 0;
    }

private:
    std::set<tagFeatureEnum> numbers_;
};

}  // namespace drv
