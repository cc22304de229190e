// Features made by tests. A test names what matters to it; the rest is as for most settings of a job:
//   FeatureId const size = NewFeature{.name = "my-size", .sameValues = kMediaSize}.Create();
#pragma once

#include "datamodel/attributes/featureidlist.h"

namespace drv {

struct NewFeature {
    char const* name;
    AttributeValueEnum syntax = AVTE_OPTION;
    VraxSyntaxEnum vraxSyntax = EVRAX_NO_SYNTAX;  // the usual one
    VraxDefinedFlagEnum vraxDefined = E_IS_VRAX_DEFINED;
    ParentTypeEnum parentType = E_NOT_A_PARENT;
    XxxDefaultFlagEnum xxxDefault = E_DOES_NOT_HAVE_XXX_DEFAULT;
    CapabilitiesValidationPolicyEnum validation = E_CAPABILITIES_FULLY_VALIDATED;
    FeatureIdList sameValues = {};
    int number = kAnyFeature;  // the next one

    FeatureId Create() const {
        return FeatureId::CreateNewFeature(
            name, syntax, DM_MODE_DOCUMENT, E_CAPSOURCE_DEVICE, vraxDefined, E_REQUIRED_MAYBE,
            E_IMMUTABLE_NEVER, E_NOT_STATUS, E_KPIF_PRINT_EXPORT_AND_IMPORT, E_NOT_CODE_DRIVEN,
            E_DEVMODE_SAVE_AND_LOAD, E_SAVED_SETTINGS_SAVE_AND_LOAD, E_DEFAULT_SETTINGS_SAVE_AND_LOAD,
            E_DRIVER_DEFAULTS_FULL_PARTICIPATION, E_STOCK_LIST_NO_PARTICIPATION, validation, E_NOT_STATE_ONLY,
            parentType, xxxDefault, sameValues, vraxSyntax, tagFeatureEnum{number}, nullptr);
    }
};

}  // namespace drv
