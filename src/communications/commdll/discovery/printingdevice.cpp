#include "communications/commdll/discovery/printingdevice.h"

#include "base/exception.h"
#include "base/product.h"
#include "base/user.h"
#include "base/xml.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/http/dataservice.h"
#include "communications/commdll/http/webports.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/services/cloudprint.h"
#include "communications/commdll/snmp/walk.h"

namespace drv {

namespace {

constexpr char16_t const* kAnswersDataService = u"KBDS_Supported";
constexpr char16_t const* kLastFailure = u"LastFailedGetIdentification";

// Objects that every printer has, and the private one with its subnet mask.
constexpr std::u16string_view kSysObjectId = u"1.3.6.1.2.1.1.2.0";
constexpr std::u16string_view kSysContact = u"1.3.6.1.2.1.1.4.0";
constexpr std::u16string_view kSysName = u"1.3.6.1.2.1.1.5.0";
constexpr std::u16string_view kSysLocation = u"1.3.6.1.2.1.1.6.0";
constexpr std::u16string_view kDeviceType = u"1.3.6.1.2.1.25.3.2.1.2";
constexpr std::u16string_view kDeviceDescription = u"1.3.6.1.2.1.25.3.2.1.3.1";
constexpr std::u16string_view kPrinterMib = u"1.3.6.1.2.1.43";
constexpr std::u16string_view kColorant = u"1.3.6.1.2.1.43.12.1.1.4";
constexpr char const* kMediaPathType = "1.3.6.1.2.1.43.13.4.1.9.%s";
constexpr char const* kLanguageFamily = "1.3.6.1.2.1.43.15.1.1.2.%s";
constexpr char const* kSubnetMask = "1.3.6.1.4.1.32473.8.64.4.2.1.7.%s.22440000";

// Asks one question of a printer, for which it may take many walks, but ten seconds at most.
struct Snmp : CSNMPTransaction {
    Snmp(CKString const& community, platform::Event const* stop) : CSNMPTransaction(stop, community) {}

    SnmpWalk::Clock::time_point const end = SnmpWalk::Clock::now() + std::chrono::seconds(10);
};

// Whether one of the objects below `root` passes the test.
template <class Test>
bool HasAny(Snmp& snmp, CKString const& address, std::u16string_view root, Test const& test) {
    SnmpWalk walk(snmp, address, root, snmp.end);
    while (SimpleOID const* const item = walk.Next())
        if (test(*item)) return true;
    return false;
}

// The numbers of the device's parts whose type ends like this.
std::vector<CKString> FindParts(Snmp& snmp, CKString const& address, std::u16string_view typeEnding) {
    std::vector<CKString> numbers;
    SnmpWalk walk(snmp, address, kDeviceType, snmp.end);
    while (SimpleOID const* const part = walk.Next()) {
        std::u16string_view const type = part->text, identifier = part->identifier;
        if (type.ends_with(typeEnding)) numbers.emplace_back(identifier.substr(identifier.rfind(u'.') + 1));
    }
    return numbers;
}

// Whether one of the device's printers has an object that passes the test. The column's format takes its
// number.
template <class Test>
bool HasPrinterWith(Snmp& snmp, CKString const& address, char const* column, Test const& test) {
    auto const printers = FindParts(snmp, address, u".5");
    return std::any_of(printers.begin(), printers.end(), [&](CKString const& printer) {
        return HasAny(snmp, address, KelvoUtilities::SafeFormatString(column, printer).View(), test);
    });
}

bool AnswersToPing(CKString const& host, platform::Event const* stop) {
    constexpr std::uint32_t kPingMs = 150;
    constexpr int kPings = 2;
    for (auto device : CIPAddress::GetAll(host, stop)) {
        if (!device.Ping(kPingMs, kPings, {}, stop)) continue;
        CIPAddress::Prefer(host, *device.GetSockAddr());
        return true;
    }
    return false;
}

}  // namespace

bool PrintingDevice::GetIdentification(CKString const& newAddress, bool ping, bool readPrivate,
                                       bool retryKbds, CKString const& community,
                                       platform::Event const* stop) {
    address = newAddress;
    return GetIdentification(ping, readPrivate, retryKbds, community, stop);
}

bool PrintingDevice::GetIdentification(bool ping, bool readPrivate, bool retryKbds, CKString const& community,
                                       platform::Event const* stop) {
    if (address.IsEmpty()) return false;
    if (ping && CIPAddress::CanPing() && !AnswersToPing(address, stop)) return false;
    if (DeviceMemory(kLastFailure).HasFailedRecently(address)) return false;
    // Looking up a name can take many seconds: one that has no address isn't looked up for each way to ask.
    if (CIPAddress(address, false, stop).IsResolved() && Identify(readPrivate, retryKbds, community, stop))
        return true;
    bool const wasStopped = stop && stop->IsSet();
    if (!wasStopped) DeviceMemory(kLastFailure).KeepFailure(address);
    return false;
}

void PrintingDevice::ForgetFailure(CKString const& address) {
    for (auto const* const subject : {kLastFailure, kSilentDataServices}) {
        DeviceMemory failures(subject);
        if (failures.Recall(address)) failures.Forget(address);
    }
}

bool PrintingDevice::Identify(bool readPrivate, bool retryKbds, CKString const& community,
                              platform::Event const* stop) {
    WebPorts ports(address, stop);
    DeviceMemory services(kAnswersDataService);
    bool const hadService = services.Recall(address).has_value();
    if (hadService) {
        if (GetBasicInfoViaKBDS(ports, stop)) return true;
        retryKbds = false;
    }
    auto const whileSilent = [&] {
        if (retryKbds) ports.Knock();
    };
    if (GetBasicInfoViaSNMP(readPrivate, community, stop, whileSilent)) {
        if (hadService) services.Forget(address);  // or everybody would wait for it first
        return true;
    }
    return retryKbds && GetBasicInfoViaKBDS(ports, stop);
}

bool PrintingDevice::GetBasicInfoViaKBDS(WebPorts& ports, platform::Event const* stop) try {
    constexpr std::uint32_t kLongestMs = 1900;  // by https, then by http; SNMP may take two seconds, too
    if (!ports.IsOpen()) return false;
    ByteBuffer reply;
    auto const ask = [&](KHttp& service) {
        return AskDataService(service, address, "get-printer-attributes", "requested-attributes",
                              "sys-obj-id", reply);
    };
    if (!AskWhileAHostWaits(address, stop, ask, kLongestMs)) return false;

    MicrosoftXmlParser parser("Don't know", false);
    parser.parse(reply.getLpbyte(), reply.size());
    auto const root = parser.getDocument().GetDocumentElement();
    struct {
        char const* element;
        CKString& field;
    } const answers[] = {{"sys-obj-id", objectId}, {"printer-name", name}, {"printer-make-and-model", model}};
    for (auto const& [element, field] : answers) {
        auto const found = root.FindNamedChildElementNodeRecursive(element, 0);
        if (found.Exists()) field = found.GetTextValue();
    }
    DeviceMemory(kAnswersDataService).Keep(address, 1);
    return true;
} catch (std::exception const&) {  // the reply is no document
    return false;
}

bool PrintingDevice::GetBasicInfoViaSNMP(bool readPrivate, CKString const& community,
                                         platform::Event const* stop,
                                         std::function<void()> const& whileSilent) {
    Snmp snmp(community, stop);
    snmp.SetWhileSilent(whileSilent);
    SimpleOID identifier(kSysObjectId);
    if (!snmp.ExecuteOneOID(address, &identifier)) return false;
    objectId = identifier.text;

    SimpleOID texts[] = {SimpleOID(kSysName), SimpleOID(kDeviceDescription), SimpleOID(kSysLocation),
                         SimpleOID(kSysContact)};
    MultiSimpleObject all{texts, std::size(texts)};
    bool const isKnown = snmp.ExecuteMultOID(address, &all);
    if (isKnown) {
        name = texts[0].text;
        std::u16string_view const description = texts[1].text;  // the model, then its options
        model = CKString(description.substr(0, description.find_first_of(u",;")));
        location = texts[2].text;
        contact = texts[3].text;
    }
    if (readPrivate) {
        for (auto const& part : FindParts(snmp, address, u".3")) {
            if (SnmpWalk::Clock::now() >= snmp.end) break;
            SimpleOID mask(KelvoUtilities::SafeFormatString(kSubnetMask, part).View());
            if (snmp.ExecuteOneOID(address, &mask)) subnetMask = mask.text;
        }
    }
    return isKnown && !model.IsEmpty();
}

bool PrintingDevice::IsPrinter(CKString const& community, platform::Event const* stop) const {
    Snmp snmp(community, stop);
    return SnmpWalk(snmp, address, kPrinterMib, snmp.end).Next() != nullptr;
}

bool PrintingDevice::CanDuplex(CKString const& community, platform::Event const* stop) const {
    constexpr std::int32_t kLongEdge = 3, kShortEdge = 4;
    Snmp snmp(community, stop);
    return HasPrinterWith(snmp, address, kMediaPathType, [](SimpleOID const& path) {
        return path.number == kLongEdge || path.number == kShortEdge;
    });
}

bool PrintingDevice::SupportsColorPrinting(CKString const& community, platform::Event const* stop) {
    Snmp snmp(community, stop);
    bool const hasColor = HasAny(snmp, address, kColorant, [](SimpleOID const& colorant) {
        CKString const value = colorant.text;
        return value.CompareNoCase("yellow") == 0 || value.CompareNoCase("magenta") == 0 ||
               value.CompareNoCase("cyan") == 0;
    });
    color = hasColor ? kColor : kNoColor;
    return hasColor;
}

bool PrintingDevice::SupportsPDL(PDLs language, CKString const& community,
                                 platform::Event const* stop) const {
    constexpr std::int32_t kFamilyPcl = 3, kFamilyPostScript = 6, kFamilyPclXl = 47;
    Snmp snmp(community, stop);
    return HasPrinterWith(snmp, address, kLanguageFamily, [language](SimpleOID const& interpreter) {
        switch (language) {
            case kPostScript:
                return interpreter.number == kFamilyPostScript;
            case kPcl:
                return interpreter.number == kFamilyPcl;
            case kPclXl:
                return interpreter.number == kFamilyPclXl || interpreter.number == kFamilyPcl;
            default:
                return false;
        }
    });
}

// The maker's branch may stand anywhere in the text.
bool PrintingDevice::IsKelvoDevice(CKString const& sysObjectId) {
    return sysObjectId.Find("1.3.6.1.4.1.32473") != CKString::kNotFound;
}

bool PrintingDevice::ConvertHostNameToDNS() {
    CKString resolved;
    if (CIPAddress::ConvertDNSToIPAddress(hostName, resolved)) return true;
    return CIPAddress::ConvertIPAddressToDNS(address, hostName);
}

bool PrintingDevice::IsCloudAuthenticated(void* printerHandle) try {
    if (!printerHandle || printerHandle == reinterpret_cast<void*>(-1)) return false;
    ProductData const product(printerHandle);
    auto const path = User("PrinterDriver").GetUserBasePathFromRegistry() + "\\Walkup\\Preferences";
    RegistryKey const preferences(RegistryKey(RegistryRoot::kCurrentUser), path);
    KCloudPrintAPI service(product.GetPrinterName(), 30);
    service.RestoreEncryptedUserTokenData(
        preferences.GetBytesValue(KCloudPrintAPI::GetPersistedDataName(), {}), true);
    return service.IsAuthenticated();
} catch (std::exception const&) {
    return false;
}

}  // namespace drv
