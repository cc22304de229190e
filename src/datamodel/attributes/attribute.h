// The node of a settings tree: one identifier and one value. Lists own the nodes, and copies made for undo
// share them. A node tells changes of its identifier and its value to the transactions that record them.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/attributes/attributevalue.h"

namespace drv {

class Attribute final : public Transactor, public Pooled<PoolId::kAttribute> {
public:
    using IdHandle = SharedPtr<AttributeId, AttributeIdCompare>;
    using ValueHandle = SharedPtr<AttributeValue>;

    // Shares or takes over the identifier and the value. The value tells its changes to the last node that
    // took it.
    Attribute(IdHandle id, ValueHandle value);
    Attribute(AttributeId const& id, ValueHandle value) : Attribute(id.Clone(), std::move(value)) {}
    Attribute(AttributeId const& id, AttributeValue const& value) : Attribute(id.Clone(), value.Clone()) {}
    Attribute(Attribute const& other);
    ~Attribute() override;

    AttributeId const* GetAttributeIdPtr() const override { return id_.Get(); }
    IdHandle const& GetAttributeIdAsSharedPtr() const noexcept { return id_; }
    AttributeValue* GetAttributeValuePtr() noexcept { return value_.Get(); }
    AttributeValue const* GetAttributeValuePtr() const noexcept { return value_.Get(); }
    ValueHandle const& GetAttributeValueAsSharedPtr() const noexcept { return value_; }

    void SetAttributeValue(ValueHandle value);
    ValueHandle ReleaseAttributeValue();  // leaves the node without one, which no member of a list may be
    // For a node that is in no list, or to give it the identifier back that it had when its list was kept: a
    // list finds its members by their identifiers.
    void SetAttributeId(IdHandle id);

private:
    friend class ListOfValues;

    void SetListOfValuesItemId(std::unique_ptr<ListOfValuesItemId> id) { SetAttributeId(std::move(id)); }
    // For the list, whose own change covers it. The old identifier may be shared and stays as it is.
    void SetItemIndex(ListOfValuesItemId const& id) { id_ = id.Clone(); }
    void LinkValue();
    void UnlinkValue() noexcept;

    IdHandle id_;
    ValueHandle value_;
};

}  // namespace drv
