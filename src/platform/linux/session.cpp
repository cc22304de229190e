#include "platform/session.h"

#include <grp.h>
#include <langinfo.h>
#include <locale.h>
#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <sstream>

#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/text.h"

namespace drv {
namespace platform {

namespace {

// From the locale's name: de_AT.UTF-8 gives de-AT.
std::string SystemLanguage() {
    for (char const* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        char const* const value = getenv(variable);
        if (!value || !*value) continue;
        std::string language(value);
        language.erase(std::min(language.find_first_of(".@"), language.size()));
        std::replace(language.begin(), language.end(), '_', '-');
        return language == "C" || language == "POSIX" ? "en-US" : language;
    }
    return "en-US";
}

std::string SystemDecimalMark() {
    locale_t const user = newlocale(LC_NUMERIC_MASK, "", nullptr);
    if (!user) return ".";
    std::string const mark = nl_langinfo_l(RADIXCHAR, user);
    freelocale(user);
    return mark;
}

bool SystemUsesEnglishPaperSizes() {
    constexpr int kLetterHeight = 279;  // mm
    locale_t const user = newlocale(LC_PAPER_MASK, "", nullptr);
    if (!user) return false;
    // The answer is a number in place of a text.
    auto const height =
        static_cast<int>(reinterpret_cast<std::intptr_t>(nl_langinfo_l(_NL_PAPER_HEIGHT, user)));
    freelocale(user);
    return height == kLetterHeight;
}

bool SystemUses24HourClock() {
    locale_t const user = newlocale(LC_TIME_MASK, "", nullptr);
    if (!user) return true;
    std::string_view const format = nl_langinfo_l(T_FMT, user);
    auto const shows = [format](char const* part) { return format.find(part) != format.npos; };
    bool const showsHalvesOfTheDay = shows("%r") || shows("%I") || shows("%l") || shows("%p");
    freelocale(user);
    return !showsHalvesOfTheDay;
}

std::string AccountName() {
    passwd entry;
    passwd* found = nullptr;
    char text[4096];
    getpwuid_r(geteuid(), &entry, text, sizeof text, &found);
    return found ? found->pw_name : "";
}

std::string GroupName(gid_t number) {
    group entry;
    group* found = nullptr;
    // The entry names all members, so some are long.
    for (std::vector<char> text(4096); text.size() <= 1 << 20; text.resize(text.size() * 4))
        if (getgrgid_r(number, &entry, text.data(), text.size(), &found) != ERANGE)
            return found ? found->gr_name : "";
    return "";
}

std::string ComputerName() {
    char name[256] = "";
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

Session ReadSession() {
    auto const values = ReadIniFile(StateFolder() / "session.ini");
    auto const read = [&values](char const* name, auto const& askSystem) -> std::string {
        auto const found = values.find(name);
        return found != values.end() ? found->second : askSystem();
    };
    auto const nothing = [] { return ""; };
    auto const paperUnits = [] { return SystemUsesEnglishPaperSizes() ? "inches" : "millimeters"; };
    auto const clock = [] { return SystemUses24HourClock() ? "24-hour" : "12-hour"; };
    auto const decimalMark = Utf16FromUtf8(read("decimal-mark", SystemDecimalMark));
    return {.language = read("language", SystemLanguage),
            .decimalMark = decimalMark.empty() ? u'.' : decimalMark[0],
            .usesEnglishPaperSizes = read("paper-units", paperUnits) == "inches",
            .uses24HourClock = read("clock", clock) != "12-hour",
            .isPrintSpooler = read("print-spooler", nothing) == "yes",
            .userName = read("user-name", AccountName),
            .domain = read("domain", ComputerName),
            .proxyConfigurationUrl = read("proxy-configuration-url", nothing),
            .proxy = read("proxy", nothing),
            .proxyBypass = read("proxy-bypass", nothing)};
}

}  // namespace

Session const& Session::Current() {
    static auto* const session = new Session(ReadSession());  // never destroyed: serves late statics too
    return *session;
}

std::vector<std::string> GetUserGroups() {
    std::vector<std::string> names;
    auto const values = ReadIniFile(StateFolder() / "session.ini");
    if (auto const given = values.find("groups"); given != values.end()) {
        std::istringstream list(given->second);
        for (std::string name; std::getline(list >> std::ws, name, ';');) names.push_back(name);
        return names;
    }
    std::vector<gid_t> numbers(static_cast<std::size_t>(std::max(getgroups(0, nullptr), 0)));
    int const count = getgroups(static_cast<int>(numbers.size()), numbers.data());
    numbers.resize(static_cast<std::size_t>(std::max(count, 0)));
    numbers.push_back(getegid());
    for (gid_t const number : numbers)
        if (auto const name = GroupName(number); !name.empty()) names.push_back(name);
    return names;
}

}  // namespace platform
}  // namespace drv
