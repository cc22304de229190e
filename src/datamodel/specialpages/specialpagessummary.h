// What the user sees of the special pages: one row for each cover, each range of exception pages and each
// insert, in the order in which they are printed; and which of these rows are selected.
//
// A row refers to an item of the covers, exceptions or inserts that it came from. Once these have been loaded
// again, rows made before can still be compared and shown, but their items must not be asked for.
#pragma once

#include <memory>

#include "base/ckstring.h"
#include "base/sharedptr.h"
#include "utilities/cursorlist.h"

namespace drv {

class SpecialPageItem;
class SpecialPagesSummaryItemList;

class SpecialPageSummaryItem {
public:
    // On one page, exceptions stand before inserts.
    enum OrderEnum : std::int32_t {
        ORDER_FRONT_COVER = 1,
        ORDER_EXCEPTION = 2,
        ORDER_INSERT = 3,
        ORDER_BACK_COVER = 4,
    };

    virtual ~SpecialPageSummaryItem() = default;
    virtual std::uint32_t GetStartingPage() const = 0;
    virtual OrderEnum GetSamePageOrderEnum() const = 0;
    virtual SpecialPageItem const& GetSpecialPageItem() const = 0;
    virtual CKString GetPagesControlString() const { return {}; }  // as the user writes the pages
    virtual std::unique_ptr<SpecialPageSummaryItem> CloneItem() const = 0;
    virtual bool IsEqual(SpecialPageSummaryItem const& other) const = 0;
    virtual bool LessThan(SpecialPageSummaryItem const& other) const = 0;
    virtual CKString GetDumpDisplayString(bool verbose) const = 0;
    void Dump(bool) const {}

protected:
    SpecialPageSummaryItem() = default;
    SpecialPageSummaryItem(SpecialPageSummaryItem const&) = default;
    SpecialPageSummaryItem& operator=(SpecialPageSummaryItem const&) = default;

    bool operator<(SpecialPageSummaryItem const& other) const;  // by page, then by kind
};

// Rows of one kind compare by their own operators, and with other rows by page and kind.
template <class Row>
class SpecialPageSummaryItemOfKind : public SpecialPageSummaryItem {
public:
    static bool IsAnInstanceOf(SpecialPageSummaryItem const& item) {
        return dynamic_cast<Row const*>(&item) != nullptr;
    }
    std::unique_ptr<SpecialPageSummaryItem> CloneItem() const final { return std::make_unique<Row>(Self()); }
    bool IsEqual(SpecialPageSummaryItem const& other) const final {
        auto const* const row = dynamic_cast<Row const*>(&other);
        return row && Self() == *row;
    }
    bool LessThan(SpecialPageSummaryItem const& other) const final {
        auto const* const row = dynamic_cast<Row const*>(&other);
        return row ? Self() < *row : SpecialPageSummaryItem::operator<(other);
    }

private:
    Row const& Self() const noexcept { return static_cast<Row const&>(*this); }
};

struct SpecialPageSummaryItemCompare {
    static bool Equal(SpecialPageSummaryItem const& left, SpecialPageSummaryItem const& right) {
        return left.IsEqual(right);
    }
    static bool Less(SpecialPageSummaryItem const& left, SpecialPageSummaryItem const& right) {
        return left.LessThan(right);
    }
};

using SpecialPageSummaryRow = SharedPtr<SpecialPageSummaryItem, SpecialPageSummaryItemCompare>;

// Whoever has special pages: the covers, the exceptions, the inserts.
class ISpecialPagesSource {
public:
    virtual void AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const = 0;

protected:
    ~ISpecialPagesSource() = default;
};

class SpecialPagesSummaryItemList {
public:
    // Replaces all rows. Those that compare equal keep the order of the sources.
    void PopulateFromSpecialPages(std::initializer_list<ISpecialPagesSource const*> sources);
    void AddSummaryItem(std::unique_ptr<SpecialPageSummaryItem> item) { rows_.AddItem(std::move(item)); }

    bool IsEmpty() const noexcept { return rows_.IsEmpty(); }
    std::size_t GetSize() const noexcept { return rows_.GetSize(); }
    void ResetIndex() noexcept { rows_.ResetIndex(); }
    bool HasMoreItems() const noexcept { return rows_.HasMoreItems(); }
    // Throws ExceptionIteratorOutOfBounds at the end.
    SpecialPageSummaryItem& GetNextItem() { return *rows_.GetNextItem(); }

    static bool LessPage(SpecialPageSummaryRow const& left, SpecialPageSummaryRow const& right) {
        return left->LessThan(*right);
    }
    void Dump(bool) const {}

private:
    CursorList<SpecialPageSummaryRow> rows_;
};

// The rows that the user has selected, in the order of selecting.
class SelectedSpecialPageItems {
public:
    void AddSelectedItem(SpecialPageSummaryItem const& item) { rows_.AddItem(item.CloneItem()); }
    void Empty() noexcept { rows_.RemoveAllItems(); }
    bool AreAnySelected() const noexcept { return !rows_.IsEmpty(); }
    std::size_t GetNumberSelected() const noexcept { return rows_.GetSize(); }
    bool AreItemsOfOneType() const;
    CKString GetPagesControlString() const;  // "3-5, 7"

    void ResetIndex() noexcept { rows_.ResetIndex(); }
    bool HasMoreSelectedItems() const noexcept { return rows_.HasMoreItems(); }
    // These throw ExceptionIteratorOutOfBounds when there is none.
    SpecialPageSummaryItem const& GetNextSelectedItem() { return *rows_.GetNextItem(); }
    SpecialPageSummaryItem const& GetFirstSelectedItem() const;

    template <class Row>
    std::vector<Row const*> GetRowsOfKind() const {
        std::vector<Row const*> rows;
        for (auto const& selected : rows_.GetItems())
            if (auto const* const row = dynamic_cast<Row const*>(selected.Get())) rows.push_back(row);
        return rows;
    }
    void Dump(bool) const {}

private:
    CursorList<SpecialPageSummaryRow> rows_;
};

}  // namespace drv
