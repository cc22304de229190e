/*
 * Offers keys and typed values on top of platform::Store, with one database file for each root. A
 * RegistryKey is only a path and a shared store: a key made from another shares its store and
 * lengthens its path, so the whole family works on one store and can take part in one
 * ChangeTogether. Requests to that store run through Ask, which turns its failures into
 * ExceptionRegistryRequest with the name of the calling method.
 */
#include "base/registrykey.h"

#include <cstring>

#include "base/exception.h"
#include "base/names.h"
#include "platform/files.h"

namespace drv {

namespace {

// The types that the registry has always had.
enum ValueType : std::uint32_t { kText = 1, kBytes = 3, kNumber = 4 };

// Hands on whatever the request returns, also nothing. Only StoreFailure is translated; other
// exceptions pass through as they are.
template <class Request>
auto Ask(char const* function, Request const& request) {
    try {
        return request();
    } catch (platform::StoreFailure const& failure) {
        Throw<ExceptionRegistryRequest>(function, failure.what());
    }
}

}  // namespace

RegistryKey::RegistryKey(RegistryRoot root)
    : store_(std::make_shared<platform::Store>(
          platform::StateFolder() / (root == RegistryRoot::kLocalMachine ? "machine.db" : "user.db"))) {}

// Looks nothing up. The root's path is empty, so a path below it starts with a backslash, as in
// "\Printers".
RegistryKey::RegistryKey(RegistryKey const& parent, CKString const& path)
    : store_(parent.store_), path_(parent.path_ + u'\\' + path) {}

RegistryKey RegistryKey::CreateRegistryKey(RegistryKey const& parent, CKString const& path) {
    RegistryKey key(parent, path);
    Ask("RegistryKey::CreateRegistryKey", [&] {
        // A key that exists is left as it is, with its values.
        if (!key.store_->HasKey(key.path_.View())) key.store_->AddKey(key.path_.View());
    });
    return key;
}

RegistryKey RegistryKey::OpenRegistryKey(RegistryKey const& parent, CKString const& path) {
    RegistryKey key(parent, path);
    if (!Ask("RegistryKey::OpenRegistryKey", [&] { return key.store_->HasKey(key.path_.View()); }))
        Throw<ExceptionRegistryRequest>("RegistryKey::OpenRegistryKey", "no key " + key.path_);
    return key;
}

std::optional<platform::StoredValue> RegistryKey::Read(char const* function, CKString const& name) const {
    return Ask(function, [&] { return store_->Read(path_.View(), name.View()); });
}

bool RegistryKey::DoesValueExist(CKString const& name) const {
    return Read("RegistryKey::DoesValueExist", name).has_value();
}

std::int32_t RegistryKey::GetLongValue(CKString const& name, std::int32_t defaultValue) const {
    auto const value = Read("RegistryKey::GetLongValue", name);
    std::int32_t number = defaultValue;
    // Exactly four bytes count; any other size gives the default. The bytes are copied because
    // they need not be aligned for an integer.
    if (value && value->bytes.size() == sizeof number)  // whatever its type
        std::memcpy(&number, value->bytes.data(), sizeof number);
    return number;
}

CKString RegistryKey::GetStringValue(CKString const& name, CKString const& defaultValue) const {
    auto const value = Read("RegistryKey::GetStringValue", name);
    // Here the type does count, as other bytes would be taken for characters.
    if (!value || value->type != kText) return defaultValue;
    return ByteBuffer(value->bytes.data(), value->bytes.size()).getAsStringValue();
}

ByteBuffer RegistryKey::GetBytesValue(CKString const& name, ByteBuffer const& defaultValue) const {
    auto const value = Read("RegistryKey::GetBytesValue", name);
    // Gives the raw bytes of a value of any type.
    return value ? ByteBuffer(value->bytes.data(), value->bytes.size()) : defaultValue;
}

void RegistryKey::Write(char const* function, CKString const& name, std::uint32_t type, void const* data,
                        std::size_t size) {
    std::span const bytes(static_cast<std::uint8_t const*>(data), size);
    Ask(function, [&] { store_->Write(path_.View(), name.View(), type, bytes); });
}

void RegistryKey::SetLongValue(CKString const& name, std::int32_t value) {
    Write("RegistryKey::SetLongValue", name, kNumber, &value, sizeof value);
}

void RegistryKey::SetStringValue(CKString const& name, CKString const& value) {
    // The size is in bytes and leaves out the closing zero: "A4" is stored as 4 bytes.
    Write("RegistryKey::SetStringValue", name, kText, value.c_str(), value.View().size() * sizeof(char16_t));
}

void RegistryKey::SetBytesValue(CKString const& name, ByteBuffer const& value) {
    Write("RegistryKey::SetBytesValue", name, kBytes, value.getLpbyte(), value.size());
}

void RegistryKey::DeleteValue(CKString const& name) {
    Ask("RegistryKey::DeleteValue", [&] { store_->Delete(path_.View(), name.View()); });
}

void RegistryKey::DeleteKey(CKString const& path) {
    Ask("RegistryKey::DeleteKey", [&] { store_->DeleteKey((path_ + u'\\' + path).View()); });
}

std::vector<CKString> RegistryKey::GetSubkeyNames() const {
    return Ask("RegistryKey::GetSubkeyNames", [&] {
        auto const names = store_->GetSubkeys(path_.View());
        return std::vector<CKString>(names.begin(), names.end());
    });
}

void RegistryKey::ChangeTogether(std::function<void()> const& changes) {
    // As `changes` may run twice, it must set its own variables afresh each time rather than add
    // to them.
    Ask("RegistryKey::ChangeTogether", [&] { store_->ChangeTogether(changes); });
}

RegistryKey OpenPrinterData(CKString const& printerName) {
    // Doesn't create the key, so reading for a printer with nothing stored simply gives the
    // defaults.
    return {RegistryKey(RegistryRoot::kLocalMachine),
            "Printers\\" + KelvoUtilities::ConvertPrinterNameToRegistryKey(printerName)};
}

}  // namespace drv
