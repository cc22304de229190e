#include "deviceinterface/dataservicereaders.h"

#include "base/format.h"
#include "communications/commdll/http/dataservice.h"
#include "communications/commdll/settings.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/restrictions/cbrtranslator.h"
#include "datamodel/translators/xml/xmloutputcallbacks.h"
#include "deviceinterface/printerattributes.h"
#include "platform/session.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kOperation = FeatureNamed("operation-id");
constexpr tagValueEnum kGetAttributesId = ValueNamed(kOperation, "11");
constexpr char const* kInstalledOptions = "installable-options-actual-col";
constexpr char const* kAccounting = "job-accounting-required";
constexpr char const* kJobTemplate = "job-template";  // all that a job can have
constexpr char const* kRestrictionsRequest = "restrictions-request";

constexpr std::chrono::seconds kAlwaysAsk(-1);

void ImportAttributes(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer,
                      std::vector<CKString> const& names) {
    integrator.ImportKsdfDocument(answer, true, names, ValueId(kGetAttributesId),
                                  E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
}

}  // namespace

void DataServiceReader::Keep(ByteBuffer answer) {
    std::lock_guard const hold(GetLock());
    isNews_ = isNews_ || answer != answer_;
    answer_ = std::move(answer);
}

bool DataServiceReader::RunDownload() {
    constexpr std::uint32_t kLongestMs = 10'000;  // in the background
    ByteBuffer answer;
    if (IsHostWaiting()) {
        auto const ask = [&](KHttp& service) { return Ask(service, answer); };
        if (!AskWhileAHostWaits(GetPort(), &GetStopEvent(), ask)) return false;
    } else {
        KHttp service(&GetStopEvent(), kLongestMs, 0);
        if (!Ask(service, answer)) return false;
    }
    Keep(std::move(answer));
    return true;
}

bool DataServiceReader::ProvideCacheDataBytes(ByteBuffer& bytes) {
    std::lock_guard const hold(GetLock());
    bytes = answer_;
    return true;
}

bool DataServiceReader::UnpackCachedDataBytes(ByteBuffer const& bytes) {
    Keep(bytes);
    return true;
}

void DataServiceReader::ForgetWhatTheModelKnows() {
    std::lock_guard const hold(GetLock());
    isNews_ = !answer_.empty();
}

void DataServiceReader::ImportAnswer() {
    ByteBuffer answer;
    {
        std::lock_guard const hold(GetLock());
        if (!integrator_ || !std::exchange(isNews_, false)) return;
        answer = answer_;
    }
    Import(*integrator_, answer);
}

AutoConfigKBDS::AutoConfigKBDS()
    : DataServiceReader(EVENT_UPDATE_AUTOCONFIG_DATA, "KAutoConfigKBDS", kAlwaysAsk) {}

bool AutoConfigKBDS::Ask(KHttp& service, ByteBuffer& answer) {
    auto const names = KelvoUtilities::SafeFormatString("%hs,%hs", kInstalledOptions, kAccounting);
    MicrosoftXmlParser parser("installed options", false);
    if (!AskForAttributes(service, GetPort(), names, answer, parser)) return false;
    auto const options =
        parser.getDocument().GetDocumentElement().FindNamedChildElementNode(kInstalledOptions);
    if (!options.Exists()) return false;  // an answer that doesn't name them would take all out

    // Some devices write blanks between the parts of this name.
    auto text = options.FindNamedChildElementNode("installable-output-delivery-unit-actual").GetFirstChild();
    if (!text.IsTextNode()) return true;
    CKString name = text.GetValue();
    if (name.Replace(u" ", u"") == 0) return true;
    text.SetValue(name);
    answer.clear();
    XmlOutputBufferCallback output(answer);
    parser.convertToXmlStream(output);
    return true;
}

void AutoConfigKBDS::Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) {
    ImportAttributes(integrator, answer, {kInstalledOptions, kAccounting});
}

DeviceCapabilitiesKBDS::DeviceCapabilitiesKBDS()
    : DataServiceReader(EVENT_UPDATE_DEV_CAPS_KBDS_DATA, "KDeviceCapabilitiesKBDS", kAlwaysAsk) {}

bool DeviceCapabilitiesKBDS::Ask(KHttp& service, ByteBuffer& answer) {
    MicrosoftXmlParser parser("what the printer offers", false);
    return AskForAttributes(service, GetPort(), kJobTemplate, answer, parser);
}

void DeviceCapabilitiesKBDS::Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) {
    ImportAttributes(integrator, answer, {kJobTemplate});
}

// What is kept is for one user.
ContextBasedRestrictions::ContextBasedRestrictions()
    : DataServiceReader(EVENT_UPDATE_WSD_DATA,
                        "KRestrictions " + CKString(platform::Session::Current().userName), kAlwaysAsk) {}

bool ContextBasedRestrictions::ProceedWithBidi() { return !GetCommSetting(kRestrictionsRequest).empty(); }

bool ContextBasedRestrictions::Ask(KHttp& service, ByteBuffer& answer) {
    return AskDataService(service, GetPort(), GetCommSetting(kRestrictionsRequest), "requesting-user-name",
                          platform::Session::Current().userName, answer) &&
           CbrTranslator::NoteArrival(answer);
}

void ContextBasedRestrictions::Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) {
    integrator.ImportCBRs(answer);
}

}  // namespace drv
