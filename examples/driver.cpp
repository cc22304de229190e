// What a driver adds to the description of a printer: settings of its own, defaults that an administrator has
// chosen, and the dialog in which a user makes paper sizes of his own.
//
//   driver examples/products/EC20
#include <cstdio>

#include "host.h"

using namespace drv;

namespace {

constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
constexpr tagFeatureEnum kPercentage = FeatureNamed("kdrv-scaling-fit-to");
constexpr tagFeatureEnum kWatermark = FeatureNamed("kdrv-watermark");
constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kPin = FeatureNamed("job-password");

constexpr FeaturesParticipatingInFormatEnum kDefaults = FPE_DEFAULT_SETTINGS_DOCUMENT_FEATURES;

class OwnSettings final : public DataSource {
public:
    // With the defaults of an administrator, if there are any.
    explicit OwnSettings(ByteBuffer const& defaults = {}) : administratorsDefaults_(defaults) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
        capabilities.AddListOfFeaturesSupportedCapability(
            {}, {kBooklet, kScaling, kPercentage, kWatermark, kPin}, kMergeItems);
        capabilities.AddOptionsCapability(
            kScaling,
            {ValueNamed(kScaling, "no-scale"), ValueNamed(kScaling, "auto-scale"),
             ValueNamed(kScaling, "manual-scale")},
            kReplaceItems);
        capabilities.AddIntegerRangeCapability(kPercentage, {25, 400});
        // A job always has one: the first, unless there is a default.
        ValueId const noWatermark = ValueId::GetValueIdForStringValue(kWatermark, "None");
        capabilities.AddOptionsCapability(
            kWatermark,
            {noWatermark, ValueId::GetValueIdForStringValue(kWatermark, "Draft"),
             ValueId::GetValueIdForStringValue(kWatermark, "Secret")},
            kReplaceItems);

        ListOfFeaturesRef const defaults = integrator.GetDefaultSettings();
        defaults.GetBooleanFeature(kBooklet).SetValue(false);
        defaults.GetOptionFeature(kScaling).SetValue(ValueNamed(kScaling, "no-scale"));
        defaults.GetIntegerFeature(kPercentage).SetValue(100);
        defaults.GetOptionFeature(kWatermark).SetValue(noWatermark);

        // A booklet is folded at its short edge.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(kBooklet, EQUAL_TO, true),
            Condition(kSides, EQUAL_TO, ValueNamed(kSides, "two-sided-short-edge")),
            CT_INTERATTRIBUTE_RESTRICTION));
        if (!administratorsDefaults_.empty())
            integrator.GetAdvancedDefaultSettingsInterface().ImportOverriddenDefaults(
                kDefaults, AttributeBytesRawList(administratorsDefaults_));
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

private:
    ByteBuffer const administratorsDefaults_;
};

// What a host keeps where all users can read it.
ByteBuffer MakeDefaults(Host& administrator) {
    administrator.services.GetOptionFeature(kSides).SetValue("two-sided-long-edge");
    administrator.model.GetAdvancedDefaultSettingsInterface().MakeCurrentSettingsTheActiveDefaults(kDefaults);
    return administrator.services.GetAttributeBytesListTranslatorForDefaults(kDefaults)
        ->ExportSettings()
        .GetAttributeBytesRawListState();
}

// The driver makes booklets, scales and adds watermarks when it draws the pages: the job ticket doesn't have
// them. It has the PIN where the description says "ticket-attributes = all". For other printers, such as
// EC20, the PIN is an attribute of the job, as print.cpp writes it.
void PrintASecretBooklet(Host& driver) {
    FeatureServices& services = driver.services;
    services.GetBooleanFeature(kBooklet).SetValue(true);
    services.GetOptionFeature(kScaling).SetValue(ValueNamed(kScaling, "manual-scale"));
    services.GetIntegerFeature(kPercentage).SetValue(70);
    services.GetOptionFeature(kWatermark).SetValue("Secret");
    // Offered where the printer takes a PIN.
    services.GetOptionFeature(kJobType).SetValue(ValueNamed(kJobType, "secure-print"));
    services.GetBytesFeature(kPin).SetValue({"4711", 4});
    std::printf("A booklet is %s.\n", driver.Get(kSides).c_str());
}

// Its fields are settings, too. Each event names the size that the dialog was opened from.
void MakeASize(Host& driver) {
    FeatureIdWithContext const size{FeatureNamed("kdrv-effective-col"), kMediaCollection,
                                    FeatureNamed("kdrv-media-size-option")};
    FeatureServices& services = driver.services;
    services.ProcessEvent(EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, size));
    services.GetStringFeature(FeatureNamed("kdrv-media-size-custom-name")).SetValue("Poster");
    services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-width")).SetValue({280, kMillimetre});
    services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-length")).SetValue({400, kMillimetre});
    services.ProcessEvent(EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, size));
    std::printf("The job is printed on %s.\n",
                services.GetOptionFeature(size).GetValue().GetDisplayString().ToUtf8().c_str());
    // All printers of the user would offer it from now on.
    services.ProcessEvent(EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, size));
}

}  // namespace

int main(int argc, char** argv) {
    std::filesystem::path const folder(argc == 2 ? argv[1] : "");
    if (!ProductData(folder).IsInitialized()) {
        std::fprintf(stderr, "usage: driver FOLDER, which must describe a printer\n");
        return 2;
    }
    OwnSettings firstSettings;
    Host administrator(folder, "", {&firstSettings});
    OwnSettings settings(MakeDefaults(administrator));
    Host driver(folder, "", {&settings});
    std::printf("A new job is %s, and its watermark is %s.\n", driver.Get(kSides).c_str(),
                driver.Get(kWatermark).c_str());
    PrintASecretBooklet(driver);
    MakeASize(driver);
}
