// Who and what produced a set of settings: the driver, the printer, the program and, for jobs, the user.
// Such attributes travel with the settings that they describe, but are no settings themselves.
#pragma once

#include "datamodel/attributes/attributeid.h"

inline namespace drv {

class SettingIdWithContext;

class DriverVersionAttributes {
public:
    enum KindOfDriverDataEnum : std::int32_t {
        KODD_ANY = 1,                    // not tied to one kind
        KODD_ATTRIBUTE_BYTES = 2,        // attribute bytes that name their printer and originator
        KODD_KPIF = 3,                   // a job ticket
        KODD_CBR = 4,                    // a reply that brings restrictions
        KODD_KSDF = 5,                   // a settings document
        KODD_SAVED_ATTRIBUTE_BYTES = 6,  // attribute bytes of saved settings
    };

    // Whether data of that kind carries the feature as one of these attributes.
    static bool IsDriverVersionAttributeFeature(SettingId const& id, KindOfDriverDataEnum kind);
    // A member of a collection is judged by the outermost feature that holds it.
    static bool IsDriverVersionAttributeFeatureOrChildOfOne(SettingIdWithContext const& setting,
                                                            KindOfDriverDataEnum kind);
};

}  // namespace drv
