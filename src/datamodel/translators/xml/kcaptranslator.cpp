/*
 * Reads and writes capabilities documents in parts, each made of a category name, a Settings
 * object and a filter that says what belongs to it. Export walks the parts from GetParts and lets
 * a writer put each one under its element. Import first asks GetRequestedParts whether the
 * document answers a narrower question, and otherwise takes the same parts as export. Each part
 * that is found gets an import state of its own. Only when all parts have been read are these
 * states reported, together with the version data of the document.
 */
#include "datamodel/translators/xml/kcaptranslator.h"

#include <deque>

#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "datamodel/translators/validation/capabilitiestransformer.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

constexpr char kRoot[] = "kcap";
constexpr char const* kCapabilities = "capabilities-attributes";
constexpr char const* kDefaults = "default-settings-attributes";
constexpr char const* kSupplementalDefaults = "supplemental-defaults";
constexpr char const* kPrinterDefaults = "printer-defaults";
constexpr char const* kCurrentSettings = "current-settings";
constexpr std::string_view kCategories[] = {kCapabilities, kDefaults, kSupplementalDefaults, kPrinterDefaults,
                                            kCurrentSettings};

constexpr XmlDocumentKind kKcap{
    .driverData = DriverVersionAttributes::KODD_KSDF,
    .emptyDocument =
        R"(<?xml version="1.0" encoding="utf-8"?><kcap vrax-version="2.07" version="3.0" xml:lang="en-US"> </kcap>)",
    .categories = kCategories,
};

constexpr tagFeatureEnum kOperationId = FeatureNamed("operation-id");
constexpr tagFeatureEnum kPrinterUri = FeatureNamed("printer-uri");
// Options are named by text, so the operations stand here as the decimal texts "10" and "11" and
// not as numbers.
constexpr tagValueEnum kGetJobs = ValueNamed(kOperationId, "10");
constexpr tagValueEnum kGetPrinterAttributes = ValueNamed(kOperationId, "11");
constexpr char const* kJobTemplate = "job-template";  // asks what a job can have

// Admits these settings with all that stands in them.
std::unique_ptr<AttributeFilter> MakeImportFilter(FeaturePolicies const& policies,
                                                  std::set<SettingIdWithContext::Element> settings) {
    auto filter = std::make_unique<CustomAttributeFilter>(policies, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    filter->SetImportRule({.settings = std::move(settings),
                           .match = CustomAttributeFilter::kSettingOrParent,
                           .onlySchemaSettings = true});
    return filter;
}

}  // namespace

// The base class gets a filter over the current settings, but export and import below work only
// with the filters of their parts. The copy of the destinations still holds references, so what is
// imported lands in the caller's Settings objects.
KcapTranslator::KcapTranslator(KcapContentsOfInterestEnum contents, Destinations const& destinations,
                               KcapFullyPopulateOnImportEnum population, Question question,
                               SpecialPagesServices const* specialPages)
    : AttributeTranslatorForXml(
          std::make_unique<AllFeaturesAttributeFilter>(destinations.currentSettings.GetFeaturePolicies(),
                                                       IOECONTEXT_INCLUSIVE, AttributeFilter::kSpecifiedOnly),
          destinations.currentSettings, kKcap, specialPages),
      contents_(contents),
      destinations_(destinations),
      population_(population),
      question_(std::move(question)) {}

// Builds the parts in the order in which export writes them. Every call makes new filters, which
// the returned parts own, so a part must live as long as anything that uses its filter. A value of
// contents_ outside the enumeration gives an empty list, with which nothing is written or read.
std::vector<KcapTranslator::Part> KcapTranslator::GetParts() const {
    std::vector<Part> parts;
    auto const add = [&](char const* category, Settings& settings, FeaturesParticipatingInFormatEnum set,
                         IncludeOrExcludeContextsEnum contexts) {
        parts.push_back({category, settings,
                         CreateAttributeFilter(settings.GetFeaturePolicies(), DM_MODE_DOCUMENT, set, contexts,
                                               IOEFE_INCLUSIVE)});
    };
    auto const addCapabilities = [&] {
        add(kCapabilities, destinations_.capabilities, FPE_DEVCAP_FEATURES, IOECONTEXT_INCLUSIVE);
    };
    auto const addDefaults = [&](char const* category, Settings& defaults) {
        add(category, defaults, FPE_DEVDEFAULTS_FEATURES, IOECONTEXT_INCLUSIVE);
    };
    auto const addCurrentSettings = [&](FeaturesParticipatingInFormatEnum set) {
        add(kCurrentSettings, destinations_.currentSettings, set, IOECONTEXT_EXCLUSIVE);
    };
    switch (contents_) {
        case EKCAP_DRIVER:
            addCapabilities();
            addDefaults(kDefaults, destinations_.defaults);
            addDefaults(kSupplementalDefaults, destinations_.supplementalDefaults);
            break;
        case EKCAP_PRINTER:
            addCapabilities();
            addDefaults(kPrinterDefaults, destinations_.printerDefaults);
            break;
        case EKCAP_PRINTER_STOCKS:
            addCurrentSettings(FPE_PRINTER_STOCK_LIST_FEATURES);
            break;
        case EKCAP_USER_STOCKS:
            addCurrentSettings(FPE_USER_STOCK_LIST_FEATURES);
            break;
        case EKCAP_KSDF:
            addCapabilities();
            // Without "job-template" among the names that the caller gave, one part takes all
            // features. With it, three parts share the current settings, and the import goes over
            // the same root once for each of them, with a different filter each time. Only the
            // caller's names count here, not those that the document tells.
            if (std::ranges::count(question_.requestedNames, kJobTemplate) == 0) {
                addCurrentSettings(FPE_ALL_FEATURES);
                break;
            }
            // What the printer has for jobs. The job itself is the user's.
            addCurrentSettings(FPE_DEVICE_FEATURES);
            addCurrentSettings(FPE_PRINTER_STOCK_LIST_FEATURES);
            parts.push_back({kCurrentSettings, destinations_.currentSettings,
                             MakeImportFilter(destinations_.currentSettings.GetFeaturePolicies(),
                                              {MakeShared<FeatureId>("image-overlay-database"),
                                               MakeShared<FeatureId>("max-recipients-col-supported")})});
            break;
    }
    return parts;
}

// What the printer was asked for: its jobs, or some attributes by name. Nothing when it was to tell all.
std::optional<std::vector<KcapTranslator::Part>> KcapTranslator::GetRequestedParts(
    DriverVersionAttributes const& version) const {
    // What the caller said goes before what the document tells. Operation and names fall back
    // separately: a caller may give names only and leave the operation to the document, or the
    // other way round.
    ValueId const operation =
        question_.operation == kUnspecified ? version.GetOperationId() : question_.operation;
    auto names = question_.requestedNames;
    bool const isGroupRequested =
        names.empty() ? version.IsGroupRequested() : DriverVersionAttributes::HasGroup(names);
    // An empty optional sends the caller on to GetParts. Operation "11" with a few plain names
    // goes on below, while the same operation with a group among the names doesn't, and neither
    // does any third operation. Operation "10" goes on with or without a group. An optional that
    // holds an empty list is something else: a selection in which nothing fits, for which the
    // import reads nothing.
    if (operation != kGetJobs && (operation != kGetPrinterAttributes || isGroupRequested)) return {};
    auto const ids = names.empty()
                         ? version.GetRequestedAttributes()
                         : DriverVersionAttributes::ProcessRequestedAttributeStringsToGetIds(names, {});

    FeaturePolicies const& policies = destinations_.currentSettings.GetFeaturePolicies();
    std::vector<Part> parts;
    if (operation == kGetJobs) {
        std::set<FeatureId> features;
        // Jobs are described by features alone, so capabilities among the requested attributes are
        // passed over here.
        for (auto const& id : ids)
            if (id->GetAttributeIdType() == AttributeId::kFeature) features.insert(id->GetFeatureEnum());
        auto filter =
            std::make_unique<GetJobsAttributeFilter>(policies, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
        filter->SetPrinterFeatures({kPrinterUri});
        filter->SetJobFeatures(std::move(features));
        // A group stands for more attributes than the names spell out, so the list of features set
        // before can't be the limit any more.
        if (isGroupRequested) filter->AdmitAllJobFeatures();
        parts.push_back({kCurrentSettings, destinations_.currentSettings, std::move(filter)});
        return parts;
    }
    // Capabilities and features go to different Settings objects, so the requested attributes are
    // divided by kind. One capability and two features give two parts, whose filters hold one and
    // two settings. If only features were asked for, there is no capabilities part at all, as an
    // empty set makes none.
    auto const addPart = [&](char const* category, Settings& settings, AttributeId::AttributeIdEnum kind) {
        std::set<SettingIdWithContext::Element> requested;
        for (auto const& id : ids)
            if (id->GetAttributeIdType() == kind) requested.insert(id->Clone());
        if (requested.empty()) return;
        parts.push_back({category, settings, MakeImportFilter(policies, std::move(requested))});
    };
    addPart(kCapabilities, destinations_.capabilities, AttributeId::kCapability);
    addPart(kCurrentSettings, destinations_.currentSettings, AttributeId::kFeature);
    return parts;
}

void KcapTranslator::ExportToDomDocument(KelvoDomDocument& document) const {
    // Whether a part holds defaults is told by the address of its Settings object. This needs
    // destinations that are distinct objects: defaults that shared theirs with the current
    // settings would count as current settings and be written without the special pages.
    for (Part const& part : GetParts())
        XmlSettingsWriter(
            part.settings, *part.filter, document.GetXmlDomDocument(),
            {.contexts = GetContexts(part), .specialPages = AreDefaults(part) ? GetSpecialPages() : nullptr})
            .ExportSettings([&](SettingId const&) {
                // Parts of the same category get the same element, because the document keeps its
                // parents by name. The three parts for "job-template" therefore all end up in one
                // current-settings element.
                return document.GetOrCreateParentElement(document.GetDocumentElement(), part.category);
            });
}

void KcapTranslator::ImportDomTreeIntoDestinations(XmlDomElement const& root,
                                                   DriverVersionAttributes const& version,
                                                   ImportOptions const& options) {
    ExecutionContextLifetime const context({31635, "KcapTranslator::ImportDomTreeIntoDestinations"});
    bool const hasParts = contents_ != EKCAP_KSDF;
    // Only documents with parts must have the right root. An answer from a printer is taken
    // whatever its root is called.
    if (hasParts && root.GetName() != kRoot)
        throw KpifParseException(KpifParseException::kUnreadable,
                                 "KcapTranslator::ImportDomTreeIntoDestinations",
                                 "capabilities: the document is something else");
    // This is asked for all contents and not for EKCAP_KSDF alone, so a selection can also replace
    // the usual parts of a document that has them.
    auto requestedParts = GetRequestedParts(version);
    bool const isSelection = requestedParts.has_value();
    std::vector<Part> const parts = isSelection ? std::move(*requestedParts) : GetParts();

    // A deque grows at its end without moving its elements, so each import state stays where it
    // was built until its report is made. The filters belong to the parts, which are declared
    // earlier and so outlive the states.
    std::deque<SingleSettingsImportState> imports;
    for (Part const& part : parts) {
        // In an answer without parts, every part reads the whole root and its filter picks out
        // what belongs to it. In the other documents, a part whose element is missing is skipped
        // before an import state is made, and its destination is left as it was.
        XmlDomNode const settings =
            hasParts ? root.FindNamedChildElementNode(part.category) : XmlDomNode(root);
        if (!settings.Exists()) continue;
        // A printer that tells how it is says nothing about all other settings.
        ImportOptions partOptions = options;
        // True only for a full answer from a printer. It is false for documents with parts, and
        // also for an answer to a request for single attributes.
        partOptions.isLaidOver = !hasParts && !isSelection;
        partOptions.areCapabilities = AreCapabilities(part);
        auto& import = imports.emplace_back(part.settings, *part.filter, partOptions);
        XmlSettingsReader(import, kCategories, GetContexts(part), !hasParts).ImportDomTree(settings);
        import.Complete();
        // Comes after Complete, so that the transformer starts from everything the document gave
        // for this part. It also gets the report of this import, which goes out below, so it has
        // to run before the reports.
        if (AreCapabilities(part) && population_ == EKCAP_FULLY_POPULATE_ON_IMPORT)
            CapabilitiesTransformer(part.settings, import.GetReport()).FullyPopulateCapabilities();
    }
    // The reports wait until all parts are read, so a failure in reporting one can't keep a later
    // part from being read. Try holds a failure back until Close, so the remaining reports are
    // still made. A failure in reading itself leaves at once, and then nothing is reported.
    FirstException failures;
    for (auto& import : imports) failures.Try([&] { Report(import, version); });
    failures.Close();
}

}  // namespace drv
