// The description of a printer model: the folder products/<code> in the state folder. People write its files:
//   product.ini        what the model is; product.cpp lists the entries
//   settings.ini       what it offers; see deviceinterface/devcapinterface.h
//   value-texts.ini    the texts that people read for values, by number: "6430 = Letter"
//   setting-texts.ini  the same for settings: "46 = Sides"
//   rule-texts.ini     the reasons that they read for rules, by the number that rules give as info-msg
// and, where the model has them, constraints.xml, finishers.xml and autoconfig.txt. What product.ini doesn't
// say has a default. An entry that is unknown or wrong is left out, and GetMistakes tells where it stands.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>

#include "base/bytebuffer.h"
#include "platform/inifile.h"

namespace drv {

// How a printer is told which model it is.
enum ProductModelEnum : std::int32_t {
    kModelOfTheAttachedDevice = 2,  // as kModelOfADevice, for the description that the driver goes on with
    kModelOfTheInstalledPrinter = 4,
    kModelOfADevice = 7,  // by the device's object identifier
};

// Texts about the model; the numbered ones have always had these numbers. Empty ones aren't there.
enum ProductInfoEnum : std::int32_t {
    kModelKey = 4,
    kTonerOrder = 18,        // which supply holds which toner; "StatusButNoToner" when nobody knows
    kTicketAttributes = 38,  // see GetPrintKcptAttributesType
    kDataService = 1001,     // there for devices with the device data service
    kTicketLevel = 1002,     // the version of job tickets that the device reads
    kPackVersion = 1003,     // of the package that this description came with
};

enum ProductFileEnum : std::int32_t {
    kAutoConfigFile = 0,
    kConstraintsFile = 26,
    kFinishersFile = 29,
    kSettingsFile = 1001,
};

inline constexpr std::string_view kNeededFiles[] = {"product.ini", "settings.ini"};  // of a description

class ProductData {
public:
    ProductData() = default;                          // describes nothing
    explicit ProductData(std::nullptr_t) noexcept {}  // nor does this: no printer is open
    explicit ProductData(void* printerHandle);        // of the printer; describes nothing when it isn't open
    explicit ProductData(std::filesystem::path folder);  // of a model
    // Or the text that a program was started with would pass for a handle.
    explicit ProductData(char const* folder) : ProductData(std::filesystem::path(folder)) {}

    // Describes the given model from now on, or nothing. False when there is no description. Among those that
    // name the device or what stands above it, the one that names it most exactly counts; of two such, the
    // installed printer's own.
    bool Initialize(void* printerHandle, CKString const& sysObjectId, ProductModelEnum model);
    bool IsInitialized() const noexcept { return !folder_.empty(); }

    CKString const& GetPrinterName() const noexcept { return printerName_; }
    // As it was installed. The universal driver's printer is described as the device that is attached to it.
    CKString const& GetInstalledProductUniqueId() const noexcept { return installedProduct_; }
    // Of the device that this describes; empty when nobody has found it.
    CKString const& GetSysObjectId() const noexcept { return sysObjectId_; }
    std::filesystem::path const& GetFolder() const noexcept { return folder_; }  // empty without description
    CKString GetPrinterProductUniqueId() const { return folder_.filename().string(); }

    // Values are numbers of the vocabulary; 5001 stands for none.
    CKString GetModelName() const { return Get("model"); }
    std::int32_t GetControllerFamily() const;
    std::int32_t GetCompanyName() const;
    std::int32_t GetRatedSpeed() const;  // pages a minute
    std::int32_t GetModelVersion() const;
    double GetPlatformVersion() const;
    std::uint64_t GetDriverCapability(std::uint64_t mask) const;
    CKString GetInfo(ProductInfoEnum info) const;

    bool IsKCPTSupported() const { return IsAcceptableMinimumKCPTLevel(0.001); }
    bool IsAcceptableMinimumKCPTLevel(double level) const;
    // Which settings the device takes from a job ticket: 1 to 6, or 0 for a text that says nothing.
    static std::int32_t GetPrintKcptAttributesType(CKString const& ticketAttributes);

    bool AllowColorChangeOnDoc() const { return HasFlag("color-change-on-doc"); }
    bool DoesPrinterTrackJobs() const { return HasFlag("tracks-jobs"); }
    bool DoesDriverSupportPCL5CustomHalftoning() const { return HasFlag("pcl5-halftoning"); }
    bool IsKelvoWayfarerDriver() const { return HasFlag("wayfarer"); }

    CKString GetPath(ProductFileEnum file) const;  // empty when the description has no such file
    bool LoadFile(ProductFileEnum file, ByteBuffer& content) const;

    std::vector<std::string> const& GetMistakes() const noexcept { return mistakes_; }
    // For the one who writes the description: files that it lacks or that nobody reads, texts for no
    // value, and texts that aren't UTF-8.
    std::vector<std::string> FindMistakesInFolder() const;

private:
    void Read(std::filesystem::path folder);
    std::string const& Get(std::string_view entry) const;  // empty when it isn't there
    bool HasFlag(std::string_view flag) const;

    CKString printerName_;
    CKString installedProduct_;
    CKString sysObjectId_;
    std::filesystem::path folder_;
    platform::IniValues entries_;
    std::vector<std::string> mistakes_;
};

// The texts of one product. Belongs to one thread. A DeviceInterface may exchange the description for that of
// the attached device; whoever makes this afterwards has the texts of that one.
class ProductStringLoader {
public:
    explicit ProductStringLoader(ProductData const& product);

    // Empty when the product has none.
    CKString GetStringForValue(std::uint32_t value) const { return Find(valueTexts_, value); }
    CKString GetStringForFeature(std::uint32_t feature) const { return Find(settingTexts_, feature); }
    CKString GetStringForRule(std::uint32_t number) const;  // the product's, else the system's own

private:
    static CKString Find(platform::IniValues const& texts, std::uint32_t number);

    platform::IniValues valueTexts_, settingTexts_, ruleTexts_;
};

// Tells whether a device found in the network is of a certain model.
class MappingData {
public:
    explicit MappingData(CKString const& modelAndSysObjectId);  // as in "Kelvo R418,1.3.6.1.4.1.32473.2.3"

    bool MatchesModel(CKString const& model) const noexcept;  // without regard to case
    // Whether the device's identifier is the model's or one below it.
    bool MatchesSysObjectId(CKString const& sysObjectId) const noexcept;

private:
    CKString model_;
    CKString sysObjectId_;
};

}  // namespace drv
