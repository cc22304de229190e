/*
 * Drives a data model as a program with a print dialog would. The constructor fills the model from
 * a described printer; after that, settings are changed through the feature services and through
 * events that the dialog would send. Settings leave and enter the model as a state, a preset or a
 * ticket. What results is turned into maps of texts that tests can compare, and two checks,
 * FindWrongSides and FindBrokenRule, return the first trouble they meet or an empty text.
 */
#include "drvmodel/support/dialogsession.h"

#include <sstream>

#include "datamodel/handlers/mediasizes.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/ticket.h"

namespace drv {

namespace {

std::set<tagFeatureEnum> const kNoPartOfTheJob{FeatureNamed("kdrv-ui-page-overrides-temp-col"),
                                               FeatureNamed("kdrv-ui-insert-sheet-temp-col"),
                                               FeatureNamed("kdrv-media-size-custom-name"),
                                               FeatureNamed("kdrv-media-size-custom-width"),
                                               FeatureNamed("kdrv-media-size-custom-length"),
                                               FeatureNamed("kdrv-media-size-custom-units"),
                                               FeatureNamed("kdrv-media-size-units"),  // to read them in
                                               FeatureNamed("kdrv-prev_media-type"),   // for a handler
                                               paper::kDraft,
                                               paper::kPapers,
                                               paper::kUserPapers};

// The size that the application states for its document, as opposed to the one below, which is
// printed on. Both paths are made on the first call and kept, so the references stay valid.
FeatureIdWithContext const& GetDocumentSizePath() {
    static FeatureIdWithContext const path{FeatureNamed("kdrv-application-col"), kMediaCollection,
                                           paper::kSizeOption};
    return path;
}

FeatureIdWithContext const& GetPrintedSizePath() {
    static FeatureIdWithContext const path{paper::kEffective, kMediaCollection, paper::kSizeOption};
    return path;
}

}  // namespace

DialogSession::DialogSession(DescribedPrinter const& printer)
    : exclusions_(printer.exclusions), product_(printer.folder) {
    // Without extras the function that does nothing stays in place. Assigning the null pointer
    // would leave an empty std::function, which throws when it is called.
    if (printer.extras) extras_.integrate = printer.extras;
    std::vector<DataSource*> sources{&device_, &extras_};
    model_.PopulateFromSourceData(sources, true);
    services.RecordTransactions();
}

NamedTexts DialogSession::GetTexts(SettingsInText which, std::set<tagFeatureEnum> without) {
    without.insert(kNoPartOfTheJob.begin(), kNoPartOfTheJob.end());
    NamedTexts texts = ToTexts(model_.GetCurrentSettingsRef().GetListOfAttributes(), which, without);
    // A collection of which nothing remains says nothing about what is specified, so it is
    // dropped. In the other kinds of text it stays.
    if (which == kSpecifiedOnly)
        std::erase_if(texts, [](auto const& setting) { return setting.second == "{}"; });
    return texts;
}

NamedTexts DialogSession::GetOffers() {
    NamedTexts offers;
    ForEachChoice({}, [&](FeatureIdWithContext const& path, FeatureRef const& setting) {
        // Makes the entry even if the setting is neither an option nor an integer; such a setting
        // is offered with an empty text. Options become " plain [glossy]", each with a blank
        // before it, and integers "1 to 99".
        std::string& text = offers[ToText(path)];
        if (auto const* const option = dynamic_cast<OptionFeatureRef const*>(&setting)) {
            OptionCapability const choices = option->GetOptionCapabilities();
            for (std::size_t i = 0; i < choices.GetNumberOfValues(); ++i) {
                OptionWithState const& choice = choices.GetOptionWithState(i);
                std::string const name = choice.GetValueId().GetAsVraxString().ToUtf8();
                text += choice.GetInterpretedState().IsDisabled() ? " [" + name + "]" : " " + name;
            }
        } else if (auto const* const integer = dynamic_cast<IntegerFeatureRef const*>(&setting)) {
            auto const range = integer->GetRangeCapabilities().GetLargestAndSmallestRangeValues();
            text = std::to_string(range.GetLowerBound()) + " to " + std::to_string(range.GetUpperBound());
        }
    });
    return offers;
}

NamedTexts DialogSession::GetTicketLines() {
    std::istringstream ticket(WriteTicket());
    std::map<std::string, int> counts;
    // Counting makes the result independent of the order of lines, while repeated ones still
    // matter: the lines a, b, a give a = 2 and b = 1.
    for (std::string line; std::getline(ticket, line);) ++counts[line];
    NamedTexts lines;
    for (auto const& [line, count] : counts) lines[line] = std::to_string(count);
    return lines;
}

void DialogSession::LoadState(ByteBuffer const& state) {
    model_.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
}
AttributeBytesRawList DialogSession::SavePreset() { return GetPresetTranslator()->ExportSettings(); }
void DialogSession::LoadPreset(AttributeBytesRawList const& preset) {
    // Stays open over the import and the event that follows it, so that both belong to one mass
    // change, which ends with Close.
    MassSet massSet(services);
    GetPresetTranslator()->ImportSettings(preset, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    services.ProcessEvent(EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
    massSet.Close();
}
// The namespace is needed here and in ReadTicket, as the plain name would find the member function
// itself.
std::string DialogSession::WriteTicket() { return drv::WriteTicket(services); }
void DialogSession::ReadTicket(std::string const& ticket, SourceOfTranslatorDataEnum source) {
    drv::ReadTicket(services, ticket, source);
    Validate();  // it may have what the printer can't do
}

void DialogSession::Validate() {
    services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
}
void DialogSession::Reset() { services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL)); }

void DialogSession::SetDocumentSize(ValueId const& size) {
    std::vector<ValueId> offered;
    model_.GetCapabilitiesIntegrator().GetSupportedValueIds(GetPrintedSizePath(), offered);
    // The size is looked up among those offered for printing, not for the document. One that isn't
    // offered is ignored without a word, and the document keeps the size it had.
    if (std::ranges::count(offered, size) != 0)
        services.GetOptionFeature(GetDocumentSizePath()).SetValue(size);
}
ValueId DialogSession::GetDocumentSize() {
    return services.GetOptionFeature(GetDocumentSizePath()).GetValue();
}

// True means that the printer has the setting and the name was handed to it, not that the name was
// checked.
bool DialogSession::ChoosePaperByName(CKString const& name) {
    if (!services.IsFeatureSupported(Path(paper::kMedia))) return false;
    services.GetOptionFeature(Path(paper::kMedia)).SetValue(name);
    return true;
}
// With this off, ForEachChoice goes into the paper collections again, which it skips while paper
// is chosen by name.
void DialogSession::DescribePaper() {
    if (services.IsFeatureSupported(Path(paper::kByName)))
        services.GetBooleanFeature(Path(paper::kByName)).SetValue(false);
}

void DialogSession::Tell(EventEnum event) {
    services.ProcessEvent(EventWithFeatureNotification(event, GetPrintedSizePath()));
}
bool DialogSession::IsOnOwnSize() {
    // The collection is asked first, so the dictionary is searched for a size only if the job
    // specifies its paper.
    return services.GetListOfFeatures(*GetPrintedSizePath().GetContext()).IsSpecified() &&
           host_.sizes.GetPageSizeEntryRef(services.GetOptionFeature(GetPrintedSizePath()).GetValue())
                   .GetType() == PAGE_SIZE_TYPE_KELVO_CUSTOM;
}
void DialogSession::FillOwnSize(Dimension width, Dimension length) {
    services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-width")).SetValue(width);
    services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-length")).SetValue(length);
}
// Follows the order of a dialog: the event that begins, then the name and sides in the fields set
// aside for them, then the event that saves. ChangeOwnSize does the same but leaves the name
// alone.
void DialogSession::SaveOwnSize(CKString const& name, Dimension width, Dimension length) {
    Tell(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT);
    services.GetStringFeature(FeatureNamed("kdrv-media-size-custom-name")).SetValue(name);
    FillOwnSize(width, length);
    Tell(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW);
}
bool DialogSession::ChangeOwnSize(Dimension width, Dimension length) {
    // Without a size of the user's own under the job there is nothing to change; no event is sent,
    // and the caller learns it from the result.
    if (!IsOnOwnSize()) return false;
    Tell(EVENT_DRIVER_UI_CUSTOM_SIZE_EDIT_INIT);
    FillOwnSize(width, length);
    Tell(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED);
    return true;
}
bool DialogSession::DeleteOwnSize() {
    if (!IsOnOwnSize()) return false;
    Tell(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE);
    return true;
}
std::string DialogSession::FindWrongSides() {
    std::vector<FeatureIdWithContext> papers;
    services.GetAllContextsForFeature(paper::kSizeOption, papers);
    Settings const& settings = model_.GetCurrentSettingsRef();
    for (FeatureIdWithContext const& paper : papers) {
        ValueId name;
        Dimension width, length;
        // True just for a side that is specified, so a paper with one side missing is passed over
        // below.
        auto const get = [&](tagFeatureEnum side, Dimension& value) {
            FeatureIdWithContext const path = paper::GetMember(paper, {paper::kSize, side});
            return settings.GetDimensionValue(path, value) == kReadSpecified;
        };
        // Passes over paper that can't be compared: without a specified or real name, with a name
        // that the dictionary doesn't have, or without both sides. The name has to be read before
        // it is tested, and Exists has to come before the entry is fetched.
        if (settings.GetOptionValue(FeatureIdWithContext(paper, paper::kSizeOption), name) !=
                kReadSpecified ||
            name == ValueId(kUnnamedSize) || !host_.sizes.Exists(name) || !get(paper::kWidth, width) ||
            !get(paper::kLength, length))
            continue;
        PageSizeDictionary::Entry const& size = host_.sizes.GetPageSizeEntryRef(name);
        // Orientation doesn't matter: 297 by 210 is compared as 210 by 297. This counts on entries
        // that keep their shorter side as the width.
        if (size.GetWidth() != std::min(width, length) || size.GetLength() != std::max(width, length))
            return ToText(paper) + " has other sides than " + name.GetAsVraxString().ToUtf8();
    }
    return {};
}
std::string DialogSession::FindBrokenRule() {
    // A rule is broken when both of its halves hold at once. The first such rule is returned as a
    // text with a blank in front, ready to be put after other words.
    for (auto const& [path, value, otherPath, otherValue] : exclusions_)
        if (HasValue(path, value) && HasValue(otherPath, otherValue))
            return " " + path + " = " + value + " with " + otherPath + " = " + otherValue;
    return {};
}
// Of the job and its covers.
bool DialogSession::HasValue(std::string const& path, std::string const& value) {
    // Begins at the job and goes one name deeper in each round: "media-col/media-type" becomes
    // "media-col", then the type in it.
    FeatureIdWithContext setting;
    std::istringstream names(path);
    for (std::string name; std::getline(names, name, '/');) {
        // Looks at the collection reached so far, before the next name is added. If it isn't
        // specified, what lies in it has no effect on the job. The last setting of the path is
        // left to the checks after the loop.
        if (!setting.IsFeatJob() && !services.GetFeature(setting)->IsSpecified()) return false;
        setting.PushFeature(FeatureId(CKString(name)).GetFeatureEnum());
        if (name == "insert-sheet" || name == "page-overrides") return false;
    }
    if (!services.IsFeatureSupported(setting)) return false;
    auto const feature = services.GetFeature(setting);
    if (auto const* const list = dynamic_cast<ListOfValuesRef const*>(feature.get())) {
        // One matching item is enough, as a list holds several values at the same time.
        for (unsigned i = 0; i < list->GetNumItems(); ++i)
            if (list->GetOptionFeature(i).GetValue().GetAsVraxString() == CKString(value)) return true;
        return false;
    }
    // The cast isn't checked, so a rule has to name an option here, or a list of them above.
    return feature->IsSpecified() &&
           static_cast<OptionFeatureRef const&>(*feature).GetValue().GetAsVraxString() == CKString(value);
}
void DialogSession::ResetOwnSizes() {
    // A dictionary of its own, not that of a session. It is gone at the end of the function, so a
    // session sees the change just through what dictionaries store outside themselves.
    PageSizeDictionary sizes(nullptr, true);
    for (PageSizeDictionary::Entry const* const size : sizes.GetCustomSizes()) sizes.DeleteCustomSize(*size);
    sizes.SaveCustomSize("Strip", {160, kMillimetre}, {320, kMillimetre}, kMillimetres, nullptr);
}

NamedPaperItem* DialogSession::FindPaper(std::string const& name) {
    return services.GetNamedPaperServices().FindUserDefinedPaper(
        ValueId::GetValueIdForStringValue(paper::kNameInJob, CKString(name)));
}
NamedTexts DialogSession::GetPapers() {
    FindPaper("");  // reads the file
    NamedTexts papers;
    Settings const& settings = model_.GetCurrentSettingsRef();
    FeatureIdWithContext const list = paper::GetList(true);
    for (std::uint32_t i = 0; i < settings.GetNumberOfListItems(list); ++i) {
        auto const item = settings.CloneAttributeValue(GetListItem(list, i));
        ValueId name;
        settings.GetOptionValue(paper::GetAttribute(GetListItem(list, i), paper::kKey), name);
        // Appends, so that two papers of the same name show up as a longer text instead of one
        // hiding the other.
        papers[name.GetAsVraxString().ToUtf8()] += ToText(*item, kSpecifiedOnly, {paper::kEffective});
    }
    return papers;
}
// The draft is prepared first, then edited by the caller's function, then saved, all within one
// transaction that is closed last. The function must not be empty, since it is called without a
// test.
void DialogSession::SavePaper(NamedPaperItem const* paper,
                              std::function<void(ListOfFeaturesRef const& draft)> const& edit) {
    TransactionRef dialog = services.GetOpenTransactionRef();
    services.GetNamedPaperServices().InitializeNewEditNamedPaper(paper);
    edit(services.GetListOfFeatures(Path(paper::kDraft)));
    services.GetNamedPaperServices().SaveNewEditNamedPaper(paper);
    dialog.Close(true);
}

void DialogSession::ForEachChoice(FeatureIdWithContext const& place, Visit const& visit) {
    // Made once and passed down through all collections. Its arguments match those of
    // GetPresetTranslator, so that what is visited is what presets hold; change them together.
    auto const filter =
        CreateAttributeFilter(model_.GetCurrentSettingsRef().GetFeaturePolicies(), DM_MODE_DOCUMENT,
                              FPE_SAVED_SETTINGS_DOCUMENT_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    ForEachChoice(*filter, services.GetListOfFeatures(place), visit);
}

void DialogSession::ForEachChoice(AttributeFilter const& filter, ListOfFeaturesRef const& collection,
                                  Visit const& visit) {
    // Covers have a dialog of their own, paper sizes a list of names. Only ordered stock is counted. Users
    // say which sides are coated, and with what.
    static std::set<tagFeatureEnum> const kElsewhere{FeatureNamed("cover-front"),
                                                     FeatureNamed("cover-back"),
                                                     FeatureNamed("kdrv-application-col"),
                                                     FeatureNamed("image-overlay"),
                                                     FeatureNamed("kdrv-prev_media-type"),
                                                     paper::kSize,
                                                     paper::kOrderCount,
                                                     paper::kBackCoating};
    // Stays false where the printer has no choice by name. Where it is true, the two paper
    // collections of this level are skipped further down.
    bool isByName = false;
    if (FeatureIdWithContext const byName(collection.GetFeatureIdWithContextRef(), paper::kByName);
        services.IsFeatureSupported(byName))
        services.GetBooleanFeature(byName).GetValue(isByName);
    ListOfFeaturesCapability const members = collection.GetListOfFeaturesCapabilities();
    for (std::size_t i = 0; i < members.GetNumberOfFeatures(); ++i) {
        FeatureIdWithContext const path(collection.GetFeatureIdWithContextRef(), members.GetFeatureId(i));
        tagFeatureEnum const member = members.GetFeatureId(i).GetFeatureEnum();
        if (kElsewhere.contains(member)) continue;
        if (isByName && (member == kMediaCollection || member == paper::kEffective)) continue;
        // The name of the overlay is let through even if the filter leaves it out.
        if (!filter.IsSettingIncludedOnExport(path) && member != FeatureNamed("kdrv-ui-image-overlay-name"))
            continue;
        // Dialogs choose sizes and types there; the rest of the paper stands in "media-col".
        if (collection.GetFeatureIdWithContextRef().Contains(FeatureId(paper::kEffective)) &&
            member != kMediaCollection && member != paper::kSizeOption && member != paper::kType)
            continue;
        auto const setting = services.GetFeature(path);
        // Nobody can choose what is read-only. As this comes before the descent, a read-only
        // collection hides its members too.
        if (setting->GetCapabilities()->IsReadOnly()) continue;
        // Collections are entered but not visited themselves, and lists of values are left out, so
        // the visitor gets single settings. The type is tested first because the cast relies on
        // it.
        if (setting->GetFeatureRefType() == FEATURE_REF_LIST_OF_FEATURES)
            ForEachChoice(filter, static_cast<ListOfFeaturesRef const&>(*setting), visit);
        else if (setting->GetFeatureRefType() != FEATURE_REF_LIST_OF_VALUES)
            visit(path, *setting);
    }
}

std::unique_ptr<AttributeBytesListTranslator> DialogSession::GetPresetTranslator() {
    return services.GetAttributeBytesListTranslator(FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
                                                    IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
}

}  // namespace drv
