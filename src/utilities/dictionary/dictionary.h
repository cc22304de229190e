// A small database in memory: entries of one type, and any number of indexes that find them by their keys.
// The vocabularies of the settings model are such dictionaries: features, values, capabilities, page sizes.
//
// An index derives from DictionaryIndexWithUnique or DictionaryIndexWithDuplicate and says how to take a key
// from an entry. The first one is the primary index: it is unique, and existing entries are found through it.
//
// The dictionary owns its indexes and entries. Entries are never removed and never move, so pointers to them
// stay good; they change only through UpdateEntry and ReplaceEntry. Lookups take no lock: a dictionary is
// used by one thread.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "platform/sync.h"

namespace drv {

template <class T>
class DictionaryIndex {
public:
    virtual ~DictionaryIndex() = default;

    // An entry has one key or more, numbered from 0. `more` tells whether the next number is a key too.
    // A unique index throws ExceptionDuplicateDictionaryIndexEntry for a key that it holds.
    virtual T* AddIndexEntry(T* entry, int keyNumber, bool& more) = 0;
    virtual void RemoveIndexEntries(T const& entry) = 0;  // under all its keys
    virtual void Forget(T const* entry) noexcept = 0;     // under those that it has got so far
    // Throws what AddIndexEntry would throw for an entry with this content. `stored` may have the same keys.
    virtual void EnsureKeysAreFree(T const& content, T const* stored) const = 0;
    virtual bool HaveSameKeys(T const& left, T const& right) const = 0;

    // The stored entries that share a key with a sample.
    virtual T* GetNonConstEntryRefForEntry(T const& sample) const = 0;  // the first under key 0
    virtual std::vector<T const*> GetEntryRefsForEntry(T const& sample, int keyNumber, bool& more) const = 0;
    virtual std::vector<T*> GetNonConstEntryRefsForEntry(T const& sample, int keyNumber,
                                                         bool& more) const = 0;

    void DumpEntries() const {}
};

template <class T>
class Dictionary {
public:
    using Indexes = std::vector<DictionaryIndex<T> const*>;

    // The new index takes in the entries that are there, in the order in which they were added.
    template <class Index>
    Index* AddIndex(std::unique_ptr<Index> index) {
        std::lock_guard const hold(mutex_);
        for (auto const& entry : entries_) AddToIndex(*index, entry.get());
        Index* const added = index.get();
        indexes_.push_back(std::move(index));
        return added;
    }

    // Gives the stored entry. With a key that a unique index holds, nothing is added. Where the primary index
    // is to be left alone, the entry found there takes the place of the new one.
    T* AddNewEntry(std::unique_ptr<T> entry, Indexes const& leftAlone = {}) {
        std::lock_guard const hold(mutex_);
        return AddEntry(std::move(entry), leftAlone);
    }
    // The same without a lock, for filling a dictionary that nobody else has yet.
    T* AddEntry(std::unique_ptr<T> entry, Indexes const& leftAlone = {}) {
        if (indexes_.empty()) return nullptr;
        T* stored = entry.get();
        if (IsLeftAlone(*indexes_.front(), leftAlone))
            stored = indexes_.front()->GetNonConstEntryRefForEntry(*entry);
        EnsureKeysAreFree(*stored, nullptr, leftAlone);
        bool const isNew = stored == entry.get();
        if (isNew) entries_.push_back(std::move(entry));
        try {
            AddToIndexes(stored, leftAlone);
        } catch (...) {  // there is no memory: later it can be added
            for (auto const& index : indexes_)
                if (!IsLeftAlone(*index, leftAlone)) index->Forget(stored);
            if (isNew) entries_.pop_back();
            throw;
        }
        return stored;
    }

    // Changes the content of the stored entry that has the primary key of `existing`. No index is touched:
    // for changes that alter no key.
    T* UpdateEntry(T const& existing, T const& content) {
        std::lock_guard const hold(mutex_);
        T* const stored = indexes_.front()->GetNonConstEntryRefForEntry(existing);
        *stored = content;
        return stored;
    }
    // The same for changes of keys. When a unique index holds one of the new keys, nothing changes.
    T* ReplaceEntry(T const& existing, T const& content, Indexes const& leftAlone = {}) {
        std::lock_guard const hold(mutex_);
        T* const stored = indexes_.front()->GetNonConstEntryRefForEntry(existing);
        EnsureKeysAreFree(content, stored, leftAlone);
        for (auto const& index : indexes_)
            if (!IsLeftAlone(*index, leftAlone)) index->RemoveIndexEntries(*stored);
        *stored = content;
        AddToIndexes(stored, leftAlone);
        return stored;
    }

    void Dump() const {}

private:
    static bool IsLeftAlone(DictionaryIndex<T> const& index, Indexes const& leftAlone) {
        return std::find(leftAlone.begin(), leftAlone.end(), &index) != leftAlone.end();
    }
    static void AddToIndex(DictionaryIndex<T>& index, T* entry) {
        bool more = true;
        for (int keyNumber = 0; more; ++keyNumber) index.AddIndexEntry(entry, keyNumber, more);
    }
    void AddToIndexes(T* entry, Indexes const& leftAlone) {
        for (auto const& index : indexes_)
            if (!IsLeftAlone(*index, leftAlone)) AddToIndex(*index, entry);
    }
    void EnsureKeysAreFree(T const& content, T const* stored, Indexes const& leftAlone) const {
        for (auto const& index : indexes_)
            if (!IsLeftAlone(*index, leftAlone)) index->EnsureKeysAreFree(content, stored);
    }

    platform::Mutex mutex_;
    std::vector<std::unique_ptr<T>> entries_;  // in the order of adding
    std::vector<std::unique_ptr<DictionaryIndex<T>>> indexes_;
};

}  // namespace drv
