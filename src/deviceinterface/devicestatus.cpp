#include "deviceinterface/devicestatus.h"

#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/notifications/notification.h"

namespace drv {

DeviceStatus::DeviceStatus(std::uint64_t queryMask)
    : ThreadedBidi(EVENT_UPDATE_DATA_MODEL_WITH_STATUS, "KDeviceStatus", std::chrono::minutes(10)),
      queryMask_(queryMask) {}

bool DeviceStatus::RunDownload() {
    PrinterStatus status;
    {
        std::lock_guard const hold(GetLock());
        status = status_;
    }
    bool const hasSucceeded = Update(status);
    if (GetStopEvent().IsSet()) return false;
    std::lock_guard const hold(GetLock());
    if (!status.IsSameForSettings(status_)) told_ = Told::kNothing;
    status_ = std::move(status);
    hasSucceeded_ = hasSucceeded;
    return true;
}

bool DeviceStatus::IsNews() {
    std::lock_guard const hold(GetLock());
    return told_ != (hasSucceeded_ ? Told::kStatus : Told::kDisconnected);
}

void DeviceStatus::ForgetWhatTheModelKnows() {
    std::lock_guard const hold(GetLock());
    told_ = Told::kNothing;
}

bool DeviceStatus::ProvideCacheDataBytes(ByteBuffer& bytes) {
    if (!hasSucceeded_) return false;
    std::lock_guard const hold(GetLock());
    bytes = PackStatus(status_, isLDAPServerKnown_ ? std::optional(ldapServer_) : std::nullopt);
    return true;
}

bool DeviceStatus::UnpackCachedDataBytes(ByteBuffer const& bytes) {
    PrinterStatus status;
    LDAPServerInfo server = ldapServer_;
    bool const hasDataService = !GetProduct().GetInfo(kDataService).IsBlank();
    if (!UnpackStatus(bytes, status, server) || status.kbdsReply.empty() == hasDataService) return false;
    std::lock_guard const hold(GetLock());
    status_ = std::move(status);
    ldapServer_ = std::move(server);
    told_ = Told::kNothing;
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

void DeviceStatus::UpdateDataModelWithBidiInfo(FeatureServices& services) {
    if (hasSucceeded_) return UpdateDataModelWithCachedBidiInfo(services);
    WriteConnection(false, services);
    std::lock_guard const hold(GetLock());
    told_ = Told::kDisconnected;
}

void DeviceStatus::UpdateDataModelWithCachedBidiInfo(FeatureServices& services) try {
    if (!integrator_) return;  // the model doesn't know this source
    PrinterStatus status;
    {
        std::lock_guard const hold(GetLock());
        if (std::exchange(told_, Told::kStatus) == Told::kStatus) return;
        status = status_;
    }
    if (status.kbdsReply.empty()) {
        if (!ownLists_) ownLists_ = FindEmptyLists(services);
        WriteStatus(status, services, *integrator_, *ownLists_);
    } else {
        WriteConnection(true, services);
        integrator_->ImportKsdfDocument(status.kbdsReply, true, {}, {}, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                        E_ACTION_REPLACE);
    }
    services.ProcessEvent(EventNotification(EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE));
} catch (...) {
    std::lock_guard const hold(GetLock());
    told_ = Told::kNothing;
    throw;
}

}  // namespace drv
