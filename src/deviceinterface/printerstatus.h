// What a printer tells of its state, as plain values, and the record in which these are kept for the next
// start.
#pragma once

#include <optional>
#include <vector>

#include "base/bytebuffer.h"
#include "datamodel/attributes/attributeid.h"
#include "deviceinterface/ldapserverinfo.h"

namespace drv {

struct AlertInfo {
    tagValueEnum severity = kUnspecified;  // of "alert-severity-level"
    CKString text;
    CKString uri;

    bool operator==(AlertInfo const&) const = default;
};

constexpr int kMostTrays = 100;  // only a damaged answer tells of more

struct TrayState {
    enum Units : std::int32_t { kMicrometres = 0, kTenThousandthInches = 1, kUnusable = 2 };

    CKString mediaTypeName;                  // finds a media type that the vocabulary lacks
    tagValueEnum trayId = kUnspecified;      // of "tray-name"
    tagValueEnum trayStatus = kUnspecified;  // of "tray-status"
    tagValueEnum mediaSize{6430};            // "na-letter"; unspecified when nobody knows what is in there
    CKString mediaName;                      // as the printer says it
    tagValueEnum mediaType = kUnspecified;   // of "media-type"
    tagValueEnum mediaColor = kUnspecified;  // of "media-color"; 0: the printer doesn't say
    std::int32_t crossFeedDimension = 0;
    std::int32_t feedDimension = 0;
    std::int32_t dimensionUnits = kMicrometres;
    std::int32_t level = 0;        // per cent, or -2 unknown, -3 some, -5 little
    std::int32_t mediaWeight = 0;  // grams per square metre; 0: the printer doesn't say

    bool operator==(TrayState const&) const = default;
};

// Per cent, or as the printer says it: 0 to 100, -3 for some, 5001 for an unknown amount.
struct TonerLevels {
    static constexpr std::int32_t kNone = -1;  // the printer has no such toner

    std::int32_t cyan = kNone, magenta = kNone, yellow = kNone, black = kNone;

    bool operator==(TonerLevels const&) const = default;
};

struct PrinterStatus {
    static constexpr tagValueEnum kNotTold{0};

    std::vector<AlertInfo> alerts;
    tagValueEnum savedJobDiskSpace = kNotTold;  // of "kdrv-saved-job-disk-avail"; unspecified: it has none
    TonerLevels toner;
    std::vector<TrayState> trays;
    CKString location;
    ByteBuffer kbdsReply;  // of the device data service, in place of all of these

    bool IsSameForSettings(PrinterStatus const& other) const;
};

ByteBuffer PackStatus(PrinterStatus status, std::optional<LDAPServerInfo> server);
// False, with nothing changed, when the record is damaged. The server changes only when the record has one.
bool UnpackStatus(ByteBuffer const& record, PrinterStatus& status, LDAPServerInfo& server);

}  // namespace drv
