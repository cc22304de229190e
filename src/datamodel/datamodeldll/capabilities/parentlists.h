// Remembers which members were put into which collections while capabilities are read. The paths of the
// collections belong to the caller and must outlive the record.
#pragma once

#include <vector>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class ParentLists {
public:
    std::size_t GetNumberOfParents() const noexcept { return parents_.size(); }
    void AddParentInformation(SettingIdWithContext const& parent, AttributeId const& child) {
        parents_.push_back({&parent, child.Clone()});
    }
    // Throws ExceptionIndexOutOfBounds when there is none.
    SettingIdWithContext const& GetParentInformationByIndex(std::size_t index,
                                                            SharedPtr<AttributeId const>& child) const;

private:
    struct Parent {
        SettingIdWithContext const* path;
        SharedPtr<AttributeId const> child;
    };

    std::vector<Parent> parents_;
};

}  // namespace drv
