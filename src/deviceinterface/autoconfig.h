// Finds out which options are installed in the printer, and sets them. What is asked, and what the answers
// mean, says the product's autoconfig.txt (see autoconfigmapping.h).
#pragma once

#include <utility>
#include <vector>

#include "deviceinterface/autoconfigmapping.h"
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
    bool ProceedWithBidi() override;
    bool AssumeAnswer() override;
    bool RunDownload() override;
    bool ProvideCacheDataBytes(ByteBuffer& bytes) override;
    bool UnpackCachedDataBytes(ByteBuffer const& bytes) override;
    void UpdateDataModelWithBidiInfo(FeatureServices& services) override;
    void UpdateDataModelWithCachedBidiInfo(FeatureServices& services) override;

    std::vector<AutoConfigInfo> ReadMapping() const;
    void SetDefaultsOnce(FeatureServices& services);

    CKString const readCommunity_;
    ByteBuffer mapping_;
    // Nobody has set the printer up: the model starts with what the product says of it. What the user says
    // then stays until the printer answers.
    bool isNew_ = false, areDefaultsSet_ = false;
    FeatureValuePairs answers_;  // under the lock
    FeatureValuePairs cachedAnswers_;
};

}  // namespace drv
