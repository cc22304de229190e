/*
 * Checks the storage in which each thread keeps its own objects for constant identifiers, paths to
 * a few settings, and context sets. The first tests compare addresses and values; whatever the
 * storage does not list comes back as the job's object, so callers still get a usable one. The
 * later tests free identifiers on other threads and use them at the end of a thread or process,
 * where the order of destruction decides what a destructor can still reach.
 */
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"

#include <gtest/gtest.h>

#include <thread>

#include "constraintengine/contexts/contextset.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

// Holds an identifier longer than the thread's own storage might live, and still asks it for its name.
struct LateUser {
    std::unique_ptr<FeatureId> feature;
    bool* works;
    // Both reads the kept identifier and makes a new one, so lookup and construction must still
    // work this late. `works` must point to a flag that outlives this object.
    ~LateUser() {
        *works =
            feature->GetUniqueName() == "media-size" && FeatureId(CKString("media-col")).IsParentFeature();
    }
};

}  // namespace

TEST(CoreDllPerThreadStorage, KeepsOneObjectOfEachConstantIdentifierForAThread) {
    FeatureId const* const feature = &FeatureId::GetConstantFeatureId(FeatureNamed("media-col"));
    EXPECT_EQ(feature, &FeatureId::GetConstantFeatureId(FeatureNamed("media-col")));
    EXPECT_EQ(feature->GetFeatureEnum(), 210);
    // The first thread still holds its object here, so equal addresses would mean that two threads
    // share one.
    std::thread([feature] {
        EXPECT_NE(feature, &FeatureId::GetConstantFeatureId(FeatureNamed("media-col")));
    }).join();

    EXPECT_EQ(FeatureId::GetConstantFeatureId(FeatureNamed("media-size")), FeatureId(kJobFeature))
        << "not listed";
    EXPECT_EQ(
        CapabilityId::GetConstantCapabilityId(FeatureNamed("save-disposition"), CAPTYPE_SUPPORTED_VALUES),
        CapabilityId(FeatureNamed("save-disposition"), CAPTYPE_SUPPORTED_VALUES));
    // Feature and type are looked up together: the same feature is kept with its supported values,
    // but with this type the job's capability is returned.
    EXPECT_EQ(
        CapabilityId::GetConstantCapabilityId(FeatureNamed("save-disposition"), CAPTYPE_SUPPORTED_FEATURES),
        CapabilityId(kJobFeature, CAPTYPE_SUPPORTED_FEATURES));
}

TEST(CoreDllPerThreadStorage, KeepsOnePathToEachOfAFewSettings) {
    auto const& path = FeatureIdWithContext::GetConstantFeatureIdWithContext;
    FeatureId const cover(CKString("cover-front")), pages(CKString("pages"));
    EXPECT_EQ(path(cover.GetFeatureEnum()), FeatureIdWithContext(cover));
    EXPECT_EQ(&path(cover.GetFeatureEnum()), &path(cover.GetFeatureEnum()));
    EXPECT_EQ(path(pages.GetFeatureEnum()), FeatureIdWithContext(pages, ListOfValuesItemId(0)));
    EXPECT_TRUE(path(kJobFeature).IsFeatJob());
    EXPECT_EQ(&path(FeatureNamed("media-size")), &path(kJobFeature)) << "not listed";

    auto const& capability = CapabilityIdWithContext::GetConstantCapabilityIdWithContext;
    EXPECT_EQ(capability(kJobFeature, CAPTYPE_SUPPORTED_FEATURES).GetCapabilityId(),
              CapabilityId(kJobFeature, CAPTYPE_SUPPORTED_FEATURES));
    EXPECT_EQ(&capability(FeatureNamed("save-disposition"), CAPTYPE_ANY),
              &capability(kJobFeature, CAPTYPE_ANY));
}

TEST(CoreDllPerThreadStorage, KeepsTheFirstContextSetOfAnIndex) {
    auto& storage = CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject();
    constexpr int kIndex = 1000;
    EXPECT_FALSE(storage.GetContextSet(kIndex));
    auto const first = MakeShared<ContextSet>();
    storage.AddContextSet(kIndex, first);
    storage.AddContextSet(kIndex, MakeShared<ContextSet>());
    EXPECT_EQ(storage.GetContextSet(kIndex).Get(), first.Get());
}

TEST(CoreDllPerThreadStorage, TakesBackBlocksOfOtherThreads) {
    std::unique_ptr<FeatureId> feature;
    // One thread allocates, another frees, and then the test's own thread allocates again.
    std::thread([&feature] { feature = std::make_unique<FeatureId>(kJobFeature); }).join();
    std::thread([&feature] { feature.reset(); }).join();
    feature = std::make_unique<FeatureId>(kJobFeature);
    EXPECT_EQ(feature->GetUniqueName(), "kdrv-job");
}

TEST(CoreDllPerThreadStorage, ServesWhatAThreadDestroysAtItsEnd) {
    bool works = false;
    std::thread([&works] {
        // Thread-local objects are destroyed in reverse order of construction, so the destructor
        // of `user` runs after that of the storage.
        thread_local LateUser user;  // made before the thread's storage
        user.works = &works;
        user.feature = std::make_unique<FeatureId>(FeatureNamed("media-size"));
        EXPECT_EQ(user.feature->GetSyntax(), AVTE_LISTOFATTRIBUTES);
    }).join();
    EXPECT_TRUE(works);
}

TEST(CoreDllPerThreadStorage, ServesStaticObjectsAtTheEndOfTheProcessWhileOtherThreadsRun) {
    EXPECT_EXIT(
        {
            static bool works = false;
            static struct Report {
                // `report` is constructed before `user` and so destroyed after it; by then the
                // destructor of `user` has set the flag.
                ~Report() { std::fputs(works ? "it works" : "it is gone", stderr); }
            } report;
            static LateUser user;
            user.works = &works;
            user.feature = std::make_unique<FeatureId>(FeatureNamed("media-size"));
            user.feature->GetSyntax();
            std::thread([] {
                // Never stops, so identifiers are still being made and copied while exit destroys
                // the static objects.
                for (;;) FeatureId(CKString("media-size")).Clone();
            }).detach();
            std::exit(0);
        },
        testing::ExitedWithCode(0), "it works");
}

}  // namespace drv
