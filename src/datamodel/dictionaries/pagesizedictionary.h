// Every paper size that the driver can name: the built-in ones, the user's own, those of forms and devices,
// and one entry for "custom size". The host makes a dictionary and lends it to the model; it belongs to that
// thread. A size is keyed by its value among those of the feature "kdrv-media-size-option".
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/dimension.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/dictionaries/pagesizetable.h"
#include "utilities/dictionary/dictionaryindexwithduplicate.h"
#include "utilities/dictionary/dictionaryindexwithunique.h"

namespace drv {

class ProductStringLoader;

using PageMargins = std::array<Dimension, 4>;

class PageSizeDictionaryEntry {
public:
    // `localise`: the name made from the sides is in the user's language and notation.
    PageSizeDictionaryEntry(ValueId const& value, Dimension width, Dimension length,
                            ValueId const& displayUnits, CKString const& overrideDisplayString, int msId,
                            CKString const& msFormName, PageMargins const& margins, PageSizeTypeEnum type,
                            CKString const& adobeName, CKString const& msOptionName,
                            bool isPredefinedMsOptionName, bool localise);
    PageSizeDictionaryEntry(PageSizeDictionaryEntry const&) = default;
    // Keeps the names for other systems: the Adobe name, the option name and its flag.
    PageSizeDictionaryEntry& operator=(PageSizeDictionaryEntry const& other);
    bool operator==(PageSizeDictionaryEntry const& other) const;  // lengths equal in whole millimetres

    ValueId const& GetValueId() const noexcept { return value_; }
    Dimension GetWidth() const noexcept { return width_; }    // the shorter side
    Dimension GetLength() const noexcept { return length_; }  // the longer side
    void SetDimensions(Dimension one, Dimension other) noexcept;
    // kInches or kMillimetres; any other value leaves the choice to the operating system.
    ValueId const& GetDisplayUnits() const noexcept { return displayUnits_; }
    void SetDisplayUnits(ValueId const& units) noexcept { displayUnits_ = units; }
    CKString const& GetDefaultDisplayString() const noexcept { return defaultDisplayString_; }
    CKString const& GetOverrideDisplayString() const noexcept { return overrideDisplayString_; }
    void SetOverrideDisplayString(CKString const& text) { overrideDisplayString_ = text; }
    int GetMsId() const noexcept { return msId_; }
    void SetMsId(int msId) noexcept { msId_ = msId; }
    CKString const& GetMsFormName() const noexcept { return msFormName_; }
    void SetMsFormName(CKString const& name) { msFormName_ = name; }
    PageMargins const& GetMargins() const noexcept { return margins_; }
    void SetMargins(PageMargins const& margins) noexcept { margins_ = margins; }
    PageSizeTypeEnum GetType() const noexcept { return type_; }
    void SetType(PageSizeTypeEnum type) noexcept { type_ = type; }
    bool IsFlaggedForDeletion() const noexcept { return isFlaggedForDeletion_; }
    void SetFlagForDeletion(bool flag) noexcept { isFlaggedForDeletion_ = flag; }
    CKString const& GetAdobeNameString() const noexcept { return adobeName_; }
    CKString const& GetMsPageMediaSizeOptionName() const noexcept { return msOptionName_; }
    bool IsPredefinedMsOptionName() const noexcept { return isPredefinedMsOptionName_; }
    void Dump() const {}

    // The two sides as a name, the shorter one first.
    static CKString GetPageSizeStringFromDimensions(Dimension one, Dimension other, ValueId const& units,
                                                    bool localise);

private:
    Dimension width_;
    Dimension length_;
    ValueId value_;
    ValueId displayUnits_;
    CKString defaultDisplayString_;
    CKString overrideDisplayString_;
    int msId_;
    CKString msFormName_;
    PageMargins margins_;
    PageSizeTypeEnum type_;
    bool isFlaggedForDeletion_ = false;
    CKString adobeName_;
    CKString msOptionName_;
    bool isPredefinedMsOptionName_;
};

class PageSizeDictionary {
public:
    using Entry = PageSizeDictionaryEntry;
    using Entries = std::vector<Entry const*>;

    // Without `allSizes` only Letter and A4. `texts` may be null and is lent for the dictionary's life. The
    // user's own sizes are read too, except in the print spooler.
    PageSizeDictionary(ProductStringLoader const* texts, bool allSizes);
    PageSizeDictionary(PageSizeDictionary const&) = delete;
    PageSizeDictionary& operator=(PageSizeDictionary const&) = delete;
    virtual ~PageSizeDictionary() = default;
    void Dump() const {}

    bool Exists(ValueId const& value) const;
    bool AnyExist(Dimension width, Dimension length) const;
    bool AnyExist(PageSizeTypeEnum type) const;
    bool AnyExist(int msId) const;              // false for 0
    bool AnyExist(CKString const& name) const;  // as shown, or of a form
    bool AnyExists(CKString const& msOptionName) const;

    Entry const& GetPageSizeEntryRef(ValueId const& value) const;  // Letter for a value that is no size
    // In the order of indexing; empty when there is none. Sizes that the user has deleted are left out.
    Entries GetPageSizeEntryRefs(Dimension width, Dimension length) const;
    Entries GetPageSizeEntryRefs(PageSizeTypeEnum type) const;
    Entries GetPageSizeEntryRefs(int msId) const;
    Entries GetPageSizeEntryRefs(CKString const& name) const;  // names as shown, then names of forms
    Entries GetPageSizeOptionEntryRefs(CKString const& msOptionName) const;

    Entry const& AddNewEntry(Entry const& entry);
    // A standard size that is there already only gets the names. Otherwise a new value is made; when its name
    // is taken, a number follows it.
    Entry const& AddNewEntry(Dimension width, Dimension length, ValueId const& displayUnits,
                             PageSizeTypeEnum type, CKString const& name, int msId,
                             CKString const& msFormName);
    // Adds a size that the user has named. False when its value exists.
    bool AddCustomSize(CKString const& name, Dimension width, Dimension length, ValueId const& displayUnits,
                       int msId);

    // A size that the printer has: one of its own, or a known one with the sides that it has there.
    Entry const& SetPrinterSize(ValueId const& value, Dimension width, Dimension length);

    // Changes of a stored entry, which they return. For others they throw ExceptionUnknownKeyRequest.
    Entry const& ReplaceEntry(Entry const& stored, Entry const& content);
    Entry const& SetDimensions(Entry const& stored, Dimension width, Dimension length);
    Entry const& SetDisplayUnits(Entry const& stored, ValueId const& units);
    Entry const& SetOverrideDisplayString(Entry const& stored, CKString const& text);
    Entry const& SetMsId(Entry const& stored, int msId);
    Entry const& SetMsFormName(Entry const& stored, CKString const& name);
    Entry const& SetPageSizeType(Entry const& stored, PageSizeTypeEnum type);
    Entry const& SetMargins(Entry const& stored, PageMargins const& margins);

    // A margin with the initial value stands for the dictionary's default one on that side.
    Dimension GetInitialMarginValue() const noexcept { return initialMargins_[0]; }
    PageMargins const& GetDefaultMargins() const noexcept { return defaultMargins_; }
    void SetDefaultMargins(PageMargins const& margins) noexcept { defaultMargins_ = margins; }

    void DefaultCustomSizeUnitsChanged(ValueId const& units);

    // Sizes that the user has named. Here and in the registry, where later starts find them, their names
    // match in whatever letters. Those deleted stay as entries that are flagged.
    Entries GetCustomSizes() const;                           // without those deleted
    Entry const* FindCustomSize(CKString const& name) const;  // null when there is none
    bool IsDeletedCustomSize(ValueId const& value) const;     // perhaps before this dictionary was made
    CKString GetNewCustomSizeName() const;                    // one that is free
    // The new size takes the place of the user's own size that was changed (null: of none), and of one that
    // has its name. A blank name stands for a free one.
    Entry const& SaveCustomSize(CKString const& name, Dimension width, Dimension length,
                                ValueId const& displayUnits, Entry const* changed);
    void DeleteCustomSize(Entry const& size);

    // The names of their values, the form numbers that they keep while they are as they are, and the names
    // under which the registry holds them, which can't be mistaken for something else there.
    static CKString CreateCustomSizeValueString(CKString const& name) { return "custom_size[" + name + "]"; }
    static int GetCustomSizeMsId(CKString const& name);
    static CKString GetRegistryNameOfCustomSize(CKString const& name);
    static CKString GetCustomSizeOfRegistryName(CKString const& registryName);

private:
    template <class Key, class HashTraits = DictionaryHashTraits<Key>>
    using DuplicateIndex = DictionaryIndexWithDuplicate<Key, Entry, HashTraits>;
    using NameIndex = DuplicateIndex<CKString, CKStringHashTraits>;

    void AddBuiltInSizes(std::size_t count);
    void AddCustomSizesOfUser();
    Entry MakeCustomSize(ValueId const& units) const;
    template <class Change>
    Entry const& Replace(Entry const& stored, Change change);

    // Made at their first use.
    Entry& GetCustomPageSizeDictionaryEntryRef() const;
    DuplicateIndex<int>& GetPageSizeMsIdIndex() const;
    NameIndex& GetPageSizeMsFormNameIndex() const;
    NameIndex& GetPageSizeKelvoNameIndex() const;
    NameIndex& GetPageSizeOptionNameIndex() const;

    mutable Dictionary<Entry> entries_;
    ProductStringLoader const* texts_;
    DictionaryIndexWithUnique<tagValueEnum, Entry>* valueIndex_;
    DuplicateIndex<int>* dimensionIndex_;
    DuplicateIndex<int>* typeIndex_;
    mutable DuplicateIndex<int>* msIdIndex_ = nullptr;
    mutable NameIndex* msFormNameIndex_ = nullptr;
    mutable NameIndex* optionNameIndex_ = nullptr;
    mutable NameIndex* kelvoNameIndex_ = nullptr;
    PageMargins const initialMargins_;
    PageMargins defaultMargins_;
    mutable std::unique_ptr<Entry> customSize_;  // in no index; keeps its address
};

// One size, for those who read and change it. It owns neither the dictionary nor the entry.
class PageSize {
public:
    PageSize(PageSizeDictionary& dictionary, PageSizeDictionaryEntry const* entry)
        : dictionary_(&dictionary), entry_(entry) {}

    ValueId GetValueId() const { return entry_->GetValueId(); }
    Dimension GetWidth() const { return entry_->GetWidth(); }
    Dimension GetLength() const { return entry_->GetLength(); }
    ValueId GetDisplayUnits() const { return entry_->GetDisplayUnits(); }
    CKString GetDefaultDisplayString() const { return entry_->GetDefaultDisplayString(); }
    int GetMsId() const { return entry_->GetMsId(); }
    CKString GetMsFormName() const { return entry_->GetMsFormName(); }
    CKString GetAdobeNameString() const { return entry_->GetAdobeNameString(); }
    CKString GetMsPageMediaSizeOptionName() const { return entry_->GetMsPageMediaSizeOptionName(); }
    bool IsPredefinedMsOptionName() const { return entry_->IsPredefinedMsOptionName(); }
    PageSizeTypeEnum GetType() const { return entry_->GetType(); }
    CKString GetDisplayString() const;  // the first that is not empty: override, form, default
    PageMargins GetMargins() const;

    void SetDimensions(Dimension width, Dimension length) {
        dictionary_->SetDimensions(*entry_, width, length);
    }
    void SetDisplayUnits(ValueId const& units) { dictionary_->SetDisplayUnits(*entry_, units); }
    void SetOverrideDisplayString(CKString const& text) {
        dictionary_->SetOverrideDisplayString(*entry_, text);
    }
    void SetMsId(int msId) { dictionary_->SetMsId(*entry_, msId); }
    void SetMsFormName(CKString const& name) { dictionary_->SetMsFormName(*entry_, name); }
    void SetMargins(PageMargins const& margins) { dictionary_->SetMargins(*entry_, margins); }
    void SetType(PageSizeTypeEnum type) { dictionary_->SetPageSizeType(*entry_, type); }

    bool operator==(PageSize const& other) const;
    bool operator<(PageSize const& other) const;  // no entry comes first
    CKString GetDumpDisplayString(bool verbose) const;

private:
    PageSizeDictionary* dictionary_;
    PageSizeDictionaryEntry const* entry_;  // may be null; then only comparisons may be asked
};

}  // namespace drv
