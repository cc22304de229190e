/*
 * Plays a user who changes one thing at a time in a printer's settings. Choose() draws the kind of
 * step and hands it to a method that looks up what is offered, sets one value and answers with a
 * text about it. Steps in a given place go through ChooseIn(), which lets FindChoice() draw the
 * setting and its value and then makes the choice. What can be looked up again afterwards stays in
 * wanted_, and FindLostChoice() holds it against the settings as they are then. FindChoices() uses
 * the same search but sets nothing.
 */
#include "drvmodel/support/randomuser.h"

#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");

// What a choice is about. A size takes back that the job keeps a size of its own, so their order counts.
tagFeatureEnum GetMeaning(FeatureIdWithContext const& path) {
    tagFeatureEnum const setting = path.GetFeatureId().GetFeatureEnum();
    if (setting == FeatureNamed("kdrv-honor-output-size")) return paper::kSizeOption;
    // The coatings count as the paper type, so once a front coating is among the choices of
    // FindChoices(), a back coating or a type drawn later is dropped.
    bool const isCoating = setting == paper::kFrontCoating || setting == paper::kBackCoating ||
                           setting == paper::kSidesCoated || setting == paper::kCoating;
    return isCoating ? paper::kType : setting;
}

// The values that would change something, by their texts: disabled ones and the current one are
// left out. An option whose only enabled value is the current one gives an empty map, and the
// callers must rule that out before PickFrom().
std::map<std::string, ValueId> GetOffered(OptionFeatureRef const& option) {
    OptionCapability const choices = option.GetOptionCapabilities();
    std::map<std::string, ValueId> offered;
    for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i)
        if (OptionWithState const& choice = choices.GetOptionWithState(i);
            !choice.GetInterpretedState().IsDisabled() && choice.GetValueId() != option.GetValue())
            offered.emplace(choice.GetValueId().GetAsVraxString().ToUtf8(), choice.GetValueId());
    return offered;
}

}  // namespace

// What is neither an integer nor a boolean is taken for an option without a check, so the path
// must lead to one of these three, as FindChoice() sees to. A choice from ChooseFinishing() has
// the path of the whole list; it is there for Stands() and GetText(), not for this.
void RandomUser::Choice::Make(DialogSession& session) const {
    auto const setting = session.services.GetFeature(path);
    if (auto* const integer = dynamic_cast<IntegerFeatureRef*>(setting.get()))
        integer->SetValue(number);
    else if (auto* const boolean = dynamic_cast<BooleanFeatureRef*>(setting.get()))
        boolean->SetValue(number != 0);
    else
        static_cast<OptionFeatureRef&>(*setting).SetValue(option);
}

bool RandomUser::Choice::Stands(DialogSession& session) const {
    auto const setting = session.services.GetFeature(path);
    std::int32_t now = 0;
    if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(setting.get()))
        return integer->GetValue(now) && now == number;
    bool isOn = false;
    if (auto const* const boolean = dynamic_cast<BooleanFeatureRef const*>(setting.get()))
        return boolean->GetValue(isOn) && isOn == (number != 0);
    // A finishing is looked for at any place in the list, because the choice holds the path of the
    // list and not that of an item.
    if (auto const* const list = dynamic_cast<ListOfValuesRef const*>(setting.get())) {
        for (unsigned i = 0; i < list->GetNumItems(); ++i)
            if (list->GetOptionFeature(i).GetValue() == option) return true;
        return false;
    }
    // The right value is not enough for an option: it must also be specified.
    return setting->IsSpecified() && static_cast<OptionFeatureRef const&>(*setting).GetValue() == option;
}

std::string RandomUser::Choice::GetText() const {
    // An option without a value marks a choice of a number. A boolean that was switched on
    // therefore reads "= 1".
    std::string const value =
        option == ValueId() ? std::to_string(number) : option.GetAsVraxString().ToUtf8();
    return ToText(path) + " = " + value;
}

std::string RandomUser::Choose(DialogSession& session) {
    // Steps that record no choice, such as paper by name, would otherwise leave the one of an
    // earlier step to be looked for.
    wanted_ = {};
    // Of twelve draws, two go to finishings, one each to exceptions, inserts and paper by name,
    // two to covers, and the five from 7 to 11 to a setting anywhere in the job.
    switch (Pick(12)) {
        case 0:
        case 1:
            return ChooseFinishing(session);
        case 2:
            return ChooseForPages(session, kExceptions);
        case 3:
            return ChooseForPages(session, kInserts);
        case 4:
        case 5:
            return ChooseForCover(session);
        case 6:
            return ChoosePaperByName(session);
        default:
            return ChooseIn(session, {});
    }
}

std::string RandomUser::FindLostChoice(DialogSession& session) const {
    // An empty text means either that the last step recorded nothing or that its choice still
    // stands.
    if (!wanted_ || wanted_->Stands(session)) return {};
    return ' ' + wanted_->GetText();
}

// The count is one of attempts, not of results: a draw that finds nothing, or whose meaning is
// there already, is not repeated. Five attempts of which two hit the paper type give at most four
// choices. As nothing is set in between, all values are offered in the same state.
std::vector<RandomUser::Choice> RandomUser::FindChoices(DialogSession& session, std::size_t count) {
    std::vector<Choice> choices;
    for (std::size_t i = 0; i < count; ++i)
        if (auto const choice = FindChoice(session, {});
            choice && std::ranges::none_of(choices, [&](Choice const& other) {
                return GetMeaning(other.path) == GetMeaning(choice->path);
            }))
            choices.push_back(*choice);
    return choices;
}

// By their names, whichever others there are.
template <class Value>
Value const& RandomUser::PickFrom(std::map<std::string, Value> const& all) {
    // One random number salts the names, and the name with the largest hash wins. With hashes 5, 9
    // and 2 for a, b and c it is b, and still b when a or c is gone, where an index would have
    // shifted. One number is drawn whatever the size of the map, which keeps later draws in step.
    // The map must not be empty, as there would be no largest element to read.
    std::string const salt = std::to_string(random_());
    return std::ranges::max_element(
               all, {}, [&](auto const& each) { return std::hash<std::string>()(each.first + salt); })
        ->second;
}

std::optional<RandomUser::Choice> RandomUser::FindChoice(DialogSession& session,
                                                         FeatureIdWithContext const& place) {
    std::map<std::string, FeatureIdWithContext> paths;
    session.ForEachChoice(place, [&](auto const& path, FeatureRef const& setting) {
        auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting);
        // An option counts only if it has another value to go to. Settings of other kinds are
        // passed over, since Make() could not set them.
        if ((option && !GetOffered(*option).empty()) || dynamic_cast<IntegerFeatureRef const*>(&setting) ||
            dynamic_cast<BooleanFeatureRef const*>(&setting))
            paths.emplace(ToText(path), path);
    });
    if (paths.empty()) return {};
    Choice choice{PickFrom(paths), {}, 0};
    auto const setting = session.services.GetFeature(choice.path);
    if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(setting.get())) {
        RangeOfInteger const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
        // One of three numbers from the lower bound up, but from zero if that is negative: a bound
        // of 1 gives 1, 2 or 3, a bound of -5 gives 0, 1 or 2.
        choice.number = std::max(range.GetLowerBound(), 0) + std::int32_t(Pick(3));
    } else if (auto const* const boolean = dynamic_cast<BooleanFeatureRef const*>(setting.get())) {
        bool isOn = false;
        boolean->GetValue(isOn);
        // The opposite of the current state, so that the choice changes something. No number is
        // drawn for it.
        choice.number = !isOn;
    } else {
        // The map cannot be empty, as the option was let in above for having offers. It is a
        // temporary that PickFrom() refers into, so the value must be copied within this
        // statement.
        choice.option = PickFrom(GetOffered(static_cast<OptionFeatureRef const&>(*setting)));
    }
    return choice;
}

std::string RandomUser::ChooseIn(DialogSession& session, FeatureIdWithContext const& place) {
    // Recorded before it is made, and emptied if there is nothing to choose.
    wanted_ = FindChoice(session, place);
    if (!wanted_) return "nothing to choose in " + ToText(place);
    wanted_->Make(session);
    return wanted_->GetText();
}

// In a dialog that switches covers on.
std::string RandomUser::ChooseForCover(DialogSession& session) {
    tagFeatureEnum const cover = Pick(2) ? kFrontCover : kBackCover;
    // A cover that is there is changed half of the time; otherwise the step goes to the option
    // that says which covers there are. The second draw happens only if the cover is specified.
    if (session.services.GetListOfFeatures(cover).IsSpecified() && Pick(2))
        return ChooseIn(session, Path(cover));
    OptionFeatureRef option = session.services.GetOptionFeature(kCoverOption);
    auto const offered = GetOffered(option);
    if (offered.empty()) return "no covers";
    option.SetValue(PickFrom(offered));
    // Read back from the option, so the text tells what it holds after the change. Nothing is
    // recorded in wanted_ on this way.
    return option.GetValue().GetAsVraxString().ToUtf8();
}

std::string RandomUser::ChoosePaperByName(DialogSession& session) {
    char const* const name = Pick(2) ? "Ash" : "Birch";
    if (!session.ChoosePaperByName(name)) return "no paper by name";
    return std::string("on paper ") + name;
}

std::string RandomUser::ChooseFinishing(DialogSession& session) {
    if (!session.services.IsFeatureSupported(Path(kFinishings))) return "no finishings";
    ListOfValuesRef finishings = session.services.GetListOfValues(Path(kFinishings));
    auto const count = unsigned(finishings.GetNumItems());
    // From 0 to count, where count itself stands for a finishing to be added.
    auto const item = unsigned(Pick(count + 1));
    if (count > 1 && Pick(3) == 0) {
        // The remainder brings the extra number back into the list: with two finishings, item 2
        // deletes the first. A list of one is never emptied here.
        finishings.DeleteItem(item % count);
        return "one finishing less";
    }
    OptionFeatureRef finishing =
        item < count ? finishings.GetOptionFeature(item) : finishings.CreateOptionFeature();
    auto const offered = GetOffered(finishing);
    if (offered.empty()) return "no other finishing";
    ValueId const value = PickFrom(offered);
    finishing.SetValue(value);
    wanted_ = Choice{Path(kFinishings), value, 0};
    std::string const which = item < count ? "in its place finishing " : "finishing ";
    return which + value.GetAsVraxString().ToUtf8();
}

// In the dialog for a new one, or for those that the job has.
std::string RandomUser::ChooseForPages(DialogSession& session, tagFeatureEnum list) {
    if (!session.services.IsFeatureSupported(Path(list))) return "no such pages";
    SpecialPagesServices& pages = session.services.GetSpecialPagesServices();
    bool const areExceptions = list == kExceptions;
    SpecialPagesSummaryItemList rows;
    // If the rows stay empty, by the draw or because the job has none, nothing is selected and the
    // step adds a new one.
    if (Pick(2)) {
        if (areExceptions)
            rows.PopulateFromSpecialPages({&pages.GetExceptions()});
        else
            rows.PopulateFromSpecialPages({&pages.GetInserts()});
    }
    SelectedSpecialPageItems selected;
    while (rows.HasMoreItems()) selected.AddSelectedItem(rows.GetNextItem());
    // Drawn even when existing ones are edited and the page is not needed, so both ways use up the
    // same draw.
    auto const page = std::uint32_t(1 + Pick(9));
    std::string what = selected.AreAnySelected() ? "all" : "new on page " + std::to_string(page);
    // Opened before the draft is set up and closed after it has been taken over, which puts the
    // whole dialog into one transaction.
    TransactionRef dialog = session.services.GetOpenTransactionRef();
    if (areExceptions) {
        // The draft has to be set up first, for ChooseIn() searches under its path; only then is
        // it added or applied to the selected ones. Page 4 gives a new exception the pair 4 and 5.
        pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
        what = "exceptions, " + what + ": " + ChooseIn(session, pages.GetExceptions().GetDraftPath());
        if (selected.AreAnySelected())
            pages.EditAndCreateExceptions(selected, {}, 100);
        else
            pages.AddExceptions({{page, page + 1}}, 100);
    } else {
        // The same order as for exceptions, but a new insert gets the one page alone.
        pages.InitializeTempInsertCollectionForAddOrEdit(selected);
        what = "inserts, " + what + ": " + ChooseIn(session, pages.GetInserts().GetDraftPath());
        if (selected.AreAnySelected())
            pages.EditAndCreateInserts(selected, {}, 100);
        else
            pages.AddInserts({page}, 100);
    }
    dialog.Close(true);
    wanted_ = {};  // it was chosen for the draft
    return what;
}

}  // namespace drv
