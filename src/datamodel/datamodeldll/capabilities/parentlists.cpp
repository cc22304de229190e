/*
 * Gives back one recorded collection path and its member by index, and checks the index before
 * child is touched.
 */
#include "datamodel/datamodeldll/capabilities/parentlists.h"

#include "base/exception.h"

namespace drv {

SettingIdWithContext const& ParentLists::GetParentInformationByIndex(
    std::size_t index, SharedPtr<AttributeId const>& child) const {
    if (index >= parents_.size())
        Throw<ExceptionIndexOutOfBounds>("ParentLists::GetParentInformationByIndex");
    child = parents_[index].child;
    return *parents_[index].path;
}

}  // namespace drv
