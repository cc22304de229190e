// Values by key and name in one file that several processes read and write at once. A backslash in a key
// makes a nested key. Keys and names match without case and keep the spelling that made them.
//
// A Store is used by one thread at a time. It opens and checks its file at the first request and closes it at
// its end, so keep one for as long as a task lasts, not for good. When a file turns out to be damaged, a copy
// of it is put aside, and it goes on with all that could still be read.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

struct StoredValue {
    std::uint32_t type;
    std::vector<std::uint8_t> bytes;
};

// The file can't be read or written. what() says why.
class StoreFailure : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

class StoreFile;

class Store {
public:
    explicit Store(std::filesystem::path file);
    ~Store();
    Store(Store const&) = delete;
    Store& operator=(Store const&) = delete;

    // All of these throw StoreFailure. Without a file there is nothing to read; the first write makes it.
    bool HasKey(std::u16string_view key);
    std::vector<std::u16string> GetSubkeys(std::u16string_view key);  // names, in their order
    std::optional<StoredValue> Read(std::u16string_view key, std::u16string_view name);

    void AddKey(std::u16string_view key);
    void DeleteKey(std::u16string_view key);  // with all that is below it
    void Write(std::u16string_view key, std::u16string_view name, std::uint32_t type,
               std::span<std::uint8_t const> bytes);
    void Delete(std::u16string_view key, std::u16string_view name);

    // What `changes` asks of this store happens all together or not at all, and nobody else changes the file
    // meanwhile. It runs again when the file had to be mended.
    void ChangeTogether(std::function<void()> const& changes);

private:
    bool HasFile() const;
    template <class Request>
    auto Answer(Request const& request);
    template <class Change>
    void Apply(Change const& change);

    std::filesystem::path const file_;
    std::unique_ptr<StoreFile> database_;
    bool isChangingTogether_ = false;
    int damagedCopies_ = 0;  // that were there when it was opened
};

}  // namespace platform
}  // namespace drv
