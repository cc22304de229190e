// One connection to an sqlite3 file, and statements on it. Whatever fails throws SqlFailure.
#pragma once

#include <sqlite3.h>

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

namespace drv {
namespace platform {

struct SqlFailure {
    int code;
    std::string message;
};

class Connection {
public:
    explicit Connection(std::filesystem::path const& file);
    ~Connection() { sqlite3_close(handle_); }
    Connection(Connection const&) = delete;
    Connection& operator=(Connection const&) = delete;

    void Check(int result) const;
    void Execute(char const* sql) const;

    // For the locks of others.
    static constexpr std::chrono::milliseconds kUsualWait{10000};
    void SetLongestWait(std::chrono::milliseconds wait) const {
        sqlite3_busy_timeout(handle_, static_cast<int>(wait.count()));
    }

    bool IsReadOnly() const { return sqlite3_db_readonly(handle_, "main") != 0; }

    // For a damaged file: from here on it can only be locked, read as bytes and replaced as a whole.
    void DisregardContent() const;
    std::string ReadFileBytes() const;
    void ReplaceContent(Connection const& by) const;  // in one step
    sqlite3* Handle() const { return handle_; }

private:
    sqlite3* handle_ = nullptr;
};

class Statement {
public:
    Statement(Connection const& connection, char const* sql);
    ~Statement() { sqlite3_finalize(handle_); }
    Statement(Statement const&) = delete;
    Statement& operator=(Statement const&) = delete;

    Statement& Bind(std::string const& text);
    Statement& Bind(std::int64_t number);
    Statement& Bind(std::span<std::uint8_t const> bytes);
    Statement& BindRow(Statement const& row);

    bool Step();  // whether there is a row
    std::int64_t Number(int column) const { return sqlite3_column_int64(handle_, column); }
    std::string Text(int column) const;
    std::vector<std::uint8_t> Bytes(int column) const;

private:
    Statement& Bound(int result);

    Connection const& connection_;
    sqlite3_stmt* handle_ = nullptr;
    int parameter_ = 0;
};

}  // namespace platform
}  // namespace drv
