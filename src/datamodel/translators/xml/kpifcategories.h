// Where a setting stands in a job ticket.
#pragma once

#include <string_view>

namespace drv {

namespace KpifCategories {

inline constexpr char const* kOperation = "kpif-operation-attributes";  // who prints what
inline constexpr char const* kJobTemplate = "job-template-attributes";  // and how
// Within the job template: what counts only where the printed document doesn't say otherwise.
inline constexpr char const* kClientDefaults = "client-default-attributes-col";

}  // namespace KpifCategories

char const* FindKpifCategory(std::string_view setting);  // null when job tickets have no place for it

}  // namespace drv
