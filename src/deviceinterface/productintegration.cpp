#include "deviceinterface/productintegration.h"

#include <array>
#include <cstdio>
#include <span>

#include "base/driverversion.h"
#include "base/environment.h"
#include "base/executioncontext.h"
#include "base/product.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/translators/xml/kcaptranslator.h"
#include "deviceinterface/devcapinterface.h"

namespace drv {

namespace {

template <class... Names>
consteval std::array<tagValueEnum, sizeof...(Names)> ValuesNamed(tagFeatureEnum feature, Names... names) {
    return {ValueNamed(feature, names)...};
}

constexpr tagFeatureEnum kInstalledOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kFinishingsCol = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kBookletMaking = FeatureNamed("booklet-making");

// Products that print gray of equal parts of colour as true gray.
constexpr std::string_view kTrueGrayProducts[] = {"ZAMT", "ZH53", "ZE46", "ZILF"};

// The driver's own settings that depend on the model. A setting is given by its path.
class ProductSettings {
public:
    ProductSettings(SourceDataIntegratorInterfaces& integrator, ProductData const& product)
        : capabilities_(integrator.GetCapabilitiesIntegrator()),
          defaults_(integrator.GetDefaultSettings()),
          product_(product),
          code_(product.GetPrinterProductUniqueId().ToUtf8()) {}

    void Add() {
        AddRecord();
        AddTabMargins();
        AddOutput();
        AddInstalledOptions();
        AddJobIdentification();
        AddPrintQuality();
        AddTrimming();
        AddAdministration();
    }

private:
    bool Has(FeatureIdWithContext const& setting) const { return capabilities_.IsSupported(setting); }
    bool IsOneOf(std::span<std::string_view const> codes) const {
        return std::ranges::find(codes, code_) != codes.end();
    }
    void Support(FeatureIdWithContext const& collection, std::span<tagFeatureEnum const> members) {
        capabilities_.AddListOfFeaturesSupportedCapability(collection, {members.begin(), members.end()},
                                                           kMergeItems);
    }
    void Require(std::span<tagFeatureEnum const> members) {
        capabilities_.AddListOfFeaturesRequiredCapability({}, {members.begin(), members.end()}, kMergeItems);
    }
    void Offer(FeatureIdWithContext const& setting, std::span<tagValueEnum const> values) {
        capabilities_.AddOptionsCapability(setting, {values.begin(), values.end()}, kMergeItems);
    }
    void SetOption(FeatureIdWithContext const& setting, tagValueEnum value) {
        defaults_.GetOptionFeature(setting).SetValue(ValueId(value));
    }
    void SetDefault(tagFeatureEnum setting, bool value) {
        defaults_.GetBooleanFeature(setting).SetValue(value);
    }
    void SetDefault(tagFeatureEnum setting, std::int32_t value) {
        defaults_.GetIntegerFeature(setting).SetValue(value);
    }
    void SetDefault(tagFeatureEnum setting, CKString const& value) {
        defaults_.GetStringFeature(FeatureId(setting)).SetValue(value);
    }

    void AddRecord();
    void AddTabMargins();
    void AddOutput();
    void AddInstalledOptions();
    void AddJobIdentification();
    void AddPrintQuality();
    void AddTrimming();
    void AddAdministration();

    ICapabilitiesIntegrator& capabilities_;
    ListOfFeaturesRef defaults_;
    ProductData const& product_;
    std::string const code_;
};

// What jobs and saved settings tell of the driver and the printer, with a few choices that every job has.
void ProductSettings::AddRecord() {
    constexpr tagFeatureEnum kSeparator = FeatureNamed("kdrv-ms-separator");
    constexpr tagFeatureEnum kNotification = FeatureNamed("kdrv-job-notification");
    constexpr tagFeatureEnum kPreview = FeatureNamed("kdrv-printpreview");
    constexpr tagFeatureEnum kModel = FeatureNamed("kdrv-printer-model-id");
    constexpr tagFeatureEnum kProduct = FeatureNamed("kdrv-printer-product-uid");
    constexpr tagFeatureEnum kModelVersion = FeatureNamed("kdrv-printer-model-version");
    constexpr tagFeatureEnum kVersionHigh = FeatureNamed("kdrv-driver-version-high");
    constexpr tagFeatureEnum kVersionLow = FeatureNamed("kdrv-driver-version-low");
    constexpr tagFeatureEnum kFilenameChars = FeatureNamed("kdrv-driver-unique-filename-chars");
    constexpr tagFeatureEnum kFamily = FeatureNamed("kdrv-printer-controller-family");
    constexpr tagFeatureEnum kCompany = FeatureNamed("kdrv-printer-company-name");
    constexpr tagFeatureEnum kBindingEdge = FeatureNamed("kdrv-finishing-binding-edge");
    constexpr tagFeatureEnum kTrueGray = FeatureNamed("kdrv-true-gray-graphics");
    constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");

    tagValueEnum const family{product_.GetControllerFamily()};
    std::vector<tagFeatureEnum> settings{kSeparator};
    if (product_.DoesPrinterTrackJobs() || product_.IsKelvoWayfarerDriver())
        settings.push_back(kNotification);
    settings.insert(settings.end(), {kPreview, kModel, kProduct, kModelVersion, kVersionHigh, kVersionLow,
                                     kFilenameChars, kFamily, kCompany});
    if (product_.IsKCPTSupported() || family == ValueNamed(kFamily, "kdrv-pellam"))
        settings.push_back(kBindingEdge);
    if (IsOneOf(kTrueGrayProducts)) settings.push_back(kTrueGray);
    Support({}, settings);
    Require(settings);

    SetDefault(kSeparator, false);
    if (Has(kNotification)) {
        Offer(kNotification, ValuesNamed(kNotification, "kdrv-notification-off", "kdrv-notification-on"));
        SetOption(kNotification, ValueNamed(kNotification, "kdrv-notification-on"));
    }
    Offer(kPreview, ValuesNamed(kPreview, "kdrv-printpreview-on", "kdrv-printpreview-off"));
    SetOption(kPreview, ValueNamed(kPreview, "kdrv-printpreview-on"));
    if (Has(kBindingEdge)) {
        Offer(kBindingEdge,
              ValuesNamed(kBindingEdge, "bind-automatic", "bind-on-long-edge", "bind-on-short-edge"));
        SetOption(kBindingEdge, ValueNamed(kBindingEdge, "bind-automatic"));
    }
    if (IsOneOf(kTrueGrayProducts)) {
        Offer(kTrueGray, ValuesNamed(kTrueGray, "Disabled", "Enabled"));
        SetOption(kTrueGray, ValueNamed(kTrueGray, "Enabled"));
    }

    SetDefault(kModel, product_.GetModelName());
    SetDefault(kProduct, product_.GetPrinterProductUniqueId());
    SetDefault(kModelVersion, product_.GetModelVersion());
    std::int32_t high, low;
    gkoCurrentBuildDriverVersion.GetLongComponents(high, low);
    SetDefault(kVersionHigh, high);
    SetDefault(kVersionLow, low);
    SetDefault(kFilenameChars, CKString("k2QZ"));
    SetOption(kConnection, ValueNamed(kConnection, "device-connection-none"));

    constexpr tagValueEnum kKelvo = ValueNamed(kCompany, "kdrv-printer-company-name-kelvo");
    tagValueEnum const company{product_.GetCompanyName()};
    SetOption(kCompany, company == kUnspecified ? kKelvo : company);
    Offer(kCompany, std::array{company == kUnspecified ? kKelvo : company});
    SetOption(kFamily, family);
    Offer(kFamily, std::array{family});
}

// Sheets with tabs come from the bypass tray. Their text is moved onto the tab.
void ProductSettings::AddTabMargins() {
    constexpr tagFeatureEnum kShift = FeatureNamed("kdrv-tab-image-margin-shift");
    constexpr tagFeatureEnum kMargin = FeatureNamed("kdrv-priv-ui-bypass-tab-margin");
    constexpr tagFeatureEnum kTabs = FeatureNamed("kdrv-tab-media-order-count");
    constexpr tagFeatureEnum kUnits = FeatureNamed("kdrv-tab-image-shift-units");
    constexpr auto kUnitsOffered = ValuesNamed(kUnits, "drv-units-inches", "drv-units-millimeters");

    if (!Has(FeatureNamed("kdrv-bypass-tray-media-type"))) return;
    Support({}, std::array{kShift, kMargin, kTabs, kUnits});
    Require(std::array{kTabs, kUnits, kShift});

    Offer(kMargin,
          ValuesNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-none", "kdrv-priv-ui-bypass-tab-margin-inches",
                      "kdrv-priv-ui-bypass-tab-margin-mm", "kdrv-priv-ui-bypass-tab-margin-custom"));
    capabilities_.AddDimensionRangeCapability(kShift, {{}, Dimension(15, kMillimetre)});
    capabilities_.AddIntegerRangeCapability(kTabs, {0, 99});
    Offer(kUnits, kUnitsOffered);

    defaults_.GetDimensionFeature(kShift).SetValue({});
    SetOption(kMargin, ValueNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-none"));
    SetDefault(kTabs, 3);
    SetOption(kUnits, kUnitsOffered[OperatingSystem::UseEnglishPaperSizes() ? 0 : 1]);
}

void ProductSettings::AddOutput() {
    constexpr tagFeatureEnum kRateUnit = FeatureNamed("kdrv-device-printrateunit");
    constexpr tagFeatureEnum kCollate = FeatureNamed("kdrv-driver-collate-req");
    constexpr tagFeatureEnum kMirrored = FeatureNamed("kdrv-xps-mirrored-image");

    Support({}, std::array{FeatureNamed("kdrv-device-printrate"), FeatureNamed("kdrv-device-printrateppm"),
                           kRateUnit, kCollate, kMirrored});
    Offer(kMirrored, ValuesNamed(kMirrored, "ms-off", "ms-on"));
    Offer(kRateUnit, ValuesNamed(kRateUnit, "pages-per-min"));
    Offer(kCollate, ValuesNamed(kCollate, "Enabled", "Disabled"));
    SetOption(kMirrored, ValueNamed(kMirrored, "ms-off"));
}

// Settings that only a printer with the installed option has.
void ProductSettings::AddInstalledOptions() {
    struct Selection {
        tagFeatureEnum installed, selection;
        tagValueEnum none;
    };
    constexpr auto kDefine = [](std::string_view installed, std::string_view selection,
                                std::string_view none) consteval {
        tagFeatureEnum const feature = FeatureNamed(selection);
        return Selection{FeatureNamed(installed), feature, ValueNamed(feature, none)};
    };
    constexpr Selection kSelections[] = {
        kDefine("installable-job-accounting-system-actual", "kdrv-dev-job-accounting-system-selection",
                "none"),
        kDefine("installable-job-accounting-fdi-option-actual",
                "kdrv-dev-job-accounting-fdi-option-selection", "not-installed"),
    };
    for (auto const& [installed, selection, none] : kSelections) {
        if (!Has({kInstalledOptions, installed})) continue;
        Support(kInstalledOptions, std::array{selection});
        capabilities_.LinkCapabilities({kInstalledOptions, selection}, {kInstalledOptions, installed});
        SetOption({kInstalledOptions, selection}, none);
    }

    constexpr tagFeatureEnum kIsEncrypted = FeatureNamed("kdrv-pdl-encryption-enabled");
    constexpr tagFeatureEnum kEncryption = FeatureNamed("document-encryption-col");
    constexpr tagFeatureEnum kAlgorithm = FeatureNamed("encryption-algorithm");
    constexpr tagFeatureEnum kHash = FeatureNamed("hash-algorithm");
    if (!Has({kInstalledOptions, FeatureNamed("installable-document-encryption-actual")})) return;
    Support({}, std::array{kIsEncrypted});
    SetDefault(kIsEncrypted, false);
    SetOption({kEncryption, kAlgorithm}, ValueNamed(kAlgorithm, "none"));
    defaults_.GetIntegerFeature({kEncryption, FeatureNamed("key-generation-iteration")}).SetValue(1);
    SetOption({kEncryption, kHash}, ValueNamed(kHash, "sha-256"));
}

// Whose job it is stands on a sheet in front of it, or on its pages.
void ProductSettings::AddJobIdentification() {
    constexpr tagFeatureEnum kIdentification = FeatureNamed("kdrv-job-identification");
    constexpr tagFeatureEnum kSheets = FeatureNamed("job-sheets");
    constexpr std::uint64_t kPrintsNoBanner = 0x200;

    bool hasBanner = Has(kSheets);
    Support({}, std::array{kIdentification});
    if (code_ == "7390" && product_.GetDriverCapability(kPrintsNoBanner)) {
        capabilities_.RemoveFeatureCapability(kSheets);
        hasBanner = false;
    }
    constexpr tagValueEnum kBanner = ValueNamed(kIdentification, "print-id-banner-sheet");
    std::vector<tagValueEnum> values;
    if (hasBanner) values.push_back(kBanner);
    values.push_back(ValueNamed(kIdentification, "print-id-first-page"));
    values.push_back(ValueNamed(kIdentification, "print-id-all-pages"));
    if (Has({FeatureNamed("job-sheets-col"), FeatureNamed("job-sheet-count")}))
        values.push_back(ValueNamed(kIdentification, "custom-banner-sheet"));
    Offer(kIdentification, values);
    if (hasBanner) SetOption(kIdentification, kBanner);
}

// These products print in standard quality where the driver can do more than one.
void ProductSettings::AddPrintQuality() {
    constexpr tagFeatureEnum kQuality = FeatureNamed("print-quality-level");
    constexpr std::string_view kQuillonProducts[] = {"BAQU", "BOSK"};
    constexpr std::string_view kOtherProducts[] = {"TPIL", "TIRQ", "TMEV"};
    constexpr std::int32_t kQuillon =
        ValueNamed(FeatureNamed("kdrv-printer-controller-family"), "kdrv-quillon");

    bool const isQuillon = product_.GetControllerFamily() == kQuillon && IsOneOf(kQuillonProducts) &&
                           product_.GetDriverCapability(0x80);
    if (isQuillon || (IsOneOf(kOtherProducts) && product_.GetDriverCapability(0x80 | 0x40 | 0x400)))
        SetOption(kQuality, ValueNamed(kQuality, "standard"));
}

void ProductSettings::AddTrimming() {
    constexpr tagFeatureEnum kTrim = FeatureNamed("kdrv-enable-booklet-trim");
    constexpr tagFeatureEnum kTrimTopBottom = FeatureNamed("kdrv-enable-booklet-trim-top-bottom");

    if (Has({kFinishingsCol, kBookletMaking, FeatureNamed("booklet-trim-width")})) {
        Support({}, std::array{kTrim});
        Offer(kTrim, ValuesNamed(kTrim, "kdrv-trim"));
    }
    if (!Has({kInstalledOptions, FeatureNamed("installable-two-sided-trimmer-actual")})) return;
    for (FeatureIdWithContext const& collection : {FeatureIdWithContext(),
                                                   {kFinishingsCol, FeatureNamed("trimming-col")},
                                                   {kFinishingsCol, kBookletMaking},
                                                   {FeatureNamed("pad-printing")}}) {
        FeatureIdWithContext const setting(collection, kTrimTopBottom);
        capabilities_.AddSupportedFeature(collection, kTrimTopBottom, kMergeItems);
        capabilities_.AddOptionsCapability(setting, {ValueNamed(kTrimTopBottom, "kdrv-trim-top-bottom")},
                                           kMergeItems);
        defaults_.GetOptionFeature(setting).SetValue(ValueId());
    }
}

// What an administrator sets for all users.
void ProductSettings::AddAdministration() {
    constexpr tagFeatureEnum kDefaults = FeatureNamed("kdrv-device-admin-ovr-def");
    constexpr tagFeatureEnum kLocation = FeatureNamed("kdrv-device-admin-ovr-def-cfg-location");
    constexpr tagFeatureEnum kColorChange = FeatureNamed("kdrv-unidrv-changecolormodeondoc");

    Support({}, std::array{kDefaults, kLocation, kColorChange});
    Offer(kDefaults, ValuesNamed(kDefaults, "admin-ovr-defaults-disabled", "admin-ovr-defaults-enabled"));
    SetOption(kDefaults, ValueNamed(kDefaults, "admin-ovr-defaults-disabled"));
    SetDefault(kLocation, CKString());
    SetDefault(kColorChange, true);
}

void ImportReply(SourceDataIntegratorInterfaces& integrator, DevCapInterface const& capabilities) {
    ByteBuffer reply;
    CKString mistakes;
    capabilities.GetCapabilitiesReply(reply, mistakes);
    std::fputs(mistakes.ToUtf8().c_str(), stderr);
    if (reply.empty()) return;
    ExecutionContextLifetime const context({0, "DeviceInterface::IntegrateSourceData"});
    integrator.GetKcapTranslator(EKCAP_DRIVER)
        ->ImportFromBuffer(reply, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
}

}  // namespace

void IntegrateProductDescription(SourceDataIntegratorInterfaces& integrator, ProductData const* product,
                                 DevCapInterface const& capabilities) {
    ProductData const nothing;
    ProductData const& description = product ? *product : nothing;
    // First, as handlers ask for the sides of the sizes that are offered.
    if (auto* const host = integrator.GetHostServices())
        for (auto const& [size, width, length] : capabilities.GetPageSizes())
            host->GetPageSizeDictionary().SetPrinterSize(size, width, length);
    ImportReply(integrator, capabilities);
    if (CKString const path = description.GetPath(kConstraintsFile); !path.IsEmpty())
        integrator.ImportXmlConstraints(path);
    ProductSettings(integrator, description).Add();
    AddDeviceConstraints(integrator, description);
}

}  // namespace drv
