#include "datamodel/dictionaries/pagesizetable.h"

namespace drv {

namespace {

constexpr PageSizeTypeEnum kStandard = PAGE_SIZE_TYPE_KELVO_STANDARD;
constexpr PageSizeTypeEnum kEnvelope = PAGE_SIZE_TYPE_KELVO_ENVELOPE;

// clang-format off
constexpr PageSizeRow kRows[] = {
    {6430,  215900, 279400,  kInches,      kStandard, "Letter",                         "NorthAmericaLetter",                     true,   1},  // na-letter
    {6436,  210000, 297000,  kMillimetres, kStandard, "A4",                             "ISOA4",                                  true,   9},  // iso-a4
    {6431,  279400, 431800,  kInches,      kStandard, "Tabloid",                        "NorthAmerica11x17",                      true,  17},  // ledger
    {6432,  215900, 355600,  kInches,      kStandard, "Legal",                          "NorthAmericaLegal",                      true,   5},  // na-legal
    {6433,  139700, 215900,  kInches,      kStandard, "Statement",                      "NorthAmericaStatement",                  true,   6},  // invoice
    {6434,  184150, 266700,  kInches,      kStandard, "Executive",                      "NorthAmericaExecutive",                  true,   7},  // executive
    {6435,  297000, 420000,  kMillimetres, kStandard, "A3",                             "ISOA3",                                  true,   8},  // iso-a3
    {6437,  148000, 210000,  kMillimetres, kStandard, "A5",                             "ISOA5",                                  true,  11},  // iso-a5
    {6438,  257000, 364000,  kMillimetres, kStandard, "B4",                             "JISB4",                                  true,  12},  // jis-b4
    {6439,  182000, 257000,  kMillimetres, kStandard, "B5",                             "JISB5",                                  true,  13},  // jis-b5
    {6440,  215900, 330200,  kInches,      kStandard, "FanFoldGermanLegal",             "OtherMetricFolio",                       true,  14},  // folio
    {6441,  104775, 241300,  kInches,      kEnvelope, "Env10",                          "NorthAmericaNumber10Envelope",           true,  20},  // na-number-10-envelope
    {6442,  110000, 220000,  kMillimetres, kEnvelope, "EnvDL",                          "ISODLEnvelope",                          true,  27},  // iso-designated-long-envelope-dl
    {6443,  162000, 229000,  kMillimetres, kEnvelope, "EnvC5",                          "ISOC5Envelope",                          true,  28},  // iso-c5-envelope-c5
    {6444,  229000, 324000,  kMillimetres, kEnvelope, "EnvC4",                          "ISOC4Envelope",                          true,  30},  // iso-c4-envelope-c4
    {6445,  114000, 162000,  kMillimetres, kEnvelope, "EnvC6",                          "ISOC6Envelope",                          true,  31},  // iso-c6-envelope-c6
    {6448,  250000, 353000,  kMillimetres, kStandard, "ISOB4",                          "ISOB4",                                  true,  33},  // iso-b4
    {6446,  176000, 250000,  kMillimetres, kEnvelope, "EnvISOB5",                       "ISOB5Envelope",                          true,  34},  // iso-b5-envelope-b5
    {6447,  98425,  190500,  kInches,      kEnvelope, "EnvMonarch",                     "NorthAmericaMonarchEnvelope",            true,  37},  // na-3.875x7.5-envelope-monarch
    {6449,  100000, 148000,  kMillimetres, kStandard, "Postcard",                       "JapanHagakiPostcard",                    true,  43},  // jp-hagaki-postcard
    {6450,  228600, 279400,  kInches,      kStandard, "9x11",                           "NorthAmerica9x11",                       true,  44},  // na-letter-cover
    {6451,  304800, 457200,  kInches,      kStandard, "TabloidExtra",                   "NorthAmericaOversizedTabloid",           false,  0},  // na-12x18
    {6515,  304800, 456900,  kInches,      kStandard, "12x17_99",                       "NorthAmericaOversizedTabloid",           false,  0},  // 12x17_99
    {6452,  105000, 148000,  kMillimetres, kStandard, "A6",                             "ISOA6",                                  true,  70},  // iso-a6
    {6453,  148000, 200000,  kMillimetres, kStandard, "DoublePostcardRotated",          "JapanDoubleHagakiPostcardRotated",       true,  82},  // jp-reply-postcard
    {6454,  128000, 182000,  kMillimetres, kStandard, "B6",                             "JISB6",                                  true,  88},  // jis-b6
    {6455,  176000, 250000,  kMillimetres, kStandard, "ISOB5",                          "ISOB5",                                  false,  0},  // iso-b5
    {6456,  133350, 184150,  kInches,      kEnvelope, "",                               "NorthAmericaA7Envelope",                 false,  0},  // na-5.25x7.25-envelope-a7
    {6457,  320000, 450000,  kMillimetres, kStandard, "SRA3",                           "ISOSRA3",                                true,   0},  // sra3
    {6458,  223000, 297000,  kMillimetres, kStandard, "223x297mm",                      "OtherMetricOversizedA4",                 false,  0},  // iso-a4-wide
    {6459,  127000, 177800,  kInches,      kStandard, "",                               "NorthAmerica5x7",                        true,   0},  // na-5x7
    {6460,  125000, 176000,  kMillimetres, kStandard, "ISOB6",                          "ISOB6",                                  false, 98},  // iso-b6
    {6461,  203200, 254000,  kInches,      kStandard, "8x10",                           "NorthAmerica8x10",                       true,   0},  // na-8x10
    {6516,  203200, 266700,  kInches,      kStandard, "8x10.5",                         "NorthAmerica8x10.5",                     false,  0},  // na-8x10.5
    {6518,  225000, 297000,  kMillimetres, kStandard, "",                               "OtherMetricA4Tab",                       false,  0},  // iso-a4-tab
    {6462,  76200,  127000,  kInches,      kStandard, "",                               "NorthAmerica3x5IndexCard",               false,  0},  // na-3x5
    {6511,  88900,  139700,  kInches,      kStandard, "",                               "NorthAmerica3.5x5.5Postcard",            false,  0},  // na-3.5x5.5
    {6463,  101600, 152400,  kInches,      kStandard, "",                               "NorthAmerica4x6",                        true,   0},  // na-4x6
    {6464,  114300, 152400,  kInches,      kStandard, "",                               "NorthAmerica4.5x6Postcard",              false,  0},  // na-postcard
    {6466,  152400, 228600,  kInches,      kStandard, "",                               "NorthAmerica6x9Postcard",                false,  0},  // na-6x9
    {6467,  177800, 254000,  kInches,      kStandard, "7x10",                           "NorthAmerica7x10",                       false,  0},  // na-7x10
    {6468,  203200, 330200,  kInches,      kStandard, "8x13",                           "NorthAmerica8x13",                       false,  0},  // na-8x13
    {6469,  228600, 355600,  kInches,      kStandard, "9x14",                           "NorthAmerica9x14",                       false,  0},  // na-9x14
    {6470,  234950, 298450,  kInches,      kStandard, "",                               "NorthAmerica9.25x11.75Ferrin",           false,  0},  // na-9.25x11.75-ferrin
    {6471,  241300, 279400,  kInches,      kStandard, "9.5x11",                         "NorthAmerica9.5x11",                     false,  0},  // na-9.5x11
    {6472,  241300, 317500,  kInches,      kStandard, "TwoUp6x9",                       "NorthAmerica2Up6x9",                     false,  0},  // na-2up-6x9
    {6473,  279400, 381000,  kInches,      kStandard, "",                               "NorthAmerica11x15",                      false,  0},  // na-11x15
    {6474,  304800, 469900,  kInches,      kStandard, "12x18.5",                        "NorthAmerica12x18.5",                    false,  0},  // na-12x18.5
    {6475,  304800, 482600,  kInches,      kStandard, "",                               "NorthAmerica12x19",                      false,  0},  // na-12x19
    {6476,  320040, 469900,  kInches,      kStandard, "12.6x18.5",                      "NorthAmerica12.6x18.5",                  false,  0},  // na-12.6x18.5
    {6477,  320040, 487680,  kInches,      kStandard, "",                               "NorthAmerica12.6x19.2",                  false,  0},  // na-12.6x19.2
    {6733,  317500, 470000,  kInches,      kStandard, "12.5x18.5",                      "NorthAmerica12.5x18.5",                  false,  0},  // na-12.5x18.5
    {6478,  330200, 457200,  kInches,      kStandard, "",                               "NorthAmerica13x18",                      false,  0},  // na-13x18
    {6479,  330200, 482600,  kInches,      kStandard, "",                               "NorthAmerica13x19",                      false,  0},  // na-13x19
    {6513,  329800, 457200,  kInches,      kStandard, "",                               "NorthAmerica13x18",                      false,  0},  // 12_99x18
    {6514,  329800, 482600,  kInches,      kStandard, "",                               "NorthAmerica13x19",                      false,  0},  // 12_99x19
    {6480,  353000, 500000,  kMillimetres, kStandard, "ISOB3",                          "ISOB3",                                  true,   0},  // iso-b3
    {6481,  161000, 210000,  kMillimetres, kStandard, "OversizedA5",                    "OtherMetricOversizedA5",                 false,  0},  // iso-a5-wide
    {6482,  215000, 315000,  kMillimetres, kStandard, "SpanishXE",                      "OtherMetric215x315",                     false,  0},  // metric-215x315-spanish-folio
    {6483,  225000, 320000,  kMillimetres, kStandard, "SRA4",                           "ISOSRA4",                                false,  0},  // sra4
    {6484,  267000, 388000,  kMillimetres, kStandard, "KAI8",                           "OtherMetric8K267x388",                   false,  0},  // taiwan-815
    {6485,  270000, 390000,  kMillimetres, kStandard, "8K",                             "OtherMetric8K270x390",                   false,  0},  // prc-8k-270x390
    {6486,  194000, 267000,  kMillimetres, kStandard, "KAI16",                          "OtherMetric16K194x267",                  false,  0},  // taiwan-16K-194x267
    {6487,  195000, 270000,  kMillimetres, kStandard, "16K",                            "OtherMetric16K195x270",                  false,  0},  // prc-16k-195x270
    {6488,  210000, 270000,  kMillimetres, kStandard, "210x270mm",                      "OtherMetric210x270",                     false,  0},  // metric-210x270
    {6489,  210000, 330000,  kMillimetres, kStandard, "210x330mm",                      "OtherMetricA4Plus",                      true,  60},  // metric-210x330
    {6490,  215000, 275000,  kMillimetres, kStandard, "215x275mm",                      "OtherMetric215x275",                     false,  0},  // metric-215x275
    {6491,  220000, 330000,  kMillimetres, kStandard, "StandardSize",                   "OtherMetric220x330",                     false,  0},  // iso-220x330
    {6492,  226000, 310000,  kMillimetres, kStandard, "226x310mm",                      "OtherMetric226x310",                     false,  0},  // metric-226x310
    {6493,  252000, 358000,  kMillimetres, kStandard, "SB4",                            "OtherMetric252x358",                     false,  0},  // metric-252x358
    {6494,  310000, 432000,  kMillimetres, kStandard, "310x432mm",                      "OtherMetric310x432",                     false,  0},  // metric-310x432
    {6495,  328000, 453000,  kMillimetres, kStandard, "",                               "OtherMetric328x453",                     false,  0},  // metric-328x453
    {6496,  152400, 228600,  kInches,      kEnvelope, "6x9ClosedBookletEnvelope",       "NorthAmerica6x9Envelope",                false,  0},  // na-6x9-envelope
    {6497,  228600, 304800,  kInches,      kEnvelope, "9x12",                           "NorthAmerica9x12Envelope",               false,  0},  // na-9x12-envelope
    {6499,  220000, 312000,  kMillimetres, kEnvelope, "220x312ClosedBookletEnvelope",   "OtherMetric220x312Envelope",             false,  0},  // metric-220x312-envelope
    {6500,  152400, 273050,  kInches,      kEnvelope, "6x9OpenCatalogEnvelope",         "NorthAmerica6x9EnvelopeOpenCatalog",     false,  0},  // na-6x9-envelope-open
    {6501,  177800, 304800,  kInches,      kEnvelope, "7x10OpenCatalogEnvelope",        "NorthAmerica7x10EnvelopeOpenCatalog",    false,  0},  // na-7x10-envelope-open
    {6502,  178000, 287000,  kMillimetres, kEnvelope, "178x254OpenCatalogEnvelope",     "OtherMetric178x254EnvelopeOpenCatalog",  false,  0},  // metric-178x254-envelope-open
    {6503,  162000, 262000,  kMillimetres, kEnvelope, "C5OpenCatalogEnvelope",          "OtherMetricC5EnvelopeOpenCatalog",       false,  0},  // iso-c5-envelope-open
    {6504,  215000, 330000,  kMillimetres, kStandard, "",                               "OtherMetric215x330",                     false,  0},  // metric-215x330
    {6505,  139700, 177800,  kInches,      kStandard, "",                               "NorthAmerica5.5x7",                      false,  0},  // na-5.5x7
    {6506,  111125, 146050,  kInches,      kEnvelope, "",                               "NorthAmericaNumber5.5Envelope",          false,  0},  // na-4.375x6.5-envelope-5.5
    {6529,  111125, 146050,  kInches,      kEnvelope, "",                               "NorthAmericaNumber5.5Envelope",          false,  0},  // na-4.375x5.75-envelope-5.5
    {6507,  92075,  165100,  kInches,      kEnvelope, "EnvPersonal",                    "NorthAmericaPersonalEnvelope",           true,  38},  // na-3.625x6.5-envelope-6.75
    {6519,  240000, 332000,  kMillimetres, kEnvelope, "EnvChou2",                       "JapanChou2Envelope",                     false,  0},  // jp-240x332-envelope-kakugata-2-gou
    {6508,  120000, 235000,  kMillimetres, kEnvelope, "EnvChou3",                       "JapanChou3Envelope",                     true,  73},  // jp-120x235-envelope-choukei-3-gou
    {6509,  90000,  205000,  kMillimetres, kEnvelope, "EnvChou4",                       "JapanChou4Envelope",                     true,  74},  // jp-90x205-envelope-choukei-4-gou
    {6510,  98425,  225425,  kInches,      kEnvelope, "Env9",                           "NorthAmericaNumber9Envelope",            true,  19},  // na-number-9-envelope
    {6522,  114000, 162000,  kMillimetres, kEnvelope, "EnvYou2",                        "JapanYou2Envelope",                      false,  0},  // jp-114x162-envelope-youkei-2-gou
    {6523,  98000,  148000,  kMillimetres, kEnvelope, "EnvYou3",                        "JapanYou3Envelope",                      false,  0},  // jp-98x148-envelope-youkei-3-gou
    {6524,  105000, 235000,  kMillimetres, kEnvelope, "EnvYou4",                        "JapanYou4Envelope",                      false,  0},  // jp-105x235-envelope-youkei-4-gou
    {6525,  229000, 324000,  kMillimetres, kEnvelope, "EnvKak20",                       "JapanKak20Envelope",                     false,  0},  // jp-229x324-envelope-kakugata-20-gou
    {6526,  162000, 229000,  kMillimetres, kEnvelope, "EnvKak6",                        "JapanKak6Envelope",                      false,  0},  // jp-162x229-envelope-kakugata-6-gou
    {6527,  120000, 235000,  kMillimetres, kEnvelope, "EnvYouChou3",                    "JapanYouChou3Envelope",                  false,  0},  // jp-120x235-envelope-you-choukei-3-gou
    {6512,  215900, 342900,  kMillimetres, kStandard, "",                               "NorthAmerica8.5x13.4",                   false,  0},  // sa-216x343-oficio
    {6528,  108000, 140000,  kMillimetres, kStandard, "",                               "NorthAmerica4.25x5.5Postcard",           false,  0},  // na-4.25x5.5-postcard
    {10960, 210000, 900000,  kMillimetres, kStandard, "",                               "OtherMetric210x900",                     false,  0},  // metric-210x900-banner
    {10961, 297000, 1200000, kMillimetres, kStandard, "",                               "OtherMetric297x1200",                    false,  0},  // metric-297x1200-banner
};
// clang-format on

}  // namespace

std::span<PageSizeRow const> PageSizeRows() noexcept { return kRows; }

}  // namespace drv
