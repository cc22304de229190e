/*
 * Where a printer can print a job together with saved ones, adds the personal and the shared saved
 * jobs to the job's settings, each with a key.
 */
#include "datamodel/handlers/printwith.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

void PrintWith::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    if (!capabilities.IsSupported(FeatureIdWithContext(FeatureNamed("job-print-with-saved-jobs")))) return;
    // The empty path is the job itself; the key is added under each kind separately.
    for (tagFeatureEnum const jobs : FeaturesNamed("kdrv-personal-saved-jobs", "kdrv-shared-saved-jobs")) {
        capabilities.AddSupportedFeature({}, jobs, kMergeItems);
        capabilities.AddSupportedFeature(FeatureIdWithContext(jobs), FeatureNamed("kdrv-saved-job-key"),
                                         kMergeItems);
    }
}

}  // namespace drv
