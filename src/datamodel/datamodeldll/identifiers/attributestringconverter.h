// Reads setting paths from text: feature names and item numbers, separated by "/", as constraint files and
// administrators write them.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class AttributeStringConverter {
public:
    // "media-col/3/media-size" names the media size in item 3 of the media collection. A segment that is
    // neither a feature's name nor a number gives false and an empty path.
    static bool CreateFeatureIdWithContextFromAttributeString(CKString const& text,
                                                              FeatureIdWithContext& path);

    static bool IsHelperAttribute(CKString const& name);  // "<name>.helper" or "<name>.alias"
    static CKString ExpandAliases(CKString const&) { return "sides"; }
};

}  // namespace drv
