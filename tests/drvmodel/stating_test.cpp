// How constraints are stated: options, comments and origins of definitions.
#include "constraintengine/stating/constraintmkiidefinition.h"

#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "support/memoryhost.h"
#include "support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type"), kSides = FeatureNamed("sides");
constexpr tagValueEnum kA{5002}, kB{5003};

// The type is always 0, so the number alone tells requests apart.
class Request final : public IConstraintMsgRequest {
public:
    explicit Request(int id) : IConstraintMsgRequest(ConstraintMsgTypeEnum{0}), id_(id) {}
    // The cast isn't checked: the other request must be of this class too.
    bool IsEqual(IConstraintMsgRequest const& other) const override {
        return id_ == static_cast<Request const&>(other).id_;
    }
    bool LessThan(IConstraintMsgRequest const& other) const override {
        return id_ < static_cast<Request const&>(other).id_;
    }

private:
    int id_;
};

// The constraints that definitions make in a model in memory.
struct ExpansionTest : testing::Test {
    static constexpr tagFeatureEnum kPageOverrides = FeatureNamed("page-overrides"),
                                    kMediaCol = FeatureNamed("media-col"),
                                    kResolution = FeatureNamed("printer-resolution");

    // Members are initialized in the order of declaration, and both the engine and represented are
    // built from the host, so it has to come first.
    SharedPtr<MemoryHost> host{new MemoryHost};
    ConstraintEngineMkII engine{host};
    RepresentedFeatures represented{*host};

    ExpansionTest() { engine.Initialize(); }

    // The definition is gone on return, but the constraints it made stay in the model, where
    // CountConstraints finds them.
    void Expand(Condition const& trigger, Condition const& target) {
        ConstraintMkIIDefinition definition(trigger, target);
        definition.Initialize(&engine);
        definition.AddConstraints(represented);
    }
    // Asks without adding the setting to the model; one that isn't there counts as having no
    // constraints.
    std::size_t CountConstraints(FeatureIdWithContext const& path) {
        auto const feature = host->GetFeatureInfo(path, false);
        return feature ? feature->GetParticipatingConstraints().size() : 0;
    }
    // The list's length is set to item + 1, so pages must be added in rising order: adding page 0
    // after page 1 would shrink the list to one item.
    FeatureIdWithContext AddPage(unsigned item) {
        FeatureIdWithContext const path = Path(kPageOverrides, Item{item}, kMediaCol, kMediaType);
        (*host)[path].supportedValues = {kA, kB};
        (*host)[kPageOverrides].items = item + 1;
        return path;
    }
};

}  // namespace

TEST(ConditionOptions, JoinedKeepTheEntriesOfTheFirst) {
    ConditionOptions const first = ConditionOptions(kA) | OR_VALUE_IS_UNSPECIFIED;
    // kB and AND_VALUE_IS_NOT_UNSPECIFIED lose to the entries that first already has.
    // USE_UNSPECIFIED is kept because the treatment in special pages is an entry of its own and
    // was still empty. ConstraintMkIIOptions joins the other way round.
    ConditionOptions const both = first | ConditionOptions(kB) | AND_VALUE_IS_NOT_UNSPECIFIED |
                                  USE_UNSPECIFIED | TreatmentOfMixedSizeValueEnum{0};
    EXPECT_TRUE(both.GetPreferredAlternateValue()->IsEqual(OptionValue(ValueId(kA))));
    EXPECT_EQ(both.GetInterpretedTreatmentOfUnspecified(), OR_VALUE_IS_UNSPECIFIED);
    EXPECT_EQ(both.GetInterpretedTreatmentOfUnspecifiedInSpecialPages(), USE_UNSPECIFIED);
    EXPECT_FALSE(both.GetTreatmentMixedSizeValueEnum()) << "left out";
}

TEST(ConditionOptions, CompareByThePreferredValueAndThreeTreatments) {
    struct Case {
        ConditionOptions left, right;
        bool areEqual, isLess;
    };
    // A missing preferred value equals 5 and yet sorts before it, so neither comparison can be
    // derived from the other. The kind of feature relation doesn't count at all. In the last row 5
    // sorts before 6 although only the left side states a treatment.
    for (auto const& c :
         {Case{{}, {}, true, false}, Case{{}, 5, true, true}, Case{5, {}, true, false},
          Case{5, 6, false, true},
          Case{FEATURE_RELATION_ONLY_SET_LEFT_FEATURE, FEATURE_RELATION_PREFER_SET_LEFT_FEATURE, true, false},
          Case{{}, OR_VALUE_IS_UNSPECIFIED, false, true},
          Case{USE_JOB_LEVEL_VALUE, USE_UNSPECIFIED, false, true},
          Case{ConditionOptions(5) | USE_UNSPECIFIED, ConditionOptions(6), false, true}}) {
        EXPECT_EQ(c.left == c.right, c.areEqual) << c.left.GetDumpDisplayString(true).ToUtf8();
        EXPECT_EQ(c.left < c.right, c.isLess) << c.left.GetDumpDisplayString(true).ToUtf8();
    }
}

TEST(ConditionOptions, DescribeTheEntriesThatArePresent) {
    EXPECT_EQ(ConditionOptions().GetDumpDisplayString(true), "");
    // The entries come in a fixed order, not in the order of joining: the relation is joined
    // before USE_UNSPECIFIED but printed after it. Each entry is followed by a comma and a space,
    // the last one too.
    EXPECT_EQ((ConditionOptions(true) | FEATURE_RELATION_ONLY_SET_LEFT_FEATURE | USE_UNSPECIFIED)
                  .GetDumpDisplayString(false),
              "Condition Options: " + BooleanValue(true).GetDumpDisplayString(false) +
                  ", USE_UNSPECIFIED, FEATURE_RELATION_ONLY_SET_LEFT_FEATURE, ");
}

TEST(ConstraintMkIIOptions, TheTypeDecidesWhatIsDisabledAndWhenItRuns) {
    struct Case {
        ConstraintMkIIOptions options;
        DisableBehaviorEnum disables;
        int priority;
    };
    // What isn't stated is derived from the type, and empty options act as a restriction on values
    // with priority 26012. The last row states a priority alone, which replaces the derived one
    // and leaves the disabling as it was.
    for (auto const& c : {Case{{}, DBE_DISABLE_VALUES_ONLY, 26012},
                          Case{CT_INTERATTRIBUTE_PREFERENCE, DBE_DISABLE_NOTHING, 26010},
                          Case{CT_INTERATTRIBUTE_DEFAULT_RESTRICTION, DBE_DISABLE_VALUES_ONLY, 26015},
                          Case{CT_INTERATTRIBUTE_SYNCHRONIZATION, DBE_DISABLE_NOTHING, 26007},
                          Case{OBSERVER_PRIORITY_DELAYED, DBE_DISABLE_VALUES_ONLY, 26019}}) {
        EXPECT_EQ(c.options.GetDisableBehaviorEnum(), c.disables);
        EXPECT_EQ(c.options.GetPriority(), c.priority);
    }
}

TEST(ConstraintMkIIOptions, JoinedTakeTheEntriesOfTheSecond) {
    // RB_PREVENT_ROLLBACK replaces the earlier RB_ALLOW_ROLLBACK, while CBR_TRUE survives because
    // nothing joined later states that entry. The unsigned 17 becomes the message id.
    auto const both = ConstraintMkIIOptions(RB_ALLOW_ROLLBACK) | CBR_TRUE | RB_PREVENT_ROLLBACK |
                      OBSERVER_PRIORITY_DELAYED | ConstraintMkIIOptions(17u);
    EXPECT_EQ(both.GetAllowOrPreventRollbackEnum(), RB_PREVENT_ROLLBACK);
    EXPECT_TRUE(both.IsCbr());
    EXPECT_EQ(both.GetInfoBtnMsgId(), 17u);
    EXPECT_EQ(both.GetPriority(), OBSERVER_PRIORITY_DELAYED);

    EXPECT_EQ((both | DBE_DISABLE_CONTROLS).GetDisableBehaviorEnum(), DBE_DISABLE_CONTROLS);
    // Both orders are tried because a later entry normally wins; here the type overrules the
    // stated behavior either way.
    for (auto const& preference :
         {ConstraintMkIIOptions(CT_INTERATTRIBUTE_PREFERENCE) | DBE_DISABLE_VALUES_ONLY,
          ConstraintMkIIOptions(DBE_DISABLE_VALUES_ONLY) | CT_INTERATTRIBUTE_PREFERENCE})
        EXPECT_EQ(preference.GetDisableBehaviorEnum(), DBE_DISABLE_NOTHING) << "only restrictions disable";
}

TEST(ConstraintMkIIOptions, CompareRequestsByWhatTheyAskFor) {
    auto const with = [](int request) {
        return ConstraintMkIIOptions(ConstraintMkIIOptions::MsgRequest(new Request(request)));
    };
    // Each call makes a new Request, so this holds only if the requests themselves are compared
    // and not their addresses.
    EXPECT_EQ(with(1), with(1));
    EXPECT_FALSE(with(1) == with(2));
    EXPECT_FALSE(with(1) == ConstraintMkIIOptions());
    // Empty options report CBR_FALSE as their default too, but stating it still makes a difference
    // to equality.
    EXPECT_FALSE(ConstraintMkIIOptions(CBR_FALSE) == ConstraintMkIIOptions()) << "absent isn't the default";
}

TEST(ConstraintMkIIOptions, DescribeEntriesAndDefaults) {
    ConstraintMkIIOptions const none;
    EXPECT_EQ(none.GetDumpDisplayString(true), "");
    EXPECT_EQ(none.GetIsCbrDumpDisplayString(false), "");
    // The star marks a default that nobody stated; with false as the argument such an entry gives
    // an empty text. The message id has no star and shows 0 instead.
    EXPECT_EQ(none.GetIsCbrDumpDisplayString(true), "*CBR_FALSE");
    EXPECT_EQ(none.GetInfoBtnMsgIdDumpDisplayString(true), "InfoBtnMsgResId: 0");
    EXPECT_EQ(none.GetPriorityDumpDisplayString(true), "*OBSERVER_PRIORITY_CONSTRAINTS");
    // Joined from priority to type, yet printed from type to priority. The message id is above
    // 2147483647, so printing it as a signed 32-bit number would show a negative one.
    auto const all = ConstraintMkIIOptions(OBSERVER_PRIORITY_DELAYED) | ConstraintMkIIOptions(4000000000u) |
                     DBE_DISABLE_CONTROLS | CT_INTERATTRIBUTE_RESTRICTION;
    EXPECT_EQ(all.GetDumpDisplayString(true),
              "CT_INTERATTRIBUTE_RESTRICTION, DBE_DISABLE_CONTROLS, InfoBtnMsgResId: 4000000000, "
              "OBSERVER_PRIORITY_DELAYED, ");
}

TEST(Condition, JoinsWhatBothSidesHold) {
    Condition const a{kMediaType, EQUAL_TO, kA};
    Condition const b{kSides, EQUAL_TO, kB};
    // Comparing the addresses shows that joining with an empty condition hands back the same
    // object and wraps nothing around it.
    EXPECT_EQ((a | Condition()).Get().Get(), a.Get().Get());
    EXPECT_EQ((Condition() | a).Get().Get(), a.Get().Get());
    EXPECT_TRUE((Condition() | Condition()).IsEmpty());

    std::vector<FeatureId> features;
    (a | b | a)->GetParticipatingFeatureIds(features);
    // The features are listed from left to right and repeated ones are kept: a | b | a gives three
    // entries for two features.
    EXPECT_EQ(features, (std::vector<FeatureId>{kMediaType, kSides, kMediaType}));
    EXPECT_EQ(a | b, *a.Get() | b);
}

TEST(Condition, EqualsOneThatSaysTheSame) {
    ConstrainableFeature const onCovers(kMediaType, ContextSet::AnyCoverMediaCol());
    // Each entry says something different from all the others, often by a single detail: the
    // operator, the contexts, the treatment or the kind of value. So kA differs from a set holding
    // just kA, and true differs from the text "true". A new entry must differ in the same way, or
    // the loop below fails.
    std::vector<Condition> const all{
        {},
        {kMediaType, EQUAL_TO, kA},
        {kMediaType, NOT_EQUAL_TO, kA},
        {kMediaType, EQUAL_TO, kB},
        {onCovers, EQUAL_TO, kA},
        {kMediaType, EQUAL_TO, ValSet{kA}},
        {kMediaType, EQUAL_TO, ValSet{kA, kB}},
        {kMediaType, EQUAL_TO, kSides},
        {kMediaType, EQUAL_TO, onCovers},
        {kMediaType, EQUAL_TO, 5},
        {kMediaType, EQUAL_TO, 6},
        {kMediaType, EQUAL_TO, 6, USE_UNSPECIFIED},
        {kMediaType, EQUAL_TO, true},
        {kMediaType, EQUAL_TO, "true"},
        {kMediaType, EQUAL_TO, RangeOfInteger(6, 5)},
        {kMediaType, EQUAL_TO, Dimension(5, kMillimetre)},
        {kMediaType, EQUAL_TO, RangeOfDimension(Dimension(5, kMillimetre), Dimension(6, kMillimetre))},
        Condition(kMediaType, EQUAL_TO, kA) | Condition(kSides, EQUAL_TO, kA),
    };
    // The loops go by reference, so equal addresses mean the same entry. Each pair is compared in
    // both directions, which also checks that equality is symmetric.
    for (auto const& left : all)
        for (auto const& right : all)
            EXPECT_EQ(left == right, &left == &right) << &left - all.data() << " and " << &right - all.data();
    // The order in which a set's values are written doesn't matter.
    EXPECT_EQ(Condition(onCovers, EQUAL_TO, ValSet{kB, kA}), Condition(onCovers, EQUAL_TO, ValSet{kA, kB}));
}

TEST(ConstraintMkIIDefinition, EachHasItsOwnNumber) {
    ConstraintMkIIDefinition first{Condition{kMediaType, EQUAL_TO, kA}, Condition{kSides, EQUAL_TO, kB}};
    first.SetIsXmlConstraint();
    first.SetXmlGuidString("guid");
    ConstraintMkIIDefinition const copy(first);
    // The step of one relies on no other definition being made in between.
    EXPECT_EQ(copy.GetConstraintDefinitionId(), first.GetConstraintDefinitionId() + 1);
    EXPECT_TRUE(first < copy);
    // The number and the GUID don't count here: the copy has its own number and an empty GUID, and
    // still says the same. The mark as an XML constraint is copied, the GUID isn't.
    EXPECT_TRUE(copy.Equals(first));
    EXPECT_TRUE(copy.GetIsXmlConstraint());
    EXPECT_EQ(copy.GetXmlGuidString(), "");

    ConstraintMkIIDefinition other;
    EXPECT_FALSE(other.Equals(first));
    other = first;
    EXPECT_TRUE(other.Equals(first));
    // After the assignment the number is still not that of first, so assigning can't give two
    // definitions the same number.
    EXPECT_EQ(other.GetConstraintDefinitionId(), copy.GetConstraintDefinitionId() + 1);
}

TEST_F(ExpansionTest, WalksTheSettingsOfBothSidesInStep) {
    auto const in = [](tagFeatureEnum feature, ContextSet const& contexts) {
        return Condition{{feature, contexts}, EQUAL_TO, kA};
    };
    ContextSet const one = ContextSet::FrontCover();
    ContextSet const two = ContextSet::AnyCover();
    ContextSet const three = two | ContextSet::Job();
    FeatureIdWithContext const firstOfTarget = Path(FeatureNamed("cover-front"), kSides);
    FeatureIdWithContext const secondOfTarget = Path(FeatureNamed("cover-back"), kSides);

    // The single target is paired with each of the three settings of the trigger, which gives it
    // three constraints.
    Expand(in(kMediaType, three), in(kSides, one));
    EXPECT_EQ(CountConstraints(firstOfTarget), 3u);
    // The pairs are first with first, second with second, and third with second again. So the
    // first target goes from 3 to 4 and the second gets 2.
    Expand(in(kMediaType, three), in(kSides, two));
    EXPECT_EQ(CountConstraints(firstOfTarget), 4u);
    EXPECT_EQ(CountConstraints(secondOfTarget), 2u) << "the last one is repeated";
    // Two settings of the trigger can't be matched with three of the target, so nothing is added.
    Expand(in(kMediaType, two), in(kSides, three));
    EXPECT_EQ(CountConstraints(secondOfTarget), 2u) << "it can't be walked in step";
}

TEST_F(ExpansionTest, MakesNothingOfWhatCantWork) {
    Condition const usable{kMediaType, EQUAL_TO, kA};
    Condition const withoutState{kResolution, EQUAL_TO, kA};
    Condition const nowhere{{kSides, ContextSet()}, EQUAL_TO, kA};
    // The last entry joins a usable condition with an unusable one: a single bad part must drop
    // the whole definition, not just its own half.
    for (Condition const& other : {Condition(), withoutState, nowhere, usable | withoutState}) {
        // Each condition is tried on both sides, since the trigger and the target have to be
        // usable alike.
        Expand(usable, other);
        Expand(other, usable);
    }
    // The usable condition is about this setting, so a constraint made by any of the expansions
    // would be counted here.
    EXPECT_EQ(CountConstraints(Path(kMediaType)), 0u);
}

TEST_F(ExpansionTest, NewItemsOfAListGetConstraintsOnce) {
    FeatureIdWithContext const pages = Path(kPageOverrides);
    // The path names the list without an item, so the definition applies to the pages in it,
    // whatever their number.
    ConstraintMkIIDefinition definition(
        Condition{{kMediaType, Path(kPageOverrides, kMediaCol)}, EQUAL_TO, kA},
        Condition{kSides, EQUAL_TO, kB});
    definition.Initialize(&engine);
    // The declarators are evaluated from left to right, which gives AddPage the rising order it
    // needs.
    auto const first = AddPage(0), second = AddPage(1);
    definition.AddConstraints(represented);
    // Both pages share the one target, so it takes part in two constraints, one for each page.
    EXPECT_EQ(CountConstraints(Path(kSides)), 2u);

    auto const third = AddPage(2), fourth = AddPage(3);
    auto const list = host->GetFeatureInfo(pages, true);
    EXPECT_TRUE(definition.IsListOfCollectionsFeatureInvolved(list));
    // The list has grown from two pages to four. Expanding the old pages again would leave them
    // with two constraints each, which the next check would catch.
    definition.AddMissingListOfCollectionsConstraints(list, 2, represented);
    for (auto const& page : {first, second, third, fourth}) EXPECT_EQ(CountConstraints(page), 1u);

    constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
    auto const inserts = host->GetFeatureInfo(Path(kInserts), true);
    EXPECT_FALSE(definition.IsListOfCollectionsFeatureInvolved(inserts));
    // An answer remembered from the previous conditions must not survive the assignment. The
    // target is empty here, so being named by the trigger is enough to involve a list.
    definition = ConstraintMkIIDefinition(Condition{{kMediaType, Path(kInserts)}, EQUAL_TO, kA}, {});
    EXPECT_TRUE(definition.IsListOfCollectionsFeatureInvolved(inserts)) << "it says something else now";
}

TEST(ConstraintMkIIDefinition, SaysWhereItWasStated) {
    ConstraintMkIIDefinition definition;
    definition.SetDebugOriginStrings("trays.cpp", 12, "a", "b", "<xml/>");
    EXPECT_EQ(definition.GetDebugOriginLocationString(), "Added in trays.cpp - Line: 12");
    EXPECT_EQ(definition.GetDebugOriginMacroString(), "ADD_CONSTRAINT( a, b );");
    definition.SetXmlGuidString("{1}");
    definition.SetDebugOriginStrings("trays.cpp", 12, "a", "b", "<xml/>");
    // Once a GUID is set, it shows up as a third argument of the macro.
    EXPECT_EQ(definition.GetDebugOriginMacroString(), "ADD_CONSTRAINT( a, b, L\"{1}\" );");
    EXPECT_EQ(definition.GetXmlDebugOutputString(), "");
    // The text given for the second argument decides, as the definition has no conditions at all.
    // With this text the location names the GUID instead of the file and line, the macro is left
    // empty, and the XML, dropped before, is kept.
    definition.SetDebugOriginStrings("trays.cpp", 12, "a", "Condition(*shpTriggerCondition)", "<xml/>");
    EXPECT_EQ(definition.GetDebugOriginLocationString(), "Added in Master.kcf file - GUID: {1}");
    EXPECT_EQ(definition.GetDebugOriginMacroString(), "");
    EXPECT_EQ(definition.GetXmlDebugOutputString(), "<xml/>");
}

TEST(ConstraintMetaData, FindsTheCommentsAmongTheCategories) {
    struct Case {
        char const* stack;
        std::vector<CKString> comments;
    };
    // A category line and a blank line give no comment. The marker starts a new comment, and a
    // line without it continues the one before: A and B become one, C the next. The first of these
    // ends with a line break, the last doesn't. Text with no marker before it still counts, but
    // gets a leading space, as in " plain".
    for (auto const& c :
         {Case{"", {}}, Case{"VANTE_NOT_SPECIFIED\n  \n", {}}, Case{"plain", {" plain"}},
          Case{"VANTE_ADD_UI_OMBR_CONSTRAINTS\n::COMMENT:: A\r\n  B \n::COMMENT:: C\n", {"A B\r\n", "C"}}})
        EXPECT_EQ(ConstraintMetaData(c.stack).GetConstraintCommentStrings(), c.comments) << c.stack;
}

}  // namespace drv
