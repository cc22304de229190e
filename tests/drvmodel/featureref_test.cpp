/*
 * Exercises the typed handles through which settings are read and written, against a model that
 * starts without source data. A read takes the setting's own value first, then its default, then
 * what the printer offers, while its result tells only whether the setting itself is specified.
 * Handles from the services work on the current settings and those from the defaults list on the
 * default tree, so most tests write to one tree and look at the other. The later tests cover
 * copying, assignment, lists and collections, observers and undo.
 */
#include "datamodel/featureref/featureref.h"

#include "base/exception.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

// These names are looked up at compile time, as the results are constexpr. A value is looked up
// within its feature, as one-sided is within sides.
constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
constexpr tagFeatureEnum kTrimWidth = FeatureNamed("booklet-trim-width");
constexpr tagFeatureEnum kHoldUntil = FeatureNamed("job-hold-until-time");
constexpr tagFeatureEnum kSalt = FeatureNamed("encryption-salt");
constexpr tagFeatureEnum kEncrypted = FeatureNamed("kdrv-pdl-encryption-enabled");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");

// Leaves the integrator interfaces untouched, so the model starts without capabilities and a test
// has to add those it relies on.
void StateNothing(SourceDataIntegratorInterfaces&) {}

// The framework builds a new fixture for each test, so no setting or capability carries over. The
// model must stay the first member, because the members after it are initialised from it.
struct FeatureRefs : testing::Test {
    DataModel model{StateNothing, DataModel::kWithoutHandlers};
    FeatureServices& services = model.services;
    ICapabilitiesIntegrator& capabilities = model.manager.GetCapabilitiesIntegrator();
    ListOfFeaturesRef defaults = model.manager.GetDefaultSettings();

    // Builds a handle straight from the components, without the services, so that a test can ask
    // for a kind that doesn't fit the path. The constructor is what refuses it.
    template <class Ref>
    Ref Get(FeatureIdWithContext const& path) {
        return Ref(model.manager.GetFeatureRefComponents(), path);
    }
};

// Writes a value, reads it back and finds it as the default of another setting's handle.
template <class Ref, class... Parts>
void ExpectReadsWhatItWrites(Ref ref, Ref defaultRef, FeatureRefEnum kind, Parts const&... written) {
    EXPECT_EQ(ref.GetFeatureRefType(), kind);
    SCOPED_TRACE(FeatureRef::GetDebugDisplayString(kind).ToUtf8());
    // The types come from the arguments and are handed to GetValue by reference, so a caller must
    // pass exactly the type that the handle reads: ValueId(kTwoSided) and not the bare enum value.
    std::tuple<Parts...> read;
    auto const get = [&] { return std::apply([&](auto&... part) { return ref.GetValue(part...); }, read); };
    EXPECT_FALSE(get());
    EXPECT_EQ(read, std::tuple<Parts...>());
    defaultRef.SetValue(written...);
    // The default is delivered into the parts, but the result stays false, since the setting
    // itself has no value yet.
    EXPECT_FALSE(get());
    EXPECT_EQ(read, std::tuple(written...));
    EXPECT_TRUE(ref.GetDefaultAttributeValue()->IsSpecified());
    EXPECT_FALSE(ref.IsSpecified());
    // Emptied again, because the default left the same value here and would hide a read that
    // delivers nothing.
    read = {};
    ref.SetValue(written...);
    EXPECT_TRUE(get());
    EXPECT_EQ(read, std::tuple(written...));
    EXPECT_TRUE(ref.Clone()->IsSpecified());
}

}  // namespace

TEST_F(FeatureRefs, ReadAndWriteEveryKindOfValue) {
    // The two kinds of range are tried on features created here, the other kinds on built-in ones.
    FeatureId const range = FeatureId::CreateNewFeature({.name = "my-range", .syntax = AVTE_RANGEOFINTEGER});
    FeatureId const lengths =
        FeatureId::CreateNewFeature({.name = "my-lengths", .syntax = AVTE_RANGEOFDIMENSION});
    Dimension const millimetre(1, kMillimetre);
    UtcTime time;
    time.SetWithIso8601String("2024-02-29T12:30:00Z");
    auto const job = services.GetFeatures();
    ExpectReadsWhatItWrites(job.GetBooleanFeature(kEncrypted), defaults.GetBooleanFeature(kEncrypted),
                            FEATURE_REF_BOOLEAN_FEATURE, true);
    ExpectReadsWhatItWrites(job.GetIntegerFeature(kCopies), defaults.GetIntegerFeature(kCopies),
                            FEATURE_REF_INTEGER_FEATURE, 3);
    ExpectReadsWhatItWrites(job.GetOptionFeature(kSides), defaults.GetOptionFeature(kSides),
                            FEATURE_REF_OPTION_FEATURE, ValueId(kTwoSided));
    ExpectReadsWhatItWrites(job.GetStringFeature(kJobName), defaults.GetStringFeature(kJobName),
                            FEATURE_REF_STRING_FEATURE, CKString("report"));
    ExpectReadsWhatItWrites(job.GetDimensionFeature(kTrimWidth), defaults.GetDimensionFeature(kTrimWidth),
                            FEATURE_REF_DIMENSION_FEATURE, millimetre);
    ExpectReadsWhatItWrites(job.GetRangeFeature(range), defaults.GetRangeFeature(range),
                            FEATURE_REF_RANGE_FEATURE, 2, 5);
    ExpectReadsWhatItWrites(job.GetRangeOfDimensionFeature(lengths),
                            defaults.GetRangeOfDimensionFeature(lengths),
                            FEATURE_REF_RANGE_OF_DIMENSION_FEATURE, Dimension(), millimetre);
    // The three parts differ from one another, so a width and height that change places on the way
    // would show.
    ExpectReadsWhatItWrites(job.GetResolutionFeature(kResolution), defaults.GetResolutionFeature(kResolution),
                            FEATURE_REF_RESOLUTION_FEATURE, 600, 300, UNITS_DPCM);
    ExpectReadsWhatItWrites(job.GetBytesFeature(kSalt), defaults.GetBytesFeature(kSalt),
                            FEATURE_REF_BYTES_FEATURE, ByteBuffer("salt", 4));
    ExpectReadsWhatItWrites(job.GetDateTimeFeature(kHoldUntil), defaults.GetDateTimeFeature(kHoldUntil),
                            FEATURE_REF_DATETIME_FEATURE, time);
}

TEST_F(FeatureRefs, AreRefusedForSettingsOfAnotherKind) {
    EXPECT_THROW(Get<IntegerFeatureRef>(Path(kJobName)), ExceptionFeatureIsOfADifferentType);
    // With an item named, the path means a single value of finishings, so a handle for the whole
    // list is refused. Without one it is a list of values, which a handle for a list of features
    // doesn't accept either.
    EXPECT_THROW(Get<ListOfValuesRef>(Path(kFinishings, Item{0})), ExceptionFeatureIsOfADifferentType);
    EXPECT_THROW(Get<ListOfFeaturesRef>(Path(kFinishings)), ExceptionFeatureIsOfADifferentType);
    EXPECT_NO_THROW(Get<OptionFeatureRef>(Path(kAnyFeature)));
    // A list without an item stands for its first one, also on the way.
    EXPECT_EQ(Get<OptionFeatureRef>(Path(kFinishings)).GetFeatureIdWithContextRef(),
              Path(kFinishings, Item{0}));
    EXPECT_EQ(Get<IntegerFeatureRef>(Path(kInserts, kAfterPage)).GetFeatureIdWithContextRef(),
              Path(kInserts, Item{0}, kAfterPage));
}

// The whole message is compared, so rewording one means changing it here too. A number without a
// feature is told as the number, because there is no name to give.
TEST_F(FeatureRefs, TellWhichSettingOrValueWasAskedForWrongly) {
    struct Case {
        std::function<void()> mistake;
        char const* message;
    };
    // The last case asks for option 7 while no options were stated for sides, hence 7 of 0.
    for (auto const& c :
         {Case{[] { FeatureId(CKString("sidse")); }, "there is no sidse"},
          Case{[] { FeatureId(tagFeatureEnum{99999}).GetSyntax(); }, "there is no 99999"},
          Case{[] { ValueId(kSides, "none"); }, "sides has no value none"},
          Case{[&] { Get<IntegerFeatureRef>(Path(kSides)); },
               "sides is a FEATURE_REF_OPTION_FEATURE, not a FEATURE_REF_INTEGER_FEATURE"},
          Case{[&] { Get<IntegerFeatureRef>(Path(kSides, kCopies)).SetValue(1); }, "sides is no collection"},
          Case{[&] { Get<OptionFeatureRef>(Path(kSides)).GetOptionCapabilities().GetOptionWithState(7); },
               "7 of 0"}}) {
        // Only exceptions of the KelvoException family are compared. Another kind leaves the test
        // body and is reported by the framework, and a mistake that throws nothing reaches the
        // explicit failure.
        try {
            c.mistake();
            ADD_FAILURE() << "nothing is told of: " << c.message;
        } catch (KelvoException const& exception) {
            EXPECT_EQ(exception.GetMessage(), c.message);
        }
    }
}

TEST_F(FeatureRefs, ReadWhatThePrinterOffersWhenNothingElseIsThere) {
    auto const copies = services.GetIntegerFeature(Path(kCopies));
    struct Case {
        int lower, upper, value;
    };
    // Starts at 7 so that the 0 expected below proves that the read has overwritten it.
    std::int32_t value = 7;
    // A range alone is not enough: until the feature is added as supported, the read gives 0 and
    // not the lower bound 3.
    capabilities.AddIntegerRangeCapability(Path(kCopies), {3, 10});
    copies.GetValue(value);
    EXPECT_EQ(value, 0) << "the printer doesn't have the setting";
    capabilities.AddSupportedFeature({}, kCopies, kMergeItems);
    // Zero is taken if the range contains it, and otherwise the lower bound. So -5 to 10 gives 0
    // and 3 to 10 gives 3, while -9 to -4 gives -9 and not -4, which is nearer to zero. Each new
    // range takes the place of the one before.
    for (auto const& c : {Case{-5, 10, 0}, Case{3, 10, 3}, Case{-9, -4, -9}}) {
        capabilities.AddIntegerRangeCapability(Path(kCopies), {c.lower, c.upper});
        EXPECT_FALSE(copies.GetValue(value));
        EXPECT_EQ(value, c.value) << c.lower << " to " << c.upper;
    }
    capabilities.AddSupportedFeature({}, kTrimWidth, kMergeItems);
    // Lengths follow the same rule: -50 to 50 mm gives 0, and 10 to 50 mm gives 10 mm.
    for (auto const& c : {Case{-50, 50, 0}, Case{10, 50, 10}}) {
        capabilities.AddDimensionRangeCapability(
            Path(kTrimWidth), {Dimension(c.lower, kMillimetre), Dimension(c.upper, kMillimetre)});
        Dimension length;
        EXPECT_FALSE(services.GetDimensionFeature(Path(kTrimWidth)).GetValue(length));
        EXPECT_EQ(length, Dimension(c.value, kMillimetre)) << c.lower << " to " << c.upper;
    }

    auto const sides = services.GetOptionFeature(Path(kSides));
    capabilities.AddSupportedFeature({}, kSides, kMergeItems);
    // The order matters, because the first option offered is the one that is read: two-sided here.
    capabilities.AddOptionsCapability(Path(kSides), {kTwoSided, kOneSided}, kReplaceItems);
    ValueId side;
    EXPECT_FALSE(sides.GetValue(side));
    EXPECT_EQ(side, ValueId(kTwoSided));
    // The form without an argument gives an empty value unless the setting is specified, so the
    // offer of the printer shows only through the form above. It doesn't count as a default
    // either.
    EXPECT_EQ(sides.GetValue(), ValueId());
    EXPECT_EQ(sides.GetDefaultValue(), ValueId());

    capabilities.AddSupportedFeature({}, kResolution, kMergeItems);
    capabilities.AddResolutionsCapability(Path(kResolution), {{600, 300, UNITS_DPI}}, kReplaceItems);
    Resolution resolution;
    EXPECT_FALSE(services.GetResolutionFeature(Path(kResolution)).GetValue(resolution));
    EXPECT_EQ(resolution, Resolution(600, 300, UNITS_DPI));
}

TEST_F(FeatureRefs, KeepAValueThatIsNotSpecified) {
    // Differs from the value set next, so that the read below tells which of the two it found.
    defaults.GetOptionFeature(kSides).SetValue(kOneSided);
    auto sides = services.GetOptionFeature(Path(kSides));
    sides.SetValue(kTwoSided);
    // Clears the mark only. The value stays and still goes before the default: the read gives
    // two-sided, with false as its result.
    sides.SetIsSpecified(false);
    ValueId value;
    EXPECT_FALSE(sides.GetValue(value));
    EXPECT_EQ(value, ValueId(kTwoSided));
    EXPECT_EQ(sides.GetValue(), ValueId());
    EXPECT_TRUE(sides.IsDefaultSpecified());
    // The default carries a mark of its own, and that mark is what IsDefaultSpecified reports.
    defaults.GetOptionFeature(kSides).SetIsSpecified(false);
    EXPECT_FALSE(sides.IsDefaultSpecified());
    sides.SetValue("one-sided");
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));
}

TEST_F(FeatureRefs, BringBackTheListThatAChoiceStandsInUnlessTheChoiceIsTakenAway) {
    constexpr tagFeatureEnum kColors = FeatureNamed("adjust-custom-color-col");
    constexpr tagFeatureEnum kEmulation = FeatureNamed("custom-spot-emulation");
    auto colors = services.GetListOfValues(Path(kColors));
    auto emulation = colors.GetListOfFeatures(0).GetOptionFeature(kEmulation);
    emulation.SetValue("yes");
    colors.SetIsSpecified(false);
    // An empty value takes the choice away. Such a write must leave the list around it
    // unspecified.
    emulation.SetValue(ValueId());
    EXPECT_FALSE(colors.IsSpecified());
    // A real value does the opposite: the choice counts as specified again, although the list it
    // stands in was switched off before.
    emulation.SetValue("no");
    EXPECT_TRUE(emulation.IsSpecified());
}

// Hosts clear secrets like this before they save a job for others.
TEST_F(FeatureRefs, MakeNoFaxOfAJobWhenASecretOfTheLastOneIsCleared) {
    constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");
    auto fax = services.GetListOfFeatures(Path(kFax));
    auto number = fax.GetBytesFeature(Path(FeatureNamed("sender-col"), FeatureNamed("charge-number")));
    number.SetValue({"4711", 4});
    fax.SetIsSpecified(false);
    // Clearing is itself a write inside the collection. If it made the collection specified again,
    // as a real choice does in the test above, the next job would turn into a fax.
    number.SetValue({});
    number.SetIsSpecified(false);
    EXPECT_FALSE(fax.IsSpecified());
}

// A default may be a whole list stored under the path of its first item. The handle must then look
// into the list and take its first value.
TEST_F(FeatureRefs, TakeTheFirstItemOfADefaultThatIsAList) {
    Defaults lists;
    FeatureRefComponents const model = this->model.manager.GetFeatureRefComponents();
    // The same components as in the model, except that defaults are looked up in the test's own
    // object. Entries added after the handle is made are still found, so the handle refers to that
    // object and keeps no copy; it has to live as long as the handle.
    FeatureRefComponents const components{model.services, model.settings, model.policies, model.capabilities,
                                          lists};
    OptionFeatureRef const finishing(components, Path(kFinishings));
    auto& list = lists.values[Path(kFinishings, Item{0})];
    list = std::make_unique<ListOfValues>();
    ValueId value;
    // An empty list is no default: the result is false and the value is empty.
    EXPECT_FALSE(finishing.GetDefaultValue(value));
    EXPECT_EQ(value, ValueId());
    static_cast<ListOfValues&>(*list).AddAttributeValue(OptionValue(ValueId(kPunch)));
    EXPECT_TRUE(finishing.GetDefaultValue(value));
    EXPECT_EQ(value, ValueId(kPunch));
    // An unspecified list turns the result to false, but the form without an argument still gives
    // punch. In this it differs from GetValue, which gives an empty value for an unspecified
    // setting.
    list->SetIsSpecified(false);
    EXPECT_FALSE(finishing.GetDefaultValue(value));
    EXPECT_EQ(finishing.GetDefaultValue(), ValueId(kPunch));
}

// Only copies has a default, so it becomes 2 and is specified. The name has none and ends up
// unspecified, and the list loses its item.
TEST_F(FeatureRefs, GoBackToTheDefaultOrToNothing) {
    defaults.GetIntegerFeature(kCopies).SetValue(2);
    auto copies = services.GetIntegerFeature(Path(kCopies));
    auto name = services.GetStringFeature(Path(kJobName));
    auto finishings = services.GetListOfValues(Path(kFinishings));
    copies.SetValue(5);
    name.SetValue("report");
    finishings.CreateOptionFeature().SetValue(kStaple);
    // The type of the list is spelled out because the three pointers have different types, from
    // which none could be deduced.
    for (FeatureRef* const ref : std::initializer_list<FeatureRef*>{&copies, &name, &finishings})
        ref->SetToDefaultValue();
    std::int32_t value = 0;
    EXPECT_TRUE(copies.GetValue(value));
    EXPECT_EQ(value, 2);
    EXPECT_FALSE(name.IsSpecified());
    EXPECT_EQ(finishings.GetNumItems(), 0u);
}

TEST_F(FeatureRefs, CopyFromSettingsOfOtherTrees) {
    auto copies = services.GetIntegerFeature(Path(kCopies));
    auto other = defaults.GetIntegerFeature(kCopies);
    copies.SetValue(5);
    other.SetValue(2);
    copies.CopyFrom(other);
    std::int32_t value = 0;
    EXPECT_TRUE(copies.GetValue(value));
    EXPECT_EQ(value, 2);

    // Unspecified values are all the same.
    copies.SetIsSpecified(false);
    other.SetValue(9);
    other.SetIsSpecified(false);
    // Both sides are unspecified, so nothing is copied although 2 and 9 stand behind the marks.
    // Once the other one is specified they do differ, and the 9 arrives together with its mark.
    copies.CopyFromIfValuesLogicallyDiffer(other);
    copies.GetValue(value);
    EXPECT_EQ(value, 2);
    other.SetIsSpecified(true);
    copies.CopyFromIfValuesLogicallyDiffer(other);
    EXPECT_TRUE(copies.GetValue(value));
    EXPECT_EQ(value, 9);
}

// Assignment takes over which feature is meant but not the tree: the handle now names the media
// weight of the current settings. The 4 therefore lands there, and the default it was assigned
// from stays unspecified.
TEST_F(FeatureRefs, NameAnotherSettingOfTheirOwnTreeWhenTheyAreAssigned) {
    auto ref = services.GetIntegerFeature(Path(kCopies));
    auto const other = defaults.GetIntegerFeature(kMediaWeight);
    ref = other;
    ref.SetValue(4);
    EXPECT_EQ(ref.GetFeatureIdRef(), other.GetFeatureIdRef());
    EXPECT_EQ(ref.GetSettingsInstanceId().GetSettingsEnum(), SETTINGS_CURRENT);
    EXPECT_FALSE(other.IsSpecified());
}

TEST_F(FeatureRefs, MayGoWhileObserversHearOfTheirChange) {
    auto ref = std::make_unique<IntegerFeatureRef>(services.GetIntegerFeature(Path(kCopies)));
    TestObserver observer;
    // The observer destroys the very handle whose SetValue is still running. After telling
    // observers, SetValue must therefore not touch the handle again, yet still has to finish the
    // transaction so that it can be undone.
    observer.answer = [&] { ref.reset(); };
    ref->RegisterObserver(observer, SETTINGS_CURRENT, OBSERVER_PRIORITY_FEATURE_SYNC);
    services.RecordTransactions();
    ref->SetValue(5);
    EXPECT_EQ(observer.told, Told{"[copies]"});
    EXPECT_TRUE(services.CanUndo());
    // The handle is gone, so this goes through the services, with the path spelled out.
    services.UnregisterObserver(observer, SETTINGS_CURRENT, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC);
}

TEST_F(FeatureRefs, LeaveUndoInOrderWhenAnObserverFails) {
    TestObserver observer;
    observer.answer = [] { throw std::runtime_error("no"); };
    auto copies = services.GetIntegerFeature(Path(kCopies));
    copies.RegisterObserver(observer, SETTINGS_CURRENT, OBSERVER_PRIORITY_FEATURE_SYNC);
    services.RecordTransactions();
    // The exception reaches the caller, but the value is already stored and stays.
    EXPECT_THROW(copies.SetValue(5), std::runtime_error);
    // Taken away first, so that undo runs without the observer that throws.
    copies.UnregisterObserver(observer, SETTINGS_CURRENT, OBSERVER_PRIORITY_FEATURE_SYNC);
    EXPECT_TRUE(copies.IsSpecified());
    // The failed call must have left a complete transaction behind, or this could not take the
    // value back.
    services.UndoLastTransaction();
    EXPECT_FALSE(copies.IsSpecified());
}

}  // namespace drv
