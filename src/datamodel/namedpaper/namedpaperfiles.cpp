// The files in which papers are kept.
#include "base/criticalresource.h"
#include "base/executioncontext.h"
#include "base/simplefile.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/namedpaper/papermerge.h"
#include "datamodel/notifications/eventwithtextnotification.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/xml/kcaptranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "platform/files.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPrinterAddress = FeatureNamed("kdrv-device-bidi-ip-address");

std::filesystem::path GetFolder() { return platform::StateFolder() / "papers"; }
std::filesystem::path GetUserPapersFile() { return GetFolder() / "KlvUserStocks.kcp"; }
CKString GetText(std::filesystem::path const& file) { return file.u16string(); }

bool Exists(std::filesystem::path const& file) {
    std::error_code error;
    return std::filesystem::is_regular_file(file, error);
}

// Whoever replaces a file of papers, or sets one aside, holds the lock of this name.
constexpr char const* kWriters = "papers of a user";
bool Lock(KMutex& writers) { return writers.Lock(std::chrono::seconds(10)) == platform::LockResult::kOwned; }

// For somebody to mend: the next file of that name must not cost the user what he had.
void SetAside(std::filesystem::path const& file) {
    std::filesystem::path aside = file;
    aside += ".damaged";
    std::error_code error;
    std::filesystem::rename(file, aside, error);
}

// Other programs of the user may have written the file since this one read it.
ByteBuffer AddChangesOfOthers(std::filesystem::path const& file, ByteBuffer const& before,
                              ByteBuffer const& papers) {
    if (!Exists(file)) return papers;
    ByteBuffer inFile;
    SimpleFile(GetText(file)).ReadTheFile(inFile);
    if (inFile == before) return papers;
    try {
        return MergePapers(before, papers, inFile);
    } catch (ExceptionXml const&) {
        SetAside(file);
        return papers;
    }
}

}  // namespace

// While papers come from a file, undo doesn't take that for changes of the user.
class NamedPaperServices::Import {
public:
    explicit Import(NamedPaperServices& services)
        : services_(services),
          transaction_(services.components_.services.GetOpenDeviceTransactionRef()),
          massSet_(services.components_.services),
          silence_(std::in_place, services.components_.settings, true) {}
    ~Import() { services_.SetListsStale(); }
    Import(Import const&) = delete;
    Import& operator=(Import const&) = delete;

    void Close() {
        silence_.reset();
        massSet_.Close();
        transaction_.Close(true);
    }

private:
    NamedPaperServices& services_;
    TransactionRef transaction_;
    MassSet massSet_;
    std::optional<DisableSettingsNotifications> silence_;  // that the lists are new says it all
};

// Addresses have dots and colons. Anything that could lead elsewhere is no part of a name.
std::filesystem::path NamedPaperServices::GetPrinterPapersFile() const {
    CKString address;
    components_.settings.GetStringValue(FeatureIdWithContext(kPrinterAddress), address);
    if (address.IsEmpty()) return {};
    for (char const* const character : {".", "/", "\\"}) address.Replace(character, "_");
    return GetFolder() / ("KlvPrinterStocks_" + address.ToUtf8() + ".kcp");
}

bool NamedPaperServices::IsInSettings(bool isUserList) const {
    return arePapersImported_ && components_.settings.IsSpecified(paper::GetList(isUserList));
}

void NamedPaperServices::CompleteLoadedState() {
    areNamedPapersSupported_ = false;
    UpdateNamedPaperCapabilities();
}

// A damaged file isn't there any more afterwards, unless others have replaced it meanwhile. One that only
// can't be read now stays.
std::optional<ByteBuffer> NamedPaperServices::ImportPapers(std::filesystem::path const& file,
                                                           KcapTranslator& translator, EventId const& event) {
    ByteBuffer content;
    try {
        SimpleFile(GetText(file)).ReadTheFile(content);
        translator.ImportFromBuffer(content, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    } catch (ExceptionOperatingSystemFailure const&) {
        return {};
    } catch (KpifParseException const&) {
        KMutex writers(kWriters);
        if (Lock(writers) && platform::ReadFile(file) == content.View()) SetAside(file);
        return {};
    }
    components_.services.ProcessEvent(EventNotification(event));
    return content;
}

void NamedPaperServices::ValidateNamedPapersImported() {
    if (!areNamedPapersSupported_ || (IsInSettings(false) && IsInSettings(true))) return;
    ExecutionContextLifetime const context({31577, "NamedPaperServices::ValidateNamedPapersImported"});
    platform::DeleteUnfinished(GetFolder());
    Import import(*this);
    for (bool const isUserList : {false, true})
        if (auto const& list = GetListOf(isUserList).items; list && !IsInSettings(isUserList))
            list->RemoveAllListItems();
    if (std::filesystem::path const file = GetUserPapersFile(); !IsInSettings(true) && Exists(file))
        userPapersInFile_ =
            ImportPapers(file, *userPapersTranslator_, EVENT_USER_PAPER_IMPORT).value_or(ByteBuffer());
    if (std::filesystem::path const file = GetPrinterPapersFile(); !IsInSettings(false) && !file.empty())
        deviceNeedsToBeQueried_ =
            !Exists(file) || !ImportPapers(file, *printerPapersTranslator_, EVENT_PRINTER_PAPER_IMPORT);
    for (bool const isUserList : {false, true})
        if (FeatureIdWithContext const list = paper::GetList(isUserList);
            !components_.settings.IsSpecified(list))
            components_.settings.SetValue(list, std::make_unique<ListOfValues>());
    arePapersImported_ = true;
    import.Close();
}

void NamedPaperServices::RefreshPrinterPapers() {
    deviceNeedsToBeQueried_ = false;
    std::filesystem::path const file = GetPrinterPapersFile();
    if (file.empty()) return;
    ExecutionContextLifetime const context({31578, "NamedPaperServices::RefreshPrinterPapers"});
    platform::MakeFolder(GetFolder());
    auto const previous = platform::ReadFile(file);
    FirstException failure;
    failure.Try([&] {  // whoever asks the printer may delete the file first
        components_.services.ProcessEvent(
            EventWithTextNotification(EVENT_LOAD_NAMED_PAPER_FROM_DEVICE, GetText(file)));
    });
    bool isNew = false;
    if (Exists(file)) {
        Import import(*this);
        isNew = ImportPapers(file, *printerPapersTranslator_, EVENT_PRINTER_PAPER_IMPORT).has_value();
        import.Close();
    }
    if (!isNew && previous) platform::WriteFile(file, *previous);
    failure.Close();
}

// Without the papers of the file there is nothing to replace it with. Where it can't be written now, the
// dialog closes all the same. The next one that does tries again, or else the model's end.
void NamedPaperServices::ExportUserPaperChanges() try {
    if (!haveUserPapersChanged_ || !IsInSettings(true)) return;
    isExportDue_ = true;
    ExecutionContextLifetime const context({31576, "NamedPaperServices::ExportUserPaperChanges"});
    std::filesystem::path const file = GetUserPapersFile();
    platform::MakeFolder(GetFolder());
    ByteBuffer papers;
    userPapersTranslator_->ExportToBuffer(papers, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    KMutex writers(kWriters);
    if (!Lock(writers)) return;
    SimpleFile(GetText(file)).WriteTheFile(AddChangesOfOthers(file, userPapersInFile_, papers));
    userPapersInFile_ = std::move(papers);
    haveUserPapersChanged_ = isExportDue_ = false;
} catch (std::exception const&) {
}

}  // namespace drv
