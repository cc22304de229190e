// A map that owns its values, and the orders for its keys.
#pragma once

#include <map>
#include <memory>
#include <string_view>

namespace drv {

template <class Key>
struct CompareObj {
    bool operator()(Key const& left, Key const& right) const { return left < right; }
};

// Of texts that end with a zero: by their units, and a text before those that begin with it.
struct CompareTCHAR {
    bool operator()(char16_t const* left, char16_t const* right) const {
        return std::u16string_view(left) < std::u16string_view(right);
    }
};

template <class Key, class Value, class Compare>
class CKelvoMap {
public:
    // False when the key is there already: the value stays the caller's.
    bool InsertItem(Key const& key, Value* value) { return items_.try_emplace(key, value).second; }
    Value* GetItem(Key const& key) const {  // null when there is none
        auto const found = items_.find(key);
        return found == items_.end() ? nullptr : found->second.get();
    }
    void RemoveAll() { items_.clear(); }

private:
    std::map<Key, std::unique_ptr<Value>, Compare> items_;
};

}  // namespace drv
