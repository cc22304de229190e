/*
 * Gives a perfect-bound job a finished size in two forms, the printer's lengths and the user's
 * choice, and carries changes from one to the other. While source data is integrated, a change in
 * support for the finished size adds the user's settings, their ranges and defaults. Later,
 * ProcessNotification gathers the changed features of a notification and takes at most one branch:
 * clear the printer's lengths, unset the choice, or copy in one direction. What a copy writes is
 * itself observed, so the branches and IsOnChosenSize have to recognise a state that is already in
 * step.
 */
#include "datamodel/handlers/perfectbindinghandler.h"

#include "base/environment.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kPerfectBinding = FeatureNamed("perfect-binding");
constexpr tagFeatureEnum kTrimMode = FeatureNamed("perfect-bind-trim-control");
constexpr tagFeatureEnum kFinishedSize = FeatureNamed("perfect-bind-finished-size-col");
constexpr tagFeatureEnum kWidth = FeatureNamed("perfect-bind-trim-width");
constexpr tagFeatureEnum kHeight = FeatureNamed("perfect-bind-trim-height");
constexpr tagFeatureEnum kChoiceCollection = FeatureNamed("kdrv-pb-trim-size-col");
constexpr tagFeatureEnum kChoice = FeatureNamed("kdrv-pb-trim-size-custom");
constexpr tagFeatureEnum kCustomWidth = FeatureNamed("kdrv-ui-pb-trim-width-custom");
constexpr tagFeatureEnum kCustomHeight = FeatureNamed("kdrv-ui-pb-trim-height-custom");
constexpr tagFeatureEnum kCustomUnits = FeatureNamed("kdrv-trim-size-custom-units");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");

constexpr tagValueEnum kCustomSize = ValueNamed(kChoice, "pb-trim-custom");
constexpr tagValueEnum kLetter = ValueNamed(kChoice, "na-letter");
constexpr tagValueEnum kA4 = ValueNamed(kChoice, "iso-a4");
constexpr tagValueEnum kNoTrimming = ValueNamed(kTrimMode, "none");
constexpr tagValueEnum kFaceOnly = ValueNamed(kTrimMode, "face");  // the edge opposite the spine

FeatureIdWithContext GetTrimModePath() { return {kFinishings, kPerfectBinding, kTrimMode}; }
FeatureIdWithContext GetFinishedSizePath() { return {kFinishings, kPerfectBinding, kFinishedSize}; }
FeatureIdWithContext GetLengthPath(tagFeatureEnum length) { return {GetFinishedSizePath(), length}; }
FeatureIdWithContext GetChoicePath() { return {kChoiceCollection, kChoice}; }

// Takes the temporaries that the services return. A setting that is already unspecified isn't
// written again, so clearing twice changes nothing.
void MakeUnspecified(FeatureRef&& setting) {
    if (setting.IsSpecified()) setting.SetIsSpecified(false);
}

}  // namespace

void PerfectBindingHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetFinishedSizePath(),
                               FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
}

void PerfectBindingHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    // The finished size is watched as a collection and by its two lengths, since
    // ProcessNotification treats a change of any of the three alike. The custom lengths stand at
    // the top of the job, outside the collection that has the choice.
    for (auto const& path :
         {GetChoicePath(), GetTrimModePath(), GetFinishedSizePath(), GetLengthPath(kWidth),
          GetLengthPath(kHeight), FeatureIdWithContext(kCustomWidth), FeatureIdWithContext(kCustomHeight)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
}

// Runs at each reported change of support once the finished size is supported. The options are
// stated with kReplaceItems, so a later run puts a new list in place of the earlier one.
void PerfectBindingHandler::AddPerfectTrimSizeUIFeatureSupport() {
    ICapabilitiesIntegrator& capabilities = integrator_->GetCapabilitiesIntegrator();
    ListOfFeaturesRef const defaults = integrator_->GetDefaultSettings();
    FeatureIdWithContext const job;
    capabilities.AddListOfFeaturesSupportedCapability(
        job, {kChoiceCollection, kCustomWidth, kCustomHeight, kCustomUnits, kChoice}, kMergeItems);
    capabilities.AddSupportedFeature(kChoiceCollection, kChoice, kMergeItems);
    capabilities.AddOptionsCapability(kCustomUnits, {kInches, kMillimetres}, kReplaceItems);

    // The choices are the paper sizes that the printer has, without the mixed entry, which names
    // no single size to trim to, and with the custom entry at the end.
    std::vector<ValueId> sizes;
    capabilities.GetSupportedValueIds({kMediaCollection, kMediaSizeOption}, sizes);
    std::erase(sizes, ValueId(ValueNamed(kMediaSizeOption, "Mixed_Sizes")));
    sizes.push_back(kCustomSize);
    capabilities.AddOptionsCapability(kChoice, sizes, kReplaceItems);

    RangeOfDimension range;
    if (capabilities.GetDimensionRange(GetLengthPath(kWidth), range)) {
        capabilities.AddDimensionRangeCapability(kCustomWidth, range);
        // The widest trim is the default, and there is none if the printer states no range for the
        // width. The height below gets its default of 279.4 mm (2794 tenths) with or without a
        // range.
        defaults.GetDimensionFeature(kCustomWidth).SetValue(range.GetUpperBound());
    }
    if (capabilities.GetDimensionRange(GetLengthPath(kHeight), range))
        capabilities.AddDimensionRangeCapability(kCustomHeight, range);
    defaults.GetDimensionFeature(kCustomHeight).SetValue(Dimension(2794, kTenthMillimetre));
    defaults.GetOptionFeature(kCustomUnits)
        .SetValue(ValueId(OperatingSystem::UseEnglishPaperSizes() ? kInches : kMillimetres));
}

// Custom lengths are read from the settings and need no host; a named size is looked up in the
// host's dictionary, and without a host or an entry there is no size. Callers pass in empty
// lengths.
bool PerfectBindingHandler::GetChosenSize(Dimension& width, Dimension& height) const {
    tagValueEnum const choice = services_->GetOptionFeature(GetChoicePath()).GetValue().GetValueEnum();
    if (choice == kCustomSize) {
        services_->GetDimensionFeature(kCustomWidth).GetValue(width);
        services_->GetDimensionFeature(kCustomHeight).GetValue(height);
    } else {
        if (choice == kUnspecified || !host_ || !host_->GetPageSizeDictionary().Exists(choice)) return false;
        auto const& size = host_->GetPageSizeDictionary().GetPageSizeEntryRef(choice);
        width = size.GetWidth();
        height = size.GetLength();
    }
    // The width alone decides, because trimming only the face needs no height. A custom choice
    // whose width is zero thus counts as no size, while one without a height is still returned.
    return width != Dimension();
}

// Writes nothing unless the book is trimmed and a size is chosen. With A4 chosen, mode "face"
// gives a width of 210 mm and unsets the height; other trimming modes write 210 by 297 mm.
void PerfectBindingHandler::UpdateTrimSIzeVRAXFeatures() {
    tagValueEnum const mode = services_->GetOptionFeature(GetTrimModePath()).GetValue().GetValueEnum();
    Dimension width, height;
    if (mode == kUnspecified || mode == kNoTrimming || !GetChosenSize(width, height)) return;
    MassSet massSet(*services_);
    services_->GetDimensionFeature(GetLengthPath(kWidth)).SetValue(width);
    if (mode == kFaceOnly)
        MakeUnspecified(services_->GetDimensionFeature(GetLengthPath(kHeight)));
    else
        services_->GetDimensionFeature(GetLengthPath(kHeight)).SetValue(height);
    massSet.Close();
}

// The user's choice stays as it is. When trimming is turned on again, the change of the mode leads
// to UpdateTrimSIzeVRAXFeatures, which writes the lengths anew from that choice.
void PerfectBindingHandler::ClearFinishedSize() {
    MassSet massSet(*services_);
    MakeUnspecified(services_->GetDimensionFeature(GetLengthPath(kHeight)));
    MakeUnspecified(services_->GetDimensionFeature(GetLengthPath(kWidth)));
    massSet.Close();
}

void PerfectBindingHandler::UpdateTrimSizeUIFeatures() {
    Dimension width, height;
    if (!host_ || !services_->GetDimensionFeature(GetLengthPath(kWidth)).GetValue(width)) return;
    bool const hasHeight = services_->GetDimensionFeature(GetLengthPath(kHeight)).GetValue(height);
    auto const sizes =
        host_->GetPageSizeDictionary().GetPageSizeEntryRefs(width, hasHeight ? height : Dimension());
    // Without a trim mode, lengths that match no known size are not taken for a custom choice.
    if (sizes.empty() && !services_->GetOptionFeature(GetTrimModePath()).IsSpecified()) return;
    // Letter and A4 are the sizes chosen by name here. Lengths that match another entry, or none,
    // become the custom size with the printer's own values; if there is no height, the custom
    // height keeps its value.
    tagValueEnum choice = kCustomSize;
    for (auto const* const size : sizes)
        if (tagValueEnum const value = size->GetValueId().GetValueEnum(); value == kLetter || value == kA4)
            choice = value;

    MassSet massSet(*services_);
    services_->GetOptionFeature(GetChoicePath()).SetValue(ValueId(choice));
    if (choice == kCustomSize) {
        services_->GetDimensionFeature(kCustomWidth).SetValue(width);
        if (hasHeight) services_->GetDimensionFeature(kCustomHeight).SetValue(height);
    }
    massSet.Close();
}

// Keeps a named choice from being lost when its own lengths are reported back:
// UpdateTrimSizeUIFeatures would turn a size such as A5 into the custom one. With A4 chosen, a
// width of 210 mm without a height agrees, but 210 by 280 mm doesn't.
bool PerfectBindingHandler::IsOnChosenSize() const {
    Dimension width, height, chosenWidth, chosenHeight;
    services_->GetDimensionFeature(GetLengthPath(kWidth)).GetValue(width);
    bool const hasHeight = services_->GetDimensionFeature(GetLengthPath(kHeight)).GetValue(height);
    return GetChosenSize(chosenWidth, chosenHeight) && width == chosenWidth &&
           (!hasHeight || height == chosenHeight);
}

void PerfectBindingHandler::ProcessNotification(INotification const& notification, unsigned) {
    bool hasSupportChanged = false;
    std::set<tagFeatureEnum> changed;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES)
            hasSupportChanged = true;
        else
            changed.insert(change.GetSettingIdWithContext().GetSetting().GetFeatureEnum());
    });
    // Comes before the test of services_, as stating support needs the integrator alone.
    if (hasSupportChanged && integrator_ &&
        integrator_->GetCapabilitiesIntegrator().IsSupported(GetFinishedSizePath()))
        AddPerfectTrimSizeUIFeatureSupport();
    // An undo is left as it comes, and neither form is derived from the other.
    if (!services_ || GetOrigin(notification) == ChangeOrigin::kUndo) return;

    auto const hasChanged = [&](auto... features) { return (changed.contains(features) || ...); };
    bool const hasFinishedSizeChanged = hasChanged(kFinishedSize, kWidth, kHeight);
    tagValueEnum const mode = services_->GetOptionFeature(GetTrimModePath()).GetValue().GetValueEnum();
    // A mode that goes away on its own takes the lengths with it. If lengths change in the same
    // notification, the next branch reads them instead, so a width of 210 mm that arrives as the
    // mode is unset still reaches the user's form.
    bool const isModeCleared = mode == kUnspecified && hasChanged(kTrimMode) && !hasFinishedSizeChanged;
    if (mode == kNoTrimming || isModeCleared)
        ClearFinishedSize();
    else if (mode == kUnspecified && hasFinishedSizeChanged)
        UpdateTrimSizeUIFeatures();
    // A job ticket may have a trimmed book without a size, which is then not that of the job before.
    else if (hasChanged(kWidth) && !services_->GetDimensionFeature(GetLengthPath(kWidth)).IsSpecified() &&
             !hasChanged(kChoice, kCustomWidth, kCustomHeight))
        MakeUnspecified(services_->GetOptionFeature(GetChoicePath()));
    // Whoever loads both forms has said more with that of the printer.
    else if (hasChanged(kChoice, kTrimMode, kCustomWidth, kCustomHeight) &&
             !(hasFinishedSizeChanged && services_->GetDimensionFeature(GetLengthPath(kWidth)).IsSpecified()))
        UpdateTrimSIzeVRAXFeatures();
    // A job ticket has only the printer's form. The dialog must not show the size of the job before.
    else if (hasFinishedSizeChanged && !IsOnChosenSize())
        UpdateTrimSizeUIFeatures();
}

}  // namespace drv
