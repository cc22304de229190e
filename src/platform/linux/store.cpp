#include "platform/store.h"

#include <algorithm>
#include <utility>

#include "platform/files.h"
#include "platform/linux/storefile.h"
#include "platform/text.h"

namespace drv {
namespace platform {

namespace {

struct Key {
    std::string path;
    std::string spelling;  // of its last part
};

std::string Folded(std::u16string_view text) {
    std::u16string folded(text);
    std::transform(folded.begin(), folded.end(), folded.begin(), ToLower);
    return Utf8FromUtf16(folded);
}

// The key itself, last, and all above it.
std::vector<Key> KeysOf(std::u16string_view text) {
    std::vector<Key> keys;
    for (std::size_t at = 0; at < text.size();) {
        auto const end = std::min(text.find(u'\\', at), text.size());
        auto const part = text.substr(at, end - at);
        if (!part.empty())
            keys.push_back(
                {(keys.empty() ? "" : keys.back().path) + '\\' + Folded(part), Utf8FromUtf16(part)});
        at = end + 1;
    }
    return keys;
}

std::string PathOf(std::u16string_view key) {
    auto const keys = KeysOf(key);
    return keys.empty() ? std::string() : keys.back().path;
}

void AddKeys(Connection const& connection, std::u16string_view key) {
    for (auto const& [path, spelling] : KeysOf(key))
        Statement(connection, "INSERT OR IGNORE INTO keys VALUES (?1, ?2, sum_of(?1, ?2))")
            .Bind(path)
            .Bind(spelling)
            .Step();
}

}  // namespace

Store::Store(std::filesystem::path file) : file_(std::move(file)) {}
Store::~Store() = default;

bool Store::HasFile() const {
    std::error_code ignored;
    return database_ ||
           (std::filesystem::exists(file_, ignored) && std::filesystem::file_size(file_, ignored) != 0);
}

// Answers a request; once more when the file had to be mended or somebody has just replaced it.
template <class Request>
auto Store::Answer(Request const& request) {
    if (isChangingTogether_) return request(*database_);  // a failure ends all of it
    for (int attempt = 1;; ++attempt) {
        try {
            if (!database_) {
                damagedCopies_ = CountDamagedCopies(file_);
                database_ = std::make_unique<StoreFile>(file_);
            }
            return request(*database_);
        } catch (SqlFailure const& failure) {
            bool const isReplaced = failure.code == SQLITE_READONLY_DBMOVED;
            bool const isDamaged = IsDamage(failure) && !(database_ && database_->IsOfLaterVersion());
            database_.reset();
            if (attempt < 3 && (isReplaced || (isDamaged && Mend(file_, damagedCopies_)))) continue;
            throw StoreFailure(file_.string() + ": " + failure.message);
        } catch (...) {
            database_.reset();  // with the change that was under way
            throw;
        }
    }
}

// Makes or changes something, all of it or nothing.
template <class Change>
void Store::Apply(Change const& change) {
    if (isChangingTogether_) return change(*database_);
    if (!MakeFolder(file_.parent_path())) throw StoreFailure("can't make the folder of " + file_.string());
    Answer([&](Connection const& database) {
        database.Execute("BEGIN IMMEDIATE");  // a failure closes the connection, which undoes all
        change(database);
        database.Execute("COMMIT");
    });
}

bool Store::HasKey(std::u16string_view key) {
    if (!HasFile()) return false;
    return Answer([&](Connection const& database) {
        return Statement(database, "SELECT 1 FROM keys WHERE path = ?").Bind(PathOf(key)).Step();
    });
}

std::vector<std::u16string> Store::GetSubkeys(std::u16string_view key) {
    if (!HasFile()) return {};
    return Answer([&](Connection const& database) {
        std::vector<std::u16string> names;
        Statement row(database,
                      R"(SELECT spelling FROM keys WHERE path > ?1 || '\' AND path < ?1 || ']'
                         AND instr(substr(path, length(?1) + 2), '\') = 0 ORDER BY path)");
        for (row.Bind(PathOf(key)); row.Step();) names.push_back(Utf16FromUtf8(row.Text(0)));
        return names;
    });
}

std::optional<StoredValue> Store::Read(std::u16string_view key, std::u16string_view name) {
    if (!HasFile()) return {};
    return Answer([&](Connection const& database) -> std::optional<StoredValue> {
        Statement row(database, "SELECT type, bytes FROM entries WHERE key = ? AND name = ?");
        if (!row.Bind(PathOf(key)).Bind(Folded(name)).Step()) return {};
        return StoredValue{static_cast<std::uint32_t>(row.Number(0)), row.Bytes(1)};
    });
}

void Store::AddKey(std::u16string_view key) {
    Apply([&](Connection const& database) { AddKeys(database, key); });
}

void Store::DeleteKey(std::u16string_view key) {
    // A last part that is empty names no key, and least of all the one above with all that is below it.
    if (!HasFile() || key.empty() || key.ends_with(u'\\')) return;
    auto const path = PathOf(key);
    Apply([&](Connection const& database) {
        for (char const* sql :
             {R"(DELETE FROM keys WHERE path = ?1 OR (path > ?1 || '\' AND path < ?1 || ']'))",
              R"(DELETE FROM entries WHERE key = ?1 OR (key > ?1 || '\' AND key < ?1 || ']'))"})
            Statement(database, sql).Bind(path).Step();
    });
}

void Store::Write(std::u16string_view key, std::u16string_view name, std::uint32_t type,
                  std::span<std::uint8_t const> bytes) {
    Apply([&](Connection const& database) {
        AddKeys(database, key);
        Statement(database, "INSERT OR REPLACE INTO entries VALUES (?1, ?2, ?3, ?4, sum_of(?1, ?2, ?3, ?4))")
            .Bind(PathOf(key))
            .Bind(Folded(name))
            .Bind(type)
            .Bind(bytes)
            .Step();
    });
}

void Store::Delete(std::u16string_view key, std::u16string_view name) {
    if (!HasFile()) return;
    Apply([&](Connection const& database) {
        Statement(database, "DELETE FROM entries WHERE key = ? AND name = ?")
            .Bind(PathOf(key))
            .Bind(Folded(name))
            .Step();
    });
}

void Store::ChangeTogether(std::function<void()> const& changes) {
    struct Flag {
        explicit Flag(bool& flag) : flag_(flag), previous_(std::exchange(flag, true)) {}
        ~Flag() { flag_ = previous_; }
        bool& flag_;
        bool const previous_;
    };
    Apply([&](Connection const&) {
        Flag const flag(isChangingTogether_);
        changes();
    });
}

}  // namespace platform
}  // namespace drv
