// What a host does from the start of a model to the job that it sends, in the order in which it must happen:
//
//   print examples/products/EC20
#include <cstdio>
#include <map>

#include "host.h"

using namespace drv;

namespace {

constexpr tagFeatureEnum kDocument = FeatureNamed("kdrv-application-col");  // has the size of its pages
constexpr tagFeatureEnum kPrinted = FeatureNamed("kdrv-effective-col");     // that on which they are printed
constexpr tagFeatureEnum kSizeName = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kLength = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kInstalled = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");

constexpr FeaturesParticipatingInFormatEnum kPreset = FPE_SAVED_SETTINGS_DOCUMENT_FEATURES;

void Show(Host& host, char const* after) {
    ListOfFeaturesRef const paper = host.services.GetListOfFeatures({kPrinted, kMediaCollection});
    Dimension width, length;
    paper.GetDimensionFeature({kSize, kWidth}).GetValue(width);
    paper.GetDimensionFeature({kSize, kLength}).GetValue(length);
    std::printf("%-12s%s, %g x %g mm, %s\n", after, host.Get({kPrinted, kMediaCollection, kSizeName}).c_str(),
                width.GetDoubleValue(kMillimetre), length.GetDoubleValue(kMillimetre),
                host.Get(kSides).c_str());
}

// Before anything else, and again with each document. Sizes of paper begin with the shorter side, also where
// the pages lie on the longer one.
void OpenDocument(Host& host, Dimension width, Dimension length) {
    if (length < width) std::swap(width, length);
    PageSizeDictionary::Entry const* const size = host.GetBestMatchPageSize(width, length, {}, {});
    ListOfFeaturesRef const paper = host.services.GetListOfFeatures({kDocument, kMediaCollection});
    TransactionRef const document = host.services.GetOpenDeviceTransactionRef();  // no undo takes it back
    MassSet together(host.services);
    paper.GetOptionFeature(kSizeName).SetValue(size ? size->GetValueId()
                                                    : ValueId(ValueNamed(kSizeName, "KelvoCustom")));
    paper.GetDimensionFeature({kSize, kWidth}).SetValue(width);
    paper.GetDimensionFeature({kSize, kLength}).SetValue(length);
    together.Close();
    Show(host, "document");
}

// What is loaded may ask for what this printer can't do.
void Validate(Host& host) {
    host.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
}

// The job goes back to the size of its document, unless "kdrv-honor-output-size" was
// "honor-last-output-size-true" when the preset was saved.
void LoadPreset(Host& host, ByteBuffer const& preset) {
    MassSet together(host.services);
    Load(host.services, kPreset, preset);
    host.services.ProcessEvent(EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
    together.Close();
    Validate(host);
    Show(host, "preset");
}

ByteBuffer WriteTicket(Host& host) {
    ByteBuffer ticket;
    host.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
        ->ExportToBuffer(ticket, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    return ticket;
}
void ReadTicket(Host& host, ByteBuffer const& ticket) {
    host.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
        ->ImportFromBuffer(ticket, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    Validate(host);
    Show(host, "job ticket");
}

// The printer has the sizes that it offers by name, whatever its limits are. The user's own, and those that a
// preset has brought along, are offered, too, but must lie within them.
bool HasPaper(Host& host) {
    ListOfFeaturesRef const paper = host.services.GetListOfFeatures({kPrinted, kMediaCollection});
    OptionFeatureRef const name = paper.GetOptionFeature(kSizeName);
    PageSizeTypeEnum const type = host.sizes.GetPageSizeEntryRef(name.GetValue()).GetType();
    if (name.GetOptionCapabilities().ValueIsSupported(name.GetValue()) &&
        type != PAGE_SIZE_TYPE_KELVO_CUSTOM && type != PAGE_SIZE_TYPE_TRANSIENT)
        return true;
    for (tagFeatureEnum const side : {kWidth, kLength}) {
        DimensionFeatureRef const setting = paper.GetDimensionFeature({kSize, side});
        Dimension length, shortest, longest;
        setting.GetRangeOfDimensionCapabilities().GetRangeValues(shortest, longest);
        if (setting.GetValue(length) && (length < shortest || longest < length)) return false;
    }
    return true;
}

// IPP has other words for some names, and other numbers for most finishings above 31. Folds are missing here.
std::string ToIpp(CKString const& name) {
    static std::map<std::string, std::string> const others{
        {"collated", "separate-documents-collated-copies"},
        {"uncollated", "separate-documents-uncollated-copies"},
        {"monochrome-grayscale", "monochrome"},
        {"standard", "4"},
        {"enhanced", "5"},
        {"automatic", "auto"},
        {"bypass-tray", "by-pass-tray"},
        {"page-overrides", "overrides"},
        {"90", "74"},   // two holes
        {"91", "78"},   // three
        {"92", "82"},   // four
        {"110", "13"},  // a booklet, folded and stapled
    };
    auto const other = others.find(name.ToUtf8());
    return other == others.end() ? name.ToUtf8() : other->second;
}

// A host adds the attribute to its request, with libcups for example.
void Write(std::string const& attribute, std::string const& value) {
    if (!value.empty()) std::printf("  %s=%s\n", attribute.c_str(), value.c_str());
}

// `pages`: the whole job, or the cover, exception or insert for which the collection stands.
void WritePages(Host& host, ListOfFeaturesRef const& pages, std::string const& collection = "") {
    std::pair<FeatureIdWithContext, char const*> const attributes[] = {
        {kSides, "sides"},
        {FeatureNamed("sheet-collate"), "multiple-document-handling"},
        {FeatureNamed("color-effects-type"), "print-color-mode"},
        {FeatureNamed("print-quality-level"), "print-quality"},
        {FeatureNamed("output-bin"), "output-bin"},
        {{kMediaCollection, FeatureNamed("media-type")}, "media-col/media-type"},
        {{kMediaCollection, FeatureNamed("media-color")}, "media-col/media-color"},
        {{kMediaCollection, FeatureNamed("input-tray")}, "media-col/media-source"},
    };
    // In place of the collection, paper may have a name, which stays as users have given it.
    Write(collection + "media",
          pages.GetOptionFeature(FeatureNamed("media")).GetValue().GetAsVraxString().ToUtf8());
    for (auto const& [setting, attribute] : attributes)
        Write(collection + attribute, ToIpp(pages.GetOptionFeature(setting).GetValue().GetAsVraxString()));
    if (!pages.GetListOfFeatures(kMediaCollection).IsSpecified()) return;  // named, or the job's paper
    // Paper without a size of its own has the job's. A job of mixed sizes has none.
    for (tagFeatureEnum const side : {kWidth, kLength}) {
        FeatureIdWithContext const path{kPrinted, kMediaCollection, kSize, side};
        Dimension length;
        if (pages.GetDimensionFeature(path).GetValue(length) ||
            host.services.GetDimensionFeature(path).GetValue(length))
            Write(collection + "media-col/media-size/" + ToIpp(FeatureId(side).GetAsVraxString()),
                  length.GetStringValue(kHundredthMillimetre).ToUtf8());
    }
}

// Covers, exceptions and inserts, unless the printer takes them from the job ticket.
void WriteSpecialPages(Host& host, bool hasTicket) {
    ListOfFeaturesCapability const job = host.services.GetFeatures().GetListOfFeaturesCapabilities();
    SpecialPagesServices& pages = host.services.GetSpecialPagesServices();
    SpecialPagesSummaryItemList rows;
    rows.PopulateFromSpecialPages({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
    while (rows.HasMoreItems()) {
        SpecialPageSummaryItem const& row = rows.GetNextItem();
        FeatureId const kind = row.GetSpecialPageItem().GetRootFeatureId();
        if (hasTicket && job.IsPrintedInKpif(kind)) continue;
        std::string const collection = ToIpp(kind.GetAsVraxString()) + "/";
        if (auto const* const insert = dynamic_cast<InsertSummaryItem const*>(&row)) {
            Write(collection + "insert-after-page-number", std::to_string(insert->GetAfterPage()));
            Write(collection + "insert-count", std::to_string(insert->GetQuantity()));
        } else if (ExceptionSummaryItem::IsAnInstanceOf(row)) {
            Write(collection + "pages", row.GetPagesControlString().ToUtf8());
        } else {
            std::string const type = host.Get({kind, FeatureNamed("cover-type")});
            Write(collection + "cover-type", type.empty() ? "print-none" : type);
        }
        WritePages(host, pages.GetSpecialPageFeatureRef(row), collection);
    }
}

void WriteJob(Host& host) {
    std::int32_t copies = 1;
    host.services.GetIntegerFeature(FeatureNamed("copies")).GetValue(copies);
    Write("copies", std::to_string(copies));
    Resolution dots;
    if (host.services.GetResolutionFeature(FeatureNamed("printer-resolution")).GetValue(dots))
        Write("printer-resolution",
              std::to_string(dots.GetCrossFeedValue()) + "x" + std::to_string(dots.GetFeedValue()) + "dpi");
    WritePages(host, host.services.GetFeatures());
    ListOfValuesRef const finishings = host.services.GetListOfValues(FeatureNamed("finishings"));
    for (unsigned i = 0; i < finishings.GetNumItems(); ++i)
        Write("finishings", ToIpp(finishings.GetOptionFeature(i).GetValue().GetAsVraxString()));
}

void Print(Host& host) {
    if (!HasPaper(host)) {
        std::printf("The printer doesn't take paper of this size.\n");
        return;
    }
    std::printf("job\n");
    // One of its own, also while a dialog has another one open.
    TransactionRef adjustments = host.services.GetOpenDeviceTransactionRef();
    host.services.GetSpecialPagesServices().MakePrintInstructionAdjustments();
    bool hasTicket = false;
    host.services.GetBooleanFeature(FeatureNamed("kdrv-print-kpif")).GetValue(hasTicket);
    WriteJob(host);
    WriteSpecialPages(host, hasTicket);
    if (hasTicket) {  // between a UEL and the document, all of it as "application/octet-stream"
        ByteBuffer ticket;
        host.services.GetKpifTranslator(FPE_KPIF_PRINT_FEATURES)
            ->ExportToBuffer(ticket, AttributeTranslatorForXml::E_EACH_LINE_STARTS_WITH_KCPT_PJL_COMMENT,
                             true);
        std::printf("%s@PJL ENTER LANGUAGE=PDF\n", std::string(ticket.View()).c_str());
    }
    adjustments.Close(false);  // they were for this job alone
}

}  // namespace

int main(int argc, char** argv) {
    std::filesystem::path const folder(argc == 2 ? argv[1] : "");
    if (!ProductData(folder).IsInitialized()) {
        std::fprintf(stderr, "usage: print FOLDER, which must describe a printer\n");
        return 2;
    }
    ByteBuffer properties, preset, ticket;  // a host has them in files
    {
        Host host(folder);
        OpenDocument(host, {8.5, kInch}, {11, kInch});
        host.services.RecordTransactions();  // from here on, the user can undo
        // What the user chooses.
        host.services.GetOptionFeature({kInstalled, kFinisher}).SetValue("office-finisher");
        host.services.GetOptionFeature({kPrinted, kMediaCollection, kSizeName}).SetValue("iso-a4");
        host.services.GetOptionFeature(kSides).SetValue("two-sided-long-edge");
        host.services.GetOptionFeature(FeatureNamed("finishings")).SetValue("20");  // replaces 3, none
        host.services.GetOptionFeature(FeatureNamed("kdrv-cover-options")).SetValue("cover-front-only");
        Show(host, "choices");
        preset = Save(host.services, kPreset);
        ticket = WriteTicket(host);
        properties = Save(host.services, kProperties);
    }
    Host host(folder, "", {}, properties);  // the next start
    OpenDocument(host, {250, kMillimetre}, {200, kMillimetre});
    host.services.RecordTransactions();
    std::printf("finisher    %s\n", host.Get({kInstalled, kFinisher}).c_str());
    LoadPreset(host, preset);
    OpenDocument(host, {8.5, kInch}, {11, kInch});
    ReadTicket(host, ticket);
    Print(host);
}
