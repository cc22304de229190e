/*
 * Exercises how driver notifications compare, order and collect, using GoogleTest cases. The
 * smallest piece is the change id, whose wildcard matching is tabulated first; a feature change
 * notification then combines such an id with a setting path, and bundles gather notifications into
 * sorted collections without duplicates. The later tests depend on the ordering that the middle
 * one checks pair by pair, since uniqueness, lookup and iteration in a bundle rest on it.
 * Iterators are copied before they advance, so that the copy still stands at the element to be
 * discarded.
 */
#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kMedia = FeatureNamed("media-col");

FeatureChangeNotification Change(SharedPtr<SettingIdWithContext> const& path,
                                 FeatureChangeEnum change = FEAT_CHANGE_VALUE_CHANGED) {
    return {SETTINGS_CURRENT, path, change};
}

}  // namespace

// Each row is checked in both modes. FEAT_CHANGE_ANY against a value change matches symmetrically,
// but fails in the right-only mode because there the wildcard stands on the left. The "any but"
// wildcard excludes the parent change from either side, while FEAT_CHANGE_ANY accepts it.
TEST(FeatureChangeId, WildcardsStandForOtherChanges) {
    constexpr auto kAnyBut = FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED;
    constexpr auto kParent = FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED;
    struct Case {
        FeatureChangeEnum left, right;
        bool matches, matchesOnlyOnRight;
    };
    for (auto const& c :
         {Case{FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_VALUE_CHANGED, true, true},
          Case{FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_STATE_CHANGED, false, false},
          Case{FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_ANY, true, true},
          Case{FEAT_CHANGE_ANY, FEAT_CHANGE_VALUE_CHANGED, true, false},
          Case{FEAT_CHANGE_VALUE_CHANGED, kAnyBut, true, true},
          Case{kAnyBut, FEAT_CHANGE_VALUE_CHANGED, true, false}, Case{kParent, kAnyBut, false, false},
          Case{kAnyBut, kParent, false, false}, Case{kParent, FEAT_CHANGE_ANY, true, true}}) {
        FeatureChangeId const left = c.left;
        EXPECT_EQ(left.IsEqualWithWildcards(c.right), c.matches) << c.left << " and " << c.right;
        EXPECT_EQ(left.IsEqualWithWildcardsOnlyOnRight(c.right), c.matchesOnlyOnRight)
            << c.left << " and " << c.right;
    }
}

// A changed value of a capability is reported as a more specific change of the setting that owns
// it. The translation depends on both inputs: supported values keep the plain value change, and a
// state change passes through untouched even for required features.
TEST(FeatureChangeNotification, SpeaksOfTheSettingWhoseCapabilityChanged) {
    struct Case {
        CapabilityTypeEnum capability;
        FeatureChangeEnum change, told;
    };
    for (auto const& c :
         {Case{CAPTYPE_SUPPORTED_FEATURES, FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED},
          Case{CAPTYPE_REQUIRED_FEATURES, FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_REQUIRED_FEATURES_CHANGED},
          Case{CAPTYPE_USER_DEFINABLE, FEAT_CHANGE_VALUE_CHANGED,
               FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED},
          Case{CAPTYPE_SUPPORTED_VALUES, FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_VALUE_CHANGED},
          Case{CAPTYPE_REQUIRED_FEATURES, FEAT_CHANGE_STATE_CHANGED, FEAT_CHANGE_STATE_CHANGED}}) {
        auto const notification =
            Change(MakeShared<CapabilityIdWithContext>(Path(kMedia), c.capability), c.change);
        EXPECT_EQ(notification.GetFeatureChangeId(), c.told) << c.capability;
        // The capability part is dropped from the reported id, leaving the plain feature path.
        EXPECT_EQ(notification.GetSettingIdWithContext(), Path(kMedia));
        EXPECT_EQ(notification.GetSettingIdWithContext().GetKind(), AttributeId::kFeature);
    }
}

// Bundles keep notifications in ordered sets, which needs an order without contradictions.
TEST(Notifications, OfAllKindsHaveOneOrder) {
    std::vector<SharedPtr<INotification>> all;
    for (EventEnum event : {EVENT_DRIVER_UI_ADD, EVENT_DRIVER_UI_REMOVE}) {
        all.emplace_back(new EventNotification(event));
        for (tagFeatureEnum const feature : {kJobFeature, kCopies, kMedia})
            all.emplace_back(new EventWithFeatureNotification(event, Path(feature)));
    }
    // Borrowed pointers into the objects owned by the shared pointers above, kept so that bundles
    // can be built from them.
    std::vector<Notification const*> changes;
    for (tagFeatureEnum const feature : {kCopies, FeatureNamed("sheet-collate"), kMedia})
        for (auto change : {FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_STATE_CHANGED}) {
            auto* const notification =
                new FeatureChangeNotification(SETTINGS_CURRENT, SharedPath(feature), change);
            all.emplace_back(notification);
            changes.push_back(notification);
        }
    // Each bit of the counter selects one of the first four changes, giving every subset once, the
    // empty bundle included. For example, 5 sets bits 0 and 2 and picks the value changes of
    // copies and sheet-collate.
    for (unsigned members = 0; members < 16; ++members) {
        auto* const bundle = new NotificationBundle;
        for (unsigned i = 0; i < 4; ++i)
            if (members & (1 << i)) bundle->AddNotification(*changes[i]);
        all.emplace_back(bundle);
    }

    for (std::size_t a = 0; a < all.size(); ++a)
        for (std::size_t b = 0; b < all.size(); ++b) {
            // The sum is 1 when exactly one direction holds. A 0 for two different entries would
            // make them equivalent, and a set would drop one; a 2 would be a contradiction.
            EXPECT_EQ((all[a] < all[b]) + (all[b] < all[a]), a == b ? 0 : 1) << a << " and " << b;
            // Rules out cycles of three, which pairwise checks can't reveal.
            for (auto const& c : all) EXPECT_FALSE(all[a] < all[b] && all[b] < c && c < all[a]);
        }
}

TEST(NotificationBundle, HoldsEachNotificationOnce) {
    NotificationBundle bundle;
    bundle.AddNotification(Change(SharedPath(kCopies)));
    bundle.AddNotification(Change(SharedPath(kCopies)));
    EXPECT_EQ(bundle.GetNumberOfNotifications(), 1u);

    auto registeredWithWildcard = Change(SharedPath(kCopies));
    // Matching against a wildcard registration leaves the notification distinct from the otherwise
    // identical one already in the bundle.
    registeredWithWildcard.ProcessMatchingRegisteredObserverSubject(
        FeatureChangeObserverSubject(SETTINGS_ANY, SharedPath(kAnyFeature), FEAT_CHANGE_ANY));
    bundle.AddNotification(registeredWithWildcard);
    EXPECT_EQ(bundle.GetNumberOfNotifications(), 2u) << "one change seen through two registrations";

    NotificationBundle events;
    for (int i = 0; i < 2; ++i) events.AddNotification(EventNotification(EVENT_DRIVER_UI_ADD));
    EXPECT_EQ(events.GetNumberOfNotifications(), 1u);
}

TEST(NotificationBundle, DiscardsWhatACopyOfTheIteratorStandsAt) {
    NotificationBundle bundle;
    for (tagFeatureEnum const feature : {kCopies, kMedia, FeatureNamed("media-size")})
        bundle.AddNotification(Change(SharedPath(feature)));
    auto next = bundle.GetIterator();
    next.GetNext();
    auto current = next;
    // Cloned before the discard, so the comparison at the end doesn't rely on an element that has
    // left the bundle.
    auto const discarded = next.GetNext().CloneNotification();
    current.Discard();
    // A discard ends the iterator it was called on, although a third notification remains; the
    // separate iterator still reaches it.
    EXPECT_FALSE(current.MoreNotifications());
    EXPECT_THROW(current.Discard(), ExceptionIteratorOutOfBounds);

    next.GetNext();
    EXPECT_THROW(next.GetNext(), ExceptionIteratorOutOfBounds);
    EXPECT_EQ(bundle.GetNumberOfNotifications(), 2u);
    for (auto left = bundle.GetIterator(); left.MoreNotifications();)
        EXPECT_FALSE(left.GetNext() == *discarded);
}

TEST(NotificationBundle, KeepsItsOrderHoweverLarge) {
    NotificationBundle bundle;
    bundle.AddNotification(EventNotification(EVENT_DRIVER_UI_ADD));
    // Since 7 and 1000 share no factor, each run of 1000 steps visits every id from 2000 to 2999
    // once, out of order: 142 gives 2994 and 143 gives 2001. Three runs add each id three times,
    // so 1000 remain beside the event.
    for (int i = 0; i < 3000; ++i) bundle.AddNotification(Change(SharedPath(2000 + i * 7 % 1000)));
    EXPECT_EQ(bundle.GetNumberOfNotifications(), 1001u);

    std::vector<Notification const*> odd;
    bool isOdd = false;
    for (auto next = bundle.GetIterator(); next.MoreNotifications(); isOdd = !isOdd) {
        // The copy must be taken before advancing, because discarding through it leaves the other
        // iterator usable for the next round.
        auto current = next;
        Notification const& notification = next.GetNext();
        if (isOdd)
            odd.push_back(&notification);
        else
            current.Discard();
    }
    EXPECT_EQ(bundle.GetNumberOfNotifications(), odd.size());
    // Positions 0 to 1000 hold 501 even ones, which are discarded, and 500 odd ones.
    EXPECT_EQ(odd.size(), 500u);
    for (std::size_t i = 0; i < odd.size(); ++i) {
        // Comparing addresses shows that the lookup lands on the stored element itself, which also
        // stayed in place through the discards.
        EXPECT_EQ(&bundle.GetIterator(*odd[i]).GetNext(), odd[i]);
        EXPECT_TRUE(i == 0 || *odd[i - 1] < *odd[i]);
    }
}

}  // namespace drv
