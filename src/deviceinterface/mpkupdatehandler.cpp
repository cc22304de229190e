#include "deviceinterface/mpkupdatehandler.h"

#include <algorithm>
#include <set>

#include "base/background.h"
#include "base/criticalresource.h"
#include "base/exception.h"
#include "base/names.h"
#include "base/textresources.h"
#include "base/user.h"
#include "base/xml.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/http/khttp.h"
#include "communications/commdll/settings.h"
#include "deviceinterface/compatibilitypack.h"
#include "deviceinterface/productcodes.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

// Text resources.
enum MPKUpdateHandler::TextEnum : std::uint32_t {
    kNone = 0,
    kLooking = 988,
    kNoUpdates = 1015,
    kTitle = 1177,
    kNotInstalled = 2044,
    kDownloading = 2064,
    kInstalling = 2505,
    kUpdateOthers = 3287,
    kNotDownloaded = 4355,
};

struct MPKUpdateHandler::Pack {
    std::string location;  // a file or a URL
    PackName name;
    std::string bytes = {};  // of a downloaded one
};

namespace {

constexpr char kPlatform[] = "3.8";  // of this driver
constexpr char kServerFolder[] = "/pub/drivers/TOLVANSUITE/mpk/win7/en/";
constexpr char kNoFolder[] = "NO_DATA";
constexpr char kPackHost[] = "pack-host";

// The host stands still while nobody has asked for updates.
constexpr std::chrono::seconds kLongestWait{8};
constexpr std::uint32_t kShortTimeLimitMs = 3000, kUsualTimeLimitMs = 60000;  // for each request

std::filesystem::path FindFolder() try {
    CKString const folder =
        RegistryKey(RegistryKey(RegistryRoot::kLocalMachine),
                    KelvoUtilities::SafeFormatString("Software\\Kelvo\\PrinterDriver\\%s\\%s", "V5.0",
                                                     "DeviceCompatibilityPack"))
            .GetStringValue("RepositoryUNCPath", kNoFolder);
    return folder == kNoFolder ? std::filesystem::path() : platform::PathFromText(folder.View());
} catch (ExceptionRegistryRequest const&) {
    return {};
}

template <class Action>
void ForEachProduct(XmlDomDocument const& document, Action const& action) {
    for (auto node = document.GetDocumentElement().GetFirstChild(); node.Exists();
         node = node.GetNextSibling())
        if (node.GetName() == "Product") action(node);
}

// The packs that a printer has got, by their products in lower case: a format number and a count, then pairs
// of texts.
using InstalledVersions = std::map<CKString, CKString>;
constexpr char kInstalledVersions[] = "KMPKVersionData";
constexpr std::int32_t kVersionsFormat = 100;

std::optional<InstalledVersions> ReadInstalledVersions(RegistryKey const& printer) {
    ByteBuffer const bytes = printer.GetBytesValue(kInstalledVersions, {});
    std::size_t position = 2 * sizeof(std::int32_t);
    if (bytes.size() < position || bytes.getAsIntValue() != kVersionsFormat) return {};
    std::int32_t const count =
        ByteBuffer(bytes.getLpbyte() + sizeof(std::int32_t), sizeof(std::int32_t)).getAsIntValue();
    InstalledVersions versions;
    for (std::int32_t i = 0; i < count; ++i) {
        ByteBuffer product, version;
        if (!product.initializeFromByteStream(bytes, position) ||
            !version.initializeFromByteStream(bytes, position))
            return {};
        versions[product.getAsStringValue()] = version.getAsStringValue();
    }
    return versions;
}

void StoreInstalledVersions(RegistryKey& printer, InstalledVersions const& versions) {
    ByteBuffer bytes = ByteBuffer::createFromIntValue(kVersionsFormat);
    bytes.append(ByteBuffer::createFromIntValue(static_cast<std::int32_t>(versions.size())).View());
    for (auto const& [product, version] : versions) {
        ByteBuffer(product).persistToByteStream(bytes);
        ByteBuffer(version).persistToByteStream(bytes);
    }
    printer.SetBytesValue(kInstalledVersions, bytes);
}

bool IsDescribed(CKString const& product) {
    return !product.IsEmpty() &&
           ProductData(platform::StateFolder() / "products" / product.ToUtf8()).IsInitialized();
}

CKString ToLower(std::string const& product) {
    CKString text(product);
    text.MakeLower();
    return text;
}

}  // namespace

MPKUpdateHandler::MPKUpdateHandler(CKString sysObjectId, ProductData product, std::filesystem::path folder)
    : sysObjectId_(std::move(sysObjectId)), product_(std::move(product)), folder_(std::move(folder)) {}

bool MPKUpdateHandler::HasTime() const {
    return window_ || std::chrono::steady_clock::now() - start_ < kLongestWait;
}

bool MPKUpdateHandler::CheckForAndInstallMPKUpdates(bool isForced, MPKUpdateWindow* window) try {
    DeleteUnfinishedPacks();
    if (folder_.empty()) folder_ = FindFolder();
    if (!isForced) {
        // Where there is nowhere to look yet, the first check is still to come.
        if (folder_.empty() && GetCommSetting(kPackHost).empty()) return false;
        // A description that a pack has brought is kept until somebody asks for a newer one.
        if (!product_.GetInfo(kPackVersion).IsEmpty()) return false;
    }
    window_ = window;
    return isForced ? UpdateInTime() == kNone : CheckOnce();
} catch (ExceptionRegistryRequest const&) {
    return false;
}

// Of several programs that start at once, one looks for packs, and the others wait for it. What has failed is
// repeated for a printer that nothing describes. What an earlier check has noted doesn't count for a printer
// that waits for its pack: it may have been that of another printer with its name.
bool MPKUpdateHandler::CheckOnce() {
    User user("PrinterDriver");
    CKString const printer = KelvoUtilities::ConvertPrinterNameToRegistryKey(product_.GetPrinterName());
    CKString const key = KelvoUtilities::SafeFormatString("%s\\MPKUpdateCheck%s", printer, "QZ");
    auto const isDone = [&] {
        return !WaitsForItsPack() && user.GetUserDataBooleanFromRegistry(key, sysObjectId_, false);
    };
    KMutex checking("packs for " + sysObjectId_.ToUtf8());
    if (isDone() || checking.Lock(kLongestWait) != platform::LockResult::kOwned || isDone())
        return IsDescribedNow();

    // Kept before the check: one that a host doesn't survive isn't repeated at each of its starts.
    DeviceMemory failures(u"LastFailedPackCheck");
    CKString const device = printer + " " + product_.GetInstalledProductUniqueId() + " " + sysObjectId_;
    if (failures.HasFailedRecently(device)) return IsDescribedNow();
    failures.KeepFailure(device);
    TextEnum const failure = UpdateInTime();
    if (!WaitsForItsPack() && (failure == kNone || failure == kNoUpdates || product_.IsInitialized())) {
        user.StoreUserDataBooleanInRegistry(key, sysObjectId_, true);
        failures.Forget(device);
    }
    return failure == kNone || IsDescribedNow();  // while other packs are still being installed
}

// The universal driver's printer is described as the device, for which there may never be a pack.
bool MPKUpdateHandler::WaitsForItsPack() const {
    CKString const installed = product_.GetInstalledProductUniqueId();
    return !installed.IsEmpty() && installed != kUniversalDriver && !IsDescribed(installed);
}

// By a pack that has come since whoever asks has found no description.
bool MPKUpdateHandler::IsDescribedNow() const {
    if (product_.IsInitialized()) return false;
    if (!sysObjectId_.IsEmpty()) return ProductData().Initialize(nullptr, sysObjectId_, kModelOfADevice);
    return IsDescribed(product_.GetInstalledProductUniqueId());
}

// Answers what went wrong, and tells it a user who has asked. Nothing ends a look at a share that hangs: a
// pack that comes when the host no longer waits is installed all the same.
MPKUpdateHandler::TextEnum MPKUpdateHandler::UpdateInTime() {
    TextEnum failure = kNotDownloaded;
    if (window_ || folder_.empty()) {
        failure = Update();
    } else {
        auto const end =
            InBackground([handler = std::make_shared<MPKUpdateHandler>(*this)] { return handler->Update(); });
        if (end.wait_for(kLongestWait) == std::future_status::ready) failure = end.get();
    }
    if (failure != kNone && window_)
        window_->ShowMessage(TextResourceLoader::LoadStringW(kTitle),
                             TextResourceLoader::LoadStringW(failure));
    return failure;
}

MPKUpdateHandler::TextEnum MPKUpdateHandler::Update() {
    ShowProgress(kLooking);
    Packs packs;
    if (!folder_.empty()) {
        std::error_code ignored;
        if (!std::filesystem::is_directory(folder_, ignored)) return kNotDownloaded;
        packs = FindInFolder();
    } else {
        std::string const& host = GetCommSetting(kPackHost);
        if (host.empty()) return kNotDownloaded;
        ByteBuffer const manifest = Download("https://" + host + kServerFolder + kPlatform + "_manifest.xml");
        if (manifest.empty()) return kNotDownloaded;
        packs = FindInManifest(manifest);
        if (!packs.empty()) ShowProgress(kDownloading);
        for (Pack& pack : packs)
            if (HasTime()) pack.bytes = Download(pack.location).View();
        if (!packs.empty() && std::ranges::all_of(packs, &std::string::empty, &Pack::bytes))
            return kNotDownloaded;
    }
    if (packs.empty()) return kNoUpdates;
    ShowProgress(kInstalling);
    return InstallMPKs(packs) ? kNone : kNotInstalled;
}

bool MPKUpdateHandler::IsOfThisDevice(XmlDomNode const& product) const {
    for (auto id = product.GetFirstChild(); id.Exists(); id = id.GetNextSibling())
        if (id.GetName() == "SystemObjectId" &&
            MappingData("," + id.GetTextValue().Trim()).MatchesSysObjectId(sysObjectId_))
            return true;
    return false;
}

bool MPKUpdateHandler::IsMPKNew(std::string const& product, std::string const& version) const {
    ProductData const present(platform::StateFolder() / "products" / product);
    std::string const installed = present.GetInfo(kPackVersion).ToUtf8();
    if (installed.empty() || present.GetPath(kSettingsFile).IsEmpty()) return true;
    // Another printer of this product may have brought a newer one than this printer knows of.
    if (version != installed && !IsVersionNewer(version, installed)) return false;
    auto const versions = ReadInstalledVersions(OpenPrinterData(product_.GetPrinterName()));
    if (!versions) return true;
    auto const known = versions->find(ToLower(product));
    return known == versions->end() || IsVersionNewer(version, known->second.ToUtf8());
}

// The printer's own packs come first, for a host may not wait for all, and of a product's the newest. Names
// of files may spell the product otherwise than the list of products (`product`) and the printer.
void MPKUpdateHandler::AddIfNew(std::string const& location, CKString const& product, Packs& packs) const {
    PackName name(location);
    CKString const own = product_.GetInstalledProductUniqueId();
    for (CKString const& spelling : {product, own})
        if (spelling.CompareNoCase(name.product) == 0) name.product = spelling.ToUtf8();
    if (name.product.empty() || name.platform != kPlatform || !IsMPKNew(name.product, name.version)) return;
    auto const next = std::ranges::find_if(packs, [&](Pack const& pack) {
        return pack.name.product == name.product ? IsVersionNewer(name.version, pack.name.version)
                                                 : own == name.product;
    });
    packs.insert(next, {location, name});
}

MPKUpdateHandler::Packs MPKUpdateHandler::FindInFolder() const {
    bool const isForAll = sysObjectId_.IsEmpty();
    CKString product;
    if (!isForAll) {
        MicrosoftXmlParser mapping("products", false);
        if (!mapping.parse((folder_ / "Kelvo_Product_Mapping.xml").string())) return {};
        ForEachProduct(mapping.getDocument(), [&](XmlDomNode const& node) {
            if (product.IsEmpty() && IsOfThisDevice(node)) node.GetAttribute("productId", product);
        });
        if (product.IsEmpty()) return {};
    }
    std::set<std::string> files;  // in the order of their names
    std::error_code ignored;
    std::filesystem::recursive_directory_iterator entry(
        folder_, std::filesystem::directory_options::skip_permission_denied, ignored);
    for (; entry != std::filesystem::recursive_directory_iterator(); entry.increment(ignored)) {
        if (isForAll) entry.disable_recursion_pending();
        if (!entry->is_regular_file(ignored)) continue;
        auto const file = entry->path().string();
        if (isForAll || product.CompareNoCase(PackName(file).product) == 0) files.insert(file);
    }
    Packs packs;
    for (auto const& file : files) AddIfNew(file, product, packs);
    return packs;
}

MPKUpdateHandler::Packs MPKUpdateHandler::FindInManifest(ByteBuffer const& manifest) const try {
    MicrosoftXmlParser parser("packs", false);
    parser.parse(manifest.getLpbyte(), manifest.size());
    Packs packs;
    ForEachProduct(parser.getDocument(), [&](XmlDomNode const& node) {
        if (!sysObjectId_.IsEmpty() && !IsOfThisDevice(node)) return;
        CKString const url = node.FindNamedChildElementNode("Content")
                                 .FindNamedChildElementNode("FileURL")
                                 .GetTextValue()
                                 .Trim();
        CKString product;
        node.GetAttribute("productId", product);
        AddIfNew(url.ToUtf8(), product, packs);
    });
    return packs;
} catch (ExceptionXml const&) {
    return {};
}

ByteBuffer MPKUpdateHandler::Download(std::string const& url) const {
    ByteBuffer content;
    KHttp(nullptr, window_ ? kUsualTimeLimitMs : kShortTimeLimitMs, 0)
        .DownloadHttpContentToByteBufferUsingFullURL(url, false, nullptr, nullptr, HTTP_PROTOCOL_HTTPS,
                                                     content);
    return content;
}

// Of each product the newest that is whole.
bool MPKUpdateHandler::InstallMPKs(Packs const& packs) const {
    Packs installed;
    for (Pack const& pack : packs) {
        bool const isDone = std::ranges::any_of(
            installed, [&](Pack const& newer) { return newer.name.product == pack.name.product; });
        if (isDone) continue;
        std::string const bytes =
            folder_.empty() ? pack.bytes : platform::ReadFile(pack.location).value_or("");
        if (InstallPack(pack.name.product, bytes)) installed.push_back({pack.location, pack.name});
    }
    if (installed.empty()) return false;
    try {
        RecordVersions(installed);
        TellOtherPrinters();
    } catch (ExceptionRegistryRequest const&) {
        // They are installed; the next forced check takes them for new once more.
    }
    return true;
}

void MPKUpdateHandler::RecordVersions(Packs const& packs) const {
    RegistryKey printer = OpenPrinterData(product_.GetPrinterName());
    auto versions = ReadInstalledVersions(printer).value_or(InstalledVersions());
    for (Pack const& pack : packs) versions[ToLower(pack.name.product)] = CKString(pack.name.version);
    StoreInstalledVersions(printer, versions);
}

// Whether other printers of the product take the update too, for the programs that set printers up.
void MPKUpdateHandler::TellOtherPrinters() const {
    enum Updated : std::int32_t { kOnlyThis = 1, kAll = 2, kNobodyAsked = 3 };
    CKString const installed = product_.GetInstalledProductUniqueId();
    if (installed == kFallbackProduct) return;
    CKString others;
    for (auto const& printer : platform::ListPrinters())
        if (installed == printer.product && product_.GetPrinterName() != printer.name)
            others += (others.IsEmpty() ? "" : ", ") + printer.name;
    Updated updated = window_ ? kOnlyThis : kNobodyAsked;
    if (window_ && !others.IsEmpty() &&
        window_->Ask(TextResourceLoader::LoadStringW(kTitle),
                     KelvoUtilities::SafeFormatString(TextResourceLoader::LoadStringW(kUpdateOthers),
                                                      product_.GetModelName(), others)))
        updated = kAll;
    OpenPrinterData(product_.GetPrinterName()).SetLongValue("MPK_Updates_Present", updated);
}

void MPKUpdateHandler::ShowProgress(TextEnum text) const {
    if (window_) window_->ShowProgress(TextResourceLoader::LoadStringW(text));
}

}  // namespace drv
