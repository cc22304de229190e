#include "datamodel/datamodeldll/statusfeaturemanager.h"

#include "datamodel/attributes/scalarvalues.h"
#include "drvmodel/support/settingstree.h"

inline namespace drv {

namespace {

constexpr tagFeatureEnum kStateReasons{910};  // a list of options
constexpr tagFeatureEnum kMediaChanges{894};  // an integer
constexpr tagFeatureEnum kAlerts{879};        // a list of collections

}  // namespace
}  // namespace drv
