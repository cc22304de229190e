#include "datamodel/dictionaries/pagesizetable.h"

#include "datamodel/dictionaries/constanttable.h"

namespace drv {

namespace {

constexpr PageSizeTypeEnum kStandard = PAGE_SIZE_TYPE_KELVO_STANDARD;
constexpr PageSizeTypeEnum kEnvelope = PAGE_SIZE_TYPE_KELVO_ENVELOPE;

consteval tagValueEnum Size(char const* name) {
    return ValueNamed(FeatureNamed("kdrv-media-size-option"), name);
}

constexpr int GetMicrometres(double millimetres) { return static_cast<int>(millimetres * 1000 + 0.5); }
constexpr PageSides Millimetres(double width, double length) {
    return {GetMicrometres(width), GetMicrometres(length), kMillimetres};
}
constexpr PageSides Inches(double width, double length) {
    return {GetMicrometres(width * 25.4), GetMicrometres(length * 25.4), kInches};
}
// Nearly a size in inches, and shown as one.
constexpr PageSides InInches(PageSides sides) { return {sides.width, sides.length, kInches}; }

// clang-format off
constexpr PageSizeRow kRows[] = {
    {Size("na-letter"),                             Inches(8.5, 11),                     kStandard, "Letter",                       "NorthAmericaLetter",                    true,   1},
    {Size("iso-a4"),                                Millimetres(210, 297),               kStandard, "A4",                           "ISOA4",                                 true,   9},
    {Size("ledger"),                                Inches(11, 17),                      kStandard, "Tabloid",                      "NorthAmerica11x17",                     true,  17},
    {Size("na-legal"),                              Inches(8.5, 14),                     kStandard, "Legal",                        "NorthAmericaLegal",                     true,   5},
    {Size("invoice"),                               Inches(5.5, 8.5),                    kStandard, "Statement",                    "NorthAmericaStatement",                 true,   6},
    {Size("executive"),                             Inches(7.25, 10.5),                  kStandard, "Executive",                    "NorthAmericaExecutive",                 true,   7},
    {Size("iso-a3"),                                Millimetres(297, 420),               kStandard, "A3",                           "ISOA3",                                 true,   8},
    {Size("iso-a5"),                                Millimetres(148, 210),               kStandard, "A5",                           "ISOA5",                                 true,  11},
    {Size("jis-b4"),                                Millimetres(257, 364),               kStandard, "B4",                           "JISB4",                                 true,  12},
    {Size("jis-b5"),                                Millimetres(182, 257),               kStandard, "B5",                           "JISB5",                                 true,  13},
    {Size("folio"),                                 Inches(8.5, 13),                     kStandard, "FanFoldGermanLegal",           "OtherMetricFolio",                      true,  14},
    {Size("na-number-10-envelope"),                 Inches(4.125, 9.5),                  kEnvelope, "Env10",                        "NorthAmericaNumber10Envelope",          true,  20},
    {Size("iso-designated-long-envelope-dl"),       Millimetres(110, 220),               kEnvelope, "EnvDL",                        "ISODLEnvelope",                         true,  27},
    {Size("iso-c5-envelope-c5"),                    Millimetres(162, 229),               kEnvelope, "EnvC5",                        "ISOC5Envelope",                         true,  28},
    {Size("iso-c4-envelope-c4"),                    Millimetres(229, 324),               kEnvelope, "EnvC4",                        "ISOC4Envelope",                         true,  30},
    {Size("iso-c6-envelope-c6"),                    Millimetres(114, 162),               kEnvelope, "EnvC6",                        "ISOC6Envelope",                         true,  31},
    {Size("iso-b4"),                                Millimetres(250, 353),               kStandard, "ISOB4",                        "ISOB4",                                 true,  33},
    {Size("iso-b5-envelope-b5"),                    Millimetres(176, 250),               kEnvelope, "EnvISOB5",                     "ISOB5Envelope",                         true,  34},
    {Size("na-3.875x7.5-envelope-monarch"),         Inches(3.875, 7.5),                  kEnvelope, "EnvMonarch",                   "NorthAmericaMonarchEnvelope",           true,  37},
    {Size("jp-hagaki-postcard"),                    Millimetres(100, 148),               kStandard, "Postcard",                     "JapanHagakiPostcard",                   true,  43},
    {Size("na-letter-cover"),                       Inches(9, 11),                       kStandard, "9x11",                         "NorthAmerica9x11",                      true,  44},
    {Size("na-12x18"),                              Inches(12, 18),                      kStandard, "TabloidExtra",                 "NorthAmericaOversizedTabloid",          false,  0},
    {Size("12x17_99"),                              InInches(Millimetres(304.8, 456.9)), kStandard, "12x17_99",                     "NorthAmericaOversizedTabloid",          false,  0},
    {Size("iso-a6"),                                Millimetres(105, 148),               kStandard, "A6",                           "ISOA6",                                 true,  70},
    {Size("jp-reply-postcard"),                     Millimetres(148, 200),               kStandard, "DoublePostcardRotated",        "JapanDoubleHagakiPostcardRotated",      true,  82},
    {Size("jis-b6"),                                Millimetres(128, 182),               kStandard, "B6",                           "JISB6",                                 true,  88},
    {Size("iso-b5"),                                Millimetres(176, 250),               kStandard, "ISOB5",                        "ISOB5",                                 false,  0},
    {Size("na-5.25x7.25-envelope-a7"),              Inches(5.25, 7.25),                  kEnvelope, "",                             "NorthAmericaA7Envelope",                false,  0},
    {Size("sra3"),                                  Millimetres(320, 450),               kStandard, "SRA3",                         "ISOSRA3",                               true,   0},
    {Size("iso-a4-wide"),                           Millimetres(223, 297),               kStandard, "223x297mm",                    "OtherMetricOversizedA4",                false,  0},
    {Size("na-5x7"),                                Inches(5, 7),                        kStandard, "",                             "NorthAmerica5x7",                       true,   0},
    {Size("iso-b6"),                                Millimetres(125, 176),               kStandard, "ISOB6",                        "ISOB6",                                 false, 98},
    {Size("na-8x10"),                               Inches(8, 10),                       kStandard, "8x10",                         "NorthAmerica8x10",                      true,   0},
    {Size("na-8x10.5"),                             Inches(8, 10.5),                     kStandard, "8x10.5",                       "NorthAmerica8x10.5",                    false,  0},
    {Size("iso-a4-tab"),                            Millimetres(225, 297),               kStandard, "",                             "OtherMetricA4Tab",                      false,  0},
    {Size("na-3x5"),                                Inches(3, 5),                        kStandard, "",                             "NorthAmerica3x5IndexCard",              false,  0},
    {Size("na-3.5x5.5"),                            Inches(3.5, 5.5),                    kStandard, "",                             "NorthAmerica3.5x5.5Postcard",           false,  0},
    {Size("na-4x6"),                                Inches(4, 6),                        kStandard, "",                             "NorthAmerica4x6",                       true,   0},
    {Size("na-postcard"),                           Inches(4.5, 6),                      kStandard, "",                             "NorthAmerica4.5x6Postcard",             false,  0},
    {Size("na-6x9"),                                Inches(6, 9),                        kStandard, "",                             "NorthAmerica6x9Postcard",               false,  0},
    {Size("na-7x10"),                               Inches(7, 10),                       kStandard, "7x10",                         "NorthAmerica7x10",                      false,  0},
    {Size("na-8x13"),                               Inches(8, 13),                       kStandard, "8x13",                         "NorthAmerica8x13",                      false,  0},
    {Size("na-9x14"),                               Inches(9, 14),                       kStandard, "9x14",                         "NorthAmerica9x14",                      false,  0},
    {Size("na-9.25x11.75-ferrin"),                  Inches(9.25, 11.75),                 kStandard, "",                             "NorthAmerica9.25x11.75Ferrin",          false,  0},
    {Size("na-9.5x11"),                             Inches(9.5, 11),                     kStandard, "9.5x11",                       "NorthAmerica9.5x11",                    false,  0},
    {Size("na-2up-6x9"),                            Inches(9.5, 12.5),                   kStandard, "TwoUp6x9",                     "NorthAmerica2Up6x9",                    false,  0},
    {Size("na-11x15"),                              Inches(11, 15),                      kStandard, "",                             "NorthAmerica11x15",                     false,  0},
    {Size("na-12x18.5"),                            Inches(12, 18.5),                    kStandard, "12x18.5",                      "NorthAmerica12x18.5",                   false,  0},
    {Size("na-12x19"),                              Inches(12, 19),                      kStandard, "",                             "NorthAmerica12x19",                     false,  0},
    {Size("na-12.6x18.5"),                          Inches(12.6, 18.5),                  kStandard, "12.6x18.5",                    "NorthAmerica12.6x18.5",                 false,  0},
    {Size("na-12.6x19.2"),                          Inches(12.6, 19.2),                  kStandard, "",                             "NorthAmerica12.6x19.2",                 false,  0},
    {Size("na-12.5x18.5"),                          InInches(Millimetres(317.5, 470)),   kStandard, "12.5x18.5",                    "NorthAmerica12.5x18.5",                 false,  0},
    {Size("na-13x18"),                              Inches(13, 18),                      kStandard, "",                             "NorthAmerica13x18",                     false,  0},
    {Size("na-13x19"),                              Inches(13, 19),                      kStandard, "",                             "NorthAmerica13x19",                     false,  0},
    {Size("12_99x18"),                              InInches(Millimetres(329.8, 457.2)), kStandard, "",                             "NorthAmerica13x18",                     false,  0},
    {Size("12_99x19"),                              InInches(Millimetres(329.8, 482.6)), kStandard, "",                             "NorthAmerica13x19",                     false,  0},
    {Size("iso-b3"),                                Millimetres(353, 500),               kStandard, "ISOB3",                        "ISOB3",                                 true,   0},
    {Size("iso-a5-wide"),                           Millimetres(161, 210),               kStandard, "OversizedA5",                  "OtherMetricOversizedA5",                false,  0},
    {Size("metric-215x315-spanish-folio"),          Millimetres(215, 315),               kStandard, "SpanishXE",                    "OtherMetric215x315",                    false,  0},
    {Size("sra4"),                                  Millimetres(225, 320),               kStandard, "SRA4",                         "ISOSRA4",                               false,  0},
    {Size("taiwan-815"),                            Millimetres(267, 388),               kStandard, "KAI8",                         "OtherMetric8K267x388",                  false,  0},
    {Size("prc-8k-270x390"),                        Millimetres(270, 390),               kStandard, "8K",                           "OtherMetric8K270x390",                  false,  0},
    {Size("taiwan-16K-194x267"),                    Millimetres(194, 267),               kStandard, "KAI16",                        "OtherMetric16K194x267",                 false,  0},
    {Size("prc-16k-195x270"),                       Millimetres(195, 270),               kStandard, "16K",                          "OtherMetric16K195x270",                 false,  0},
    {Size("metric-210x270"),                        Millimetres(210, 270),               kStandard, "210x270mm",                    "OtherMetric210x270",                    false,  0},
    {Size("metric-210x330"),                        Millimetres(210, 330),               kStandard, "210x330mm",                    "OtherMetricA4Plus",                     true,  60},
    {Size("metric-215x275"),                        Millimetres(215, 275),               kStandard, "215x275mm",                    "OtherMetric215x275",                    false,  0},
    {Size("iso-220x330"),                           Millimetres(220, 330),               kStandard, "StandardSize",                 "OtherMetric220x330",                    false,  0},
    {Size("metric-226x310"),                        Millimetres(226, 310),               kStandard, "226x310mm",                    "OtherMetric226x310",                    false,  0},
    {Size("metric-252x358"),                        Millimetres(252, 358),               kStandard, "SB4",                          "OtherMetric252x358",                    false,  0},
    {Size("metric-310x432"),                        Millimetres(310, 432),               kStandard, "310x432mm",                    "OtherMetric310x432",                    false,  0},
    {Size("metric-328x453"),                        Millimetres(328, 453),               kStandard, "",                             "OtherMetric328x453",                    false,  0},
    {Size("na-6x9-envelope"),                       Inches(6, 9),                        kEnvelope, "6x9ClosedBookletEnvelope",     "NorthAmerica6x9Envelope",               false,  0},
    {Size("na-9x12-envelope"),                      Inches(9, 12),                       kEnvelope, "9x12",                         "NorthAmerica9x12Envelope",              false,  0},
    {Size("metric-220x312-envelope"),               Millimetres(220, 312),               kEnvelope, "220x312ClosedBookletEnvelope", "OtherMetric220x312Envelope",            false,  0},
    {Size("na-6x9-envelope-open"),                  Inches(6, 10.75),                    kEnvelope, "6x9OpenCatalogEnvelope",       "NorthAmerica6x9EnvelopeOpenCatalog",    false,  0},
    {Size("na-7x10-envelope-open"),                 Inches(7, 12),                       kEnvelope, "7x10OpenCatalogEnvelope",      "NorthAmerica7x10EnvelopeOpenCatalog",   false,  0},
    {Size("metric-178x254-envelope-open"),          Millimetres(178, 287),               kEnvelope, "178x254OpenCatalogEnvelope",   "OtherMetric178x254EnvelopeOpenCatalog", false,  0},
    {Size("iso-c5-envelope-open"),                  Millimetres(162, 262),               kEnvelope, "C5OpenCatalogEnvelope",        "OtherMetricC5EnvelopeOpenCatalog",      false,  0},
    {Size("metric-215x330"),                        Millimetres(215, 330),               kStandard, "",                             "OtherMetric215x330",                    false,  0},
    {Size("na-5.5x7"),                              Inches(5.5, 7),                      kStandard, "",                             "NorthAmerica5.5x7",                     false,  0},
    {Size("na-4.375x6.5-envelope-5.5"),             Inches(4.375, 5.75),                 kEnvelope, "",                             "NorthAmericaNumber5.5Envelope",         false,  0},
    {Size("na-4.375x5.75-envelope-5.5"),            Inches(4.375, 5.75),                 kEnvelope, "",                             "NorthAmericaNumber5.5Envelope",         false,  0},
    {Size("na-3.625x6.5-envelope-6.75"),            Inches(3.625, 6.5),                  kEnvelope, "EnvPersonal",                  "NorthAmericaPersonalEnvelope",          true,  38},
    {Size("jp-240x332-envelope-kakugata-2-gou"),    Millimetres(240, 332),               kEnvelope, "EnvChou2",                     "JapanChou2Envelope",                    false,  0},
    {Size("jp-120x235-envelope-choukei-3-gou"),     Millimetres(120, 235),               kEnvelope, "EnvChou3",                     "JapanChou3Envelope",                    true,  73},
    {Size("jp-90x205-envelope-choukei-4-gou"),      Millimetres(90, 205),                kEnvelope, "EnvChou4",                     "JapanChou4Envelope",                    true,  74},
    {Size("na-number-9-envelope"),                  Inches(3.875, 8.875),                kEnvelope, "Env9",                         "NorthAmericaNumber9Envelope",           true,  19},
    {Size("jp-114x162-envelope-youkei-2-gou"),      Millimetres(114, 162),               kEnvelope, "EnvYou2",                      "JapanYou2Envelope",                     false,  0},
    {Size("jp-98x148-envelope-youkei-3-gou"),       Millimetres(98, 148),                kEnvelope, "EnvYou3",                      "JapanYou3Envelope",                     false,  0},
    {Size("jp-105x235-envelope-youkei-4-gou"),      Millimetres(105, 235),               kEnvelope, "EnvYou4",                      "JapanYou4Envelope",                     false,  0},
    {Size("jp-229x324-envelope-kakugata-20-gou"),   Millimetres(229, 324),               kEnvelope, "EnvKak20",                     "JapanKak20Envelope",                    false,  0},
    {Size("jp-162x229-envelope-kakugata-6-gou"),    Millimetres(162, 229),               kEnvelope, "EnvKak6",                      "JapanKak6Envelope",                     false,  0},
    {Size("jp-120x235-envelope-you-choukei-3-gou"), Millimetres(120, 235),               kEnvelope, "EnvYouChou3",                  "JapanYouChou3Envelope",                 false,  0},
    {Size("sa-216x343-oficio"),                     Millimetres(215.9, 342.9),           kStandard, "",                             "NorthAmerica8.5x13.4",                  false,  0},
    {Size("na-4.25x5.5-postcard"),                  Millimetres(108, 140),               kStandard, "",                             "NorthAmerica4.25x5.5Postcard",          false,  0},
    {Size("metric-210x900-banner"),                 Millimetres(210, 900),               kStandard, "",                             "OtherMetric210x900",                    false,  0},
    {Size("metric-297x1200-banner"),                Millimetres(297, 1200),              kStandard, "",                             "OtherMetric297x1200",                   false,  0},
};
// clang-format on

static_assert(FindRepeated(kRows, &PageSizeRow::value) == 0, "two page sizes have this value");

}  // namespace

std::span<PageSizeRow const> PageSizeRows() noexcept { return kRows; }

}  // namespace drv
