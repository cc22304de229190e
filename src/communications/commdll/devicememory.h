// What is known about devices from one process to the next: under each subject a number for every address.
// Each user has a memory; the print spooler, which works for all of them, has the machine's. What the
// registry can't take, this process alone knows.
#pragma once

#include "base/registrykey.h"

namespace drv {

class DeviceMemory {
public:
    explicit DeviceMemory(CKString const& subject, RegistryRoot root = OwnRoot());

    // How the registry holds a number, for other programs that look there.
    enum Format { kBytes, kNumber };

    std::optional<std::int32_t> Recall(CKString const& address) const;
    void Keep(CKString const& address, std::int32_t number, Format format = kBytes);
    void Forget(CKString const& address);

    // For a way of asking that makes whoever uses it wait: a device that hasn't answered to it is left alone
    // for ten minutes.
    void KeepFailure(CKString const& address);
    bool HasFailedRecently(CKString const& address);

    // While there is one, what this process keeps about devices stays in it. The last one writes all of it at
    // once: a write alone waits for the disk.
    class Together {
    public:
        Together();
        ~Together();
        Together(Together const&) = delete;
        Together& operator=(Together const&) = delete;
    };

private:
    static RegistryRoot OwnRoot();
    void Store(CKString const& address, std::optional<std::int32_t> number, Format format);

    RegistryRoot root_;
    CKString path_;
    RegistryKey key_;
};

}  // namespace drv
