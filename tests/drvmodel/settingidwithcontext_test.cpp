// Setting paths. 200 "insert-sheet" is a list of collections, 210 "media-col" a collection, 164 "media-size"
// a plain setting in it.
#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kMedia = FeatureNamed("media-col");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");

using ItemHandle = SharedPtr<ListOfValuesItemId>;

}  // namespace

TEST(SettingPath, AnEmptyPathNamesTheJob) {
    FeatureIdWithContext const empty;
    EXPECT_EQ(empty.GetSettingIdWithContextChecksum(), 0u);
    EXPECT_FALSE(empty.ContainsWildcards());
    EXPECT_EQ(empty.GetSetting().GetFeatureEnum(), kJobFeature);
    EXPECT_TRUE(empty.GetLeafAttributeId().IsEqual(FeatureId(kJobFeature)));
    EXPECT_TRUE(empty.Contains(FeatureId(kJobFeature)));
    EXPECT_TRUE(empty.Contains(AttributeId::kFeature));
    EXPECT_EQ(empty.GetSettingParent(), nullptr);
    EXPECT_EQ(empty.GetCopyWithoutFirstParentSettingId(), nullptr);
    // A job without an item leaves the path empty, whereas a job with an item is stored as two
    // elements, the feature and the item.
    EXPECT_TRUE(Path(kJobFeature).IsFeatJob()) << "pushed alone, the job adds nothing";
    FeatureIdWithContext withItem;
    withItem.PushFeature(kJobFeature, ListOfValuesItemId(0));
    EXPECT_EQ(withItem.GetElements().size(), 2u);
}

TEST(SettingPath, ChecksumsAreThoseThatAreStored) {
    EXPECT_EQ(Path(5).GetSettingIdWithContextChecksum(), 84035u);
    EXPECT_EQ(Path(5, Item{1}).GetSettingIdWithContextChecksum(), 71530592u);
    FeatureIdWithContext path = Path(5);
    // Called only so that the checksum has been worked out before the change. A path that
    // remembers the number must drop it when an item is pushed.
    static_cast<void>(path.GetSettingIdWithContextChecksum());
    path.PushListOfValuesItemId(ListOfValuesItemId(1));
    EXPECT_EQ(path.GetSettingIdWithContextChecksum(), 71530592u) << "a change makes the old number stale";
}

TEST(SettingPath, OrdersByElements) {
    // A path sorts before its own extensions.
    EXPECT_LT(Path(5), Path(5, Item{0}));
    EXPECT_FALSE(Path(5) < Path(5));
    EXPECT_FALSE(Path(kInserts, Item{1}) == Path(kInserts, Item{2}));
    EXPECT_TRUE(Path(kInserts, Item{1}).IsEqualIgnoringListOfValuesItemIds(Path(kInserts)));
    // Ignoring items skips item numbers only; an extra feature still makes the paths differ.
    EXPECT_FALSE(Path(kInserts, kMedia).IsEqualIgnoringListOfValuesItemIds(Path(kInserts)));
}

TEST(SettingPath, StaysApartFromThoseOfFeaturesWithHighNumbers) {
    // Both paths have two elements, but an item number must not compare equal to a feature number,
    // however large.
    EXPECT_FALSE(Path(5, Item{1}) == Path(5, 4096));
    CapabilityIdWithContext one, other;
    one.PushSetting(CapabilityId(tagFeatureEnum{5}, CAPTYPE_DIMENSION_RANGE));
    // 5 + 65536 has the same low 16 bits as 5, so a comparison that cut the feature number short,
    // or mixed it with the capability type, could take the two for equal.
    other.PushSetting(CapabilityId(tagFeatureEnum{5 + 65536}, CAPTYPE_INT_RANGE));
    EXPECT_FALSE(one == other);
}

TEST(SettingPath, AWildcardStandsForAnyRunReadOnceForwards) {
    constexpr int kAny = kAnyFeature;
    struct Case {
        FeatureIdWithContext left, right;
        // The first result lets wildcards count on either side and so must hold in both
        // directions. The second treats a wildcard on the left as an ordinary element.
        bool both, onlyRight;
    };
    // A wildcard may stand for no element at all, so 3 matches 3/any. Its run ends at the first
    // element equal to the one after the wildcard, without a second try: for 4/6/4/5 against
    // any/4/5 it ends at the first 4, then 6 meets 5 and the match fails, although the path ends
    // in 4/5. In the same way 43/46/43 fails against any/43.
    for (auto const& c :
         {Case{Path(3, kAny), Path(3, 4, 5), true, false}, Case{Path(3, 4, 5), Path(3, kAny), true, true},
          Case{Path(3), Path(3, kAny), true, true}, Case{Path(3), Path(3, 4), false, false},
          Case{Path(), Path(kAny), true, true}, Case{Path(3, 4, 5), Path(kAny, 5), true, true},
          Case{Path(4, 6, 4, 5), Path(kAny, 4, 5), false, false},
          Case{Path(43, 46, 43), Path(kAny, 43), false, false}}) {
        auto const text =
            c.left.GetDumpDisplayString(false) + " against " + c.right.GetDumpDisplayString(false);
        EXPECT_EQ(c.left.IsEqualWithWildcards(c.right), c.both) << text.ToUtf8();
        EXPECT_EQ(c.right.IsEqualWithWildcards(c.left), c.both) << text.ToUtf8();
        EXPECT_EQ(c.left.IsEqualWithWildcardsOnlyOnRight(c.right), c.onlyRight) << text.ToUtf8();
        EXPECT_EQ(c.left.IsEqualFeatureWithWildcardsOnlyOnRight(c.right), c.onlyRight) << text.ToUtf8();
    }
}

TEST(SettingPath, ItemsAreInsertedOnlyOnTheWayToTheLeaf) {
    auto path = Path(kInserts, kMedia);
    // False reports that the path was incomplete and has been changed. A list in leaf position, as
    // in the last case, needs no item, since the path then names the whole list.
    EXPECT_FALSE(path.EnsureParentListOfValuesHaveItemIds());
    EXPECT_EQ(path, Path(kInserts, Item{0}, kMedia));
    auto complete = Path(kInserts, Item{3}, kMedia);
    EXPECT_TRUE(complete.EnsureParentListOfValuesHaveItemIds());
    EXPECT_EQ(complete, Path(kInserts, Item{3}, kMedia));
    auto leaf = Path(kInserts);
    EXPECT_TRUE(leaf.EnsureParentListOfValuesHaveItemIds());
    EXPECT_EQ(leaf, Path(kInserts));
}

TEST(SettingPath, StaysTrueToItselfWhenASettingOnTheWayIsUnknown) {
    constexpr int kUnknown = 9999;
    auto const other = Path(kInserts, kMedia, kUnknown, kMedia);
    // Items are put in from front to back, so the list before the unknown feature already has its
    // item 0 when the exception comes. The path keeps this state and is not rolled back.
    auto const partly = Path(kInserts, Item{0}, kMedia, kUnknown, kMedia);
    auto path = other;
    EXPECT_EQ(path, other);
    EXPECT_THROW(path.EnsureParentListOfValuesHaveItemIds(), ExceptionUnknownKeyRequest);
    EXPECT_EQ(path, partly);
    path = Path(kMedia);
    // The copying variant ends in the same partly completed state, with nothing left of the path's
    // former content.
    EXPECT_THROW(path.CopyFromAndEnsureParentListOfValuesHaveItemIdsOfZero(other),
                 ExceptionUnknownKeyRequest);
    EXPECT_EQ(path, partly);
}

TEST(SettingPath, FindsAndReplacesTheLeaf) {
    auto path = Path(kInserts, Item{2}, kMedia, Item{4});
    ItemHandle item;
    // Returns the leaf feature and hands out the item behind it through the argument.
    EXPECT_EQ(path.GetFeatureId(item), FeatureId(kMedia));
    EXPECT_EQ(item->GetItemIndex(), 4u);
    // The parent lacks the leaf together with its item, just as the copy without the first parent
    // lacks insert-sheet together with item 2.
    EXPECT_EQ(*path.GetSettingParent(), Path(kInserts, Item{2}));
    EXPECT_EQ(*path.GetCopyWithoutFirstParentSettingId(), Path(kMedia, Item{4}));
    EXPECT_EQ(*path.GetWithoutLeafListOfValuesItemId(item), Path(kInserts, Item{2}, kMedia));
    // Replaces the leaf and drops its item 4; the item 2 of the list before it stays.
    path.SetFeatureId(kMediaSize);
    EXPECT_EQ(path, Path(kInserts, Item{2}, kMediaSize));
    // The handle still holds item 4 from the earlier calls, so the call has to clear it when the
    // leaf has no item.
    path.GetFeatureId(item);
    EXPECT_FALSE(item) << "the item in front of the leaf belongs to the list";
    // Changes the last item wherever it stands, here the one in front of the leaf.
    EXPECT_TRUE(path.ChangeLastListOfValuesItemId(ListOfValuesItemId(7)));
    EXPECT_EQ(path, Path(kInserts, Item{7}, kMediaSize));
}

TEST(SettingPath, StartsWithAPrefix) {
    auto path = Path(kInserts, Item{2}, kMedia);
    bool complete = false;
    // The result is the position of the first element after the prefix, here 1, the item. It is
    // empty both when nothing follows the prefix and when the prefix does not match, so only the
    // flag tells these two apart.
    EXPECT_EQ(path.StartsWith(Path(kInserts), complete), std::optional<std::size_t>(1));
    EXPECT_TRUE(complete);
    EXPECT_EQ(path.StartsWith(Path(kInserts, Item{2}, kMedia), complete), std::nullopt);
    EXPECT_TRUE(complete) << "a path is its own prefix";
    EXPECT_EQ(path.StartsWith(Path(kInserts, Item{1}), complete), std::nullopt);
    EXPECT_FALSE(complete);
    EXPECT_TRUE(path.StartsWithIgnoringListOfValuesItemIds(Path(kInserts, kMedia)));
    EXPECT_TRUE(path.StartsWithIgnoringListOfValuesItemIds(Path()));
    EXPECT_FALSE(Path().StartsWithIgnoringListOfValuesItemIds(path));
}

TEST(SettingPath, SplitsAtListsOfCollections) {
    FeatureIdWithContext head, tail;
    ItemHandle item;
    auto const path = Path(kInserts, Item{2}, kMedia, kMediaSize);
    EXPECT_EQ(path.GetNumberOfListOfValuesOfListOfAttributes(), 1u);
    // Index 0 picks the first list of collections. The list ends the head, its item is handed out
    // separately, and the tail starts behind the item.
    path.SplitAtListOfValuesOfListOfAttributes(0, head, tail, item);
    EXPECT_EQ(head, Path(kInserts));
    EXPECT_EQ(item->GetItemIndex(), 2u);
    EXPECT_EQ(tail, Path(kMedia, kMediaSize));
    // There is only one such list, so index 1 is past the end and both parts come back empty
    // instead of keeping the earlier split.
    path.SplitAtListOfValuesOfListOfAttributes(1, head, tail, item);
    EXPECT_TRUE(head.IsFeatJob() && tail.IsFeatJob());
}

TEST(SettingPath, TheIteratorEndsWithAnException) {
    auto const path = Path(kMedia);
    auto iterator = path.GetIterator();
    EXPECT_TRUE(iterator.GetNext().IsEqual(FeatureId(kMedia)));
    // To be asked before GetNext, which throws at the end and returns no empty id.
    EXPECT_FALSE(iterator.MoreAttributeIds());
    EXPECT_THROW(iterator.GetNext(), ExceptionIteratorOutOfBounds);
}

TEST(FeaturePath, IsWrittenWithNumbersAndIdentifiers) {
    EXPECT_EQ(FeatureIdWithContext({kCoverFront, FeatureId("media-col"), kMediaSize}),
              Path(kCoverFront, kMedia, kMediaSize));
}

TEST(FeaturePath, CopiesWithOtherItems) {
    auto const path = Path(kInserts, Item{2}, kMedia);
    FeatureIdWithContext copy = path;
    // Each of these calls reads the original path and overwrites the copy completely, so the
    // results do not build on one another.
    path.GetCopyWithZeroedListOfValueItemIds(copy);
    EXPECT_EQ(copy, Path(kInserts, Item{0}, kMedia));
    path.GetCopyWithWildcardedListOfValueItemIds(copy);
    // The wildcard takes the place of the item as a feature element of its own.
    EXPECT_EQ(copy, Path(kInserts, kAnyFeature, kMedia));
    path.GetCopyWithoutListOfValueItemIds(copy);
    EXPECT_EQ(copy, Path(kInserts, kMedia));
    std::vector<FeatureIdWithContext> components;
    path.GetComponents(components);
    // An item stays with the feature in front of it, so four elements would not give four
    // components: here three give two.
    EXPECT_EQ(components, (std::vector{Path(kInserts, Item{2}), Path(kMedia)}));
}

TEST(FeaturePath, ContextFeaturesGiveWayToTheirParents) {
    FeatureId const context("media-col-context");
    auto const path = Path(context.GetFeatureEnum(), kMediaSize);
    EXPECT_TRUE(path.ContainsVraxContextSettings());
    // The context feature is replaced by the collection it belongs to, and the rest of the path is
    // kept.
    EXPECT_EQ(*path.GetFeatureWithoutVraxContextSettings(), Path(kMedia, kMediaSize));
}

TEST(CapabilityPath, HoldsForEveryItem) {
    // The constructor turns item 2 into item 0, so that one capability path serves whatever item a
    // setting has. The factory function below is the way to keep the number.
    CapabilityIdWithContext const sizes(Path(kInserts, Item{2}, kMediaSize), CAPTYPE_SUPPORTED_VALUES);
    EXPECT_EQ(sizes.GetCapabilityId(), CapabilityId(kMediaSize, CAPTYPE_SUPPORTED_VALUES));
    EXPECT_EQ(*sizes.GetSettingParent(), Path(kInserts, Item{0}));
    auto const kept = CapabilityIdWithContext::CreateCapabilityIdWithContextWithNonZeroItemIds(
        Path(kInserts, Item{2}), CapabilityId(kMediaSize, CAPTYPE_SUPPORTED_VALUES));
    EXPECT_EQ(*kept->GetSettingParent(), Path(kInserts, Item{2}));
}

TEST(CapabilityPath, LeadsToItsSettingThroughTheMediaCollection) {
    CapabilityId const capability(kMediaSize, CAPTYPE_SUPPORTED_VALUES);
    // A media setting given at job level is led into media-col, and one already there does not get
    // the collection twice. The cover-front case shows that other features get no collection in
    // front.
    EXPECT_EQ(*CapabilityIdWithContext(Path(), capability).GetFeatureIdWithContext(),
              Path(kMedia, kMediaSize));
    EXPECT_EQ(*CapabilityIdWithContext(Path(kMedia), capability).GetFeatureIdWithContext(),
              Path(kMedia, kMediaSize));
    FeatureIdWithContext job;
    // This path holds two elements and is not empty, yet it must lead to the same setting as the
    // empty one.
    job.PushFeature(kJobFeature, ListOfValuesItemId(0));
    EXPECT_EQ(*CapabilityIdWithContext(job, capability).GetFeatureIdWithContext(), Path(kMedia, kMediaSize));
    EXPECT_EQ(*CapabilityIdWithContext(Path(), CapabilityId(kCoverFront, CAPTYPE_SUPPORTED_FEATURES))
                   .GetFeatureIdWithContext(),
              Path(kCoverFront));
}

TEST(PathText, NamesFeaturesAndItems) {
    struct Case {
        char const* text;
        std::optional<FeatureIdWithContext> path;
    };
    // The largest item number is 1048575, which is 2^20 - 1, and one more is refused. The
    // twenty-digit number does not fit into 64 bits, so the conversion has to notice overflow and
    // not wrap round to a valid item. A leading job name adds no element.
    for (auto const& c :
         {Case{"media-col/3/media-size", Path(kMedia, Item{3}, kMediaSize)},
          Case{"kdrv-job/media-col", Path(kMedia)}, Case{"media-col/1048575", Path(kMedia, Item{1048575})},
          Case{"media-col/1048576", std::nullopt}, Case{"media-col/99999999999999999999", std::nullopt},
          Case{"media-col/x3", std::nullopt}, Case{"media-col/", std::nullopt}}) {
        // Starts out filled, so that the check below also shows that a refused text leaves the
        // path empty.
        FeatureIdWithContext path = Path(kInserts);
        EXPECT_EQ(AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(c.text, path),
                  c.path.has_value())
            << c.text;
        EXPECT_EQ(path, c.path.value_or(FeatureIdWithContext())) << c.text;
    }
}

TEST(PathText, HelperNamesEndInHelperOrAlias) {
    // The ending after the last dot decides, in lower case only, and there must be a name in front
    // of it.
    EXPECT_TRUE(AttributeStringConverter::IsHelperAttribute("sides.helper"));
    EXPECT_TRUE(AttributeStringConverter::IsHelperAttribute("a.b.alias"));
    EXPECT_FALSE(AttributeStringConverter::IsHelperAttribute(".helper"));
    EXPECT_FALSE(AttributeStringConverter::IsHelperAttribute("sides.Helper"));
}

}  // namespace drv
