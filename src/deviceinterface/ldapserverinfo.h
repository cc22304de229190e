// The directory server in which a printer's fax looks up people. The registry has it for the phone book, with
// one value for each entry of these tables. Their order is that of stored records.
#pragma once

#include "base/ckstring.h"

namespace drv {

struct LDAPServerInfo {
    std::int32_t lanFaxMemory = 0;
    std::int32_t primaryPort = 0;
    std::int32_t backupPort = 0;
    std::int32_t serverFlag = 0;  // 1: there is a server
    std::int32_t serverType = 0;  // 0 Active Directory, 1 Netscape, 2 Domino, 3 NetWare, 4 Exchange, 5 others

    // What the server calls the data of a person.
    CKString loginNameAttribute, nameAttribute, emailAttribute, phoneAttribute, addressAttribute,
        officeAttribute, cityAttribute, stateAttribute, zipAttribute, countryAttribute, faxAttribute;
    CKString primaryHostName, backupHostName;
    CKString primaryIP, backupIP;
    CKString directoryRoot;

    bool operator==(LDAPServerInfo const&) const = default;
};

template <class Value>
struct LDAPEntry {
    char const* registryName;
    Value LDAPServerInfo::* value;
};

inline constexpr LDAPEntry<std::int32_t> kLDAPNumbers[] = {
    {"KLANFaxMem", &LDAPServerInfo::lanFaxMemory},    {"KLDAPPriPort", &LDAPServerInfo::primaryPort},
    {"KLDAPBackPort", &LDAPServerInfo::backupPort},   {"KLDAPServerFlag", &LDAPServerInfo::serverFlag},
    {"KLDAPServerType", &LDAPServerInfo::serverType},
};

inline constexpr LDAPEntry<CKString> kLDAPTexts[] = {
    {"KLDAPAttribLoginName", &LDAPServerInfo::loginNameAttribute},
    {"KLDAPAttribName", &LDAPServerInfo::nameAttribute},
    {"KLDAPAttribEmail", &LDAPServerInfo::emailAttribute},
    {"KLDAPAttribPhone", &LDAPServerInfo::phoneAttribute},
    {"KLDAPAttribAddress", &LDAPServerInfo::addressAttribute},
    {"KLDAPAttribOffice", &LDAPServerInfo::officeAttribute},
    {"KLDAPAttribCity", &LDAPServerInfo::cityAttribute},
    {"KLDAPAttribState", &LDAPServerInfo::stateAttribute},
    {"KLDAPAttribZip", &LDAPServerInfo::zipAttribute},
    {"KLDAPAttribCountry", &LDAPServerInfo::countryAttribute},
    {"KLDAPAttribFax", &LDAPServerInfo::faxAttribute},
    {"KLDAPPriHostName", &LDAPServerInfo::primaryHostName},
    {"KLDAPBackHostName", &LDAPServerInfo::backupHostName},
    {"KLDAPPriIP", &LDAPServerInfo::primaryIP},
    {"KLDAPBackIP", &LDAPServerInfo::backupIP},
    {"KLDAPDirRoot", &LDAPServerInfo::directoryRoot},
};

}  // namespace drv
