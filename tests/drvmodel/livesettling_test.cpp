// A live model with all that keeps its settings in order: handlers, covers, exception pages and inserts, and
// constraints. Whatever is changed in it, and wherever:
// - it comes to rest, and stays as it is;
// - no restriction stays broken;
// - one undo gives back what one change has made;
// - another model that takes its state over is the same.
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

using namespace full;

constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension"), kLength = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kLastApplicationSize = FeatureNamed("kdrv-last-ui-app-media-size-option");
// What handlers keep of what they have seen, the collections that they put aside, and the fields that they
// fill for a dialog. Whether the output keeps its size is no longer known once that was the application's.
std::set<tagFeatureEnum> const kOfHandlers{FeatureNamed("kdrv-honor-output-size"),
                                           kOutput,
                                           kApplication,
                                           FeatureNamed("kdrv-media-size-custom-width"),
                                           FeatureNamed("kdrv-media-size-custom-length"),
                                           FeatureNamed("kdrv-media-size-custom-units"),
                                           FeatureNamed("kdrv-media-size-custom-name"),
                                           kLastApplicationSize,
                                           FeatureNamed("kdrv-prev_media-type"),
                                           FeatureNamed("kdrv-one-or-more-exceptions"),
                                           FeatureNamed("kdrv-one-or-more-inserts"),
                                           FeatureNamed("kdrv-insert-Before-one")};

constexpr int kSettings = 20;
constexpr int kRules = 60;
constexpr int kValues = 4;
constexpr std::size_t kMostPages = 4;

// Plain settings of the job and its pages, with restrictions between them: where one has its trigger, another
// can't have the refused value.
class Rules {
public:
    explicit Rules(unsigned seed) {
        std::mt19937 random(seed);
        auto const pick = [&](int count) {
            return static_cast<int>(random() % static_cast<unsigned>(count));
        };
        // The value 0 is never refused, so that everything can be settled.
        for (int i = 0; i < kRules; ++i) {
            int const from = pick(kSettings - 1), to = from + 1 + pick(kSettings - 1 - from);
            rules_.push_back({from, 1 + pick(kValues - 1), to, 1 + pick(kValues - 1)});
        }
        for (std::size_t i = 0; i < kSettings; ++i) {
            std::string const name = "live-setting-" + std::to_string(i);
            CKString const text(name);
            features_[i] = FeatureId::DoesFeatureIdExist(text)
                               ? FeatureId(text)
                               : FeatureId::CreateNewFeature({.name = name.c_str()});
            CapabilityId::EnsureCapabilityIdsExistForFeature(features_[i]);
            for (std::size_t value = 0; value < kValues; ++value)
                values_[i][value] =
                    ValueId::GetValueIdForStringValue(features_[i], CKString(std::to_string(value)));
        }
    }

    void State(SourceDataIntegratorInterfaces& integrator,
               std::vector<FeatureIdWithContext> const& pages) const {
        ContextSet places = ContextSet::Job();
        for (FeatureIdWithContext const& page : pages) places.Add(page);
        std::vector<FeatureIdWithContext> order;
        for (std::size_t i = 0; i < kSettings; ++i) {
            tagFeatureEnum const feature = features_[i].GetFeatureEnum();
            Capabilities(integrator).Add(feature);
            for (FeatureIdWithContext const& page : pages) Capabilities(integrator, page).Add(feature);
            integrator.GetCapabilitiesIntegrator().AddOptionsCapability(
                Path(feature), {values_[i].begin(), values_[i].end()}, kReplaceItems);
            integrator.GetDefaultSettings().GetOptionFeature(features_[i]).SetValue(values_[i][0]);
            order.emplace_back(features_[i]);
        }
        // A restriction leaves a target alone that ranks above its trigger.
        auto& constraints = integrator.GetConstraintsIntegrator();
        dynamic_cast<ConstraintEngineMkII&>(constraints).SetFeatureOrder(order);
        for (auto const& [from, trigger, to, refused] : rules_)
            constraints.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
                Condition(ConstrainableFeature(features_[from], places), EQUAL_TO, values_[from][trigger]),
                Condition(ConstrainableFeature(features_[to], places), NOT_EQUAL_TO, values_[to][refused]),
                ConstraintMkIIOptions()));
    }

    // A page follows the job in what it doesn't say itself.
    std::string FindViolation(ListOfFeaturesRef const& job, ListOfFeaturesRef const& page) const {
        auto const isValue = [&](std::size_t setting, std::size_t value) {
            ValueId const own = page.GetOptionFeature(features_[setting]).GetValue();
            return (own == ValueId() ? job.GetOptionFeature(features_[setting]).GetValue() : own) ==
                   values_[setting][value];
        };
        for (auto const& [from, trigger, to, refused] : rules_)
            if (isValue(from, trigger) && isValue(to, refused))
                return "setting " + std::to_string(to) + " doesn't follow " + std::to_string(from);
        return {};
    }

private:
    struct Rule {
        std::size_t from, trigger, to, refused;
        Rule(int newFrom, int newTrigger, int newTo, int newRefused)
            : from(std::size_t(newFrom)),
              trigger(std::size_t(newTrigger)),
              to(std::size_t(newTo)),
              refused(std::size_t(newRefused)) {}
    };

    std::array<FeatureId, kSettings> features_;
    std::array<std::array<ValueId, kValues>, kSettings> values_;  // of each
    std::vector<Rule> rules_;
};

class LiveModel {
public:
    explicit LiveModel(Rules const& rules)
        : rules_(rules),
          model_(
              [&rules](SourceDataIntegratorInterfaces& integrator) {
                  StatePrinter(integrator);
                  rules.State(integrator, GetPages());
              },
              &host_) {
        model_.services.RecordTransactions();
        model_.services.RegisterObserver(counter_, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                                         FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    }

    void Change(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return random() % count; };
        counter_.changes = 0;
        lastChange_ = "pages";
        if (pick(10) == 0)
            ChangePages(random);
        else
            ChangeSetting(random);
    }
    // As one change for the user.
    void ChangeSome(std::mt19937& random) {
        auto const transaction = model_.services.GetOpenTransactionRef();
        for (auto left = 1 + random() % 3; left > 0; --left) Change(random);
    }
    int GetNumberOfChanges() const { return counter_.changes; }
    std::string const& GetLastChange() const { return lastChange_; }
    void ChangeAndTakeBack(std::mt19937& random) {
        auto transaction = model_.services.GetOpenTransactionRef();
        Change(random);
        transaction.Close(false);
    }
    void Undo() { model_.services.UndoLastTransaction(); }
    void Settle() { MassSet(model_.services).Close(); }
    void TakeOver(LiveModel& other) {
        model_.manager.ImportDataModelState(other.model_.manager.ExportDataModelState(),
                                            E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    }

    // Without the drafts of dialogs, which come and go without the user's changes, and without what a handler
    // remembers of the application.
    std::string GetText(SettingsInText which = kAllSettings) {
        return ToText(model_.manager.GetCurrentSettingsRef().GetListOfAttributes(), which,
                      {FeatureNamed("kdrv-ui-page-overrides-temp-col"),
                       FeatureNamed("kdrv-ui-insert-sheet-temp-col"), kLastApplicationSize});
    }
    std::string FindViolation() {
        ListOfFeaturesRef const job = model_.services.GetFeatures();
        for (FeatureIdWithContext const& place : GetPlaces())
            if (auto const violation = rules_.FindViolation(job, model_.services.GetListOfFeatures(place));
                !violation.empty())
                return place.GetDumpDisplayString(false).ToUtf8() + ": " + violation;
        return {};
    }

private:
    // The job and its pages.
    std::vector<FeatureIdWithContext> GetPlaces() {
        std::vector<FeatureIdWithContext> places{Path(), Path(kFrontCover), Path(kBackCover)};
        for (tagFeatureEnum const list : {kExceptions, kInserts})
            for (std::uint32_t i = 0; i < model_.services.GetListOfValues(Path(list)).GetNumItems(); ++i)
                places.push_back(Path(list, Item{i}));
        return places;
    }

    void ChangePages(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return static_cast<std::uint32_t>(random() % count); };
        SpecialPagesServices& pages = model_.services.GetSpecialPagesServices();
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages({&pages.GetExceptions(), &pages.GetInserts()});
        SelectedSpecialPageItems selected;
        while (summary.HasMoreItems()) {
            auto const& row = summary.GetNextItem();
            if (pick(3) == 0) selected.AddSelectedItem(row);
        }
        std::uint32_t const page = pick(9);
        switch (pick(5)) {
            case 0:
                if (pages.GetExceptions().GetTotalPageRanges() >= kMostPages) return;
                pages.InitializeTempExceptionCollectionForAddOrEdit({});
                return pages.AddExceptions({{page + 1, page + 1 + pick(3)}}, 100);
            case 1:
                if (pages.GetInserts().GetTotalInserts() >= kMostPages) return;
                pages.InitializeTempInsertCollectionForAddOrEdit({});
                return pages.AddInserts({page}, 100);
            case 2:
                return pages.DeleteItems(selected);
            default:
                auto lists = model_.services.GetListOfValues(Path(pick(2) ? kInserts : kExceptions));
                if (lists.GetNumItems() > 0) lists.DeleteItem(pick(lists.GetNumItems()));
        }
    }

    void ChangeSetting(std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return static_cast<std::uint32_t>(random() % count); };
        auto const places = GetPlaces();
        FeatureIdWithContext collection = places[pick(2) ? 0 : pick(places.size())];
        bool const isJob = collection.IsFeatJob();
        std::vector<std::vector<tagFeatureEnum>> inside{{},
                                                        {kMediaCollection},
                                                        {kMediaCollection, kSize},
                                                        {kOutput, kMediaCollection},
                                                        {kOutput, kMediaCollection, kSize}};
        if (isJob)
            inside.insert(inside.end(),
                          {{}, {kApplication, kMediaCollection}, {kFinishings, kBinding}, {kFax}});
        if (isJob && model_.services.GetListOfFeatures(Path(kOverlay)).IsSpecified())
            inside.push_back({kOverlay});
        for (tagFeatureEnum const member : inside[pick(inside.size())]) collection.PushFeature(member);

        std::vector<FeatureId> members;
        auto const sets =
            model_.manager.GetCapabilitiesIntegrator().GetSupportedFeatureSets(collection, false);
        for (std::size_t i = 0; i < sets.GetNumSharedFeatureIdSets(); ++i)
            for (auto const& feature : sets.GetSharedFeatureIdSetRef(i).GetFeatures())
                if (!kOfHandlers.contains(feature->GetFeatureEnum())) members.push_back(*feature);
        if (members.empty()) return;
        FeatureIdWithContext const path(collection, members[pick(members.size())]);
        SetAnyValue(path, random);
        lastChange_ = path.GetDumpDisplayString(false).ToUtf8();
    }

    void SetAnyValue(FeatureIdWithContext const& path, std::mt19937& random) {
        auto const pick = [&](std::size_t count) { return random() % count; };
        auto const setting = model_.services.GetFeature(path);
        bool const isRequired = model_.manager.GetCapabilitiesIntegrator().IsRequired(path) ||
                                path.Contains(FeatureId(kOverlay)) ||
                                path.Contains(FeatureId(FeatureNamed("kdrv-ui-image-overlay-name")));
        if (pick(8) == 0 && !isRequired) return setting->SetIsSpecified(!setting->IsSpecified());
        if (auto* const option = dynamic_cast<OptionFeatureRef*>(setting.get())) {
            std::vector<ValueId> values;
            model_.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(path, values);
            if (!values.empty()) return option->SetValue(values[pick(values.size())]);
            option->SetValue(CKString(pick(2) ? "Letterhead" : "Draft"));
        } else if (auto* const flag = dynamic_cast<BooleanFeatureRef*>(setting.get())) {
            flag->SetValue(pick(2) == 0);
        } else if (auto* const number = dynamic_cast<IntegerFeatureRef*>(setting.get())) {
            number->SetValue(static_cast<std::int32_t>(1 + pick(300)));
        } else if (dynamic_cast<DimensionFeatureRef*>(setting.get())) {
            // Sides that no size has wouldn't come back with an undo of the name.
            constexpr int kSides[][2]{{210, 297}, {216, 279}, {297, 420}};
            auto const& sides = kSides[pick(std::size(kSides))];
            MassSet massSet(model_.services);
            for (auto const& [side, length] : {std::pair(kWidth, sides[0]), {kLength, sides[1]}})
                if (FeatureIdWithContext const member(*path.GetContext(), side);
                    model_.services.IsFeatureSupported(member))
                    model_.services.GetDimensionFeature(member).SetValue(Dimension(length, kMillimetre));
            massSet.Close();
        } else if (auto* const resolution = dynamic_cast<ResolutionFeatureRef*>(setting.get())) {
            resolution->SetValue(pick(2) ? Resolution(600, 600, UNITS_DPI)
                                         : Resolution(2400, 1200, UNITS_DPI));
        }
    }

    struct Counter final : IObserver {
        int changes = 0;
        void ProcessNotification(INotification const&, unsigned) override { ++changes; }
    } counter_;
    std::string lastChange_;
    Rules const& rules_;
    Host host_;
    DataModel model_;
};

}  // namespace

TEST(LiveSettling, EverythingAgreesAfterAnyChange) {
    for (unsigned seed = 1; seed <= 5; ++seed) {
        Rules const rules(seed);
        LiveModel model(rules), other(rules);
        std::mt19937 random(seed);
        for (int i = 0; i < ChangesToTry(200); ++i) {
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", change " << i);
            std::string const before = model.GetText();
            model.ChangeSome(random);
            SCOPED_TRACE(model.GetLastChange());
            ASSERT_LT(model.GetNumberOfChanges(), 1000);
            ASSERT_EQ(model.FindViolation(), "");
            std::string const after = model.GetText();
            model.Settle();
            ASSERT_EQ(model.GetText(), after);
            if (i % 3 == 0) {
                other.TakeOver(model);
                ASSERT_EQ(other.GetText(kSpecifiedOnly), model.GetText(kSpecifiedOnly));
            }
            if (i % 5 != 0) {
                model.ChangeAndTakeBack(random);
                ASSERT_EQ(model.GetText(), after);
            } else if (after != before) {
                model.Undo();
                ASSERT_EQ(model.GetText(), before);
            }
        }
    }
}

}  // namespace drv
