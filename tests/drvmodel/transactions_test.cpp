// Undo on a tree of nodes that stands under the root transactor, as the current settings do.
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "base/exception.h"
#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"
#include "datamodel/transactions/transactionmanager.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/policies.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kShift = FeatureNamed("x-image-shift");
constexpr tagFeatureEnum kTrayLevel = FeatureNamed("tray-level");  // a status: never recorded
constexpr tagFeatureEnum kChangeCounter = FeatureNamed("capabilities-change-counter");  // another one

// Each pair becomes an integer member, so {{kCopies, 1}} reads as {copies=1}.
ListOfAttributes Collection(std::initializer_list<std::pair<tagFeatureEnum, int>> members = {}) {
    ListOfAttributes collection;
    for (auto const& [feature, number] : members)
        collection.AddAttribute(Attribute(FeatureId(feature), IntegerValue(number)));
    return collection;
}

// The settings of a tree one by one, under the paths that observers see.
void Flatten(AttributeValue const& value, FeatureIdWithContext const& path,
             std::map<std::string, std::string>& settings) {
    // A list is entered just with whether it is specified, not with its content. A changed member
    // thus shows under its own path and not also under those of the lists around it.
    settings[ToText(path)] = value.IsList() ? std::to_string(value.IsSpecified()) : ToText(value);
    if (!value.IsList()) return;
    ListValue const& list = value.GetListValue();
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        AttributeId const& id = *list.GetAttribute(i)->GetAttributeIdPtr();
        FeatureIdWithContext member = path;
        if (id.GetAttributeIdType() == AttributeId::kFeature)
            member.PushFeature(static_cast<FeatureId const&>(id));
        else
            member.PushListOfValuesItemId(ListOfValuesItemId(static_cast<std::uint32_t>(i)));
        // Items go by their place in the list, whatever number their own id holds.
        Flatten(*list.GetAttribute(i)->GetAttributeValuePtr(), member, settings);
    }
}

class Transactions : public SettingsTree {
protected:
    Transactions() {
        // Most expected texts start from these values. They are assigned before recording begins,
        // so undo can't go back beyond them.
        Root().Assign(Collection({{kCopies, 1}, {kShift, 5}, {kTrayLevel, 80}}));
        events.RegisterObserver(undoButton, EventObserverSubject(EVENT_SETTINGS_UNDO_STATE_CHANGED),
                                OBSERVER_PRIORITY_EVENT_DEFAULT);
        changes.RegisterObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                                 OBSERVER_PRIORITY_CONSTRAINTS);
    }

    ListOfAttributes& Root() { return tree.GetListOfAttributes(); }
    // Looks the list up anew at each call, since undo may put other nodes in the tree. The list
    // has to exist, by AddInserts or by a write.
    ListOfValues& Inserts() {
        return static_cast<ListOfValues&>(*Root().GetAttribute(FeatureId(kInserts))->GetAttributeValuePtr());
    }
    ListOfValues& AddInserts(std::initializer_list<int> pages) {
        FeatureId id(kInserts);
        auto& inserts = static_cast<ListOfValues&>(Root().AddListAttribute(id, AVTE_LISTOFVALUES));
        for (int page : pages) inserts.AddAttributeValue(Collection({{kAfterPage, page}}));
        return inserts;
    }
    // Without telling anybody: what observers hear comes from undo.
    static void Set(ListValue& collection, tagFeatureEnum feature, int number) {
        // The member has to be there and hold an integer, as neither is checked.
        static_cast<IntegerValue&>(*collection.GetAttribute(FeatureId(feature))->GetAttributeValuePtr())
            .SetValue(number);
    }
    void SetPage(std::size_t insert, int page) {
        Set(Inserts().GetAttributeValueByIndex(insert)->GetListValue(), kAfterPage, page);
    }
    // One complete transaction of the user: false for the constructor means that it is no group,
    // and keep decides whether the change stays or is taken back at once.
    void SetIn(bool keep, tagFeatureEnum feature, int number) {
        TransactionRef transaction(manager, false);
        Set(Root(), feature, number);
        transaction.Close(keep);
    }

    TransactionManager manager{tree, events, 1};
    TestObserver undoButton;
};

}  // namespace

TEST_F(Transactions, RecordNothingBeforeTheyAreAskedTo) {
    // Without recording there is nothing to go back to, so even a transaction that is closed with
    // false leaves its change in place.
    SetIn(false, kCopies, 2);
    EXPECT_FALSE(manager.CanUndo());
    manager.RecordTransactions();
    Set(Root(), kCopies, 3);  // no transaction has been opened
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=3 tray-level=80 x-image-shift=5}");
    EXPECT_TRUE(undoButton.told.empty());
}

TEST_F(Transactions, UndoPassesOverWhatTheDeviceReports) {
    manager.RecordTransactions();
    // SetIn opens a transaction of the user inside the one of the device. The outer one decides,
    // so the change counts as the device's and can't be undone.
    auto const report = [&](int number) {
        TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
        SetIn(true, kShift, number);
    };
    report(6);
    EXPECT_FALSE(manager.CanUndo());
    SetIn(true, kCopies, 2);
    report(7);
    EXPECT_TRUE(manager.CanUndo());
    // Takes copies from 2 back to 1, although the device reported 7 after that change, and the 7
    // stays.
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=7}");

    {
        TransactionRef transaction(manager, false);
        Set(Root(), kCopies, 3);
        report(8);
        transaction.Close(false);
    }
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=8}") << "also inside the user's transaction";

    TransactionRef dialog(manager, false);
    Set(Root(), kCopies, 3);
    {
        TransactionRef const news(manager, TransactionKind::kOfTheDevice);
        Set(Root(), kShift, 9);
        // The dialog ends while the device's transaction, opened after it, is still open. Its
        // copies go, and the shift of 9 stays.
        dialog.Close(false);  // as the dialog hears of the news
    }
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=9}");
    // Shows that the crossed ends have left no transaction open, as nothing could be undone then.
    SetIn(true, kCopies, 4);
    EXPECT_TRUE(manager.CanUndo());
}

TEST_F(Transactions, WhatPutsReportsOfTheDeviceInOrderIsNotOfTheUsersLastChange) {
    manager.RecordTransactions();
    SetIn(true, kCopies, 2);
    {
        TransactionRef const report(manager, TransactionKind::kOfTheDevice);
        // Opened and closed without a change of its own. The shift that follows still belongs to
        // the device's report around it, so undo takes back copies and leaves 7.
        TransactionRef(manager, TransactionKind::kOfTheLastChange).Close(true);  // nothing was wrong
        Set(Root(), kShift, 7);
    }
    EXPECT_TRUE(manager.CanUndo());
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=7}");
}

TEST_F(Transactions, UndoDoesNotBringBackAllWhenTheDeviceHasReportedMeanwhile) {
    constexpr tagFeatureEnum kMargin = FeatureNamed("kdrv-dev-custom-size-margin-top");  // the device's own
    tree.SetIntegerValue(Path(kMargin), 1);
    manager.RecordTransactions();
    // In both rounds the user's transaction takes the margin from 1 to 3. In the first nobody else
    // speaks of it, so undo restores 1 and observers see an undo. In the second the device reports
    // the same 3, which makes it the device's value: it stays, and as not everything came back,
    // the origin is no longer an undo.
    for (bool const isConfirmed : {false, true}) {
        {
            TransactionRef const transaction(manager, false);
            Set(Root(), kCopies, 2);
            tree.SetIntegerValue(Path(kMargin), 3);
        }
        if (isConfirmed) {
            TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
            tree.SetIntegerValue(Path(kMargin), 3);
        }
        // Delivers the changes made so far, so that the origin seen next comes from the undo.
        changes.NotifyObservers();
        manager.UndoLastTransaction();
        EXPECT_EQ(observer.origin, isConfirmed ? ChangeOrigin::kUser : ChangeOrigin::kUndo);
        EXPECT_EQ(Text(), isConfirmed
                              ? "{copies=1 kdrv-dev-custom-size-margin-top=3 tray-level=80 x-image-shift=5}"
                              : "{copies=1 kdrv-dev-custom-size-margin-top=1 tray-level=80 x-image-shift=5}");
    }
    SetIn(true, kCopies, 2);
    {
        TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
        Set(Root(), kShift, 6);
    }
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 kdrv-dev-custom-size-margin-top=3 tray-level=80 x-image-shift=6}");
    EXPECT_EQ(observer.origin, ChangeOrigin::kUser) << "there was other news";
}

TEST_F(Transactions, DialogsMayOpenAndCloseWhileTheDeviceReports) {
    manager.RecordTransactions();
    // Optional, so that the dialog can be opened inside a block of the device's news and live on
    // after it.
    std::optional<TransactionRef> dialog;
    {
        TransactionRef const news(manager, TransactionKind::kOfTheDevice);
        Set(Root(), kShift, 6);
        TransactionRef const more(manager, TransactionKind::kOfTheDevice);
        dialog.emplace(manager, false);
    }
    // The news that was open when the dialog began has ended, so this change is the user's and
    // goes with the dialog.
    Set(Root(), kCopies, 2);
    EXPECT_FALSE(manager.CanUndo()) << "the dialog is still open";
    {
        TransactionRef const news(manager, TransactionKind::kOfTheDevice);
        Set(Root(), kShift, 7);
        TransactionRef const more(manager, TransactionKind::kOfTheDevice);
        TransactionRef const change(manager, false);  // observers hear before it ends
        // Ends the dialog below three younger transactions, two of the device and an empty one of
        // the user. The copies of 2 go, while the shift of 7 stays.
        dialog->Close(false);
    }
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=7}");
    SetIn(true, kCopies, 3);
    EXPECT_TRUE(manager.CanUndo());
}

// Dialogs, groups and the device's news may be open at the same time and end in any order. What the user
// cancels goes, what the device has told stays, and undo goes on working.
TEST_F(Transactions, MayEndInAnyOrder) {
    constexpr TransactionKind kKinds[] = {TransactionKind::kOfTheUser, TransactionKind::kGroup,
                                          TransactionKind::kOfTheDevice};
    manager.RecordTransactions();
    // Counts on through all runs, since undo leaves what the device has told. The expected shift
    // is thus the last number given out.
    int news = 5;
    // Answers the copies that the user has chosen last.
    auto const run = [&](std::vector<int> const& kinds, std::vector<std::size_t> const& ends,
                         std::size_t cancelled) {
        int copies = 1, openNews = 0;
        // While news is open a change would count as the device's, so the user changes nothing
        // then.
        auto const change = [&] {
            if (openNews == 0) Set(Root(), kCopies, ++copies);
        };
        // The closing functions keep references to the transactions. A list leaves its elements
        // where they are as it grows, which a vector would not.
        std::list<TransactionRef> open;
        std::vector<std::function<void()>> close;
        for (int const kind : kinds) {
            TransactionRef& transaction = open.emplace_back(manager, kKinds[kind]);
            if (kKinds[kind] == TransactionKind::kOfTheDevice) {
                ++openNews;
                Set(Root(), kShift, ++news);
                // The count goes down after the close, so that it covers the device's transaction
                // to its very end.
                close.emplace_back([&transaction, &openNews] { transaction.Close(true), --openNews; });
            } else {
                // Cancels the first ones that aren't the device's, as many as asked: 0 keeps them
                // all, 1 cancels the first, and the full count cancels each of them.
                bool const isKept = cancelled == 0;
                if (!isKept) --cancelled;
                change();
                close.emplace_back([&transaction, isKept] { transaction.Close(isKept); });
            }
        }
        for (std::size_t const next : ends) {
            change();
            close[next]();
        }
        return copies;
    };
    auto const expectCopies = [&](int copies) {
        EXPECT_EQ(Text(), "{copies=" + std::to_string(copies) +
                              " tray-level=80 x-image-shift=" + std::to_string(news) + "}");
    };
    for (std::size_t const count : {2u, 3u})
        for (int code = 0; code < (count == 2 ? 9 : 27); ++code) {
            // The digits of the code to base 3 are the kinds. Code 5 gives 5 % 3 = 2 and 5 / 3 % 3
            // = 1, so news of the device and then a group. With two transactions the third digit
            // is 0 and is cut off. Together with the orders and the three numbers to cancel this
            // makes 9 * 2 * 3 + 27 * 6 * 3 = 540 runs.
            std::vector<int> kinds{code % 3, code / 3 % 3, code / 9};
            kinds.resize(count);
            std::vector<std::size_t> ends(count);
            // next_permutation reaches all orders only when it starts from the sorted one.
            std::iota(ends.begin(), ends.end(), 0u);
            do
                for (std::size_t const cancelled : {std::size_t{0}, std::size_t{1}, count}) {
                    SCOPED_TRACE(testing::PrintToString(kinds) + " end as " + testing::PrintToString(ends) +
                                 ", cancelled: " + std::to_string(cancelled));
                    int const copies = run(kinds, ends, cancelled);
                    // One cancelled transaction is enough to take back the copies of all that
                    // overlap with it. For a user's transaction followed by news, ended in the
                    // same order and kept, copies becomes 2 as the first opens and doesn't change
                    // while the news is open, so 2 is expected here and 1 after the undo.
                    expectCopies(cancelled ? 1 : copies);
                    EXPECT_EQ(manager.CanUndo(), !cancelled && copies > 1);
                    manager.UndoLastTransaction();
                    expectCopies(1);
                    // A fresh transaction has to work as if nothing had been crossed before. It
                    // also leaves copies at 1, from which the next run starts.
                    SetIn(false, kCopies, 2);
                    expectCopies(1);
                    // After a failure the tree may hold leftovers that would make the later runs
                    // fail as well.
                    if (HasFailure()) return;
                }
            while (std::next_permutation(ends.begin(), ends.end()));
        }
}

TEST_F(Transactions, MayEndWhileObserversHearOfAnUndo) {
    manager.RecordTransactions();
    for (TransactionKind const kind : {TransactionKind::kOfTheUser, TransactionKind::kGroup}) {
        TransactionRef dialog(manager, kind), group(manager, TransactionKind::kGroup);
        // Ends both from inside the notification that an undo sends, when the manager is still in
        // the middle of its work.
        observer.answer = [&] { dialog.Close(true), group.Close(true); };
        // Cancelling this change sends the notification on which dialog and group end. The two
        // changes after it then stand alone, and just the later one can be undone: from 4 to 3,
        // and the second request does nothing.
        SetIn(false, kCopies, 2);
        SetIn(true, kCopies, 3);
        SetIn(true, kCopies, 4);
        EXPECT_TRUE(manager.CanUndo());
        manager.UndoLastTransaction();
        manager.UndoLastTransaction();
        EXPECT_EQ(Text(), "{copies=3 tray-level=80 x-image-shift=5}")
            << "more than one could be undone in a group";
    }
    // The answer from the loop refers to a dialog and a group that no longer exist, so it has to
    // be replaced before observers hear anything again.
    observer.answer = [] {};
    SetIn(true, kShift, 6);
    TransactionRef dialog(manager, TransactionKind::kGroup);
    SetIn(true, kCopies, 4);
    observer.answer = [&] { dialog.Close(true); };
    // Undoes copies inside the group, and the group ends as observers hear of it. Being empty now,
    // it must not displace the step before it, the shift of 6, which the next undo takes back.
    manager.UndoLastTransaction();
    EXPECT_TRUE(manager.CanUndo()) << "what came before the dialog";
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=3 tray-level=80 x-image-shift=5}");
}

TEST_F(Transactions, UndoLeavesCollectionsThatTheDeviceHasPutAside) {
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);
        tree.SetIntegerValue(Path(kMediaCollection, kShift), 2);
    }
    {
        TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
        tree.SetIsSpecified(Path(kMediaCollection), false);
    }
    // The shift that the user added to media-col goes. That the collection isn't specified is the
    // device's doing and stays, which the parentheses show.
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 media-col=({media-weight-metric=80}) tray-level=80 x-image-shift=5}");
}

// The user and the device change the same collections in turn. What the user takes back leaves the tree that
// another one has which only the device has changed.
TEST_F(Transactions, UndoLeavesWhatTheDeviceHasChanged) {
    // User and device write to different members of the same collections, so no value is contested
    // and the expected tree is well defined.
    constexpr tagFeatureEnum kOfUser[] = {kCopies, kMediaWeight};
    constexpr tagFeatureEnum kOfDevice[] = {kShift, FeatureNamed("y-image-shift")};
    // A fixed seed, so that a failure comes back at the same round.
    std::mt19937 random(7);
    auto const pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    // Gets the device's changes alone and serves as the expected result. Both trees begin with the
    // same content, and the rounds below rely on their being equal at the start.
    Settings onlyDevices = MakeTree();
    for (Settings* const settings : {&tree, &onlyDevices}) {
        settings->GetListOfAttributes().Assign(Collection());
        settings->SetIntegerValue(Path(kMediaCollection, kShift), 1);
    }
    // Items are known by their pages, of which each stands once.
    auto const find = [](Settings& settings, int page) -> std::optional<FeatureIdWithContext> {
        std::int32_t found = 0;
        for (std::uint32_t i = 0; i < settings.GetNumberOfListItems(Path(kInserts)); ++i)
            if (settings.GetIntegerValue(Path(kInserts, Item{i}, kAfterPage), found) == kReadSpecified &&
                found == page)
                return Path(kInserts, Item{i});
        return {};
    };
    auto const change = [&](std::initializer_list<Settings*> trees, auto const& members) {
        // Drawn once before the loop over the trees, so that both get the very same change.
        int const page = pick(10), value = pick(100), kind = pick(4);
        tagFeatureEnum const member = members[pick(2)];
        // Both trees are searched, even when just one is changed. Otherwise the device could add a
        // page that the user has already added, and pages would no longer identify items.
        bool const isNew = !find(tree, page) && !find(onlyDevices, page);
        bool const isThere =
            std::ranges::all_of(trees, [&](Settings* each) { return find(*each, page).has_value(); });
        for (Settings* const settings : trees) {
            ListValue& root = settings->GetListOfAttributes();
            ListValue& media =
                root.GetAttribute(FeatureId(kMediaCollection))->GetAttributeValuePtr()->GetListValue();
            // The index just past the last item, at which a write appends a new one. It is read
            // per tree, since the user may have added items to one of them.
            auto const size = static_cast<std::uint32_t>(settings->GetNumberOfListItems(Path(kInserts)));
            if (kind == 0)
                media.DeleteAttribute(media.GetAttribute(FeatureId(member)));
            else if (kind == 1)
                settings->SetIntegerValue(Path(kMediaCollection, member), value);
            else if (isNew)
                settings->SetIntegerValue(Path(kInserts, Item{size}, kAfterPage), page);
            else if (isThere && kind == 2)
                settings->DeleteListItem(*find(*settings, page));
            else if (isThere)
                settings->SetIntegerValue(FeatureIdWithContext(*find(*settings, page), member), value);
        }
    };
    auto const report = [&] {
        TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
        for (int left = pick(3); left > 0; --left) change({&tree, &onlyDevices}, kOfDevice);
    };

    manager.RecordTransactions();
    for (int i = 0; i < ChangesToTry(3000); ++i) {
        bool const isKept = pick(2) == 0;
        {
            TransactionRef transaction(manager, pick(3) == 0);
            for (int left = pick(5); left > 0; --left) {
                TransactionRef const inner(manager, false);
                // The user's change goes to one tree and the device's reports to both, also
                // between the user's changes and before the outer transaction ends.
                change({&tree}, kOfUser);
                if (pick(3) == 0) report();
            }
            transaction.Close(isKept);
        }
        if (isKept) {
            // The device may report once more between the end of the transaction and its undo, and
            // that has to survive as well.
            report();
            manager.UndoLastTransaction();
        }
        // Cancelled or undone, the user's part is gone in either case, and what remains has to
        // equal the tree that never saw it.
        ASSERT_EQ(Text(), ToText(onlyDevices.GetListOfAttributes())) << i;
    }
}

TEST_F(Transactions, UndoReportsEachSettingOnce) {
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);  // keeps what its owner forgets to close
        Set(Root(), kCopies, 2);
        Set(Root(), kCopies, 3);
        Set(Root(), kTrayLevel, 40);
    }
    Set(Root(), kShift, 6);  // belongs to the last transaction
    EXPECT_TRUE(manager.CanUndo());
    // Restores copies and the shift but not the tray level, which isn't recorded. The second
    // request finds nothing more to undo.
    manager.UndoLastTransaction();
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 tray-level=40 x-image-shift=5}");
    // Copies was set twice but is told once, and the tray level isn't told, as undo doesn't touch
    // it.
    EXPECT_EQ(observer.told, Told{"[copies x-image-shift]"});
    // Once when something could be undone, and once when that was used up.
    EXPECT_EQ(undoButton.told,
              (Told{"EVENT_SETTINGS_UNDO_STATE_CHANGED", "EVENT_SETTINGS_UNDO_STATE_CHANGED"}));
}

// He would otherwise lose what he can undo, such as by a dialog that he only looked at.
TEST_F(Transactions, ThatLeaveAllAsItWasAreNone) {
    AddInserts({1, 2});
    tree.SetRangeOfIntegerValues(Path(kPages), {{1, 2}, {4, 4}});
    manager.RecordTransactions();
    // The one real change. The transactions after it must not take its place, so that the undo
    // below still reaches it.
    SetIn(true, kCopies, 2);
    auto const setPages = [&](std::vector<RangeOfInteger> const& pages) {
        tree.SetRangeOfIntegerValues(Path(kPages), pages);
    };
    {
        TransactionRef const transaction(manager, false);
        // Everything in this block ends where it began: copies go 2, 3, 2, the last range goes 4,
        // 5, 4, and the third insert is added and deleted again.
        for (int const copies : {3, 2}) Set(Root(), kCopies, copies);
        for (int const last : {5, 4}) setPages({{1, 2}, {last, last}});
        tree.SetIntegerValue(Path(kInserts, Item{2}, kAfterPage), 3);
        tree.DeleteListItem(Path(kInserts, Item{2}));
    }
    for (auto const& neverSet : {Path(kMediaWeight), Path(kMediaCollection), Path(kFinishings)}) {
        TransactionRef const transaction(manager,
                                         false);  // an empty control of a dialog that writes them all
        tree.SetIsSpecified(neverSet, false);
    }
    manager.UndoLastTransaction();
    // Compares what is specified, since the loop above may have left unspecified entries in the
    // tree that mean nothing to a user.
    EXPECT_EQ(Text(kSpecifiedOnly),
              "{copies=1 insert-sheet=[{insert-after-page-number=1} {insert-after-page-number=2}] pages=[1x2 "
              "4x4] tray-level=80 x-image-shift=5}");

    std::string const before = Text();
    // The counterpart: these do count as changes, also where just the order of ranges or items
    // differs or a list is no longer specified, and each has to be undone exactly.
    for (std::function<void()> const& change :
         {std::function<void()>([&] { setPages({{4, 4}, {1, 2}}); }),
          {[&] { tree.SwapListItems(Path(kInserts), ListOfValuesItemId(0), ListOfValuesItemId(1)); }},
          {[&] { tree.SetIsSpecified(Path(kInserts), false); }},
          {[&] { SetPage(1, 3); }}}) {
        {
            TransactionRef const transaction(manager, false);
            change();
        }
        EXPECT_NE(Text(), before);
        manager.UndoLastTransaction();
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(Transactions, OnlyTheLastOneCanBeUndone) {
    manager.RecordTransactions();
    SetIn(true, kCopies, 2);
    SetIn(true, kShift, 6);
    SetIn(true, kTrayLevel, 70);  // records nothing and goes
    {
        TransactionRef const transaction(manager, false);  // as does what the device tells for the first time
        Root().AddAttribute(Attribute(FeatureId(kChangeCounter), IntegerValue(3)));
    }
    // Takes back the shift. The two transactions after it recorded nothing and have not displaced
    // it. Copies stays at 2, because the shift had replaced it as the one step that can be undone.
    manager.UndoLastTransaction();
    EXPECT_FALSE(manager.CanUndo());
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{capabilities-change-counter=3 copies=2 tray-level=70 x-image-shift=5}");
}

TEST_F(Transactions, AreUndoneBeforeAnybodyHearsThatTheyClosed) {
    manager.RecordTransactions();
    undoButton.answer = [&] {
        undoButton.answer = nullptr;
        SetIn(true, kShift, 6);
    };
    SetIn(false, kCopies, 2);
    // If the button heard of the close before the undo, its answer would put the shift on top as a
    // newer step. The undo would then take that one back and leave copies at 2.
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=5}");
}

TEST_F(Transactions, OneRequestToUndoInsideUndoesAll) {
    manager.RecordTransactions();
    SetIn(true, kShift, 6);
    undoButton.told.clear();
    TransactionRef outer(manager, false);
    EXPECT_FALSE(manager.CanUndo());
    // The request is noted but not yet carried out, as the outer transaction is still open: copies
    // is still 2 in the check below.
    SetIn(false, kCopies, 2);
    SetIn(true, kShift, 7);
    EXPECT_EQ(Text(), "{copies=2 tray-level=80 x-image-shift=7}");
    // Even though this asks to keep the changes, the earlier request from inside wins and both
    // changes go.
    outer.Close(true);
    // The transaction has ended, so a second close does nothing. Otherwise it would also take back
    // the shift of 6 from before.
    outer.Close(false);
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=6}");
    EXPECT_TRUE(manager.CanUndo()) << "the one before is there";
    SetIn(true, kCopies, 9);
    EXPECT_EQ(Text(), "{copies=9 tray-level=80 x-image-shift=6}") << "the request is forgotten";
}

TEST_F(Transactions, AGroupIsUndoneAsOne) {
    manager.RecordTransactions();
    SetIn(true, kShift, 6);
    {
        TransactionRef group(manager, true);
        // A step from before the group exists, but inside a group just the group's own steps can
        // be undone, and there are none yet.
        EXPECT_FALSE(manager.CanUndo());
        for (int copies = 2; copies < 9; ++copies) SetIn(true, kCopies, copies);
        SetIn(true, kShift, 7);
        // Takes back the last transaction of the group, the shift of 7, and leaves the seven
        // changes of copies.
        manager.UndoLastTransaction();
        EXPECT_EQ(Text(), "{copies=8 tray-level=80 x-image-shift=6}");
        manager.CloseGroupTransaction(true);
        group.Close(true);  // there is no group any more
    }
    // Seven changes of copies have become one recorded version, the value from before the group,
    // so that a single undo goes from 8 back to 1.
    EXPECT_EQ(Root().GetAttribute(FeatureId(kCopies))->GetNumberOfPreviousVersionsRecorded(), 1u);
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=6}");
    // The group has replaced the shift of 6 as the one step that is kept.
    EXPECT_FALSE(manager.CanUndo());

    TransactionRef group(manager, true);
    TransactionRef open(manager, false);
    // The transaction inside is still open. Also what it changes after this call goes with the
    // group, although it is itself closed with true.
    manager.CloseGroupTransaction(false);
    Set(Root(), kCopies, 2);
    open.Close(true);
    group.Close(false);
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=6}");
}

// They are put back with the group nevertheless.
TEST_F(Transactions, DraftsAloneAreNoStepInAGroup) {
    FeatureIdWithContext const draft = Path(FeatureNamed("kdrv-ui-page-overrides-temp-col"), kCopies);
    manager.RecordTransactions();
    tree.SetIntegerValue(draft, 1);
    std::string const before = Text();
    TransactionRef group(manager, true);
    auto const change = [&](FeatureIdWithContext const& path, int number) {
        TransactionRef const transaction(manager, false);
        tree.SetIntegerValue(path, number);
    };
    // Writes a draft alone, which is no step that a user could undo.
    change(draft, 2);
    EXPECT_FALSE(manager.CanUndo());
    change(Path(kCopies), 2);
    change(Path(kCopies), 3);
    change(draft, 3);
    // Passes over the draft written last and takes copies from 3 to 2.
    manager.UndoLastTransaction();
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(Path(kCopies))), "2");
    // Cancelling the group also puts the draft back from 3 to 1, so it was recorded even though it
    // made no step.
    group.Close(false);
    EXPECT_EQ(Text(), before);
}

TEST_F(Transactions, WhatChangesInAGroupOutsideItsTransactionsBelongsToTheOneAroundIt) {
    manager.RecordTransactions();
    TransactionRef transaction(manager, false);
    TransactionRef group(manager, true);
    // No transaction is open inside the group, so the change falls to the one around it. Keeping
    // the group therefore doesn't save it when that one is cancelled.
    Set(Root(), kCopies, 5);
    group.Close(true);
    transaction.Close(false);
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=5}");
}

TEST_F(Transactions, ListsGetBackTheVeryNodesThatTheyHad) {
    ListOfValues& inserts = AddInserts({1, 2, 3});  // made before anything is recorded
    manager.RecordTransactions();
    std::string const before = Text();
    // The addresses of the nodes, to tell a node that was put back from an equal copy.
    Attribute const* const nodes[] = {inserts.GetAttribute(0), inserts.GetAttribute(1),
                                      inserts.GetAttribute(2)};
    {
        // The pages go from 1 2 3 to 1 7 3, then 7 3 after the first is deleted, 3 7 after the
        // swap, 3 8, 3 8 4, 3 8 9, and at last 3 9. Undo has to reverse edits that were made at
        // places which moved in between.
        TransactionRef const transaction(manager, false);
        SetPage(1, 7);
        inserts.DeleteAttributeByIndex(0);
        inserts.SwapAttributes(0, 1);
        SetPage(1, 8);
        inserts.AddAttributeValue(Collection({{kAfterPage, 4}}));
        SetPage(2, 9);
        inserts.DeleteAttributeByIndex(1);
    }
    EXPECT_EQ(ToText(inserts), "[{insert-after-page-number=3} {insert-after-page-number=9}]");
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), before);
    for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(Inserts().GetAttribute(i), nodes[i]);
    EXPECT_EQ(observer.told, Told{"[insert-sheet]"}) << "the list speaks for its items";

    observer.told.clear();
    {
        TransactionRef transaction(manager, false);
        SetPage(1, 7);
        transaction.Close(false);
    }
    EXPECT_EQ(Text(), before);
    // Where the list itself hasn't changed, the single setting is told under its own path in place
    // of the list.
    EXPECT_EQ(observer.told, Told{"[insert-sheet/#1/insert-after-page-number]"});
}

TEST_F(Transactions, NewSettingsGoAndTheStateOfTheDeviceStays) {
    Root().AddAttribute(
        Attribute(FeatureId(kMediaCollection), Collection({{kShift, 1}, {kMediaWeight, 80}})));
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);
        // Undo removes copies, brings back the weight and makes the collection specified again.
        // The tray level is a status, so it stays at 30 even though it was added in the same
        // transaction.
        auto& media =
            Root().GetAttribute(FeatureId(kMediaCollection))->GetAttributeValuePtr()->GetListValue();
        media.AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(1)));
        media.AddAttribute(Attribute(FeatureId(kTrayLevel), IntegerValue(30)));
        media.DeleteAttribute(media.GetAttribute(FeatureId(kMediaWeight)));
        media.SetIsSpecified(false);
    }
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(),
              "{copies=1 media-col={media-weight-metric=80 tray-level=30 x-image-shift=1} tray-level=80 "
              "x-image-shift=5}");
    EXPECT_EQ(observer.told, Told{"[media-col media-col/copies media-col/media-weight-metric "
                                  "media-col/tray-level media-col/x-image-shift]"})
        << "they count again";
}

TEST_F(Transactions, NodesTellWhatIsRecordedOfThem) {
    AddInserts({1});
    manager.RecordTransactions();
    TransactionRef const transaction(manager, false);
    SetPage(0, 2);
    // Cuts off what the dump puts before this phrase and compares the rest.
    auto const describe = [](Transactor const& node) {
        std::string const text = node.GetDumpDisplayString().ToUtf8();
        return text.substr(text.find("Transactable enum"));
    };
    std::string const path = Path(kInserts, Item{0}, kAfterPage).GetDumpDisplayString(true).ToUtf8();
    std::string const parentPath = Path(kInserts, Item{0}).GetDumpDisplayString(true).ToUtf8();
    Attribute const& page =
        *Inserts().GetAttributeValueByIndex(0)->GetListValue().GetAttribute(std::size_t{0});
    EXPECT_EQ(describe(page),
              "Transactable enum: 3, # of previous versions stored: 1, SettingIdWithContext: " + path +
                  ", Parent's SettingIdWithContext: " + parentPath + " ");
    // A copy stands in no tree, so it has neither a path nor a parent, and it doesn't take over
    // the recorded versions.
    EXPECT_EQ(describe(Attribute(page)),
              "Transactable enum: 2, # of previous versions stored: 0, "
              "SettingIdWithContext: NULL, Parent's SettingIdWithContext: NULL ");
}

TEST_F(Transactions, ObserversThatFailDoNotStopThem) {
    manager.RecordTransactions();
    undoButton.answer = [] { Throw<ExceptionUserFailure>("UpdateButton"); };
    // The failure of the button must not get out of the close, or the test would end here.
    SetIn(true, kCopies, 2);
    observer.answer = [] { Throw<ExceptionUserFailure>("UpdateList"); };
    // The failure of this observer does reach the caller, but just after the undo is complete:
    // nothing is left to undo, and the next check of the text finds copies at 1.
    EXPECT_THROW(manager.UndoLastTransaction(), ExceptionUserFailure);
    EXPECT_FALSE(manager.CanUndo());
    EXPECT_THROW(SetIn(false, kCopies, 3), ExceptionUserFailure);
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=5}");

    TestObserver immediate;
    // Hears of the shift at once, so it fails in the midst of the undo, not after it. Both
    // settings must still be put back, and the other observer must still be told of both.
    immediate.answer = observer.answer;
    observer.answer = nullptr;
    observer.told.clear();
    changes.RegisterObserver(immediate, SETTINGS_CURRENT, Path(kShift), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    {
        TransactionRef const transaction(manager, false);
        Set(Root(), kCopies, 2);
        Set(Root(), kShift, 2);
    }
    EXPECT_THROW(manager.UndoLastTransaction(), ExceptionUserFailure);
    EXPECT_EQ(Text(), "{copies=1 tray-level=80 x-image-shift=5}");
    EXPECT_EQ(observer.told, Told{"[copies x-image-shift]"});
}

TEST_F(Transactions, MayOutliveTheirSettings) {
    auto other = std::make_unique<Settings>(MakeTree());
    TransactionManager otherManager(*other, events, 1);
    otherManager.RecordTransactions();
    {
        TransactionRef const transaction(otherManager, false);
        other->SetIntegerValue(Path(kInserts, kAfterPage), 3);
    }
    EXPECT_TRUE(otherManager.CanUndo());
    // The recorded versions belong to nodes of this tree. The manager is destroyed later, at the
    // end of the test, and must not reach for them then.
    other.reset();
}

TEST_F(Transactions, UndoReportsWhatCountsAgainAndWhatNoLongerDoes) {
    AddInserts({1, 2});
    Root().AddAttribute(Attribute(FeatureId(kMediaCollection), Collection({{kMediaWeight, 3}})));
    manager.RecordTransactions();
    struct Case {
        FeatureIdWithContext list;
        char const* told;
    };
    for (auto const& c :
         {Case{Path(kMediaCollection), "[media-col media-col/media-weight-metric]"},
          Case{Path(kInserts),
               "[insert-sheet insert-sheet/#0 insert-sheet/#0/insert-after-page-number insert-sheet/#1 "
               "insert-sheet/#1/insert-after-page-number]"},
          Case{Path(kInserts, Item{1}), "[insert-sheet/#1 insert-sheet/#1/insert-after-page-number]"}})
        for (bool const isSpecified : {false, true}) {
            // Puts the list into the opposite state before the transaction opens. The transaction
            // then switches it and the cancelling switches it back, so both directions are
            // covered.
            tree.SetIsSpecified(c.list, !isSpecified);
            TransactionRef transaction(manager, false);
            tree.SetIsSpecified(c.list, isSpecified);
            // Delivers the change itself and forgets it, so that what is told afterwards comes
            // from the undo.
            changes.NotifyObservers();
            observer.told.clear();
            transaction.Close(false);
            // In both directions the list is told with all that it holds, though no value inside
            // has changed: the members begin or cease to count along with it.
            EXPECT_EQ(observer.told, Told{c.told}) << isSpecified;
        }
}

TEST_F(Transactions, UndoneListsOfFeaturesCanBeSetAgain) {
    tree.SetFeatureIds(Path(kFinishings), std::vector<FeatureId>{});
    manager.RecordTransactions();
    // Writes the same list twice, first to be cancelled and then to be kept. The second write must
    // not be taken for one that is already in place.
    for (bool const isKept : {false, true}) {
        TransactionRef transaction(manager, false);
        tree.SetFeatureIds(Path(kFinishings), std::vector{FeatureId(kCopies)});
        transaction.Close(isKept);
    }
    EXPECT_EQ(tree.GetNumberOfListItems(Path(kFinishings)), 1u);
}

TEST_F(Transactions, UndoneSettingsFollowTheirListItems) {
    AddInserts({1, 2, 3});
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);
        SetPage(2, 7);
    }
    TestObserver early;
    // Runs before the other observer because of its priority, and deletes the first item while the
    // undo is being told.
    early.answer = [&] { tree.DeleteListItem(Path(kInserts, Item{0})); };
    changes.RegisterObserver(early, SETTINGS_CURRENT, Path(kInserts, Item{2}, kAfterPage),
                             FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    manager.UndoLastTransaction();
    // The page that was restored stood in item 2 and now stands in item 1, so it has to be told
    // under the new number. The list is told because an item went.
    EXPECT_EQ(observer.told, Told{"[insert-sheet insert-sheet/#1/insert-after-page-number]"});
}

TEST_F(Transactions, UndoTellsWhatHasChangedInListItemsThatStay) {
    AddInserts({1, 2, 3});
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);
        SetPage(0, 6);
        SetPage(2, 7);
        Inserts().DeleteAttributeByIndex(0);
    }
    manager.UndoLastTransaction();
    // The pages went from 1 2 3 to 6 2 7 and then to 2 7. The first item comes back with the list,
    // which speaks for it. The third was there all along, so its page is told by itself, under the
    // place that it has after the undo.
    EXPECT_EQ(observer.told, Told{"[insert-sheet insert-sheet/#2/insert-after-page-number]"});
}

// Whoever observes one of several values hears of it, also when others have come with the change.
TEST_F(Transactions, UndoTellsThePlainItemsThatHaveChangedBesidesTheirList) {
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    manager.RecordTransactions();
    for (bool const isOneAdded : {false, true}) {
        TransactionRef transaction(manager, false);
        tree.SetOptionValue(Path(kFinishings, Item{0}), kFold);
        if (isOneAdded) tree.AddOptionValues(Path(kFinishings), {kPunch});
        changes.NotifyObservers();
        observer.told.clear();
        transaction.Close(false);
        // The first value is told in both rounds. The one added in the second round is gone after
        // the undo and is covered by the list.
        EXPECT_EQ(observer.told, Told{"[finishings finishings/#0]"}) << isOneAdded;
    }
}

TEST_F(Transactions, ItemsKeepTheNumbersOfTheirPlacesWhenOthersWentMeanwhile) {
    AddInserts({1, 2, 3});
    manager.RecordTransactions();
    {
        TransactionRef const transaction(manager, false);
        tree.SetIntegerValue(Path(kInserts, Item{1}, FeatureNamed("insert-count")), 4);
    }
    {
        TransactionRef const transaction(manager, TransactionKind::kOfTheDevice);
        // The item that the user changed moves from place 1 to place 0 before the undo.
        tree.DeleteListItem(Path(kInserts, Item{0}));
    }
    manager.UndoLastTransaction();
    // Undo must not give the item its old number back along with its old content: ids and places
    // have to agree.
    for (std::uint32_t i = 0; i < 2; ++i)
        EXPECT_TRUE(Inserts().GetAttribute(i)->GetAttributeIdPtr()->IsEqual(ListOfValuesItemId(i))) << i;
}

// Whatever happens in a transaction or a group, undoing it brings back the tree from before, and observers
// hear of every setting that this changes.
TEST_F(Transactions, UndoBringsBackWhatWasThere) {
    std::mt19937 random(7);
    // A number from 0 up to but not including the limit, which must not be 0.
    auto const upTo = [&](std::size_t limit) { return static_cast<int>(random() % limit); };
    AddInserts({1, 2, 3});
    manager.RecordTransactions();

    auto const editInserts = [&] {
        ListOfValues& inserts = Inserts();
        auto const size = inserts.GetSize();
        // An empty list has to get an item first, as there would be none to pick. With 8 items no
        // more are added, which keeps the list small.
        if (size == 0 || (size < 8 && upTo(4) == 0)) {
            inserts.AddAttributeValue(Collection({{kAfterPage, upTo(100)}}));
            return;
        }
        Attribute& item = *inserts.GetAttribute(static_cast<std::size_t>(upTo(size)));
        ListOfValues::Renumberings unused;
        switch (upTo(6)) {
            case 0:
                return inserts.DeleteAttribute(&item);
            case 1:
                return inserts.SwapAttributes(0, static_cast<std::size_t>(upTo(size)));
            case 2:
                // Replaces the whole value of the item. The new one has a page again, which the
                // edit of the page below relies on.
                return item.SetAttributeValue(Collection({{kAfterPage, upTo(100)}}).Clone());
            case 3:
                return item.GetAttributeValuePtr()->SetIsSpecified(upTo(2) == 0);
            case 4:
                static_cast<ListOfAttributes&>(*item.GetAttributeValuePtr())
                    .SetAttributeValue(FeatureId(kCopies), std::make_unique<IntegerValue>(upTo(100)));
                return;
            default:
                return Set(item.GetAttributeValuePtr()->GetListValue(), kAfterPage, upTo(100));
        }
    };
    auto const editMedia = [&] {
        Attribute* const media = Root().GetAttribute(FeatureId(kMediaCollection));
        if (!media) {
            Root().AddAttribute(Attribute(FeatureId(kMediaCollection), Collection({{kShift, 1}})));
            return;
        }
        auto& members = static_cast<ListOfAttributes&>(*media->GetAttributeValuePtr());
        switch (upTo(3)) {
            case 0:
                return Root().DeleteAttribute(media);
            case 1:
                return members.DeleteAttribute(members.GetAttribute(FeatureId(kCopies)));
            default:
                members.SetAttributeValue(FeatureId(kCopies), std::make_unique<IntegerValue>(upTo(100)));
        }
    };
    auto const edit = [&] {
        switch (upTo(8)) {
            case 0:
                return Set(Root(), kCopies, upTo(100));
            case 1:
                // Assigns the list a copy of its own content. The text stays the same, yet undo
                // has to cope with the exchange.
                return static_cast<void>(Inserts().Assign(Inserts().Clone()->GetListValue()));
            case 2:
            case 3:
                return editMedia();
            default:
                return editInserts();
        }
    };
    // Opens a transaction or a group, fills it with one to six steps, which may open others down
    // to a depth of 3, and closes it. Groups hold no edits of their own, just further
    // transactions.
    std::function<void(int)> const change = [&](int depth) {
        std::string const before = Text();
        bool const isGroup = upTo(3) == 0;
        // Only the outermost may be cancelled, since a request from inside a transaction would
        // take back the outer one too, and the kept result could not be foretold.
        bool const isKept = depth > 0 || upTo(3) > 0;
        {
            TransactionRef transaction(manager, isGroup);
            for (int i = upTo(6); i >= 0; --i) {
                if (depth < 3 && (isGroup || upTo(4) == 0))
                    change(depth + 1);
                else if (!isGroup)
                    edit();
            }
            transaction.Close(isKept);
        }
        if (!isKept) {
            ASSERT_EQ(Text(), before);
        }
        // Where the text is as before there may be no step to undo, and the request would reach an
        // earlier one. In half of the other cases the step is left, so that later changes start
        // from a tree with recorded versions.
        if (depth > 0 || !isKept || Text() == before || upTo(2) == 0) return;
        std::map<std::string, std::string> undone, restored;
        Flatten(Root(), {}, undone);
        observer.told.clear();
        manager.UndoLastTransaction();
        ASSERT_EQ(Text(), before);
        Flatten(Root(), {}, restored);
        // Turns "[a b]" into " a b ", so that a search for a path with blanks around it finds
        // whole paths: copies isn't found in media-col/copies.
        std::string const told = ' ' + observer.told.at(0).substr(1, observer.told.at(0).size() - 2) + ' ';
        // Goes through both states, because a setting that undo removes stands just in the first
        // and one that it brings back just in the second.
        for (auto const* const settings : {&undone, &restored})
            for (auto const& [path, value] : *settings) {
                auto const& others = settings == &undone ? restored : undone;
                auto const other = others.find(path);
                if (other != others.end() && other->second == value) continue;
                // When the list itself is told, its observers know that anything inside may
                // differ, so the paths below it may be missing.
                bool const isInsideList =
                    path.starts_with("insert-sheet/") && told.find(" insert-sheet ") != std::string::npos;
                ASSERT_TRUE(isInsideList || told.find(' ' + path + ' ') != std::string::npos)
                    << path << " is not in" << told << "for " << before;
            }
    };
    // A failed ASSERT leaves just the function that it stands in, so the loop has to look for it.
    for (int i = ChangesToTry(5000); i > 0 && !HasFatalFailure(); --i) change(0);
}

TEST_F(Transactions, UndoWhatTheSettingsTreeMakes) {
    manager.RecordTransactions();
    // Makes the list and its first item before the transaction, so these have to survive the undo.
    tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
    std::string const before = Text();
    {
        TransactionRef const transaction(manager, false);
        tree.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 4);
        tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 5);
        tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
        tree.SetOptionValues(Path(kFinishings), {kStaple, kPunch});
        tree.DeleteListItem(Path(kInserts, Item{0}));
    }
    // Delivers the changes of the transaction, so that the last entry told comes from the undo.
    Notify();
    manager.UndoLastTransaction();
    EXPECT_EQ(Text(), before);
    // The job is told because finishings and media-col leave it again. The list of inserts speaks
    // for its items, of which one comes back and one goes.
    EXPECT_EQ(observer.told.back(), "[finishings insert-sheet job media-col media-col/media-weight-metric]")
        << "the tree got two settings, and a member in one";
}

}  // namespace drv
