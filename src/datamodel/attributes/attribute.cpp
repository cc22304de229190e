/*
 * Keeps a node and its value linked: the value learns which node records its changes when it moves
 * in, and is unlinked before it moves out.
 */
#include "datamodel/attributes/attribute.h"

namespace drv {

Attribute::Attribute(IdHandle id, ValueHandle value) : id_(std::move(id)), value_(std::move(value)) {
    LinkValue();
}

Attribute::Attribute(Attribute const& other)
    : Attribute(other.id_->Clone(), other.value_ ? other.value_->Clone() : nullptr) {}

Attribute::~Attribute() { UnlinkValue(); }

void Attribute::SetAttributeValue(ValueHandle value) {
    TransactorChange const change(this);
    UnlinkValue();
    value_.Swap(value);
    LinkValue();
}

Attribute::ValueHandle Attribute::ReleaseAttributeValue() {
    UnlinkValue();
    return std::exchange(value_, nullptr);
}

void Attribute::SetAttributeId(IdHandle id) {
    TransactorChange const change(this);
    id_.Swap(id);
}

void Attribute::LinkValue() {
    if (value_) value_->ProcessTransactorChange(this);
}

void Attribute::UnlinkValue() noexcept {
    // A shared value may by now report to a later node; clearing it regardless would cut that
    // node's link.
    if (value_ && value_->GetTransactor() == this) value_->ProcessTransactorChange(nullptr);
}

}  // namespace drv
