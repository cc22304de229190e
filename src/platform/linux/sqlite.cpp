#include "platform/linux/sqlite.h"

namespace drv {
namespace platform {

Connection::Connection(std::filesystem::path const& file) {
    int const result =
        sqlite3_open_v2(file.c_str(), &handle_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    if (result != SQLITE_OK) {
        sqlite3_close(handle_);  // there may be none
        throw SqlFailure{result, sqlite3_errstr(result)};
    }
    sqlite3_extended_result_codes(handle_, 1);
    SetLongestWait(kUsualWait);
}

void Connection::Check(int result) const {
    if (result != SQLITE_OK && result != SQLITE_ROW && result != SQLITE_DONE)
        throw SqlFailure{result, sqlite3_errmsg(handle_)};
}

void Connection::Execute(char const* sql) const {
    Check(sqlite3_exec(handle_, sql, nullptr, nullptr, nullptr));
}

// Through the connection: to open and close the file besides would end the locks of the whole process.
std::string Connection::ReadFileBytes() const {
    sqlite3_file* file = nullptr;
    sqlite3_int64 size = 0;
    Check(sqlite3_file_control(handle_, "main", SQLITE_FCNTL_FILE_POINTER, &file));
    Check(file->pMethods->xFileSize(file, &size));
    std::string bytes(static_cast<std::size_t>(size), '\0');
    Check(file->pMethods->xRead(file, bytes.data(), static_cast<int>(size), 0));
    return bytes;
}

void Connection::DisregardContent() const {
    Check(sqlite3_db_config(handle_, SQLITE_DBCONFIG_RESET_DATABASE, 1, nullptr));
}

void Connection::ReplaceContent(Connection const& by) const {
    sqlite3_backup* const copying = sqlite3_backup_init(handle_, "main", by.handle_, "main");
    int const result = copying ? sqlite3_backup_step(copying, -1) : sqlite3_errcode(handle_);
    sqlite3_backup_finish(copying);
    Check(result);
}

Statement::Statement(Connection const& connection, char const* sql) : connection_(connection) {
    connection.Check(sqlite3_prepare_v2(connection.Handle(), sql, -1, &handle_, nullptr));
}

Statement& Statement::Bound(int result) {
    connection_.Check(result);
    return *this;
}

Statement& Statement::Bind(std::string const& text) {
    return Bound(sqlite3_bind_text(handle_, ++parameter_, text.data(), static_cast<int>(text.size()),
                                   SQLITE_TRANSIENT));
}

Statement& Statement::Bind(std::int64_t number) {
    return Bound(sqlite3_bind_int64(handle_, ++parameter_, number));
}

Statement& Statement::Bind(std::span<std::uint8_t const> bytes) {
    void const* const data = bytes.empty() ? "" : static_cast<void const*>(bytes.data());  // null is NULL
    return Bound(sqlite3_bind_blob64(handle_, ++parameter_, data, bytes.size(), SQLITE_TRANSIENT));
}

Statement& Statement::BindRow(Statement const& row) {
    for (int column = 0; column < sqlite3_column_count(row.handle_); ++column)
        Bound(sqlite3_bind_value(handle_, ++parameter_, sqlite3_column_value(row.handle_, column)));
    return *this;
}

bool Statement::Step() {
    int const result = sqlite3_step(handle_);
    connection_.Check(result);
    return result == SQLITE_ROW;
}

std::string Statement::Text(int column) const {
    bool const isThere = sqlite3_column_type(handle_, column) != SQLITE_NULL;
    auto const* text = reinterpret_cast<char const*>(sqlite3_column_text(handle_, column));
    if (isThere && !text) throw SqlFailure{SQLITE_NOMEM, sqlite3_errstr(SQLITE_NOMEM)};
    return text ? std::string(text, sqlite3_column_bytes(handle_, column)) : std::string();
}

std::vector<std::uint8_t> Statement::Bytes(int column) const {
    auto const* bytes = static_cast<std::uint8_t const*>(sqlite3_column_blob(handle_, column));
    return {bytes, bytes + sqlite3_column_bytes(handle_, column)};
}

}  // namespace platform
}  // namespace drv
