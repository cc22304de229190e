#include "deviceinterface/snmpnames.h"

#include <span>

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTrayName = FeatureNamed("tray-name");

consteval tagValueEnum Type(std::string_view name) { return ValueNamed(FeatureNamed("media-type"), name); }
consteval tagValueEnum Color(std::string_view name) { return ValueNamed(FeatureNamed("media-color"), name); }
consteval tagValueEnum Tray(std::string_view name) { return ValueNamed(kTrayName, name); }

struct Name {
    char const* text;
    tagValueEnum value;
};

// clang-format off
constexpr Name kTypes[] = {
    {"2nd Side",                      Type("stationery-reloaded")},
    {"Archival",                      Type("archival")},
    {"Archive",                       Type("archival")},
    {"Bond",                          Type("bond")},
    {"Card Stock",                    Type("cardstock")},
    {"CardStock",                     Type("cardstock")},
    {"Colored Paper",                 Type("stationery-colored")},
    {"Cotton",                        Type("cotton")},
    {"Custom Type 1",                 Type("custom1")},
    {"Custom Type 2",                 Type("custom2")},
    {"Custom Type 3",                 Type("custom3")},
    {"Custom Type 4",                 Type("custom4")},
    {"Custom Type 5",                 Type("custom5")},
    {"Custom Type 6",                 Type("custom6")},
    {"Custom Type 7",                 Type("custom7")},
    {"Custom 1",                      Type("custom1")},
    {"Custom 2",                      Type("custom2")},
    {"Custom 3",                      Type("custom3")},
    {"Custom 4",                      Type("custom4")},
    {"Custom 5",                      Type("custom5")},
    {"Custom 6",                      Type("custom6")},
    {"Custom 7",                      Type("custom7")},
    {"Custom1",                       Type("custom1")},
    {"Custom2",                       Type("custom2")},
    {"Custom3",                       Type("custom3")},
    {"Custom4",                       Type("custom4")},
    {"Custom5",                       Type("custom5")},
    {"Custom6",                       Type("custom6")},
    {"Custom7",                       Type("custom7")},
    {"customPaper()",                 Type("custom1")},
    {"customPaper2()",                Type("custom2")},
    {"customPaper3()",                Type("custom3")},
    {"customPaper4()",                Type("custom4")},
    {"customPaper5()",                Type("custom5")},
    {"coated",                        Type("cardstock-lightweight-glossy")},
    {"coated(reverse)",               Type("cardstock-lightweight-glossy-reloaded")},
    {"coated1A",                      Type("stationery-glossy-a")},
    {"coated1B",                      Type("stationery-glossy-b")},
    {"coated2",                       Type("cardstock-glossy")},
    {"coated2(reverse)",              Type("cardstock-glossy-reloaded")},
    {"coated3",                       Type("cardstock-heavyweight-glossy")},
    {"coated3A",                      Type("cardstock-heavyweight-glossy")},
    {"coated3(reverse)",              Type("cardstock-heavyweight-glossy-reloaded")},
    {"Drilled",                       Type("stationery-pre-punched")},
    {"Extra Thick Card Stock",        Type("cardstock-extra-heavyweight")},
    {"Envelope",                      Type("envelope")},
    {"Envelopes",                     Type("envelope")},
    {"extraheavyplus",                Type("extra-heavyweight-plus")},
    {"extraheavyplus2",               Type("extra-heavyweight-side2")},
    {"extraheavyglossy",              Type("cardstock-extra-heavyweight-glossy")},
    {"extraheavyglossy2",             Type("cardstock-extra-heavyweight-glossy")},
    {"extraheavylabels",              Type("labels-extra-heavyweight")},
    {"fineQuality",                   Type("bond")},
    {"fineQuality(heavyWeight2)",     Type("bond-heavyweight")},
    {"full cut tab",                  Type("full-cut-tabs")},
    {"Glossy Coated Paper",           Type("stationery-glossy")},
    {"Glossy Paper",                  Type("stationery-glossy")},
    {"Heavy Plain Paper",             Type("stationery-heavyweight")},
    {"heavylabels",                   Type("labels-heavyweight")},
    {"Heavyweight",                   Type("stationery-heavyweight")},
    {"heavyWeight(reverse)",          Type("stationery-heavyweight-reloaded")},
    {"heavyWeight2",                  Type("cardstock")},
    {"heavyWeight2(reverse)",         Type("cardstock-reloaded")},
    {"heavyWeight3",                  Type("cardstock-heavyweight")},
    {"heavyWeight3(reverse)",         Type("cardstock-heavyweight-reloaded")},
    {"heavyWeight4",                  Type("cardstock-extra-heavyweight")},
    {"heavyWeight4(reverse)",         Type("cardstock-extra-heavyweight-reloaded")},
    {"heavyWeightS1",                 Type("cardstock-s1")},
    {"heavyWeightS2",                 Type("cardstock-heavyweight-s1")},
    {"heavyglossy",                   Type("heavyweight-gloss")},
    {"heavyglossy2",                  Type("heavyweight-gloss-side2")},
    {"heavyside2",                    Type("heavyweight-side2")},
    {"Letterhead",                    Type("stationery-letterhead")},
    {"Light Plain Paper",             Type("stationery-lightweight")},
    {"Label",                         Type("labels")},
    {"Labels",                        Type("labels")},
    {"Labels1",                       Type("labels")},
    {"Labels2",                       Type("labels-heavyweight")},
    {"Labels3",                       Type("labels-extra-heavyweight")},
    {"lightcardstock",                Type("lightweight-cardstock")},
    {"lightcardstock2",               Type("lightweight-cardstock-side2")},
    {"lightWeight",                   Type("stationery-lightweight")},
    {"lightglossy",                   Type("stationery-lightweight-glossy")},
    {"lightglossy2",                  Type("stationery-lightweight-glossy-reloaded")},
    {"lightweight glossy",            Type("stationery-lightweight-glossy")},
    {"lightweight glossy side 2",     Type("stationery-lightweight-glossy-reloaded")},
    {"lightweight card stock",        Type("cardstock-lightweight")},
    {"lightweight card stock side 2", Type("cardstock-lightweight-reloaded")},
    {"Paper",                         Type("stationery")},
    {"Plain",                         Type("stationery")},
    {"Plain Paper",                   Type("stationery")},
    {"Photo Paper",                   Type("photographic")},
    {"Prepunched",                    Type("stationery-pre-punched")},
    {"Punched",                       Type("stationery-pre-punched")},
    {"pre-punched",                   Type("stationery-pre-punched")},
    {"pre-punchedHeavyWeight1",       Type("cardstock-lightweight-pre-punched")},
    {"pre-punchedHeavyWeight2",       Type("cardstock-pre-punched")},
    {"pre-punchedHeavyWeight3",       Type("cardstock-heavyweight-pre-punched")},
    {"Pre printed",                   Type("stationery-pre-printed")},
    {"Preprinted",                    Type("stationery-pre-printed")},
    {"Pre-printed",                   Type("stationery-pre-printed")},
    {"preprintedS1",                  Type("stationery-pre-printed-s1")},
    {"preprintedLightWeight",         Type("stationery-lightweight-pre-printed")},
    {"preprintedHeavyWeight1",        Type("stationery-heavyweight-pre-printed")},
    {"preprintedHeavyWeight1S1",      Type("stationery-heavyweight-pre-printed-s1")},
    {"preprintedHeavyWeight2",        Type("cardstock-pre-printed")},
    {"preprintedHeavyWeight2S1",      Type("cardstock-pre-printed-s1")},
    {"Pre-Cut Tabs",                  Type("pre-cut-tabs")},
    {"precuttabs",                    Type("pre-cut-tabs")},
    {"PreCut Tab",                    Type("pre-cut-tabs")},
    {"Postcard",                      Type("cardstock-postcard")},
    {"reverse",                       Type("stationery-reloaded")},
    {"reverseS1",                     Type("stationery-reloaded-s1")},
    {"roughSurface",                  Type("stationery-rough-surface")},
    {"recycled",                      Type("stationery-recycled")},
    {"recycledS1",                    Type("stationery-recycled-s1")},
    {"special",                       Type("special")},
    {"standard",                      Type("stationery")},
    {"stationery",                    Type("stationery")},
    {"stationery(letterhead)",        Type("stationery-letterhead")},
    {"stationery(color)",             Type("stationery-colored")},
    {"stationeryB",                   Type("stationery2")},
    {"stationeryS1",                  Type("stationery-s1")},
    {"Tabs",                          Type("tab-stock")},
    {"tabHeavyWeight1",               Type("pre-cut-tabs")},
    {"tabHeavyWeight2",               Type("cardstock-pre-cut-tabs")},
    {"tabHeavyWeight3",               Type("cardstock-heavyweight-pre-cut-tabs")},
    {"tabHeavyWeight4",               Type("cardstock-extra-heavyweight-pre-cut-tabs")},
    {"tackFilm",                      Type("self-adhesive")},
    {"transferpaper",                 Type("fabric-transfer")},
    {"Thick Card Stock",              Type("cardstock-heavyweight")},
    {"Thin Card Stock",               Type("cardstock-lightweight")},
    {"Thin Glossy Paper",             Type("thin-glossy")},
    {"Thick Glossy Paper",            Type("thick-glossy")},
    {"Transparency",                  Type("transparency")},
    {"other",                         Type("other")},
};

constexpr Name kColors[] = {
    {"System-Default", Color("system-default")},
    {"white",          Color("white")},
    {"yellow",         Color("yellow")},
    {"pink",           Color("pink")},
    {"green",          Color("green")},
    {"goldenrod",      Color("goldenrod")},
    {"clear",          Color("no-color")},
    {"transparent",    Color("no-color")},
    {"buff",           Color("buff")},
    {"blue",           Color("blue")},
    {"red",            Color("red")},
    {"ivory",          Color("ivory")},
    {"gray",           Color("gray")},
    {"orange",         Color("orange")},
    {"custom1",        Color("custom1")},
    {"custom2",        Color("custom2")},
    {"custom3",        Color("custom3")},
    {"custom4",        Color("custom4")},
    {"custom5",        Color("custom5")},
    {"custom6",        Color("custom6")},
    {"custom7",        Color("custom7")},
    {"other",          Color("other")},
};

// Units with trays of their own: what the unit itself is, and its first to fourth tray.
struct Unit {
    char const* text;
    tagValueEnum value;
    tagValueEnum trays[4];
};
constexpr Unit kUnits[] = {
    {"finisher a", Tray("kdrv-tray1-finisher-a"), {Tray("kdrv-tray1-finisher-a")}},
    {"feeder 1",   Tray("feeder-1"),              {Tray("kdrv-tray1-feed1"), Tray("kdrv-tray2-feed1"), Tray("kdrv-tray3-feed1"), Tray("kdrv-tray4-feed1")}},
    {"feeder 2",   Tray("feeder-2"),              {Tray("kdrv-tray1-feed2"), Tray("kdrv-tray2-feed2"), Tray("kdrv-tray3-feed2"), Tray("kdrv-tray4-feed2")}},
    {"feeder 3",   Tray("feeder-3"),              {Tray("kdrv-tray1-feed3"), Tray("kdrv-tray2-feed3"), Tray("kdrv-tray3-feed3"), Tray("kdrv-tray4-feed3")}},
    {"feeder 4",   Tray("feeder-4"),              {Tray("kdrv-tray1-feed4"), Tray("kdrv-tray2-feed4"), Tray("kdrv-tray3-feed4"), Tray("kdrv-tray4-feed4")}},
    {"feeder 5",   Tray("feeder-5"),              {Tray("kdrv-tray1-feed5"), Tray("kdrv-tray2-feed5"), Tray("kdrv-tray3-feed5"), Tray("kdrv-tray4-feed5")}},
    {"feeder 6",   Tray("feeder-6"),              {Tray("kdrv-tray1-feed6"), Tray("kdrv-tray2-feed6"), Tray("kdrv-tray3-feed6"), Tray("kdrv-tray4-feed6")}},
    {"feeder 7",   Tray("feeder-7"),              {Tray("kdrv-tray1-feed7"), Tray("kdrv-tray2-feed7"), Tray("kdrv-tray3-feed7"), Tray("kdrv-tray4-feed7")}},
    {"feeder 8",   Tray("feeder-8"),              {Tray("kdrv-tray1-feed8"), Tray("kdrv-tray2-feed8"), Tray("kdrv-tray3-feed8"), Tray("kdrv-tray4-feed8")}},
    {"inserter a", Tray("kdrv-inserter-a"),       {Tray("kdrv-tray1-insert-a"), Tray("kdrv-tray2-insert-a"), Tray("kdrv-tray3-insert-a"), Tray("kdrv-tray4-insert-a")}},
    {"inserter b", Tray("kdrv-inserter-b"),       {Tray("kdrv-tray1-insert-b"), Tray("kdrv-tray2-insert-b"), Tray("kdrv-tray3-insert-b"), Tray("kdrv-tray4-insert-b")}},
};

// A name may hold several of these: the first one counts.
constexpr Name kTrays[] = {
    {"envelope feeder", tagValueEnum{7125}},
    {"bypass tray",     Tray("bypass-tray")},
    {"mp tray",         Tray("bypass-tray")},
    {"tray 1 (bypass)", Tray("bypass-tray")},
    {"tray 4 (bypass)", Tray("bypass-tray")},
    {"tray 5 (bypass)", Tray("bypass-tray")},
    {"tray5 (bypass)",  Tray("bypass-tray")},
    {"tray 1",          Tray("tray-1")},
    {"tray 2",          Tray("tray-2")},
    {"tray 3",          Tray("tray-3")},
    {"tray 4",          Tray("tray-4")},
    {"tray 5",          Tray("tray-5")},
    {"tray 6",          Tray("tray-6")},
    {"tray 7",          Tray("tray-7")},
    {"tray 8",          Tray("tray-8")},
    {"tray 9",          Tray("tray-9")},
    {"tray1",           Tray("tray-1")},
    {"tray2",           Tray("tray-2")},
    {"tray3",           Tray("tray-3")},
    {"tray4",           Tray("tray-4")},
    {"tray5",           Tray("tray-5")},
    {"tray6",           Tray("tray-6")},
    {"tray7",           Tray("tray-7")},
    {"tray8",           Tray("tray-8")},
    {"tray9",           Tray("tray-9")},
    {"feeder1",         Tray("feeder-1")},
    {"feeder2",         Tray("feeder-2")},
    {"feeder3",         Tray("feeder-3")},
    {"feeder4",         Tray("feeder-4")},
    {"feeder5",         Tray("feeder-5")},
    {"feeder6",         Tray("feeder-6")},
    {"feeder7",         Tray("feeder-7")},
    {"feeder8",         Tray("feeder-8")},
    {"a1-1",            Tray("kdrv-tray-a1-1")},
    {"a1-2",            Tray("kdrv-tray-a1-2")},
    {"t1",              Tray("kdrv-tray-t1")},
    {"t2",              Tray("kdrv-tray-t2")},
};
// clang-format on

tagValueEnum FindWhole(std::span<Name const> names, CKString const& text) {
    for (auto const& [name, value] : names)
        if (text.CompareNoCase(name) == 0) return value;
    return kUnspecified;
}

bool Contains(CKString const& text, CKString const& part) { return text.Find(part) != CKString::kNotFound; }

}  // namespace

tagValueEnum ConvertSNMPColorToTrayColor(CKString const& name) { return FindWhole(kColors, name); }

tagValueEnum ConvertSNMPTypeToTrayType(CKString const& name) { return FindWhole(kTypes, name); }

tagValueEnum ConvertSNMPTrayIdToTrayId(CKString const& name) {
    CKString text = name;
    text.MakeLower();
    for (auto const& unit : kUnits) {
        if (!Contains(text, unit.text)) continue;
        for (int i = 0; i < 4; ++i)
            if (unit.trays[i] != tagValueEnum{} &&
                Contains(text, KelvoUtilities::SafeFormatString("tray%d", i + 1)))
                return unit.trays[i];
        return unit.value;
    }
    for (auto const& [part, value] : kTrays)
        if (Contains(text, part)) return value;
    return kUnspecified;
}

}  // namespace drv
