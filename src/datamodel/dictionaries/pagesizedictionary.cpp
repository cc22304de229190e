#include "datamodel/dictionaries/pagesizedictionary.h"

#include "base/environment.h"
#include "base/product.h"
#include "base/textresources.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

using Entry = PageSizeDictionaryEntry;
using KelvoUtilities::SafeFormatString;

constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagValueEnum kLetter = ValueNamed(kMediaSizeOption, "na-letter");
constexpr tagValueEnum kCustomSize = ValueNamed(kMediaSizeOption, "KelvoCustom");

constexpr std::uint32_t kTextCustom = 713;  // names sizes without a name of their own
constexpr std::uint32_t kTextSizeInInches = 1838;
constexpr std::uint32_t kTextSizeInMillimetres = 1859;

// Sizes that people made: alike in all but their origin.
bool IsCustomKind(PageSizeTypeEnum type) {
    return type == PAGE_SIZE_TYPE_KELVO_CUSTOM || type == PAGE_SIZE_TYPE_TRANSIENT ||
           type == PAGE_SIZE_TYPE_MS_CUSTOM;
}

bool AreEquivalent(Dimension one, Dimension other) { return one.IsEquivalent(other, kMillimetre); }

// Sizes that are the same in whole millimetres share a key.
int GetDimensionKey(Dimension one, Dimension other) {
    auto const millimetres = [](Dimension side) {
        return static_cast<std::uint32_t>(static_cast<std::int64_t>(side.GetDoubleValue(kMillimetre, 0)));
    };
    std::uint32_t const longer = millimetres(std::max(one, other));
    std::uint32_t const shorter = millimetres(std::min(one, other));
    return static_cast<int>(((longer + 1) << 16) + (shorter & 0xffff));
}

// An index whose key is one property of an entry.
template <class Index, auto GetKeyOf>
class PropertyIndex final : public Index {
    using Key = decltype(GetKeyOf(std::declval<Entry const&>()));

    Key GetKey(Entry const& entry, int, bool& more) const override {
        more = false;
        return GetKeyOf(entry);
    }
};

template <auto GetKeyOf>
using NumberIndex = PropertyIndex<DictionaryIndexWithDuplicate<int, Entry>, GetKeyOf>;
template <auto GetKeyOf>
using TextIndex = PropertyIndex<DictionaryIndexWithDuplicate<CKString, Entry, CKStringHashTraits>, GetKeyOf>;

tagValueEnum ValueOf(Entry const& entry) { return entry.GetValueId().GetValueEnum(); }
int DimensionsOf(Entry const& entry) { return GetDimensionKey(entry.GetWidth(), entry.GetLength()); }
int TypeOf(Entry const& entry) { return entry.GetType(); }
int MsIdOf(Entry const& entry) { return entry.GetMsId(); }
CKString MsFormNameOf(Entry const& entry) { return entry.GetMsFormName(); }
CKString MsOptionNameOf(Entry const& entry) { return entry.GetMsPageMediaSizeOptionName(); }
CKString KelvoNameOf(Entry const& entry) {
    return entry.GetOverrideDisplayString().IsEmpty() ? entry.GetDefaultDisplayString()
                                                      : entry.GetOverrideDisplayString();
}

using PageSizeValueEnumIndex = PropertyIndex<DictionaryIndexWithUnique<tagValueEnum, Entry>, ValueOf>;
using PageSizeDimensionIndex = NumberIndex<DimensionsOf>;
using PageSizeTypeIndex = NumberIndex<TypeOf>;
using PageSizeMsIdIndex = NumberIndex<MsIdOf>;
using PageSizeMsFormNameIndex = TextIndex<MsFormNameOf>;
using PageSizeKelvoNameIndex = TextIndex<KelvoNameOf>;
using PageSizeOptionNameIndex = TextIndex<MsOptionNameOf>;

template <class Made, class Index>
Index& MakeAtFirstUse(Dictionary<Entry>& entries, Index*& index) {
    if (!index) index = entries.AddIndex(std::make_unique<Made>());
    return *index;
}

// Those that the user has deleted are found by their values only.
PageSizeDictionary::Entries FindSizes(auto const& index, auto const& key) {
    PageSizeDictionary::Entries sizes = index.GetEntryRefs(key, false);
    std::erase_if(sizes, [](Entry const* size) { return size->IsFlaggedForDeletion(); });
    return sizes;
}

CKString GetNumberedName(int number) {
    return SafeFormatString("%s %d", TextResourceLoader::LoadStringW(kTextCustom), number);
}

PageMargins AllSides(Dimension margin) { return {margin, margin, margin, margin}; }

}  // namespace

PageSizeDictionaryEntry::PageSizeDictionaryEntry(ValueId const& value, Dimension width, Dimension length,
                                                 ValueId const& displayUnits,
                                                 CKString const& overrideDisplayString, int msId,
                                                 CKString const& msFormName, PageMargins const& margins,
                                                 PageSizeTypeEnum type, CKString const& adobeName,
                                                 CKString const& msOptionName, bool isPredefinedMsOptionName,
                                                 bool localise)
    : width_(std::min(width, length)),
      length_(std::max(width, length)),
      value_(value),
      displayUnits_(displayUnits),
      defaultDisplayString_(GetPageSizeStringFromDimensions(width, length, displayUnits, localise)),
      overrideDisplayString_(overrideDisplayString),
      msId_(msId),
      msFormName_(msFormName),
      margins_(margins),
      type_(type),
      adobeName_(adobeName),
      msOptionName_(msOptionName),
      isPredefinedMsOptionName_(isPredefinedMsOptionName) {}

PageSizeDictionaryEntry& PageSizeDictionaryEntry::operator=(PageSizeDictionaryEntry const& other) {
    width_ = other.width_;
    length_ = other.length_;
    value_ = other.value_;
    displayUnits_ = other.displayUnits_;
    defaultDisplayString_ = other.defaultDisplayString_;
    overrideDisplayString_ = other.overrideDisplayString_;
    msId_ = other.msId_;
    msFormName_ = other.msFormName_;
    margins_ = other.margins_;
    type_ = other.type_;
    isFlaggedForDeletion_ = other.isFlaggedForDeletion_;
    return *this;
}

bool PageSizeDictionaryEntry::operator==(PageSizeDictionaryEntry const& other) const {
    return value_ == other.value_ && AreEquivalent(width_, other.width_) &&
           AreEquivalent(length_, other.length_) && displayUnits_ == other.displayUnits_ &&
           defaultDisplayString_ == other.defaultDisplayString_ &&
           overrideDisplayString_ == other.overrideDisplayString_ && msId_ == other.msId_ &&
           msFormName_ == other.msFormName_ &&
           std::equal(margins_.begin(), margins_.end(), other.margins_.begin(), AreEquivalent) &&
           type_ == other.type_ && isFlaggedForDeletion_ == other.isFlaggedForDeletion_;
}

void PageSizeDictionaryEntry::SetDimensions(Dimension one, Dimension other) noexcept {
    width_ = std::min(one, other);
    length_ = std::max(one, other);
}

CKString PageSizeDictionaryEntry::GetPageSizeStringFromDimensions(Dimension one, Dimension other,
                                                                  ValueId const& units, bool localise) {
    bool const inInches = units == ValueId(kInches) ||
                          (!(units == ValueId(kMillimetres)) && OperatingSystem::UseEnglishPaperSizes());
    auto const write = [&](Dimension side) {
        if (!inInches) return side.GetStringValue(kMillimetre, 0, kRounding, false, localise);
        // A side that is nearly a whole tenth of an inch is meant to be one.
        constexpr int kNearly = 19;  // thousandths
        int const thousandths = Number(side.GetDoubleValue(kThousandthInch)).GetIntValue(kRounding);
        int const tenths = Number(side.GetDoubleValue(kTenthInch)).GetIntValue(kRounding);
        if (std::abs(std::int64_t{thousandths} - std::int64_t{tenths} * 100) <= kNearly)
            side = Dimension(tenths, kTenthInch);
        return side.GetStringValue(kInch, 2, kRounding, true, localise);
    };
    std::uint32_t const localFormat = inInches ? kTextSizeInInches : kTextSizeInMillimetres;
    CKString const format = localise ? TextResourceLoader::LoadStringW(localFormat)
                                     : CKString(inInches ? "%s x %s" : "%s x %s mm");
    return SafeFormatString(format, write(std::min(one, other)), write(std::max(one, other)));
}

PageSizeDictionary::PageSizeDictionary(ProductStringLoader const* texts, bool allSizes)
    : texts_(texts), initialMargins_(AllSides(Dimension(1, kMicrometre))), defaultMargins_(initialMargins_) {
    valueIndex_ = entries_.AddIndex(std::make_unique<PageSizeValueEnumIndex>());
    dimensionIndex_ = entries_.AddIndex(std::make_unique<PageSizeDimensionIndex>());
    typeIndex_ = entries_.AddIndex(std::make_unique<PageSizeTypeIndex>());
    AddBuiltInSizes(allSizes ? PageSizeRows().size() : kSmallestPageSizeTable);
    if (!DriverLoadedContext::IsSpoolerContext()) AddCustomSizesOfUser();
}

void PageSizeDictionary::AddBuiltInSizes(std::size_t count) {
    for (PageSizeRow const& row : PageSizeRows().first(count)) {
        CKString const text = texts_ ? texts_->GetStringForValue(row.value) : CKString();
        entries_.AddEntry(std::make_unique<Entry>(
            row.value, Dimension(row.sides.width, kMicrometre), Dimension(row.sides.length, kMicrometre),
            row.sides.displayUnits, text, row.msId, CKString(), initialMargins_, row.type, row.adobeName,
            row.msOptionName, row.isPredefinedMsOptionName, texts_ != nullptr));
    }
}

DictionaryIndexWithDuplicate<int, Entry>& PageSizeDictionary::GetPageSizeMsIdIndex() const {
    return MakeAtFirstUse<PageSizeMsIdIndex>(entries_, msIdIndex_);
}
PageSizeDictionary::NameIndex& PageSizeDictionary::GetPageSizeMsFormNameIndex() const {
    return MakeAtFirstUse<PageSizeMsFormNameIndex>(entries_, msFormNameIndex_);
}
PageSizeDictionary::NameIndex& PageSizeDictionary::GetPageSizeKelvoNameIndex() const {
    return MakeAtFirstUse<PageSizeKelvoNameIndex>(entries_, kelvoNameIndex_);
}
PageSizeDictionary::NameIndex& PageSizeDictionary::GetPageSizeOptionNameIndex() const {
    return MakeAtFirstUse<PageSizeOptionNameIndex>(entries_, optionNameIndex_);
}

bool PageSizeDictionary::Exists(ValueId const& value) const {
    return value == ValueId(kCustomSize) || valueIndex_->Exists(value.GetValueEnum());
}
bool PageSizeDictionary::AnyExist(Dimension width, Dimension length) const {
    return !GetPageSizeEntryRefs(width, length).empty();
}
bool PageSizeDictionary::AnyExist(PageSizeTypeEnum type) const { return !GetPageSizeEntryRefs(type).empty(); }
bool PageSizeDictionary::AnyExist(int msId) const { return !GetPageSizeEntryRefs(msId).empty(); }
bool PageSizeDictionary::AnyExist(CKString const& name) const { return !GetPageSizeEntryRefs(name).empty(); }
bool PageSizeDictionary::AnyExists(CKString const& msOptionName) const {
    return !GetPageSizeOptionEntryRefs(msOptionName).empty();
}

Entry const& PageSizeDictionary::GetPageSizeEntryRef(ValueId const& value) const {
    try {
        if (value == ValueId(kCustomSize)) return GetCustomPageSizeDictionaryEntryRef();
        if (auto const* const entry = valueIndex_->Find(value.GetValueEnum())) return *entry;
    } catch (KelvoException const&) {
        // Whoever asks for a size gets one.
    }
    return *valueIndex_->GetEntryRef(kLetter);
}

PageSizeDictionary::Entries PageSizeDictionary::GetPageSizeEntryRefs(Dimension width,
                                                                     Dimension length) const {
    return FindSizes(*dimensionIndex_, GetDimensionKey(width, length));
}
PageSizeDictionary::Entries PageSizeDictionary::GetPageSizeEntryRefs(PageSizeTypeEnum type) const {
    return FindSizes(*typeIndex_, type);
}
PageSizeDictionary::Entries PageSizeDictionary::GetPageSizeEntryRefs(int msId) const {
    return msId == 0 ? Entries() : FindSizes(GetPageSizeMsIdIndex(), msId);
}
PageSizeDictionary::Entries PageSizeDictionary::GetPageSizeEntryRefs(CKString const& name) const {
    Entries found = FindSizes(GetPageSizeKelvoNameIndex(), name);
    Entries const forms = FindSizes(GetPageSizeMsFormNameIndex(), name);
    found.insert(found.end(), forms.begin(), forms.end());
    return found;
}
PageSizeDictionary::Entries PageSizeDictionary::GetPageSizeOptionEntryRefs(
    CKString const& msOptionName) const {
    return FindSizes(GetPageSizeOptionNameIndex(), msOptionName);
}

Entry const& PageSizeDictionary::AddNewEntry(Entry const& entry) {
    return *entries_.AddNewEntry(std::make_unique<Entry>(entry));
}

Entry const& PageSizeDictionary::AddNewEntry(Dimension width, Dimension length, ValueId const& displayUnits,
                                             PageSizeTypeEnum type, CKString const& name, int msId,
                                             CKString const& msFormName) {
    auto const nameForm = [&](Entry& entry) {
        if (!msFormName.IsEmpty()) entry.SetMsFormName(msFormName);
        if (msId != 0) entry.SetMsId(msId);
    };
    if (!IsCustomKind(type)) {
        for (Entry const* known : GetPageSizeEntryRefs(width, length)) {
            if (IsCustomKind(known->GetType())) continue;
            return Replace(*known, [&](Entry& entry) {
                if (!name.IsEmpty()) entry.SetOverrideDisplayString(name);
                nameForm(entry);
            });
        }
    }

    CKString const baseName = name.IsEmpty() ? msFormName : name;
    auto const getCandidate = [&](int n) {
        if (baseName.IsEmpty()) return GetNumberedName(n);
        return n == 1 ? baseName : SafeFormatString("%s %d", baseName, n);
    };
    ValueId value;
    int n = 1;
    do {
        value = ValueId::GetValueIdForStringValue(kMediaSizeOption, getCandidate(n++));
    } while (Exists(value));

    auto entry = std::make_unique<Entry>(value, width, length, displayUnits, name, 0, CKString(),
                                         initialMargins_, type, CKString(), CKString(), false, true);
    nameForm(*entry);
    return *entries_.AddEntry(std::move(entry));
}

CKString PageSizeDictionary::GetNewCustomSizeName() const {
    int number = 1;
    while (FindCustomSize(GetNumberedName(number))) ++number;
    return GetNumberedName(number);
}

bool PageSizeDictionary::AddCustomSize(CKString const& name, Dimension width, Dimension length,
                                       ValueId const& displayUnits, int msId) {
    ValueId const value =
        ValueId::GetValueIdForStringValue(kMediaSizeOption, CreateCustomSizeValueString(name));
    if (Exists(value)) return false;
    AddNewEntry(Entry(value, width, length, displayUnits, name, msId, CKString(), initialMargins_,
                      PAGE_SIZE_TYPE_KELVO_CUSTOM, CKString(), CKString(), false, true));
    return true;
}

Entry const& PageSizeDictionary::SetPrinterSize(ValueId const& value, Dimension width, Dimension length) {
    if (!Exists(value))
        return AddNewEntry(Entry(value, width, length, kMillimetres, value.GetValueName(), 0, CKString(),
                                 initialMargins_, PAGE_SIZE_TYPE_MS_DEVICE_CAPABILITIES, CKString(),
                                 CKString(), false, true));
    Entry const& known = GetPageSizeEntryRef(value);
    // Made anew, as it may be shown by its sides.
    return ReplaceEntry(
        known, Entry(value, width, length, known.GetDisplayUnits(), known.GetOverrideDisplayString(),
                     known.GetMsId(), known.GetMsFormName(), known.GetMargins(), known.GetType(), CKString(),
                     CKString(), false, texts_ != nullptr));
}

template <class Change>
Entry const& PageSizeDictionary::Replace(Entry const& stored, Change change) {
    Entry content = stored;
    change(content);
    return ReplaceEntry(stored, content);
}

Entry const& PageSizeDictionary::ReplaceEntry(Entry const& stored, Entry const& content) {
    return *entries_.ReplaceEntry(stored, content);
}
Entry const& PageSizeDictionary::SetDimensions(Entry const& stored, Dimension width, Dimension length) {
    return Replace(stored, [&](Entry& entry) { entry.SetDimensions(width, length); });
}
Entry const& PageSizeDictionary::SetDisplayUnits(Entry const& stored, ValueId const& units) {
    return Replace(stored, [&](Entry& entry) { entry.SetDisplayUnits(units); });
}
Entry const& PageSizeDictionary::SetOverrideDisplayString(Entry const& stored, CKString const& text) {
    return Replace(stored, [&](Entry& entry) { entry.SetOverrideDisplayString(text); });
}
Entry const& PageSizeDictionary::SetMsId(Entry const& stored, int msId) {
    return Replace(stored, [&](Entry& entry) { entry.SetMsId(msId); });
}
Entry const& PageSizeDictionary::SetMsFormName(Entry const& stored, CKString const& name) {
    return Replace(stored, [&](Entry& entry) { entry.SetMsFormName(name); });
}
Entry const& PageSizeDictionary::SetPageSizeType(Entry const& stored, PageSizeTypeEnum type) {
    return Replace(stored, [&](Entry& entry) { entry.SetType(type); });
}
Entry const& PageSizeDictionary::SetMargins(Entry const& stored, PageMargins const& margins) {
    Entry content = stored;
    content.SetMargins(margins);
    return *entries_.UpdateEntry(stored, content);  // no index knows the margins
}

Entry PageSizeDictionary::MakeCustomSize(ValueId const& units) const {
    bool const inInches = units == ValueId(kInches);
    return Entry(kCustomSize, Dimension(inInches ? 215900 : 210000, kMicrometre),
                 Dimension(inInches ? 279400 : 297000, kMicrometre), units,
                 texts_ ? texts_->GetStringForValue(kCustomSize) : CKString(), 0, CKString(), initialMargins_,
                 PAGE_SIZE_TYPE_PRIVATE, CKString(), CKString(), false, true);
}

Entry& PageSizeDictionary::GetCustomPageSizeDictionaryEntryRef() const {
    if (!customSize_)
        customSize_ = std::make_unique<Entry>(
            MakeCustomSize(OperatingSystem::UseEnglishPaperSizes() ? kInches : kMillimetres));
    return *customSize_;
}

void PageSizeDictionary::DefaultCustomSizeUnitsChanged(ValueId const& units) {
    GetCustomPageSizeDictionaryEntryRef() = MakeCustomSize(units);
}

CKString PageSize::GetDisplayString() const {
    if (!entry_->GetOverrideDisplayString().IsEmpty()) return entry_->GetOverrideDisplayString();
    return entry_->GetMsFormName().IsEmpty() ? entry_->GetDefaultDisplayString() : entry_->GetMsFormName();
}

PageMargins PageSize::GetMargins() const {
    PageMargins margins = entry_->GetMargins();
    for (std::size_t side = 0; side < margins.size(); ++side)
        if (margins[side] == dictionary_->GetInitialMarginValue())
            margins[side] = dictionary_->GetDefaultMargins()[side];
    return margins;
}

bool PageSize::operator==(PageSize const& other) const {
    if (entry_ == other.entry_) return true;
    return entry_ && other.entry_ && entry_->GetValueId() == other.entry_->GetValueId();
}

bool PageSize::operator<(PageSize const& other) const {
    if (!other.entry_) return false;
    return !entry_ || entry_->GetValueId() < other.entry_->GetValueId();
}

CKString PageSize::GetDumpDisplayString(bool verbose) const {
    return SafeFormatString("PageSize: %s",
                            entry_ ? entry_->GetValueId().GetDumpDisplayString(verbose) : CKString());
}

}  // namespace drv
