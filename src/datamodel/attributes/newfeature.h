// What FeatureId::CreateNewFeature makes a feature from. Only the name must be given; the rest is as for most
// settings of a job:
//   FeatureId::CreateNewFeature({.name = "tray-colour", .policies = vocabulary::kDeviceSetting});
#pragma once

#include "datamodel/attributes/featureidlist.h"
#include "datamodel/dictionaries/policysets.h"

namespace drv {

struct NewFeature {
    CKString name;  // the unique name
    AttributeValueEnum syntax = AVTE_OPTION;
    FeaturePolicySet policies = vocabulary::kJobSetting;
    VraxSyntax vraxSyntax = EVRAX_NO_SYNTAX;  // the usual one for such values
    FeatureIdList sameValues = {};            // it shares its values with the first of them and its partners
    tagFeatureEnum number = kAnyFeature;      // the next free one
    CKString displayString = {};              // the unique name
};

}  // namespace drv
