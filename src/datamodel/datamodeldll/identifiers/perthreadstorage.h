// What the data model keeps for each thread that uses it: pools, dictionaries, and identifiers that are asked
// for all the time. It is made at the thread's first use and goes when the thread has ended. Only its own
// thread touches it, so nothing here is locked.
#pragma once

#include <map>
#include <unordered_map>
#include <vector>

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/capabilitydictionary.h"
#include "datamodel/dictionaries/featuredictionary.h"
#include "datamodel/dictionaries/valuedictionary.h"
#include "utilities/pooled.h"

namespace drv {

class ConstrainableFeature;
class ContextSet;

class CoreDllPerThreadStorage final : public ThreadPools {
public:
    // The calling thread's. Throws ExceptionOutOfMemory when it can't be made; the next call tries again.
    static CoreDllPerThreadStorage& GetCoreDllPerThreadStorageObject() {
        return static_cast<CoreDllPerThreadStorage&>(GetCurrent());
    }

    FeatureDictionary& GetFeatureDictionary() noexcept { return featureDictionary_; }
    ValueDictionary& GetValueDictionary() noexcept { return valueDictionary_; }
    CapabilityDictionary& GetCapabilityDictionary() noexcept { return capabilityDictionary_; }

    // Only the identifiers listed in perthreadstorage.cpp have an object here. For any other the answer is
    // the job feature or its capability: don't ask for one.
    FeatureId const& GetConstantFeatureId(tagFeatureEnum feature) const noexcept;
    FeatureIdWithContext const& GetConstantFeatureIdWithContext(tagFeatureEnum feature);
    CapabilityId const& GetConstantCapabilityId(tagFeatureEnum feature,
                                                CapabilityTypeEnum type) const noexcept;
    CapabilityIdWithContext const& GetConstantCapabilityIdWithContext(tagFeatureEnum feature,
                                                                      CapabilityTypeEnum type);

    // The named sets of places that constraints share, by their index. The first set of an index stays.
    SharedPtr<ContextSet> GetContextSet(int index) const;  // null when there is none yet
    void AddContextSet(int index, SharedPtr<ContextSet> const& set);
    // What conditions on the job's settings share, by their features.
    auto& GetConstrainableJobFeatures() noexcept { return constrainableJobFeatures_; }

private:
    friend class ThreadPools;

    CoreDllPerThreadStorage();
    static CoreDllPerThreadStorage& GetCoreDllPerThreadStorageObjectWorker();
    static void FreeThisThreadsObject(void* object);

    FeatureDictionary featureDictionary_;
    ValueDictionary valueDictionary_;
    CapabilityDictionary capabilityDictionary_;
    std::vector<FeatureId> constantFeatures_;
    std::vector<CapabilityId> constantCapabilities_;
    std::map<tagFeatureEnum, FeatureIdWithContext> constantPaths_;     // those that were asked for
    std::unique_ptr<CapabilityIdWithContext> constantCapabilityPath_;  // likewise
    std::map<int, SharedPtr<ContextSet>> contextSets_;
    std::unordered_map<tagFeatureEnum, SharedPtr<ConstrainableFeature>> constrainableJobFeatures_;
};

}  // namespace drv
