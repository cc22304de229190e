#include "datamodel/handlers/imageoverlayhandler.h"

#include <map>

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kDatabase = FeatureNamed("image-overlay-database");
constexpr tagFeatureEnum kOverlay = FeatureNamed("image-overlay");
constexpr tagFeatureEnum kName = FeatureNamed("overlay-save-name");
constexpr tagFeatureEnum kType = FeatureNamed("overlay-save-type");
constexpr tagFeatureEnum kMergeMethod = FeatureNamed("overlay-merge-method");
constexpr tagFeatureEnum kChoice = FeatureNamed("kdrv-ui-image-overlay-name");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kApplicationCol = FeatureNamed("kdrv-application-col");
constexpr tagValueEnum kBlend = ValueNamed(kMergeMethod, "blend");
constexpr tagValueEnum kAutomaticTray = ValueNamed(kInputTray, "automatic");

// In the job or a page.
FeatureIdWithContext GetOverlay(tagFeatureEnum member) { return {kOverlay, member}; }
FeatureIdWithContext GetInputTray() { return {kMediaCollection, kInputTray}; }
FeatureIdWithContext GetEffectiveMediaType() { return {kEffectiveCol, kMediaCollection, kMediaType}; }

// Where the changed setting stands, without the collections in which such a setting always is.
FeatureIdWithContext GetPlace(FeatureChangeNotification const& change) {
    FeatureIdWithContext place(change.GetSettingIdWithContext());
    std::size_t const wildcard = 1;
    for (auto left = change.GetOriginallyRegisteredSetting()->GetElements().size() - wildcard; left > 0;
         --left)
        place = *place.GetContext();
    return place;
}

// The printer's images and the collections that follow from others have settings of the same names.
bool CanHaveOverlay(FeatureIdWithContext const& place) {
    return !place.Contains(FeatureId(kDatabase)) && !place.Contains(FeatureId(kEffectiveCol)) &&
           !place.Contains(FeatureId(kApplicationCol));
}

}  // namespace

void ImageOverlayHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext{kAnyFeature, kDatabase},
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
}

void ImageOverlayHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    observers.UnregisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext{kAnyFeature, kDatabase},
                                 FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    for (auto const& setting :
         {GetOverlay(kName), FeatureIdWithContext(kChoice), GetInputTray(), GetEffectiveMediaType()}) {
        FeatureIdWithContext anywhere(kAnyFeature);
        anywhere.PushSettingIdWithContext(setting);
        observers.RegisterObserver(*this, SETTINGS_CURRENT, anywhere, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    }
}

void ImageOverlayHandler::OfferNames() {
    ListOfValuesRef const images = integrator_->GetDefaultSettings().GetListOfValues(kDatabase);
    std::vector<ValueId> names;
    for (unsigned i = 0, size = static_cast<unsigned>(images.GetNumItems()); i < size; ++i)
        names.push_back(images.GetListOfFeatures(i).GetOptionFeature(GetOverlay(kName)).GetValue());
    integrator_->GetCapabilitiesIntegrator().AddOptionsCapability(kChoice, names, kReplaceItems);
}

// An overlay goes with paper of no special type. Where paper must have a type, that is the usual one.
static ValueId GetPlainType(OptionFeatureRef const& mediaType, ICapabilitiesIntegrator const& capabilities) {
    return capabilities.IsRequired(mediaType.GetFeatureIdWithContextRef()) ? mediaType.GetDefaultValue()
                                                                           : ValueId();
}

// Paper that is chosen by name has no tray.
static void LetPrinterChooseTray(ListOfFeaturesRef const& place) {
    if (place.GetListOfFeatures(kMediaCollection).IsSpecified())
        Set(place.GetOptionFeature(GetInputTray()), ValueId(kAutomaticTray));
}

void ImageOverlayHandler::Apply(ListOfFeaturesRef const& place, ValueId const& name) {
    auto overlay = place.GetListOfFeatures(kOverlay);
    auto overlayName = overlay.GetOptionFeature(kName);
    auto mergeMethod = overlay.GetOptionFeature(kMergeMethod);
    // An overlay that was stored with the job keeps the way in which it is merged.
    bool const isNew = !(overlayName.GetValue() == name) || !mergeMethod.IsSpecified();
    overlay.SetIsSpecified(true);
    overlayName.SetValue(name);
    if (isNew) mergeMethod.SetValue(ValueId(kBlend));

    ListOfValuesRef const images = services_->GetListOfValues(kDatabase);
    for (auto i = static_cast<unsigned>(images.GetNumItems()); i-- > 0;) {  // of two with one name, the last
        ListOfFeaturesRef const image = images.GetListOfFeatures(i);
        if (!(image.GetOptionFeature(GetOverlay(kName)).GetValue() == name)) continue;
        ValueId const type = image.GetOptionFeature(GetOverlay(kType)).GetValue();
        if (type != ValueId()) overlay.GetOptionFeature(kType).SetValue(type);
        break;
    }
    LetPrinterChooseTray(place);
    auto const mediaType = place.GetOptionFeature(GetEffectiveMediaType());
    Set(mediaType, GetPlainType(mediaType, *capabilities_));
}

static void RemoveOverlay(ListOfFeaturesRef const& place) {
    SetIsSpecified(place.GetListOfFeatures(kOverlay), false);
}

void ImageOverlayHandler::Update(FeatureIdWithContext const& path, std::set<tagFeatureEnum> const& changed) {
    ListOfFeaturesRef const place = services_->GetListOfFeatures(path);
    auto choice = place.GetOptionFeature(kChoice);
    MassSet massSet(*services_);
    if (changed.contains(kChoice) && choice.GetValue().GetValueEnum() != kUnspecified)
        Apply(place, choice.GetValue());
    else if (changed.contains(kChoice) && !changed.contains(kName))
        RemoveOverlay(place);
    if (changed.contains(kName)) {
        ValueId const name = place.GetOptionFeature(GetOverlay(kName)).GetValue();
        if (!(name == choice.GetValue())) choice.SetValue(name);
    }
    ValueId const tray = place.GetOptionFeature(GetInputTray()).GetValue();
    OptionFeatureRef const mediaType = place.GetOptionFeature(GetEffectiveMediaType());
    bool const canHaveOverlay = (tray == ValueId() || tray.GetValueEnum() == kAutomaticTray) &&
                                (mediaType.GetValue() == ValueId() ||
                                 mediaType.GetValue() == GetPlainType(mediaType, *capabilities_));
    if ((changed.contains(kInputTray) || changed.contains(kMediaType)) && !canHaveOverlay &&
        services_->IsFeatureSupported({path, kOverlay})) {
        choice.SetValue(ValueId());
        RemoveOverlay(place);
    } else if (changed.contains(kInputTray) && choice.GetValue().GetValueEnum() != kUnspecified) {
        LetPrinterChooseTray(place);
    }
    massSet.Close();
}

void ImageOverlayHandler::ProcessNotification(INotification const& notification, unsigned) {
    bool hasDatabaseChanged = false;
    std::map<FeatureIdWithContext, std::set<tagFeatureEnum>> changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        if (change.GetSettingsInstanceId() == SETTINGS_DEFAULT)
            hasDatabaseChanged = true;
        else if (FeatureIdWithContext const place = GetPlace(change); CanHaveOverlay(place))
            changes[place].insert(change.GetSettingIdWithContext().GetSetting().GetFeatureEnum());
    });
    if (hasDatabaseChanged && integrator_ && !std::exchange(areNamesOffered_, true)) OfferNames();
    if (!services_ || GetOrigin(notification) == ChangeOrigin::kUndo) return;
    for (auto const& [place, changed] : changes) Update(place, changed);
}

}  // namespace drv
