#include "base/user.h"

#include "base/exception.h"
#include "platform/session.h"

namespace drv {

User::User(CKString const& subkey)
    : basePath_("Software\\Kelvo\\" + subkey), base_(RegistryKey(RegistryRoot::kCurrentUser), basePath_) {}

CKString User::GetCurrentUsersDomain() { return platform::Session::Current().domain; }

void User::EnumUserKeyNames(CKString const& key, std::vector<CKString>& names) const try {
    names = RegistryKey(base_, key).GetSubkeyNames();
} catch (ExceptionRegistryRequest const& failure) {
    Throw<ExceptionUserFailure>("User::EnumUserKeyNames", failure.GetMessage());
}

void User::DeleteUserKey(CKString const& key) { base_.DeleteKey(key); }

std::int32_t User::GetUserDataLongFromRegistry(CKString const& key, CKString const& name,
                                               std::int32_t defaultValue) const {
    return RegistryKey(base_, key).GetLongValue(name, defaultValue);
}

bool User::GetUserDataBooleanFromRegistry(CKString const& key, CKString const& name,
                                          bool defaultValue) const {
    return RegistryKey(base_, key).GetLongValue(name, defaultValue) != 0;
}

void User::StoreUserDataLongInRegistry(CKString const& key, CKString const& name, std::int32_t value) {
    RegistryKey(base_, key).SetLongValue(name, value);
}

void User::StoreUserDataBooleanInRegistry(CKString const& key, CKString const& name, bool value) {
    RegistryKey(base_, key).SetLongValue(name, value);
}

void User::DeleteUserDataFromRegistry(CKString const& key, CKString const& name) {
    RegistryKey(base_, key).DeleteValue(name);
}

}  // namespace drv
