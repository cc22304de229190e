#include "deviceinterface/autoconfigmapping.h"

#include "communications/commdll/snmp/simpleoid.h"

namespace drv {

namespace {

constexpr char const* kMatchTypes[] = {
    "ACF_VALUE_EQUALS_MAP",  "ACF_VALUE_CONTAINS_MAP",    "ACF_SEQUENCE_EQUALS",
    "ACF_SEQUENCE_CONTAINS", "ACF_SEQUENCE_CONTAINS_OID", "ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH",
};

// Takes up to the next separator, and that too.
CKString TakeField(CKString& line) {
    int const end = line.Find(u';');
    CKString const field = end < 0 ? line : line.Left(end);
    line = end < 0 ? CKString() : line.Mid(end + 1);
    return field;
}

CKString AsText(SimpleOID const& answer) {
    bool const hasText = answer.type == kSnmpOctetString || answer.type == kSnmpObjectIdentifier;
    if (!hasText) return KelvoUtilities::SafeFormatString("%d", answer.number);
    std::u16string_view const text = answer.text;
    if (answer.type == kSnmpObjectIdentifier || text.size() == static_cast<std::size_t>(answer.length))
        return CKString(text);
    CKString bytes;
    for (unsigned char const byte : answer.GetTextAsBytes())
        bytes += KelvoUtilities::SafeFormatString("%02lX ", byte);
    return bytes.TrimRight();
}

}  // namespace

void AutoConfigInfo::Match(SimpleOID const& answer) {
    bool const looksAtIdentifier = matchType == ACF_SEQUENCE_CONTAINS_OID;
    CKString const text = looksAtIdentifier ? CKString(answer.identifier) : AsText(answer);
    bool const hasPriorities = matchType == ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH;
    std::size_t const end = hasPriorities ? std::min(lastMatch_, pairs.size()) : pairs.size();
    for (std::size_t i = 0; i < end; ++i) {
        if (text.Find(pairs[i].deviceValue) < 0) continue;
        lastMatch_ = i;
        if (pairs[i].setting.IsEmpty()) return;
        result = pairs[i].setting;
        if (IsWalk() && result == "ACF_GET_INDEX") {
            CKString const identifier(answer.identifier);
            result = identifier.Mid(identifier.ReverseFind(u'.') + 1);
        }
        return;
    }
}

CKString AutoConfigInfo::GetVariable(CKString const& text) {
    int const begin = text.Find("*VAR");
    int const end = text.ReverseFind(u'*');
    return begin >= 0 && end > begin ? text.Mid(begin, end + 1 - begin) : CKString();
}

std::vector<AutoConfigInfo> ReadAutoConfigMapping(std::string_view text, CKString const& model) {
    std::vector<AutoConfigInfo> records;
    AutoConfigInfo record;
    bool isInRecord = false;
    for (CKString line : CKString(text).Tokenize(u'\n')) {
        line.Trim();
        if (line.IsEmpty() || line.StartsWith(u"comment;")) continue;
        CKString const first = TakeField(line);
        if (!isInRecord) {
            auto const type =
                std::ranges::find(kMatchTypes, first, [](char const* name) { return CKString(name); });
            if (type == std::end(kMatchTypes)) continue;
            record = {};
            record.matchType = static_cast<AutoConfigMatchEnum>(type - kMatchTypes);
            record.identifier = TakeField(line).TrimRight();
            record.feature = TakeField(line).TrimRight();
            isInRecord = true;
        } else if (first == "end") {
            records.push_back(std::move(record));
            isInRecord = false;
        } else if (first == "default") {
            record.result = TakeField(line);
        } else if (first == "model-default") {
            bool const isOurs = !model.IsEmpty() && TakeField(line) == model;
            if (isOurs) record.result = TakeField(line);
        } else {
            record.pairs.push_back({first, TakeField(line)});
        }
    }
    return records;
}

}  // namespace drv
