#include "communications/commdll/snmp/transaction.h"

#include <atomic>

#include "communications/commdll/devicememory.h"
#include "communications/commdll/settings.h"
#include "communications/commdll/snmp/v3lock.h"
#include "communications/commdll/snmp/walk.h"
#include "platform/errors.h"

namespace drv {

namespace {

std::atomic<SNMP_VERSION_SUPPORTED> preferredVersion3 = SNMP_V3_SHA;

constexpr char16_t const* kMemory = u"snmp";  // the version of each device

SNMP_VERSION_SUPPORTED Recalled(DeviceMemory const& memory, CKString const& address) {
    std::int32_t const version = memory.Recall(address).value_or(SNMP_VERSION_UNKNOWN);
    bool const isVersion = version >= SNMP_V1 && version < SNMP_VERSION_UNKNOWN;
    return isVersion ? static_cast<SNMP_VERSION_SUPPORTED>(version) : SNMP_VERSION_UNKNOWN;
}

}  // namespace

CSNMPTransaction::CSNMPTransaction(platform::Event const* stopEvent, CKString const& community)
    : stopEvent_(stopEvent) {
    std::string const name = community.ToUtf8();
    if (!community.IsBlank()) setCommunityNames(name.c_str(), name.c_str());
}

void CSNMPTransaction::SetSNMPV3AuthProtocolDefault(SNMP_VERSION_SUPPORTED preferred) {
    if (preferred == SNMP_V3_SHA || preferred == SNMP_V3_MD5) preferredVersion3 = preferred;
}

bool CSNMPTransaction::initialize(char const* readCommunity, char const* writeCommunity) {
    if (!readCommunity || !*readCommunity || !writeCommunity || !*writeCommunity) return false;
    setCommunityNames(readCommunity, writeCommunity);
    return true;
}

bool CSNMPTransaction::initialize(CKString const& address, char const* readCommunity,
                                  char const* writeCommunity) {
    if (!initialize(readCommunity, writeCommunity)) return false;
    getSnmpVersion(address);
    return true;
}

void CSNMPTransaction::setCommunityNames(char const* readCommunity, char const* writeCommunity) {
    communities_.setCommunityNames(readCommunity, writeCommunity);
}

std::int32_t CSNMPTransaction::ExecuteOneOID(CKString const& address, SimpleOID* oid) {
    if (!oid) return 0;
    CSimpleOIDList list(*oid);
    return Execute({Kind::kGet, address, &list});
}

std::int32_t CSNMPTransaction::ExecuteMultOID(CKString const& address, CSimpleOIDList* list) {
    return list ? Execute({Kind::kGet, address, list}) : 0;
}

std::int32_t CSNMPTransaction::ExecuteMultOID(CKString const& address, MultiSimpleObject* objects) {
    if (!objects) return 0;
    CSimpleOIDList list(*objects);
    return Execute({Kind::kGet, address, &list});
}

std::int32_t CSNMPTransaction::ExecuteMultOID(CKString const& address, OIDMultiValuePair* pairs) {
    if (!pairs) return 0;
    CSimpleOIDList list(*pairs);
    if (!Execute({Kind::kGet, address, &list})) return 0;
    for (std::uint32_t i = 0; i < pairs->count; ++i) {
        auto const& [textCapacity, identifier, text, number] = pairs->entries[i];
        if (number)
            *number = list[i]->number;
        else if (text)
            CopyText(list[i]->text, text, textCapacity);
    }
    return 1;
}

std::int32_t CSNMPTransaction::ExecuteGetNextOID(CKString const& address, char16_t const* startOid,
                                                 SimpleOID* oid) {
    if (!oid) return 0;
    CSimpleOIDList list(*oid);
    return Execute({Kind::kGetNext, address, &list, startOid});
}

std::int32_t CSNMPTransaction::ExecuteGetMultiNextOID(CKString const& address, char16_t const* startOid,
                                                      CSimpleOIDList* list) {
    if (!startOid || !list) return 0;
    SnmpWalk walk(*this, address, startOid);
    bool hasFound = false;
    while (SimpleOID const* const item = walk.Next()) {
        *list->AddOID(u"") = *item;
        hasFound = true;
    }
    return hasFound && !walk.HasFailed();
}

bool CSNMPTransaction::IsDeviceThere(CKString const& address) {
    SimpleOID identity(u"1.3.6.1.2.1.1.2.0");
    return ExecuteOneOID(address, &identity);
}

std::int32_t CSNMPTransaction::ExecuteSetOneOID(CKString const& address, SimpleOID* oid) {
    if (!oid) return 0;
    CSimpleOIDList list(*oid);
    return ExecuteSetMultiOID(address, &list);
}

std::int32_t CSNMPTransaction::ExecuteSetMultiOID(CKString const& address, CSimpleOIDList* list) {
    return list ? Execute({Kind::kSet, address, list}) : 0;
}

std::int32_t CSNMPTransaction::ExecuteSetMultiOID(CKString const& address, MultiSimpleObject* objects) {
    if (!objects) return 0;
    CSimpleOIDList list(*objects);
    return ExecuteSetMultiOID(address, &list);
}

std::int32_t CSNMPTransaction::Execute(Question question) {
    if (question.address.IsBlank() || question.items->GetSize() == 0) return 0;
    lastError_ = 0;
    SNMP_VERSION_SUPPORTED const known = getSnmpVersion(question.address);
    SNMP_VERSION_SUPPORTED const preferred = preferredVersion3;
    SNMP_VERSION_SUPPORTED const versions[] = {known, SNMP_V1, preferred,
                                               preferred == SNMP_V3_SHA ? SNMP_V3_MD5 : SNMP_V3_SHA};
    // Looking up a name can take many seconds: one that has no address isn't looked up again in each attempt.
    bool const hasAddress = CIPAddress(question.address, false, stopEvent_).IsResolved();
    if (!hasAddress && !StopEventSignaled()) lastError_ = platform::kHostNotFound;
    if (!GetCommSetting("snmp-v3-user").empty()) question.version3.emplace(question.address, stopEvent_);
    auto result = Result::kNoAnswer;
    for (auto const& version : versions) {
        bool const wasTried = version == known && &version != versions;
        if (version == SNMP_VERSION_UNKNOWN || wasTried) continue;
        if (!hasAddress || StopEventSignaled()) break;
        result = version == SNMP_V1 ? TryVersion1(question) : TryVersion3(version, question);
        if (result == Result::kNoAnswer) continue;
        setSnmpVersion(question.address, version);
        break;
    }
    if (result == Result::kNoAnswer && hasAddress) CIPAddress::Renew(question.address);
    bool const isAnswered = result == Result::kAnswered;
    CErrorMap::GetInstance().SetErrorCode(isAnswered ? 0 : lastError_);
    return isAnswered;
}

CSNMPTransaction::Result CSNMPTransaction::TryVersion1(Question& question) {
    auto& mediator = lentMediator_ ? *lentMediator_ : InitializeLocalMediator(question.address);
    auto& errors = CErrorMap::GetInstance();
    errors.SetErrorCode(0);
    // A device that takes longer than the first of these waits may be silent for good.
    constexpr int kWaits = 4;
    constexpr auto kWait = std::chrono::milliseconds(CSNMPMediator::kReplyTime) / kWaits;
    auto const ask = [&](CSNMPUtilBase&& request) {
        request.SetCommunities(communities_.getPublicCommunityName(), communities_.getPrivateCommunityName());
        bool const isSent = mediator.SendRequest(question.address, &request) > 0;
        for (int waits = 1;; ++waits) {
            if (isSent && mediator.GetResponse(&request, kWait) > 0) return true;
            errors.GetErrorCode(lastError_);
            if (lastError_ != COMM_ERROR_TIMEOUT || waits == kWaits) return false;
            // What is set twice may act twice.
            if (waits == 1 && question.kind != Kind::kSet) mediator.SendAgain(question.address);
            if (question.version3) question.version3->Ask();
            if (whileSilent_) whileSilent_();
            errors.SetErrorCode(0);
        }
    };
    bool answered = false;
    switch (question.kind) {
        case Kind::kGet:
            answered = ask(CSimpleMultiSNMP(question.items));
            break;
        case Kind::kGetNext:
            answered = ask(CSimpleGetNextSNMP(question.startOid, question.items));
            break;
        case Kind::kSet:
            answered = ask(CSetMultiSNMP(question.items));
    }
    if (answered) return Result::kAnswered;
    return lastError_ == COMM_ERROR_BAD_RESPONSE ? Result::kNoValue : Result::kNoAnswer;
}

CSNMPTransaction::Result CSNMPTransaction::TryVersion3(SNMP_VERSION_SUPPORTED version, Question& question) {
    if (!question.version3 || !question.version3->Finish()) return Result::kNoAnswer;
    Version3Lock const lock(stopEvent_);
    if (!lock.IsOwned() || !InitV3(version)) return Result::kNoAnswer;
    CSimpleOIDList& items = *question.items;
    bool answered = false;
    switch (question.kind) {
        case Kind::kGet:
            answered = version3_->getMultipleOIDs(question.address, &items);
            break;
        case Kind::kSet:
            answered = version3_->setMultipleOIDs(question.address, &items);
            break;
        case Kind::kGetNext:
            if (question.startOid && !items[0]->identifier[0]) items[0]->SetIdentifier(question.startOid);
            answered = version3_->getNextMultipleOIDs(question.address, &items);
    }
    if (!answered) return Result::kNoAnswer;
    if (question.kind == Kind::kSet || items.GetSize() != 1 || items[0]->type != kSnmpNull)
        return Result::kAnswered;
    lastError_ = COMM_ERROR_BAD_RESPONSE;
    return Result::kNoValue;
}

bool CSNMPTransaction::InitV3(SNMP_VERSION_SUPPORTED version) {
    if (version3_ && version3Variant_ == version) return true;
    version3_ = std::make_unique<CKlvSNMPV3>(stopEvent_);
    version3Variant_ = version;
    if (version3_->initialize(version)) return true;
    version3_.reset();
    return false;
}

CSNMPMediator& CSNMPTransaction::InitializeLocalMediator(CKString const& address) {
    CIPAddress const device(address);
    if (!ownMediator_ || ownMediator_->GetFamily() != device.GetAddresFamily()) {
        ownMediator_ = std::make_unique<CSNMPMediator>(stopEvent_);
        ownMediator_->InitializeFor(device);
    }
    return *ownMediator_;
}

SNMP_VERSION_SUPPORTED CSNMPTransaction::getSnmpVersion(CKString const& address) {
    if (address_.CompareNoCase(address) != 0) version_ = SNMP_VERSION_UNKNOWN;
    address_ = address;
    if (version_ == SNMP_VERSION_UNKNOWN) version_ = Recalled(DeviceMemory(kMemory), address);
    if (version_ == SNMP_VERSION_UNKNOWN)
        version_ = Recalled(DeviceMemory(kMemory, RegistryRoot::kLocalMachine), address);
    return version_;
}

void CSNMPTransaction::setSnmpVersion(CKString const& address, SNMP_VERSION_SUPPORTED version) {
    if (version == version_) return;
    version_ = version;
    DeviceMemory(kMemory).Keep(address, version);
}

void CSNMPTransaction::ClearSnmpVersion(CKString const& address) {
    setSnmpVersion(address, SNMP_VERSION_UNKNOWN);
}

}  // namespace drv
