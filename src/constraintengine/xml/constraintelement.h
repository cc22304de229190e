// An element of a constraint file, with all that stands in it. Texts are UTF-8.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace drv {

struct ConstraintElement {
    static constexpr std::string_view kComment = "#comment";

    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes = {};
    std::string text = {};  // what stands directly in it
    std::vector<ConstraintElement> children = {};

    std::string const* FindAttribute(std::string_view attribute) const noexcept {  // or null
        for (auto const& [key, value] : attributes)
            if (key == attribute) return &value;
        return nullptr;
    }
};

}  // namespace drv
