// The file in which a Store keeps its values: its tables, what tells damage, and how damage is mended.
#pragma once

#include "platform/linux/sqlite.h"

namespace drv {
namespace platform {

// Open and whole. Makes the tables of a new file; throws SqlFailure for a damaged one.
class StoreFile : public Connection {
public:
    explicit StoreFile(std::filesystem::path const& file);

    // Then it may have other tables. It is used as it is, and not for this version to mend.
    bool IsOfLaterVersion() const noexcept { return isOfLaterVersion_; }

private:
    bool isOfLaterVersion_ = false;
};

bool IsDamage(SqlFailure const& failure);

int CountDamagedCopies(std::filesystem::path const& file);

// Keeps a copy of the damaged file and replaces its content by what could be read. The file itself stays, as
// others have it open. Of several processes that find the damage, one does the work; the others wait and find
// one copy more than `knownCopies`, which they counted before they opened the file.
bool Mend(std::filesystem::path const& file, int knownCopies);

}  // namespace platform
}  // namespace drv
