// What unique and duplicate indexes have in common: keys, and how they are hashed, compared and written.
#pragma once

#include <type_traits>

#include "base/ckstring.h"
#include "utilities/dictionary/dictionary.h"

namespace drv {

// Keys that are numbers or enumerators. Traits of other keys have the same members; with transparent Hash and
// Equal, an index also finds what merely compares to its keys.
template <class Key>
struct DictionaryHashTraits {
    using Hash = std::hash<Key>;
    using Equal = std::equal_to<Key>;
    static CKString GetKeyAsString(Key key) { return KelvoUtilities::SafeFormatString("%ld", key); }
};

struct CKStringHashTraits {
    using Hash = TextHash;
    using Equal = TextEqual;
    static CKString GetKeyAsString(CKString const& key) { return key; }
};

template <class Key, class T, class HashTraits>
class KeyedDictionaryIndex : public DictionaryIndex<T> {
public:
    // The key of that number, counted from 0. Sets `more` when the entry has a next one, else clears it.
    virtual Key GetKey(T const& entry, int keyNumber, bool& more) const = 0;
    CKString GetKeyAsString(Key const& key) const { return HashTraits::GetKeyAsString(key); }

    bool HaveSameKeys(T const& left, T const& right) const final { return GetKeys(left) == GetKeys(right); }

protected:
    std::vector<Key> GetKeys(T const& entry) const {
        std::vector<Key> keys;
        for (bool more = true; more;) keys.push_back(GetKey(entry, static_cast<int>(keys.size()), more));
        return keys;
    }
};

}  // namespace drv
