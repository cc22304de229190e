// The rules that hold for a kind of printers, whatever their description states beside them.
#include "base/product.h"
#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "deviceinterface/productcodes.h"
#include "deviceinterface/productintegration.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kModel = FeatureNamed("kdrv-printer-model-id");
constexpr tagFeatureEnum kDriverPdl = FeatureNamed("kdrv-driver-pdl");
// The collection in which the binder stands; the rule on it uses the path of both.
constexpr tagFeatureEnum kInstalledOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kPerfectBinder = FeatureNamed("installable-perfect-binder-actual");
constexpr tagFeatureEnum kConfigurationFile = FeatureNamed("kdrv-dev-configuration-file");
constexpr tagFeatureEnum kConfigurationButton = FeatureNamed("kdrv-dev-generate-config-file-button");

constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kCollate = FeatureNamed("sheet-collate");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kSkipBlankPage = FeatureNamed("skip-blank-page");
constexpr tagFeatureEnum kWrapCover = FeatureNamed("wrap-cover-col");
constexpr tagFeatureEnum kFinishingsCol = FeatureNamed("finishings-col");
constexpr tagFeatureEnum kPerfectBinding = FeatureNamed("perfect-binding");
constexpr tagFeatureEnum kSeparators = FeatureNamed("separator-sheets");

constexpr tagFeatureEnum kColorSupported = FeatureNamed("color-supported");
constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kDisposition = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
// Addressed by its full path through job-save-disposition and save-info, which
// AddDeviceConstraints puts together once for the query and the rules.
constexpr tagFeatureEnum kForcedColor = FeatureNamed("force-color-pdl");
constexpr tagFeatureEnum kSyncBlackAndWhite = FeatureNamed("kdrv-sync-app-and-driver-black-and-white");

// What the application has set, in the terms of the operating system.
constexpr tagFeatureEnum kMsCopies = FeatureNamed("kdrv-ms-copies");
constexpr tagFeatureEnum kMsCollate = FeatureNamed("kdrv-ms-collation");
constexpr tagFeatureEnum kMsColor = FeatureNamed("kdrv-ms-color-mode");
constexpr tagFeatureEnum kMsColorChange = FeatureNamed("kdrv-unidrv-changecolormodeondoc");
constexpr tagFeatureEnum kMsHalftone = FeatureNamed("kdrv-ms-uni-halftone");
constexpr tagFeatureEnum kMsFonts = FeatureNamed("kdrv-ms-true-type-opt");
constexpr tagFeatureEnum kMsPsFonts = FeatureNamed("kdrv-ms-ps-true-type-dl-option");
constexpr tagFeatureEnum kMsPclFonts = FeatureNamed("kdrv-ms-uni-true-type-dl-option");

// All settings of a colour have the same values.
constexpr tagValueEnum kInColor = ValueNamed(kColor, "color");
constexpr tagValueEnum kInGray = ValueNamed(kColor, "monochrome-grayscale");

// Compared as whole texts with the identifier that the product states; the beginning of one
// doesn't match.
constexpr std::string_view kDevicesWithoutBinder[] = {
    "1.3.6.1.4.1.32473.8.62.1.30.2.7.1.1",
    "1.3.6.1.4.1.32473.8.62.1.30.2.8.1.1",
    "1.3.6.1.4.1.32473.8.62.1.30.2.9.1.1",
};

// Goes with a target as its options. Rules that don't name it keep the default behaviour.
constexpr DisableBehaviorEnum kHide = DBE_DISABLE_CONTROLS_AND_HIDE;

// While the trigger holds, the target must.
struct Rule {
    Condition trigger, target;
    ConstraintMkIIOptions options = {};
};
// Of several rules with one trigger.
struct Target {
    Condition condition;
    ConstraintMkIIOptions options = {};
};

// Hands rules to the integrator and keeps none itself. It holds a reference, so it must not
// outlive the integrator it was made from.
class Rules {
public:
    explicit Rules(SourceDataIntegratorInterfaces& integrator)
        : integrator_(integrator.GetConstraintsIntegrator()) {}

    void Add(Rule const& rule) {
        integrator_.AddConstraintDefinition(
            MakeShared<ConstraintMkIIDefinition>(rule.trigger, rule.target, rule.options));
    }
    void Add(Condition const& trigger, std::initializer_list<Target> targets) {
        // Makes a separate rule of each target, with the same trigger but its own options, so some
        // settings can be hidden while others under that trigger are not.
        for (auto const& [target, options] : targets) Add({trigger, target, options});
    }

private:
    IConstraintsIntegratorMkII& integrator_;
};

// Holds whatever the driver's language is, and without such a setting.
Condition Always() { return {kDriverPdl, NOT_EQUAL_TO, kUnspecified, CONDITION_TRUE_IF_FEATURE_UNSUPPORTED}; }

// The universal driver then knows nothing of the printer, so a job says as little as it can.
void AddRulesOfUnknownModel(Rules& rules) {
    // Obtained from the name of the model while running, unlike the other values, which are
    // constants.
    ValueId const unknown = ValueId::GetValueIdForStringValue(kModel, "kdrv-upd-fallback-kcpt");
    // Copies and collation are fixed twice, in the driver's setting and in the one that the
    // application sets. With only the first of them, the application's value would be left free.
    rules.Add({kModel, EQUAL_TO, ValSet({unknown.GetValueEnum()})},
              {
                  {{kMsFonts, EQUAL_TO, ValueNamed(kMsFonts, "ms-download")}},
                  {{kMsPsFonts, EQUAL_TO, ValueNamed(kMsPsFonts, "ms-native")}},
                  {{kMsPclFonts, EQUAL_TO, ValueNamed(kMsPclFonts, "ms-true-type")}},
                  {{kColor, EQUAL_TO, kInColor}, kHide},
                  {{kSides, EQUAL_TO, ValueNamed(kSides, "one-sided")}, kHide},
                  {{{kMediaCollection, kInputTray}, EQUAL_TO, ValueNamed(kInputTray, "automatic")}},
                  {{kBooklet, EQUAL_TO, false}},
                  {{kCopies, EQUAL_TO, 1}, kHide},
                  {{kMsCopies, EQUAL_TO, 1}, kHide},
                  {{kCollate, EQUAL_TO, ValueNamed(kCollate, "uncollated")}, kHide},
                  {{kMsCollate, EQUAL_TO, ValueNamed(kMsCollate, "uncollated")}, kHide},
              });
}

void AddRulesOfDevicesWithoutBinder(Rules& rules) {
    // The trigger always holds, so these settings never get a value on such devices. The binder is
    // the exception: it is an option that can be installed, and so it is set to "not-installed"
    // instead of being left unspecified.
    rules.Add(
        Always(),
        {
            {{kSkipBlankPage, EQUAL_TO, kUnspecified}, kHide},
            {{kWrapCover, EQUAL_TO, kUnspecified}, kHide},
            {{{kFinishingsCol, kPerfectBinding}, EQUAL_TO, kUnspecified}, kHide},
            {{kSeparators, EQUAL_TO, kUnspecified}, kHide},
            {{{kInstalledOptions, kPerfectBinder}, EQUAL_TO, ValueNamed(kPerfectBinder, "not-installed")},
             kHide},
        });
}

void AddRulesOfMonochromeDevices(Rules& rules) {
    // Under PostScript the two rules that use this don't apply, and neither the driver's colour
    // nor the application's is fixed to gray by them.
    Condition const isNotPostScript(kDriverPdl, NOT_EQUAL_TO, ValueNamed(kDriverPdl, "pdl-ps"));
    rules.Add({isNotPostScript, {kColor, EQUAL_TO, kInGray}});
    rules.Add({isNotPostScript, {kMsColor, EQUAL_TO, kInGray}});
    // Has the trigger that always holds, so the colour setting is hidden under PostScript, too,
    // where the rules above leave its value alone.
    rules.Add({Always(), Condition(DisableCondition(kColor, SET_INCLUDE, ValSet())), kHide});
}

// A saved job can be printed in colour later on, also when it is gray now.
void AddRulesOfSavedJobs(Rules& rules, FeatureIdWithContext const& forcedColor) {
    // Covers the job and its exceptions, so the colour of single pages counts as well as that of
    // the job.
    ConstrainableFeature const anyColor(kColor, ContextSet::AnyJobOrException());
    Condition const isSaved(kJobType, EQUAL_TO, ValueNamed(kJobType, "saved-print"));
    Condition const isGray(anyColor, EQUAL_TO, kInGray), isNotGray(anyColor, NOT_EQUAL_TO, kInGray);
    Condition const isColorForced(forcedColor, EQUAL_TO, kInColor);
    // The bar joins conditions that have to hold together: for a job that is saved and gray, the
    // forced colour must have some value, so that the choice is made.
    rules.Add({isSaved | isGray, {forcedColor, NOT_EQUAL_TO, kUnspecified}});
    // Once colour is chosen for the saved file, the application must not print in gray, or there
    // would be no colour to save.
    rules.Add({isSaved | isGray | isColorForced, {kMsColor, NOT_EQUAL_TO, kInGray}});
    // A saved job that isn't gray needs no choice: its forced colour has to be colour. The same
    // condition is a trigger in the rule above and the target here.
    rules.Add({isSaved | isNotGray, isColorForced});
}

// The application prints in the colours that the driver shows; if the user can decide on that, when he does.
void AddRulesOfSameColors(Rules& rules, bool canUserDecide) {
    // When the user can't decide, the condition is empty and adds nothing, so the driver's colour
    // alone is the trigger.
    Condition const isWanted =
        canUserDecide ? Condition(kSyncBlackAndWhite, EQUAL_TO, ValueNamed(kSyncBlackAndWhite, "sync-bw-on"))
                      : Condition();
    // Two rules, one for each value: gray in the driver asks for gray in the application, and
    // colour for colour.
    for (tagValueEnum const color : {kInGray, kInColor})
        rules.Add({Condition(kColor, EQUAL_TO, color) | isWanted, {kMsColor, EQUAL_TO, color}});
}

}  // namespace

// Reads the default settings, which must be in the integrator by then. The result starts as false,
// so a device counts as monochrome if GetValue leaves it untouched.
bool IsColorDevice(SourceDataIntegratorInterfaces& integrator) {
    bool isColorDevice = false;
    integrator.GetDefaultSettings().GetBooleanFeature(kColorSupported).GetValue(isColorDevice);
    return isColorDevice;
}

bool HasSameColorsAsApplications(ProductData const& product) {
    constexpr tagValueEnum kRavmon =
        ValueNamed(FeatureNamed("kdrv-printer-controller-family"), "kdrv-ravmon");
    CKString const code = product.GetPrinterProductUniqueId();
    // Any one of the three is enough to exclude a printer: either of the two codes or the family
    // of controllers.
    return code != "BAQU" && code != "BOSK" && product.GetControllerFamily() != kRavmon;
}

// Asks first what the printer supports, then adds the groups of rules that fit. The capabilities
// and defaults must therefore be integrated before this is called; those added later would not
// influence the choice.
void AddDeviceConstraints(SourceDataIntegratorInterfaces& integrator, ProductData const& product) {
    ICapabilitiesIntegrator const& capabilities = integrator.GetCapabilitiesIntegrator();
    FeatureIdWithContext const forcedColor{kDisposition, kSaveInfo, kForcedColor};
    bool const hasColorSetting = capabilities.IsSupported(kColor);
    bool const canForceColor = capabilities.IsSupported(forcedColor);
    bool const isColorDevice = IsColorDevice(integrator);
    std::string const code = product.GetPrinterProductUniqueId().ToUtf8();

    Rules rules(integrator);
    if (code == kFallbackProduct) AddRulesOfUnknownModel(rules);
    if (std::ranges::find(kDevicesWithoutBinder, product.GetSysObjectId().ToUtf8()) !=
        std::end(kDevicesWithoutBinder))
        AddRulesOfDevicesWithoutBinder(rules);
    // The model is tested once here, while colour support is also the trigger of the rule.
    if (isColorDevice && product.GetModelName() != "kdrv-upd-family_d")
        rules.Add({{kColorSupported, EQUAL_TO, true},
                   {kMsHalftone, EQUAL_TO, ValueNamed(kMsHalftone, "ms-normal")},
                   kHide});
    // This group and the next exclude each other, as one needs a monochrome device and the other a
    // colour device. Both need the colour setting, since their rules refer to it.
    if (!isColorDevice && hasColorSetting) AddRulesOfMonochromeDevices(rules);
    if (isColorDevice && hasColorSetting && canForceColor) AddRulesOfSavedJobs(rules, forcedColor);
    if (!product.AllowColorChangeOnDoc()) rules.Add({Always(), {kMsColorChange, EQUAL_TO, false}});
    // Applies to monochrome devices as well. There, gray in the driver leads to gray in the
    // application, which agrees with what AddRulesOfMonochromeDevices demands.
    if (HasSameColorsAsApplications(product))
        AddRulesOfSameColors(rules, product.IsAcceptableMinimumKCPTLevel(1.0));

    // The universal driver writes no configuration file.
    if (product.GetInstalledProductUniqueId() == kUniversalDriver)
        rules.Add(Always(), {{{kConfigurationFile, EQUAL_TO, kUnspecified}},
                             {{kConfigurationButton, EQUAL_TO, kUnspecified}}});
}

}  // namespace drv
