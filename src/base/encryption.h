// Encryption of what is stored for the current user, and the cipher of the devices' address books.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/bytebuffer.h"

namespace drv {

// The key is made at the first use and kept in the state folder, readable by the user alone.
namespace DataEncrypter {
// Throws ExceptionOperatingSystemFailure when there is no key and none can be stored.
ByteBuffer EncryptBytes(ByteBuffer const& plain);
// Empty when the bytes are not what EncryptBytes gave this user.
ByteBuffer DecryptBytes(ByteBuffer const& encrypted);
}  // namespace DataEncrypter

// Blowfish on blocks of 8 bytes, each by itself and in place. Bytes behind the last whole block stay. Throws
// ExceptionOperatingSystemFailure where the system has no libcrypto.
class BlowFish {
public:
    explicit BlowFish(std::string_view key) : key_(key) {}  // up to 56 bytes

    void Encrypt(std::span<std::uint8_t> bytes) const;
    void Decrypt(std::span<std::uint8_t> bytes) const;

private:
    std::string key_;
};

}  // namespace drv
