/*
 * Tests the two containers of attribute values: `ListOfValues`, whose elements are numbered by
 * place, and `ListOfAttributes`, whose members are found by feature. Small builders make lists
 * from plain numbers, and `Text` turns a list of values back into numbers and values, so that a
 * check sees order and numbering at once. `RecordingNode` acts as the owner of a list and keeps a
 * shallow clone from the moment a change begins. With it the tests show that a refused call begins
 * no change and that a change can be put back. Where sharing matters, pointers are compared
 * instead of values.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/exception.h"
#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {
namespace {

FeatureId Feature(int number) { return FeatureId(tagFeatureEnum{number}); }

ListOfValues Integers(std::initializer_list<int> numbers) {
    ListOfValues list;
    for (int number : numbers) list.AddAttributeValue(IntegerValue(number));
    return list;
}

// Options that hold a feature instead of a value, the kind that `MoveFeatureIdsToSet` takes out.
ListOfValues Features(std::initializer_list<int> numbers) {
    ListOfValues list;
    for (int number : numbers) list.AddAttributeValue(OptionValue(Feature(number)));
    return list;
}

// The pairs are feature and value, kept in the order given. A feature may occur once, as the list
// refuses a second member with the same id.
ListOfAttributes Collection(std::initializer_list<std::pair<int, int>> members) {
    ListOfAttributes list;
    for (auto const& [feature, number] : members)
        list.AddAttribute(Attribute(Feature(feature), IntegerValue(number)));
    return list;
}

// These values belong to no list yet, and the caller keeps its share after handing them over.
ListOfValues::Values Shared(std::initializer_list<int> numbers) {
    ListOfValues::Values values;
    for (int number : numbers) values.emplace_back(std::make_unique<IntegerValue>(number));
    return values;
}

// The cast isn't checked, so the element has to come from a `ListOfValues`; members of a
// `ListOfAttributes` have feature ids instead.
std::uint32_t Number(Attribute const* element) {
    return static_cast<ListOfValuesItemId const*>(element->GetAttributeIdPtr())->GetItemIndex();
}

// "0:7 1:5" for the values 7 and 5 in nodes with the numbers 0 and 1.
std::string Text(ListValue const& list) {
    CKString text;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        // Goes by place but prints the number stored in the node. A gap in the numbering thus
        // shows, as in "0:5 2:8".
        Attribute const* const element = list.GetAttribute(i);
        text += KelvoUtilities::SafeFormatString(i ? " %lu:%s" : "%lu:%s", Number(element),
                                                 element->GetAttributeValuePtr()->GetAsVraxString());
    }
    return text.ToUtf8();
}

// Holds a list, and keeps what it consisted of when a change began.
class RecordingNode : public Transactor {
public:
    // Registers with the list, and the destructor signs off again. The node has to be declared
    // after its list, so that it goes first and the list isn't left with a pointer to it.
    explicit RecordingNode(ListValue& list) : list_(list) { list.ProcessTransactorChange(this); }
    ~RecordingNode() override { list_.ProcessTransactorChange(nullptr); }
    void BeginChange() override {
        // Changes may be nested. The outermost one makes the clone, so `kept_` holds the list as
        // it was before all of them; the next outermost change replaces it.
        if (depth_++ == 0) kept_ = list_.ShallowClone();
    }
    void EndChange() override { --depth_; }

    bool IsInChange() const { return depth_ != 0; }
    // Null until a change has begun, which is how the tests see that a refused call didn't start
    // one.
    ListValue const* GetKept() const { return kept_ ? &kept_->GetListValue() : nullptr; }

private:
    ListValue& list_;
    int depth_ = 0;
    std::unique_ptr<AttributeValue> kept_;
};

TEST(ListOfValues, NumbersItsElementsByPlace) {
    ListOfValues list = Integers({5, 6, 7});
    // The 7 in the given id is ignored: the fourth element gets the number 3.
    EXPECT_EQ(Number(list.AddAttribute(Attribute(ListOfValuesItemId(7), IntegerValue(8)))), 3u);
    // Held across the deletion. The element moves from place 2 to 1 and must get another id
    // object, as changing this one would change a path that shares it.
    auto const sharedId = list.GetAttribute(2)->GetAttributeIdAsSharedPtr();
    list.DeleteAttributeByIndex(1);
    EXPECT_EQ(Text(list), "0:5 1:7 2:8");
    EXPECT_TRUE(sharedId->IsEqual(ListOfValuesItemId(2)));  // a path may hold it
    list.SwapAttributes(0, 2);
    // Place 3 is past the end of three elements, so this swap does nothing.
    list.SwapAttributes(0, 3);
    EXPECT_EQ(Text(list), "0:8 1:7 2:5");

    ListOfValues::Renumberings renumberings;
    EXPECT_TRUE(list.SortAttributes(AttributeValueLessComparison(), renumberings));
    EXPECT_EQ(Text(list), "0:5 1:7 2:8");
    // Sorting 8, 7, 5 moves the two outer elements and leaves the 7, so there are two pairs of old
    // and new number, the first being 2 to 0.
    ASSERT_EQ(renumberings.size(), 2u);
    EXPECT_EQ(renumberings[0].first.GetItemIndex(), 2u);
    EXPECT_EQ(renumberings[0].second.GetItemIndex(), 0u);
    // The list is in order already, which is reported as no change.
    EXPECT_FALSE(list.SortAttributes(AttributeValueLessComparison(), renumberings));

    auto const iterator = list.GetIterator();
    list.Increment(*iterator);
    list.EraseAttribute(*iterator);
    EXPECT_EQ(Text(list), "0:5 2:8");  // erasing keeps the numbers
    // After erasing, the iterator stands on the following element, which is still found by its
    // number 2 although it is now at place 1.
    EXPECT_EQ(list.GetAttribute(*iterator), list.GetAttribute(ListOfValuesItemId(2)));
    EXPECT_EQ(list.GetAttribute(ListOfValuesItemId(1)), nullptr);
    // Closes the gap that erasing left and reports that numbers have changed.
    EXPECT_TRUE(list.RenumberListOfValuesItemIds(renumberings));
    EXPECT_EQ(Text(list), "0:5 1:8");
}

TEST(ListOfValues, TakesValuesOfOneKind) {
    ListOfValues list;
    list.AddAttributeValue(IntegerValue(1));
    // Attached after the first value was added, so that this addition isn't recorded.
    RecordingNode const node(list);
    EXPECT_THROW(list.AddAttributeValue(StringValue("1")), ExceptionAttributeValueTypeMismatch);
    EXPECT_THROW(list.AddAttributeValue(nullptr), ExceptionInvalidAttributeOperationParamter);
    EXPECT_THROW(list.AddAttribute(std::unique_ptr<Attribute>()), ExceptionInvalidAttributeOperationParamter);
    EXPECT_THROW(list.AddAttribute(Attribute(Feature(5), IntegerValue(1))),
                 ExceptionInappropriateAttributeId);
    // The two integers would fit, but the string after them makes the call refuse all three. The
    // text below still shows the single value.
    auto values = Shared({2, 3});
    values.emplace_back(std::make_unique<StringValue>("4"));
    EXPECT_THROW(list.AddSharedAttributeValues(values), ExceptionAttributeValueTypeMismatch);
    EXPECT_THROW(list.AddAttributeValuesIfNotPresent(values), ExceptionAttributeValueTypeMismatch);
    EXPECT_THROW(list.GetAttributeValueByIndex(1), ExceptionIndexOutOfBounds);
    EXPECT_THROW(list.GetAttributeByIndex(1), ExceptionIndexOutOfBounds);
    EXPECT_THROW(list.DeleteAttributeByIndex(1), ExceptionIndexOutOfBounds);
    EXPECT_EQ(Text(list), "0:1");
    EXPECT_FALSE(node.IsInChange());
    EXPECT_EQ(node.GetKept(), nullptr);  // no change has begun

    // An emptied list keeps its kind and goes on refusing strings. This begins a change, so it has
    // to follow the checks of `node`.
    list.DeleteAllAttributes();
    EXPECT_THROW(list.AddAttributeValue(StringValue("1")), ExceptionAttributeValueTypeMismatch);
}

TEST(ListOfValues, AddsWhatIsMissing) {
    struct Case {
        std::initializer_list<int> values;
        bool isAdded;
        char const* result;
    };
    // Both ways of adding must drop values that are in the list and repeated ones. Of 9, 1, 2, 9
    // the 1 is known and the second 9 a repetition, which leaves 9 and 2 for the places 2 and 3.
    for (auto const& c : {
             Case{{}, false, "0:3 1:1"},
             Case{{1, 3}, false, "0:3 1:1"},
             Case{{9, 1, 2, 9}, true, "0:3 1:1 2:9 3:2"},         // in the order given
             Case{{9, 1, 2, 9, 5}, true, "0:3 1:1 2:2 3:5 4:9"},  // from 5 values on, in their own order
             Case{{1, 1, 3, 3, 1}, false, "0:3 1:1"},
         }) {
        ListOfValues list = Integers({3, 1});
        EXPECT_EQ(list.AddAttributeValuesIfNotPresent(Shared(c.values)), c.isAdded);
        EXPECT_EQ(Text(list), c.result);
    }

    ListOfValues resolutions;
    resolutions.AddAttributeValue(ResolutionValue(600, 600, UNITS_DPI));
    ListOfValues::Values values;
    // Five values again, so they are added in their own order. The unit counts in the comparison:
    // 600 per centimetre is not the 600 per inch already there, so it is added, once.
    for (int dots : {600, 600, 300, 300, 1200})
        values.emplace_back(std::make_unique<ResolutionValue>(dots, dots, UNITS_DPCM));
    EXPECT_TRUE(resolutions.AddAttributeValuesIfNotPresent(values));
    EXPECT_EQ(Text(resolutions), "0:600x600x3 1:300x300x4 2:600x600x4 3:1200x1200x4");
    // Null tells that the value was there and nothing was added.
    EXPECT_EQ(resolutions.AddAttributeValueIfNotPresent(std::make_unique<ResolutionValue>(600, 600, 4)),
              nullptr);
}

TEST(ListOfValues, AddsOnlyCollectionsThatHoldSomethingElse) {
    ListOfAttributes const known = Collection({{5, 1}, {6, 2}});
    ListOfAttributes withPlaceHolder = Collection({{6, 2}, {5, 1}, {7, 3}});
    // A member that isn't specified counts as absent, so this collection equals `known` in spite
    // of its third member and the other order.
    withPlaceHolder.GetAttribute(Feature(7))->GetAttributeValuePtr()->SetIsSpecified(false);
    ListOfAttributes const other = Collection({{5, 2}, {6, 1}});
    ListOfValues::Values values;
    for (auto const& collection : std::vector{known, withPlaceHolder, other, other, known})
        values.push_back(collection.Clone());
    ListOfValues list;
    list.AddAttributeValue(known);
    EXPECT_TRUE(list.AddAttributeValuesIfNotPresent(values));
    // Of the five collections just `other` is new, and its second copy is dropped, so one is added
    // to `known`.
    ASSERT_EQ(list.GetSize(), 2u);
    EXPECT_TRUE(list.GetAttributeValueByIndex(1)->IsEqual(other));
}

TEST(ListOfValues, TakesSharedValuesOnce) {
    auto values = Shared({1, 2});
    // The same object twice. One value can't stand for two elements, since a change to one would
    // show in both.
    values.push_back(values[0]);
    {
        ListOfValues list;
        list.AddSharedAttributeValues(values);
        EXPECT_EQ(Text(list), "0:1 1:2 2:1");
        // The first use takes the very object, while the third element keeps its 1 when the first
        // becomes 7, so it is a copy.
        EXPECT_EQ(list.GetAttributeValueByIndex(0), values[0].Get());
        static_cast<IntegerValue*>(list.GetAttributeValueByIndex(0))->SetValue(7);
        EXPECT_EQ(Text(list), "0:7 1:2 2:1");
    }
    // The list is gone, but its change is still seen through the caller's share.
    EXPECT_EQ(values[0]->GetAsVraxString(), "7");
}

TEST(ListOfValues, GivesOutFeaturesOnlyWhenItHoldsNothingElse) {
    FeatureIdSet features;
    ListOfValues mixed = Features({3, 4});
    // This option holds no feature, so nothing at all is moved, not even the two features before
    // it.
    mixed.AddAttributeValue(OptionValue(ValueId()));
    mixed.MoveFeatureIdsToSet(features);
    EXPECT_EQ(mixed.GetSize(), 3u);
    EXPECT_TRUE(features.empty());
    ListOfValues list = Features({9, 4, 9});
    list.MoveFeatureIdsToSet(features);
    EXPECT_TRUE(list.IsEmpty());
    // The repeated 9 is in the set once. The set is ordered by the ids and not by their addresses,
    // so 4 comes first.
    ASSERT_EQ(features.size(), 2u);
    EXPECT_EQ(**features.begin(), Feature(4));
}

TEST(ListOfValues, CanBePutBackAfterEveryChange) {
    ListOfValues::Renumberings unused;
    ListOfValues::Values values;
    FeatureIdSet features;
    using Change = std::function<void(ListOfValues&)>;
    // Every change starts from a new list of 5, 4, 3. It is in falling order, so that sorting has
    // something to do.
    for (Change const& change : std::initializer_list<Change>{
             [](auto& list) { list.AddAttributeValue(OptionValue(Feature(6))); },
             [](auto& list) { list.DeleteAttributeByIndex(0); },
             [](auto& list) { list.DeleteAttribute(list.GetAttribute(1)); },
             [](auto& list) { list.DeleteAllAttributes(); },
             [](auto& list) { list.SwapAttributes(0, 2); },
             [&](auto& list) { list.SortAttributes(AttributeValueLessComparison(), unused); },
             [&](auto& list) { list.MoveAttributeValuesToVector(values); },
             [&](auto& list) { list.MoveFeatureIdsToSet(features); },
             [](auto& list) { list.Assign(Features({9})); },
         }) {
        ListOfValues list = Features({5, 4, 3});
        std::string const before = Text(list);
        // Plain pointers that own nothing. After a change that removes elements, the nodes live on
        // through the shallow clone.
        auto const nodes = {list.GetAttribute(0), list.GetAttribute(1), list.GetAttribute(2)};
        std::unique_ptr<AttributeValue> kept;
        {
            RecordingNode node(list);
            change(list);
            EXPECT_NE(Text(list), before);
            ASSERT_NE(node.GetKept(), nullptr);
            // Cloned once more because `node` and the clone it owns end with this block.
            kept = node.GetKept()->ShallowClone();
        }
        auto& restored = static_cast<ListOfValues&>(*kept);
        // The nodes are shared with the changed list, which may have given them other numbers.
        // Deleting the first of three, for example, makes 0 and 1 of the elements 1 and 2.
        // Numbering by place restores the old text.
        restored.RenumberListOfValuesItemIds(unused);
        EXPECT_EQ(Text(restored), before);
        std::size_t index = 0;
        for (Attribute* node : nodes) {
            EXPECT_EQ(restored.GetAttribute(index), node);       // the very nodes
            EXPECT_EQ(node->GetParentTransactorPtr(), nullptr);  // of which none points to the dead one
            EXPECT_EQ(node->GetAttributeValuePtr()->GetTransactor(), node);
            ++index;
        }
    }
    EXPECT_EQ(values.size(), 3u);
    // The lists and nodes of the loop are gone by now. The moved values live on and must not point
    // to any of them.
    for (auto const& value : values) EXPECT_EQ(value->GetTransactor(), nullptr);
}

TEST(Lists, CompareByWhatTheyHold) {
    // An unspecified list equals any other unspecified one, whatever they hold, but not a
    // specified one with the same contents.
    ListOfValues unspecified = Integers({1});
    unspecified.SetIsSpecified(false);
    ListOfValues otherUnspecified;
    otherUnspecified.SetIsSpecified(false);
    // One of two zeros is unspecified, at a different place in each list. They are equal because
    // the order of plain values doesn't count.
    ListOfValues mixedFlags = Integers({0, 0});
    mixedFlags.GetAttributeValueByIndex(0)->SetIsSpecified(false);
    ListOfValues otherMixedFlags = Integers({0, 0});
    otherMixedFlags.GetAttributeValueByIndex(1)->SetIsSpecified(false);
    // For collections in a list the order does count, so the turned list is different.
    ListOfValues collections, turned;
    collections.AddAttributeValue(Collection({{5, 1}}));
    collections.AddAttributeValue(Collection({{5, 2}}));
    turned.AddAttributeValue(Collection({{5, 2}}));
    turned.AddAttributeValue(Collection({{5, 1}}));
    // An unspecified member is treated as absent, whereas a member that holds an empty list is
    // not.
    ListOfAttributes withUnspecified = Collection({{5, 1}, {6, 2}});
    withUnspecified.GetAttribute(Feature(6))->GetAttributeValuePtr()->SetIsSpecified(false);
    ListOfAttributes withEmptyList = Collection({{5, 1}});
    withEmptyList.AddAttribute(Attribute(Feature(6), ListOfValues()));

    struct Case {
        AttributeValue const* left;
        std::unique_ptr<AttributeValue> right;
        bool areEqual;
    };
    for (auto const& c : {
             Case{&unspecified, otherUnspecified.Clone(), true},
             Case{&unspecified, Integers({1}).Clone(), false},
             Case{&mixedFlags, otherMixedFlags.Clone(), true},
             Case{&mixedFlags, Integers({0, 0}).Clone(), false},
             Case{&collections, collections.Clone(), true},
             Case{&collections, turned.Clone(), false},
             Case{&withUnspecified, Collection({{5, 1}}).Clone(), true},
             Case{&withUnspecified, Collection({{5, 1}, {6, 2}}).Clone(), false},
             Case{&withEmptyList, Collection({{5, 1}}).Clone(), false},
         }) {
        EXPECT_EQ(c.left->IsEqual(*c.right), c.areEqual) << c.left->GetDumpDisplayString(true).ToUtf8();
        // Equality must hold or fail both ways round. The left side isn't less than the right in
        // any case, even where the two are unequal.
        EXPECT_EQ(c.right->IsEqual(*c.left), c.areEqual) << c.left->GetDumpDisplayString(true).ToUtf8();
        EXPECT_FALSE(c.left->LessThan(*c.right));
    }
    EXPECT_TRUE(Integers({1, 2, 2, 3}).IsEqual(Integers({2, 3, 1, 2})));
    // Both lists hold the same distinct numbers, but one has the 2 twice and the other the 3, so
    // repetitions count.
    EXPECT_FALSE(Integers({1, 2, 2, 3}).IsEqual(Integers({1, 2, 3, 3})));
    // An empty list made for integers differs from one that has no kind yet.
    EXPECT_FALSE(ListOfValues().IsEqual(ListOfValues(AVTE_INTEGER)));
}

TEST(ListOfAttributes, CanBeComparedWithoutSomeMembers) {
    ListOfAttributes left = Collection({{5, 1}, {6, 2}});
    ListOfAttributes right = Collection({{6, 9}, {5, 1}, {7, 3}});
    ListValue::Ids const ignored{Feature(6).Clone(), Feature(7).Clone()};
    EXPECT_FALSE(left.IsEqualIgnoringAttributes(right, {}, true));
    // Without the features 6 and 7 both sides come down to 5 with the value 1; the order of
    // members doesn't matter.
    EXPECT_TRUE(left.IsEqualIgnoringAttributes(right, ignored, true));

    // Copied before the members below are added, so that each list gets its own former contents as
    // member 8.
    ListOfAttributes const inner = left, otherInner = right;
    left.AddAttribute(Attribute(Feature(8), inner));
    right.AddAttribute(Attribute(Feature(8), otherInner));
    // With true, the ids are ignored at the top level alone, so the differing 6 and 7 inside
    // member 8 count. With false they are ignored there too.
    EXPECT_FALSE(left.IsEqualIgnoringAttributes(right, ignored, true));
    EXPECT_TRUE(left.IsEqualIgnoringAttributes(right, ignored, false));
}

TEST(ListOfAttributes, RefusesWhatItCannotTake) {
    ListOfAttributes list = Collection({{5, 1}});
    // Every refusal below must come before the list begins a change; the checks at the end rely on
    // that.
    RecordingNode const node(list);
    EXPECT_THROW(list.AddAttribute(Attribute(Feature(5), IntegerValue(2))), ExceptionDuplicateAttributeId);
    EXPECT_THROW(list.AddAttribute(Attribute(ListOfValuesItemId(0), IntegerValue(2))),
                 ExceptionInappropriateAttributeId);
    EXPECT_THROW(list.AddAttribute(std::make_unique<Attribute>(Feature(6), nullptr)),
                 ExceptionInvalidAttributeOperationParamter);
    EXPECT_THROW(list.GetAttributeByIndex(1), ExceptionIndexOutOfBounds);
    // An iterator from the other kind of list is refused with an exception, not answered with
    // false.
    EXPECT_THROW(list.IsValid(*ListOfValues().GetIterator()), ExceptionAttributeValueTypeMismatch);
    FeatureId id = Feature(6);
    // This call creates lists as members, so a kind that is no list is refused.
    EXPECT_THROW(list.AddListAttribute(id, AVTE_INTEGER), ExceptionAttributeValueTypeMismatch);
    EXPECT_FALSE(node.IsInChange());
    EXPECT_EQ(node.GetKept(), nullptr);
    EXPECT_TRUE(list.IsEqual(Collection({{5, 1}})));
}

TEST(ListOfAttributes, FindsItsMembersWhateverWasAddedAndDeleted) {
    // The fixed seed gives the same sequence in every run, so a failure can be repeated.
    std::mt19937 random(1);
    std::vector<int> model;  // features in the order of adding; each one's value is its number
    ListOfAttributes list;
    for (int step = 0; step < 20000; ++step) {
        // Features from 2 to 601. Absent ones are added and present ones deleted half the time, so
        // the list tends towards some 400 members, with many additions and deletions in between.
        int const feature = 2 + static_cast<int>(random() % 600);
        auto const known = std::find(model.begin(), model.end(), feature);
        Attribute* const member = list.GetAttribute(Feature(feature));
        ASSERT_EQ(member != nullptr, known != model.end());
        if (!member) {
            // False means that there was no such member; the call adds it.
            EXPECT_FALSE(list.SetAttributeValue(Feature(feature), std::make_unique<IntegerValue>(feature)));
            model.push_back(feature);
        } else {
            ASSERT_EQ(member->GetAttributeValuePtr()->GetAsVraxString(), CKString(std::to_string(feature)));
            if (random() % 2) {
                list.DeleteAttribute(member);
                model.erase(known);
            }
        }
    }
    ASSERT_EQ(list.GetSize(), model.size());
    // Deleting closes the gap without changing the order, so places still follow the order of
    // adding.
    for (std::size_t i = 0; i < model.size(); ++i)
        EXPECT_TRUE(list.GetAttribute(i)->GetAttributeIdPtr()->IsEqual(Feature(model[i])));
    // Has the number of a feature that is in the list, but is another kind of id, so it must find
    // nothing.
    CapabilityId const capability(tagFeatureEnum{model[0]}, CAPTYPE_SUPPORTED_VALUES);
    EXPECT_EQ(list.GetAttribute(capability), nullptr);
    EXPECT_EQ(list.GetAttribute(ListOfValuesItemId(0)), nullptr);
}

TEST(Lists, LinkTheirNodesUpToTheRoot) {
    // `root` takes ownership in the next line; the plain pointer is kept to build the tree
    // further.
    ListOfAttributes* const list = new ListOfAttributes;
    Attribute root(Feature(2), std::unique_ptr<AttributeValue>(list));
    FeatureId id = Feature(200);
    auto& pages = static_cast<ListOfValues&>(list->AddListAttribute(id, AVTE_LISTOFVALUES));
    ListOfValuesItemId item(9);
    ListValue& page = pages.AddListAttribute(item, AVTE_LISTOFATTRIBUTES);
    // The id passed in is corrected to the number the element really got, 0 instead of 9.
    EXPECT_EQ(item.GetItemIndex(), 0u);
    Attribute* const leaf = page.AddAttribute(Attribute(Feature(5), IntegerValue(1)));

    std::vector<Transactor const*> way;
    root.SetAttributeValue(root.ReleaseAttributeValue());  // links the whole tree
    // Walks from the value's own node to the parent of each node until there is none. The way has
    // four stops: the leaf, the nodes of the page and of the list of pages, and the root.
    for (Transactor const* node = leaf->GetAttributeValuePtr()->GetTransactor(); node;
         node = node->GetParentTransactorPtr())
        way.push_back(node);
    EXPECT_EQ(way,
              (std::vector<Transactor const*>{leaf, page.GetTransactor(), pages.GetTransactor(), &root}));
    EXPECT_TRUE(list->ContainsSpecifiedValue());
}

TEST(Lists, CopyFromAListInsideThemselves) {
    ListOfAttributes list = Collection({{5, 1}});
    list.AddAttribute(Attribute(Feature(6), Collection({{7, 3}})));
    // The source belongs to a member that the assignment removes, so its contents have to be taken
    // over before the old members go.
    EXPECT_TRUE(list.Assign(*list.GetAttribute(Feature(6))->GetAttributeValuePtr()));
    EXPECT_TRUE(list.IsEqual(Collection({{7, 3}})));
    auto const clone = list.Clone();
    // Changes the original after cloning. The clone must keep its 3, which shows that the values
    // were copied and not shared.
    static_cast<IntegerValue*>(list.GetAttribute(Feature(7))->GetAttributeValuePtr())->SetValue(4);
    EXPECT_TRUE(clone->IsEqual(Collection({{7, 3}})));

    ListOfValues collections;
    // An empty list still counts as a specified value until its own flag is taken away.
    collections.AddAttributeValue(ListOfValues());
    EXPECT_TRUE(collections.ContainsSpecifiedValue());
    collections.GetAttributeValueByIndex(0)->SetIsSpecified(false);
    EXPECT_FALSE(collections.ContainsSpecifiedValue());
}

}  // namespace
}  // namespace drv
