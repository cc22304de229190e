#include "datamodel/datamodeldll/services/hostservices.h"

#include <algorithm>

namespace drv {

PageSizeDictionary::Entry const* ApplicationFeatureServicesBase::GetBestMatchPageSize(
    Dimension width, Dimension length, ValueId const& /*mediaType*/,
    PageSizeDictionary::Entries const& candidates) {
    auto const sizes =
        candidates.empty() ? GetPageSizeDictionary().GetPageSizeEntryRefs(width, length) : candidates;
    auto const [shorter, longer] = std::minmax(width, length);
    auto const getDistance = [&](PageSizeDictionary::Entry const* size) {
        return std::abs(size->GetWidth().GetCount() - shorter.GetCount()) +
               std::abs(size->GetLength().GetCount() - longer.GetCount());
    };
    auto const best = std::ranges::min_element(sizes, {}, getDistance);
    return best == sizes.end() ? nullptr : *best;
}

}  // namespace drv
