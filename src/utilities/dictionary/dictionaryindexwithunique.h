// An index that holds each key once.
#pragma once

#include <unordered_map>

#include "base/exception.h"
#include "utilities/dictionary/keyedindex.h"

namespace drv {

template <class Key, class T, class HashTraits = DictionaryHashTraits<Key>>
class DictionaryIndexWithUnique : public KeyedDictionaryIndex<Key, T, HashTraits> {
public:
    template <class SearchedKey>
    bool Exists(SearchedKey const& key) const {
        return entries_.contains(key);
    }
    template <class SearchedKey>
    T* Find(SearchedKey const& key) const {  // or null
        auto const found = entries_.find(key);
        return found == entries_.end() ? nullptr : found->second;
    }
    // These throw ExceptionUnknownKeyRequest for a key that is not there.
    template <class SearchedKey>
    T const* GetEntryRef(SearchedKey const& key) const {
        return GetNonConstEntryRef(key);
    }
    template <class SearchedKey>
    T* GetNonConstEntryRef(SearchedKey const& key) const {
        if (T* const entry = Find(key)) return entry;
        Throw<ExceptionUnknownKeyRequest>("DictionaryIndexWithUnique::GetNonConstEntryRef",
                                          "there is no " + this->GetKeyAsString(Key(key)));
    }

    T* AddIndexEntry(T* entry, int keyNumber, bool& more) final {
        if (!entries_.try_emplace(this->GetKey(*entry, keyNumber, more), entry).second) ThrowDuplicate();
        return entry;
    }
    void RemoveIndexEntries(T const& entry) final {
        for (auto const& key : this->GetKeys(entry))
            if (!entries_.erase(key))
                Throw<ExceptionUnknownKeyRequest>("DictionaryIndexWithUnique::RemoveIndexEntries");
    }
    void Forget(T const* entry) noexcept final {
        std::erase_if(entries_, [entry](auto const& indexed) { return indexed.second == entry; });
    }
    void EnsureKeysAreFree(T const& content, T const* stored) const final {
        for (auto const& key : this->GetKeys(content)) {
            T const* const holder = Find(key);
            if (holder && holder != stored) ThrowDuplicate();
        }
    }

    T* GetNonConstEntryRefForEntry(T const& sample) const final {
        bool more;
        return GetNonConstEntryRef(this->GetKey(sample, 0, more));
    }
    std::vector<T const*> GetEntryRefsForEntry(T const& sample, int keyNumber, bool& more) const final {
        return {GetEntryRef(this->GetKey(sample, keyNumber, more))};
    }
    std::vector<T*> GetNonConstEntryRefsForEntry(T const& sample, int keyNumber, bool& more) const final {
        return {GetNonConstEntryRef(this->GetKey(sample, keyNumber, more))};
    }

private:
    [[noreturn]] static void ThrowDuplicate() {
        Throw<ExceptionDuplicateDictionaryIndexEntry>("DictionaryIndexWithUnique::AddIndexEntry");
    }

    std::unordered_map<Key, T*, typename HashTraits::Hash, typename HashTraits::Equal> entries_;
};

}  // namespace drv
