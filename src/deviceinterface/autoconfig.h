// Finds out which options are installed in the printer, and sets them. What is asked, and what the answers
// mean, says the product's autoconfig.txt (see autoconfigmapping.h).
#pragma once

#include <utility>
#include <vector>

#include "deviceinterface/threadedbidi.h"

namespace drv {

using FeatureValuePairs = std::vector<std::pair<CKString, CKString>>;  // by their names

class AutoConfig final : public ThreadedBidi {
public:
    explicit AutoConfig(CKString readCommunity);
    ~AutoConfig() override { ShutDownThreads(); }

    // Adds what the printer has answered, as names of features and of their values.
    void GetFeatureValuePairs(std::vector<CKString>& features, std::vector<CKString>& values);

    // Sets what the product says of a printer that nobody has asked.
    static void SetDefaults(ProductData const& product, FeatureServices& services);

private:
    bool AllowEmptyPortCaseToExecute() override;
    bool ProceedWithBidi() override;
    bool RunDownload() override;
    bool ProvideCacheDataBytes(ByteBuffer& bytes) override;
    bool UnpackCachedDataBytes(ByteBuffer const& bytes) override;
    void UpdateDataModelWithBidiInfo(FeatureServices& services) override;
    void UpdateDataModelWithCachedBidiInfo(FeatureServices& services) override;

    bool UsesModelDefaults() const;

    CKString const readCommunity_;
    // Under the lock: what the last run has found out, and what of it the printer has told, now or earlier.
    FeatureValuePairs settings_, answers_;

    FeatureValuePairs cachedSettings_;
};

}  // namespace drv
