// A list in a settings tree, and the paths of its members, for those who go through whole trees.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

class MemberPaths {
public:
    // The settings must outlive this object.
    MemberPaths(Settings const& settings, std::unique_ptr<SettingIdWithContext> list)
        : settings_(&settings), list_(std::move(list)), member_(list_->Clone()) {}

    SettingIdWithContext const& GetList() const noexcept { return *list_; }
    // As Settings::CreateChildSettingId without mapping contexts. Good until the next call. Null for what has
    // no path of its own: a value, or the job and the media collection within themselves.
    SettingIdWithContext const* GetMember(Attribute::IdHandle const& id) {
        if (StandsBehindTheList(*id)) return &member_->SetEnd(list_->GetElements().size(), id);
        other_ = settings_->CreateChildSettingId(*list_, *id, false);
        return other_ && other_->GetElements().size() > list_->GetElements().size() ? other_.get() : nullptr;
    }

private:
    static bool StandsBehindTheList(AttributeId const& id) {
        if (id.GetAttributeIdType() == AttributeId::kListOfValuesItem) return true;
        if (id.GetAttributeIdType() != AttributeId::kFeature) return false;
        tagFeatureEnum const feature = static_cast<FeatureId const&>(id).GetFeatureEnum();
        return feature != kJobFeature && feature != kMediaCollection && !IsMemberOfMediaCollection(feature);
    }

    Settings const* settings_;
    std::unique_ptr<SettingIdWithContext> list_;
    std::unique_ptr<SettingIdWithContext> member_;  // keeps its place from one member to the next
    std::unique_ptr<SettingIdWithContext> other_;
};

}  // namespace drv
