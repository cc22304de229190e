// What everybody uses who asks a device or sets something in it by SNMP:
//   CSNMPTransaction transaction;
//   SimpleOID name(u"1.3.6.1.2.1.1.5.0");
//   if (transaction.ExecuteOneOID(address, &name)) Use(name.text);
//
// Versions are tried until the device answers, and the one that it speaks is remembered for its address, in
// later processes too. One thread uses an object at a time.
#pragma once

#include <functional>
#include <memory>

#include "communications/commdll/snmp/v3search.h"
#include "communications/commdll/snmp/v3session.h"

namespace drv {

class CSNMPTransaction {
public:
    // stopEvent: ends the request at work; all later ones fail. May be null.
    explicit CSNMPTransaction(platform::Event const* stopEvent = nullptr) : stopEvent_(stopEvent) {}
    // community: to read and to set; a blank one stands for the usual ones.
    CSNMPTransaction(platform::Event const* stopEvent, CKString const& community);
    CSNMPTransaction(std::nullptr_t, char const* community) {  // else null would be a community, too
        initialize(community, community);
    }
    // mediator: initialised by the caller, whose it stays. Carries the requests of version 1.
    explicit CSNMPTransaction(CSNMPMediator* mediator) : lentMediator_(mediator) {}
    CSNMPTransaction(char const* readCommunity, char const* writeCommunity) {
        setCommunityNames(readCommunity, writeCommunity);
    }

    // False, with nothing changed, when a community is missing or empty.
    bool initialize(char const* readCommunity, char const* writeCommunity);
    bool initialize(CKString const& address, char const* readCommunity, char const* writeCommunity);
    void setCommunityNames(char const* readCommunity, char const* writeCommunity);
    // Called again and again while a device leaves a request unanswered: time to look for other ways to it.
    void SetWhileSilent(std::function<void()> const& action) { whileSilent_ = action; }

    // All answer 1 when the device has given values, which then stand in the items, else 0; the thread's last
    // error says why. A list is asked for in one exchange; when the device lacks one of its objects, it gives
    // none, and the items have the type NULL.
    std::int32_t ExecuteOneOID(CKString const& address, SimpleOID* oid);
    std::int32_t ExecuteMultOID(CKString const& address, CSimpleOIDList* list);
    std::int32_t ExecuteMultOID(CKString const& address, MultiSimpleObject* objects);
    std::int32_t ExecuteMultOID(CKString const& address, OIDMultiValuePair* pairs);
    // The object after the item's own identifier, or after startOid when the item has none. The item's type
    // is NULL when there is no further one.
    std::int32_t ExecuteGetNextOID(CKString const& address, char16_t const* startOid, SimpleOID* oid);
    // Adds all objects below startOid to the list; 0 also when there are more than could be read.
    std::int32_t ExecuteGetMultiNextOID(CKString const& address, char16_t const* startOid,
                                        CSimpleOIDList* list);
    // Whether the device answers a question that all devices know.
    bool IsDeviceThere(CKString const& address);
    std::int32_t ExecuteSetOneOID(CKString const& address, SimpleOID* oid);
    std::int32_t ExecuteSetMultiOID(CKString const& address, CSimpleOIDList* list);
    std::int32_t ExecuteSetMultiOID(CKString const& address, MultiSimpleObject* objects);

    void ClearSnmpVersion(CKString const& address);
    void GetLastError(SKError& error) { CErrorMap::GetInstance().GetErrorObj(error); }

    // The variant of version 3 that all transactions try first. Version 1 comes before both.
    static void SetSNMPV3AuthProtocolDefault(SNMP_VERSION_SUPPORTED preferred);

private:
    enum class Kind { kGet, kGetNext, kSet };
    enum class Result { kAnswered, kNoValue, kNoAnswer };
    struct Question {
        Kind kind;
        CKString const& address;
        CSimpleOIDList* items;
        char16_t const* startOid = nullptr;
        std::optional<Version3Search> version3 = {};  // none where no version 3 is spoken
    };

    std::int32_t Execute(Question question);
    Result TryVersion1(Question& question);
    Result TryVersion3(SNMP_VERSION_SUPPORTED version, Question& question);

    bool StopEventSignaled() const { return stopEvent_ && stopEvent_->IsSet(); }
    CSNMPMediator& InitializeLocalMediator(CKString const& address);
    bool InitV3(SNMP_VERSION_SUPPORTED version);

    SNMP_VERSION_SUPPORTED getSnmpVersion(CKString const& address);
    void setSnmpVersion(CKString const& address, SNMP_VERSION_SUPPORTED version);

    platform::Event const* stopEvent_ = nullptr;
    CSNMPWrapper communities_;
    CSNMPMediator* lentMediator_ = nullptr;       // the caller's; may be null
    std::unique_ptr<CSNMPMediator> ownMediator_;  // for the family of the address asked last
    std::unique_ptr<CKlvSNMPV3> version3_;
    SNMP_VERSION_SUPPORTED version3Variant_ = SNMP_VERSION_UNKNOWN;  // that the session is made for

    std::uint32_t lastError_ = 0;  // of the request at work, from version 1
    std::function<void()> whileSilent_;

    CKString address_;                                       // of the device asked last
    SNMP_VERSION_SUPPORTED version_ = SNMP_VERSION_UNKNOWN;  // that it speaks
};

}  // namespace drv
