#include "communications/commdll/snmp/v3session.h"

// clang-format off
#include <net-snmp/net-snmp-config.h>
#include <net-snmp/net-snmp-includes.h>
#include <net-snmp/library/callback.h>
#include <net-snmp/library/lcd_time.h>
#include <net-snmp/library/large_fd_set.h>
#include <net-snmp/library/snmp_secmod.h>
#include <net-snmp/library/snmpusm.h>
// clang-format on

#include <chrono>
#include <cstring>
#include <utility>

#include "base/number.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/settings.h"
#include "platform/library.h"
#include "platform/network.h"

namespace drv {

namespace {

using Identifier = std::vector<oid>;

constexpr std::size_t kProtocolLength = USM_AUTH_PROTO_SHA_LEN;  // numbers in the identifier of any protocol

struct NetSnmp : platform::LoadedLibrary {
    NetSnmp() : LoadedLibrary(NETSNMP_LIBRARY) {
        if (IsUsable() && !findSecurityModel(SNMP_SEC_MODEL_USM)) Start();
    }

    // The library's own start would also read the configuration and the object names of other programs, write
    // to the standard error stream and change the locale of the host.
    void Start() const {
        constexpr char const* kName = "drvlink";
        registerLog(NETSNMP_LOGHANDLER_NONE, LOG_DEBUG);  // without a log it uses the standard error stream
        setString(NETSNMP_DS_LIBRARY_ID, NETSNMP_DS_LIB_APPTYPE, kName);
        initVersion3(kName);
        callCallbacks(SNMP_CALLBACK_LIBRARY, SNMP_CALLBACK_POST_PREMIB_READ_CONFIG, nullptr);
    }

    decltype(&find_sec_mod) findSecurityModel = Find("find_sec_mod");
    decltype(&netsnmp_register_loghandler) registerLog = Find("netsnmp_register_loghandler");
    decltype(&netsnmp_ds_set_string) setString = Find("netsnmp_ds_set_string");
    decltype(&init_snmpv3) initVersion3 = Find("init_snmpv3");
    decltype(&snmp_call_callbacks) callCallbacks = Find("snmp_call_callbacks");
    decltype(&snmp_sess_init) initSession = Find("snmp_sess_init");
    decltype(&generate_Ku) makeKey = Find("generate_Ku");
    decltype(&snmp_sess_open) open = Find("snmp_sess_open");
    decltype(&snmp_sess_session) getSession = Find("snmp_sess_session");
    decltype(&snmp_sess_close) close = Find("snmp_sess_close");
    decltype(&snmp_sess_perror) log = Find("snmp_sess_perror");
    decltype(&snmp_sess_async_send) send = Find("snmp_sess_async_send");
    decltype(&snmp_sess_transport) getTransport = Find("snmp_sess_transport");
    decltype(&snmp_sess_select_info2_flags) getTimeLeft = Find("snmp_sess_select_info2_flags");
    decltype(&snmp_sess_read2) read = Find("snmp_sess_read2");
    decltype(&snmp_sess_timeout) sendAgainIfLate = Find("snmp_sess_timeout");
    decltype(&netsnmp_large_fd_set_init) initSockets = Find("netsnmp_large_fd_set_init");
    decltype(&netsnmp_large_fd_set_cleanup) freeSockets = Find("netsnmp_large_fd_set_cleanup");
    decltype(&snmp_pdu_create) createPdu = Find("snmp_pdu_create");
    decltype(&snmp_pdu_add_variable) addVariable = Find("snmp_pdu_add_variable");
    decltype(&snmp_clone_pdu) clonePdu = Find("snmp_clone_pdu");
    decltype(&snmp_free_pdu) freePdu = Find("snmp_free_pdu");
    decltype(&snmpv3_get_report_type) getReportType = Find("snmpv3_get_report_type");
    decltype(&usm_create_user_from_session) createUser = Find("usm_create_user_from_session");
    decltype(&usm_get_userList) getUsers = Find("usm_get_userList");
    decltype(&usm_remove_user) removeUser = Find("usm_remove_user");
    decltype(&usm_free_user) freeUser = Find("usm_free_user");
    decltype(&free_enginetime) forgetTime = Find("free_enginetime");
    oid* sha = Find("usmHMACSHA1AuthProtocol");
    oid* md5 = Find("usmHMACMD5AuthProtocol");
    oid* des = Find("usmDESPrivProtocol");
};

NetSnmp const& Library() {
    static NetSnmp const library;
    return library;
}

struct PduDeleter {
    void operator()(netsnmp_pdu* pdu) const { Library().freePdu(pdu); }
};
using Pdu = std::unique_ptr<netsnmp_pdu, PduDeleter>;

// An open session with one device. At its end the library also forgets the user's keys for that device: it
// would use them for the next session too, whatever protocol that one names.
class Session {
public:
    // description: a copy, into which the library writes. stopEvent: ends the wait for a reply; may be null.
    Session(netsnmp_session description, platform::Event const* stopEvent)
        : user_(description.securityName), stopEvent_(stopEvent) {
        Library().initSockets(&sockets_, FD_SETSIZE);
        // Else the library itself asks who the device is, and nothing ends its wait.
        description.flags |= SNMP_FLAGS_DONT_PROBE;
        handle_ = Library().open(&description);
        if (handle_) Get().flags |= SNMP_FLAGS_DONT_PROBE;  // opening takes it away
    }
    ~Session() {
        if (handle_) Library().close(handle_);
        Library().freeSockets(&sockets_);
        for (usmUser* user = Library().getUsers(); user;) {
            usmUser* const next = user->next;
            if (user->secName && user_ == user->secName) {
                Library().removeUser(user);
                Library().freeUser(user);
            }
            user = next;
        }
    }
    Session(Session const&) = delete;
    Session& operator=(Session const&) = delete;

    bool IsOpen() const noexcept { return handle_; }

    // Asks who the device is, on which the user's keys depend, and then the request.
    netSnmpResult Execute(Pdu request) {
        Pdu question(Library().createPdu(SNMP_MSG_GET));
        question->securityLevel = SNMP_SEC_LEVEL_NOAUTH;
        question->securityName = strdup("");
        Exchange(std::move(question));
        if (request->command == SNMP_MSG_SET)  // sent twice it may act twice: one wait as long as all others
            Get().timeout *= std::exchange(Get().retries, 0) + 1;
        if (Get().securityEngineIDLen > 0 && Library().createUser(&Get()) == SNMPERR_SUCCESS)
            Exchange(std::move(request));
        return result_;
    }
    netsnmp_pdu const& GetReply() const { return *reply_; }  // after a success
    void WriteToLog() const { Library().log("snmpget", &Get()); }

private:
    netsnmp_session& Get() const { return *Library().getSession(handle_); }

    void Exchange(Pdu request) {
        result_ = NETSNMP_ERROR;
        if (!Library().send(handle_, request.get(), Receive, this)) return;
        request.release();  // the library's from now on
        while (true) {
            int count = 0, hasEnded = true;
            timeval left;
            Library().getTimeLeft(handle_, &count, &sockets_, &left, &hasEnded, NETSNMP_SELECT_NOALARMS);
            if (hasEnded) return;
            platform::SocketWait waits[] = {{Library().getTransport(handle_)->sock},
                                            {stopEvent_ ? stopEvent_->GetDescriptor() : platform::kNoSocket}};
            auto const time = std::chrono::seconds(left.tv_sec) + std::chrono::microseconds(left.tv_usec);
            platform::WaitForSockets(waits, std::chrono::ceil<std::chrono::milliseconds>(time));
            if (waits[1].ready) return;
            if (waits[0].ready)
                Library().read(handle_, &sockets_);
            else  // the library doesn't believe a device that counts its starts anew
                Library().forgetTime(Get().securityEngineID, Get().securityEngineIDLen);
            Library().sendAgainIfLate(handle_);
        }
    }

    // Called by the library, also for a request that is still open when the session ends.
    static int Receive(int event, netsnmp_session* session, int, netsnmp_pdu* message, void* receiver) {
        auto& self = *static_cast<Session*>(receiver);
        if (event == NETSNMP_CALLBACK_OP_TIMED_OUT) self.result_ = NETSNMP_TIMEOUT;
        if (event != NETSNMP_CALLBACK_OP_RECEIVED_MESSAGE) return 1;
        if (message->command == SNMP_MSG_REPORT) session->s_snmp_errno = Library().getReportType(message);
        // An answer in clear can be anybody's.
        if (message->command != SNMP_MSG_RESPONSE || message->securityLevel != SNMP_SEC_LEVEL_AUTHPRIV)
            return 1;
        self.reply_.reset(Library().clonePdu(message));
        if (self.reply_ && message->errstat == SNMP_ERR_NOERROR) self.result_ = NETSNMP_SUCCESS;
        return 1;
    }

    std::string_view user_;
    platform::Event const* stopEvent_;
    netsnmp_large_fd_set sockets_{};  // the session's one, as the library wants it
    void* handle_;
    netSnmpResult result_ = NETSNMP_ERROR;
    Pdu reply_;
};

// Empty when the text names no object.
Identifier IdentifierFromText(std::u16string_view dotted) {
    Identifier numbers;
    for (auto const& part : CKString(dotted).Tokenize(u'.')) {
        auto const number = WholeNumberFromText(part);
        if (!number) return {};
        numbers.push_back(*number);
    }
    return numbers.size() <= MAX_OID_LEN ? numbers : Identifier();
}

std::u16string TextFromIdentifier(std::span<oid const> numbers) {
    std::string text;
    for (oid const number : numbers) {
        if (!text.empty()) text += '.';
        text += std::to_string(static_cast<std::uint32_t>(number));
    }
    return {text.begin(), text.end()};
}

bool AddVariable(netsnmp_pdu& request, SimpleOID const& item) {
    auto const identifier = IdentifierFromText(item.identifier);
    if (identifier.empty()) return false;
    auto const add = [&](std::int32_t type, void const* value, std::size_t size) {
        return Library().addVariable(&request, identifier.data(), identifier.size(),
                                     static_cast<u_char>(type), value, size) != nullptr;
    };
    if (request.command != SNMP_MSG_SET) return add(ASN_NULL, nullptr, 0);
    if (item.type == kSnmpOctetString) {
        std::string const bytes = CKString(item.text).ToUtf8();
        return add(ASN_OCTET_STR, bytes.data(), bytes.size());
    }
    if (item.type == kSnmpObjectIdentifier) {
        auto const value = IdentifierFromText(item.text);
        return !value.empty() && add(ASN_OBJECT_ID, value.data(), value.size() * sizeof(oid));
    }
    long const number = item.number;
    return add(ASN_INTEGER, &number, sizeof number);
}

void Store(netsnmp_variable_list const& variable, SimpleOID& item) {
    item.SetIdentifier(TextFromIdentifier({variable.name, variable.name_length}));
    switch (variable.type) {
        case ASN_BIT_STR:
        case ASN_OCTET_STR:
            item.type = kSnmpOctetString;
            return item.SetTextFromBytes(
                {reinterpret_cast<char const*>(variable.val.string), variable.val_len});
        case ASN_NULL:
        case SNMP_NOSUCHOBJECT:
        case SNMP_NOSUCHINSTANCE:
        case SNMP_ENDOFMIBVIEW:
            item.type = kSnmpNull;
            return;
        case ASN_OBJECT_ID:
            item.type = kSnmpObjectIdentifier;
            return item.SetText(TextFromIdentifier({variable.val.objid, variable.val_len / sizeof(oid)}));
        default:
            item.type = kSnmpInteger;
            item.number = 0;
            std::memcpy(&item.number, variable.val.string, std::min(variable.val_len, sizeof item.number));
            item.length = item.number;
    }
}

}  // namespace

CKlvSNMPV3::CKlvSNMPV3(platform::Event const* stopEvent) : stopEvent_(stopEvent) {}
CKlvSNMPV3::~CKlvSNMPV3() = default;

bool CKlvSNMPV3::initialize(SNMP_VERSION_SUPPORTED version) {
    status_ = NETSNMP_ERROR;
    template_.reset();
    user_ = GetCommSetting("snmp-v3-user");
    if (user_.empty() || !Library().IsUsable()) return false;

    auto session = std::make_unique<netsnmp_session>();
    Library().initSession(session.get());
    session->version = SNMP_VERSION_3;
    session->securityModel = SNMP_SEC_MODEL_USM;
    session->securityLevel = SNMP_SEC_LEVEL_AUTHPRIV;
    session->securityName = user_.data();
    session->securityNameLen = user_.size();
    session->securityAuthProto = version == SNMP_V3_MD5 ? Library().md5 : Library().sha;
    session->securityAuthProtoLen = kProtocolLength;
    session->securityPrivProto = Library().des;
    session->securityPrivProtoLen = kProtocolLength;

    auto const makeKey = [&session](std::string const& passPhrase, u_char* key, std::size_t& length) {
        length = USM_AUTH_KU_LEN;
        return Library().makeKey(session->securityAuthProto, kProtocolLength,
                                 reinterpret_cast<u_char const*>(passPhrase.data()), passPhrase.size(), key,
                                 &length) == SNMPERR_SUCCESS;
    };
    if (!makeKey(GetCommSetting("snmp-v3-authentication"), session->securityAuthKey,
                 session->securityAuthKeyLen) ||
        !makeKey(GetCommSetting("snmp-v3-privacy"), session->securityPrivKey, session->securityPrivKeyLen))
        return false;
    template_ = std::move(session);
    status_ = NETSNMP_SUCCESS;
    return true;
}

bool CKlvSNMPV3::Execute(int command, CKString const& address, CSimpleOIDList const& list) {
    status_ = NETSNMP_ERROR;
    CIPAddress device(address);
    if (!template_ || !device.IsResolved()) return false;
    // The prefix keeps the library from taking the text for a file or for an address of another protocol.
    char const* const format = device.GetIPVer() == IP_VERSION_6 ? "udp6:[%s]" : "udp:%s";
    std::string peer =
        KelvoUtilities::SafeFormatString(format, device.GetAddrStr(nullptr, CIPAddress::kNumericHost))
            .ToUtf8();
    netsnmp_session description = *template_;
    description.peername = peer.data();
    Session session(description, stopEvent_);
    if (!session.IsOpen()) return false;

    Pdu request(Library().createPdu(command));
    for (std::uint32_t i = 0; i < list.GetSize(); ++i)
        if (!AddVariable(*request, *list[i])) return false;

    status_ = session.Execute(std::move(request));
    if (status_ == NETSNMP_ERROR && list.GetSize() > 1) session.WriteToLog();
    if (status_ != NETSNMP_SUCCESS) return false;
    netsnmp_variable_list const* variable = session.GetReply().variables;
    for (std::uint32_t i = 0; variable && i < list.GetSize(); ++i, variable = variable->next_variable)
        Store(*variable, *list[i]);
    return true;
}

bool CKlvSNMPV3::getOneOID(CKString const& address, SimpleOID* oid) {
    return Execute(SNMP_MSG_GET, address, CSimpleOIDList(*oid));
}

bool CKlvSNMPV3::getNextOID(CKString const& address, SimpleOID* oid) {
    return Execute(SNMP_MSG_GETNEXT, address, CSimpleOIDList(*oid));
}

bool CKlvSNMPV3::getMultipleOIDs(CKString const& address, CSimpleOIDList* list) {
    return Execute(SNMP_MSG_GET, address, *list);
}

bool CKlvSNMPV3::getMultipleOIDs(CKString const& address, MultiSimpleObject* objects) {
    return Execute(SNMP_MSG_GET, address, CSimpleOIDList(*objects));
}

bool CKlvSNMPV3::getMultipleOIDs(CKString const& address, OIDMultiValuePair* pairs) {
    CSimpleOIDList const list(*pairs);
    if (!Execute(SNMP_MSG_GET, address, list)) return false;
    for (std::uint32_t i = 0; i < pairs->count; ++i)
        if (pairs->entries[i].number) *pairs->entries[i].number = list[i]->number;
    return true;
}

bool CKlvSNMPV3::getNextMultipleOIDs(CKString const& address, CSimpleOIDList* list) {
    return Execute(SNMP_MSG_GETNEXT, address, *list);
}

bool CKlvSNMPV3::setOneOID(CKString const& address, SimpleOID* oid) {
    return Execute(SNMP_MSG_SET, address, CSimpleOIDList(*oid));
}

bool CKlvSNMPV3::setMultipleOIDs(CKString const& address, CSimpleOIDList* list) {
    return Execute(SNMP_MSG_SET, address, *list);
}

}  // namespace drv
