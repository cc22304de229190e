// What a host does from the start of a model to the job that it sends, in the order in which it must happen:
//
//   print examples/products/EC20
#include <algorithm>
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
constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagValueEnum kProof = ValueNamed(kJobType, "proof-print");
constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kAccount = FeatureNamed("job-account-id");
constexpr tagFeatureEnum kAccountUser = FeatureNamed("job-accounting-user-id");
constexpr tagFeatureEnum kHold = FeatureNamed("job-hold-until");
constexpr tagFeatureEnum kPin = FeatureNamed("job-password");
constexpr tagFeatureEnum kEncryption = FeatureNamed("job-password-encryption");

constexpr FeaturesParticipatingInFormatEnum kPreset = FPE_SAVED_SETTINGS_DOCUMENT_FEATURES;

// What makes a job one of its kind. A host that offers further kinds adds them.
constexpr std::pair<tagFeatureEnum, tagValueEnum> kKinds[] = {
    {FeatureNamed("proof-print"), kProof},
    {FeatureNamed("fax-out-col"), ValueNamed(kJobType, "fax")},
    {kPin, ValueNamed(kJobType, "secure-print")},
};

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

// Every job has defaults for faxes and proofs, and keeps its PIN when the user chooses another kind. A proof
// may be secret, too.
void TakeOutOtherKinds(Host& host) {
    ValueId const type = host.services.GetOptionFeature(kJobType).GetValue();
    for (auto const& [setting, itsType] : kKinds) {
        bool const isSecretProof = type == ValueId(kProof) && setting == kPin;
        if (type != ValueId(itsType) && !isSecretProof)
            host.services.GetFeature(setting)->SetIsSpecified(false);
    }
}

ByteBuffer WriteTicket(Host& host) {
    ByteBuffer ticket;
    TransactionRef adjustments = host.services.GetOpenDeviceTransactionRef();
    TakeOutOtherKinds(host);
    host.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES)
        ->ExportToBuffer(ticket, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    adjustments.Close(false);  // they were for this ticket alone
    return ticket;
}

// A ticket doesn't name the kind of its job. Of several, the first that the printer offers counts.
tagValueEnum FindKind(Host& host, ByteBuffer const& ticket) {
    OptionCapability const offered = host.services.GetOptionFeature(kJobType).GetOptionCapabilities();
    std::string const text(ticket.View());
    for (auto const& [setting, type] : kKinds) {
        std::string const element = '<' + FeatureId(setting).GetAsVraxString().ToUtf8();
        bool const isThere = std::ranges::any_of(std::string_view(" \t\r\n/>"), [&](char end) {
            return text.find(element + end) != text.npos;  // "job-password-encryption" is no PIN
        });
        if (isThere && offered.ValueIsSupported(type)) return type;
    }
    return ValueNamed(kJobType, "normal-print");
}

void ReadTicket(Host& host, ByteBuffer const& ticket) {
    TransactionRef const change = host.services.GetOpenTransactionRef();  // one undo takes back all of it
    auto const translator = host.services.GetKpifTranslator(FPE_KPIF_FILE_FEATURES);
    translator->GetAttributeFilter().Keep(kLeftAlone);
    translator->ImportFromBuffer(ticket, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    host.services.GetOptionFeature(kJobType).SetValue(FindKind(host, ticket));
    Validate(host);
    Show(host, "job ticket");
}

// Covers, exceptions and inserts.
template <class Function>
void ForEachSpecialPage(Host& host, Function function) {
    SpecialPagesServices& pages = host.services.GetSpecialPagesServices();
    SpecialPagesSummaryItemList rows;
    rows.PopulateFromSpecialPages({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
    while (rows.HasMoreItems()) {
        SpecialPageSummaryItem const& row = rows.GetNextItem();
        function(row, pages.GetSpecialPageFeatureRef(row));
    }
}

// The printer has the sizes that it offers by name, whatever its limits are. The user's own, and those that a
// preset has brought along, are offered, too, but must lie within them.
// `pages`: the whole job, or special pages, which may have no size of their own.
bool HasPaper(Host& host, ListOfFeaturesRef const& pages) {
    ListOfFeaturesRef const paper = pages.GetListOfFeatures({kPrinted, kMediaCollection});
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
        {"fast-draft", "3"},
        {"high-speed", "3"},
        {"standard", "4"},
        {"enhanced", "5"},
        {"highest-quality", "5"},
        {"automatic", "auto"},
        {"bypass-tray", "by-pass-tray"},
        {"high-capacity-feeder", "large-capacity"},
        {"stationery-pre-printed", "stationery-preprinted"},
        {"stationery-pre-punched", "stationery-prepunched"},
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

bool HasTicket(Host& host) {
    bool hasTicket = false;
    host.services.GetBooleanFeature(FeatureNamed("kdrv-print-kpif")).GetValue(hasTicket);
    return hasTicket;
}
// What the printer takes from the job ticket is no attribute, too, or 3 copies become 9.
bool IsInTicket(Host& host, FeatureId const& setting) {
    return HasTicket(host) &&
           host.services.GetFeatures().GetListOfFeaturesCapabilities().IsPrintedInKpif(setting);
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

void WriteSpecialPages(Host& host) {
    ForEachSpecialPage(host, [&](SpecialPageSummaryItem const& row, ListOfFeaturesRef const& pages) {
        FeatureId const kind = row.GetSpecialPageItem().GetRootFeatureId();
        if (IsInTicket(host, kind)) return;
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
        WritePages(host, pages, collection);
    });
}

// Who pays for the job, who gets it, and when.
void WriteAccess(Host& host) {
    for (tagFeatureEnum const setting : {kAccount, kAccountUser}) {
        CKString account;
        if (!IsInTicket(host, setting) && host.services.GetStringFeature(setting).GetValue(account))
            Write(FeatureId(setting).GetAsVraxString().ToUtf8(), account.ToUtf8());
    }
    if (!IsInTicket(host, kHold) && host.services.GetOptionFeature(kHold).IsSpecified())
        Write("job-hold-until", host.Get(kHold));
    ByteBuffer pin;
    if (IsInTicket(host, kPin) || !host.services.GetBytesFeature(kPin).GetValue(pin)) return;
    Write("job-password", std::string(pin.View()));
    bool const isEncrypted = host.services.GetOptionFeature(kEncryption).IsSpecified();
    Write("job-password-encryption", isEncrypted ? host.Get(kEncryption) : "none");
}

void WriteJob(Host& host) {
    if (IsInTicket(host, kCopies)) return;  // as is all the rest
    std::int32_t copies = 1;
    host.services.GetIntegerFeature(kCopies).GetValue(copies);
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
    bool hasPaper = HasPaper(host, host.services.GetFeatures());
    ForEachSpecialPage(host, [&](auto const&, ListOfFeaturesRef const& pages) {
        hasPaper = hasPaper && HasPaper(host, pages);
    });
    if (!hasPaper) {
        std::printf("The printer doesn't take paper of this size.\n");
        return;
    }
    std::printf("job\n");
    // One of its own, also while a dialog has another one open.
    TransactionRef adjustments = host.services.GetOpenDeviceTransactionRef();
    host.services.GetSpecialPagesServices().MakePrintInstructionAdjustments();
    TakeOutOtherKinds(host);
    WriteAccess(host);
    WriteJob(host);
    WriteSpecialPages(host);
    if (HasTicket(host)) {
        // Between a UEL and the document. All of it is "application/octet-stream" for the printer itself, and
        // "application/vnd.cups-raw" for a queue of CUPS, which would print the ticket's text otherwise.
        ByteBuffer ticket;
        host.services.GetKpifTranslator(FPE_KPIF_PRINT_FEATURES)
            ->ExportToBuffer(ticket, AttributeTranslatorForXml::E_EACH_LINE_STARTS_WITH_KCPT_PJL_COMMENT,
                             true);
        std::printf("%s@PJL ENTER LANGUAGE=PDF\n", std::string(ticket.View()).c_str());
    }
    // They were for this job alone. What may throw, such as sending it, comes after this, or they stay.
    adjustments.Close(false);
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
        // What the user chooses. Not every printer makes proofs.
        host.services.GetOptionFeature(kJobType).SetValue("proof-print");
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
