// What the system keeps for the current user. Keys are below a subkey of the product's own, mostly
// "PrinterDriver". An object belongs to one thread and holds the registry open: keep it for a task.
// Operations on single values throw ExceptionRegistryRequest when the registry can't be used.
#pragma once

#include "base/registrykey.h"

namespace drv {

class User {
public:
    explicit User(CKString const& subkey);

    static CKString GetCurrentUsersDomain();

    CKString GetUserBasePathFromRegistry() const { return basePath_; }  // below RegistryRoot::kCurrentUser

    // Replaces `names` by those of the keys below `key`, in their order; ExceptionUserFailure on failure.
    void EnumUserKeyNames(CKString const& key, std::vector<CKString>& names) const;
    void DeleteUserKey(CKString const& key);

    std::int32_t GetUserDataLongFromRegistry(CKString const& key, CKString const& name,
                                             std::int32_t defaultValue) const;
    bool GetUserDataBooleanFromRegistry(CKString const& key, CKString const& name, bool defaultValue) const;
    void StoreUserDataLongInRegistry(CKString const& key, CKString const& name, std::int32_t value);
    void StoreUserDataBooleanInRegistry(CKString const& key, CKString const& name, bool value);
    void DeleteUserDataFromRegistry(CKString const& key, CKString const& name);
    void ChangeTogether(std::function<void()> const& changes) { base_.ChangeTogether(changes); }

private:
    CKString basePath_;
    RegistryKey base_;
};

}  // namespace drv
