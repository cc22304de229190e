// Whatever becomes of a capability in one place, the others stay as they were, unless they are linked to it.
#include <map>
#include <random>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/capabilitiesmodel.h"
#include "drvmodel/support/longrun.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");

// Keeps a plain list of expectations beside the real capabilities, makes the same change in both
// and compares the two. Start fills both with the same beginning, ChangeOne makes one random
// change, and FindDifference reads every setting back. A change that leaks to another place shows
// at once, since the settings that were not touched are compared too.
class RandomCapabilities : public CapabilitiesModel {
protected:
    using Values = std::vector<ValueId>;

    // Says what should be true, without any tree: one entry for each setting.
    struct Setting {
        FeatureIdWithContext path;
        int collection;  // the one that it stands in, or -1: the job
        int source;      // what it is linked to, or -1
        bool isSupported;
        Values values;
    };

    void Start(unsigned seed) {
        random.seed(seed);
        // All is stated for the job alone, and everything else inherits it.
        Support({}, {kSides, kFinishings, kMediaCollection, kInserts, kCoverFront});
        for (tagFeatureEnum const collection : {kMediaCollection, kInserts, kCoverFront})
            Support(Path(collection), {kSides, kFinishings, kMediaCollection});
        capabilities.AddOptionsCapability(Path(kSides), GetValues(kSides), kReplaceItems);
        capabilities.AddOptionsCapability(Path(kFinishings), GetValues(kFinishings), kReplaceItems);
        capabilities.MarkCapabilitiesPopulated();

        // Each collection is added before what stands in it, since an entry refers to its
        // collection by index. This gives 17 entries: 2 for the job, 3 for kMediaCollection, and 6
        // each for kInserts and kCoverFront.
        AddOptions({}, -1);
        for (tagFeatureEnum const feature : {kMediaCollection, kInserts, kCoverFront}) {
            int const collection = AddSetting(Path(feature), -1, {});
            AddOptions(Path(feature), collection);
            if (feature == kMediaCollection) continue;
            AddOptions(Path(feature, kMediaCollection),
                       AddSetting(Path(feature, kMediaCollection), collection, {}));
        }
        EXPECT_EQ(FindDifference(), "");  // and each place has got its own
    }
    static Values GetValues(tagFeatureEnum feature) {
        if (feature == kSides)
            return {ValueNamed(kSides, "one-sided"), kTwoSided, ValueNamed(kSides, "two-sided-short-edge")};
        return {kStaple, kPunch, kFold, kTrim};
    }
    int AddSetting(FeatureIdWithContext const& path, int collection, Values const& values) {
        settings.push_back({path, collection, -1, true, values});
        return static_cast<int>(settings.size()) - 1;
    }
    void AddOptions(FeatureIdWithContext const& context, int collection) {
        for (tagFeatureEnum const feature : {kSides, kFinishings})
            AddSetting(FeatureIdWithContext(context, feature), collection, GetValues(feature));
    }

    // count must not be 0. FindDifference draws through GetPath too, so an extra check shifts the
    // changes that come after it.
    int Pick(std::size_t count) { return static_cast<int>(random() % count); }
    // The same setting, with any items of the lists on the way.
    FeatureIdWithContext GetPath(Setting const& setting) {
        FeatureIdWithContext path = setting.path;
        path.EnsureParentListOfValuesHaveItemIds();
        path.ChangeLastListOfValuesItemId(ListOfValuesItemId(Pick(3)));
        return path;
    }
    // Goes up through the collections: a setting counts only while all that it stands in are
    // supported, though its own flag is kept for when they return.
    bool IsSupported(Setting const& setting) const {
        return setting.isSupported && (setting.collection < 0 || IsSupported(settings[setting.collection]));
    }
    int GetEnd(int index) const {
        while (settings[index].source >= 0) index = settings[index].source;
        return index;
    }

    void ChangeOne() {
        int const index = Pick(settings.size());
        Setting& setting = settings[index];
        FeatureIdWithContext const path = GetPath(setting);
        int const end = GetEnd(index);
        switch (Pick(path.GetFeatureId().IsParentFeature() ? 2 : 6)) {
            case 0:
                capabilities.RemoveFeatureCapability(path);
                setting.isSupported = false;
                return;
            case 1:
                capabilities.AddSupportedFeature(*path.GetContext(), path.GetFeatureId(), kMergeItems);
                setting.isSupported = true;
                return;
            case 2: {
                ValueId const value = PickValue(path);
                capabilities.RemoveOptionsCapability(path, {value});
                // Removing through a link acts on the end of the chain, and does nothing while
                // that end is unsupported. Adding, in the next case, counts even then.
                if (IsSupported(settings[end])) std::erase(settings[end].values, value);
                break;
            }
            case 3: {
                ValueId const value = PickValue(path);
                capabilities.AddOptionsCapability(path, {value}, kMergeItems);
                Values& values = settings[end].values;
                // A value that was removed and comes back goes to the end: without kStaple and
                // then with it again, the list reads kPunch, kFold, kTrim, kStaple.
                if (std::find(values.begin(), values.end(), value) == values.end()) values.push_back(value);
                break;
            }
            case 4: {
                int const source = Pick(settings.size());
                if (settings[source].path.GetFeatureId() != path.GetFeatureId()) return;
                capabilities.LinkCapabilities(path, GetPath(settings[source]));
                // A link that would close a ring must change nothing, or GetEnd would not come to
                // an end. With 0 linked to 3, linking 3 to 0 walks from 0 to 3, finds the index
                // itself and returns; so does linking a setting to itself.
                for (int next = source; next >= 0; next = settings[next].source)
                    if (next == index) return;
                setting.source = source;
                break;
            }
            case 5:
                // Unlinking keeps the values copied while the link stood, so the two lists part
                // only with later changes.
                capabilities.UnlinkCapabilities(path);
                setting.source = -1;
                return;
        }
        // Every linked setting takes over the values at the end of its chain. The ends have no
        // source and only copy themselves, so the order of the loop doesn't matter.
        for (std::size_t i = 0; i < settings.size(); ++i) settings[i].values = settings[GetEnd(i)].values;
    }
    ValueId PickValue(FeatureIdWithContext const& path) {
        Values const values = GetValues(path.GetFeatureId().GetFeatureEnum());
        return values[Pick(values.size())];
    }

    std::string FindDifference() {
        // The first setting that differs is named by its path. The order of the values counts, and
        // an unsupported setting must return none, whatever its entry still holds.
        for (Setting const& setting : settings) {
            FeatureIdWithContext const path = GetPath(setting);
            Values values;
            capabilities.GetSupportedValueIds(path, values);
            if (capabilities.IsSupported(path) != IsSupported(setting) ||
                values != (IsSupported(setting) ? setting.values : Values()))
                return path.GetDumpDisplayString(false).ToUtf8();
        }
        return {};
    }

    std::mt19937 random;
    std::vector<Setting> settings;
};

}  // namespace

TEST_F(RandomCapabilities, ChangeOnlyWhereTheyAreChanged) {
    Start(1);
    for (int i = 0; i < ChangesToTry(20000); ++i) {
        ChangeOne();
        ASSERT_EQ(FindDifference(), "") << "after change " << i;
    }
}

}  // namespace drv
