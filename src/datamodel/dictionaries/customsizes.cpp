// The page sizes that the user has named, as the registry keeps them:
//
//   Kelvo Custom Paper Sizes\<name>   WidthInThousandthsOfAMillimeter, LengthInThousandthsOfAMillimeter,
//                                     IsMetricUnits
//   Generated Custom Form Ids         <name> = the form number given to it; Next Custom Form Id
#include "base/exception.h"
#include "base/user.h"
#include "datamodel/dictionaries/pagesizedictionary.h"

namespace drv {

namespace {

constexpr char kSubkey[] = "PrinterDriver";
constexpr char kSizesKey[] = "Kelvo Custom Paper Sizes";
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

}  // namespace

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
    std::vector<int> const formIds = GetFormIds(user, names);

    for (std::size_t i = 0; i < names.size(); ++i) {
        CKString const key = CKString(kSizesKey) + "\\" + keys[i];
        auto const read = [&](char const* side) {
            return Dimension(user.GetUserDataLongFromRegistry(key, side, 0), kMicrometre);
        };
        Dimension const width = read("WidthInThousandthsOfAMillimeter");
        Dimension const length = read("LengthInThousandthsOfAMillimeter");
        bool const isMetric = user.GetUserDataBooleanFromRegistry(key, "IsMetricUnits", false);
        AddCustomSize(names[i], width, length, isMetric ? kMillimetres : kInches, formIds[i]);
    }
}

}  // namespace drv
