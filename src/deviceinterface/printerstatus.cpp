#include "deviceinterface/printerstatus.h"

#include <algorithm>

namespace drv {

namespace {

enum RecordKind : std::int32_t { kDocument = 1, kStatus = 2 };

class RecordWriter {
public:
    explicit RecordWriter(ByteBuffer& record) : record_(record) {}

    void operator()(auto&&... fields) { (Put(fields), ...); }

private:
    void Put(std::int32_t number) { ByteBuffer::createFromIntValue(number).persistToByteStream(record_); }
    void Put(tagValueEnum value) { Put(static_cast<std::int32_t>(value)); }
    void Put(CKString const& text) { ByteBuffer(text).persistToByteStream(record_); }
    void Put(ByteBuffer const& bytes) { bytes.persistToByteStream(record_); }
    template <class Item>
    void Put(std::vector<Item>& items) {
        Put(static_cast<std::int32_t>(items.size()));
        for (Item& item : items) Exchange(*this, item);
    }

    ByteBuffer& record_;
};

class RecordReader {
public:
    explicit RecordReader(ByteBuffer const& record) : record_(record) {}

    void operator()(auto&... fields) { (Take(fields), ...); }
    bool IsReadToItsEnd() const { return isGood_ && position_ == record_.size(); }

private:
    void Take(ByteBuffer& bytes) { isGood_ = isGood_ && bytes.initializeFromByteStream(record_, position_); }
    void Take(std::int32_t& number) {
        ByteBuffer bytes;
        Take(bytes);
        isGood_ = isGood_ && bytes.size() == sizeof number;
        number = bytes.getAsIntValue();
    }
    void Take(tagValueEnum& value) {
        std::int32_t number;
        Take(number);
        value = tagValueEnum{number};
    }
    void Take(CKString& text) {
        ByteBuffer bytes;
        Take(bytes);
        text = bytes.getAsStringValue();
    }
    template <class Item>
    void Take(std::vector<Item>& items) {
        std::int32_t count;
        Take(count);
        isGood_ = isGood_ && count >= 0;
        items.clear();
        for (; isGood_ && count > 0; --count) Exchange(*this, items.emplace_back());
    }

    ByteBuffer const& record_;
    std::size_t position_ = 0;
    bool isGood_ = true;
};

// The order of fields in a record. `Record` writes them, or reads them. Some have no meaning.
template <class Record>
void Exchange(Record& record, AlertInfo& alert) {
    record(alert.severity, alert.text, alert.uri);
}

template <class Record>
void Exchange(Record& record, TrayState& tray) {
    std::int32_t unused = kUnspecified;
    record(tray.mediaTypeName, tray.trayId, unused, tray.trayStatus, tray.mediaSize, tray.mediaName,
           tray.mediaType, tray.mediaColor, tray.crossFeedDimension, tray.feedDimension, tray.dimensionUnits,
           tray.level, tray.mediaWeight);
}

template <class Record>
void Exchange(Record& record, LDAPServerInfo& server) {
    for (auto const& number : kLDAPNumbers) record(server.*number.value);
    record(server.loginNameAttribute);  // stands there twice
    for (auto const& text : kLDAPTexts) record(server.*text.value);
}

template <class Record>
void Exchange(Record& record, PrinterStatus& status) {
    std::int32_t unused = kUnspecified, alsoUnused = 0;
    record(status.alerts, unused, status.savedJobDiskSpace, alsoUnused, status.toner.cyan,
           status.toner.magenta, status.toner.yellow, status.toner.black, status.trays);
}

}  // namespace

ByteBuffer PackStatus(PrinterStatus status, std::optional<LDAPServerInfo> server) {
    ByteBuffer bytes;
    RecordWriter record(bytes);
    if (!status.kbdsReply.empty()) {
        record(kDocument, status.kbdsReply);
        return bytes;
    }
    record(kStatus);
    Exchange(record, status);
    record(std::int32_t{server.has_value()});
    if (server) Exchange(record, *server);
    record(status.location);
    return bytes;
}

bool UnpackStatus(ByteBuffer const& bytes, PrinterStatus& status, LDAPServerInfo& server) {
    RecordReader record(bytes);
    PrinterStatus newStatus;
    LDAPServerInfo newServer = server;
    std::int32_t kind;
    record(kind);
    if (kind == kDocument) {
        record(newStatus.kbdsReply);
    } else if (kind == kStatus) {
        Exchange(record, newStatus);
        std::int32_t hasServer;
        record(hasServer);
        if (hasServer == 1) Exchange(record, newServer);
        record(newStatus.location);
    } else {
        return false;
    }
    if (!record.IsReadToItsEnd()) return false;
    status = std::move(newStatus);
    server = std::move(newServer);
    return true;
}

bool PrinterStatus::IsSameForSettings(PrinterStatus const& other) const {
    // The text that comes with a paper reaches no setting.
    auto const isSameTray = [](TrayState const& tray, TrayState otherTray) {
        otherTray.mediaName = tray.mediaName;
        return tray == otherTray;
    };
    return alerts == other.alerts && savedJobDiskSpace == other.savedJobDiskSpace && toner == other.toner &&
           std::ranges::equal(trays, other.trays, isSameTray) && location == other.location &&
           kbdsReply == other.kbdsReply;
}

}  // namespace drv
