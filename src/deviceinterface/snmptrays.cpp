// Which trays a printer has, and what is in them.
#include "base/product.h"
#include "deviceinterface/snmpnames.h"
#include "deviceinterface/snmpquestions.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTrayStatus = FeatureNamed("tray-status");
constexpr tagValueEnum kNotReady = ValueNamed(kTrayStatus, "not-ready");
constexpr tagValueEnum kLow = ValueNamed(kTrayStatus, "low");
constexpr tagValueEnum kEmpty = ValueNamed(kTrayStatus, "empty");
constexpr tagValueEnum kReady = ValueNamed(kTrayStatus, "ready");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");

constexpr std::int32_t kUnknownLevel = -2, kSome = -3, kLittle = -5;

// A row of the standard table of inputs. Without a level there is some paper; what else the printer lacks is
// 0 or empty.
struct Input {
    std::int32_t status, level, capacity, dimensionUnit, crossFeed, feed, crossFeedDeclared, feedDeclared;
    CKString name, description, type, color;
    std::int32_t weight;
};

// Reads one row of the table, whose number comes from the identifier of the status that the walk
// has found. An empty result means that an exchange failed, not that the tray lacks something.
std::optional<Input> AskForInput(SnmpPrinter& printer, SimpleOID const& status) {
    auto const column = [row = GetRow(status)](int number) {
        return Object("1.3.6.1.2.1.43.8.2.1.%d.1.%d", number, row);
    };
    // The order is that of the members of Input, from level to name, and the result below relies
    // on it.
    SimpleOID usual[] = {column(10), column(9), column(3), column(7),
                         column(6),  column(5), column(4), column(13)};
    // Asked apart because one missing object makes Ask repeat its list one by one: a printer
    // without these columns then costs up to four more exchanges, not twelve.
    SimpleOID rare[] = {column(18), column(21), column(22), column(20)};
    if (!printer.Ask(usual) || !printer.Ask(rare)) return {};
    // A missing number would otherwise pass for level 0, and the tray for an empty one.
    if (usual[0].type == kSnmpNull) usual[0].number = kSome;
    return Input{status.number,   usual[0].number, usual[1].number, usual[2].number, usual[3].number,
                 usual[4].number, usual[5].number, usual[6].number, usual[7].text,   rare[0].text,
                 rare[1].text,    rare[2].text,    rare[3].number};
}

bool IsBetween(std::int32_t number, std::int32_t first, std::int32_t last) {
    return number >= first && number <= last;
}

// Fills in what both kinds of tray have in common. It looks up the type by the reported text, and
// only the name shown to users turns "Unknown" into "Plain Paper"; mediaName keeps the text as it
// came.
void SetPaper(Input const& input, CKString const& product, TrayState& tray) {
    tray.mediaName = input.type;
    if (!input.type.IsEmpty()) {
        tray.mediaType = ConvertSNMPTypeToTrayType(input.type);
        tray.mediaTypeName = input.type.CompareNoCase("Unknown") == 0 ? CKString("Plain Paper") : input.type;
    }
    constexpr std::int32_t kReportedInches = 3, kReportedMicrometres = 4;
    tray.dimensionUnits = input.dimensionUnit == kReportedInches        ? TrayState::kTenThousandthInches
                          : input.dimensionUnit == kReportedMicrometres ? TrayState::kMicrometres
                                                                        : TrayState::kUnusable;
    tray.crossFeedDimension = input.crossFeed;
    tray.feedDimension = input.feed;
    // Both declared dimensions are taken even if just one of the measured ones is below 1, so that
    // the pair comes from one source: 2970 by 0 is replaced as a whole.
    if (product == "4230" && (input.crossFeed < 1 || input.feed < 1)) {
        tray.crossFeedDimension = input.crossFeedDeclared;
        tray.feedDimension = input.feedDeclared;
    }
    bool const isUnknown = tray.crossFeedDimension == tray.feedDimension &&
                           (tray.feedDimension == kUnknownLevel || tray.feedDimension == kSome);
    if (isUnknown) tray.mediaSize = kUnspecified;
}

TrayState GetQuillonTray(Input const& input, CKString const& product) {
    constexpr std::int32_t kReportedLow = 50;
    TrayState tray;
    SetPaper(input, product, tray);
    // Only a type that was told but isn't in the vocabulary becomes stationery. With an empty text
    // the type stays unspecified.
    if (!input.type.IsEmpty() && tray.mediaType == kUnspecified)
        tray.mediaType = ValueNamed(kMediaType, "stationery");
    if (product == "7045" && tray.mediaType == ValueNamed(kMediaType, "cardstock-lightweight-glossy"))
        tray.mediaType = ValueNamed(kMediaType, "cardstock-glossy");
    tray.trayId = ConvertSNMPTrayIdToTrayId(input.name);
    tray.trayStatus = kReady;
    tray.level = kSome;
    // The order of the tests decides. A status from 16 to 31 outweighs any level, but one from 8
    // to 15 counts only if the level tells neither low nor empty: status 9 with level 0 gives
    // empty, status 9 with level 80 gives not ready. The level itself ends up as -3, -5 or 0, not
    // as a share.
    if (IsBetween(input.status, 16, 31)) {
        tray.trayStatus = kNotReady;
    } else if (input.level == kReportedLow) {
        tray.trayStatus = kLow;
        tray.level = kLittle;
    } else if (input.level == 0) {
        tray.trayStatus = kEmpty;
        tray.level = 0;
    } else if (IsBetween(input.status, 8, 15)) {
        tray.trayStatus = kNotReady;
    }
    return tray;
}

TrayState GetOtherTray(Input const& input, CKString const& product, tagValueEnum family) {
    constexpr std::int32_t kLowShare = 14;
    TrayState tray;
    SetPaper(input, product, tray);
    tray.trayId = ConvertSNMPTrayIdToTrayId(input.name);
    // The description is a second source, used only where the name gives no known tray.
    if (tray.trayId == kUnspecified) tray.trayId = ConvertSNMPTrayIdToTrayId(input.description);
    tray.mediaColor = ConvertSNMPColorToTrayColor(input.color);
    // Negative weights become 0, which WriteTray takes as not told.
    if (family == kRavmon) tray.mediaWeight = std::max(input.weight, 0);
    // Unknown stays -2, while a level without a usable capacity becomes -3. Otherwise it is a
    // share: 70 of 500 sheets give 14 and count as low, 75 give 15 and count as ready.
    tray.level =
        input.level == kUnknownLevel ? kUnknownLevel : GetShare(input.level, input.capacity).value_or(kSome);
    // The meaning of the status number depends on the family. For families other than these two it
    // has no influence on the tray.
    bool const isOutOfOrder = family == kRavmon ? IsBetween(input.status, 2, 4)
                                                : family == kBrackwell && (IsBetween(input.status, 16, 31) ||
                                                                           IsBetween(input.status, 48, 63));
    tray.trayStatus = isOutOfOrder                          ? kNotReady
                      : input.level == 0                    ? kEmpty
                      : IsBetween(tray.level, 1, kLowShare) ? kLow
                                                            : kReady;
    return tray;
}

}  // namespace

// Walks the status column to find the rows, and asks for the rest of each row on the way. The
// trays gather in a list of their own, so that the caller's list changes only when all of it was
// told.
bool AskForTrays(SnmpPrinter& printer, std::vector<TrayState>& trays) {
    CKString const product = printer.GetProduct().GetPrinterProductUniqueId();
    bool const isQuillon = printer.GetFamily() == kQuillon;
    std::size_t const most = isQuillon ? 9 : kMostTrays;
    std::vector<TrayState> found;
    SnmpWalk states = printer.Walk(u"1.3.6.1.2.1.43.8.2.1.11.1");
    // The count is tested before Next, so no further exchange takes place once the limit is
    // reached.
    while (SimpleOID const* const state = found.size() < most ? states.Next() : nullptr) {
        auto const input = AskForInput(printer, *state);
        if (!input) return false;
        found.push_back(isQuillon ? GetQuillonTray(*input, product)
                                  : GetOtherTray(*input, product, printer.GetFamily()));
    }
    // The loop ends in the same way whether the walk is over or broken off; without this test a
    // part of the trays would replace the full list.
    if (states.HasFailed() || found.empty()) return false;
    trays = std::move(found);
    return true;
}

}  // namespace drv
