// Settings that all processes share, by key and name: one tree for the machine and one for the user. Keys
// and names match without case; a backslash in a path leads to the key below.
//
// A key and those made from it belong to one thread. They hold the registry open, so keep them for the
// length of a task. Every operation throws ExceptionRegistryRequest when the registry can't be used.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/bytebuffer.h"
#include "base/ckstring.h"
#include "platform/store.h"

namespace drv {

enum class RegistryRoot { kLocalMachine, kCurrentUser };

class RegistryKey {
public:
    explicit RegistryKey(RegistryRoot root);
    // A key that need not exist: it has no values then, and the first one stored makes it.
    RegistryKey(RegistryKey const& parent, CKString const& path);

    static RegistryKey CreateRegistryKey(RegistryKey const& parent, CKString const& path);
    // Throws ExceptionRegistryRequest when there is no such key.
    static RegistryKey OpenRegistryKey(RegistryKey const& parent, CKString const& path);

    bool DoesValueExist(CKString const& name) const;
    // A value that is missing or can't be read as what is asked for gives the default.
    std::int32_t GetLongValue(CKString const& name, std::int32_t defaultValue) const;
    CKString GetStringValue(CKString const& name, CKString const& defaultValue) const;
    ByteBuffer GetBytesValue(CKString const& name, ByteBuffer const& defaultValue) const;

    void SetLongValue(CKString const& name, std::int32_t value);
    void SetStringValue(CKString const& name, CKString const& value);
    void SetBytesValue(CKString const& name, ByteBuffer const& value);

    void DeleteValue(CKString const& name);
    void DeleteKey(CKString const& path);          // with all that is below it
    std::vector<CKString> GetSubkeyNames() const;  // in the order of the names

    // What `changes` does with this key and those made from it happens all together or not at all, and nobody
    // else changes the registry meanwhile. It may run twice.
    void ChangeTogether(std::function<void()> const& changes);

private:
    std::optional<platform::StoredValue> Read(char const* function, CKString const& name) const;
    void Write(char const* function, CKString const& name, std::uint32_t type, void const* data,
               std::size_t size);

    std::shared_ptr<platform::Store> store_;
    CKString path_;
};

// What is kept for one printer and all its users.
RegistryKey OpenPrinterData(CKString const& printerName);

}  // namespace drv
