/*
 * Reads the folder of a printer model into checked entries and answers typed questions from them.
 * Read tests each line of product.ini against kEntries and keeps either the value or a mistake.
 * The getters convert the kept text at each call, so to them a refused entry looks like a missing
 * one. Initialize chooses the folder, either by the installed printer or by the longest object
 * identifier that fits, and replaces the whole object. ProductStringLoader reads the numbered
 * texts from the same folder, and MappingData does the comparing of identifiers for Initialize.
 */
#include "base/product.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <span>
#include <sstream>

#include "base/number.h"
#include "base/textresources.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

namespace {

constexpr std::int32_t kNoValue = 5001;

constexpr char const *kValueTexts = "value-texts.ini", *kSettingTexts = "setting-texts.ini",
                     *kRuleTexts = "rule-texts.ini";
// A description may have these or not. Together with kNeededFiles they are all the names that
// FindMistakesInFolder accepts.
constexpr std::string_view kOtherFiles[] = {kValueTexts,       kSettingTexts,   kRuleTexts,
                                            "constraints.xml", "finishers.xml", "autoconfig.txt"};

// The number stays 0 where only the name counts, as with toner orders and flags.
struct Choice {
    std::string_view name;
    std::int32_t number = 0;
};

constexpr Choice kFamilies[] = {
    {"kdrv-quillon", 8430}, {"kdrv-brackwell", 8431}, {"kdrv-ravmon", 8432},
    {"kdrv-pellam", 8433},  {"kdrv-ombrel", 8434},    {"kdrv-sarrow", 11159},
};
constexpr Choice kCompanies[] = {{"kelvo", 8725}, {"norvkelvo", 8726}, {"brix", 8727}, {"malven", 8728}};
constexpr Choice kTonerOrders[] = {
    {"MonoSingleBlack"},  {"SpecialCaseMonoDoubleBlack"},
    {"ColorKKCMY_Order"}, {"Pellam_YMCKK"},
    {"ColorKYMC_Order"},  {"ColorKCMY_Order"},
    {"ColorCMYK _Order"}, {"ColorOnOff"},
    {"MonoOnOff"},        {"QuillonBW"},
    {"StatusButNoToner"}, {"NoMoreStatus"},
};
constexpr Choice kTicketAttributeTypes[] = {
    {"all", 1},
    {"inserts-exceptions", 2},
    {"covers-inserts-exceptions", 3},
    {"covers-inserts-exceptions-order-count", 4},
    {"inserts-exceptions-order-count", 5},
    {"covers-inserts-exceptions-account", 6},
};
constexpr Choice kFlags[] = {{"color-change-on-doc"}, {"tracks-jobs"}, {"pcl5-halftoning"}, {"wayfarer"}};

enum class Kind { kText, kNumber, kBits, kObjectIds, kOneOf, kSomeOf };

struct Entry {
    std::string_view name;
    Kind kind;
    std::span<Choice const> choices = {};
};

// Read refuses a name that isn't listed here, and the getters ask for entries by the same names,
// so a new or renamed entry needs a change in both places.
constexpr Entry kEntries[] = {
    {"model", Kind::kText},                       // the name that people know
    {"object-ids", Kind::kObjectIds},             // that devices of this model answer with
    {"family", Kind::kOneOf, kFamilies},          // of the device's controller
    {"company", Kind::kOneOf, kCompanies},        // whose name the device bears
    {"speed", Kind::kNumber},                     // pages a minute
    {"model-version", Kind::kNumber},             // counts changes of the model
    {"platform", Kind::kNumber},                  // version of the device's software, as in 3.8
    {"toner-order", Kind::kOneOf, kTonerOrders},  // which supply holds which toner
    {"ticket-level", Kind::kNumber},              // version of job tickets that the device reads
    {"ticket-attributes", Kind::kOneOf, kTicketAttributeTypes},  // what else it takes from them
    {"data-service", Kind::kText},                               // any text, when the device has this service
    {"model-key", Kind::kText},                                  // names the model in autoconfig.txt
    {"pack-version", Kind::kText},  // of the package that brought the description
    {"driver-bits", Kind::kBits},   // what the driver can do, as in 0x280
    {"flags", Kind::kSomeOf, kFlags},
};

// Compares the whole name, with case. An unknown name gives nullopt rather than 0, because 0 is
// also the number of choices that have none of their own.
std::optional<std::int32_t> Find(std::span<Choice const> choices, std::string_view name) {
    auto const found = std::ranges::find(choices, name, &Choice::name);
    return found == choices.end() ? std::nullopt : std::optional(found->number);
}

// Splits at white space of any length, so there are no empty words, and an empty text gives no
// words at all.
std::vector<std::string> Words(std::string_view text) {
    std::istringstream words{std::string(text)};
    return {std::istream_iterator<std::string>(words), {}};
}

// An empty text fails, which is why an empty number or a bare "0x" is refused.
bool IsMadeOf(std::string_view text, char const* characters) {
    return !text.empty() && text.find_first_not_of(characters) == text.npos;
}

// What the entry must be, unless the text is that.
std::string FindMistake(Entry const& entry, std::string const& text) {
    auto const isChoice = [&](std::string const& name) { return Find(entry.choices, name).has_value(); };
    std::string names;
    for (auto const& choice : entry.choices) (names += names.empty() ? "" : ", ") += choice.name;
    switch (entry.kind) {
        case Kind::kText:
            return {};
        case Kind::kNumber:
            // One point at most: 40 and 3.8 pass, 3.8.1 and -1 don't.
            return IsMadeOf(text, "0123456789.") && std::ranges::count(text, '.') <= 1 ? "" : "a number";
        case Kind::kBits:
            return text.starts_with("0x") && IsMadeOf(text.substr(2), "0123456789abcdefABCDEF")
                       ? ""
                       : "a number as 0x280";
        case Kind::kObjectIds:
            // With no words there is nothing to refuse, so an empty list passes; the same holds
            // for kSomeOf below.
            return std::ranges::all_of(Words(text),
                                       [](auto const& id) { return IsMadeOf(id, "0123456789."); })
                       ? ""
                       : "object identifiers as 1.3.6.1.4.1.32473.2, with blanks between them";
        case Kind::kOneOf:
            return isChoice(text) ? "" : "one of " + names;
        case Kind::kSomeOf:
            return std::ranges::all_of(Words(text), isChoice) ? "" : "some of " + names;
    }
    return {};
}

// Only the last part of the product code counts: "a/b" leads to products/b. Without a usable code
// the path is empty, which Read takes as no description.
std::filesystem::path FolderOf(platform::InstalledPrinter const& printer) {
    auto const code = std::filesystem::path(printer.product).filename();  // never a path of its own
    return code.empty() || code == ".." ? "" : platform::StateFolder() / "products" / code;
}

}  // namespace

ProductData::ProductData(void* printerHandle) { Initialize(printerHandle, "", kModelOfTheInstalledPrinter); }

ProductData::ProductData(std::filesystem::path folder) { Read(std::move(folder)); }

// The result is built in `found` and replaces this object only at the end. A failed search
// therefore leaves nothing of the former description, its mistakes or its identifier.
bool ProductData::Initialize(void* printerHandle, CKString const& sysObjectId, ProductModelEnum model) {
    auto const printer = platform::GetPrinter(printerHandle);
    ProductData found;
    if (printer) found.Read(FolderOf(*printer));
    if (model != kModelOfTheInstalledPrinter) {
        // If the folder can't be listed, the search goes on with the installed printer's own
        // description alone.
        auto products =
            platform::ListFolder(platform::StateFolder() / "products").value_or(platform::Paths());
        // The installed printer's folder goes first because a later identifier must be longer to
        // win, so it keeps a tie. It also comes up again in the list, which changes nothing for
        // the same reason. This must happen before `found` is emptied below.
        products.insert(products.begin(), found.GetFolder());
        found = {};
        std::size_t length = 0;
        for (auto const& folder : products) {
            ProductData product(folder);
            for (auto const& id : Words(product.Get("object-ids"))) {
                // Every identifier that fits is a beginning of the device's own, so the longer
                // text is the more exact one. For the device 1.3.6.1.4.1.32473.2.3, a model with
                // 1.3.6.1.4.1.32473.2 (19 characters) gives way to one with the full identifier
                // (21). The comma in front gives MappingData an empty model name.
                if (id.size() <= length || !MappingData("," + id).MatchesSysObjectId(sysObjectId)) continue;
                length = id.size();
                found = product;
            }
        }
        if (found.IsInitialized()) found.sysObjectId_ = sysObjectId;
    }
    // Set after the search, which has replaced `found`. The name and the installed code are thus
    // known even when no description fits.
    if (printer) {
        found.printerName_ = printer->name;
        found.installedProduct_ = FolderOf(*printer).filename().string();  // also one without description
    }
    *this = std::move(found);
    return IsInitialized();
}

// Adds to the entries and mistakes already there, so it is meant for a fresh object, as both
// callers have.
void ProductData::Read(std::filesystem::path folder) {
    std::error_code ignored;
    // folder_ stays empty here, and that alone makes IsInitialized false. A folder that exists but
    // has no readable product.ini still counts as a description, one without entries.
    if (!std::filesystem::is_directory(folder, ignored)) return;
    folder_ = std::move(folder);
    auto const file = folder_ / "product.ini";
    for (auto const& [number, name, value] : platform::ReadIniLines(platform::ReadFile(file).value_or(""))) {
        auto const tell = [&, line = number](std::string const& mistake) {
            mistakes_.push_back(file.string() + ":" + std::to_string(line) + ": " + mistake);
        };
        auto const entry = std::ranges::find(kEntries, name, &Entry::name);
        // The order of these tests matters: FindMistake needs a known entry and a value that is
        // there.
        if (entry == std::end(kEntries)) {
            tell("there is no entry " + name);
        } else if (!value) {
            tell(name + " has no value: write " + name + " = ...");
        } else if (auto const expected = FindMistake(*entry, *value); !expected.empty()) {
            tell(name + " is " + *value + ", but must be " + expected);
        } else {
            // When a name comes twice, the last acceptable line wins; a refused line doesn't
            // remove an earlier good one.
            entries_.insert_or_assign(name, *value);
        }
    }
}

std::string const& ProductData::Get(std::string_view entry) const {
    // Never destroyed, so the reference stays good even while the program ends. A reference to a
    // found entry lasts only until this object is changed or destroyed.
    static auto const* const none = new std::string;
    auto const found = entries_.find(entry);
    return found == entries_.end() ? *none : found->second;
}

// Looks for a whole word, so a longer flag that merely contains this name doesn't count.
bool ProductData::HasFlag(std::string_view flag) const {
    auto const flags = Words(Get("flags"));
    return std::ranges::find(flags, flag) != flags.end();
}

std::int32_t ProductData::GetControllerFamily() const {
    return Find(kFamilies, Get("family")).value_or(kNoValue);
}
std::int32_t ProductData::GetCompanyName() const {
    return Find(kCompanies, Get("company")).value_or(kNoValue);
}
std::int32_t ProductData::GetRatedSpeed() const { return Number(Get("speed")).GetIntValue(); }
std::int32_t ProductData::GetModelVersion() const { return Number(Get("model-version")).GetIntValue(); }
double ProductData::GetPlatformVersion() const { return Number(Get("platform")).GetDoubleValue(); }

std::uint64_t ProductData::GetDriverCapability(std::uint64_t mask) const {
    // Base 16 accepts the 0x in front. With 0x280 a mask of 0x80 gives 0x80 and a mask of 0x100
    // gives 0. A missing entry gives 0 for every mask.
    return std::strtoull(Get("driver-bits").c_str(), nullptr, 16) & mask;
}

CKString ProductData::GetInfo(ProductInfoEnum info) const {
    switch (info) {
        case kModelKey:
            return Get("model-key");
        case kTonerOrder:
            // The one text with a default; the others are empty when the entry is missing.
            return Get("toner-order").empty() ? "StatusButNoToner" : Get("toner-order");
        case kTicketAttributes:
            return Get("ticket-attributes");
        case kDataService:
            return Get("data-service");
        case kTicketLevel:
            return Get("ticket-level");
        case kPackVersion:
            return Get("pack-version");
    }
    // A number outside the enumeration gives an empty text as well.
    return {};
}

bool ProductData::IsAcceptableMinimumKCPTLevel(double level) const {
    // Levels compare as decimal numbers, not part by part: 1.10 equals 1.1 and lies below 1.9.
    return Number(Get("ticket-level")).GetDoubleValue() >= level;
}

std::int32_t ProductData::GetPrintKcptAttributesType(CKString const& ticketAttributes) {
    // The whole text must match, with case: "inserts-exceptions" gives 2, "Inserts-Exceptions"
    // gives 0.
    return Find(kTicketAttributeTypes, ticketAttributes.ToUtf8()).value_or(0);
}

CKString ProductData::GetPath(ProductFileEnum file) const {
    // With an empty folder the path would be relative, and a file in the current directory could
    // pass for the model's.
    if (folder_.empty()) return {};
    // Any number other than the first three leads to settings.ini.
    auto const path = folder_ / (file == kAutoConfigFile    ? "autoconfig.txt"
                                 : file == kConstraintsFile ? "constraints.xml"
                                 : file == kFinishersFile   ? "finishers.xml"
                                                            : "settings.ini");
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored) ? CKString(path.string()) : CKString();
}

bool ProductData::LoadFile(ProductFileEnum file, ByteBuffer& content) const {
    auto const path = GetPath(file);
    if (path.IsEmpty()) return false;
    auto const bytes = platform::ReadFile(path.ToUtf8());
    // `content` changes only on success, so a caller keeps what it had when the file is missing or
    // can't be read.
    if (bytes) content = ByteBuffer(bytes->data(), bytes->size());
    return bytes.has_value();
}

// Needs an object that describes a model, since every path is built on folder_. It reads the files
// anew and doesn't repeat what GetMistakes tells about product.ini.
std::vector<std::string> ProductData::FindMistakesInFolder() const {
    std::vector<std::string> mistakes;
    std::set<std::string> files;
    std::error_code ignored;
    // An error turns the iterator into the end, so an unreadable folder looks empty and its needed
    // files are told as missing.
    for (std::filesystem::directory_iterator file(folder_, ignored), end; file != end;
         file.increment(ignored))
        files.insert(file->path().filename().string());
    auto const tell = [&](std::string_view file, std::string const& mistake) {
        // Mistakes in a line bring their number right after the colon, those about a whole file
        // start with a blank: "value-texts.ini:12: this ..." and "settings.ini: there is ...".
        mistakes.push_back((folder_ / file).string() + ":" + mistake);
    };
    for (std::string_view const needed : kNeededFiles)
        if (!files.erase(std::string(needed))) tell(needed, " there is no such file");
    for (std::string const& file : files)
        if (!std::ranges::count(kOtherFiles, file)) tell(file, " descriptions have no such file");
    // Names must be digits because ProductStringLoader looks texts up by number. A file that is
    // missing reads as empty and brings no mistake here.
    for (char const* const file : {kValueTexts, kSettingTexts, kRuleTexts})
        for (auto const& line : platform::ReadIniLines(platform::ReadFile(folder_ / file).value_or("")))
            if (!IsMadeOf(line.name, "0123456789") || !line.value)
                tell(file, std::to_string(line.number) + ": this isn't a number with its text");
    for (char const* const file : {"product.ini", "settings.ini", kValueTexts, kSettingTexts, kRuleTexts})
        for (auto const& line : platform::ReadIniLines(platform::ReadFile(folder_ / file).value_or("")))
            if (std::string const text = line.value.value_or(""); CKString(text).ToUtf8() != text)
                tell(file, std::to_string(line.number) + ": this text isn't UTF-8");
    return mistakes;
}

ProductStringLoader::ProductStringLoader(ProductData const& product) {
    // Leaves all three tables empty, so every lookup fails, instead of reading files relative to
    // the current directory.
    if (product.GetFolder().empty()) return;
    valueTexts_ = platform::ReadIniFile(product.GetFolder() / kValueTexts);
    settingTexts_ = platform::ReadIniFile(product.GetFolder() / kSettingTexts);
    ruleTexts_ = platform::ReadIniFile(product.GetFolder() / kRuleTexts);
}

CKString ProductStringLoader::Find(platform::IniValues const& texts, std::uint32_t number) {
    // The keys are text, so a number must be written as to_string writes it: 6430 is found under
    // "6430" but not under "06430".
    auto const found = texts.find(std::to_string(number));
    return found == texts.end() ? CKString() : CKString(found->second);
}
CKString ProductStringLoader::GetStringForRule(std::uint32_t number) const {
    CKString const text = Find(ruleTexts_, number);
    // A rule whose text is empty counts as missing and gets the system's text too.
    return text.IsEmpty() ? TextResourceLoader::LoadStringW(number) : text;
}

MappingData::MappingData(CKString const& modelAndSysObjectId) {
    // In "Kelvo R418,1.3.6" the comma stands at 10, so the model is the first 10 characters and
    // the identifier starts at 11.
    int const comma = modelAndSysObjectId.ReverseFind(u',');  // a model's name may have commas too
    model_ = modelAndSysObjectId.Left(comma);
    sysObjectId_ = modelAndSysObjectId.Mid(comma + 1);
}

bool MappingData::MatchesModel(CKString const& model) const noexcept {
    // Without the first test, a device that gives no model would match a description without one.
    return !model.IsEmpty() && model.CompareNoCase(model_) == 0;
}

bool MappingData::MatchesSysObjectId(CKString const& sysObjectId) const noexcept {
    // An empty identifier begins every text and would match each device.
    if (sysObjectId_.IsEmpty() || !sysObjectId.StartsWith(sysObjectId_.View())) return false;
    int const length = sysObjectId_.GetLength();
    // What follows the common beginning must be a new part: 1.3.6.1.4.1.32473.2 matches itself and
    // 1.3.6.1.4.1.32473.2.3, but not 1.3.6.1.4.1.32473.25. The length is compared first, so the
    // index lies within the text.
    return sysObjectId.GetLength() == length || sysObjectId[length] == u'.';
}

}  // namespace drv
