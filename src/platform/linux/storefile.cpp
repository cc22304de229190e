#include "platform/linux/storefile.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/files.h"
#include "platform/ipcmutex.h"

namespace drv {
namespace platform {

namespace {

constexpr std::chrono::seconds kMendingTimeout{10};
constexpr char const* kDamaged = "the file is damaged";

// The user_version of the files that this version makes. Whoever changes the tables counts it up.
constexpr std::int64_t kFormat = 0;

// Paths and names are in lower case, each path begins with a backslash, and "]" follows "\" in ASCII: what
// is below a key lies between the two. Each row has a sum of what it holds, so that a changed byte is found
// when the file is checked.
constexpr char const* kTables =
    "CREATE TABLE keys (path TEXT PRIMARY KEY, spelling TEXT,"
    " sum INTEGER CHECK (sum IS sum_of(path, spelling))) WITHOUT ROWID;"
    "CREATE TABLE entries (key TEXT, name TEXT, type INTEGER, bytes BLOB,"
    " sum INTEGER CHECK (sum IS sum_of(key, name, type, bytes)), PRIMARY KEY (key, name)) WITHOUT ROWID";

// Any one changed byte gives another sum (FNV-1a).
void SumOf(sqlite3_context* context, int count, sqlite3_value** values) {
    std::uint64_t sum = 14695981039346656037u;
    auto const add = [&sum](unsigned part) { sum = (sum ^ part) * 1099511628211u; };
    for (int i = 0; i < count; ++i) {
        add(static_cast<unsigned>(sqlite3_value_type(values[i])));
        auto const* const bytes = static_cast<std::uint8_t const*>(sqlite3_value_blob(values[i]));
        int const length = sqlite3_value_bytes(values[i]);
        std::for_each(bytes, bytes + length, add);
        add(static_cast<unsigned>(length));
    }
    sqlite3_result_int64(context, static_cast<std::int64_t>(sum));
}

void OfferSums(Connection const& connection) {
    connection.Check(sqlite3_create_function_v2(connection.Handle(), "sum_of", -1,
                                                SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS,
                                                nullptr, SumOf, nullptr, nullptr, nullptr));
}

std::int64_t Ask(Connection const& connection, char const* sql) {
    Statement answer(connection, sql);
    return answer.Step() ? answer.Number(0) : 0;
}

// The last lock only waits for those who look whether there are tables yet. Some shares never grant it.
void MakeTables(Connection const& connection) {
    connection.Execute("BEGIN IMMEDIATE");
    if (Ask(connection, "SELECT count(*) FROM sqlite_schema") == 0) connection.Execute(kTables);
    connection.SetLongestWait(std::chrono::seconds(1));
    connection.Execute("COMMIT");
    connection.SetLongestWait(Connection::kUsualWait);
}

bool HasOurTables(Connection const& connection) {
    Statement tables(connection, "SELECT group_concat(sql, ';') FROM sqlite_schema");
    return tables.Step() && tables.Text(0) == kTables;
}

bool IsWhole(Connection const& connection) {
    constexpr std::string_view kReason = "error code=";
    Statement check(connection, "PRAGMA integrity_check(1)");
    std::string const answer = check.Step() ? check.Text(0) : "";
    // Of a page that can't be read. For want of memory, say, it is no damage.
    if (auto const reason = answer.rfind(kReason); reason != answer.npos)
        connection.Check(std::atoi(answer.c_str() + reason + kReason.size()));
    return answer == "ok";
}

std::filesystem::path DamagedCopy(std::filesystem::path const& file, int number) {
    return std::filesystem::path(file) += ".damaged" + std::to_string(number);
}

// A store in memory, empty or with the bytes of a damaged file.
class MemoryStore : public Connection {
public:
    MemoryStore() : Connection(":memory:") {
        OfferSums(*this);
        MakeTables(*this);
    }
    explicit MemoryStore(std::string_view file) : MemoryStore() {
        // The first page only tells which tables there are, the same in every file: a new one serves.
        constexpr std::size_t kNumberOfPages = 28;  // 0 there leaves it to the size
        auto const pageSize = static_cast<std::size_t>(Ask(*this, "PRAGMA page_size"));
        sqlite3_int64 newSize = 0;
        std::unique_ptr<unsigned char, decltype(&sqlite3_free)> const empty(
            sqlite3_serialize(Handle(), "main", &newSize, 0), sqlite3_free);
        auto const size = std::max(file.size(), pageSize);
        auto* const bytes = empty ? static_cast<unsigned char*>(sqlite3_malloc64(size)) : nullptr;
        if (!bytes) throw SqlFailure{SQLITE_NOMEM, sqlite3_errstr(SQLITE_NOMEM)};
        std::memcpy(bytes, file.data(), file.size());
        std::memcpy(bytes, empty.get(), pageSize);
        std::memset(bytes + kNumberOfPages, 0, 4);
        Check(sqlite3_deserialize(Handle(), "main", bytes, size, size, SQLITE_DESERIALIZE_FREEONCLOSE));
    }
};

// Copies the rows that can still be read, from both ends towards the damage. `select` has one parameter.
void Salvage(Connection const& from, char const* select, std::string const& parameter, Connection const& to,
             char const* insert) {
    for (char const* order : {" ORDER BY 1, 2", " ORDER BY 1 DESC, 2 DESC"}) {
        try {
            Statement row(from, (std::string(select) + order).c_str());
            for (row.Bind(parameter); row.Step();) Statement(to, insert).BindRow(row).Step();
        } catch (SqlFailure const& failure) {
            if (failure.code == SQLITE_NOMEM) throw;  // the rest may be good
        }
    }
}

void SalvageAll(Connection const& from, Connection const& to) {
    constexpr char const* kInsertKey = "INSERT OR IGNORE INTO keys VALUES (?, ?, ?)";
    constexpr char const* kInsertEntry = "INSERT OR IGNORE INTO entries VALUES (?, ?, ?, ?, ?)";
    to.Execute("BEGIN");
    Salvage(from, "SELECT * FROM keys WHERE path >= ?", "", to, kInsertKey);
    Salvage(from, "SELECT * FROM entries WHERE key >= ?", "", to, kInsertEntry);
    // What lies between two damaged places is found key by key.
    Statement key(to, "SELECT path FROM keys");
    while (key.Step()) Salvage(from, "SELECT * FROM entries WHERE key = ?", key.Text(0), to, kInsertEntry);
    to.Execute("COMMIT");
}

}  // namespace

StoreFile::StoreFile(std::filesystem::path const& file) : Connection(file) {
    OfferSums(*this);
    bool const mayWrite = !IsReadOnly();
    if (Ask(*this, "PRAGMA page_count") == 0) MakeTables(*this);
    bool const hasOurTables = HasOurTables(*this);
    isOfLaterVersion_ = !hasOurTables && Ask(*this, "PRAGMA user_version") > kFormat;
    if (isOfLaterVersion_) return;
    // A changed byte can also say that only later versions may write.
    if (!hasOurTables || !IsWhole(*this) || (mayWrite && IsReadOnly()))
        throw SqlFailure{SQLITE_CORRUPT, kDamaged};
}

bool IsDamage(SqlFailure const& failure) {
    int const code = failure.code & 0xff;
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR;
}

int CountDamagedCopies(std::filesystem::path const& file) {
    int count = 0;
    std::error_code ignored;
    while (std::filesystem::exists(DamagedCopy(file, count + 1), ignored)) ++count;
    return count;
}

bool Mend(std::filesystem::path const& file, int knownCopies) try {
    InterprocessMutex mutex("mend " + file.filename().native());
    if (mutex.Lock(kMendingTimeout) != LockResult::kOwned) return false;
    int const copies = CountDamagedCopies(file);
    if (copies != knownCopies) return true;

    Connection const damaged(file);
    damaged.DisregardContent();
    damaged.Execute("PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE; ROLLBACK");  // locked until the end
    auto const bytes = damaged.ReadFileBytes();
    auto const copy = DamagedCopy(file, copies + 1);
    if (!WriteFile(copy, bytes, FileAccess::kUserOnly)) return false;
    MemoryStore const salvaged;
    SalvageAll(MemoryStore(bytes), salvaged);
    damaged.ReplaceContent(salvaged);
    std::fprintf(stderr, "%s was damaged. What could be read of it is kept; %s is as it was.\n", file.c_str(),
                 copy.c_str());
    return true;
} catch (SqlFailure const&) {
    return false;
}

}  // namespace platform
}  // namespace drv
