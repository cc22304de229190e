// How much toner a printer has left.
#include "base/product.h"
#include "deviceinterface/snmpquestions.h"

namespace drv {

namespace {

// Which of the printer's supplies hold a toner; 0 stands for none.
struct Holder {
    // Says which member of TonerLevels to fill, so that one loop serves all colours. Unused places
    // of the array keep supply 0 and are skipped.
    std::int32_t TonerLevels::* toner = nullptr;
    std::int32_t supply = 0, secondSupply = 0;
};
struct TonerOrder {
    char const* key;
    Holder holders[4];
    bool isOnOff = false;  // the printer tells only whether there is any
};

// clang-format off
constexpr auto kCyan = &TonerLevels::cyan, kMagenta = &TonerLevels::magenta, kYellow = &TonerLevels::yellow,
               kBlack = &TonerLevels::black;
// Found by the key that the product data hold under kTonerOrder. With "ColorKKCMY_Order", for
// example, black is the sum of supplies 1 and 2, and cyan is supply 3.
constexpr TonerOrder kOrders[] = {
    {"MonoSingleBlack",            {{kBlack, 1}}},
    {"SpecialCaseMonoDoubleBlack", {{kBlack, 3, 4}}},
    {"ColorKKCMY_Order",           {{kBlack, 1, 2},   {kCyan, 3}, {kMagenta, 4}, {kYellow, 5}}},
    {"Pellam_YMCKK",               {{kBlack, 30, 31}, {kCyan, 4}, {kMagenta, 3}, {kYellow, 2}}},
    {"ColorKYMC_Order",            {{kBlack, 1},      {kCyan, 4}, {kMagenta, 3}, {kYellow, 2}}},
    {"ColorKCMY_Order",            {{kBlack, 1},      {kCyan, 2}, {kMagenta, 3}, {kYellow, 4}}},
    {"ColorCMYK _Order",           {{kBlack, 4},      {kCyan, 1}, {kMagenta, 2}, {kYellow, 3}}},
    {"ColorOnOff",                 {{kBlack, 1},      {kCyan, 2}, {kMagenta, 3}, {kYellow, 4}}, true},
    {"MonoOnOff",                  {{kBlack, 1}}, true},
};
// These two stay out of kOrders because the family is told apart by the first key alone: any other
// key leads to the colour order, whose own key is not compared.
constexpr TonerOrder kQuillonMono =  {"QuillonBW", {{kBlack, 1}}};
constexpr TonerOrder kQuillonColor = {"",          {{kBlack, 4}, {kCyan, 1}, {kMagenta, 2}, {kYellow, 3}}};
// clang-format on

constexpr std::int32_t kMissing = -1, kUnknown = -2, kSome = -3;

struct Supply {
    std::int64_t level, capacity;
};

// Two supplies of one toner count together where the printer knows how much is in both. Otherwise the one
// counts that is known to have more.
Supply Add(Supply const& one, Supply const& other) {
    // Levels and capacities are added before the share is taken: 3000 of 10000 and 5000 of 10000
    // make 8000 of 20000, which is 40 per cent.
    bool const areMeasured = one.level >= 0 && one.capacity > 0 && other.level >= 0 && other.capacity > 0;
    if (areMeasured) return {one.level + other.level, one.capacity + other.capacity};
    // A measured rest beats "some", "some" beats empty, and empty beats what can't be judged. With
    // -3 and 0 the result is -3, so the toner doesn't count as used up while one supply still has
    // some. On a tie the first one stays.
    auto const getRank = [](Supply const& supply) {
        if (supply.level > 0 && supply.capacity > 0) return 3;
        return supply.level == kSome ? 2 : supply.level == 0 ? 1 : 0;
    };
    return getRank(one) < getRank(other) ? other : one;
}

// What the printer can't tell leaves the last level as it was.
std::int32_t GetLevel(Supply const& supply, bool isOnOff, std::int32_t last) {
    if (supply.level == kMissing) return last;
    if (supply.level == kSome) return kSome;
    // Must come before the share is taken, as an on-off order asks for no capacity. Anything but 0
    // means here that there is toner, of an amount that nobody knows.
    if (isOnOff) return supply.level == 0 ? 0 : std::int32_t{kUnspecified};
    if (supply.level == kUnknown) return 0;
    return GetShare(supply.level, supply.capacity).value_or(last);
}

bool AskForSupplies(SnmpPrinter& printer, TonerOrder const& order, TonerLevels& toner) {
    std::vector<SimpleOID> objects;
    for (auto const& [unused, supply, secondSupply] : order.holders)
        for (std::int32_t const number : {supply, secondSupply}) {
            if (number == 0) continue;
            // The answers are taken back by position: for each supply the level, then its capacity
            // unless the order is on-off, and the first supply before the second. Whoever changes
            // this order must change takeSupply and the loop below alike.
            objects.push_back(Object("1.3.6.1.2.1.43.11.1.1.9.1.%d", number));
            if (!order.isOnOff) objects.push_back(Object("1.3.6.1.2.1.43.11.1.1.8.1.%d", number));
        }
    // Leaves before toner is touched, so a failed exchange keeps the old levels.
    if (!printer.Ask(objects)) return false;
    auto object = objects.begin();
    auto const takeNumber = [&] {
        SimpleOID const& answer = *object++;
        return answer.type == kSnmpNull ? kMissing : answer.number;
    };
    auto const takeSupply = [&] {
        // Taken in a statement of its own, since both calls of takeNumber move the same iterator
        // and the level comes first.
        std::int64_t const level = takeNumber();
        return Supply{level, order.isOnOff ? kMissing : takeNumber()};
    };
    // Starting from an empty value drops colours that this order doesn't have, while GetLevel can
    // still fall back on the old level of those it has.
    TonerLevels const last = std::exchange(toner, {});  // perhaps of a printer that had more colours
    for (auto const& [level, supply, secondSupply] : order.holders) {
        if (supply == 0) continue;
        Supply left = takeSupply();
        if (secondSupply != 0) left = Add(left, takeSupply());
        toner.*level = GetLevel(left, order.isOnOff, last.*level);
    }
    return true;
}

// Newer controllers of the family have shares ready. Four times 0 says that they don't know.
bool AskForQuillonShares(SnmpPrinter& printer, bool isMono, TonerLevels& toner) {
    constexpr double kFirstPlatform = 3.2;
    if (printer.GetProduct().GetPlatformVersion() < kFirstPlatform) return false;
    std::vector<SimpleOID> shares;
    // Black comes first, so that cutting the list to one leaves the right share for a mono
    // printer. TonerLevels has it last, hence the shifted indices further down.
    for (int const number : {5210, 5207, 5208, 5209})
        shares.push_back(Object("1.3.6.1.4.1.32473.8.53.13.2.1.6.1.251.%d", number));
    if (isMono) shares.resize(1);
    auto const isMissing = [](SimpleOID const& share) { return share.type == kSnmpNull; };
    if (!printer.Ask(shares) || std::ranges::any_of(shares, isMissing)) return false;
    if (isMono) {
        toner = {.black = shares[0].number};
        return true;
    }
    TonerLevels const told{shares[1].number, shares[2].number, shares[3].number, shares[0].number};
    // Answering false with toner untouched makes AskForToner go on to the supplies. A mono printer
    // has no such test: its 0 is taken as told.
    if (told == TonerLevels{0, 0, 0, 0}) return false;
    toner = told;
    return true;
}

}  // namespace

// Quillon printers are asked for ready shares first, whatever their key says; only when these fail
// does the key decide. "StatusButNoToner" counts as success and leaves toner as it was, whereas a
// key that is not in kOrders gives false without any exchange.
bool AskForToner(SnmpPrinter& printer, TonerLevels& toner) {
    CKString const key = printer.GetProduct().GetInfo(kTonerOrder);
    if (printer.GetFamily() == kQuillon) {
        bool const isMono = key == kQuillonMono.key;
        return AskForQuillonShares(printer, isMono, toner) || key == "StatusButNoToner" ||
               AskForSupplies(printer, isMono ? kQuillonMono : kQuillonColor, toner);
    }
    if (key == "StatusButNoToner") return true;
    auto const* const order =
        std::ranges::find_if(kOrders, [&](TonerOrder const& known) { return key == known.key; });
    return order != std::end(kOrders) && AskForSupplies(printer, *order, toner);
}

}  // namespace drv
