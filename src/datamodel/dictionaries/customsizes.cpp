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
    CKString const registryName = GetRegistryNameOfCustomSize(name);
    int const known = user.GetUserDataLongFromRegistry(kFormIdsKey, registryName, 0);
    if (known >= kFirstCustomFormId) return known;
    int const next = std::clamp(user.GetUserDataLongFromRegistry(kFormIdsKey, kNextFormId, 0),
                                kFirstCustomFormId, kLastCustomFormId);
    user.StoreUserDataLongInRegistry(kFormIdsKey, registryName, next);
    user.StoreUserDataLongInRegistry(kFormIdsKey, kNextFormId, next + 1);
    return next;
}

void PageSizeDictionary::AddCustomSizesOfUser() {
    User const user(kSubkey);
    std::vector<CKString> registryNames;
    try {
        user.EnumUserKeyNames(kSizesKey, registryNames);
    } catch (ExceptionUserFailure const&) {
        // The names listed so far are used.
    }
    for (CKString const& registryName : registryNames) {
        CKString const key = CKString(kSizesKey) + "\\" + registryName;
        auto const read = [&](char const* side) {
            return Dimension(user.GetUserDataLongFromRegistry(key, side, 0), kMicrometre);
        };
        Dimension const width = read("WidthInThousandthsOfAMillimeter");
        Dimension const length = read("LengthInThousandthsOfAMillimeter");
        bool const isMetric = user.GetUserDataBooleanFromRegistry(key, "IsMetricUnits", false);
        CKString const name = GetCustomSizeOfRegistryName(registryName);
        AddCustomSize(name, width, length, isMetric ? kMillimetres : kInches, GetCustomSizeMsId(name));
    }
}

}  // namespace drv
