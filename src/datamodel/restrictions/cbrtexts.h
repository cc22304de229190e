// Says to people what is restricted for them, and when.
#pragma once

#include "datamodel/restrictions/cbrinstance.h"

namespace drv {

class ProductStringLoader;

// Restrictions that are shown together:
//
//   Not allowed: one-sided
//   Applies: Monday-Friday/9AM-5PM
//   In all applications except excel
//
// If only those in effect count, days and applications are told only when they matter now.
CKString Describe(CbrList const& restrictions, bool onlyInEffect, ProductStringLoader const& texts);

CKString GetSettingText(FeatureId const& setting, ProductStringLoader const& texts);

}  // namespace drv
