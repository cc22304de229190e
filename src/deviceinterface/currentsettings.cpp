// What the printer brings into the settings when a model starts.
#include "base/format.h"
#include "communications/commdll/ipaddress.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notification.h"
#include "deviceinterface/deviceinterface.h"
#include "platform/spooler.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSystemLink = FeatureNamed("web-link-system");
constexpr tagFeatureEnum kSupportLink = FeatureNamed("web-link-support");
constexpr tagFeatureEnum kSupportBranding = FeatureNamed("web-link-support-branding");
constexpr tagFeatureEnum kSavedJobsLink = FeatureNamed("web-link-saved-jobs");
constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");
constexpr tagFeatureEnum kPrintRate = FeatureNamed("kdrv-device-printrate");
constexpr tagFeatureEnum kPagesPerMinute = FeatureNamed("kdrv-device-printrateppm");
constexpr tagFeatureEnum kPrintRateUnit = FeatureNamed("kdrv-device-printrateunit");
constexpr tagFeatureEnum kSeparator = FeatureNamed("kdrv-ms-separator");
constexpr tagFeatureEnum kChangesColorInDocument = FeatureNamed("kdrv-unidrv-changecolormodeondoc");
constexpr tagFeatureEnum kSysObjectId = FeatureNamed("sys-obj-id");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kTrimming = FeatureNamed("trimming-col");
constexpr tagFeatureEnum kTrimsTopAndBottom = FeatureNamed("kdrv-enable-booklet-trim-top-bottom");

CKString GetLink(CKString const& address, char const* page = "") {
    CKString link = KelvoUtilities::SafeFormatString("http://%s%hs", address, page);
    CIPAddress::WrapIPv6URLIfNeeded(&link);
    return link;
}

}  // namespace

void DeviceInterface::UpdateCurrentSettings(FeatureServices& services) {
    for (EventEnum const event : {EVENT_UPDATE_DATA_MODEL_WITH_STATUS, EVENT_OBTAIN_LANFAX_REGISTRY_VALUES,
                                  EVENT_LOAD_NAMED_PAPER_FROM_DEVICE})
        services.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    autoConfig_.UpdateDataModel(services);
    if (port_.IsBlank())
        SetWebLinks();
    else
        SetAddress();  // with these links
    if (!IsValid()) services.ProcessEvent(EventNotification(EVENT_BIDI_ATTEMPTS_FAILED));
    SetConnection();
    SetDeviceRecord();
    SetTrimming();
}

// To pages of the printer itself. Other links stay as the description has them.
void DeviceInterface::SetWebLinks() {
    auto const set = [this](tagFeatureEnum feature, CKString const& link) {
        FeatureIdWithContext const path(feature);
        if (IsSupported(path)) services_->GetStringFeature(path).SetValue(link);
    };
    CKString address;
    if (bidi_ == kFullBidi && device_ != Device::kOfUnknownModel) {
        address = port_;
    } else if (bidi_ == kNoBidi) {
        if (auto const printer = platform::GetPrinter(printerHandle_)) address = printer->address;
    }
    if (!address.IsBlank()) set(kSystemLink, GetLink(address));

    if (!IsValid() || product_.GetInfo(kDataService).IsBlank()) return;
    set(kSystemLink, GetLink(port_));
    set(kSavedJobsLink, GetLink(port_, "/sharedsavedjobs.html"));
    switch (services_->GetOptionFeature(kSupportBranding).GetValue().GetValueEnum()) {
        case ValueNamed(kSupportBranding, "lumeno-smart"):
            return set(kSupportLink, GetLink(port_, "/kelvo_qmf_tech_post"));
        case ValueNamed(kSupportBranding, "smart-vendaro"):
            return set(kSupportLink, GetLink(port_, "/support/ma"));
        default:
            return set(kSupportLink, "");
    }
}

// The status reader knows more, but comes later.
void DeviceInterface::SetConnection() {
    constexpr tagValueEnum kWithData = ValueNamed(kConnection, "device-connection-connected-with-data");
    auto connection = services_->GetOptionFeature(kConnection);
    bool const hasData = connection.GetValue() == ValueId(kWithData);
    if (IsValid() && !hasData)
        connection.SetValue(ValueId(ValueNamed(kConnection, "device-connection-connected")));
    else if (IsSilent() || (!IsValid() && hasData))
        connection.SetValue(ValueId(ValueNamed(kConnection, "device-connection-disconnected")));
}

void DeviceInterface::SetDeviceRecord() {
    ListOfFeaturesRef const settings = services_->GetFeatures();
    if (product_.IsInitialized()) {
        std::int32_t const speed = product_.GetRatedSpeed();
        settings.GetIntegerFeature(kPrintRate).SetValue(speed);
        settings.GetIntegerFeature(kPagesPerMinute).SetValue(speed);
        settings.GetOptionFeature(kPrintRateUnit)
            .SetValue(ValueId(ValueNamed(kPrintRateUnit, "pages-per-min")));
        settings.GetBooleanFeature(kChangesColorInDocument).SetValue(product_.AllowColorChangeOnDoc());
    }
    auto const printer = platform::GetPrinter(printerHandle_);
    settings.GetBooleanFeature(kSeparator).SetValue(printer && !printer->separator.empty());
    if (!sysObjectId_.IsBlank()) settings.GetStringFeature(kSysObjectId).SetValue(sysObjectId_);
}

// Where nothing is trimmed, there is no size to trim to.
void DeviceInterface::SetTrimming() {
    if (!IsSupported({FeatureNamed("installable-options-actual-col"),
                      FeatureNamed("installable-two-sided-trimmer-actual")}))
        return;
    ListOfFeaturesRef const settings = services_->GetFeatures();
    for (auto const& path : {FeatureIdWithContext{kFinishings, kTrimming, kTrimsTopAndBottom},
                             {kFinishings, FeatureNamed("booklet-making"), kTrimsTopAndBottom},
                             {FeatureNamed("pad-printing"), kTrimsTopAndBottom}})
        if (settings.GetOptionFeature(path).GetValue().GetValueEnum() != kUnspecified) return;
    for (tagFeatureEnum const size :
         {FeatureNamed("trim-final-height"), FeatureNamed("trim-position-offset")}) {
        auto length = settings.GetDimensionFeature({kFinishings, kTrimming, size});
        if (length.IsSpecified()) length.SetIsSpecified(false);
    }
}

}  // namespace drv
