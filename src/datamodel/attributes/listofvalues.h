// A sequence of values of one kind. Each stands in a node that is named by its place: ListOfValuesItemId 0,
// 1, 2 ... Every operation that changes the order gives the nodes their new numbers; only EraseAttribute
// leaves them as they are.
#pragma once

#include <functional>

#include "datamodel/attributes/featureidsets.h"
#include "datamodel/attributes/listvalue.h"

namespace drv {

class ListOfValues final : public ListValue, public Pooled<PoolId::kListOfValues> {
public:
    using Values = std::vector<SharedPtr<AttributeValue>>;
    using Comparison = std::function<bool(AttributeValue const&, AttributeValue const&)>;
    using Renumberings = std::vector<std::pair<ListOfValuesItemId, ListOfValuesItemId>>;  // old, new

    // AVTE_UNSPECIFIED takes values of any kind until the first one comes.
    explicit ListOfValues(AttributeValueEnum elementSyntax = AVTE_UNSPECIFIED)
        : ListValue(AVTE_LISTOFVALUES, true), elementSyntax_(elementSyntax) {}
    ListOfValues(ListOfValues const& other);

    AttributeValueEnum GetElementSyntax() const noexcept { return elementSyntax_; }
    bool IsValidSyntax(AttributeValueEnum syntax) const noexcept {
        return elementSyntax_ == AVTE_UNSPECIFIED || elementSyntax_ == syntax;
    }

    // These throw ExceptionIndexOutOfBounds when there is no such element.
    AttributeValue* GetAttributeValueByIndex(std::size_t index);
    AttributeValue const* GetAttributeValueByIndex(std::size_t index) const {
        return const_cast<ListOfValues*>(this)->GetAttributeValueByIndex(index);
    }
    void DeleteAttributeByIndex(std::size_t index);

    using ListValue::AddAttribute;
    Attribute* AddAttribute(std::unique_ptr<Attribute> attribute) override;
    void DeleteAttribute(Attribute const* attribute) override;
    Attribute* AddAttributeValue(std::unique_ptr<AttributeValue> value);
    Attribute* AddAttributeValue(AttributeValue const& value) { return AddAttributeValue(value.Clone()); }
    Attribute* AddAttributeValueIfNotPresent(std::unique_ptr<AttributeValue> value);  // null: it is present
    // The list takes the values themselves; the handles stay good. A value that a node holds is copied. From
    // 5 values on, the missing ones are appended in the order of the values. Whether there were any.
    bool AddAttributeValuesIfNotPresent(Values const& values);
    void AddSharedAttributeValues(Values const& values);  // all of them

    // These empty the list.
    void MoveAttributeValuesToVector(Values& values);
    void MoveFeatureIdsToSet(FeatureIdSet& features);  // if it holds features only

    void SwapAttributes(std::size_t first, std::size_t second);  // nothing happens when there is none
    // Both report the elements whose numbers have changed, and answer whether there are any.
    bool SortAttributes(Comparison const& isLess, Renumberings& renumberings);
    bool RenumberListOfValuesItemIds(Renumberings& renumberings) { return Renumber(0, renumberings); }

    std::unique_ptr<AttributeValue> Clone() const override { return std::make_unique<ListOfValues>(*this); }
    std::unique_ptr<AttributeValue> ShallowClone() const override {
        return std::unique_ptr<AttributeValue>(new ListOfValues(*this, members_));
    }
    bool Assign(AttributeValue const& other) override;
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    ListOfValues(ListOfValues const& other, Members members)
        : ListValue(other, std::move(members)), elementSyntax_(other.elementSyntax_), isInOrder_(false) {}

    Attribute* Find(AttributeId const& id) const override;
    void PositionsChanged() override;
    bool HasEqualMembers(ListValue const& other, Ids const& ignored, bool topLevelOnly) const override;

    Attribute* Append(SharedPtr<AttributeValue> value);
    void CheckValues(Values const& values) const;  // throws unless the list can take all of them
    bool Holds(AttributeValue const& value) const;
    bool Renumber(std::size_t from, Renumberings& renumberings);
    std::vector<AttributeValue const*> GetSortedValues() const;

    AttributeValueEnum elementSyntax_;
    bool isInOrder_ = true;  // element i has number i
};

}  // namespace drv
