#include "platform/store.h"

#include <sqlite3.h>

#include <cstdio>

#include "platform/files.h"
#include "platform/ipcmutex.h"
#include "platform/text.h"

namespace drv {
namespace platform {

namespace {

constexpr int kBusyTimeout = 10000;  // milliseconds that a request waits for other writers

// Paths and names are in lower case, each path begins with a backslash, and "]" follows "\" in ASCII: what
// is below a key lies between the two.
constexpr char const* kLayout = R"(
    BEGIN IMMEDIATE;
    CREATE TABLE IF NOT EXISTS keys (path TEXT PRIMARY KEY, spelling TEXT) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS entries (key TEXT, name TEXT, spelling TEXT, type INTEGER, bytes BLOB,
                                        PRIMARY KEY (key, name)) WITHOUT ROWID;
    PRAGMA user_version = 1;
    COMMIT;)";

struct SqlFailure {
    int code;
    std::string message;
};

bool IsDamage(SqlFailure const& failure) {
    int const code = failure.code & 0xff;
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

class Connection {
public:
    explicit Connection(std::filesystem::path const& file) {
        int const result =
            sqlite3_open_v2(file.c_str(), &handle_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
        sqlite3_extended_result_codes(handle_, 1);
        sqlite3_busy_timeout(handle_, kBusyTimeout);
        if (result == SQLITE_OK) return;
        SqlFailure const failure{result, sqlite3_errstr(result)};
        sqlite3_close(handle_);
        throw failure;
    }
    ~Connection() { sqlite3_close(handle_); }
    Connection(Connection const&) = delete;
    Connection& operator=(Connection const&) = delete;

    void Check(int result) const {
        if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
            throw SqlFailure{result, sqlite3_errmsg(handle_)};
    }
    void Execute(char const* sql) const { Check(sqlite3_exec(handle_, sql, nullptr, nullptr, nullptr)); }

    // Through the connection: to open and close the file besides would end the locks of the whole process.
    std::string ReadFileBytes() const {
        sqlite3_file* file = nullptr;
        sqlite3_int64 size = 0;
        Check(sqlite3_file_control(handle_, "main", SQLITE_FCNTL_FILE_POINTER, &file));
        Check(file->pMethods->xFileSize(file, &size));
        std::string bytes(static_cast<std::size_t>(size), '\0');
        Check(file->pMethods->xRead(file, bytes.data(), static_cast<int>(size), 0));
        return bytes;
    }
    // In one step, whatever the file holds.
    void ReplaceContent(Connection const& by) const {
        Check(sqlite3_db_config(handle_, SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr));
        sqlite3_backup* const copying = sqlite3_backup_init(handle_, "main", by.handle_, "main");
        int const result = copying ? sqlite3_backup_step(copying, -1) : sqlite3_errcode(handle_);
        sqlite3_backup_finish(copying);
        Check(result);
    }
    sqlite3* Handle() const { return handle_; }

private:
    sqlite3* handle_ = nullptr;
};

class Statement {
public:
    Statement(Connection const& connection, char const* sql) : connection_(connection) {
        connection.Check(sqlite3_prepare_v2(connection.Handle(), sql, -1, &handle_, nullptr));
    }
    ~Statement() { sqlite3_finalize(handle_); }
    Statement(Statement const&) = delete;
    Statement& operator=(Statement const&) = delete;

    Statement& Bind(std::string const& text) {
        return Bound(sqlite3_bind_text(handle_, ++parameter_, text.data(), static_cast<int>(text.size()),
                                       SQLITE_TRANSIENT));
    }
    Statement& Bind(std::int64_t number) { return Bound(sqlite3_bind_int64(handle_, ++parameter_, number)); }
    Statement& Bind(std::span<std::uint8_t const> bytes) {
        void const* const data = bytes.empty() ? "" : static_cast<void const*>(bytes.data());  // null is NULL
        return Bound(sqlite3_bind_blob64(handle_, ++parameter_, data, bytes.size(), SQLITE_TRANSIENT));
    }
    Statement& BindRow(Statement const& row) {
        for (int column = 0; column < sqlite3_column_count(row.handle_); ++column)
            Bound(sqlite3_bind_value(handle_, ++parameter_, sqlite3_column_value(row.handle_, column)));
        return *this;
    }

    bool Step() {  // whether there is a row
        int const result = sqlite3_step(handle_);
        connection_.Check(result);
        return result == SQLITE_ROW;
    }
    std::int64_t Number(int column) const { return sqlite3_column_int64(handle_, column); }
    std::string Text(int column) const {
        auto const* text = reinterpret_cast<char const*>(sqlite3_column_text(handle_, column));
        return text ? std::string(text, sqlite3_column_bytes(handle_, column)) : std::string();
    }
    std::vector<std::uint8_t> Bytes(int column) const {
        auto const* bytes = static_cast<std::uint8_t const*>(sqlite3_column_blob(handle_, column));
        return {bytes, bytes + sqlite3_column_bytes(handle_, column)};
    }

private:
    Statement& Bound(int result) {
        connection_.Check(result);
        return *this;
    }

    Connection const& connection_;
    sqlite3_stmt* handle_ = nullptr;
    int parameter_ = 0;
};

bool HasLayout(Connection const& connection) {
    Statement version(connection, "PRAGMA user_version");
    return version.Step() && version.Number(0) != 0;
}

void EnsureLayout(Connection const& connection) {
    if (!HasLayout(connection)) connection.Execute(kLayout);
}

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
        Statement(connection, "INSERT OR IGNORE INTO keys VALUES (?, ?)").Bind(path).Bind(spelling).Step();
}

std::filesystem::path DamagedCopy(std::filesystem::path const& file, int number) {
    return std::filesystem::path(file) += ".damaged" + std::to_string(number);
}

int CountDamagedCopies(std::filesystem::path const& file) {
    int count = 0;
    std::error_code ignored;
    while (std::filesystem::exists(DamagedCopy(file, count + 1), ignored)) ++count;
    return count;
}

// Copies the rows that can still be read, from both ends towards the damage. `select` has one parameter.
void Salvage(Connection const& from, char const* select, std::string const& parameter, Connection const& to,
             char const* insert) {
    for (char const* order : {" ORDER BY 1, 2", " ORDER BY 1 DESC, 2 DESC"}) {
        try {
            Statement row(from, (std::string(select) + order).c_str());
            for (row.Bind(parameter); row.Step();) Statement(to, insert).BindRow(row).Step();
        } catch (SqlFailure const&) {
        }
    }
}

void SalvageAll(Connection const& from, Connection const& to) {
    constexpr char const* kInsertKey = "INSERT OR IGNORE INTO keys VALUES (?, ?)";
    constexpr char const* kInsertEntry = "INSERT OR IGNORE INTO entries VALUES (?, ?, ?, ?, ?)";
    EnsureLayout(to);
    to.Execute("BEGIN");
    Salvage(from, "SELECT * FROM keys WHERE path >= ?", "", to, kInsertKey);
    Salvage(from, "SELECT * FROM entries WHERE key >= ?", "", to, kInsertEntry);
    // What lies between two damaged places is found key by key.
    Statement key(to, "SELECT path FROM keys");
    while (key.Step()) Salvage(from, "SELECT * FROM entries WHERE key = ?", key.Text(0), to, kInsertEntry);
    to.Execute("COMMIT");
}

// Keeps a copy of the damaged file and replaces its content by what could be read. The file itself stays, as
// others have it open. Of several processes that find the damage, one does the work; the others wait and find
// one copy more than when they opened the file.
bool Mend(std::filesystem::path const& file, int knownCopies) try {
    InterprocessMutex mutex("mend " + file.filename().native());
    if (mutex.Lock(std::chrono::milliseconds(kBusyTimeout)) != LockResult::kOwned) return false;
    int const copies = CountDamagedCopies(file);
    if (copies != knownCopies) return true;

    Connection const damaged(file);
    try {
        damaged.Execute("BEGIN EXCLUSIVE; PRAGMA locking_mode = EXCLUSIVE; COMMIT");  // until the end
    } catch (SqlFailure const& failure) {
        if (!IsDamage(failure)) return false;
        // Then nobody else can write either.
    }
    Connection const salvaged(":memory:");
    SalvageAll(damaged, salvaged);
    auto const copy = DamagedCopy(file, copies + 1);
    if (!WriteFile(copy, damaged.ReadFileBytes(), FileAccess::kUserOnly)) return false;
    damaged.ReplaceContent(salvaged);
    std::fprintf(stderr, "%s was damaged. What could be read of it is kept; %s is as it was.\n", file.c_str(),
                 copy.c_str());
    return true;
} catch (SqlFailure const&) {
    return false;
}

}  // namespace

class Store::Database : public Connection {
public:
    explicit Database(std::filesystem::path const& file) : Connection(file) { EnsureLayout(*this); }
};

Store::Store(std::filesystem::path file) : file_(std::move(file)) {}
Store::~Store() = default;

bool Store::HasFile() const {
    std::error_code ignored;
    return database_ || std::filesystem::exists(file_, ignored);
}

// Answers a request; once more when the file had to be mended or somebody has just replaced it.
template <class Request>
auto Store::Answer(Request const& request) {
    for (int attempt = 1;; ++attempt) {
        try {
            if (!database_) {
                damagedCopies_ = CountDamagedCopies(file_);
                database_ = std::make_unique<Database>(file_);
            }
            return request(*database_);
        } catch (SqlFailure const& failure) {
            database_.reset();
            bool const isReplaced = failure.code == SQLITE_READONLY_DBMOVED;
            if (attempt < 3 && (isReplaced || (IsDamage(failure) && Mend(file_, damagedCopies_)))) continue;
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
    if (!MakeFolder(file_.parent_path())) throw StoreFailure("can't make the folder of " + file_.string());
    Answer([&](Database const& database) {
        database.Execute("BEGIN IMMEDIATE");  // a failure closes the connection, which undoes all
        change(database);
        database.Execute("COMMIT");
    });
}

bool Store::HasKey(std::u16string_view key) {
    if (!HasFile()) return false;
    return Answer([&](Database const& database) {
        return Statement(database, "SELECT 1 FROM keys WHERE path = ?").Bind(PathOf(key)).Step();
    });
}

std::vector<std::u16string> Store::GetSubkeys(std::u16string_view key) {
    if (!HasFile()) return {};
    return Answer([&](Database const& database) {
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
    return Answer([&](Database const& database) -> std::optional<StoredValue> {
        Statement row(database, "SELECT type, bytes FROM entries WHERE key = ? AND name = ?");
        if (!row.Bind(PathOf(key)).Bind(Folded(name)).Step()) return {};
        return StoredValue{static_cast<std::uint32_t>(row.Number(0)), row.Bytes(1)};
    });
}

void Store::AddKey(std::u16string_view key) {
    Apply([&](Database const& database) { AddKeys(database, key); });
}

void Store::DeleteKey(std::u16string_view key) {
    // A last part that is empty names no key, and least of all the one above with all that is below it.
    if (!HasFile() || key.empty() || key.ends_with(u'\\')) return;
    auto const path = PathOf(key);
    Apply([&](Database const& database) {
        for (char const* sql :
             {R"(DELETE FROM keys WHERE path = ?1 OR (path > ?1 || '\' AND path < ?1 || ']'))",
              R"(DELETE FROM entries WHERE key = ?1 OR (key > ?1 || '\' AND key < ?1 || ']'))"})
            Statement(database, sql).Bind(path).Step();
    });
}

void Store::Write(std::u16string_view key, std::u16string_view name, std::uint32_t type,
                  std::span<std::uint8_t const> bytes) {
    Apply([&](Database const& database) {
        AddKeys(database, key);
        Statement(database,
                  "INSERT INTO entries VALUES (?, ?, ?, ?, ?) ON CONFLICT (key, name) "
                  "DO UPDATE SET type = excluded.type, bytes = excluded.bytes")
            .Bind(PathOf(key))
            .Bind(Folded(name))
            .Bind(Utf8FromUtf16(name))
            .Bind(type)
            .Bind(bytes)
            .Step();
    });
}

void Store::Delete(std::u16string_view key, std::u16string_view name) {
    if (!HasFile()) return;
    Apply([&](Database const& database) {
        Statement(database, "DELETE FROM entries WHERE key = ? AND name = ?")
            .Bind(PathOf(key))
            .Bind(Folded(name))
            .Step();
    });
}

}  // namespace platform
}  // namespace drv
