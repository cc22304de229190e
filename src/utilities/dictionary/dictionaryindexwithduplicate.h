// An index in which any number of entries may share a key. They are given in the order in which they were
// indexed.
#pragma once

#include <unordered_map>

#include "base/exception.h"
#include "utilities/dictionary/keyedindex.h"

namespace drv {

template <class Key, class T, class HashTraits = DictionaryHashTraits<Key>>
class DictionaryIndexWithDuplicate : public KeyedDictionaryIndex<Key, T, HashTraits> {
public:
    bool Exists(Key const& key) const { return entries_.contains(key); }
    // A key that is not there gives an empty list, or ExceptionUnknownKeyRequest when it is required.
    std::vector<T const*> GetEntryRefs(Key const& key, bool isRequired) const {
        auto const& found = Find(key, isRequired);
        return {found.begin(), found.end()};
    }
    std::vector<T*> GetNonConstEntryRefs(Key const& key, bool isRequired) const {
        return Find(key, isRequired);
    }

    T* AddIndexEntry(T* entry, int keyNumber, bool& more) final {
        entries_[this->GetKey(*entry, keyNumber, more)].push_back(entry);
        return entry;
    }
    void RemoveIndexEntries(T const& entry) final {
        constexpr char const* kFunction = "DictionaryIndexWithDuplicate::RemoveIndexEntries";
        for (auto const& key : this->GetKeys(entry)) {
            auto const found = entries_.find(key);
            if (found == entries_.end()) ThrowUnknown(kFunction);
            auto& sharers = found->second;
            auto const position = std::find_if(sharers.begin(), sharers.end(),
                                               [&entry](T const* sharer) { return *sharer == entry; });
            if (position == sharers.end()) ThrowUnknown(kFunction);
            sharers.erase(position);
            if (sharers.empty()) entries_.erase(found);
        }
    }
    void Forget(T const* entry) noexcept final {
        for (auto& indexed : entries_) std::erase(indexed.second, entry);
        std::erase_if(entries_, [](auto const& indexed) { return indexed.second.empty(); });
    }
    void EnsureKeysAreFree(T const&, T const*) const final {}

    T* GetNonConstEntryRefForEntry(T const& sample) const final {
        bool more;
        return Find(this->GetKey(sample, 0, more), true).front();
    }
    std::vector<T const*> GetEntryRefsForEntry(T const& sample, int keyNumber, bool& more) const final {
        return GetEntryRefs(this->GetKey(sample, keyNumber, more), true);
    }
    std::vector<T*> GetNonConstEntryRefsForEntry(T const& sample, int keyNumber, bool& more) const final {
        return Find(this->GetKey(sample, keyNumber, more), true);
    }

private:
    [[noreturn]] static void ThrowUnknown(char const* function) {
        Throw<ExceptionUnknownKeyRequest>(function);
    }
    std::vector<T*> const& Find(Key const& key, bool isRequired) const {
        static std::vector<T*> const kNone;
        auto const found = entries_.find(key);
        if (found != entries_.end()) return found->second;
        if (isRequired) ThrowUnknown("DictionaryIndexWithDuplicate::GetNonConstEntryRefs");
        return kNone;
    }

    std::unordered_map<Key, std::vector<T*>, typename HashTraits::Hash, typename HashTraits::Equal> entries_;
};

}  // namespace drv
