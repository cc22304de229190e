/*
 * Maps a set of features to the filter class that decides on it, and hands the filter over as its
 * base type. The choice is one switch: most cases go through Maker, which adds the arguments
 * common to the filters, while the all-features filter is built directly because it takes a scope
 * in place of a direction. Each branch returns a new object, so the caller is its sole owner and
 * doesn't get a null pointer.
 */
#include "datamodel/translators/filters/attributefilterfactory.h"

#include "datamodel/translators/filters/featuresetfilters.h"
#include "datamodel/translators/filters/policyfilters.h"

namespace drv {

namespace {

// What all filters are made with.
struct Maker {
    // Held and passed on by reference, so a filter refers to the caller's object and not to a copy
    // that would die with the Maker.
    FeaturePolicies const& policies;
    IncludeOrExcludeContextsEnum contexts;
    IncludeOrExcludeFeaturesEnum features;

    // Only Filter is named at the call; More is deduced from the arguments. These land between the
    // policies and the contexts, so a filter's constructor must take its own parameters there:
    // Make<KpifAttributeFilter>(set) passes policies, set, contexts, features.
    template <class Filter, class... More>
    std::unique_ptr<AttributeFilter> Make(More... more) const {
        return std::make_unique<Filter>(policies, more..., contexts, features);
    }
};

}  // namespace

std::unique_ptr<AttributeFilter> CreateAttributeFilter(FeaturePolicies const& policies,
                                                       DataModelModeEnum mode,
                                                       FeaturesParticipatingInFormatEnum set,
                                                       IncludeOrExcludeContextsEnum contexts,
                                                       IncludeOrExcludeFeaturesEnum features) {
    Maker const maker{policies, contexts, features};
    // clang-format off
    switch (set) {
        // `features` has no part in this case: an exclusive request gets the same filter as an
        // inclusive one.
        case FPE_ALL_FEATURES:
            return std::make_unique<AllFeaturesAttributeFilter>(policies, contexts, AttributeFilter::kAllValues);
        case FPE_ALL_SAVED_SETTINGS_FEATURES:        return maker.Make<SavedSettingsAttributeFilter>(DM_MODE_DOC_AND_DEVICE);
        case FPE_SAVED_SETTINGS_DOCUMENT_FEATURES:   return maker.Make<SavedSettingsAttributeFilter>(DM_MODE_DOCUMENT);
        case FPE_SAVED_SETTINGS_DEVICE_FEATURES:     return maker.Make<SavedSettingsAttributeFilter>(DM_MODE_DEVICE);
        // Follows the caller's mode, where the three cases above fix theirs: with DM_MODE_DEVICE
        // the result is the same as for FPE_SAVED_SETTINGS_DEVICE_FEATURES. The default settings
        // and the driver defaults repeat this pattern.
        case FPE_SAVED_SETTINGS_FEATURES:            return maker.Make<SavedSettingsAttributeFilter>(mode);
        case FPE_ALL_DEFAULT_SETTINGS_FEATURES:      return maker.Make<DefaultSettingsAttributeFilter>(DM_MODE_DOC_AND_DEVICE);
        case FPE_DEFAULT_SETTINGS_DOCUMENT_FEATURES: return maker.Make<DefaultSettingsAttributeFilter>(DM_MODE_DOCUMENT);
        case FPE_DEFAULT_SETTINGS_DEVICE_FEATURES:   return maker.Make<DefaultSettingsAttributeFilter>(DM_MODE_DEVICE);
        case FPE_DEFAULT_SETTINGS_FEATURES:          return maker.Make<DefaultSettingsAttributeFilter>(mode);
        case FPE_ALL_DRIVER_DEFAULTS_FEATURES:       return maker.Make<DriverDefaultsAttributeFilter>(DM_MODE_DOC_AND_DEVICE);
        case FPE_DRIVER_DEFAULTS_DOCUMENT_FEATURES:  return maker.Make<DriverDefaultsAttributeFilter>(DM_MODE_DOCUMENT);
        case FPE_DRIVER_DEFAULTS_DEVICE_FEATURES:    return maker.Make<DriverDefaultsAttributeFilter>(DM_MODE_DEVICE);
        case FPE_DRIVER_DEFAULTS_FEATURES:           return maker.Make<DriverDefaultsAttributeFilter>(mode);
        case FPE_DEVCAP_FEATURES:                    return maker.Make<DeviceCapabilitiesAttributeFilter>();
        case FPE_DEVDEFAULTS_FEATURES:               return maker.Make<DeviceDefaultsAttributeFilter>();
        case FPE_DEVMODE_FEATURES:                   return maker.Make<DevModeAttributeFilter>();
        // Both sets share one class, so the set itself is passed on to tell them apart.
        case FPE_KPIF_FILE_FEATURES:
        case FPE_KPIF_PRINT_FEATURES:                return maker.Make<KpifAttributeFilter>(set);
        case FPE_CBR_FEATURES:                       return maker.Make<CbrAttributeFilter>();
        case FPE_GET_JOBS_FEATURES:                  return maker.Make<GetJobsAttributeFilter>();
        case FPE_CUSTOM_FEATURES:                    return maker.Make<CustomAttributeFilter>();
        case FPE_DEVICE_FEATURES:                    return maker.Make<DeviceSettingsAttributeFilter>();
        case FPE_USER_STOCK_LIST_FEATURES:           return maker.Make<StockListAttributeFilter>(E_STOCK_LIST_USER_ONLY);
        case FPE_PRINTER_STOCK_LIST_FEATURES:        return maker.Make<StockListAttributeFilter>(E_STOCK_LIST_PRINTER_ONLY);
        case FPE_SETTINGS_VALIDATION_FEATURES:       return maker.Make<SettingsValidationAttributeFilter>();
        case FPE_USED_BACKGROUND_FORM_FEATURES:      return maker.Make<UsedBackgroundFormAttributeFilter>();
        case FPE_FAX_PRINT_FEATURES:                 return maker.Make<FaxPrintAttributeFilter>();
        case FPE_DRIVER_VERSION_FEATURES:
            return maker.Make<DriverVersionAttributeFilter>(DriverVersionAttributes::KODD_ANY);
        // A value without a case of its own doesn't fail but gets the all-features filter with
        // contexts included, whatever `contexts` and `features` say. A new set therefore needs a
        // case here, or it silently receives this filter.
        default:  // FPE_USER_PREFERENCE_FEATURES among them
            return std::make_unique<AllFeaturesAttributeFilter>(policies, IOECONTEXT_INCLUSIVE, AttributeFilter::kAllValues);
    }
    // clang-format on
}

}  // namespace drv
