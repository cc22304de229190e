// Blowfish is no longer among the algorithms that the library offers by name, only as these old functions.
#define OPENSSL_API_COMPAT 10101
#include "base/encryption.h"

#include <openssl/blowfish.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "base/criticalresource.h"
#include "base/exception.h"
#include "platform/files.h"

inline namespace drv {

namespace {

// AES-256 in Galois/counter mode. An encrypted buffer is the nonce, the tag and the text.
constexpr int kKeySize = 32;
constexpr int kNonceSize = 12;
constexpr int kTagSize = 16;
constexpr std::size_t kTextStart = kNonceSize + kTagSize;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

[[noreturn]] void Fail(char const* reason) {
    Throw<ExceptionOperatingSystemFailure>("DataEncrypter::EncryptBytes", reason);
}

void FillWithRandomBytes(std::uint8_t* bytes, int size) {
    if (RAND_bytes(bytes, size) != 1) Fail("no random numbers");
}

std::filesystem::path KeyFile() { return platform::StateFolder() / "encryption.key"; }

// Empty when there is none that can be used.
std::string ReadKey() {
    auto key = platform::ReadFile(KeyFile()).value_or("");
    if (key.size() != kKeySize) key.clear();
    return key;
}

std::string ReadOrMakeKey() {
    KMutex oneMaker("encryption key");
    if (oneMaker.Lock(std::chrono::seconds(10)) != platform::LockResult::kOwned) Fail("no access to the key");
    auto key = ReadKey();
    if (!key.empty()) return key;
    std::error_code ignored;  // a key that can't be read now may still be good tomorrow
    if (std::filesystem::file_size(KeyFile(), ignored) == kKeySize) Fail("can't read the key");
    key.resize(kKeySize);
    FillWithRandomBytes(reinterpret_cast<std::uint8_t*>(key.data()), kKeySize);
    if (!platform::WriteFile(KeyFile(), key, platform::FileAccess::kUserOnly)) Fail("can't store a key");
    return key;
}

unsigned char const* BytesOf(std::string const& text) {
    return reinterpret_cast<unsigned char const*>(text.data());
}

// Runs the cipher over each whole block.
void ForEachBlock(std::string const& key, std::span<std::uint8_t> bytes, int direction) {
    BF_KEY schedule;
    BF_set_key(&schedule, static_cast<int>(key.size()), BytesOf(key));
    for (std::size_t at = 0; at + BF_BLOCK <= bytes.size(); at += BF_BLOCK)
        BF_ecb_encrypt(&bytes[at], &bytes[at], &schedule, direction);
}

}  // namespace

ByteBuffer DataEncrypter::EncryptBytes(ByteBuffer const& plain) {
    auto const key = ReadOrMakeKey();
    ByteBuffer encrypted;
    encrypted.resize(kTextStart + plain.size());
    auto* const nonce = encrypted.getLpbyte();
    FillWithRandomBytes(nonce, kNonceSize);

    Context const context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int size = 0;
    bool const isDone =
        context && EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), nonce) == 1 &&
        EVP_EncryptUpdate(context.get(), nonce + kTextStart, &size, plain.getLpbyte(),
                          static_cast<int>(plain.size())) == 1 &&
        EVP_EncryptFinal_ex(context.get(), nonce + kTextStart + size, &size) == 1 &&
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, nonce + kNonceSize) == 1;
    if (!isDone) Fail("the cipher failed");
    return encrypted;
}

ByteBuffer DataEncrypter::DecryptBytes(ByteBuffer const& encrypted) {
    auto const key = ReadKey();
    if (key.empty() || encrypted.size() <= kTextStart) return {};
    ByteBuffer plain;
    plain.resize(encrypted.size() - kTextStart);
    ByteBuffer tag(encrypted.getLpbyte() + kNonceSize, kTagSize);

    Context const context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    auto const* const nonce = encrypted.getLpbyte();
    int size = 0;
    bool const isGenuine =
        context && EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), nonce) == 1 &&
        EVP_DecryptUpdate(context.get(), plain.getLpbyte(), &size, nonce + kTextStart,
                          static_cast<int>(plain.size())) == 1 &&
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.getLpbyte()) == 1 &&
        EVP_DecryptFinal_ex(context.get(), plain.getLpbyte() + size, &size) == 1;
    return isGenuine ? plain : ByteBuffer();
}

void BlowFish::Encrypt(std::span<std::uint8_t> bytes) const { ForEachBlock(key_, bytes, BF_ENCRYPT); }
void BlowFish::Decrypt(std::span<std::uint8_t> bytes) const { ForEachBlock(key_, bytes, BF_DECRYPT); }

}  // namespace drv
