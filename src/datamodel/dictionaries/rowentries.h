// What one thread keeps for the rows of a constant table: an entry for each, made when it is first asked for.
#pragma once

#include <memory>
#include <span>
#include <vector>

namespace drv {

template <class Row, class Entry>
class RowEntries {
public:
    using Make = std::unique_ptr<Entry> (*)(Row const& row);

    RowEntries(std::span<Row const> table, Make make) : table_(table), make_(make), entries_(table.size()) {}

    // Its address stays.
    Entry* Get(Row const& row) {
        auto& entry = entries_[static_cast<std::size_t>(&row - table_.data())];
        if (!entry) entry = make_(row);
        return entry.get();
    }

private:
    std::span<Row const> table_;
    Make make_;
    std::vector<std::unique_ptr<Entry>> entries_;
};

}  // namespace drv
