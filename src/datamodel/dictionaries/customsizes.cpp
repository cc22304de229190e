// The page sizes that the user has named, as the registry keeps them:
//
//   Kelvo Custom Paper Sizes\<name>   WidthInThousandthsOfAMillimeter, LengthInThousandthsOfAMillimeter,
//                                     IsMetricUnits
//   Generated Custom Form Ids         <name> = the form number given to it; Next Custom Form Id
#include "base/exception.h"
#include "base/user.h"
#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr char kSubkey[] = "PrinterDriver";
constexpr char kSizesKey[] = "Kelvo Custom Paper Sizes";
constexpr char kWidth[] = "WidthInThousandthsOfAMillimeter";
constexpr char kLength[] = "LengthInThousandthsOfAMillimeter";
constexpr char kIsMetric[] = "IsMetricUnits";
constexpr char kFormIdsKey[] = "Generated Custom Form Ids";
constexpr char kNextFormId[] = "Next Custom Form Id";
constexpr int kFirstCustomFormId = 10000;  // a smaller number counts as none
constexpr int kLastCustomFormId = 0x7ffffffe;

// Units that no keyboard gives stand for what a name may not have in the registry.
constexpr char16_t kBackslash = 0xf05c;  // a backslash would make a key inside the key
constexpr char16_t kIsAName = 0xf000;    // behind a name that would be taken for the counter

// The form numbers of the sizes with these names, in their order. A size that has none gets the next one.
std::vector<int> GetFormIds(User& user, std::vector<CKString> names) {
    for (CKString& name : names) name = PageSizeDictionary::GetRegistryNameOfCustomSize(name);
    auto const isNone = [](int id) { return id < kFirstCustomFormId; };
    std::vector<int> ids;
    auto const readAll = [&] {
        ids.clear();
        for (CKString const& name : names)
            ids.push_back(user.GetUserDataLongFromRegistry(kFormIdsKey, name, 0));
    };
    readAll();
    if (std::none_of(ids.begin(), ids.end(), isNone)) return ids;

    user.ChangeTogether([&] {
        readAll();  // other processes may have numbered some meanwhile
        int next = std::clamp(user.GetUserDataLongFromRegistry(kFormIdsKey, kNextFormId, 0),
                              kFirstCustomFormId, kLastCustomFormId);
        for (std::size_t i = 0; i < names.size(); ++i) {
            if (!isNone(ids[i])) continue;
            ids[i] = next;
            next = std::min(next + 1, kLastCustomFormId);
            user.StoreUserDataLongInRegistry(kFormIdsKey, names[i], ids[i]);
        }
        user.StoreUserDataLongInRegistry(kFormIdsKey, kNextFormId, next);
    });
    return ids;
}

// Without numbers when new ones can't be stored: the user can print on his sizes.
std::vector<int> GetFormIdsIfPossible(User& user, std::vector<CKString> const& names) try {
    return GetFormIds(user, names);
} catch (ExceptionRegistryRequest const&) {
    return std::vector<int>(names.size());
}

CKString GetKey(CKString const& registryName) { return CKString(kSizesKey) + "\\" + registryName; }

void Forget(User& user, CKString const& registryName) {
    user.DeleteUserKey(GetKey(registryName));
    user.DeleteUserDataFromRegistry(kFormIdsKey, registryName);
}

void FlagForDeletion(PageSizeDictionary& sizes, PageSizeDictionary::Entry const& stored) {
    PageSizeDictionary::Entry content = stored;
    content.SetFlagForDeletion(true);
    sizes.ReplaceEntry(stored, content);
}

}  // namespace

PageSizeDictionary::Entries PageSizeDictionary::GetCustomSizes() const {
    return GetPageSizeEntryRefs(PAGE_SIZE_TYPE_KELVO_CUSTOM);
}

PageSizeDictionary::Entry const* PageSizeDictionary::FindCustomSize(CKString const& name) const {
    for (Entry const* const size : GetCustomSizes())
        if (size->GetOverrideDisplayString().CompareNoCase(name) == 0) return size;
    return nullptr;
}

// A value stays known when its size has gone; a saved job may bring it back, too.
bool PageSizeDictionary::IsDeletedCustomSize(ValueId const& value) const {
    Entry const* const size = valueIndex_->Find(value.GetValueEnum());
    return size ? size->IsFlaggedForDeletion() : value.GetValueName().StartsWith(u"custom_size[");
}

PageSizeDictionary::Entry const& PageSizeDictionary::SaveCustomSize(CKString const& wantedName,
                                                                    Dimension width, Dimension length,
                                                                    ValueId const& displayUnits,
                                                                    Entry const* changed) {
    if (changed && changed->GetType() != PAGE_SIZE_TYPE_KELVO_CUSTOM) changed = nullptr;
    CKString name = wantedName.IsBlank() ? GetNewCustomSizeName() : wantedName;
    if (Entry const* const namesake = FindCustomSize(name); namesake && namesake != changed)
        name = namesake->GetOverrideDisplayString();
    CKString const registryName = GetRegistryNameOfCustomSize(name);

    User user(kSubkey);
    int msId = 0;
    user.ChangeTogether([&] {
        if (changed) Forget(user, GetRegistryNameOfCustomSize(changed->GetOverrideDisplayString()));
        Forget(user, registryName);
        msId = GetFormIds(user, {name}).front();
        auto const store = [&](char const* name, Dimension side) {
            user.StoreUserDataLongInRegistry(GetKey(registryName), name,
                                             Number(side.GetDoubleValue(kMicrometre)).GetIntValue());
        };
        store(kWidth, width);
        store(kLength, length);
        user.StoreUserDataBooleanInRegistry(GetKey(registryName), kIsMetric,
                                            displayUnits == ValueId(kMillimetres));
    });

    ValueId const value =
        ValueId::GetValueIdForStringValue(kMediaSizeOption, CreateCustomSizeValueString(name), name);
    Entry const content(value, width, length, displayUnits, name, msId, CKString(), initialMargins_,
                        PAGE_SIZE_TYPE_KELVO_CUSTOM, CKString(), CKString(), false, true);
    if (changed && !(changed->GetValueId() == value)) FlagForDeletion(*this, *changed);
    return Exists(value) ? ReplaceEntry(GetPageSizeEntryRef(value), content) : AddNewEntry(content);
}

void PageSizeDictionary::DeleteCustomSize(Entry const& size) {
    User user(kSubkey);
    user.ChangeTogether([&] { Forget(user, GetRegistryNameOfCustomSize(size.GetOverrideDisplayString())); });
    FlagForDeletion(*this, size);
}

CKString PageSizeDictionary::GetRegistryNameOfCustomSize(CKString const& name) {
    CKString registryName = name;
    registryName.Replace("\\", CKString(kBackslash));
    if (registryName.CompareNoCase(kNextFormId) == 0) registryName += kIsAName;
    return registryName;
}

CKString PageSizeDictionary::GetCustomSizeOfRegistryName(CKString const& registryName) {
    CKString name = registryName;
    name.Replace(CKString(kBackslash), "\\");
    if (name.ReverseFind(kIsAName) == name.GetLength() - 1) name = name.Left(name.GetLength() - 1);
    return name;
}

int PageSizeDictionary::GetCustomSizeMsId(CKString const& name) {
    User user(kSubkey);
    return GetFormIds(user, {name}).front();
}

void PageSizeDictionary::AddCustomSizesOfUser() {
    User user(kSubkey);
    std::vector<CKString> keys;
    try {
        user.EnumUserKeyNames(kSizesKey, keys);
    } catch (ExceptionUserFailure const&) {
        // The names listed so far are used.
    }
    std::vector<CKString> names;
    for (CKString const& key : keys) names.push_back(GetCustomSizeOfRegistryName(key));
    std::vector<int> const formIds = GetFormIdsIfPossible(user, names);

    for (std::size_t i = 0; i < names.size(); ++i) {
        CKString const key = GetKey(keys[i]);
        auto const read = [&](char const* side) {
            return Dimension(user.GetUserDataLongFromRegistry(key, side, 0), kMicrometre);
        };
        Dimension const width = read(kWidth);
        Dimension const length = read(kLength);
        bool const isMetric = user.GetUserDataBooleanFromRegistry(key, kIsMetric, false);
        AddCustomSize(names[i], width, length, isMetric ? kMillimetres : kInches, formIds[i]);
    }
}

}  // namespace drv
