// Where the items of a list stand after some were deleted, or after they changed places.
#pragma once

#include <algorithm>
#include <map>
#include <optional>

#include "datamodel/attributes/listofvalues.h"

namespace drv {

class ListItemMoves {
public:
    ListItemMoves(std::vector<ListOfValuesItemId> const& deleted) {
        for (ListOfValuesItemId const& item : deleted) deleted_.push_back(item.GetItemIndex());
        std::sort(deleted_.begin(), deleted_.end());
        deleted_.erase(std::unique(deleted_.begin(), deleted_.end()), deleted_.end());
    }
    ListItemMoves(ListOfValues::Renumberings const& renumberings) {
        for (auto const& [oldItem, newItem] : renumberings)
            moved_[oldItem.GetItemIndex()] = newItem.GetItemIndex();
    }

    std::optional<std::uint32_t> GetNewIndex(std::uint32_t index) const {  // none for a deleted item
        auto const next = std::lower_bound(deleted_.begin(), deleted_.end(), index);
        if (next != deleted_.end() && *next == index) return std::nullopt;
        auto const moved = moved_.find(index);
        if (moved != moved_.end()) return moved->second;
        return index - static_cast<std::uint32_t>(next - deleted_.begin());
    }

private:
    std::vector<std::uint32_t> deleted_;  // in order
    std::map<std::uint32_t, std::uint32_t> moved_;
};

}  // namespace drv
