#include "deviceinterface/devicestatus.h"

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/notifications/notification.h"

namespace drv {

DeviceStatus::DeviceStatus(std::uint64_t queryMask, bool isFound)
    : ThreadedBidi(EVENT_UPDATE_DATA_MODEL_WITH_STATUS, "KDeviceStatus", std::chrono::minutes(10)),
      queryMask_(queryMask),
      isFound_(isFound) {}

bool DeviceStatus::RunDownload() {
    PrinterStatus status;
    {
        std::lock_guard const hold(GetLock());
        status = status_;
    }
    isWorthKeeping_ = false;
    bool const hasSucceeded = Try([&] { return Update(status); });
    if (GetStopEvent().IsSet()) return false;
    isWorthKeeping_ = hasSucceeded;
    Store(std::move(status), hasSucceeded);
    std::lock_guard const hold(GetLock());
    // The first answer of a session is news, also when the printer is as it was.
    if (hasSucceeded_.exchange(hasSucceeded) != hasSucceeded) isConnectionNews_ = true;
    return true;
}

void DeviceStatus::TellSoFar(PrinterStatus const& status, bool isAll) {
    {
        std::lock_guard const hold(GetLock());
        if (!isAll && status.IsSameForSettings(status_)) return;
    }
    isWorthKeeping_ = true;
    Store(status, isAll ? std::optional(true) : std::nullopt);
    HandOver();
}

void DeviceStatus::Store(PrinterStatus status, std::optional<bool> isConnected) {
    std::lock_guard const hold(GetLock());
    isStatusNews_ = isStatusNews_ || !status.IsSameForSettings(status_);
    status_ = std::move(status);
    if (!isConnected) return;
    isConnectionNews_ = isConnectionNews_ || isConnected != isConnected_;
    isConnected_ = isConnected;
}

bool DeviceStatus::IsNews() {
    std::lock_guard const hold(GetLock());
    return isStatusNews_ || isConnectionNews_;
}

void DeviceStatus::ForgetWhatTheModelKnows() {
    std::lock_guard const hold(GetLock());
    isStatusNews_ = !status_.IsSameForSettings(PrinterStatus());
    isConnectionNews_ = true;
}

bool DeviceStatus::ProvideCacheDataBytes(ByteBuffer& bytes) {
    if (!isWorthKeeping_) return false;
    std::lock_guard const hold(GetLock());
    // The last answer of a data service tells more than a part of what comes by SNMP while the service is
    // ill.
    bool const isPart = status_.toner == TonerLevels() || status_.trays.empty();
    if (HasDataService() && status_.kbdsReply.empty() && isPart) return false;
    bytes = PackStatus(status_, isLDAPServerKnown_ ? std::optional(ldapServer_) : std::nullopt);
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
    PrinterStatus status;
    bool isStatusNews = false;
    std::optional<bool> isConnected;
    {
        std::lock_guard const hold(GetLock());
        isStatusNews = std::exchange(isStatusNews_, false);
        if (isStatusNews) status = status_;
        if (std::exchange(isConnectionNews_, false)) isConnected = isConnected_;
    }
    if (!ownLists_) ownLists_ = FindEmptyLists(services);
    if (!status.kbdsReply.empty()) {
        integrator_->ImportKsdfDocument(status.kbdsReply, true, {}, {}, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                        E_ACTION_REPLACE);
    } else if (isStatusNews) {
        WriteStatus(status, services, *integrator_, *ownLists_);
    }
    if (isConnected) WriteConnection(*isConnected, services);
    if (isStatusNews || isConnected == true)
        services.ProcessEvent(EventNotification(EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE));
} catch (...) {
    ForgetWhatTheModelKnows();
    throw;
}

}  // namespace drv
