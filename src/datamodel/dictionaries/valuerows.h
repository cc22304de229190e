// The rows of the value table. Code reads them through valuetable.h, and names single ones through
// vocabulary.h.
//
// A group: the features that own the values, then the number and name of each value. An option of any of the
// features can hold each of them. Groups, owners and values stand in the order in which dictionaries list
// them. Names are data that printers and stored settings use: odd spellings stay.
//
// Stored settings know values by their numbers: a new one takes kFirstDynamicValue, which then moves up by
// one. The number of a value that goes stays unused, and is counted here as a former one.
#pragma once

#include <initializer_list>

namespace drv {
namespace vocabulary {

// Raise this by one for each row taken out of the table below; adding a row leaves it alone. A
// number that no row holds is not free for use: in media-color, for example, the numbers go from
// 6762 for "other" to 6764 for "custom1", and a new colour must not fill that gap, since stored
// settings may still carry such a number.
inline constexpr int kFormerValues = 3223;

// One built-in value. The same name may stand in several groups with a different number in each:
// "none" is 5591 for anti-aliasing and 9546 for black-enhancement-level. A number therefore
// identifies a value by itself, while a name does so only together with a feature. The fields are
// plain types that can be initialized at compile time, so the whole table is constant data and
// needs no code at start-up.
struct Value {
    // Must be the only use of this number in the table, because a lookup by number takes a single
    // row. Numbers need not rise within a group: colorant-name begins with 11152, 11151, 11150 and
    // then 11093. The order of the rows is the order of listing, so sorting them by number would
    // change what dictionaries return, and code that searches the rows cannot count on ascending
    // numbers.
    int number;
    // Points to a string literal, which lasts as long as the program, so views of it need no copy.
    // Within a group the names must differ, since a feature and a name together lead to one
    // number. A name made of digits is still text and has nothing to do with the number beside it:
    // in finishings, the name "3" belongs to value 6250, and the name "7" to value 6251.
    char const* name;
};

// Ties a set of values to the features that share it, so that shared values are written once. The
// group with owners 3 and 2256 lists "ms-portrait" as 5010, and that number means the same value
// under both features. The lists refer to arrays that live as long as the group they initialize,
// which for the constant table is the whole run. Copying a group copies only the references to
// those arrays, so a copy must not outlive the original.
struct ValueGroup {
    // Feature numbers, held as plain int like the value numbers, so this header needs no enum
    // definitions. They need not rise: the group for media and trays has 944 before 803 and 710.
    // The order carries over into the feature list of each entry made from the group's rows, where
    // a feature's position serves as its key number. The group whose only owner is feature 1 holds
    // "unspecified", the value meant for every feature.
    std::initializer_list<int> owners;
    // May be empty, as in the last groups of the table, such as the one for features 146 and 979.
    // Such a group adds no rows, but still records that its owners share their values, so the
    // owners must not be dropped just because nothing is listed for them. A value added here
    // becomes available to all owners at once; one meant for a single owner does not belong in a
    // shared group.
    std::initializer_list<Value> values;
};

// clang-format off
inline constexpr ValueGroup kValueGroups[] = {
    // every feature
    {{1}, {{5001, "unspecified"}}},
    // adjust-bw-darkness-mode
    {{151}, {{7070, "normal"}, {7071, "pelinar240-adjustable"}}},
    // alert-functional-area
    {{886}, {{9950, "print"}, {9951, "scan"}, {9952, "fax"}, {9953, "finish"}, {9954, "system"}}},
    // alert-severity-level
    {{883}, {{9940, "critical"}, {9941, "warning"}, {9942, "info"}}},
    // anti-aliasing
    {{87}, {{5590, "standard"}, {5591, "none"}, {5592, "high-res-black"}}},
    // attributes-charset
    {{1086}, {{11114, "utf-8"}, {11115, "us-ascii"}}},
    // black-enhancement-level
    {{699}, {{9545, "standard"}, {9546, "none"}}},
    // black-overprint
    {{116}, {{5990, "black-overprint-on"}, {5991, "black-overprint-off"}}},
    // booklet-fold-type
    {{770},
     {{9750, "short-edge-n-sheet-convex"}, {9751, "short-edge-single-sheet-convex"},
      {9752, "short-edge-single-sheet-concave"}}},
    // booklet-square-fold-type
    {{758}, {{9710, "high-2"}, {9711, "high-1"}, {9712, "normal"}, {9713, "low-1"}, {9714, "low-2"}}},
    // booklet-staple-type
    {{771}, {{9755, "none"}, {9756, "standard"}}},
    // color-emulation
    {{132},
     {{6110, "none"}, {6111, "swop"}, {6112, "euroscale"}, {6113, "japan-color"}, {6114, "enhanced-swop"},
      {6115, "euroscale-matte"}, {6116, "euroscale-uncoated"}}},
    // colorant
    {{889},
     {{9960, "black"}, {9961, "black1"}, {9962, "black2"}, {9963, "blue"}, {9964, "brown"},
      {9965, "cardinal"}, {9966, "cyan"}, {9967, "green"}, {9968, "magenta"}, {9969, "none"}, {9970, "other"},
      {9971, "red"}, {9972, "royal"}, {9973, "ruby"}, {9974, "violet"}, {9975, "yellow"},
      {9976, "use-ready"}}},
    // colorant-drop-size
    {{1099}, {{11177, "small"}, {11178, "medium"}, {11179, "large"}, {11180, "max"}}},
    // colorant-name
    {{1083},
     {{11152, "green"}, {11151, "blue"}, {11150, "orange"}, {11093, "cyan"}, {11094, "magenta"},
      {11095, "yellow"}, {11096, "black"}, {11097, "gold"}, {11098, "silver"}, {11099, "clear"},
      {11100, "none"}}},
    // colorant-set-name
    {{1080},
     {{11091, "normal"}, {11092, "extended-spot"}, {11116, "extended-gloss"}, {11153, "extended-gamut-green"},
      {11154, "extended-gamut-blue"}, {11155, "extended-gamut-orange"}}},
    // colorant-status
    {{890},
     {{9990, "ready"}, {9991, "not-in-position"}, {9992, "empty"}, {9993, "near-empty"}, {9994, "mismatch"},
      {9995, "oader-jam"}, {9996, "comm-fail"}, {9997, "3rd-party-cru-presented"}}},
    // colorant-type
    {{892}, {{10005, "toner"}, {10006, "solid-ink"}, {10007, "ink"}, {10008, "brivant"}}},
    // colorant-use
    {{1084}, {{11102, "process"}, {11103, "spot"}, {11104, "gloss"}}},
    // confirmation-sheet
    {{337},
     {{8220, "never"}, {8221, "after-all-recipients"}, {11028, "email-confirmation"},
      {8222, "only-on-all-error"}}},
    // cover-type
    {{186}, {{5950, "print-none"}, {5951, "print-front"}, {5952, "print-back"}, {5953, "print-both"}}},
    // creator-name-attributes
    {{623},
     {{8825, "windows-ps-driver"}, {8826, "windows-pcl5e-driver"}, {8827, "windows-pcl5c-driver"},
      {8828, "windows-pcl6-driver"}, {8829, "windows-raster-driver"}, {8830, "windows-xps-driver"},
      {8831, "windows-pdf-driver"}}},
    // custom-object-type
    {{725}, {{9635, "images"}, {9636, "text-and-graphics"}}},
    // custom-source-space
    {{727}, {{9645, "rgb"}, {9646, "cmyk"}, {9647, "cie"}, {9648, "monochrome"}}},
    // custom-spot-emulation
    {{726}, {{9640, "no"}, {9641, "yes"}}},
    // days-of-week
    {{615},
     {{8775, "sunday"}, {8776, "monday"}, {8777, "tuesday"}, {8778, "wednesday"}, {8779, "thursday"},
      {8780, "friday"}, {8781, "saturday"}}},
    // document-format
    {{236},
     {{8630, "application/postscript"}, {8631, "application/vnd.hp-PCL"}, {8632, "application/vnd.hp-PCLXL"},
      {8633, "application/vnd.ms-xpsdocument"}, {8635, "application/pdf"},
      {8634, "application/octet-stream"}}},
    // document-reading-orientation
    {{934}, {{10208, "portrait"}, {10209, "landscape"}}},
    // embedded-profiles
    {{671}, {{9515, "always-use"}, {9516, "never-use"}, {9517, "automatic"}}},
    // encryption-algorithm
    {{1058}, {{11047, "none"}, {11048, "aes-256"}}},
    // enhancement-level
    {{692}, {{9565, "none"}, {9566, "light"}, {9567, "standard"}, {9568, "heavy"}}},
    // feed-orientation
    {{48}, {{5440, "long-edge-first"}, {5441, "short-edge-first"}, {5442, "normal-edge-first"}}},
    // finishings
    {{144},
     {{6250, "3"}, {6251, "7"}, {6252, "13"}, {6253, "14"}, {6254, "20"}, {6255, "21"}, {6256, "22"},
      {6257, "23"}, {6258, "28"}, {6259, "29"}, {6260, "30"}, {6261, "31"}, {6262, "32"}, {6263, "33"},
      {6264, "34"}, {6265, "35"}, {6266, "93"}, {6267, "94"}, {6268, "96"}, {6269, "95"}, {6270, "90"},
      {6271, "91"}, {6272, "92"}, {6273, "1011"}, {6274, "1008"}, {6275, "50"}, {6276, "52"}, {6277, "110"},
      {6278, "111"}, {6279, "1000"}, {6280, "1001"}, {6281, "1003"}, {6282, "1004"}, {6283, "1005"},
      {6284, "1012"}, {6285, "2000"}, {6287, "255"}, {6288, "257"}, {6289, "254"}, {6290, "256"},
      {6291, "40"}, {6292, "41"}, {6293, "42"}, {6294, "43"}, {6295, "44"}, {6296, "45"}, {6297, "46"},
      {6298, "47"}, {6299, "5"}, {6300, "113"}}},
    // form-cycle-type
    {{73}, {{5570, "form-cycle-start"}, {5571, "auto-cycle"}}},
    // grain-compensation
    {{815}, {{9802, "off"}, {9803, "on"}}},
    // hash-algorithm
    {{1071}, {{11063, "sha-256"}}},
    // highlight-colorant
    {{101},
     {{5750, "red"}, {5751, "green"}, {5752, "blue"}, {5753, "cyan"}, {5754, "magenta"}, {5755, "black"},
      {5756, "cardinal"}, {5757, "royal"}, {5758, "ruby"}, {5759, "violet"}, {5760, "brown"},
      {5761, "yellow"}, {5762, "other"}, {5763, "use-ready"}}},
    // highlight-colorant-mismatch
    {{104}, {{5900, "use-ready"}, {5901, "hold"}, {5902, "abort"}, {5903, "stop"}}},
    // highlight-map
    {{103},
     {{5850, "object-based"}, {5851, "pictorial"}, {5852, "presentation"}, {5853, "color-tables"},
      {5854, "color-to-highlight"}, {5855, "monochrome-grayscale"}}},
    // highlight-map-color
    {{102},
     {{5800, "red"}, {5801, "green"}, {5802, "blue"}, {5803, "cyan"}, {5804, "magenta"}, {5805, "black"},
      {5806, "cardinal"}, {5807, "royal"}, {5808, "ruby"}, {5809, "violet"}, {5810, "brown"},
      {5811, "yellow"}, {5812, "other"}, {5813, "use-ready"}}},
    // hold-for-authentication
    {{943}, {{10220, "none"}, {10221, "user-id"}}},
    // host-address-type
    {{913}, {{10097, "ipv4"}, {10098, "ipv6"}, {10099, "mac"}}},
    // image-enhancement
    {{957}, {{10246, "off"}, {10247, "optimal-image-quality"}, {10252, "automatic"}}},
    // imposition-template
    {{59}, {{5510, "none"}, {5511, "signature"}}},
    // installable-ascii-job-ticket-actual
    {{546}, {{8700, "ascii-job-ticket-allowed"}, {8701, "ascii-job-ticket-required"}}},
    // installable-authentication-module-actual
    {{814}, {{9815, "common-access-card-piv"}, {9816, "none"}}},
    // installable-booklet-module-actual
    {{265}, {{7835, "installed"}, {7836, "not-installed"}}},
    // installable-coil-punch-unit-actual
    {{756}, {{9700, "installed"}, {9701, "not-installed"}, {11160, "tessel-iso"}, {11161, "tessel-ansi"}}},
    // installable-document-encryption-actual
    {{1069}, {{11061, "not-installed"}, {11062, "installed"}}},
    // installable-duplex-unit-actual
    {{271}, {{7860, "not-installed"}, {7861, "installed"}}},
    // installable-enhanced-image-quality-actual
    {{493}, {{8670, "not-installed"}, {8671, "installed"}}},
    // installable-envelope-media-actual
    {{1092}, {{11145, "enabled"}, {11146, "disabled"}}},
    // installable-envelope-tray-actual
    {{933}, {{9822, "not-installed"}, {9823, "installed"}}},
    // installable-fax-email-notification-actual
    {{1051}, {{11035, "not-installed"}, {11036, "installed"}}},
    // installable-fax-out-actual
    {{266}, {{7920, "not-installed"}, {7921, "installed"}}},
    // installable-finisher-bka-actual
    {{489}, {{8640, "not-installed"}, {8641, "bka-finisher"}, {8642, "sbm"}}},
    // installable-hard-drive-actual
    {{270}, {{7858, "not-installed"}, {7859, "installed"}}},
    // installable-heavy-duty-media-kit-actual
    {{981}, {{10311, "installed"}, {10312, "not-installed"}}},
    // installable-high-capacity-feeder-actual
    {{653},
     {{9435, "not-installed"}, {9436, "hcf"}, {9888, "hcf-oversized"}, {9889, "hcf-oversized-2-trays"},
      {10286, "hcf-2-trays"}}},
    // installable-high-capacity-stacker-actual
    {{1012}, {{10344, "not-installed"}, {10345, "installed"}}},
    // installable-hold-for-authentication-actual
    {{942}, {{10215, "pin"}, {10216, "user-id"}}},
    // installable-hole-punch-unit-actual
    {{264},
     {{7830, "punch-unknown"}, {7831, "not-installed"}, {7832, "punch-3-hole-stack"},
      {7833, "punch-2-and-4-hole-stack"}, {7834, "punch-2-and-3-hole-stack"},
      {7862, "punch-2-3-4-hole-stack"}, {7870, "punch-4-hole-stack"}, {7879, "punch-2-hole-stack"},
      {7880, "punch-2-and-4-hole"}, {7881, "punch-2-and-3-hole"}, {10280, "punch-2-and-3-hole-sheet"},
      {10281, "punch-2-and-4-hole-sheet"}, {10282, "punch-4-hole-sheet"}}},
    // installable-input-paper-trays-actual
    {{262},
     {{7780, "trays-installed"}, {7781, "not-installed"}, {7782, "2-trays"}, {7783, "4-trays"},
      {7784, "1-extra-tray"}, {7785, "2-extra-trays"}, {7786, "3-extra-trays"}, {7867, "5-trays"},
      {7868, "5-trays-high-capacity-tandem-tray"}, {7869, "extra-trays-not-installed"}, {7871, "3-trays"},
      {11170, "3-trays-stm"}, {11169, "3-trays-1tm"}, {8880, "4-extra-trays"}, {8881, "1-tray"},
      {8882, "6-trays"}, {8883, "4-trays-high-capacity-tandem-tray"}, {9422, "3-trays-high-capacity"},
      {9423, "5-trays-high-capacity"}, {9424, "4-trays-high-capacity"}, {10182, "6-trays-high-capacity"},
      {10183, "6-trays-high-capacity-tandem-tray"}, {11111, "7-trays"}}},
    // installable-inserter-unit-actual
    {{458}, {{8300, "not-installed"}, {8301, "installed"}}},
    // installable-job-storage-actual
    {{267},
     {{8310, "not-installed"}, {8311, "installed"}, {8312, "hard-drive"}, {8313, "secure-digital-card"},
      {8314, "ram-disk"}}},
    // installable-mailbox-unit-actual
    {{1007}, {{10337, "not-installed"}, {10338, "mailbox-bins-10"}}},
    // installable-output-bin-side-actual
    {{826}, {{9820, "not-installed"}, {9821, "installed"}}},
    // installable-output-delivery-unit-actual
    {{263},
     {{7787, "installed"}, {7788, "not-installed"}, {7789, "offset-catch-tray"}, {7790, "simple-catch-tray"},
      {7791, "oct-mailbox"}, {7792, "sct-mailbox"}, {7793, "oct-mailbox-stapler"},
      {7794, "sct-mailbox-stapler"}, {7795, "basic-office-finisher"}, {7796, "office-finisher"},
      {7797, "advanced-office-finisher"}, {7798, "standard-finisher"}, {7799, "professional-finisher"},
      {7800, "bka-compliant"}, {7801, "hcs"}, {7802, "ehcs"}, {7803, "hcss"}, {7804, "hvf"}, {7805, "hvf-bm"},
      {7807, "d-class-finisher"}, {7808, "d-class-finisher-advanced"},
      {7809, "d-class-finisher-professional"}, {7810, "d-class-finisher-production"},
      {7811, "c-class-finisher-advanced"}, {7812, "c-class-finisher-professional"}, {7813, "sbm"},
      {7814, "standard-finisher-main"}, {7815, "standard-finisher-sb"}, {7816, "bka-compliant-main"},
      {7817, "bka-compliant-sb"}, {7818, "bka-compliant-custom"}, {7819, "ehcs-80"}, {7820, "ehcss-80"},
      {7821, "hcs-bka"}, {7822, "css"}, {7824, "professional-mff"}, {7825, "bfm"}, {7826, "ftm"},
      {7827, "bfm-bfm"}, {7828, "bfm-ftm"}, {7829, "bfm-bfm-ftm"}, {7864, "b-type-finisher"},
      {7865, "c-type-finisher"}, {7866, "c-type-finisher-booklet-maker"}, {7872, "sbm-folder"},
      {7873, "lm-stacker"}, {7874, "lm-advanced"}, {7875, "lm-professional"}, {7942, "professional-plus-mff"},
      {7943, "ftms"}, {7944, "bfm-ftms"}, {7945, "ftms-ftms"}, {7946, "bfm-ftms-ftms"},
      {7947, "bfm-bfm-ftms"}, {7948, "lm-professional-2"}, {7949, "hcs-hcs"}, {7950, "hcs-hcs-bka"},
      {7951, "d3-class-finisher-hcs-hcs"}, {8885, "output-bin-500-sheet"}, {8886, "d-booklet-maker"},
      {8887, "d-booklet-maker-fold"}, {8888, "a-type-finisher"}, {8889, "type-sb"},
      {8890, "type-sb-booklet-maker"}, {8891, "d3-class-finisher"}, {8892, "d3-class-finisher-hcs"},
      {8893, "professional-mff-tarwin"}, {8894, "main-tray"}, {8895, "office-finisher-booklet-maker"},
      {8896, "ab-type-finisher"}, {9890, "d-fold"}, {10287, "standard-finisher-ftm"},
      {10288, "booklet-finisher"}, {10289, "hcs-standard-finisher"}, {10292, "hcs-booklet-finisher"},
      {10293, "hcs-standard-finisher-ftm"}, {10341, "hcs-hcs-standard-finisher"},
      {10342, "hcs-hcs-booklet-maker-finisher"}, {10609, "hcs-hcs-standard-finisher-ftm"}, {7952, "psk"},
      {7953, "psk-psk"}, {7954, "psk-psk-psk"}, {7955, "psk-psk-psk-psk"}, {7956, "bfm-psk"},
      {7957, "bfm-psk-psk"}, {7958, "bfm-psk-psk-psk"}, {7959, "bfm-psk-psk-psk-psk"}, {7960, "bfm-bfm-psk"},
      {7961, "bfm-bfm-psk-psk"}, {7962, "bfm-bfm-psk-psk-psk"}, {7963, "bfm-bfm-psk-psk-psk-psk"},
      {11015, "hcs-advanced-finisher"}, {11016, "hcs-professional-finisher"}, {11059, "br-finisher"},
      {11060, "br-finisher-booklet-maker"}, {7964, "standard-finisher-psk"},
      {7965, "standard-finisher-psk-psk"}, {7966, "standard-finisher-psk-psk-psk"}, {11184, "pr-finisher"},
      {11185, "pr-finisher-ftm"}, {11186, "pr-finisher-booklet-maker"}, {11187, "hcs-pr-finisher"},
      {11188, "hcs-pr-finisher-booklet-maker"}, {11189, "hcs-pr-finisher-ftm"},
      {11190, "hcs-hcs-pr-finisher"}, {11191, "hcs-hcs-pr-finisher-booklet-maker"},
      {11192, "hcs-hcs-pr-finisher-ftm"}}},
    // installable-perfect-binder-actual
    {{1001}, {{10323, "not-installed"}, {10324, "installed"}}},
    // installable-lumeno-module-actual
    {{269},
     {{7844, "dn"}, {7845, "gx"}, {7846, "dx"}, {7847, "b"}, {7848, "n"}, {7849, "dt"}, {7882, "s"},
      {7883, "x"}, {7884, "xf"}, {8720, "dp"}, {8721, "dxf"}, {10340, "R418 Series"}}},
    // installable-print-engine-actual
    {{492}, {{8660, "dual"}, {8661, "single"}}},
    // installable-product-family-actual
    {{1022}, {{10648, "tarnwick-mfp"}, {10649, "lumeno"}}},
    // installable-productivity-pack-actual
    {{494}, {{8680, "not-installed"}, {8681, "installed"}}},
    // installable-ram-disk-actual
    {{1016}, {{10631, "not-installed"}, {10632, "installed"}}},
    // installable-secure-digital-card-actual
    {{1017}, {{10635, "not-installed"}, {10636, "installed"}}},
    // installable-square-fold-trimmer-actual
    {{757}, {{9705, "installed"}, {9706, "not-installed"}}},
    // installable-tri-fold-actual
    {{651}, {{9415, "installed"}, {9416, "not-installed"}}},
    // installable-two-sided-trimmer-actual
    {{1109}, {{11182, "installed"}, {11183, "not-installed"}}},
    // interleaved-sheets-type
    {{708},
     {{9595, "none"}, {9596, "blank-after"}, {9597, "blank-before"}, {9598, "duplicate-after"},
      {9599, "duplicate-before"}}},
    // job-accounting-required
    {{1006}, {{10327, "none"}, {10328, "all-jobs"}, {10329, "color-jobs"}, {10330, "fax-jobs"}}},
    // job-hold-until
    {{153}, {{7090, "indefinite"}, {7091, "no-hold"}, {7092, "personal-release"}}},
    // job-offset
    {{147}, {{6360, "none"}, {6361, "offset-job"}, {6362, "offset-set"}, {6363, "offset-subset"}}},
    // job-sheets
    {{706},
     {{9585, "none"}, {9586, "standard"}, {9587, "job-start-sheet"}, {9588, "job-end-sheet"},
      {9589, "job-both-sheets"}, {9590, "first-print-stream-page"}}},
    // job-state
    {{279}, {{8354, "4"}, {8355, "5"}, {8356, "6"}, {8357, "7"}, {8358, "8"}, {8359, "9"}, {10100, "3"}}},
    // job-state-reasons
    {{868},
     {{8343, "printer-stopped"}, {8344, "job-canceled-at-device"},
      {8347, "aborted-by-system-with-restrictions"}, {8348, "job-completed-with-restrictions"},
      {8349, "job-restartable"}, {8351, "job-incoming"}, {8352, "context-based-restrictions-violated"},
      {8353, "job-canceled-by-operator"}, {10192, "job-interpreting"}, {10193, "job-queued-for-marker"},
      {10194, "job-printing"}, {10195, "job-suspended"}, {10196, "job-suspended-by-user"},
      {10197, "job-completed-successfully"}, {10198, "proof-print-wait"}, {10199, "job-password-wait"},
      {10200, "resources-are-not-ready"}, {10201, "job-suspended-by-system"},
      {10202, "job-hold-until-specified"}, {10203, "resources-are-not-supported"},
      {10204, "service-off-line"}, {10205, "job-completed-with-errors"}, {10206, "aborted-by-system"},
      {10207, "job-save-error"}, {11058, "job-completed-with-warnings"}}},
    // ldap-server-type
    {{392},
     {{8250, "exchange"}, {8251, "domino"}, {8252, "active-directory"}, {8253, "netscape"}, {8254, "netware"},
      {8255, "other"}}},
    // line-thickening
    {{687}, {{9540, "standard"}, {9541, "pdl"}}},
    // media-color
    {{174},
     {{6750, "no-color"}, {6751, "white"}, {6752, "pink"}, {6753, "yellow"}, {6754, "blue"}, {6755, "green"},
      {6756, "buff"}, {6757, "goldenrod"}, {6758, "red"}, {6759, "gray"}, {6760, "ivory"}, {6761, "orange"},
      {6762, "other"}, {6764, "custom1"}, {6765, "custom2"}, {6766, "custom3"}, {6767, "custom4"},
      {6768, "custom5"}, {6769, "custom6"}, {6770, "custom7"}, {6774, "unknown"}, {6775, "system-default"},
      {6776, "use-ready"}}},
    // media-grain
    {{183}, {{7050, "y-grain"}, {7051, "x-grain"}}},
    // media-hole-count
    {{178}, {{6920, "0"}, {6921, "3"}}},
    // media-pre-printed
    {{184}, {{6890, "pre-printed"}, {6891, "blank"}, {6892, "letter-head"}}},
    // media-recycled
    {{185}, {{6910, "standard"}, {6911, "none"}}},
    // media-tooth
    {{182}, {{7030, "fine"}, {7031, "medium"}, {7032, "coarse"}, {7033, "semi-coarse"}}},
    // notification-email-confirmation
    {{1059}, {{11049, "after-all-recipients"}}},
    // opi-image-insertion
    {{89}, {{5610, "insert"}, {5611, "do-not-insert"}}},
    // opi-image-pre-scan
    {{90}, {{5620, "pre-scan"}, {5621, "no-pre-scan"}, {5622, "pre-scan-and-gather"}}},
    // output-bin
    {{139},
     {{6380, "automatic"}, {6381, "top"}, {6382, "center"}, {6383, "right-top"}, {6384, "right-middle"},
      {6385, "right-bottom"}, {6386, "stacker"}, {6387, "stacker1"}, {6388, "stacker2"}, {6389, "main"},
      {6390, "booklet-maker-bin"}, {6391, "finisher-output"}, {6393, "mailbox-1"}, {6394, "mailbox-2"},
      {6395, "mailbox-3"}, {6396, "mailbox-4"}, {6397, "mailbox-5"}, {6398, "mailbox-6"}, {6399, "mailbox-7"},
      {6400, "mailbox-8"}, {6401, "mailbox-9"}, {6402, "mailbox-10"}, {6403, "stacker-1"},
      {6404, "stacker-2"}, {6405, "side"}, {6408, "center-top"}, {6411, "stacker-3"}, {6412, "tray-1"},
      {6413, "tray-2"}, {6419, "tray-3"}, {6420, "tray-4"}, {6414, "left-top"}, {6415, "bottom"},
      {6416, "left"}, {6417, "right"}, {6418, "finisher-tray"}, {9440, "center-bottom"}, {10290, "tray-hcs"},
      {10291, "stacker-hcs"}, {6421, "stacker-4"}, {6422, "stacker-5"}, {6423, "stacker-6"},
      {6424, "external"}}},
    // output-gloss
    {{967}, {{10177, "off"}, {10178, "use-pdl-clear-commands"}, {10179, "on"}}},
    // output-gloss-level
    {{820},
     {{10166, "clear"}, {10167, "none"}, {10168, "standard"}, {10169, "maximum-gloss"}, {10170, "high-gloss"},
      {10171, "medium-gloss"}, {10172, "minimum-gloss"}}},
    // output-gloss-scope
    {{819}, {{10173, "full-page-flood"}, {10174, "images"}, {10175, "text"}, {10176, "graphics"}}},
    // output-gloss-speed
    {{1114}, {{11204, "standard"}, {11205, "enhanced"}}},
    // output-quality
    {{348}, {{8110, "standard"}, {8111, "fine"}, {8112, "super-fine"}, {8113, "ultra-fine"}}},
    // overlay-merge-method
    {{450}, {{8190, "blend"}, {8191, "watermark"}}},
    // overlay-save-type
    {{449}, {{8180, "none"}, {8181, "public"}, {8182, "private"}}},
    // pad-printing-type
    {{740}, {{9665, "pads-single-no-cover"}, {9666, "pads-single-back-cover"}}},
    // page-delivery
    {{154},
     {{7100, "same-order-face-up"}, {7101, "same-order-face-down"}, {7102, "reverse-order-face-up"},
      {7103, "reverse-order-face-down"}, {7104, "system-specified"}}},
    // perfect-bind-reference-edge
    {{987}, {{10318, "left"}, {10319, "right"}, {11006, "top"}}},
    // perfect-bind-trim-control
    {{986}, {{10315, "none"}, {10316, "face"}, {10317, "full-bleed"}}},
    // print-optimization-mixed-color-bw
    {{719}, {{9630, "eco-friendly"}, {9631, "speed"}}},
    // print-quality-level
    {{52},
     {{5470, "enhanced"}, {5471, "standard"}, {5472, "photographic"}, {5473, "fast-draft"},
      {5474, "fast-color"}, {5475, "automatic"}, {5476, "600_DPI"}, {5477, "1200_DPI"},
      {5478, "highest-resolution"}, {5479, "highest-quality"}, {5480, "high-speed"}, {5481, "toner-saver"}}},
    // print-settings
    {{717}, {{9620, "none"}, {9621, "all-color-adjustments"}}},
    // print-with-context
    {{734}, {{9660, "supplied-pdl"}, {9661, "public"}, {9662, "private"}}},
    // printer-state
    {{908}, {{10015, "idle"}, {10016, "processing"}, {10017, "stopped"}}},
    // printer-state-reasons
    {{910},
     {{10025, "other"}, {10026, "none"}, {10027, "connecting-to-device"}, {10028, "cover-open"},
      {10029, "deactivated"}, {10030, "developer-empty"}, {10031, "developer-low"}, {10032, "door-open"},
      {10033, "fuser-over-temp"}, {10034, "fuser-under-temp"}, {10035, "hold-new-jobs"},
      {10036, "input-tray-missing"}, {10037, "interlock-open"}, {10038, "interpreter-resource-unavailable"},
      {10039, "marker-supply-empty"}, {10040, "marker-supply-low"}, {10041, "marker-waste-almost-full"},
      {10042, "marker-waste-full"}, {10043, "media-empty"}, {10044, "media-jam"}, {10045, "media-low"},
      {10046, "media-needed"}, {10047, "moving-to-paused"}, {10048, "opc-life-over"}, {10049, "opc-near-eol"},
      {10050, "output-area-almost-full"}, {10051, "output-area-full"}, {10052, "output-tray-missing"},
      {10053, "paused"}, {10054, "power-saver"}, {10055, "power-saver-low"}, {10056, "power-saver-sleep"},
      {10057, "shutdown"}, {10058, "spool-area-full"}, {10059, "stopped-partly"}, {10060, "stopping"},
      {10061, "timed-out"}, {10062, "toner-empty"}, {10063, "toner-low"}}},
    // rgb-monochrome-grayline-mapping
    {{57}, {{8410, "automatic"}, {8411, "pure-black"}, {8412, "rich-black"}, {8413, "automatic-full-black"}}},
    // save-context
    {{635}, {{8785, "public"}, {8786, "private"}, {8787, "mailbox"}}},
    // send-speed
    {{347},
     {{8100, "forced"}, {8102, "g3"}, {8105, "g3-auto"}, {8106, "g3-fixed"}, {8107, "g3-fixed-international"},
      {8108, "g3-international"}, {8109, "g4-auto"}, {9805, "super-g3"}}},
    // separator-sheets-type
    {{145}, {{6350, "slip-sheets"}, {6351, "none"}, {6352, "end-sheet"}}},
    // sides
    {{46}, {{5420, "one-sided"}, {5421, "two-sided-long-edge"}, {5422, "two-sided-short-edge"}}},
    // skip-blank-page
    {{1032}, {{11014, "none"}, {11013, "all"}}},
    // spot-color-mapping
    {{718}, {{9625, "use-pdl-values"}, {9626, "use-local-printer-values"}}},
    // toner-saver
    {{150}, {{7060, "standard"}, {7061, "none"}}},
    // trapping
    {{117}, {{6000, "all"}, {6001, "off"}, {6002, "black-only"}}},
    // tray-configuration-type
    {{946}, {{10230, "dedicated"}, {10231, "fully-adjustable"}}},
    // tray-fuser-position
    {{855}, {{9849, "post-fuser"}, {9850, "pre-fuser"}}},
    // tray-paper-path
    {{856}, {{9854, "bypass-tray"}, {9855, "envelope-tray"}, {9856, "normal"}}},
    // tray-selection-policy
    {{945}, {{10225, "automatic"}, {10226, "direct-only"}}},
    // tray-status
    {{196},
     {{7560, "disabled"}, {7561, "empty"}, {7562, "jammed"}, {7563, "lifting"}, {7564, "low"},
      {7565, "missing"}, {7566, "not-low"}, {7567, "not-ready"}, {7568, "open"}, {7569, "ready"},
      {7570, "stock-mismatch"}, {7571, "warming"}, {7572, "unknown"}}},
    // web-link-support-branding
    {{830}, {{9830, "lumeno-smart"}, {9831, "smart-vendaro"}}},
    // which-jobs
    {{864},
     {{9910, "completed"}, {9911, "not-completed"}, {9912, "pending"}, {9913, "pending-held"},
      {9914, "processing"}, {9915, "processing-stopped"}, {9916, "canceled"}, {9917, "aborted"},
      {9918, "all"}}},
    // wrap-cover-imaging
    {{995},
     {{10320, "none"}, {10321, "auto-by-page-size"}, {11003, "print-inside"}, {11004, "print-outside"},
      {11005, "print-both"}}},
    // kdrv-ad-color-access-control
    {{658}, {{9466, "Enabled"}, {9467, "Disabled"}}},
    // kdrv-adv-smart-2-up
    {{799}, {{9795, "adv-smart-2-up-enabled"}, {9796, "adv-smart-2-up-disabled"}}},
    // kdrv-adv-smart-proof
    {{800}, {{9790, "adv-smart-proof-enabled"}, {9791, "adv-smart-proof-disabled"}}},
    // kdrv-anchor-point
    {{161},
     {{7460, "drv-anchor-point-top-left"}, {7461, "drv-anchor-point-left"},
      {7462, "drv-anchor-point-bottom-left"}, {7463, "drv-anchor-point-top-right"},
      {7464, "drv-anchor-point-right"}, {7465, "drv-anchor-point-bottom-right"},
      {7466, "drv-anchor-point-top"}, {7467, "drv-anchor-point-center"}, {7468, "drv-anchor-point-bottom"}}},
    // kdrv-app-defaults-then-xml-pre-config
    {{973},
     {{10298, "apply-app-defaults-after-pre-config"}, {10299, "apply-app-defaults-before-pre-config"}}},
    // kdrv-banner-sheet
    {{47}, {{5430, "Disabled"}, {5431, "Enabled"}}},
    // kdrv-basekit
    {{232},
     {{7390, "drv-base-unidrv4"}, {7391, "drv-base-unidrv5"}, {7392, "drv-base-pscript4"},
      {7393, "drv-base-pscript5"}, {7394, "drv-base-vista"}}},
    // kdrv-black-configuration
    {{672},
     {{9525, "use-rgb-color-settings"}, {9526, "use-cmyk-color-settings"}, {9527, "use-gray-settings"}}},
    // kdrv-booklet-image-order
    {{51}, {{5460, "left-hand-fold"}, {5461, "right-hand-fold"}}},
    // kdrv-collation-selection
    {{415},
     {{8090, "selected-application-collation"}, {8091, "selected-printer-default"},
      {8092, "selected-collated"}, {8093, "selected-uncollated"}}},
    // kdrv-color-configuration
    {{668}, {{9505, "north-america"}, {9506, "europe"}, {9507, "japan"}, {9508, "color-config-custom"}}},
    // kdrv-color-more-adjustments
    {{676}, {{9535, "use-global-adjustments"}, {9536, "use-more-adjustments"}}},
    // kdrv-color-trapping
    {{691}, {{9560, "Enabled"}, {9561, "Disabled"}}},
    // kdrv-colorcapability
    {{233}, {{7420, "drv-colorcap-color"}, {7421, "drv-colorcap-mono"}}},
    // kdrv-config-color-output
    {{920}, {{10110, "kdrv-config-color"}, {10111, "kdrv-config-mono"}}},
    // kdrv-config-device-communication
    {{923},
     {{10130, "kdrv-config-disable-notifications"}, {10131, "kdrv-config-enable-notifications"},
      {10132, "kdrv-config-errors-and-warnings"}, {10133, "kdrv-config-enable-notifications-on-client"},
      {10134, "kdrv-config-disable-bidi"}}},
    // kdrv-config-draft-mode
    {{962}, {{10113, "kdrv-config-draft-disabled"}, {10114, "kdrv-config-draft-enabled"}}},
    // kdrv-config-duplex
    {{919},
     {{10105, "kdrv-config-one-sided"}, {10106, "kdrv-config-two-sided-long"},
      {10107, "kdrv-config-two-sided-short"}, {10108, "kdrv-config-two-sided-when-allowed"}}},
    // kdrv-config-images-per-page
    {{924},
     {{10140, "kdrv-config-one-up"}, {10141, "kdrv-config-two-up"}, {10142, "kdrv-config-four-up"},
      {10143, "kdrv-config-six-up"}, {10144, "kdrv-config-nine-up"}, {10145, "kdrv-config-sixteen-up"}}},
    // kdrv-config-job-identification
    {{921},
     {{10115, "kdrv-config-job-id-disabled"}, {10116, "kdrv-config-job-id-banner-sheet"},
      {10117, "kdrv-config-job-id-margins-first-page"}, {10118, "kdrv-config-job-id-margins-all-pages"}}},
    // kdrv-config-secure-print-only
    {{932},
     {{10190, "kdrv-config-secure-print-only-disabled"}, {10191, "kdrv-config-secure-print-only-enabled"}}},
    // kdrv-config-stapling
    {{922},
     {{10120, "kdrv-config-no-staples"}, {10121, "kdrv-config-one-staple"},
      {10122, "kdrv-config-two-staples"}, {10123, "kdrv-config-four-staples"}}},
    // kdrv-copies-selection
    {{44},
     {{5400, "Use-Application-Copies"}, {5401, "Override-Application-Copies"},
      {5402, "Printer-Default-Copies"}}},
    // kdrv-cover-options
    {{272},
     {{7760, "cover-none"}, {7761, "cover-front-only"}, {7762, "cover-back-only"}, {7763, "cover-both-same"},
      {7764, "cover-both-different"}}},
    // kdrv-dev-accounting-mask-account-id
    {{243}, {{7670, "on"}, {7671, "off"}}},
    // kdrv-dev-accounting-mask-billing-id
    {{1002}, {{10325, "on"}, {10326, "off"}}},
    // kdrv-dev-accounting-mask-user-id
    {{242}, {{7660, "on"}, {7661, "off"}}},
    // kdrv-dev-accounting-prompt-option
    {{240},
     {{7640, "never"}, {7641, "every-job"}, {7644, "for-color"}, {7645, "for-fax"},
      {7646, "not-for-black-and-white"}, {7647, "for-color-and-fax"}}},
    // kdrv-dev-accounting-save-ids
    {{241}, {{7650, "on"}, {7651, "off"}}},
    // kdrv-dev-job-accounting-user-id-edit
    {{1010}, {{10095, "kdrv-allow-edit"}, {10096, "kdrv-disallow-edit"}}},
    // kdrv-device-admin-ovr-def
    {{487}, {{8625, "admin-ovr-defaults-enabled"}, {8626, "admin-ovr-defaults-disabled"}}},
    // kdrv-device-bidi-communication
    {{256},
     {{7750, "bidi-communication-auto"}, {7751, "bidi-communication-off"},
      {7752, "bidi-communication-manual"}}},
    // kdrv-device-black-and-white-only
    {{652}, {{9430, "black-and-white-only-enabled"}, {9431, "black-and-white-only-disabled"}}},
    // kdrv-device-clips-punched-media
    {{825}, {{9825, "kdrv-device-clips-punched-media"}, {9826, "kdrv-device-does-not-clip-punched-media"}}},
    // kdrv-device-connection
    {{421},
     {{8200, "device-connection-none"}, {8201, "device-connection-connected"},
      {8202, "device-connection-connected-with-data"}, {8203, "device-connection-disconnected"}}},
    // kdrv-device-green-banner-page
    {{812}, {{9800, "hide-green-banner-page"}, {9801, "show-green-banner-page"}}},
    // kdrv-device-ldap-print-authentication
    {{1045},
     {{11017, "ldap-print-authentication-none"}, {11018, "ldap-print-authentication-ldapserver"},
      {11019, "ldap-print-authentication-domain"}}},
    // kdrv-device-ldap-print-password-expiration
    {{1028},
     {{10962, "ldap-print-expire-never"}, {10963, "ldap-print-expire-every"},
      {11020, "ldap-print-expire-logon"}, {10964, "ldap-print-expire-1-minute"},
      {10965, "ldap-print-expire-5-minutes"}, {10966, "ldap-print-expire-10-minutes"},
      {10967, "ldap-print-expire-15-minutes"}, {10968, "ldap-print-expire-20-minutes"},
      {10969, "ldap-print-expire-30-minutes"}, {10970, "ldap-print-expire-45-minutes"},
      {10971, "ldap-print-expire-hour"}, {10972, "ldap-print-expire-2-hours"},
      {10973, "ldap-print-expire-3-hours"}, {10974, "ldap-print-expire-4-hours"},
      {10975, "ldap-print-expire-5-hours"}, {10976, "ldap-print-expire-6-hours"},
      {10977, "ldap-print-expire-7-hours"}, {10978, "ldap-print-expire-8-hours"},
      {10979, "ldap-print-expire-9-hours"}, {10980, "ldap-print-expire-10-hours"},
      {10981, "ldap-print-expire-11-hours"}, {10982, "ldap-print-expire-12-hours"},
      {10983, "ldap-print-expire-13-hours"}, {10984, "ldap-print-expire-14-hours"},
      {10985, "ldap-print-expire-15-hours"}, {10986, "ldap-print-expire-16-hours"},
      {10987, "ldap-print-expire-17-hours"}, {10988, "ldap-print-expire-18-hours"},
      {10989, "ldap-print-expire-19-hours"}, {10990, "ldap-print-expire-20-hours"},
      {10991, "ldap-print-expire-21-hours"}, {10992, "ldap-print-expire-22-hours"},
      {10993, "ldap-print-expire-23-hours"}, {10994, "ldap-print-expire-24-hours"}}},
    // kdrv-device-ldap-print-password-prompt
    {{1027}, {{10995, "ldap-print-prompt-every"}, {10996, "ldap-print-prompt-on-expiration"}}},
    // kdrv-device-printrateunit
    {{251},
     {{7700, "pages-per-min"}, {7701, "chars-per-sec"}, {7702, "lines-per-min"}, {7703, "inches-per-min"}}},
    // kdrv-device-secure-print-only
    {{486}, {{8620, "secure-print-only-enabled"}, {8621, "secure-print-only-disabled"}}},
    // kdrv-device-secure-print-password-expiration
    {{646},
     {{8800, "advanced-secure-print-expire-never"}, {8801, "advanced-secure-print-expire-every"},
      {8802, "advanced-secure-print-expire-hour"}, {8803, "advanced-secure-print-expire-2-hour"},
      {8804, "advanced-secure-print-expire-3-hour"}, {8805, "advanced-secure-print-expire-4-hour"},
      {8806, "advanced-secure-print-expire-8-hour"}, {8807, "advanced-secure-print-expire-day"},
      {8808, "advanced-secure-print-expire-5-day"}, {8809, "advanced-secure-print-expire-week"},
      {8810, "advanced-secure-print-expire-2-week"}, {8811, "advanced-secure-print-expire-3-week"},
      {8812, "advanced-secure-print-expire-month"}, {8813, "advanced-secure-print-expire-2-month"},
      {8814, "advanced-secure-print-expire-3-month"}}},
    // kdrv-device-secure-print-password-prompt
    {{647},
     {{8820, "advanced-secure-print-prompt-every"}, {8821, "advanced-secure-print-prompt-on-expiration"}}},
    // kdrv-device-staple
    {{252}, {{7720, "stapling-capable"}, {7721, "not-stapling-capable"}}},
    // kdrv-display-link-to-online-help
    {{977}, {{10308, "display-link-to-online-help-enable"}, {10309, "display-link-to-online-help-disable"}}},
    // kdrv-draft-mode
    {{54}, {{8390, "Disabled"}, {8391, "Enabled"}}},
    // kdrv-driver-collate-req
    {{1054}, {{11037, "Enabled"}, {11038, "Disabled"}}},
    // kdrv-driver-pdl
    {{231},
     {{7360, "pdl-pclxl"}, {7361, "pdl-pcl5"}, {7362, "pdl-raster"}, {7363, "pdl-ps"}, {7364, "pdl-xps"},
      {7365, "pdl-pdf"}}},
    // kdrv-driver-renderer
    {{650}, {{9405, "renderer-unidrv"}, {9406, "renderer-pscript"}, {9407, "renderer-xpsdrv"}}},
    // kdrv-enable-booklet-trim
    {{970}, {{10297, "kdrv-trim"}}},
    // kdrv-enable-booklet-trim-top-bottom
    {{1100}, {{11181, "kdrv-trim-top-bottom"}}},
    // kdrv-finishing-binding-edge
    {{840},
     {{9835, "bind-automatic-deprecated"}, {9836, "bind-on-long-edge-deprecated"},
      {9837, "bind-on-short-edge-deprecated"}, {9841, "bind-automatic"}, {9842, "bind-on-long-edge"},
      {9843, "bind-on-short-edge"}}},
    // kdrv-fit-force-to-page
    {{219}, {{7260, "auto-scale"}, {7261, "no-scale"}, {7262, "manual-scale"}}},
    // kdrv-gloss-level
    {{748}, {{9675, "normal"}, {9676, "enhanced"}}},
    // kdrv-green-features
    {{798}, {{9780, "green-features-enabled"}, {9781, "green-features-disabled"}}},
    // kdrv-honor-output-size
    {{751}, {{9685, "honor-last-output-size-true"}, {9686, "honor-last-output-size-false"}}},
    // kdrv-image-assist-threshold
    {{958},
     {{10248, "kdrv-image-assist-threshold-disabled"}, {10249, "kdrv-image-assist-threshold-25"},
      {10250, "kdrv-image-assist-threshold-100"}, {10251, "kdrv-image-assist-threshold-255"}}},
    // kdrv-image-compression
    {{1050},
     {{11029, "kdrv-image-compression-disabled"}, {11030, "kdrv-image-compression-lossless"},
      {11031, "kdrv-image-compression-good"}, {11032, "kdrv-image-compression-better"},
      {11033, "kdrv-image-compression-best"}, {11034, "kdrv-image-compression-dynamic"}}},
    // kdrv-image-shift-options
    {{431},
     {{8170, "image-shift-independent"}, {8171, "image-shift-mirror-x"}, {8172, "image-shift-mirror-y"},
      {8173, "image-shift-mirror-both"}, {8174, "image-shift-mirror-x-tandem-y"},
      {8175, "image-shift-mirror-y-tandem-x"}, {8176, "image-shift-tandem-x"}, {8177, "image-shift-tandem-y"},
      {8178, "image-shift-tandem-both"}}},
    // kdrv-image-smoothing
    {{53}, {{5490, "Disabled"}, {5491, "Enabled"}}},
    // kdrv-inbox
    {{253}, {{7450, "drv-is-inbox"}, {7451, "drv-isnot-inbox"}}},
    // kdrv-insert-options
    {{273}, {{7770, "insert-after-page"}, {7771, "insert-before-page-1"}}},
    // kdrv-intelligent-rotation
    {{949}, {{10238, "intelligent-rotation-enable"}, {10239, "intelligent-rotation-disable"}}},
    // kdrv-job-account-type
    {{246}, {{7680, "default-group-account"}, {7681, "general-account"}, {7682, "group-account"}}},
    // kdrv-job-identification
    {{931},
     {{10184, "print-id-banner-sheet"}, {10185, "print-id-first-page"}, {10186, "print-id-all-pages"},
      {10343, "custom-banner-sheet"}}},
    // kdrv-job-notification
    {{1043}, {{11001, "kdrv-notification-on"}, {11002, "kdrv-notification-off"}}},
    // kdrv-job-notification-deprecated
    {{750}, {{9680, "kdrv-notification-on-deprecated"}, {9681, "kdrv-notification-off-deprecated"}}},
    // kdrv-job-type
    {{36},
     {{7890, "normal-print"}, {7891, "secure-print"}, {7892, "sample-set"}, {7893, "delayed-print"},
      {7894, "fax"}, {7895, "save"}, {7896, "print-and-save"}, {7897, "personal-print"},
      {7898, "personal-saved-print"}, {7899, "proof-print"}, {7900, "saved-print"}, {7901, "print-with"},
      {7902, "hold-job"}, {7903, "create-background-form"}, {7904, "none"}}},
    // kdrv-job-xmlconfig-account-id
    {{1112},
     {{11201, "default-group-account-xml-dummy"}, {11202, "general-account-xml-dummy"},
      {11203, "group-account-xml-dummy"}}},
    // kdrv-lanfax-coversheet
    {{334}, {{8210, "lanfax-coversheet-off"}, {8211, "lanfax-coversheet-on"}}},
    // kdrv-lanfax-recipientinfo
    {{335},
     {{8360, "lanfax-recipientinfo-show"}, {8361, "lanfax-recipientinfo-hide"},
      {8362, "lanfax-recipientinfo-custom"}}},
    // kdrv-lanfax-send
    {{341}, {{8230, "lanfax-send-now"}, {8231, "lanfax-send-at"}}},
    // kdrv-lanfax-senderinfo
    {{336},
     {{8370, "lanfax-senderinfo-show"}, {8371, "lanfax-senderinfo-hide"},
      {8372, "lanfax-senderinfo-custom"}}},
    // kdrv-language
    {{860},
     {{9860, "kdrv-language-use-system"}, {11045, "ar"}, {9861, "bg"}, {9862, "ca-es"}, {9863, "cs"},
      {9864, "da"}, {9865, "de"}, {9866, "el"}, {9867, "en-us"}, {9868, "es"}, {9869, "fi"}, {9870, "fr"},
      {9871, "he"}, {9872, "hu"}, {9873, "it"}, {9874, "ja"}, {9875, "ko"}, {9876, "nl"}, {9877, "no"},
      {9878, "pl"}, {9879, "pt-br"}, {9880, "ro"}, {9881, "ru"}, {9882, "sv"}, {9883, "tr"}, {9884, "uk"},
      {9885, "zh-chs"}, {9886, "zh-cht"}, {9887, "kdrv-language-resource-ids"}}},
    // kdrv-media-sides-coated
    {{443}, {{6980, "uncoated"}, {6981, "one-sided"}, {6982, "two-sided"}}},
    // kdrv-media-type-state
    {{1064}, {{11053, "set-by-user"}, {11054, "set-by-application"}, {11055, "set-by-driver"}}},
    // kdrv-ms-adv-printing-feat
    {{23}, {{5150, "ms-off"}, {5151, "ms-on"}}},
    // kdrv-ms-icm-intent
    {{16},
     {{5090, "ms-abs-colorimetric"}, {5091, "ms-colorimetric"}, {5092, "ms-contrast"},
      {5093, "ms-saturation"}}},
    // kdrv-ms-icm-method
    {{15}, {{5070, "ms-none"}, {5071, "ms-system"}, {5072, "ms-driver"}, {5073, "ms-device"}}},
    // kdrv-ms-page-order
    {{21}, {{5120, "ms-normal"}, {5121, "ms-reverse"}}},
    // kdrv-ms-ps-language-level
    {{25}, {{5170, "ms-1"}, {5171, "ms-2"}, {5172, "ms-3"}}},
    // kdrv-ms-ps-negative-image
    {{28}, {{5200, "ms-off"}, {5201, "ms-on"}}},
    // kdrv-ms-ps-output-format
    {{24}, {{5160, "ms-speed"}, {5161, "ms-portability"}, {5162, "ms-eps"}, {5163, "ms-archive"}}},
    // kdrv-ms-ps-send-error-handler
    {{26}, {{5180, "ms-off"}, {5181, "ms-on"}}},
    // kdrv-ms-ps-true-type-dl-option
    {{29}, {{5210, "ms-auto"}, {5211, "ms-outline"}, {5212, "ms-bitmap"}, {5213, "ms-native"}}},
    // kdrv-ms-true-type-opt
    {{11}, {{5050, "ms-bitmap"}, {5051, "ms-download"}, {5052, "ms-outline"}, {5053, "ms-subst-device"}}},
    // kdrv-ms-uni-graphics-mode
    {{31}, {{5230, "ms-raster"}, {5231, "ms-vector"}}},
    // kdrv-ms-uni-halftone
    {{33}, {{5240, "ms-normal"}, {5241, "ms-hi-contrast"}, {5242, "ms-hi-brightness"}}},
    // kdrv-ms-uni-print-opt
    {{30}, {{5220, "ms-off"}, {5221, "ms-on"}}},
    // kdrv-ms-uni-true-type-dl-option
    {{32}, {{5250, "ms-true-type"}, {5251, "ms-bitmap"}, {5252, "ms-none"}}},
    // kdrv-notification-alert-tone
    {{976}, {{10306, "notification-alert-tone-enable"}, {10307, "notification-alert-tone-disable"}}},
    // kdrv-notify-for-completed-jobs
    {{974}, {{10302, "notify-for-completed-jobs-enable"}, {10303, "notify-for-completed-jobs-disable"}}},
    // kdrv-notify-for-other-jobs
    {{975}, {{10304, "notify-for-other-jobs-enable"}, {10305, "notify-for-other-jobs-disable"}}},
    // kdrv-operating-system
    {{230},
     {{7330, "os-nt4"}, {7331, "os-win2000"}, {7332, "os-xp"}, {7333, "os-dotnetserver"}, {7334, "os-other"},
      {7335, "os-vista"}, {7336, "os-xp64"}, {7337, "os-dotnetserver64"}, {7338, "os-vista64"},
      {7339, "os-win7-32"}, {7340, "os-win7-64"}, {7341, "os-winserver2008-32"},
      {7342, "os-winserver2008-64"}, {11011, "os-win8-32"}, {11012, "os-win8-64"},
      {11024, "os-winserver2012-32"}, {11025, "os-winserver2012-64"}, {11193, "os-win8.1-32"},
      {11194, "os-win8.1-64"}, {11195, "os-winserver2012R2-32"}, {11196, "os-winserver2012R2-64"},
      {11197, "os-win10-32"}, {11198, "os-win10-64"}, {11199, "os-winserver2016-32"},
      {11200, "os-winserver2016-64"}, {7343, "os-newer"}}},
    // kdrv-orientation
    {{948},
     {{10235, "orientation-portrait"}, {10236, "orientation-landscape"},
      {10237, "orientation-portrait-and-landscape"}}},
    // kdrv-pad-print-status
    {{737}, {{9667, "pad-disabled"}, {9668, "pad-enabled"}}},
    // kdrv-page-layout
    {{215},
     {{7240, "1-up"}, {7241, "2-up"}, {7242, "4-up"}, {7243, "6-up"}, {7244, "9-up"}, {7245, "16-up"}}},
    // kdrv-page-layout-outlines
    {{217}, {{7610, "on"}, {7611, "off"}}},
    // kdrv-pcl-pass-through
    {{1075}, {{11087, "Disabled"}, {11088, "Enabled"}}},
    // kdrv-personal-saved-and-print
    {{37}, {{8070, "saved-job"}, {8071, "personal-saved-job"}, {8072, "saved-and-print"}}},
    // kdrv-lumeno-separator
    {{418},
     {{8130, "separator-end-of-job"}, {8131, "separator-end-of-set"}, {8132, "separator-end-of-page"}}},
    // kdrv-postscript-compression
    {{1039}, {{11008, "standard"}, {11009, "enhanced"}}},
    // kdrv-print-page-mode
    {{767}, {{9735, "Off"}, {9736, "On"}}},
    // kdrv-print-with-jobs
    {{468},
     {{8610, "print-with-personal-and-shared"}, {8611, "print-with-shared"}, {8612, "print-with-personal"}}},
    // kdrv-printer-company-name
    {{607},
     {{8725, "kdrv-printer-company-name-kelvo"}, {8726, "kdrv-printer-company-name-norvkelvo"},
      {8727, "kdrv-printer-company-name-brix"}, {8728, "kdrv-printer-company-name-malven"}}},
    // kdrv-printer-controller-family
    {{285},
     {{8430, "kdrv-quillon"}, {8431, "kdrv-brackwell"}, {8432, "kdrv-ravmon"}, {8433, "kdrv-pellam"},
      {8434, "kdrv-ombrel"}, {11159, "kdrv-sarrow"}}},
    // kdrv-printpreview
    {{963}, {{10253, "kdrv-printpreview-on"}, {10254, "kdrv-printpreview-off"}}},
    // kdrv-priv-more-color-adjustments
    {{2319}, {{10571, "kdrv-use-more-adjustments"}}},
    // kdrv-priv-nl-adjustment
    {{2260},
     {{10532, "kdrv-dark"}, {10533, "kdrv-light"}, {10534, "kdrv-contrasty"}, {10535, "kdrv-colorful"},
      {10536, "kdrv-strong"}, {10537, "kdrv-saturated"}, {10538, "kdrv-bright"}, {10540, "kdrv-vivid"},
      {10541, "kdrv-warm"}, {10542, "kdrv-white"}, {10543, "kdrv-black"}, {10544, "kdrv-red"},
      {10545, "kdrv-green"}, {10546, "kdrv-blue"}, {10547, "kdrv-yellow"}, {10548, "kdrv-sunny"},
      {10549, "kdrv-cloudy"}, {10550, "kdrv-sedate"}, {10551, "kdrv-flat"}, {10552, "kdrv-cool"},
      {10553, "kdrv-dull"}, {10554, "kdrv-zippy"}, {10556, "kdrv-foggy"}, {10557, "kdrv-hazy"},
      {10558, "kdrv-gray"}, {10559, "kdrv-brown"}, {10560, "kdrv-purple"}, {10561, "kdrv-pink"},
      {10562, "kdrv-orange"}, {10563, "kdrv-cyan"}, {10564, "kdrv-magenta"}}},
    // kdrv-priv-nl-color-mode
    {{2272}, {{10565, "kdrv-color-mode-basic"}, {10566, "kdrv-color-mode-advanced"}}},
    // kdrv-priv-nl-colors
    {{2258},
     {{10503, "kdrv-colors"}, {10504, "kdrv-sky-blue"}, {10505, "kdrv-skin"}, {10506, "kdrv-yellow-green"},
      {10507, "kdrv-cyan"}, {10508, "kdrv-blue"}, {10509, "kdrv-purple"}, {10510, "kdrv-pink"},
      {10511, "kdrv-magenta"}, {10512, "kdrv-red"}, {10513, "kdrv-orange"}, {10514, "kdrv-yellow"},
      {10515, "kdrv-green"}, {10516, "kdrv-white"}, {10517, "kdrv-gray"}, {10518, "kdrv-brown"},
      {10519, "kdrv-black"}, {10520, "kdrv-all-colors-except-white"}}},
    // kdrv-priv-nl-magnitude
    {{2259},
     {{10521, "kdrv-a-lot-more"}, {10522, "kdrv-considerably-more"}, {10523, "kdrv-moderately-more"},
      {10524, "kdrv-more"}, {10525, "kdrv-slightly-more"}, {10526, "kdrv-slightly-less"},
      {10527, "kdrv-moderately-less"}, {10528, "kdrv-less"}, {10529, "kdrv-considerably-less"},
      {10530, "kdrv-a-lot-less"}, {10531, "kdrv-completely"}}},
    // kdrv-priv-nl-modifier
    {{2257},
     {{10487, "kdrv-all-colors-except"}, {10488, "kdrv-light"}, {10489, "kdrv-medium"}, {10490, "kdrv-dark"},
      {10491, "kdrv-very-dark"}, {10492, "kdrv-pale"}, {10493, "kdrv-brilliant"}, {10494, "kdrv-medium-dark"},
      {10495, "kdrv-medium-light"}, {10496, "kdrv-moderate"}, {10498, "kdrv-very-light"},
      {10500, "kdrv-very-pale"}, {10501, "kdrv-vivid"}, {10502, "kdrv-all"}}},
    // kdrv-priv-ui-advanced-paper-state
    {{2086},
     {{10402, "kdrv-priv-ui-aps-normal"}, {10403, "kdrv-priv-ui-aps-no-force-tray"},
      {10404, "kdrv-priv-ui-aps-no-force-none"}, {10405, "kdrv-priv-ui-aps-force-none"}}},
    // kdrv-priv-ui-bg-form-type
    {{2403}, {{10637, "kdrv-priv-ui-bg-form-none"}, {10638, "kdrv-priv-ui-bg-form-custom"}}},
    // kdrv-priv-ui-bidi-refresh-rate-combo
    {{2393},
     {{10626, "kdrv-priv-ui-refresh-30-seconds"}, {10627, "kdrv-priv-ui-refresh-1-minute"},
      {10628, "kdrv-priv-ui-refresh-5-minutes"}, {10629, "kdrv-priv-ui-refresh-custom"}}},
    // kdrv-priv-ui-bypass-tab-margin
    {{2434},
     {{11162, "kdrv-priv-ui-bypass-tab-margin-none"}, {11163, "kdrv-priv-ui-bypass-tab-margin-inches"},
      {11164, "kdrv-priv-ui-bypass-tab-margin-mm"}, {11165, "kdrv-priv-ui-bypass-tab-margin-custom"}}},
    // kdrv-priv-ui-color-type
    {{2173}, {{10448, "kdrv-priv-ui-color-type-srgb"}, {10449, "kdrv-priv-ui-color-type-hsv"}}},
    // kdrv-priv-ui-delay-am-pm
    {{2326}, {{10580, "kdrv-priv-ui-am"}, {10581, "kdrv-priv-ui-pm"}}},
    // kdrv-priv-ui-draft-watermak
    {{2437}, {{11175, "on"}, {11176, "off"}}},
    // kdrv-priv-ui-fax-job-type
    {{2431}, {{11147, "fax-on"}, {11148, "fax-off"}}},
    // kdrv-priv-ui-fax-send
    {{2327}, {{10582, "kdrv-priv-ui-fax-send-now"}, {10583, "kdrv-priv-ui-fax-send-at"}}},
    // kdrv-priv-ui-green-banner-off
    {{2286},
     {{10567, "kdrv-priv-ui-green-turn-off-banner-page"}, {10568, "kdrv-priv-ui-green-turn-on-banner-page"}}},
    // kdrv-priv-ui-green-print-job-id
    {{2371},
     {{10606, "kdrv-priv-ui-job-id-margins-none"}, {10607, "kdrv-priv-ui-job-id-margins-first-page"},
      {10608, "kdrv-priv-ui-job-id-margins-all"}}},
    // kdrv-priv-ui-green-set-smart-proof-print
    {{2289},
     {{10569, "kdrv-priv-ui-green-smart-proof-enabled"}, {10570, "kdrv-priv-ui-green-smart-proof-disabled"}}},
    // kdrv-priv-ui-image-options-branch
    {{2369},
     {{10595, "kdrv-priv-ui-image-options-office-color-ps"},
      {10596, "kdrv-priv-ui-image-options-office-color-pcl"},
      {10597, "kdrv-priv-ui-image-options-office-mono-ps"},
      {10598, "kdrv-priv-ui-image-options-office-mono-pcl"},
      {10599, "kdrv-priv-ui-image-options-pellam-color-ps"},
      {10600, "kdrv-priv-ui-image-options-pellam-color-pcl"},
      {10601, "kdrv-priv-ui-image-options-production-color"},
      {10602, "kdrv-priv-ui-image-options-production-highlight-color"},
      {10603, "kdrv-priv-ui-image-options-production-mono"},
      {10633, "kdrv-priv-ui-image-options-office-mono-xps"},
      {10634, "kdrv-priv-ui-image-options-office-color-xps"},
      {11039, "kdrv-priv-ui-image-options-cbr-color-restricted"},
      {11064, "kdrv-priv-ui-image-options-pellam-color-adjustment-ps"},
      {11066, "kdrv-priv-ui-image-options-pellam-color-adjustment-pcl"}}},
    // kdrv-priv-ui-job-type-disable
    {{2435}, {{11167, "on"}, {11168, "off"}}},
    // kdrv-priv-ui-lanfax-default-phonebook-options
    {{2304},
     {{10431, "kdrv-priv-ui-default-phonebook-ldap"}, {10432, "kdrv-priv-ui-default-phonebook-personal"},
      {10433, "kdrv-priv-ui-default-phonebook-shared"}, {10643, "kdrv-priv-ui-default-phonebook-device"}}},
    // kdrv-priv-ui-lanfax-ldap-status
    {{2298},
     {{10440, "kdrv-priv-ui-lanfax-ldap-status-disabled"}, {10441, "kdrv-priv-ui-lanfax-ldap-status-enabled"},
      {10442, "kdrv-priv-ui-lanfax-ldap-status-unavailable"}}},
    // kdrv-priv-ui-lanfax-old-phonebook-option
    {{2152},
     {{10437, "kdrv-priv-ui-lanfax-phonebook-use-old-phonebook"},
      {10438, "kdrv-priv-ui-lanfax-phonebook-move-old-phonebook"},
      {10439, "kdrv-priv-ui-lanfax-phonebook-create-new-phonebook"}}},
    // kdrv-priv-ui-lanfax-phonebook-format
    {{2198},
     {{10461, "kdrv-priv-ui-lanfax-phonebook-use-old-format"},
      {10462, "kdrv-priv-ui-lanfax-phonebook-use-new-format"},
      {10463, "kdrv-priv-ui-lanfax-phonebook-no-conversion"}}},
    // kdrv-priv-ui-lanfax-phonebook-options
    {{2303},
     {{10428, "kdrv-priv-ui-phonebook-ldap"}, {10429, "kdrv-priv-ui-phonebook-personal"},
      {10430, "kdrv-priv-ui-phonebook-shared"}, {10644, "kdrv-priv-ui-phonebook-device"}}},
    // kdrv-priv-ui-lanfax-phonebook-to-edit
    {{2378},
     {{10434, "kdrv-priv-ui-default-phonebook-other"}, {10435, "kdrv-priv-ui-default-phonebook-personal"},
      {10436, "kdrv-priv-ui-default-phonebook-shared"}}},
    // kdrv-priv-ui-lanfax-recipient-type
    {{2317},
     {{10443, "kdrv-priv-ui-lanfax-recipient-personal-group"},
      {10444, "kdrv-priv-ui-lanfax-recipient-personal-entry"},
      {10445, "kdrv-priv-ui-lanfax-recipient-shared-group"},
      {10446, "kdrv-priv-ui-lanfax-recipient-shared-entry"},
      {10447, "kdrv-priv-ui-lanfax-recipient-ldap-entry"},
      {10645, "kdrv-priv-ui-lanfax-recipient-device-entry"}}},
    // kdrv-priv-ui-lanfax-watermark-type-options
    {{2247},
     {{10485, "kdrv-priv-ui-lanfax-watermark-type-text"},
      {10486, "kdrv-priv-ui-lanfax-watermark-type-picture"}}},
    // kdrv-priv-ui-named-paper-selected-item-state
    {{2041},
     {{10464, "kdrv-priv-ui-selected-item-state-none"}, {10465, "kdrv-priv-ui-selected-item-state-normal"},
      {10466, "kdrv-priv-ui-selected-item-state-unsupported-values"},
      {10467, "kdrv-priv-ui-selected-item-state-unsupported-attributes"}}},
    // kdrv-priv-ui-one-staple-two-sided
    {{2430}, {{11143, "on"}, {11144, "off"}}},
    // kdrv-priv-ui-pad-print-status
    {{2321}, {{10572, "kdrv-priv-ui-pad-print-disabled"}, {10573, "kdrv-priv-ui-pad-print-enabled"}}},
    // kdrv-priv-ui-paper-mismatch-type
    {{2186},
     {{10454, "kdrv-priv-ui-paper-mismatch-size"}, {10455, "kdrv-priv-ui-paper-mismatch-type"},
      {10456, "kdrv-priv-ui-paper-mismatch-color"}, {10457, "kdrv-priv-ui-paper-mismatch-size-type"},
      {10458, "kdrv-priv-ui-paper-mismatch-size-color"}, {10459, "kdrv-priv-ui-paper-mismatch-type-color"},
      {10460, "kdrv-priv-ui-paper-mismatch-size-type-color"}}},
    // kdrv-priv-ui-passcode-branch
    {{2352}, {{10589, "kdrv-priv-ui-passcode-basic-mode"}, {10590, "kdrv-priv-ui-passcode-multi-mode"}}},
    // kdrv-priv-ui-passcode-management-type
    {{2353}, {{10591, "kdrv-priv-ui-replace-passcode"}, {10592, "kdrv-priv-ui-manage-multiple-passcodes"}}},
    // kdrv-priv-ui-pb-ref-edge
    {{2380},
     {{10574, "kdrv-priv-ui-pb-Port-left"}, {10575, "kdrv-priv-ui-pb-Port-right"},
      {10576, "kdrv-priv-ui-pb-land-top"}, {10577, "kdrv-priv-ui-pb-land-bottom"}}},
    // kdrv-priv-ui-printed-cover
    {{2210}, {{10468, "kdrv-priv-ui-printed-cover-none"}, {10469, "kdrv-priv-ui-printed-cover-on"}}},
    // kdrv-priv-ui-save-job-name-char-branch
    {{2429}, {{11139, "all-chars-support"}, {11140, "select-chars-support"}}},
    // kdrv-priv-ui-saved-settings-status
    {{2232},
     {{10470, "kdrv-priv-ui-saved-settings-shared"}, {10471, "kdrv-priv-ui-saved-settings-unshared"}}},
    // kdrv-priv-ui-secure-print-branch
    {{2292}, {{9787, "numeric"}, {9788, "alpha-numeric"}}},
    // kdrv-priv-ui-secure-print-job-name-branch
    {{2425}, {{11112, "required"}, {11113, "not-required"}}},
    // kdrv-priv-ui-secure-print-job-notes
    {{2428}, {{11133, "required"}, {11134, "not-required"}}},
    // kdrv-priv-ui-select-booklet-layout
    {{2408}, {{10646, "kdrv-priv-ui-imposed-by-driver"}, {10647, "kdrv-priv-ui-pre-imposed-by-app"}}},
    // kdrv-priv-ui-tab-margin
    {{2184},
     {{10450, "kdrv-priv-ui-tab-margin-none"}, {10451, "kdrv-priv-ui-tab-margin-inches"},
      {10452, "kdrv-priv-ui-tab-margin-mm"}, {10453, "kdrv-priv-ui-tab-margin-custom"}}},
    // kdrv-priv-ui-tray
    {{2087},
     {{10406, "kdrv-priv-ui-tray-1"}, {10407, "kdrv-priv-ui-tray-2"}, {10408, "kdrv-priv-ui-tray-3"},
      {10409, "kdrv-priv-ui-tray-4"}, {10410, "kdrv-priv-ui-tray-5"}, {10411, "kdrv-priv-ui-tray-6"},
      {10412, "kdrv-priv-ui-tray-7"}, {10413, "kdrv-priv-ui-tray-8"}, {10414, "kdrv-priv-ui-tray-9"},
      {10593, "kdrv-priv-ui-pb-inserter-tray"}, {10415, "kdrv-priv-ui-tray-1-manual-feed"},
      {10416, "kdrv-priv-ui-tray-2-manual-feed"}, {10417, "kdrv-priv-ui-tray-3-manual-feed"},
      {10418, "kdrv-priv-ui-tray-4-manual-feed"}, {10419, "kdrv-priv-ui-tray-5-manual-feed"},
      {10420, "kdrv-priv-ui-tray-6-manual-feed"}, {10421, "kdrv-priv-ui-tray-7-manual-feed"},
      {10422, "kdrv-priv-ui-tray-8-manual-feed"}, {10423, "kdrv-priv-ui-tray-9-manual-feed"},
      {10424, "kdrv-priv-ui-bypass"}, {10425, "kdrv-priv-ui-tray-1-bybass"},
      {10426, "kdrv-priv-ui-tray-4-bypass"}, {10427, "kdrv-priv-ui-bypass-tray-5"}}},
    // kdrv-priv-ui-tray-mapping-document-tray
    {{2334},
     {{10585, "kdrv-priv-ui-tray-mapping-manual-tray-entry"},
      {10586, "kdrv-priv-ui-tray-mapping-select-all"}}},
    // kdrv-priv-ui-tray-mapping-printer
    {{2333}, {{10584, "kdrv-priv-ui-tray-mapping-printer-other"}}},
    // kdrv-priv-ui-type-mismatch-resolution
    {{2323}, {{10578, "kdrv-priv-ui-paper-mismatch-prompt"}, {10579, "kdrv-priv-ui-paper-mismatch-ignore"}}},
    // kdrv-priv-ui-unsupported-trays-selection
    {{2345},
     {{10587, "kdrv-priv-ui-delete-all-tray-mappings"},
      {10588, "kdrv-priv-delete-all-unsupported-tray-mappings"}}},
    // kdrv-priv-ui-watermark-color-options
    {{2245}, {{10483, "kdrv-priv-ui-watermark-color"}, {10484, "kdrv-priv-ui-watermark-blackandwhite"}}},
    // kdrv-priv-ui-watermark-timestamp-options
    {{2239},
     {{10475, "kdrv-priv-ui-watermark-datetime"}, {10476, "kdrv-priv-ui-watermark-date"},
      {10477, "kdrv-priv-ui-watermark-time"}, {10478, "kdrv-priv-ui-watermark-weekday-datetime"},
      {10479, "kdrv-priv-ui-watermark-weekday-date"},
      {10480, "kdrv-priv-ui-watermark-weekday-datetime-timezone"},
      {10481, "kdrv-priv-ui-watermark-datetime-timezone"}, {10482, "kdrv-priv-ui-watermark-time-timezone"}}},
    // kdrv-priv-ui-watermark-type-options
    {{2237},
     {{10472, "kdrv-priv-ui-watermark-type-text"}, {10473, "kdrv-priv-ui-watermark-type-timestamp"},
      {10474, "kdrv-priv-ui-watermark-type-picture"}}},
    // kdrv-priv-what-cover-type
    {{2370}, {{10604, "kdrv-priv-ui-2-cover-types"}, {10605, "kdrv-priv-ui-3-or-4-cover-types"}}},
    // kdrv-privileged-color-print
    {{660}, {{9468, "Yes"}, {9469, "No"}}},
    // kdrv-ps-pass-through
    {{50}, {{8120, "Disabled"}, {8121, "Enabled"}}},
    // kdrv-saved-job-disk-avail
    {{274}, {{8320, "disk-space-too-low"}, {8321, "disk-space-warning"}, {8322, "disk-space-ample"}}},
    // kdrv-saved-settings-permissions
    {{566}, {{8705, "drv-saved-settings-permissions-full"}, {8706, "drv-saved-settings-permissions-none"}}},
    // kdrv-send-kelvo-job-ticket
    {{58}, {{5500, "On"}, {5501, "Off"}, {11166, "off-for-print-to-file"}}},
    // kdrv-settings-mode
    {{797},
     {{9775, "admin-defaults-context"}, {9776, "user-defaults-context"}, {9777, "app-defaults-context"},
      {9778, "explorer-app-defaults-context"}}},
    // kdrv-staple-position
    {{661}, {{9500, "kdrv-staple-position-front"}, {9501, "kdrv-staple-position-rear"}}},
    // kdrv-subsequent-rotation
    {{950}, {{10240, "subsequent-rotation-enable"}, {10241, "subsequent-rotation-disable"}}},
    // kdrv-transparency-separator
    {{419}, {{8140, "transparency-separator-blank"}, {8141, "transparency-separator-printed"}}},
    // kdrv-true-gray-graphics
    {{663}, {{9470, "Enabled"}, {9471, "Disabled"}}},
    // kdrv-ui-booklet-fold-selected
    {{1076}, {{11089, "fold-on"}, {11090, "fold-off"}}},
    // kdrv-ui-cdr-output-gloss
    {{1087},
     {{11117, "kdrv-ui-cdr-clearcoat-suppres-clear"}, {11118, "kdrv-ui-cdr-use-pdl-clear-commands"},
      {11119, "kdrv-cdr-ui-on"}}},
    // kdrv-ui-cdr-output-gloss-level
    {{1088},
     {{11120, "kdrv-ui-cdr-clearcoat-none"}, {11121, "kdrv-ui-cdr-clearcoat-standard"},
      {11122, "kdrv-ui-cdr-clearcoat-level-maximum"}, {11123, "kdrv-ui-cdr-clearcoat-level-high"},
      {11124, "kdrv-ui-cdr-clearcoat-level-medium"}, {11125, "kdrv-ui-cdr-clearcoat-level-minimum"}}},
    // kdrv-ui-cdr-output-gloss-scope
    {{1089},
     {{11126, "kdrv-ui-cdr-clearcoat-clear"}, {11127, "kdrv-ui-cdr-clearcoat-only-images"},
      {11128, "kdrv-ui-cdr-clearcoat-only-text"}, {11129, "kdrv-ui-cdr-clearcoat-only-graphics"},
      {11130, "kdrv-ui-cdr-clearcoat-no-images"}, {11131, "kdrv-ui-cdr-clearcoat-no-text"},
      {11132, "kdrv-ui-cdr-clearcoat-no-graphics"}, {11109, "kdrv-ui-cdr-clearcoat-suppress-clear"},
      {11110, "kdrv-ui-cdr-clearcoat-use-embedded-clear"}}},
    // kdrv-ui-coil-punch
    {{761}, {{9725, "kdrv-255"}, {9726, "kdrv-257"}, {9727, "kdrv-254"}, {9728, "kdrv-256"}}},
    // kdrv-ui-color-effects
    {{1098},
     {{11171, "kdrv-printer-default"}, {11172, "kdrv-color"}, {11173, "kdrv-monochrome"},
      {11174, "kdrv-custom-color"}}},
    // kdrv-ui-display-color-access-pin
    {{485},
     {{8600, "color-access-no-permission"}, {8601, "color-access-has-permission"},
      {8602, "color-access-show_ui"}}},
    // kdrv-ui-finshing-1-staple
    {{317}, {{8023, "kdrv-20"}, {8024, "kdrv-21"}, {8025, "kdrv-22"}, {8026, "kdrv-23"}}},
    // kdrv-ui-finshing-2-staples
    {{319}, {{8031, "kdrv-28"}, {8032, "kdrv-29"}, {8033, "kdrv-30"}, {8034, "kdrv-31"}}},
    // kdrv-ui-finshing-4-staples
    {{955}, {{10242, "kdrv-40"}, {10243, "kdrv-41"}, {10244, "kdrv-42"}, {10245, "kdrv-43"}}},
    // kdrv-ui-finshing-bind
    {{326}, {{8049, "kdrv-50"}, {8050, "kdrv-52"}}},
    // kdrv-ui-finshing-booklet
    {{410}, {{8060, "kdrv-booklet-layout"}, {8039, "kdrv-111"}, {8059, "kdrv-110"}}},
    // kdrv-ui-finshing-branch
    {{414},
     {{8080, "kdrv-branch-booklet"}, {8081, "kdrv-branch-no-booklet"}, {11021, "kdrv-branch-psg-menu"}}},
    // kdrv-ui-finshing-center-staple
    {{318}, {{8027, "kdrv-32"}, {8028, "kdrv-33"}, {8029, "kdrv-34"}, {8030, "kdrv-35"}}},
    // kdrv-ui-finshing-hole-punch
    {{315}, {{8020, "kdrv-90"}, {8021, "kdrv-91"}, {8022, "kdrv-92"}, {8065, "kdrv-holepunch-on"}}},
    // kdrv-ui-finshing-multi-punch
    {{328}, {{8055, "kdrv-multi-punch-2"}, {8056, "kdrv-multi-punch-3"}, {8057, "kdrv-multi-punch-4"}}},
    // kdrv-ui-finshing-multi-staple
    {{327},
     {{8052, "kdrv-multi-staple-1"}, {8053, "kdrv-multi-staple-2"}, {8054, "kdrv-multi-staple-center"},
      {8067, "kdrv-multi-staple-4"}}},
    // kdrv-ui-finshing-multi-z-fold
    {{802}, {{9785, "kdrv-multi-z-fold-off"}, {11056, "kdrv-1008"}, {11057, "kdrv-1011"}}},
    // kdrv-ui-finshing-simple
    {{1013},
     {{10610, "kdrv-20"}, {10611, "kdrv-28"}, {10612, "kdrv-2000"}, {10613, "kdrv-2001"}, {10614, "kdrv-90"},
      {10615, "kdrv-91"}, {10616, "kdrv-92"}, {10617, "kdrv-holepunch-on"}, {10618, "254"},
      {10619, "kdrv-bifold"}, {10620, "1000"}, {10621, "1001"}, {10622, "kdrv-z-fold-on"},
      {10623, "kdrv-folding"}, {10624, "kdrv-z-fold-half-sheet"}, {10625, "kdrv-multiple-finishing"},
      {10630, "kdrv-advanced-stapling"}, {10800, "kdrv-fin-other"}}},
    // kdrv-ui-finshing-simple-staple
    {{314},
     {{8061, "kdrv-20"}, {8062, "kdrv-28"}, {8063, "kdrv-2000"}, {8064, "kdrv-2001"}, {8066, "kdrv-2002"}}},
    // kdrv-ui-installable-fax-passcode
    {{1048}, {{11022, "kdrv-ui-fax-passcode-enable"}, {11023, "kdrv-ui-fax-passcode-disable"}}},
    // kdrv-ui-lanfax-confirmation-sheet
    {{1060},
     {{11050, "kdrv-ui-lanfax-never"}, {11051, "kdrv-ui-lanfax-send-to-printer"},
      {11052, "kdrv-ui-lanfax-send-to-email"}}},
    // kdrv-ui-line-weight-adjustment
    {{1055},
     {{11040, "kdrv-ui--2"}, {11041, "kdrv-ui--1"}, {11042, "kdrv-ui-0"}, {11043, "kdrv-ui-1"},
      {11044, "kdrv-ui-2"}}},
    // kdrv-ui-number-of-passes
    {{1115}, {{11206, "1"}, {11207, "2"}}},
    // kdrv-ui-offset
    {{459},
     {{8380, "kdrv-ui-offset-none"}, {8381, "kdrv-ui-offset-set"}, {8382, "kdrv-ui-offset-subset"},
      {8383, "kdrv-ui-offset-set-and-subset"}}},
    // kdrv-ui-ok-or-apply-result
    {{545},
     {{8690, "kdrv-ui-ok-or-apply-accepted"}, {8691, "kdrv-ui-ok-or-apply-rejected-too-much-devmode-data"}}},
    // kdrv-ui-output-gloss
    {{968},
     {{10264, "kdrv-ui-clearcoat-suppres-clear"}, {10269, "kdrv-ui-use-pdl-clear-commands"},
      {10270, "kdrv-ui-on"}}},
    // kdrv-ui-output-gloss-level
    {{841},
     {{9844, "kdrv-ui-clearcoat-none"}, {9846, "kdrv-ui-clearcoat-standard"},
      {10265, "kdrv-ui-clearcoat-level-maximum"}, {10266, "kdrv-ui-clearcoat-level-high"},
      {10267, "kdrv-ui-clearcoat-level-medium"}, {10268, "kdrv-ui-clearcoat-level-minimum"}}},
    // kdrv-ui-output-gloss-scope
    {{966},
     {{9845, "kdrv-ui-clearcoat-clear"}, {10258, "kdrv-ui-clearcoat-only-images"},
      {10259, "kdrv-ui-clearcoat-only-text"}, {10260, "kdrv-ui-clearcoat-only-graphics"},
      {10261, "kdrv-ui-clearcoat-no-images"}, {10262, "kdrv-ui-clearcoat-no-text"},
      {10263, "kdrv-ui-clearcoat-no-graphics"}}},
    // kdrv-ui-save-location
    {{721}, {{9655, "public-folder"}}},
    // kdrv-ui-saved-watermark-setting
    {{1091}, {{11141, "draft-on"}, {11142, "draft-off"}}},
    // kdrv-ui-select-booklet-size
    {{1077}, {{10641, "kdrv-ui-auto-booklet-size"}, {10642, "kdrv-ui-manual-booklet-size"}}},
    // kdrv-universal-driver-models
    {{574},
     {{8840, "kdrv-upd-family_m"}, {8841, "kdrv-upd-family_g"}, {8842, "kdrv-upd-family_e"},
      {8843, "kdrv-upd-family_d"}, {8844, "kdrv-upd-family-v"}, {8845, "kdrv-walkup"},
      {10181, "kdrv-upd-family_e_mono"}}},
    // kdrv-watermark-firstpage
    {{157}, {{7480, "wm-first-page-only-on"}, {7481, "wm-first-page-only-off"}}},
    // ksdf-mime-type
    {{657},
     {{9930, "application/vnd.kelvo-cbr+xml"}, {9931, "application/vnd.kelvo-get-jobs+xml"},
      {9932, "application/vnd.kelvo-kcap+xml"}}},
    // kdrv-ms-orientation, kdrv-priv-ui-watermark-orientation
    {{3, 2256}, {{5010, "ms-portrait"}, {5011, "ms-landscape"}, {5012, "ms-rotated-landscape"}}},
    // kdrv-device-optional-memory, installable-memory-actual
    {{268, 928},
     {{7837, "128"}, {7838, "256"}, {7839, "384"}, {7840, "512"}, {7841, "640"}, {7842, "768"},
      {7843, "1024"}, {7876, "96"}, {7877, "64"}, {7878, "48"}, {9445, "1280"}, {9446, "1536"},
      {9447, "2048"}, {9448, "80"}, {9449, "1152"}, {9575, "160"}, {9576, "192"}, {9577, "288"},
      {9578, "320"}}},
    // what happens when a tray does not match the job
    {{291, 428, 429, 482},
     {{7930, "drv-prompt-at-device"}, {7931, "drv-apply-to-selected-tray"}, {7932, "drv-mismatch-ignore"},
      {7933, "drv-mismatch-scale"}, {7934, "drv-mismatch-no-scale"}, {7935, "drv-no-mismatch-policy"}}},
    // kdrv-watermark-drawmode, kdrv-lanfax-coversheet-watermark-drawmode
    {{156, 372}, {{7170, "background"}, {7171, "foreground"}, {7172, "blended"}}},
    // operations, operation-id
    {{619, 655},
     {{8745, "2"}, {8746, "4"}, {8747, "5"}, {8748, "6"}, {8749, "8"}, {8750, "9"}, {8751, "10"},
      {8752, "11"}, {8753, "16422"}}},
    // kdrv-watermark-type, kdrv-lanfax-coversheet-watermark-type
    {{158, 373}, {{7200, "wm-type-none"}, {7201, "wm-type-bitmap"}, {7202, "wm-type-text"}}},
    // kdrv-dev-job-accounting-system-selection, installable-job-accounting-system-actual
    {{239, 938},
     {{7620, "none"}, {7621, "standard"}, {7622, "network"}, {7623, "accounting-pellam-user-only"},
      {7624, "accounting-pellam-account-only"}, {7625, "accounting-pellam-billing-only"},
      {7626, "accounting-pellam-user-and-account"}, {7627, "accounting-pellam-all"},
      {7628, "local-billing-secure"}, {7629, "network-billing"}, {7630, "internal-tallivue"},
      {7631, "billing"}}},
    // media sizes
    {{168, 732, 747, 947, 980, 374, 999},
     {{6430, "na-letter"}, {6431, "ledger"}, {6432, "na-legal"}, {6433, "invoice"}, {6434, "executive"},
      {6435, "iso-a3"}, {6436, "iso-a4"}, {6437, "iso-a5"}, {6438, "jis-b4"}, {6439, "jis-b5"},
      {6440, "folio"}, {6441, "na-number-10-envelope"}, {6442, "iso-designated-long-envelope-dl"},
      {6443, "iso-c5-envelope-c5"}, {6444, "iso-c4-envelope-c4"}, {6445, "iso-c6-envelope-c6"},
      {6446, "iso-b5-envelope-b5"}, {6447, "na-3.875x7.5-envelope-monarch"}, {6448, "iso-b4"},
      {6449, "jp-hagaki-postcard"}, {6450, "na-letter-cover"}, {6451, "na-12x18"}, {6452, "iso-a6"},
      {6453, "jp-reply-postcard"}, {6454, "jis-b6"}, {6455, "iso-b5"}, {6456, "na-5.25x7.25-envelope-a7"},
      {6457, "sra3"}, {6458, "iso-a4-wide"}, {6459, "na-5x7"}, {6460, "iso-b6"}, {6461, "na-8x10"},
      {6462, "na-3x5"}, {6463, "na-4x6"}, {6464, "na-postcard"}, {6466, "na-6x9"}, {6467, "na-7x10"},
      {6468, "na-8x13"}, {6469, "na-9x14"}, {6470, "na-9.25x11.75-ferrin"}, {6471, "na-9.5x11"},
      {6472, "na-2up-6x9"}, {6473, "na-11x15"}, {6474, "na-12x18.5"}, {6475, "na-12x19"},
      {6476, "na-12.6x18.5"}, {6477, "na-12.6x19.2"}, {6478, "na-13x18"}, {6479, "na-13x19"},
      {6480, "iso-b3"}, {6481, "iso-a5-wide"}, {6482, "metric-215x315-spanish-folio"}, {6483, "sra4"},
      {6484, "taiwan-815"}, {6485, "prc-8k-270x390"}, {6486, "taiwan-16K-194x267"}, {6487, "prc-16k-195x270"},
      {6488, "metric-210x270"}, {6489, "metric-210x330"}, {6490, "metric-215x275"}, {6491, "iso-220x330"},
      {6492, "metric-226x310"}, {6493, "metric-252x358"}, {6494, "metric-310x432"}, {6495, "metric-328x453"},
      {6496, "na-6x9-envelope"}, {6497, "na-9x12-envelope"}, {6499, "metric-220x312-envelope"},
      {6500, "na-6x9-envelope-open"}, {6501, "na-7x10-envelope-open"}, {6502, "metric-178x254-envelope-open"},
      {6503, "iso-c5-envelope-open"}, {6504, "metric-215x330"}, {6505, "na-5.5x7"},
      {6506, "na-4.375x6.5-envelope-5.5"}, {6507, "na-3.625x6.5-envelope-6.75"},
      {6508, "jp-120x235-envelope-choukei-3-gou"}, {6509, "jp-90x205-envelope-choukei-4-gou"},
      {6510, "na-number-9-envelope"}, {6511, "na-3.5x5.5"}, {6512, "sa-216x343-oficio"}, {6513, "12_99x18"},
      {6514, "12_99x19"}, {6515, "12x17_99"}, {6516, "na-8x10.5"}, {6517, "custom"}, {6518, "iso-a4-tab"},
      {6519, "jp-240x332-envelope-kakugata-2-gou"}, {6520, "sef-paper-only"}, {6521, "all-paper-sizes"},
      {6522, "jp-114x162-envelope-youkei-2-gou"}, {6523, "jp-98x148-envelope-youkei-3-gou"},
      {6524, "jp-105x235-envelope-youkei-4-gou"}, {6525, "jp-229x324-envelope-kakugata-20-gou"},
      {6526, "jp-162x229-envelope-kakugata-6-gou"}, {6527, "jp-120x235-envelope-you-choukei-3-gou"},
      {6528, "na-4.25x5.5-postcard"}, {6730, "KelvoCustom"}, {6731, "Transient"},
      {6529, "na-4.375x5.75-envelope-5.5"}, {6732, "Mixed_Sizes"}, {10322, "pb-trim-custom"},
      {10960, "metric-210x900-banner"}, {10961, "metric-297x1200-banner"}, {6733, "na-12.5x18.5"}}},
    // media types
    {{175, 859, 2411, 2410, 1065},
     {{6800, "stationery"}, {6801, "transparency"}, {6802, "tab-stock"}, {6803, "pre-cut-tabs"},
      {6804, "full-cut-tabs"}, {6805, "labels"}, {6806, "envelope"}, {6807, "stationery-heavyweight"},
      {6808, "bond"}, {6809, "other"}, {6810, "system-default"}, {6811, "bond-heavyweight"},
      {6812, "self-adhesive"}, {6813, "labels-standard"}, {6814, "cardstock-lightweight"},
      {6815, "stationery-glossy-a"}, {6816, "stationery-glossy-b"}, {6817, "stationery-s1"},
      {6818, "stationery-reloaded-s1"}, {6819, "cardstock-s1"}, {6820, "cardstock-glossy"},
      {6821, "stationery-letterhead"}, {6822, "cardstock"}, {6824, "thick-cardstock"}, {6825, "photographic"},
      {6826, "business-cards"}, {6827, "greeting-cards"}, {6828, "cd-dvd-labels"}, {6829, "cd-dvd-inserts"},
      {6830, "stationery-colored"}, {6831, "special-deprecated"}, {6832, "stationery-lightweight"},
      {6833, "stationery-pre-punched"}, {6834, "stationery-pre-printed"}, {6835, "extra-thick-cardstock"},
      {6836, "thin-glossy"}, {6837, "thick-glossy"}, {6838, "stationery-reloaded"},
      {6839, "stationery-recycled"}, {6840, "custom1"}, {6841, "custom2"}, {6842, "custom3"},
      {6843, "custom4"}, {6844, "custom5"}, {6845, "custom6"}, {6846, "custom7"},
      {10650, "custom-media-type-1"}, {10651, "custom-media-type-2"}, {10652, "custom-media-type-3"},
      {10653, "custom-media-type-4"}, {10654, "custom-media-type-5"}, {10655, "custom-media-type-6"},
      {10656, "custom-media-type-7"}, {10657, "custom-media-type-8"}, {10658, "custom-media-type-9"},
      {10659, "custom-media-type-10"}, {10660, "custom-media-type-11"}, {10661, "custom-media-type-12"},
      {10662, "custom-media-type-13"}, {10663, "custom-media-type-14"}, {10664, "custom-media-type-15"},
      {10665, "custom-media-type-16"}, {10666, "custom-media-type-17"}, {10667, "custom-media-type-18"},
      {10668, "custom-media-type-19"}, {10669, "custom-media-type-20"}, {10670, "custom-media-type-21"},
      {10671, "custom-media-type-22"}, {10672, "custom-media-type-23"}, {10673, "custom-media-type-24"},
      {10674, "custom-media-type-25"}, {10675, "custom-media-type-26"}, {10676, "custom-media-type-27"},
      {10677, "custom-media-type-28"}, {10678, "custom-media-type-29"}, {10679, "custom-media-type-30"},
      {10680, "custom-media-type-31"}, {10681, "custom-media-type-32"}, {10682, "custom-media-type-33"},
      {10683, "custom-media-type-34"}, {10684, "custom-media-type-35"}, {10685, "custom-media-type-36"},
      {10686, "custom-media-type-37"}, {10687, "custom-media-type-38"}, {10688, "custom-media-type-39"},
      {10689, "custom-media-type-40"}, {10690, "custom-media-type-41"}, {10691, "custom-media-type-42"},
      {10692, "custom-media-type-43"}, {10693, "custom-media-type-44"}, {10694, "custom-media-type-45"},
      {10695, "custom-media-type-46"}, {10696, "custom-media-type-47"}, {10697, "custom-media-type-48"},
      {10698, "custom-media-type-49"}, {10699, "custom-media-type-50"}, {10700, "custom-media-type-51"},
      {10701, "custom-media-type-52"}, {10702, "custom-media-type-53"}, {10703, "custom-media-type-54"},
      {10704, "custom-media-type-55"}, {10705, "custom-media-type-56"}, {10706, "custom-media-type-57"},
      {10707, "custom-media-type-58"}, {10708, "custom-media-type-59"}, {10709, "custom-media-type-60"},
      {10710, "custom-media-type-61"}, {10711, "custom-media-type-62"}, {10712, "custom-media-type-63"},
      {10713, "custom-media-type-64"}, {10714, "custom-media-type-65"}, {10715, "custom-media-type-66"},
      {10716, "custom-media-type-67"}, {10717, "custom-media-type-68"}, {10718, "custom-media-type-69"},
      {10719, "custom-media-type-70"}, {10720, "custom-media-type-71"}, {10721, "custom-media-type-72"},
      {10722, "custom-media-type-73"}, {10723, "custom-media-type-74"}, {10724, "custom-media-type-75"},
      {10725, "custom-media-type-76"}, {10726, "custom-media-type-77"}, {10727, "custom-media-type-78"},
      {10728, "custom-media-type-79"}, {10729, "custom-media-type-80"}, {10730, "custom-media-type-81"},
      {10731, "custom-media-type-82"}, {10732, "custom-media-type-83"}, {10733, "custom-media-type-84"},
      {10734, "custom-media-type-85"}, {10735, "custom-media-type-86"}, {10736, "custom-media-type-87"},
      {10737, "custom-media-type-88"}, {10738, "custom-media-type-89"}, {10739, "custom-media-type-90"},
      {10740, "custom-media-type-91"}, {10741, "custom-media-type-92"}, {10742, "custom-media-type-93"},
      {10743, "custom-media-type-94"}, {10744, "custom-media-type-95"}, {10745, "custom-media-type-96"},
      {10746, "custom-media-type-97"}, {10747, "custom-media-type-98"}, {10748, "custom-media-type-99"},
      {10749, "custom-media-type-100"}, {10750, "custom-media-type-101"}, {10751, "custom-media-type-102"},
      {10752, "custom-media-type-103"}, {10753, "custom-media-type-104"}, {10754, "custom-media-type-105"},
      {10755, "custom-media-type-106"}, {10756, "custom-media-type-107"}, {10757, "custom-media-type-108"},
      {10758, "custom-media-type-109"}, {10759, "custom-media-type-110"}, {10760, "custom-media-type-111"},
      {10761, "custom-media-type-112"}, {10762, "custom-media-type-113"}, {10763, "custom-media-type-114"},
      {10764, "custom-media-type-115"}, {10765, "custom-media-type-116"}, {10766, "custom-media-type-117"},
      {10767, "custom-media-type-118"}, {10768, "custom-media-type-119"}, {10769, "custom-media-type-120"},
      {10770, "custom-media-type-121"}, {10771, "custom-media-type-122"}, {10772, "custom-media-type-123"},
      {10773, "custom-media-type-124"}, {10774, "custom-media-type-125"}, {10775, "custom-media-type-126"},
      {10776, "custom-media-type-127"}, {10777, "custom-media-type-128"}, {10778, "custom-media-type-129"},
      {10779, "custom-media-type-130"}, {10780, "custom-media-type-131"}, {10781, "custom-media-type-132"},
      {10782, "custom-media-type-133"}, {10783, "custom-media-type-134"}, {10784, "custom-media-type-135"},
      {10785, "custom-media-type-136"}, {10786, "custom-media-type-137"}, {10787, "custom-media-type-138"},
      {10788, "custom-media-type-139"}, {10789, "custom-media-type-140"}, {10790, "custom-media-type-141"},
      {10791, "custom-media-type-142"}, {10792, "custom-media-type-143"}, {10793, "custom-media-type-144"},
      {10794, "custom-media-type-145"}, {10795, "custom-media-type-146"}, {10796, "custom-media-type-147"},
      {10797, "custom-media-type-148"}, {10798, "custom-media-type-149"}, {10799, "custom-media-type-150"},
      {6850, "extra-heavyweight"}, {6851, "cardstock-reloaded"}, {6852, "extra-heavyweight-plus"},
      {6853, "cardstock-heavyweight-reloaded"}, {6854, "labels-heavyweight"},
      {6855, "labels-extra-heavyweight"}, {6856, "cardstock-lightweight-glossy"},
      {6857, "cardstock-lightweight-glossy-reloaded"}, {6858, "heavyweight-gloss"},
      {6859, "cardstock-glossy-reloaded"}, {6860, "cardstock-heavyweight-glossy"},
      {6861, "cardstock-heavyweight-glossy-reloaded"}, {6862, "stationery2"},
      {6863, "cardstock-lightweight-reloaded"}, {6864, "stationery-rough-surface"},
      {6865, "kdrv-ordered-stock"}, {6866, "gloss-f"}, {6867, "heavyweight-f"}, {6868, "archival"},
      {6869, "cardstock-postcard"}, {6870, "heavyweight-side2"}, {6871, "heavyweight-gloss-side2"},
      {6872, "extra-heavyweight-side2"}, {6873, "stationery-lightweight-glossy"},
      {6874, "stationery-lightweight-glossy-reloaded"}, {6875, "lightweight-cardstock"},
      {6876, "lightweight-cardstock-side2"}, {6877, "cardstock-extra-heavyweight"},
      {6878, "cardstock-heavyweight"}, {6879, "pre-cut-tabs-textured"}, {6880, "full-cut-tabs-textured"},
      {6881, "ordered-textured"}, {6882, "synthetic"}, {6883, "textured"}, {6884, "use-ready"},
      {6885, "cardstock-pre-cut-tabs"}, {6886, "cardstock-heavyweight-pre-cut-tabs"},
      {6887, "cardstock-extra-heavyweight-pre-cut-tabs"}, {6888, "stationery-lightweight-pre-printed"},
      {6889, "stationery-heavyweight-pre-printed"}, {10146, "cardstock-extra-heavyweight-reloaded"},
      {10147, "cardstock-heavyweight-pre-punched"}, {10148, "cardstock-lightweight-pre-punched"},
      {10149, "cardstock-pre-punched"}, {10150, "fabric-transfer"}, {10151, "stationery-glossy"},
      {10152, "stationery-glossy-reloaded"}, {10153, "stationery-heavyweight-reloaded"},
      {10294, "cardstock-pre-printed"}, {10957, "cardstock-heavyweight-pre-printed"},
      {10295, "stationery-heavyweight-glossy"}, {10296, "cardstock-extra-heavyweight-pre-punched"},
      {10313, "cardstock-extra-heavyweight-glossy"}, {10346, "stationery_s1"}, {10347, "used"},
      {10348, "used_s1"}, {10349, "prepunched"}, {10350, "thin"}, {10351, "preprinted"},
      {10352, "preprinted_s1"}, {10353, "preprinted_thin"}, {10354, "preprinted_thick1"},
      {10355, "preprinted_thick1_s1"}, {10356, "preprinted_thick2"}, {10357, "preprinted_thick2_s1"},
      {10358, "recycled"}, {10359, "letterhead"}, {10360, "thick1"}, {10361, "thick1_s1"},
      {10362, "thick1_rev"}, {10363, "thick2"}, {10364, "thick2_s1"}, {10365, "thick2_rev"},
      {10366, "thick3"}, {10367, "thick3_rev"}, {10368, "coating1"}, {10369, "coating1_rev"},
      {10370, "coating_a"}, {10371, "coating_b"}, {10372, "coating2"}, {10373, "coating2_rev"},
      {10374, "label1"}, {10375, "label2"}, {10376, "tab_thick1"}, {10377, "tab_thick2"}, {10378, "hagaki"},
      {10379, "user1"}, {10380, "user2"}, {10381, "user3"}, {10382, "user4"}, {10383, "user5"},
      {10396, "cardstock-heavyweight-s1"}, {10397, "stationery-recycled-s1"},
      {10398, "stationery-pre-printed-s1"}, {10399, "stationery-lightweight-pre-printed-s1"},
      {10400, "stationery-heavyweight-pre-printed-s1"}, {10401, "cardstock-pre-printed-s1"},
      {10639, "cotton"}, {10958, "special"}, {10959, "use-any"}}},
    // kdrv-media-weight-option, kdrv-media-weight-depiction
    {{483, 539},
     {{8510, "weight-light"}, {8511, "weight-medium"}, {8512, "weight-heavy"}, {8513, "weight-specific"},
      {8514, "weight-custom"}}},
    // kdrv-page-rotation, page-rotation
    {{88, 956}, {{5600, "rotate-0"}, {5601, "rotate-90"}, {5602, "rotate-180"}, {5603, "rotate-270"}}},
    // kdrv-ms-collation, sheet-collate
    {{6, 45}, {{5410, "collated"}, {5411, "uncollated"}}},
    // kdrv-apply-form-pages, kdrv-priv-ui-apply-form-pages-selection
    {{62, 2355}, {{8150, "apply-througout-job"}, {8151, "apply-once"}, {8152, "apply-once-then-repeat"}}},
    // applications, applications-all-but, creator-name-pdl
    {{612, 613, 628}, {{8835, "unknown-application"}, {8836, "explorer"}, {8837, "printui"}}},
    // media and trays, which one vocabulary names
    {{162, 163, 177, 573, 191, 193, 944, 803, 710, 2069, 2335},
     {{7120, "1"}, {7121, "2"}, {7122, "3"}, {7123, "4"}, {7124, "5"}, {7125, "6"}, {7126, "20"},
      {7127, "21"}, {7128, "22"}, {7129, "23"}, {7130, "24"}, {7131, "25"}, {7132, "26"}, {7133, "27"},
      {7134, "28"}, {7135, "29"}, {7136, "30"}, {7137, "31"}, {7138, "32"}, {7139, "33"}, {7140, "34"},
      {7141, "35"}, {7142, "36"}, {7143, "37"}, {7144, "38"}, {7145, "39"}, {7146, "40"}, {7147, "top"},
      {7148, "auto"}, {7149, "middle"}, {7150, "side"}, {7151, "bypass-tray"}, {7153, "tray-1"},
      {7154, "tray-2"}, {7155, "tray-3"}, {7156, "tray-4"}, {7157, "tray-5"}, {7158, "tray-6"},
      {7159, "tray-7"}, {7160, "tray-8"}, {7161, "tray-9"}, {7162, "high-capacity-feeder"},
      {7163, "large-format"}, {7164, "small-format"}, {7165, "automatic"}, {8260, "post-fuser-inserter"},
      {11007, "wrap-cover-inserter"}, {8905, "default"}, {8906, "iso-a4-white"}, {8907, "iso-a4-colored"},
      {8908, "iso-a4-transparent"}, {8909, "iso-a3-white"}, {8910, "iso-a3-colored"}, {8911, "iso-a5-white"},
      {8912, "iso-a5-colored"}, {8913, "iso-b4-white"}, {8914, "iso-b4-colored"}, {8915, "iso-b5-white"},
      {8916, "iso-b5-colored"}, {8917, "jis-b4-white"}, {8918, "jis-b4-colored"}, {8919, "jis-b5-white"},
      {8920, "jis-b5-colored"}, {8921, "na-letter-white"}, {8922, "na-letter-colored"},
      {8923, "na-letter-transparent"}, {8924, "na-legal-white"}, {8925, "na-legal-colored"},
      {8926, "iso-b4-envelope"}, {8927, "iso-b5-envelope"}, {8928, "iso-c3-envelope"},
      {8929, "iso-c4-envelope"}, {8930, "iso-c5-envelope"}, {8931, "iso-c6-envelope"},
      {8932, "is-designated-long-envelope"}, {8933, "na-10x13-envelope"}, {8934, "na-9x12-envelope"},
      {8935, "monarch-envelope"}, {8936, "na-number-10-envelope"}, {8937, "na-7x9-envelope"},
      {8938, "na-9x11-envelope"}, {8939, "na-10x14-envelope"}, {8940, "na-number-9-envelope"},
      {8941, "na-6x9-envelope"}, {8942, "na-10x15-envelope"}, {8943, "executive-white"},
      {8944, "folio-white"}, {8945, "invoice-white"}, {8946, "ledger-white"}, {8947, "quarto-white"},
      {8948, "iso-a0-white"}, {8949, "iso-a0-transparent"}, {8950, "iso-a0-translucent"},
      {8951, "iso-a1-white"}, {8952, "iso-a1-transparent"}, {8953, "iso-a1-translucent"},
      {8954, "iso-a2-white"}, {8955, "iso-a2-transparent"}, {8956, "iso-a2-translucent"},
      {8957, "iso-a3-transparent"}, {8958, "iso-a3-translucent"}, {8959, "iso-a4-translucent"},
      {8960, "iso-a5-transparent"}, {8961, "iso-a5-translucent"}, {8962, "iso-a6-white"},
      {8963, "iso-a7-white"}, {8964, "iso-a8-white"}, {8965, "iso-a9-white"}, {8966, "iso-a10-white"},
      {8967, "iso-b0-white"}, {8968, "iso-b1-white"}, {8969, "iso-b2-white"}, {8970, "iso-b3-white"},
      {8971, "iso-b6-white"}, {8972, "iso-b7-white"}, {8973, "iso-b8-white"}, {8974, "iso-b9-white"},
      {8975, "iso-b10-white"}, {8976, "jis-b0-white"}, {8977, "jis-b0-transparent"},
      {8978, "jis-b0-translucent"}, {8979, "jis-b1-white"}, {8980, "jis-b1-transparent"},
      {8981, "jis-b1-translucent"}, {8982, "jis-b2-white"}, {8983, "jis-b2-transparent"},
      {8984, "jis-b2-translucent"}, {8985, "jis-b3-white"}, {8986, "jis-b3-transparent"},
      {8987, "jis-b3-translucent"}, {8988, "jis-b4-transparent"}, {8989, "jis-b4-translucent"},
      {8990, "jis-b5-transparent"}, {8991, "jis-b5-translucent"}, {8992, "jis-b6-white"},
      {8993, "jis-b7-white"}, {8994, "jis-b8-white"}, {8995, "jis-b9-white"}, {8996, "jis-b10-white"},
      {8997, "a-white"}, {8998, "a-transparent"}, {8999, "a-translucent"}, {9000, "b-white"},
      {9001, "b-transparent"}, {9002, "b-translucent"}, {9003, "c-white"}, {9004, "c-transparent"},
      {9005, "c-translucent"}, {9006, "d-white"}, {9007, "d-transparent"}, {9008, "d-translucent"},
      {9009, "e-white"}, {9010, "e-transparent"}, {9011, "e-translucent"}, {9012, "axsynchro-white"},
      {9013, "axsynchro-transparent"}, {9014, "axsynchro-translucent"}, {9015, "bxsynchro-white"},
      {9016, "bxsynchro-transparent"}, {9017, "bxsynchro-translucent"}, {9018, "cxsynchro-white"},
      {9019, "cxsynchro-transparent"}, {9020, "cxsynchro-translucent"}, {9021, "dxsynchro-white"},
      {9022, "dxsynchro-transparent"}, {9023, "dxsynchro-translucent"}, {9024, "exsynchro-white"},
      {9025, "exsynchro-transparent"}, {9026, "exsynchro-translucent"}, {9027, "arch-a-white"},
      {9028, "arch-a-transparent"}, {9029, "arch-a-translucent"}, {9030, "arch-b-white"},
      {9031, "arch-b-transparent"}, {9032, "arch-b-translucent"}, {9033, "arch-c-white"},
      {9034, "arch-c-transparent"}, {9035, "arch-c-translucent"}, {9036, "arch-d-white"},
      {9037, "arch-d-transparent"}, {9038, "arch-d-translucent"}, {9039, "arch-e-white"},
      {9040, "arch-e-transparent"}, {9041, "arch-e-translucent"}, {9042, "arch-axsynchro-white"},
      {9043, "arch-axsynchro-transparent"}, {9044, "arch-axsynchro-translucent"},
      {9045, "arch-bxsynchro-white"}, {9046, "arch-bxsynchro-transparent"},
      {9047, "arch-bxsynchro-translucent"}, {9048, "arch-cxsynchro-white"},
      {9049, "arch-cxsynchro-transparent"}, {9050, "arch-cxsynchro-translucent"},
      {9051, "arch-dxsynchro-white"}, {9052, "arch-dxsynchro-transparent"},
      {9053, "arch-dxsynchro-translucent"}, {9054, "arch-exsynchro-white"},
      {9055, "arch-exsynchro-transparent"}, {9056, "arch-exsynchro-translucent"}, {9057, "iso-a1x3-white"},
      {9058, "iso-a1x3-transparent"}, {9059, "iso-a1x3-translucent"}, {9060, "iso-a1x4-white"},
      {9061, "iso-a1x4-transparent"}, {9062, "iso-a1x4-translucent"}, {9063, "iso-a2x3-white"},
      {9064, "iso-a2x3-transparent"}, {9065, "iso-a2x3-translucent"}, {9066, "iso-a2x4-white"},
      {9067, "iso-a2x4-transparent"}, {9068, "iso-a2x4-translucent"}, {9069, "iso-a2x5-white"},
      {9070, "iso-a2x5-transparent"}, {9071, "iso-a2x5-translucent"}, {9072, "iso-a3x3-white"},
      {9073, "iso-a3x3-transparent"}, {9074, "iso-a3x3-translucent"}, {9075, "iso-a3x4-white"},
      {9076, "iso-a3x4-transparent"}, {9077, "iso-a3x4-translucent"}, {9078, "iso-a3x5-white"},
      {9079, "iso-a3x5-transparent"}, {9080, "iso-a3x5-translucent"}, {9081, "iso-a3x6-white"},
      {9082, "iso-a3x6-transparent"}, {9083, "iso-a3x6-translucent"}, {9084, "iso-a3x7-white"},
      {9085, "iso-a3x7-transparent"}, {9086, "iso-a3x7-translucent"}, {9087, "iso-a4x3-white"},
      {9088, "iso-a4x3-transparent"}, {9089, "iso-a4x3-translucent"}, {9090, "iso-a4x4-white"},
      {9091, "iso-a4x4-transparent"}, {9092, "iso-a4x4-translucent"}, {9093, "iso-a4x5-white"},
      {9094, "iso-a4x5-transparent"}, {9095, "iso-a4x5-translucent"}, {9096, "iso-a4x6-white"},
      {9097, "iso-a4x6-transparent"}, {9098, "iso-a4x6-translucent"}, {9099, "iso-a4x7-white"},
      {9100, "iso-a4x7-transparent"}, {9101, "iso-a4x7-translucent"}, {9102, "iso-a4x8-white"},
      {9103, "iso-a4x8-transparent"}, {9104, "iso-a4x8-translucent"}, {9105, "iso-a4x9-white"},
      {9106, "iso-a4x9-transparent"}, {9107, "iso-a4x9-translucent"}, {9108, "isa-a0xsynchro-white"},
      {9109, "isa-a0xsynchro-transparent"}, {9110, "isa-a0xsynchro-translucent"},
      {9111, "isa-a1xsynchro-white"}, {9112, "isa-a1xsynchro-transparent"},
      {9113, "isa-a1xsynchro-translucent"}, {9114, "isa-a2xsynchro-white"},
      {9115, "isa-a2xsynchro-transparent"}, {9116, "isa-a2xsynchro-translucent"},
      {9117, "isa-a3xsynchro-white"}, {9118, "isa-a3xsynchro-transparent"},
      {9119, "isa-a3xsynchro-translucent"}, {9120, "isa-a4xsynchro-white"},
      {9121, "isa-a4xsynchro-transparent"}, {9122, "isa-a4xsynchro-translucent"}, {9123, "auto-white"},
      {9124, "auto-transparent"}, {9125, "auto-translucent"}, {9126, "auto-fixed-size-white"},
      {9127, "auto-fixed-size-transparent"}, {9128, "auto-fixed-size-translucent"},
      {9129, "auto-synchro-white"}, {9130, "auto-synchro-transparent"}, {9131, "auto-synchro-translucent"},
      {9132, "plain"}, {9133, "pre-punched"}, {9134, "transparency"}, {9135, "letterhead"},
      {9136, "heavyweight"}, {9137, "recycled"}, {9138, "bond"}, {9139, "labels"}, {9140, "pre-printed"},
      {9141, "custom1"}, {9142, "custom2"}, {9143, "custom3"}, {9144, "custom4"}, {9145, "custom5"},
      {9146, "custom6"}, {9147, "custom7"}, {10801, "custom-media-type-1"}, {10802, "custom-media-type-2"},
      {10803, "custom-media-type-3"}, {10804, "custom-media-type-4"}, {10805, "custom-media-type-5"},
      {10806, "custom-media-type-6"}, {10807, "custom-media-type-7"}, {10808, "custom-media-type-8"},
      {10809, "custom-media-type-9"}, {10810, "custom-media-type-10"}, {10811, "custom-media-type-11"},
      {10812, "custom-media-type-12"}, {10813, "custom-media-type-13"}, {10814, "custom-media-type-14"},
      {10815, "custom-media-type-15"}, {10816, "custom-media-type-16"}, {10817, "custom-media-type-17"},
      {10818, "custom-media-type-18"}, {10819, "custom-media-type-19"}, {10820, "custom-media-type-20"},
      {10821, "custom-media-type-21"}, {10822, "custom-media-type-22"}, {10823, "custom-media-type-23"},
      {10824, "custom-media-type-24"}, {10825, "custom-media-type-25"}, {10826, "custom-media-type-26"},
      {10827, "custom-media-type-27"}, {10828, "custom-media-type-28"}, {10829, "custom-media-type-29"},
      {10830, "custom-media-type-30"}, {10831, "custom-media-type-31"}, {10832, "custom-media-type-32"},
      {10833, "custom-media-type-33"}, {10834, "custom-media-type-34"}, {10835, "custom-media-type-35"},
      {10836, "custom-media-type-36"}, {10837, "custom-media-type-37"}, {10838, "custom-media-type-38"},
      {10839, "custom-media-type-39"}, {10840, "custom-media-type-40"}, {10841, "custom-media-type-41"},
      {10842, "custom-media-type-42"}, {10843, "custom-media-type-43"}, {10844, "custom-media-type-44"},
      {10845, "custom-media-type-45"}, {10846, "custom-media-type-46"}, {10847, "custom-media-type-47"},
      {10848, "custom-media-type-48"}, {10849, "custom-media-type-49"}, {10850, "custom-media-type-50"},
      {10851, "custom-media-type-51"}, {10852, "custom-media-type-52"}, {10853, "custom-media-type-53"},
      {10854, "custom-media-type-54"}, {10855, "custom-media-type-55"}, {10856, "custom-media-type-56"},
      {10857, "custom-media-type-57"}, {10858, "custom-media-type-58"}, {10859, "custom-media-type-59"},
      {10860, "custom-media-type-60"}, {10861, "custom-media-type-61"}, {10862, "custom-media-type-62"},
      {10863, "custom-media-type-63"}, {10864, "custom-media-type-64"}, {10865, "custom-media-type-65"},
      {10866, "custom-media-type-66"}, {10867, "custom-media-type-67"}, {10868, "custom-media-type-68"},
      {10869, "custom-media-type-69"}, {10870, "custom-media-type-70"}, {10871, "custom-media-type-71"},
      {10872, "custom-media-type-72"}, {10873, "custom-media-type-73"}, {10874, "custom-media-type-74"},
      {10875, "custom-media-type-75"}, {10876, "custom-media-type-76"}, {10877, "custom-media-type-77"},
      {10878, "custom-media-type-78"}, {10879, "custom-media-type-79"}, {10880, "custom-media-type-80"},
      {10881, "custom-media-type-81"}, {10882, "custom-media-type-82"}, {10883, "custom-media-type-83"},
      {10884, "custom-media-type-84"}, {10885, "custom-media-type-85"}, {10886, "custom-media-type-86"},
      {10887, "custom-media-type-87"}, {10888, "custom-media-type-88"}, {10889, "custom-media-type-89"},
      {10890, "custom-media-type-90"}, {10891, "custom-media-type-91"}, {10892, "custom-media-type-92"},
      {10893, "custom-media-type-93"}, {10894, "custom-media-type-94"}, {10895, "custom-media-type-95"},
      {10896, "custom-media-type-96"}, {10897, "custom-media-type-97"}, {10898, "custom-media-type-98"},
      {10899, "custom-media-type-99"}, {10900, "custom-media-type-100"}, {10901, "custom-media-type-101"},
      {10902, "custom-media-type-102"}, {10903, "custom-media-type-103"}, {10904, "custom-media-type-104"},
      {10905, "custom-media-type-105"}, {10906, "custom-media-type-106"}, {10907, "custom-media-type-107"},
      {10908, "custom-media-type-108"}, {10909, "custom-media-type-109"}, {10910, "custom-media-type-110"},
      {10911, "custom-media-type-111"}, {10912, "custom-media-type-112"}, {10913, "custom-media-type-113"},
      {10914, "custom-media-type-114"}, {10915, "custom-media-type-115"}, {10916, "custom-media-type-116"},
      {10917, "custom-media-type-117"}, {10918, "custom-media-type-118"}, {10919, "custom-media-type-119"},
      {10920, "custom-media-type-120"}, {10921, "custom-media-type-121"}, {10922, "custom-media-type-122"},
      {10923, "custom-media-type-123"}, {10924, "custom-media-type-124"}, {10925, "custom-media-type-125"},
      {10926, "custom-media-type-126"}, {10927, "custom-media-type-127"}, {10928, "custom-media-type-128"},
      {10929, "custom-media-type-129"}, {10930, "custom-media-type-130"}, {10931, "custom-media-type-131"},
      {10932, "custom-media-type-132"}, {10933, "custom-media-type-133"}, {10934, "custom-media-type-134"},
      {10935, "custom-media-type-135"}, {10936, "custom-media-type-136"}, {10937, "custom-media-type-137"},
      {10938, "custom-media-type-138"}, {10939, "custom-media-type-139"}, {10940, "custom-media-type-140"},
      {10941, "custom-media-type-141"}, {10942, "custom-media-type-142"}, {10943, "custom-media-type-143"},
      {10944, "custom-media-type-144"}, {10945, "custom-media-type-145"}, {10946, "custom-media-type-146"},
      {10947, "custom-media-type-147"}, {10948, "custom-media-type-148"}, {10949, "custom-media-type-149"},
      {10950, "custom-media-type-150"}, {9148, "stationery"}, {9149, "envelope"}, {9150, "envelope-plain"},
      {9151, "envelope-window"}, {9152, "continuous"}, {9153, "continuous-long"}, {9154, "continuous-short"},
      {9155, "tab-stock"}, {9156, "pre-cut-tabs"}, {9157, "full-cut-tabs"}, {9158, "multi-part-form"},
      {9159, "multi-layer"}, {9160, "screen"}, {9161, "screen-paged"}, {9162, "bottom"}, {9163, "manual"},
      {9164, "large-capacity"}, {9165, "main"}, {9166, "iso-a0"}, {9167, "iso-a1"}, {9168, "iso-a2"},
      {9169, "iso-a3"}, {9170, "iso-a4"}, {9171, "iso-a5"}, {9172, "iso-a6"}, {9173, "iso-a7"},
      {9174, "iso-a8"}, {9175, "iso-a9"}, {9176, "iso-a10"}, {9177, "iso-b0"}, {9178, "iso-b1"},
      {9179, "iso-b2"}, {9180, "iso-b3"}, {9181, "iso-b4"}, {9182, "iso-b5"}, {9183, "iso-b6"},
      {9184, "iso-b7"}, {9185, "iso-b8"}, {9186, "iso-b9"}, {9187, "iso-b10"}, {9188, "iso-a4-wide"},
      {9189, "na-letter"}, {9190, "na-letter-cover"}, {9191, "na-legal"}, {9192, "jp-reply-postcard"},
      {9193, "na-8x10"}, {9194, "na-5x7"}, {9195, "iso-220x330"}, {9196, "executive"}, {9197, "folio"},
      {9198, "invoice"}, {9199, "ledger"}, {9200, "quarto"}, {9201, "iso-c3"}, {9202, "iso-c4"},
      {9203, "iso-c5"}, {9204, "iso-c6"}, {9205, "iso-designated-long"}, {9206, "jis-b0"}, {9207, "jis-b1"},
      {9208, "jis-b2"}, {9209, "jis-b3"}, {9210, "jis-b4"}, {9211, "jis-b5"}, {9212, "jis-b6"},
      {9213, "jis-b7"}, {9214, "jis-b8"}, {9215, "jis-b9"}, {9216, "jis-b10"}, {9217, "a"}, {9218, "b"},
      {9219, "c"}, {9220, "d"}, {9221, "e"}, {9222, "arch-a"}, {9223, "arch-b"}, {9224, "arch-c"},
      {9225, "arch-d"}, {9226, "arch-e"}, {9227, "stationery2"}, {9228, "archival"},
      {9229, "cardstock-postcard"}, {9230, "stationery-heavyweight"},
      {9231, "cardstock-lightweight-reloaded"}, {9232, "other"}, {9233, "cardstock-glossy"},
      {9234, "cardstock"}, {9235, "cardstock-lightweight"}, {9236, "cardstock-heavyweight"},
      {9237, "stationery-rough-surface"}, {9238, "photographic"}, {9239, "stationery-colored"},
      {9240, "stationery-lightweight"}, {9241, "stationery-pre-printed"}, {9242, "stationery-pre-punched"},
      {9243, "cardstock-extra-heavyweight"}, {9244, "stationery-reloaded"}, {9245, "cardstock-reloaded"},
      {9246, "cardstock-heavyweight-reloaded"}, {9247, "labels-heavyweight"},
      {9248, "labels-extra-heavyweight"}, {9249, "cardstock-lightweight-glossy"},
      {9250, "cardstock-lightweight-glossy-reloaded"}, {9251, "cardstock-glossy-reloaded"},
      {9252, "cardstock-heavyweight-glossy"}, {9253, "cardstock-heavyweight-glossy-reloaded"},
      {9257, "system-default"}, {9258, "kdrv-ordered-stock"}, {9259, "stationery-recycled"},
      {9260, "stationery-lightweight-glossy"}, {9261, "stationery-lightweight-glossy-reloaded"},
      {9262, "stationery-letterhead"}, {9263, "pre-cut-tabs-textured"}, {9264, "full-cut-tabs-textured"},
      {9265, "ordered-textured"}, {9266, "synthetic"}, {9267, "textured"}, {9268, "heavyweight-f"},
      {9269, "heavyweight-side2"}, {9270, "thick-cardstock"}, {9271, "business-cards"},
      {9272, "greeting-cards"}, {9273, "cd-dvd-labels"}, {9274, "cd-dvd-inserts"},
      {9275, "extra-thick-cardstock"}, {9276, "thin-glossy"}, {9277, "thick-glossy"},
      {9278, "extra-heavyweight-plus"}, {9279, "extra-heavyweight"}, {9280, "extra-heavyweight-side2"},
      {9281, "gloss-f"}, {9282, "heavyweight-gloss"}, {9283, "heavyweight-gloss-side2"},
      {9284, "special-deprecated"}, {9285, "lightweight-cardstock"}, {9286, "lightweight-cardstock-side2"},
      {9287, "use-ready"}, {9288, "cardstock-pre-cut-tabs"}, {9289, "cardstock-heavyweight-pre-cut-tabs"},
      {9290, "cardstock-extra-heavyweight-pre-cut-tabs"}, {9291, "bond-heavyweight"},
      {9292, "stationery-lightweight-pre-printed"}, {9293, "stationery-heavyweight-pre-printed"},
      {9294, "cardstock-pre-printed"}, {9295, "stationery-heavyweight-glossy"},
      {9296, "cardstock-extra-heavyweight-pre-punched"}, {9297, "self-adhesive"}, {9298, "labels-standard"},
      {9299, "stationery-glossy-a"}, {9300, "stationery-glossy-b"}, {9301, "stationery-s1"},
      {9302, "stationery-reloaded-s1"}, {9303, "cardstock-s1"}, {9304, "cardstock-heavyweight-s1"},
      {9305, "stationery-recycled-s1"}, {9306, "stationery-pre-printed-s1"},
      {9307, "stationery-lightweight-pre-printed-s1"}, {9308, "stationery-heavyweight-pre-printed-s1"},
      {9309, "cardstock-pre-printed-s1"}, {9450, "kdrv-tray1-feed1"}, {9451, "kdrv-tray2-feed1"},
      {9452, "kdrv-tray3-feed1"}, {9453, "kdrv-tray4-feed1"}, {9454, "kdrv-tray1-feed2"},
      {9455, "kdrv-tray2-feed2"}, {9456, "kdrv-tray3-feed2"}, {9457, "kdrv-tray4-feed2"},
      {10997, "kdrv-tray1-feed3"}, {10998, "kdrv-tray2-feed3"}, {10999, "kdrv-tray3-feed3"},
      {11000, "kdrv-tray4-feed3"}, {11067, "kdrv-tray1-feed4"}, {11068, "kdrv-tray2-feed4"},
      {11069, "kdrv-tray3-feed4"}, {11070, "kdrv-tray4-feed4"}, {11071, "kdrv-tray1-feed5"},
      {11072, "kdrv-tray2-feed5"}, {11073, "kdrv-tray3-feed5"}, {11074, "kdrv-tray4-feed5"},
      {11075, "kdrv-tray1-feed6"}, {11076, "kdrv-tray2-feed6"}, {11077, "kdrv-tray3-feed6"},
      {11078, "kdrv-tray4-feed6"}, {11079, "kdrv-tray1-feed7"}, {11080, "kdrv-tray2-feed7"},
      {11081, "kdrv-tray3-feed7"}, {11082, "kdrv-tray4-feed7"}, {11083, "kdrv-tray1-feed8"},
      {11084, "kdrv-tray2-feed8"}, {11085, "kdrv-tray3-feed8"}, {11086, "kdrv-tray4-feed8"},
      {9458, "kdrv-tray1-insert-a"}, {9459, "kdrv-tray2-insert-a"}, {9460, "kdrv-tray3-insert-a"},
      {9461, "kdrv-tray4-insert-a"}, {9462, "kdrv-tray1-insert-b"}, {9463, "kdrv-tray2-insert-b"},
      {9464, "kdrv-tray3-insert-b"}, {9465, "kdrv-tray4-insert-b"}, {9480, "feeder-1"}, {9481, "feeder-2"},
      {9482, "feeder-3"}, {9483, "feeder-4"}, {9484, "feeder-5"}, {9485, "feeder-6"}, {9486, "feeder-7"},
      {9487, "feeder-8"}, {9488, "kdrv-inserter-a"}, {9489, "kdrv-inserter-b"},
      {9490, "kdrv-tray1-finisher-a"}, {11135, "kdrv-tray-a1-1"}, {11136, "kdrv-tray-a1-2"},
      {11137, "kdrv-tray-t1"}, {11138, "kdrv-tray-t2"}, {10154, "cardstock-extra-heavyweight-reloaded"},
      {10155, "cardstock-heavyweight-pre-punched"}, {10156, "cardstock-lightweight-pre-punched"},
      {10157, "cardstock-pre-punched"}, {10158, "fabric-transfer"}, {10159, "stationery-glossy"},
      {10160, "stationery-glossy-reloaded"}, {10161, "stationery-heavyweight-reloaded"},
      {10314, "cardstock-extra-heavyweight-glossy"}, {10640, "cotton"}}},
    // kdrv-margins, kdrv-booklet-margins
    {{311, 813},
     {{8010, "kdrv-margins-standard"}, {8011, "kdrv-margins-none"},
      {8012, "kdrv-margins-klv-ps-consistent-pagination"}}},
    // kdrv-saved-settings, kdrv-shared-saved-settings
    {{220, 565},
     {{7280, "drv-saved-settings-default-settings"}, {7281, "drv-saved-settings-admin-settings"},
      {7282, "drv-saved-settings-user-settings"}, {7283, "drv-saved-settings-app-settings"}}},
    // kdrv-dev-job-accounting-fdi-option-selection, installable-job-accounting-fdi-option-actual
    {{593, 939}, {{7642, "not-installed"}, {7643, "installed"}}},
    // kdrv-delay-print-am-pm, kdrv-lanfax-delay-am-pm
    {{41, 344}, {{8000, "AM"}, {8001, "PM"}}},
    // color-destination-profile-front, color-destination-profile-back
    {{133, 134}, {{6160, "system-specified"}}},
    // kdrv-dev-sync-app-and-driver-black-and-white, kdrv-sync-app-and-driver-black-and-white
    {{971, 972}, {{10300, "sync-bw-off"}, {10301, "sync-bw-on"}}},
    // kdrv-ui-finshing-2-hole-punch, kdrv-ui-finshing-3-hole-punch, kdrv-ui-finshing-4-hole-punch
    {{320, 321, 322}, {{8035, "kdrv-93"}, {8036, "kdrv-94"}, {8037, "kdrv-96"}, {8038, "kdrv-95"}}},
    // kdrv-ms-ps-mirrored-image, kdrv-xps-mirrored-image
    {{27, 1021}, {{5190, "ms-off"}, {5191, "ms-on"}}},
    // kdrv-ui-finshing-fold, kdrv-ui-finshing-z-fold
    {{323, 324},
     {{8040, "1000"}, {8041, "1001"}, {8042, "1003"}, {8043, "1004"}, {8044, "1005"}, {8045, "1012"},
      {8046, "kdrv-1008"}, {8047, "kdrv-1011"}, {8048, "kdrv-z-fold-on"}, {8058, "kdrv-bifold-multi-staple"},
      {8068, "kdrv-113"}}},
    // kdrv-ms-color-mode, color-effects-type, force-color-pdl
    {{9, 115, 600}, {{5970, "color"}, {5971, "monochrome-grayscale"}, {5972, "monochrome-custom"}}},
    // kdrv-ui-save-name, kdrv-ui-form-save-name
    {{467, 541}, {{8420, "use-document-name"}}},
    // protection of passwords and passcodes
    {{1020, 639, 641, 848, 849, 843, 844},
     {{8790, "none"}, {8791, "md2"}, {8792, "md4"}, {8793, "md5"}, {8794, "sha"}, {8795, "kelvo-simple-1"},
      {11046, "aes-256-cbc"}}},
    // kdrv-active-named-paper-list, kdrv-named-paper-list-origin, kdrv-named-paper-list-preference
    {{575, 579, 591}, {{8710, "named-paper-printer"}, {8711, "named-paper-user"}}},
    // colour management
    {{123, 125, 124, 131, 130, 129, 693, 694, 293, 294, 295, 128, 127, 126, 673, 143, 135, 136, 137},
     {{6010, "kcc-mode-rgb"}, {6011, "kcc-mode-rgb-gamma1"}, {6012, "srgb"}, {6013, "smpte-240m"},
      {6014, "kdrv-apple-rgb"}, {6015, "vivid-rgb"}, {6016, "lcd-rgb"}, {6017, "none"},
      {6018, "monochrome-grayscale"}, {6019, "automatic"}, {6020, "Adobe RGB"}, {6021, "kdrv-custom-vcd-1"},
      {6022, "kdrv-custom-vcd-2"}, {6023, "kdrv-custom-vcd-3"}, {6024, "kdrv-custom-vcd-4"},
      {6025, "kdrv-custom-vcd-5"}, {6026, "kdrv-custom-vcd-6"}, {6027, "kdrv-custom-vcd-7"},
      {6028, "kdrv-custom-vcd-8"}, {6029, "kdrv-custom-vcd-9"}, {6030, "kdrv-custom-vcd-10"},
      {6031, "kdrv-custom-vcd-11"}, {6032, "kdrv-custom-vcd-12"}, {6033, "kdrv-custom-vcd-13"},
      {6034, "kdrv-custom-vcd-14"}, {6035, "kdrv-custom-vcd-15"}, {6036, "kdrv-custom-vcd-16"},
      {6037, "kdrv-custom-vcd-17"}, {6038, "kdrv-custom-vcd-18"}, {6039, "kdrv-custom-vcd-19"},
      {6040, "kdrv-custom-vcd-20"}, {6041, "vivid-color"}, {6042, "simulate-lcd-display"},
      {6043, "simulate-srgb-display"}, {6044, "srgb-scientific"}, {6045, "lcd-display"},
      {6046, "srgb-display"}, {6060, "native-cmyk"}, {6061, "swop"}, {6062, "Swop Plus CMYK"},
      {6063, "commercial"}, {6064, "FOGRA Gloss Coated CMYK"}, {6065, "FOGRA Matte Coated CMYK"},
      {6066, "FOGRA Uncoated CMYK"}, {6067, "FOGRA Web Offset CMYK"}, {6068, "FOGRA Plus CMYK"},
      {6069, "Japan Color 2001 Plus CMYK"}, {6070, "Japan Color 2001 (Type1:Art) CMYK"},
      {6071, "Japan Color 2001 (Type2:Matte) CMYK"}, {6072, "Japan Color 2001 (Type3:Coated) CMYK"},
      {6073, "Japan Color 2001 (Type4:Uncoated) CMYK"}, {6074, "snap"}, {6075, "euroscale"},
      {6076, "japan-color"}, {6077, "iso-coated"}, {6078, "iso-uncoated"}, {6079, "commercial-expanded"},
      {6080, "kdrv-press-match"}, {6081, "kdrv-use-printer-control-panel-setting"},
      {6085, "monochrome-grayscale-graphics"}, {6086, "monochrome-grayscale-images"},
      {6087, "kdrv-custom-color-correction"}, {6088, "SWOP Coated CMYK"}, {6089, "Commercial CMYK"},
      {6200, "saturation"}, {6201, "relative-colorimetric"}, {6202, "absolute-colorimetric"},
      {6203, "perceptual"}, {6204, "pure-text"}, {6047, "Apple RGB"}, {6048, "Color Match RGB"},
      {6090, "US Sheet Fed Coated CMYK"}, {6091, "Euroscale Coated CMYK"},
      {6092, "GRACoL 2006 Coated1v2 CMYK"}, {6093, "ISO Coated v2 (ECI)"}, {6094, "ISO Uncoated"},
      {6095, "Direct CMYK"}, {11065, "adobe-rgb"}}},
    // kdrv-ui-colorant-name, kdrv-ui-extended-gamut-color
    {{1085, 1096},
     {{11108, "kdrv-ui-colorant-name-none"}, {11106, "kdrv-ui-colorant-name-gold"},
      {11107, "kdrv-ui-colorant-name-silver"}, {11105, "kdrv-ui-colorant-name-clear"},
      {11156, "kdrv-ui-colorant-name-green"}, {11157, "kdrv-ui-colorant-name-blue"},
      {11158, "kdrv-ui-colorant-name-orange"}}},
    // units of length
    {{77, 237, 238, 436, 762, 1119, 1121, 432, 1000, 2358, 1095},
     {{7490, "drv-units-system-default"}, {7491, "drv-units-millimeters"}, {7492, "drv-units-inches"}}},
    // tray-feed, tray-feed-allowable
    {{711, 854}, {{9605, "manual"}, {9606, "stack"}, {9607, "manual-check"}}},
    // media-mismatch-property-policy, media-mismatch-size-policy
    {{714, 715},
     {{9610, "mismatch-switch-else-run-and-prompt"}, {9611, "mismatch-run-and-prompt"},
      {9612, "mismatch-ignore"}, {9613, "mismatch-size-clip-to-max-page"},
      {9614, "mismatch-size-fit-to-page"}}},
    // kdrv-ms-resolution, kdrv-printer-resolution-option
    {{8, 470},
     {{5020, "200 x 200 x 3"}, {5021, "300 x 300 x 3"}, {5029, "400 x 200 x 3"}, {5022, "400 x 400 x 3"},
      {5023, "600 x 600 x 3"}, {5024, "600 x 1200 x 3"}, {5025, "1200 x 600 x 3"}, {5026, "1200 x 1200 x 3"},
      {5027, "1800 x 1800 x 3"}, {5028, "2400 x 2400 x 3"}}},
    // save-document-format, form-save-format
    {{64, 68},
     {{5550, "application/X-fast-reprint"}, {5551, "application/X-fast-reprint-and-dri"},
      {5552, "application/X-single-page-tiff"}, {5553, "application/X-multi-page-tiff"},
      {5554, "application/pdf"}}},
    // halftone-graphics, halftone-images, halftone-text
    {{91, 92, 93},
     {{5640, "none"}, {5641, "low-frequency-dot"}, {5642, "mid-frequency-dot"}, {5643, "high-frequency-dot"},
      {5644, "highest-frequency-dot"}, {5645, "low-frequency-line"}, {5646, "mid-frequency-line"},
      {5647, "high-frequency-line"}, {5648, "highest-frequency-line"}, {5649, "stochastic"}, {5650, "42-lpi"},
      {5651, "53-lpi"}, {5652, "54-lpi"}, {5653, "56-lpi"}, {5654, "60-lpi"}, {5655, "71-lpi"},
      {5656, "85-lpi"}, {5657, "85-lpi-enhanced"}, {5658, "85-lpi-normal"}, {5659, "85-lpi-light"},
      {5660, "85-lpi-dark"}, {5661, "106-lpi"}, {5662, "106-lpi-enhanced"}, {5663, "106-lpi-normal"},
      {5664, "106-lpi-light"}, {5665, "106-lpi-dark"}, {5666, "107-lpi-normal"}, {5667, "107-lpi-light"},
      {5668, "107-lpi-dark"}, {5669, "120-lpi"}, {5670, "120-lpi-normal"}, {5671, "120-lpi-light"},
      {5672, "120-lpi-dark"}, {5673, "125-lpi"}, {5674, "125-lpi-normal"}, {5675, "125-lpi-light"},
      {5676, "125-lpi-dark"}, {5677, "134-lpi"}, {5678, "134-lpi-normal"}, {5679, "134-lpi-light"},
      {5680, "134-lpi-dark"}, {5681, "141-lpi"}, {5682, "150-dpi"}, {5683, "150-lpi"}, {5684, "156-lpi"},
      {5685, "171-lpi"}, {5686, "175-dpi"}, {5687, "175-lpi"}, {5688, "200-dpi"}, {5689, "200-lpi"},
      {5690, "300-dpi"}, {5691, "300-lpi"}, {5692, "600-dpi"}, {5693, "600-lpi"}, {5694, "ht1-cf"},
      {5695, "ht2-cf"}, {5696, "156-lpi-normal"}, {5697, "156-lpi-light"}, {5698, "156-lpi-dark"},
      {5699, "134-lpi-enhanced"}, {5700, "150-lpi-enhanced"}, {5701, "190-lpi-enhanced"},
      {5702, "212-lpi-enhanced"}, {5703, "283-lpi-enhanced"}, {9550, "ignore-pdl"}, {9551, "use-pdl"},
      {5704, "160-dpi"}, {5705, "180-dpi"}, {5706, "210-dpi"}, {5707, "250-dpi"}, {5708, "180-250-dpi"},
      {5709, "standard"}}},
    // pdl-override-supported
    {{755}, {{9690, "attempted"}, {9692, "guaranteed"}, {9691, "not-attempted"}}},
    // save-disposition, form-save-disposition, overlay-save-disposition
    {{63, 67, 447}, {{5530, "none"}, {5531, "save-only"}, {5532, "print-save"}}},
    // media-front-coating, media-back-coating, kdrv-media-coating
    {{180, 181, 444},
     {{6930, "none"}, {6931, "glossy"}, {6932, "high-gloss"}, {6933, "semi-gloss"}, {6934, "satin"},
      {6935, "matte"}, {6936, "treated"}}},

    // Features that share values, of which none are built in.
    {{146, 979}, {}},  // finishing-template, kdrv-installable-finishing-profiles
    {{448, 452}, {}},  // overlay-save-name, kdrv-ui-image-overlay-name
    {{2143, 2144}, {}},  // kdrv-priv-mru-existing-bg-form, kdrv-priv-mru-use-bg-form
};
// clang-format on

}  // namespace vocabulary
}  // namespace drv
