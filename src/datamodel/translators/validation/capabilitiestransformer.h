// Completes a tree of capabilities. Printers state most of them once, high up. Afterwards every collection
// that is supported somewhere stands in its own place, with lists of its members and all that is stated of
// them; what it had not, it has from the nearest collection around it.
#pragma once

#include "datamodel/translators/importreport.h"

namespace drv {

class CapabilitiesTransformer {
public:
    // Part of the import that has brought the capabilities. Both must outlive this object.
    CapabilitiesTransformer(Settings& capabilities, ImportReport& report)
        : settings_(capabilities), report_(report) {}

    void FullyPopulateCapabilities();

private:
    struct Collection {
        FeatureId feature;
        SettingIdWithContext const& path;
        ListValue& members;
        Collection const* parent;  // null for the job
    };

    void FullyPopulateContext(Collection const& collection);
    void FullyPopulateMember(Collection const& collection, FeatureId const& member);
    void Inherit(Collection const& collection, CapabilityId const& capability);
    void RemoveUnsupported(Collection const& collection, CapabilityId const& capability,
                           FeatureIdSet const& supported);

    Settings& settings_;
    ImportReport& report_;
    std::size_t copies_ = 0;
};

}  // namespace drv
