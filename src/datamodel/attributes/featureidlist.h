// A short list of features, each at most once, in the order in which they were added.
#pragma once

#include <algorithm>
#include <vector>

#include "datamodel/attributes/attributeid.h"

namespace drv {

class FeatureIdList {
public:
    FeatureIdList() = default;
    FeatureIdList(tagFeatureEnum feature) : features_{feature} {}
    FeatureIdList(FeatureId const& feature) : features_{feature.GetFeatureEnum()} {}

    std::size_t GetNumberOfFeatures() const noexcept { return features_.size(); }
    FeatureId GetFeature(std::size_t index) const { return features_[index]; }  // below GetNumberOfFeatures
    bool IsFeatureInList(FeatureId const& feature) const noexcept {
        return std::find(features_.begin(), features_.end(), feature.GetFeatureEnum()) != features_.end();
    }
    void AddFeature(FeatureId const& feature) {
        if (!IsFeatureInList(feature)) features_.push_back(feature.GetFeatureEnum());
    }

    friend bool operator==(FeatureIdList const&, FeatureIdList const&) = default;

private:
    std::vector<tagFeatureEnum> features_;
};

}  // namespace drv
