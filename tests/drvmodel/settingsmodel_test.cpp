// Random changes, transactions and undos on a settings tree, and on a model of it that is too simple to be
// wrong. Both must agree after each step.
#include <random>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/transactions/transactionmanager.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTrayLevel = FeatureNamed("tray-level");    // a status: undo leaves it alone
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");  // the first of three

// A plain value is a number; a collection has members, a list has items, from 0 on.
struct Model {
    // The keys of members are feature numbers in a collection and positions in a list. A list's
    // keys run from 0 without gaps, which Delete() and the numbering of new items rely on.
    enum Kind { kPlain, kCollection, kList };

    explicit Model(Kind kind = kPlain) : kind(kind) {}

    Kind kind;
    bool isSpecified = true;
    int number = 0;
    std::map<int, Model> members;

    // An existing member comes back as it is, flag and number included, so memberKind matters just
    // for a new one. That starts out specified with the number 0. Callers that want a fresh value
    // have to assign one.
    Model& Member(int id, Kind memberKind) {
        return members.try_emplace(id, Model{memberKind}).first->second;
    }
    // Moves each later item down by one and drops the last. Of items 0 to 3, Delete(1) puts 2 into
    // 1 and 3 into 2, then erases 3. The list must not be empty, as there would be no last item to
    // erase.
    void Delete(int item) {
        for (int size = static_cast<int>(members.size()); ++item < size;) members[item - 1] = members[item];
        members.erase(std::prev(members.end()));
    }
};

// Reduces a plain value to one number. For a range the lower bound is enough, because
// ChangeRanges() gives them all the same upper bound. Whatever is neither an integer nor an option
// is cast to a range, so no other plain type may get here.
int GetNumber(AttributeValue const& value) {
    switch (value.GetAttributeValueType()) {
        case AVTE_INTEGER:
            return static_cast<IntegerValue const&>(value).GetValue();
        case AVTE_OPTION:
            return static_cast<OptionValue const&>(value).GetValueIdValue().GetValueEnum();
        default:
            return static_cast<RangeOfIntegerValue const&>(value).GetLowerBound();
    }
}

// Flags and numbers are compared even where a value is unspecified. For lists, equal sizes and a
// match for each model member together mean that the tree has nothing extra either.
bool AreEqual(AttributeValue const& value, Model const& model) {
    if (value.IsSpecified() != model.isSpecified || value.IsList() != (model.kind != Model::kPlain))
        return false;
    if (!value.IsList()) return GetNumber(value) == model.number;
    ListValue const& list = value.GetListValue();
    if (list.GetSize() != model.members.size()) return false;
    return std::all_of(model.members.begin(), model.members.end(), [&](auto const& member) {
        auto const* const found =
            model.kind == Model::kList
                ? list.GetAttribute(ListOfValuesItemId(static_cast<std::uint32_t>(member.first)))
                : list.GetAttribute(FeatureId(tagFeatureEnum{member.first}));
        return found && AreEqual(*found->GetAttributeValuePtr(), member.second);
    });
}

// Has an accident now and then, as it is told of a change.
class ClumsyObserver final : public IObserver {
public:
    struct Accident : std::exception {};

    void ProcessNotification(INotification const&, unsigned) override {
        // The count runs on across calls, so the 16th, 32nd, 48th notification and so on throw.
        if (++count % 16 == 0) throw Accident();
    }
    int count = 0;
};

// Takes over what the tree holds, for the one place where the model can't work out the result
// itself: the target of a copy.
Model ReadModel(AttributeValue const& value) {
    bool const isCollection = value.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    Model model(!value.IsList() ? Model::kPlain : isCollection ? Model::kCollection : Model::kList);
    model.isSpecified = value.IsSpecified();
    if (!value.IsList()) model.number = GetNumber(value);
    for (std::size_t i = 0; value.IsList() && i < value.GetListValue().GetSize(); ++i) {
        Attribute const& member = *value.GetListValue().GetAttribute(i);
        // The same keys as AreEqual() looks up: the feature in a collection, the position in a
        // list.
        int const id = isCollection
                           ? static_cast<FeatureId const&>(*member.GetAttributeIdPtr()).GetFeatureEnum()
                           : static_cast<int>(i);
        model.members.emplace(id, ReadModel(*member.GetAttributeValuePtr()));
    }
    return model;
}

// Knows the specified values from what it is told, and reads nothing else again: a collection doesn't speak
// for its members, but a list for its items.
class Mirror final : public IObserver {
public:
    using Values = std::map<FeatureIdWithContext, std::string>;

    explicit Mirror(Settings const& settings) : settings_(settings) {}

    // Each reported path is read again from the settings as they are now, not as they were at the
    // time of the change. The value is touched only after the status says that it is specified.
    void ProcessNotification(INotification const& notification, unsigned) override {
        for (auto next = static_cast<NotificationBundle const&>(notification).GetIterator();
             next.MoreNotifications();) {
            auto const& change = static_cast<FeatureChangeNotification const&>(next.GetNext());
            FeatureIdWithContext const path(change.GetSettingIdWithContext());
            ReadStatus status;
            auto const value = settings_.CloneAttributeValue(path, &status);
            if (!path.NamesListItem() && path.GetSetting().GetUniqueSyntax() == AVTE_LISTOFVALUES) {
                // Items may have gone or been renumbered, so all that was known below the list is
                // dropped before it is read anew. The loop relies on the map's order keeping paths
                // with the same beginning next to each other.
                auto old = values.lower_bound(path);
                while (old != values.end() && old->first.StartsWith(path)) old = values.erase(old);
                if (status == kReadSpecified) Read(path, *value, values);
            } else {
                // Replaces the entry of this path alone. A value that is now unspecified is erased
                // and not put back, and a collection has no entry of its own.
                values.erase(path);
                if (status == kReadSpecified && !value->IsList()) values[path] = ToText(*value);
            }
        }
    }
    // Flattens a value into full paths and texts, recursively. CheckMirror() uses it for the whole
    // tree, so both sides of that comparison are made the same way. An unspecified collection or
    // list hides all that is below it.
    static void Read(FeatureIdWithContext const& path, AttributeValue const& value, Values& values) {
        if (!value.IsSpecified()) return;
        if (!value.IsList()) {
            values[path] = ToText(value);
            return;
        }
        ListValue const& list = value.GetListValue();
        for (std::size_t i = 0; i < list.GetSize(); ++i) {
            Attribute const& member = *list.GetAttribute(i);
            AttributeId const& id = *member.GetAttributeIdPtr();
            // Each member extends its own copy of the path, or the next one would end up below it.
            FeatureIdWithContext memberPath = path;
            if (id.GetAttributeIdType() == AttributeId::kFeature)
                memberPath.PushFeature(static_cast<FeatureId const&>(id));
            else
                memberPath.PushListOfValuesItemId(static_cast<ListOfValuesItemId const&>(id));
            Read(memberPath, *member.GetAttributeValuePtr(), values);
        }
    }
    Values values;

private:
    Settings const& settings_;
};

// Each change is made to the tree and to the model with the same random numbers, then Check()
// compares them. The generator has a fixed seed and the fixture is new for each test, so a failure
// comes again at the same count.
class RandomChanges : public SettingsTree {
protected:
    // A collection somewhere in the tree, made if it isn't there.
    struct Place {
        FeatureIdWithContext path;
        // Points into the fixture's model. A std::map leaves its elements where they are when
        // others are added, so this holds until the element is deleted or the model is replaced as
        // a whole.
        Model* model;
    };

    RandomChanges() { manager.RecordTransactions(); }

    // An accident must not keep the action from being completed: callers update the model as if
    // nothing had been thrown. Other exceptions pass through and fail the test.
    template <class Action>
    void Do(Action action) {
        try {
            action();
        } catch (ClumsyObserver::Accident const&) {
        }
    }
    // From 0 to limit - 1. The limit must not be 0.
    int UpTo(std::size_t limit) { return static_cast<int>(random() % limit); }

    // The place is made in the model at once, but not in the tree. The caller has to write
    // something below it, or the two differ.
    Place GetPlace() {
        Place place{Path(), &model};
        if (UpTo(2) == 0) {
            Model& inserts = model.Member(kInserts, Model::kList);
            // May be one past the last item, which appends one: with two items it is 0, 1 or 2.
            // From three items on it is at most 3, so the list doesn't grow beyond four.
            int const item = UpTo(std::min<std::size_t>(inserts.members.size(), 3) + 1);
            place = {Path(kInserts, Item{static_cast<std::uint32_t>(item)}),
                     &inserts.Member(item, Model::kCollection)};
        }
        if (UpTo(3) == 0)
            place = {place.path.PushFeature(kMediaCollection),
                     &place.model->Member(kMediaCollection, Model::kCollection)};
        return place;
    }

    void Change();
    void ChangeRanges(FeatureIdWithContext const& path, Model& ranges);
    void ChangeInserts();
    void CopyCollection();
    void Transact(int depth);
    // What undo leaves of the model when it goes back to an earlier one.
    Model GoBackTo(Model before) const {
        // The level stays as it is now, not as it was: if it was 1 before and is 3 now, 3 goes
        // into the result. If there is none now, there is none afterwards.
        before.members.erase(kTrayLevel);
        if (auto const level = model.members.find(kTrayLevel); level != model.members.end())
            before.members.insert(*level);
        return before;
    }
    std::string GetTransacted() const {  // without what means nothing to a user
        // A transaction that changes nothing but the level has to look unchanged here, as
        // Transact() decides by this text whether there is something to undo.
        return ToText(tree.GetListOfAttributes(), kSpecifiedOnly, {kTrayLevel});
    }
    // A failed ASSERT leaves just this function, so the loops of the tests have to ask
    // HasFatalFailure().
    void Check() { ASSERT_TRUE(AreEqual(tree.GetListOfAttributes(), model)) << "change " << count << Text(); }

    void CheckMirror() {
        // What still waits must be delivered first, or the mirror would lag behind the tree.
        changes.NotifyObservers();
        Mirror::Values values;
        Mirror::Read(Path(), tree.GetListOfAttributes(), values);
        ASSERT_EQ(mirror.values, values) << "change " << count;
    }

    ClumsyObserver clumsy;
    Mirror mirror{tree};
    std::mt19937 random{11};
    int count = 0;
    Model model{Model::kCollection};
    TransactionManager manager{tree, events, 1};
};

void RandomChanges::Change() {
    ++count;
    Place place = GetPlace();
    int const number = UpTo(4);  // often the one that is there
    bool const isSpecified = UpTo(3) > 0;
    auto const path = [&](tagFeatureEnum feature) { return FeatureIdWithContext(place.path, feature); };
    // Touches the member alone. If its collection is unspecified, it stays so in the model, and
    // the tree has to agree.
    auto const set = [&](tagFeatureEnum feature, int value, bool isValueSpecified) {
        Model& member = place.model->Member(feature, Model::kPlain);
        member.number = value;
        member.isSpecified = isValueSpecified;
    };
    // Cases 0 to 4 have one chance in eight each, the default has the other three.
    switch (UpTo(8)) {
        case 0:
            // The number is 0 to 3, so the remainder stays within the three values, with 0 and 3
            // both giving the first. They have to be numbered consecutively.
            Do([&] { tree.SetOptionValue(path(kSides), tagValueEnum{kOneSided + number % 3}, isSpecified); });
            set(kSides, kOneSided + number % 3, isSpecified);
            break;
        case 1:
            // Changes the flag and keeps the number. Where there were no copies yet, the model has
            // 0, and so must the tree.
            Do([&] { tree.SetIsSpecified(path(kCopies), isSpecified); });
            place.model->Member(kCopies, Model::kPlain).isSpecified = isSpecified;
            break;
        case 2:
            Do([&] { tree.SetIntegerValue(path(kCopies), number); });  // so that there is such a place
            set(kCopies, number, true);
            Do([&] { tree.SetIsSpecified(place.path, isSpecified); });
            // Where IsFeatJob() holds, the model's flag stays, so the tree has to leave its own
            // alone too.
            if (!place.path.IsFeatJob()) place.model->isSpecified = isSpecified;
            break;
        case 3:
            ChangeRanges(path(kPages), place.model->Member(kPages, Model::kList));
            break;
        case 4:
            Do([&] { tree.SetIntegerValue(Path(kTrayLevel), number); });
            model.Member(kTrayLevel, Model::kPlain).number = number;
            // The level is set at the top, wherever the place is. Going on to the default case
            // writes to the place itself, which GetPlace() may just have added to the model.
            [[fallthrough]];
        default:
            Do([&] { tree.SetIntegerValue(path(kAfterPage), number); });
            set(kAfterPage, number, true);
    }
    if (UpTo(4) == 0) ChangeInserts();
    if (UpTo(4) == 0) CopyCollection();
    // Not each time, so that the reports of several changes, edits of lists among them, pile up
    // and have to be merged correctly.
    if (UpTo(2) == 0) changes.NotifyObservers();
    Check();
}

void RandomChanges::ChangeRanges(FeatureIdWithContext const& path, Model& ranges) {
    std::vector<RangeOfInteger> values;
    bool const replaces = UpTo(2) == 0;
    // Emptied before the loop, so that the new ranges are numbered from 0.
    if (replaces) ranges.members.clear();
    for (int i = UpTo(4); i > 0; --i) {
        int const lower = UpTo(5);
        values.emplace_back(lower, 9);
        // Adding skips a range that is there, also one added earlier in this loop; replacing keeps
        // duplicates. Adding 2, 2 and 1 to a list of 1 gives 1, 2, while replacing by 2, 2 gives
        // both.
        bool const isThere = std::any_of(ranges.members.begin(), ranges.members.end(),
                                         [&](auto const& range) { return range.second.number == lower; });
        if (replaces || !isThere)
            ranges.Member(static_cast<int>(ranges.members.size()), Model::kPlain).number = lower;
    }
    // Even without a single range to set or add, the list is there afterwards and is specified.
    ranges.isSpecified = true;
    if (replaces)
        Do([&] { tree.SetRangeOfIntegerValues(path, values); });
    else
        Do([&] { tree.AddRangeOfIntegerValues(path, values); });
}

void RandomChanges::ChangeInserts() {
    // Looked up rather than made with Member(), which would add a list that the tree doesn't have.
    // Without items there is nothing to choose from, and UpTo() can't take 0.
    auto const found = model.members.find(kInserts);
    if (found == model.members.end() || found->second.members.empty()) return;
    Model& inserts = found->second;
    std::size_t const size = inserts.members.size();
    // Both may be the same: then the swap changes nothing, and the deletion names one item twice
    // but removes it once.
    std::uint32_t const first = UpTo(size), second = UpTo(size);
    switch (UpTo(3)) {
        case 0:
            Do([&] {
                tree.SwapListItems(Path(kInserts), ListOfValuesItemId(first), ListOfValuesItemId(second));
            });
            std::swap(inserts.members[first], inserts.members[second]);
            break;
        case 1:
            Do([&] {
                tree.DeleteListItems(Path(kInserts), {ListOfValuesItemId(first), ListOfValuesItemId(second)});
            });
            // The higher one first, as a deletion moves the later items down. With 1 and 3,
            // deleting 1 first would turn 3 into 2.
            inserts.Delete(std::max(first, second));
            if (first != second) inserts.Delete(std::min(first, second));
            break;
        default:
            Do([&] { tree.DeleteListItem(Path(kInserts, Item{first})); });
            inserts.Delete(first);
    }
}

// What becomes of the target's other settings is for the tests of imports.
void RandomChanges::CopyCollection() {
    Place const source = GetPlace();
    // Source and target get different numbers, so that the copy has something to change and both
    // places exist in the tree.
    Do([&] { tree.SetIntegerValue(FeatureIdWithContext(source.path, kCopies), 1); });
    // Starts afresh because the member may have been unspecified, and setting a value makes it
    // specified.
    source.model->Member(kCopies, Model::kPlain) = Model();
    source.model->Member(kCopies, Model::kPlain).number = 1;
    Place const target = GetPlace();
    Do([&] { tree.SetIntegerValue(FeatureIdWithContext(target.path, kCopies), 2); });
    target.model->Member(kCopies, Model::kPlain) = Model();
    target.model->Member(kCopies, Model::kPlain).number = 2;
    // A place is not copied onto itself, into a part of itself or over what contains it. The two
    // numbers set above remain, in the tree and in the model.
    if (source.path.StartsWith(target.path) || target.path.StartsWith(source.path)) return;
    Do([&] { tree.CopySetting(source.path, target.path); });
    *target.model = ReadModel(*tree.CloneAttributeValue(target.path));
}

// Makes up to six random steps in a transaction, some of them nested transactions, then keeps it,
// rolls it back, or keeps and undoes it. Nested ones are always kept by themselves; the outermost
// decides for all of them.
void RandomChanges::Transact(int depth) {
    Model const before = model;
    std::string const textBefore = GetTransacted();
    bool const isGroup = UpTo(3) == 0;
    bool const isKept = depth > 0 || UpTo(3) > 0;
    {
        // The inner block ends the life of this object before the result is checked or undone.
        TransactionRef transaction(manager, isGroup);
        for (int i = UpTo(6); i >= 0; --i) {
            // A group makes no changes of its own, just nested transactions. At depth 3 there is
            // no further nesting, so a group there stays empty.
            if (depth < 3 && (isGroup || UpTo(4) == 0))
                Transact(depth + 1);
            else if (!isGroup)
                Change();
        }
        Do([&] { transaction.Close(isKept); });
    }
    if (isKept) {
        Check();
        // A transaction that has changed nothing doesn't count: undo would go back further.
        if (depth > 0 || GetTransacted() == textBefore || UpTo(2) == 0) return;
        // One call has to take back the outermost transaction with all that was nested in it.
        Do([&] { manager.UndoLastTransaction(); });
    }
    // Reached after a rollback as well as after an undo; both must lead to the same state.
    model = GoBackTo(before);
    Check();
}

}  // namespace

// An observer that knows the tree from what it is told knows all of it.
TEST_F(RandomChanges, LeaveTheTreeAsAPlainModelOfItAndAreReported) {
    changes.RegisterObserver(mirror, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    int const changesToTry = ChangesToTry(100000);
    // The count is looked at between outermost transactions, so the last one may go beyond the
    // limit.
    while (count < changesToTry && !HasFatalFailure()) {
        Transact(0);
        CheckMirror();
    }
}

TEST_F(RandomChanges, AreCompleteAndReportedWhenAnObserverThrows) {
    // Told at once, this one throws from within a change, a close or an undo, where Do() catches
    // it. The calls of NotifyObservers() are not wrapped, so an accident there would fail the
    // test. The mirror must still hear of each change.
    changes.RegisterObserver(clumsy, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    changes.RegisterObserver(mirror, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    int const changesToTry = ChangesToTry(20000);
    while (count < changesToTry && !HasFatalFailure()) {
        Transact(0);
        CheckMirror();
    }
}

}  // namespace drv
