// An element of a constraint file, with all that stands in it. Texts are UTF-8. One relationship has dozens
// of small texts and lists: they lie in one piece of memory, which serves the next relationship again.
#pragma once

#include <array>
#include <list>
#include <memory_resource>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace drv {

// Outlives the elements that lie in it.
class ConstraintElementMemory {
public:
    std::pmr::memory_resource* Get() noexcept { return &memory_; }
    std::string_view Keep(std::string_view text) {
        auto* const copy = static_cast<char*>(memory_.allocate(text.size(), 1));
        return {copy, text.copy(copy, text.size())};
    }
    void Reuse() noexcept { memory_.release(); }  // once all elements in it are gone

private:
    std::array<std::byte, 16 * 1024> first_;
    std::pmr::monotonic_buffer_resource memory_{first_.data(), first_.size()};
};

struct ConstraintElement {
    static constexpr std::string_view kComment = "#comment";

    ConstraintElement(ConstraintElementMemory& memory, std::string_view name, std::size_t offset)
        : name(name), offset(offset), attributes(memory.Get()), text(memory.Get()), children(memory.Get()) {}

    std::string_view name;
    std::size_t offset;  // where it stands in the document
    std::pmr::vector<std::pair<std::string_view, std::string_view>> attributes;
    std::pmr::string text;  // what stands directly in it
    std::pmr::list<ConstraintElement> children;

    std::string_view const* FindAttribute(std::string_view attribute) const noexcept {  // or null
        for (auto const& [key, value] : attributes)
            if (key == attribute) return &value;
        return nullptr;
    }
};

}  // namespace drv
