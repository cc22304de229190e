#include "datamodel/datamodeldll/capabilities/defaultsettings.h"

#include "base/executioncontext.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/fallbackcontextiterator.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/settingsimporter.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");

// The path with its last feature replaced by the context companion, or null when there is none.
std::unique_ptr<FeatureIdWithContext> GetCompanion(FeatureIdWithContext const& path) {
    auto const companion = path.GetFeatureId().TryToGetCorrespondingContextFeature();
    if (!companion) return nullptr;
    auto result = path.CloneFeature();
    result->SetFeatureId(*companion);
    return result;
}

// In the exceptions or the inserts that jobs begin with.
bool IsInListOfPages(SettingIdWithContext const& path) {
    auto const& elements = path.GetElements();
    return elements.size() > 1 && (elements[0]->IsEqual(FeatureId(FeatureNamed("page-overrides"))) ||
                                   elements[0]->IsEqual(FeatureId(FeatureNamed("insert-sheet"))));
}

void RemovePaperSize(AttributeValue& value) {
    if (value.GetAttributeValueType() != AVTE_LISTOFATTRIBUTES) return;
    ListValue& members = value.GetListValue();
    for (tagFeatureEnum const size : {FeatureNamed("media-size"), kSizeOption})
        members.DeleteAttribute(members.GetAttribute(FeatureId(size)));
    if (Attribute* const paper = members.GetAttribute(FeatureId(kMediaCollection)))
        RemovePaperSize(*paper->GetAttributeValuePtr());
}

}  // namespace

// A default that was found in one of the trees.
struct DefaultSettings::Value {
    std::unique_ptr<AttributeValue> value;
    DefaultSettingsEnum kind = DEFAULT_SETTINGS_ACTIVE;

    explicit operator bool() const noexcept { return value != nullptr; }
    bool IsSpecified() const noexcept { return value->IsSpecified(); }
};

DefaultSettings::DefaultSettings(DataModelFeatureServices& services, FeaturePolicies const& policies,
                                 FeatureChangeObserverManager& changes, EventObserverManager& events)
    : services_(services), trees_([&] {
          auto const make = [&](SettingsEnum settings, DefaultSettingsEnum kind, bool startsWithDefaults) {
              return Settings(SettingsContext(settings,
                                              {.changes = changes,
                                               .policies = policies,
                                               .events = &events,
                                               .defaultValues = startsWithDefaults ? &services : nullptr,
                                               .upgrades = &services.GetUpgradeServicesRef()},
                                              IOECONTEXT_INCLUSIVE, kind));
          };
          return std::array{make(SETTINGS_DEFAULT, DEFAULT_SETTINGS_STANDARD, true),
                            make(SETTINGS_DEFAULT, DEFAULT_SETTINGS_OVERRIDDEN, true),
                            make(SETTINGS_SUPPLEMENTAL_DEFAULT, DEFAULT_SETTINGS_SUPPLEMENTAL, false),
                            make(SETTINGS_PRINTER_DEFAULT, DEFAULT_SETTINGS_PRINTER, false)};
      }()) {}

Settings& DefaultSettings::GetSettings(DefaultSettingsEnum kind) {
    if (kind == DEFAULT_SETTINGS_ACTIVE) kind = active_;
    bool const isKnown = kind >= DEFAULT_SETTINGS_STANDARD && kind <= DEFAULT_SETTINGS_PRINTER;
    return trees_[(isKnown ? kind : DEFAULT_SETTINGS_STANDARD) - 1];
}

ListOfFeaturesRef DefaultSettings::GetFeatures(DefaultSettingsEnum kind) {
    return services_.GetFeaturesFromSettings(GetSettings(kind));
}

// Looks at one place in all trees. What doesn't come from the active one is unspecified, unless the standard
// one stands in for it. The pages that an administrator has saved are no defaults for others.
DefaultSettings::Value DefaultSettings::Find(SettingIdWithContext const& path) const {
    if (IsInListOfPages(path)) return {};
    Value found{GetTree(active_).CloneAttributeValue(path), active_};
    if (active_ != DEFAULT_SETTINGS_STANDARD && !(found && found.IsSpecified())) {
        Value standard{GetTree(DEFAULT_SETTINGS_STANDARD).CloneAttributeValue(path),
                       DEFAULT_SETTINGS_STANDARD};
        if (standard && (!found || standard.IsSpecified())) {
            if (found) standard.value->SetIsSpecified(false);
            found = std::move(standard);
        }
    }
    for (auto const kind : {DEFAULT_SETTINGS_SUPPLEMENTAL, DEFAULT_SETTINGS_PRINTER}) {
        if (found) break;
        found = {GetTree(kind).CloneAttributeValue(path), kind};
        if (found) found.value->SetIsSpecified(false);
    }
    return found;
}

std::unique_ptr<AttributeValue> DefaultSettings::GetDefaultAttributeValue(FeatureIdWithContext const& setting,
                                                                          Origin* origin) const {
    SharedPtr<ListOfValuesItemId> item;
    FeatureId const feature = setting.GetFeatureId(item);
    std::optional<std::unique_ptr<FeatureId>> companion;
    bool const isWholeListOfCollections = !item && feature.GetUniqueSyntax() == AVTE_LISTOFVALUES &&
                                          feature.GetSyntax() == AVTE_LISTOFATTRIBUTES;
    // Less specific places of a collection include the collections around it, which are something else.
    auto const isOfThisFeature = [&](SettingIdWithContext const& path) {
        auto const number = path.GetSetting().GetFeatureEnum();
        if (number == feature.GetFeatureEnum()) return true;
        if (!companion) companion = feature.TryToGetCorrespondingContextFeature();
        return *companion && number == (*companion)->GetFeatureEnum();
    };
    auto const take = [&](Value found, SettingIdWithContext const& path, bool isFallback) {
        // Pages are on the size of the job, which may be another than usual, until somebody gives them one.
        if (isFallback && IsOfPages(setting)) {
            if (feature == kSizeOption) found.value = std::make_unique<OptionValue>();
            RemovePaperSize(*found.value);
        }
        if (isFallback) found.value->SetIsSpecified(false);
        if (hasPopulationEnded_ && &path != &setting) RemoveUnsupportedMembers(*found.value, setting);
        if (origin) *origin = {found.kind, path.Clone()};
        return std::move(found.value);
    };

    // An unspecified value from one of the other trees, at the setting's own place. It counts unless the next
    // places have something better.
    Value held = Find(setting);
    if (held && (held.kind == active_ || held.IsSpecified())) return take(std::move(held), setting, false);

    FallbackContextIterator places(setting, false);
    bool isFallback = false;
    while (places.MoreContexts()) {
        SettingIdWithContext const& place = places.GetNext();
        if (places.IsUnchangedCandidate()) {
            if (held) break;
            isFallback = true;
        } else if (isWholeListOfCollections) {
            return nullptr;
        }
        Value found = isOfThisFeature(place) ? Find(place) : Value{};
        if (found && (!held || found.IsSpecified() || found.kind < held.kind))
            return take(std::move(found), place, isFallback);
        if (found || places.IsUnchangedCandidate()) continue;
        if (held) break;
        isFallback = true;
    }
    return held ? take(std::move(held), setting, false) : nullptr;
}

// The paper of the job has more to choose than that of a page.
void DefaultSettings::RemoveUnsupportedMembers(AttributeValue& value,
                                               FeatureIdWithContext const& setting) const {
    CapabilitiesManager const& capabilities = services_.GetCapabilitiesRef();
    if (value.GetAttributeValueType() != AVTE_LISTOFATTRIBUTES || !capabilities.IsSupported(setting)) return;
    ListValue& members = value.GetListValue();
    for (auto const next = members.GetIterator(); members.IsValid(*next);) {
        auto const& member = static_cast<FeatureId const&>(*members.GetAttribute(*next)->GetAttributeIdPtr());
        if (capabilities.IsSupported(setting, member))
            members.Increment(*next);
        else
            members.EraseAttribute(*next);
    }
}

void DefaultSettings::CopyDefault(FeatureIdWithContext const& from, FeatureIdWithContext const& to) {
    auto const fromCompanion = GetCompanion(from);
    auto const toCompanion = GetCompanion(to);
    for (auto const kind :
         {DEFAULT_SETTINGS_OVERRIDDEN, DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_SUPPLEMENTAL}) {
        if (kind == DEFAULT_SETTINGS_OVERRIDDEN && kind != active_) continue;
        Settings& tree = GetSettings(kind);
        if (tree.IsSpecified(from)) tree.CopySetting(from, to);
        if (fromCompanion && toCompanion && tree.IsSpecified(*fromCompanion))
            tree.CopySetting(*fromCompanion, *toCompanion);
    }
    services_.NotifyObservers();
}

void DefaultSettings::SetActiveDefaultSettings(DefaultSettingsEnum kind) {
    if (kind == active_ || (kind != DEFAULT_SETTINGS_STANDARD && kind != DEFAULT_SETTINGS_OVERRIDDEN)) return;
    Activate(kind);
    PostProcessActiveDefaultsChange();
}

// Observers hear of the overridden defaults when these are complete, also if one of them fails before.
template <class Fill>
void DefaultSettings::Override(FeaturesParticipatingInFormatEnum set, Fill const& fill) {
    Activate(DEFAULT_SETTINGS_OVERRIDDEN);
    overriddenSet_ = set;
    ChangeInMassSet(services_, [&] {
        FirstException failure;
        failure.Try(fill);
        failure.Try([this] { PostProcessActiveDefaultsChange(); });
        failure.Close();
    });
}

void DefaultSettings::ImportOverriddenDefaults(FeaturesParticipatingInFormatEnum set,
                                               AttributeBytesRawList const& list) {
    if (active_ == DEFAULT_SETTINGS_OVERRIDDEN) return;
    Override(set, [&] {
        services_.GetAttributeBytesListTranslatorForDefaultSettings(set, DEFAULT_SETTINGS_OVERRIDDEN)
            ->ImportSettings(list, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    });
}

void DefaultSettings::MakeCurrentSettingsTheActiveDefaults(FeaturesParticipatingInFormatEnum set) {
    if (active_ == DEFAULT_SETTINGS_OVERRIDDEN) return;
    ExecutionContextLifetime const context({31570, "DefaultSettings::MakeCurrentSettingsTheActiveDefaults"});
    Override(set, [&] {
        services_.AssignCurrentSettingsToThisSettings(GetSettings(DEFAULT_SETTINGS_OVERRIDDEN), set,
                                                      IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    });
}

void DefaultSettings::EndPopulation() {
    hasPopulationEnded_ = true;
    PostProcessActiveDefaultsChange();
}

void DefaultSettings::Activate(DefaultSettingsEnum kind) {
    bool const isManaged = GetTree(active_).GetSupportedFeatureNotificationManager() != nullptr;
    active_ = kind;
    if (isManaged) services_.GetSupportedFeatureNotificationManager().AttachToSettings(SETTINGS_DEFAULT);
}

// The overridden defaults hold the settings of their set. Once, they get the standard values of all others.
void DefaultSettings::PostProcessActiveDefaultsChange() {
    if (!hasPopulationEnded_ || active_ != DEFAULT_SETTINGS_OVERRIDDEN || areOverriddenCompleted_ ||
        overriddenSet_ == FPE_ALL_FEATURES)
        return;
    ExecutionContextLifetime const context({31571, "DefaultSettings::PostProcessActiveDefaultsChange"});
    SettingsImporter importer(
        services_.CreateAttributeFilter(overriddenSet_, IOECONTEXT_EXCLUSIVE, IOEFE_EXCLUSIVE),
        GetSettings(DEFAULT_SETTINGS_OVERRIDDEN));
    importer.ImportSettings(GetTree(DEFAULT_SETTINGS_STANDARD), {});
    areOverriddenCompleted_ = true;
}

}  // namespace drv
