/*
 * Makes and frees the object that holds a thread's pools, dictionaries and ready-made identifiers,
 * and looks those identifiers up. The static getters of the identifier classes go to the calling
 * thread's object, which the worker makes, puts into the thread slot and notes in current_. Single
 * identifiers are filled in by the constructor; paths are made when first asked for. The getters
 * answer references into this object, so they end with the thread.
 */
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"

#include "datamodel/dictionaries/vocabulary.h"
#include "platform/threadslot.h"

namespace drv {

constinit thread_local ThreadPools* ThreadPools::current_ = nullptr;

// In the order of PoolId: label, number of released blocks that are kept.
ThreadPools::ThreadPools()
    : pools_{
          {"ConstraintMkIIOptions", 100},
          {"Attribute", 300},
          {"BooleanValue", 40},
          {"CapabilityId", 200},
          {"DimensionValue", 25},
          {"FeatureId", 400},
          {"IntegerValue", 50},
          {"ListOfAttributes", 40},
          {"ListOfValues", 60},
          {"ListOfValuesItemId", 180},
          {"OptionValue", 280},
          {"RangeOfDimensionValue", 30},
          {"RangeOfIntegerValue", 45},
          {"StringValue", 40},
          {"ValueId", 300},
          {"CapabilityIdWithContext", 80},
          {"FeatureChangeNotification", 80},
          {"FeatureChangeObserverSubject", 2500},
          {"FeatureIdWithContext", 300},
          {"SetOfSettingIds", 45},
          {"ValueDictionaryEntry", 250},
      } {}

// The pools become current here only as the base of a whole CoreDllPerThreadStorage, which is what
// makes the downcast in GetCoreDllPerThreadStorageObject valid.
ThreadPools& ThreadPools::MakeCurrent() {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObjectWorker();
}

CoreDllPerThreadStorage& CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObjectWorker() {
    // One slot serves all threads, and each puts its own object into it. The language makes sure
    // that only one thread constructs the static.
    static platform::ThreadSlot const slot(&FreeThisThreadsObject);
    // The nothrow form gives null instead of std::bad_alloc, so that the model's own exception can
    // be thrown. Nothing is registered before that, so current_ stays null.
    auto* const object = new (std::nothrow) CoreDllPerThreadStorage;
    if (!object)
        Throw<ExceptionOutOfMemory>("CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObjectWorker");
    slot.Set(object);
    // Set only after the constructor is through, so nothing in the constructor may count on
    // current_.
    current_ = object;
    return *object;
}

// What uses the model still later in the thread's end makes a new object, which goes the same way.
void CoreDllPerThreadStorage::FreeThisThreadsObject(void* object) {
    delete static_cast<CoreDllPerThreadStorage*>(object);
    current_ = nullptr;  // not before: the members return their blocks to the pools
}

// Both vectors are filled here and not changed afterwards; growing them later would invalidate the
// references that the getters have handed out.
CoreDllPerThreadStorage::CoreDllPerThreadStorage() {
    // The first of each stands for those that are not listed.
    constantFeatures_ = {kJobFeature, kAnyFeature};
    for (auto feature :
         FeaturesNamed("pages", "insert-after-page-number", "cover-front", "cover-back", "page-overrides",
                       "insert-sheet", "media-col", "fax-out-col", "media-col-database",
                       "job-print-with-saved-jobs", "job-password", "proof-print", "job-hold-until-time"))
        constantFeatures_.emplace_back(feature);
    constantCapabilities_.emplace_back(kJobFeature, CAPTYPE_SUPPORTED_FEATURES);
    for (auto feature : FeaturesNamed("save-disposition", "job-hold-until", "media", "save-context"))
        constantCapabilities_.emplace_back(feature, CAPTYPE_SUPPORTED_VALUES);
}

namespace {

// Answers a reference into the vector and not to the argument, which the getters pass as a
// temporary. The vector must not be empty, because front() is the fallback.
template <class Id>
Id const& FindOrFirst(std::vector<Id> const& ids, Id const& id) noexcept {
    auto const found = std::find(ids.begin(), ids.end(), id);
    return found == ids.end() ? ids.front() : *found;
}

}  // namespace

FeatureId const& CoreDllPerThreadStorage::GetConstantFeatureId(tagFeatureEnum feature) const noexcept {
    return FindOrFirst(constantFeatures_, FeatureId(feature));
}
CapabilityId const& CoreDllPerThreadStorage::GetConstantCapabilityId(tagFeatureEnum feature,
                                                                     CapabilityTypeEnum type) const noexcept {
    return FindOrFirst(constantCapabilities_, CapabilityId(feature, type));
}

FeatureIdWithContext const& CoreDllPerThreadStorage::GetConstantFeatureIdWithContext(tagFeatureEnum feature) {
    // A list of ranges; the path is that of the first.
    constexpr tagFeatureEnum kPages = FeatureNamed("pages");
    constexpr auto kListed = FeaturesNamed("pages", "insert-after-page-number", "cover-front", "cover-back",
                                           "page-overrides", "insert-sheet", "kdrv-print-kpif");
    // Replaced before the lookup, so unlisted features share the job's entry and the map holds at
    // most eight paths.
    if (std::find(kListed.begin(), kListed.end(), feature) == kListed.end()) feature = kJobFeature;

    auto const known = constantPaths_.find(feature);
    if (known != constantPaths_.end()) return known->second;
    // Map entries stay where they are when others are added, so earlier references remain valid.
    // "pages" gives "pages/0"; the job feature gives the empty path, as PushSetting leaves it out.
    return constantPaths_
        .emplace(feature, feature == kPages ? FeatureIdWithContext(feature, ListOfValuesItemId(0))
                                            : FeatureIdWithContext(feature))
        .first->second;
}
// There is only one, whatever is asked for.
CapabilityIdWithContext const& CoreDllPerThreadStorage::GetConstantCapabilityIdWithContext(
    tagFeatureEnum, CapabilityTypeEnum) {
    // Made on demand because it needs current_: GetSetting on the empty job path asks the thread's
    // object for the job feature. The result is a path of one element, the job's capability.
    if (!constantCapabilityPath_)
        constantCapabilityPath_ = std::make_unique<CapabilityIdWithContext>(
            GetConstantFeatureIdWithContext(kJobFeature), CAPTYPE_SUPPORTED_FEATURES);
    return *constantCapabilityPath_;
}

FeatureId const& FeatureId::GetConstantFeatureId(tagFeatureEnum feature) {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetConstantFeatureId(feature);
}
CapabilityId const& CapabilityId::GetConstantCapabilityId(tagFeatureEnum feature, CapabilityTypeEnum type) {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetConstantCapabilityId(feature, type);
}

FeatureIdWithContext const& FeatureIdWithContext::GetConstantFeatureIdWithContext(tagFeatureEnum feature) {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetConstantFeatureIdWithContext(
        feature);
}
CapabilityIdWithContext const& CapabilityIdWithContext::GetConstantCapabilityIdWithContext(
    tagFeatureEnum feature, CapabilityTypeEnum type) {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetConstantCapabilityIdWithContext(
        feature, type);
}

}  // namespace drv
