// Blowfish is no longer among the algorithms that the library offers by name, only as these old functions.
#define OPENSSL_API_COMPAT 10101
#include "base/encryption.h"

#include <openssl/blowfish.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "base/criticalresource.h"
#include "base/exception.h"
#include "platform/files.h"
#include "platform/library.h"

namespace drv {

namespace {

// AES-256 in Galois/counter mode. An encrypted buffer is the nonce, the tag and the text.
constexpr int kKeySize = 32;
constexpr int kNonceSize = 12;
constexpr int kTagSize = 16;
constexpr std::size_t kTextStart = kNonceSize + kTagSize;

enum Direction { kDecrypt = BF_DECRYPT, kEncrypt = BF_ENCRYPT };  // the same numbers for every cipher

// Takes longer to load than all the rest of this library, and few hosts ever encrypt.
struct LibCrypto : platform::LoadedLibrary {
    LibCrypto() : LoadedLibrary("libcrypto.so.3") {}

    decltype(&RAND_bytes) randBytes = Find("RAND_bytes");
    decltype(&EVP_aes_256_gcm) aes256Gcm = Find("EVP_aes_256_gcm");
    decltype(&EVP_CIPHER_CTX_new) newContext = Find("EVP_CIPHER_CTX_new");
    decltype(&EVP_CIPHER_CTX_free) freeContext = Find("EVP_CIPHER_CTX_free");
    decltype(&EVP_CIPHER_CTX_ctrl) control = Find("EVP_CIPHER_CTX_ctrl");
    decltype(&EVP_CipherInit_ex) init = Find("EVP_CipherInit_ex");
    decltype(&EVP_CipherUpdate) update = Find("EVP_CipherUpdate");
    decltype(&EVP_CipherFinal_ex) finish = Find("EVP_CipherFinal_ex");
    decltype(&BF_set_key) setBlowfishKey = Find("BF_set_key");
    decltype(&BF_ecb_encrypt) runBlowfish = Find("BF_ecb_encrypt");

    static LibCrypto const* Get() {  // or null
        static LibCrypto const crypto;
        return crypto.IsUsable() ? &crypto : nullptr;
    }
};

[[noreturn]] void Fail(char const* reason) {
    Throw<ExceptionOperatingSystemFailure>("DataEncrypter::EncryptBytes", reason);
}

void FillWithRandomBytes(std::uint8_t* bytes, int size) {
    auto const* const crypto = LibCrypto::Get();
    if (!crypto || crypto->randBytes(bytes, size) != 1) Fail("no random numbers");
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

// Encrypts the text of a buffer in place and stores its tag, or decrypts the text if the tag fits it.
bool RunCipher(std::string const& key, ByteBuffer& buffer, Direction direction) {
    auto const* const crypto = LibCrypto::Get();
    if (!crypto) return false;
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> const owned(crypto->newContext(),
                                                                                crypto->freeContext);
    EVP_CIPHER_CTX* const context = owned.get();
    auto* const nonce = buffer.getLpbyte();
    auto* const tag = nonce + kNonceSize;
    auto* const text = nonce + kTextStart;
    int size = static_cast<int>(buffer.size() - kTextStart);
    return context &&
           crypto->init(context, crypto->aes256Gcm(), nullptr, BytesOf(key), nonce, direction) == 1 &&
           (direction == kEncrypt || crypto->control(context, EVP_CTRL_GCM_SET_TAG, kTagSize, tag) == 1) &&
           crypto->update(context, text, &size, text, size) == 1 &&
           crypto->finish(context, text + size, &size) == 1 &&
           (direction == kDecrypt || crypto->control(context, EVP_CTRL_GCM_GET_TAG, kTagSize, tag) == 1);
}

void RunBlowfish(std::string const& key, std::span<std::uint8_t> bytes, Direction direction) {
    auto const* const crypto = LibCrypto::Get();
    if (!crypto) Throw<ExceptionOperatingSystemFailure>("BlowFish", "libcrypto can't be loaded");
    BF_KEY schedule;
    crypto->setBlowfishKey(&schedule, static_cast<int>(key.size()), BytesOf(key));
    for (std::size_t at = 0; at + BF_BLOCK <= bytes.size(); at += BF_BLOCK)
        crypto->runBlowfish(&bytes[at], &bytes[at], &schedule, direction);
}

}  // namespace

ByteBuffer DataEncrypter::EncryptBytes(ByteBuffer const& plain) {
    auto const key = ReadOrMakeKey();
    ByteBuffer buffer;
    buffer.resize(kTextStart);
    FillWithRandomBytes(buffer.getLpbyte(), kNonceSize);
    buffer.append(plain.View());
    if (!RunCipher(key, buffer, kEncrypt)) Fail("the cipher failed");
    return buffer;
}

ByteBuffer DataEncrypter::DecryptBytes(ByteBuffer const& encrypted) {
    auto const key = ReadKey();
    if (key.empty() || encrypted.size() <= kTextStart) return {};
    ByteBuffer buffer = encrypted;
    if (!RunCipher(key, buffer, kDecrypt)) return {};
    return {buffer.getLpbyte() + kTextStart, buffer.size() - kTextStart};
}

void BlowFish::Encrypt(std::span<std::uint8_t> bytes) const { RunBlowfish(key_, bytes, kEncrypt); }
void BlowFish::Decrypt(std::span<std::uint8_t> bytes) const { RunBlowfish(key_, bytes, kDecrypt); }

}  // namespace drv
