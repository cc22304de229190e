#include "deviceinterface/devicestatus.h"

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notification.h"

namespace drv {

namespace {

constexpr tagValueEnum kGetAttributes = ValueNamed(FeatureNamed("operation-id"), "11");

// What is named, but missing in the answer, is cleared: alerts are over then, all else stays.
std::vector<CKString> GetNamesToImport(std::string_view answer) {
    std::vector<CKString> names{"alert-status-col"};
    for (char const* const name : {"colorant-housing-col", "input-trays-col", "printer-location"})
        if (answer.find(std::string("<") + name) != answer.npos) names.emplace_back(name);
    return names;
}

}  // namespace

DeviceStatus::DeviceStatus(std::uint64_t queryMask, bool isFound)
    : ThreadedBidi(EVENT_UPDATE_DATA_MODEL_WITH_STATUS, "KDeviceStatus", std::chrono::minutes(10)),
      queryMask_(queryMask),
      isFound_(isFound) {}

bool DeviceStatus::RunDownload() {
    PrinterStatus status;
    {
        std::lock_guard const hold(GetLock());
        status = known_.status;
    }
    isWorthKeeping_ = false;
    bool const hasSucceeded = Try([&] { return Update(status); });
    if (GetStopEvent().IsSet()) return false;
    isWorthKeeping_ = hasSucceeded;
    Store(std::move(status), hasSucceeded);
    if (hasSucceeded_.exchange(hasSucceeded) == hasSucceeded) return true;
    // The first answer of a session is news, also when the printer is as it was.
    std::lock_guard const hold(GetLock());
    told_.isConnected.reset();
    isNews_ = true;
    return true;
}

void DeviceStatus::TellSoFar(PrinterStatus const& status, bool isAll) {
    {
        std::lock_guard const hold(GetLock());
        if (!isAll && status.IsSameForSettings(known_.status)) return;
    }
    isWorthKeeping_ = true;
    Store(status, isAll ? std::optional(true) : std::nullopt);
    HandOver();
}

void DeviceStatus::Store(PrinterStatus status, std::optional<bool> isConnected) {
    std::lock_guard const hold(GetLock());
    known_.status = std::move(status);
    if (isConnected) known_.isConnected = isConnected;
    isNews_ = !known_.status.IsSameForSettings(told_.status) || known_.isConnected != told_.isConnected;
}

void DeviceStatus::ForgetWhatTheModelKnows() {
    std::lock_guard const hold(GetLock());
    told_ = {};
}

bool DeviceStatus::ProvideCacheDataBytes(ByteBuffer& bytes) {
    if (!isWorthKeeping_) return false;
    std::lock_guard const hold(GetLock());
    // The last answer of a data service tells more than a part of what comes by SNMP while the service is
    // ill.
    bool const isPart = known_.status.toner == TonerLevels() || known_.status.trays.empty();
    if (HasDataService() && known_.status.kbdsReply.empty() && isPart) return false;
    bytes = PackStatus(known_.status, isLDAPServerKnown_ ? std::optional(ldapServer_) : std::nullopt);
    return true;
}

bool DeviceStatus::UnpackCachedDataBytes(ByteBuffer const& bytes) {
    PrinterStatus status;
    LDAPServerInfo server = ldapServer_;
    if (!UnpackStatus(bytes, status, server) || (!status.kbdsReply.empty() && !HasDataService()))
        return false;
    Store(std::move(status), isFound_);
    std::lock_guard const hold(GetLock());
    ldapServer_ = std::move(server);
    return true;
}

bool DeviceStatus::GetLDAPServerData() {
    LDAPServerInfo server;
    if (GetPort().IsBlank() || !AskForLDAPServer(server)) return false;
    std::lock_guard const hold(GetLock());
    ldapServer_ = std::move(server);
    isLDAPServerKnown_ = true;
    return true;
}

void DeviceStatus::TellModel(FeatureServices& services) try {
    if (!integrator_) return;  // the model doesn't know this source
    Known now, before;
    {
        std::lock_guard const hold(GetLock());
        now = known_;
        before = std::exchange(told_, now);
    }
    bool const isStatusNews = !now.status.IsSameForSettings(before.status);
    bool const isConnectionNews = now.isConnected && now.isConnected != before.isConnected;
    if (!ownLists_) ownLists_ = FindEmptyLists(services);
    if (isStatusNews && !now.status.kbdsReply.empty()) {
        integrator_->ImportKsdfDocument(
            now.status.kbdsReply, true, GetNamesToImport(now.status.kbdsReply.View()),
            ValueId(kGetAttributes), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    } else if (isStatusNews) {
        WriteStatus(now.status, services, *integrator_, *ownLists_);
    }
    if (isConnectionNews) WriteConnection(*now.isConnected, services);
    if (isStatusNews || (isConnectionNews && *now.isConnected))
        services.ProcessEvent(EventNotification(EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE));
} catch (...) {
    ForgetWhatTheModelKnows();
    throw;
}

}  // namespace drv
