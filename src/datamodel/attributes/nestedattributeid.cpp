#include "datamodel/attributes/nestedattributeid.h"

inline namespace drv {

NestedAttributeId::NestedAttributeId(NestedAttributeId const& other) : base_(other.base_->Clone()) {
    if (other.container_) container_ = Container{other.container_->id->Clone(), other.container_->uniqueName};
}

NestedAttributeId& NestedAttributeId::operator=(NestedAttributeId other) noexcept {
    base_ = std::move(other.base_);
    container_ = std::move(other.container_);
    return *this;
}

void NestedAttributeId::SetNestedAttributeId(std::unique_ptr<AttributeId> container,
                                             CKString const& uniqueName) {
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

bool NestedAttributeId::operator==(NestedAttributeId const& other) const {
    if (!base_->IsEqual(*other.base_) || HasContainer() != other.HasContainer()) return false;
    return !container_ || (container_->id->IsEqual(*other.container_->id) &&
                           container_->uniqueName == other.container_->uniqueName);
}

}  // namespace drv
