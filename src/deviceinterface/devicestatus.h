// Follows the printer's state while a data model is alive: alerts, toner, trays and the paper in them, space
// for saved jobs, location. The settings get what is new, and observers then EVENT_DEVICE_DATA_MODEL_UPDATE_
// COMPLETE. A printer that doesn't answer is reported as disconnected, and all else stays as it was, or as it
// was in the last session.
//
// The device interface owns the one that fits its printer, and adds it to the model's data sources.
#pragma once

#include "datamodel/datamodeldll/services/datasource.h"
#include "deviceinterface/printerstatus.h"
#include "deviceinterface/statussettings.h"
#include "deviceinterface/threadedbidi.h"

namespace drv {

class DeviceStatus : public DataSource, public ThreadedBidi {
public:
    // Whether the printer answered when it was last asked.
    bool HasSucceeded() const noexcept { return hasSucceeded_; }

    // Asks the printer for the directory server of its fax, and waits for the answer.
    bool GetLDAPServerData();
    LDAPServerInfo const& GetLDAPServerInfo() const noexcept { return ldapServer_; }

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void UpdateCurrentSettings(FeatureServices& services) override { ownLists_ = FindEmptyLists(services); }

protected:
    static constexpr std::uint64_t kQueriesStatus = 2;  // a bit of the mask

    // isFound: the printer has said who it is, so what is kept of it may well hold.
    DeviceStatus(std::uint64_t queryMask, bool isFound);

    bool QueriesStatus() const noexcept { return queryMask_ & kQueriesStatus; }

    // Runs in the background. Brings up to date what the printer tells, and leaves alone what it doesn't.
    // False when it hasn't told everything.
    virtual bool Update(PrinterStatus& status) = 0;
    // For Update: while the rest takes its time, the model hears of what has come. isAll: nothing is missing,
    // so the printer counts as connected.
    void TellSoFar(PrinterStatus const& status, bool isAll = false);
    // Runs on the model's thread, beside Update. Most printers don't tell.
    virtual bool AskForLDAPServer(LDAPServerInfo& /*server*/) { return false; }

private:
    bool RunDownload() override;
    bool IsNews() override { return isNews_; }
    void ForgetWhatTheModelKnows() override;
    bool ProvideCacheDataBytes(ByteBuffer& bytes) override;
    bool UnpackCachedDataBytes(ByteBuffer const& bytes) override;
    void UpdateDataModelWithBidiInfo(FeatureServices& services) override { TellModel(services); }
    void UpdateDataModelWithCachedBidiInfo(FeatureServices& services) override { TellModel(services); }

    bool HasDataService() const { return !GetProduct().GetInfo(kDataService).IsBlank(); }
    void Store(PrinterStatus status, std::optional<bool> isConnected);
    void TellModel(FeatureServices& services);

    std::uint64_t const queryMask_;
    bool const isFound_;
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    std::optional<StatusLists> ownLists_;  // that no other source has filled
    std::atomic<bool> hasSucceeded_ = false;
    bool isWorthKeeping_ = false, isNews_ = false;  // what the run at work has found out

    struct Known {
        PrinterStatus status;
        std::optional<bool> isConnected;  // none before the first run has ended
    };

    // Under the lock.
    Known known_, told_;         // of the printer, and what the model has got of it
    LDAPServerInfo ldapServer_;  // changes on the model's thread only
    bool isLDAPServerKnown_ = false;
};

}  // namespace drv
