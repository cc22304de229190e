/*
 * Walks from a list in a settings tree to the attribute that an entry stands for, creating what is
 * missing on request. GetOrCreateAttribute asks GetOrCreateParentListValue for the list, which
 * first tries GetParentListValue; each step notes in the same Way what it met or made. The rest
 * looks after the owned identifiers in base_ and container_, whose copies are clones.
 */
#include "datamodel/attributes/nestedattributeid.h"

#include "datamodel/attributes/attributevaluefactory.h"
#include "datamodel/attributes/listofvalues.h"

namespace drv {

// The other base_ must hold an identifier, which it no longer does after a move.
NestedAttributeId::NestedAttributeId(NestedAttributeId const& other) : base_(other.base_->Clone()) {
    if (other.container_) container_ = Container{other.container_->id->Clone(), other.container_->uniqueName};
}

// The argument is already a copy or a moved object, so the body only moves, can't fail and copes
// with self-assignment.
NestedAttributeId& NestedAttributeId::operator=(NestedAttributeId other) noexcept {
    base_ = std::move(other.base_);
    container_ = std::move(other.container_);
    return *this;
}

void NestedAttributeId::SetNestedAttributeId(std::unique_ptr<AttributeId> container,
                                             CKString const& uniqueName) {
    // With a container in place, the one handed in is destroyed and its name is dropped.
    if (!container_) container_ = Container{std::move(container), uniqueName};
}
void NestedAttributeId::SetNestedAttributeId(tagFeatureEnum container, CKString const& uniqueName) {
    SetNestedAttributeId(FeatureId(container), uniqueName);
}
void NestedAttributeId::SetNestedAttributeId(SettingId const& container, CKString const& uniqueName) {
    SetNestedAttributeId(container.Clone(), uniqueName);
}

AttributeId const& NestedAttributeId::GetEffectiveId() const {
    if (container_) return *container_->id;
    bool const isSetting = base_->GetAttributeIdType() == AttributeId::kFeature ||
                           base_->GetAttributeIdType() == AttributeId::kCapability;
    if (isSetting) return *base_;
    return FeatureId::GetConstantFeatureId(kAnyFeature);
}

ListValue* NestedAttributeId::GetParentListValue(ListValue& start, ListOfValuesItemId const* item,
                                                 bool entersList, Way& way) const {
    // Only raised here, not cleared, so a Way that is used again keeps what earlier steps found.
    way.isUnspecified |= !start.IsSpecified();
    if (!container_ || (!item && !entersList)) return &start;
    way.container = start.GetAttribute(*container_->id);
    if (!way.container) return nullptr;
    ListValue& list = way.container->GetAttributeValuePtr()->GetListValue();
    way.isUnspecified |= !list.IsSpecified();
    return &list;
}

ListValue& NestedAttributeId::GetOrCreateParentListValue(ListValue& start, ListOfValuesItemId const* item,
                                                         bool entersList, Way& way) const {
    if (ListValue* const list = GetParentListValue(start, item, entersList, way)) return *list;
    // Null comes back only when container_ is set but start lacks that attribute, so container_
    // can be used unchecked.
    way.container =
        start.AddAttribute(std::make_unique<Attribute>(*container_->id, std::make_unique<ListOfValues>()));
    way.isContainerCreated = true;
    return way.container->GetAttributeValuePtr()->GetListValue();
}

Attribute& NestedAttributeId::GetOrCreateAttribute(ListValue& start, ListOfValuesItemId const* item,
                                                   AttributeValueEnum syntax, Way& way) const {
    ListValue& list = GetOrCreateParentListValue(start, item, true, way);
    bool const isInList = base_->GetAttributeIdType() == AttributeId::kListOfValuesItem;
    // The item counts only for a base that is itself a list item. With none named, base_ decides,
    // so a base of item 0 asks for the first member.
    AttributeId const& id = isInList && item ? static_cast<AttributeId const&>(*item) : *base_;
    if (Attribute* const found = list.GetAttribute(id)) return *found;
    way.isAttributeCreated = true;
    return *list.AddAttribute(
        std::make_unique<Attribute>(id, AttributeValueFactory::CreateAttributeValue(syntax)));
}

bool NestedAttributeId::operator==(NestedAttributeId const& other) const {
    if (!base_->IsEqual(*other.base_) || HasContainer() != other.HasContainer()) return false;
    return !container_ || (container_->id->IsEqual(*other.container_->id) &&
                           container_->uniqueName == other.container_->uniqueName);
}

}  // namespace drv
