#include "deviceinterface/devicestatuskbds.h"

#include <algorithm>

#include "base/number.h"
#include "communications/commdll/http/dataservice.h"
#include "deviceinterface/printerattributes.h"

namespace drv {

namespace {

struct LDAPElement {
    char const* name;
    CKString LDAPServerInfo::* text;
};
constexpr LDAPElement kLDAPElements[] = {
    {"ldap-login-name", &LDAPServerInfo::loginNameAttribute},
    {"ldap-lookup-name", &LDAPServerInfo::nameAttribute},
    {"ldap-email-address", &LDAPServerInfo::emailAttribute},
    {"ldap-lookup-phone", &LDAPServerInfo::phoneAttribute},
    {"ldap-home", &LDAPServerInfo::addressAttribute},
    {"ldap-business-office", &LDAPServerInfo::officeAttribute},
    {"ldap-city", &LDAPServerInfo::cityAttribute},
    {"ldap-state", &LDAPServerInfo::stateAttribute},
    {"ldap-zip", &LDAPServerInfo::zipAttribute},
    {"ldap-country", &LDAPServerInfo::countryAttribute},
    {"ldap-fax-number", &LDAPServerInfo::faxAttribute},
    {"ldap-primary-host", &LDAPServerInfo::primaryHostName},
    {"ldap-backup-host", &LDAPServerInfo::backupHostName},
    {"ldap-primary-ipv4", &LDAPServerInfo::primaryIP},
    {"ldap-backup-ipv4", &LDAPServerInfo::backupIP},
    {"ldap-search-root", &LDAPServerInfo::directoryRoot},
};

std::int32_t GetServerType(CKString const& name) {
    constexpr char const* kTypes[] = {"active-directory", "netscape", "domino", "netware", "exchange"};
    return static_cast<std::int32_t>(std::ranges::find(kTypes, name) - std::begin(kTypes));
}

void SetDefault(CKString& text, char const* value) {
    if (text.IsEmpty()) text = value;
}

}  // namespace

bool DeviceStatusKBDS::Update(PrinterStatus& status) {
    // A silent service takes its time to fail. Then SNMP comes first.
    bool const wasIll = isServiceIll_ ? *isServiceIll_ : HasLetAHostWait(GetPort());
    bool const isTold = wasIll && DeviceStatusSNMP::Update(status);
    if (isTold) TellSoFar(status, true);
    isServiceIll_ = !AskService(status);
    return !*isServiceIll_ || isTold || (!wasIll && DeviceStatusSNMP::Update(status));
}

bool DeviceStatusKBDS::AskService(PrinterStatus& status) const {
    constexpr std::uint32_t kLongestMs = 10'000;
    KHttp service(&GetStopEvent(), kLongestMs, 0);
    ByteBuffer reply;
    MicrosoftXmlParser document("the printer's state", false);
    if (!AskForAttributes(service, GetPort(),
                          "alert-status-col,colorant-housing-col,input-trays-col,printer-location", reply,
                          document))
        return false;
    auto const trays =
        document.getDocument().GetDocumentElement().FindNamedChildElementNode("input-trays-col");
    if (trays.Exists() && trays.GetNumberOfElementNodes("value") > kMostTrays) return false;
    status = {};
    status.kbdsReply = std::move(reply);
    return true;
}

bool DeviceStatusKBDS::AskForLDAPServer(LDAPServerInfo& server) {
    ByteBuffer reply;
    MicrosoftXmlParser document("the printer's directory server", false);
    if (!AskWhileAHostWaits(GetPort(), &GetStopEvent(), [&](KHttp& service) {
            return AskForAttributes(service, GetPort(), "ldap-col", reply, document);
        }))
        return false;
    auto const root = document.getDocument().GetDocumentElement();
    auto const getText = [&](char const* name) {
        auto const element = root.FindNamedChildElementNodeRecursive(name, 0);
        return element.Exists() ? element.GetTextValue() : CKString();
    };
    for (auto const& [name, text] : kLDAPElements) server.*text = getText(name);
    for (CKString* const address : {&server.primaryIP, &server.backupIP})
        if (*address == "0.0.0.0") *address = CKString();
    SetDefault(server.nameAttribute, "cn");
    SetDefault(server.emailAttribute, "mail");
    SetDefault(server.faxAttribute, "facsimileTelephoneNumber");
    server.primaryPort =
        static_cast<std::int32_t>(WholeNumberFromText(getText("ldap-primary-port")).value_or(0));
    server.backupPort =
        static_cast<std::int32_t>(WholeNumberFromText(getText("ldap-backup-port")).value_or(0));
    server.serverType = GetServerType(getText("ldap-server-type"));
    server.serverFlag = !server.primaryHostName.IsEmpty() || !server.primaryIP.IsEmpty();
    return true;
}

}  // namespace drv
