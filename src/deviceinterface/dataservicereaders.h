// Readers that ask a device's data service. Each has one question, and the data model reads the answer, a
// document of settings. The device interface owns them and adds them to the model's data sources.
#pragma once

#include "datamodel/datamodeldll/services/datasource.h"
#include "deviceinterface/threadedbidi.h"

namespace drv {

class KHttp;

class DataServiceReader : public DataSource, public ThreadedBidi {
public:
    // Hands the last answer to the data model, unless the model has read the same before.
    void ImportAnswer();

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void UpdateCurrentSettings(FeatureServices& services) override { UpdateDataModel(services); }

protected:
    using ThreadedBidi::ThreadedBidi;

    bool ProceedWithBidi() override { return !GetProduct().GetInfo(kDataService).IsBlank(); }

    // Runs in the background. False when there is no answer, or one that would cost the user settings.
    virtual bool Ask(KHttp& service, ByteBuffer& answer) = 0;
    virtual void Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) = 0;

private:
    bool RunDownload() final;
    bool ProvideCacheDataBytes(ByteBuffer& bytes) final;
    bool UnpackCachedDataBytes(ByteBuffer const& bytes) final;
    void ForgetWhatTheModelKnows() final;
    void UpdateDataModelWithBidiInfo(FeatureServices&) final { ImportAnswer(); }
    void UpdateDataModelWithCachedBidiInfo(FeatureServices&) final { ImportAnswer(); }
    void Keep(ByteBuffer answer);

    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    ByteBuffer answer_;  // under the lock, as the next
    bool isNews_ = false;
};

// Which options are installed in the printer.
class AutoConfigKBDS final : public DataServiceReader {
public:
    AutoConfigKBDS();
    ~AutoConfigKBDS() override { ShutDownThreads(); }

private:
    bool Ask(KHttp& service, ByteBuffer& answer) override;
    void Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) override;
};

// What the printer offers for jobs.
class DeviceCapabilitiesKBDS final : public DataServiceReader {
public:
    DeviceCapabilitiesKBDS();
    ~DeviceCapabilitiesKBDS() override { ShutDownThreads(); }

private:
    bool Ask(KHttp& service, ByteBuffer& answer) override;
    void Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) override;
};

// What the user may not print, when and from which programs. Nobody is asked unless drvlink.ini says how.
class ContextBasedRestrictions final : public DataServiceReader {
public:
    ContextBasedRestrictions();
    ~ContextBasedRestrictions() override { ShutDownThreads(); }

private:
    bool ProceedWithBidi() override;
    bool Ask(KHttp& service, ByteBuffer& answer) override;
    void Import(SourceDataIntegratorInterfaces& integrator, ByteBuffer const& answer) override;
};

}  // namespace drv
