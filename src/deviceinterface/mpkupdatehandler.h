// Looks for compatibility packs that are newer than the description of a printer, and installs them: from the
// folder that an administrator has named in the registry, else from the maker's server (pack-host in
// drvlink.ini). A host waits for it, so without a user who asked for it, it is short and happens once for
// each printer and user. It is repeated after ten minutes until the installed printer has a description, and
// where it has failed for a device that nothing describes. For one use on one thread.
#pragma once

#include <chrono>
#include <filesystem>
#include <vector>

#include "base/product.h"

namespace drv {

class XmlDomNode;

// Where the user has asked for updates.
class MPKUpdateWindow {
public:
    virtual ~MPKUpdateWindow() = default;

    virtual void ShowProgress(CKString const& text) = 0;
    virtual void ShowMessage(CKString const& title, CKString const& text) = 0;
    virtual bool Ask(CKString const& title, CKString const& question) = 0;
};

class MPKUpdateHandler {
public:
    // The device's identifier is empty when nobody has found it; packs of all products count then. The
    // product names the printer and its present description. A folder that is given goes before the
    // registry's.
    MPKUpdateHandler(CKString sysObjectId, ProductData product, std::filesystem::path folder = {});

    // True when descriptions have changed: then whoever has read one reads it again. The window may be null.
    // Forced, it looks for packs even where it has done so before. A pack from a slow folder may come later:
    // the next start has it.
    bool CheckForAndInstallMPKUpdates(bool isForced, MPKUpdateWindow* window);

private:
    struct Pack;
    using Packs = std::vector<Pack>;
    enum TextEnum : std::uint32_t;

    bool HasTime() const;
    bool CheckOnce();
    bool WaitsForItsPack() const;
    bool IsDescribedNow() const;
    TextEnum UpdateInTime();
    TextEnum Update();
    bool IsOfThisDevice(XmlDomNode const& product) const;
    bool IsMPKNew(std::string const& product, std::string const& version) const;
    void AddIfNew(std::string const& location, CKString const& product, Packs& packs) const;
    Packs FindInFolder() const;
    Packs FindInManifest(ByteBuffer const& manifest) const;
    ByteBuffer Download(std::string const& url) const;
    bool InstallMPKs(Packs const& packs) const;
    void RecordVersions(Packs const& packs) const;
    void TellOtherPrinters() const;
    void ShowProgress(TextEnum text) const;

    CKString const sysObjectId_;
    ProductData const product_;
    std::filesystem::path folder_;  // empty: packs are downloaded
    MPKUpdateWindow* window_ = nullptr;
    std::chrono::steady_clock::time_point const start_ = std::chrono::steady_clock::now();
};

}  // namespace drv
