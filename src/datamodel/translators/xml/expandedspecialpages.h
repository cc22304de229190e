// How documents have exceptions and inserts. In the settings, one item may hold for many pages. In a document
// an exception stands once for each of its page ranges, and an insert once for each of its places, in the
// order of printing: the job's ticket is read from the front to the back.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

class SpecialPagesServices;

// The items as a document has them. Null when the path doesn't lead to the exceptions or the inserts.
std::unique_ptr<ListValue> ExpandSpecialPages(SpecialPagesServices const& services, Settings const& settings,
                                              SettingIdWithContext const& path, ListValue const& list);

}  // namespace drv
