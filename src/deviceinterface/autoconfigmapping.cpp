#include "deviceinterface/autoconfigmapping.h"

#include <algorithm>
#include <optional>

#include "communications/commdll/snmp/simpleoid.h"
#include "datamodel/attributes/attributeid.h"

namespace drv {

namespace {

constexpr char const* kMatchTypes[] = {
    "ACF_VALUE_EQUALS_MAP",  "ACF_VALUE_CONTAINS_MAP",    "ACF_SEQUENCE_EQUALS",
    "ACF_SEQUENCE_CONTAINS", "ACF_SEQUENCE_CONTAINS_OID", "ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH",
};

constexpr char const* kGetIndex = "ACF_GET_INDEX";  // stands for the last number of the answer's identifier

// Takes up to the next separator, and that too.
CKString TakeField(CKString& line) {
    int const end = line.Find(u';');
    CKString const field = end < 0 ? line : line.Left(end);
    line = end < 0 ? CKString() : line.Mid(end + 1);
    return field;
}

std::optional<AutoConfigMatchEnum> FindMatchType(CKString const& name) {
    auto const type = std::ranges::find(kMatchTypes, name, [](char const* each) { return CKString(each); });
    if (type == std::end(kMatchTypes)) return {};
    return static_cast<AutoConfigMatchEnum>(type - kMatchTypes);
}

bool IsObjectIdentifier(CKString const& text) {
    return !text.IsEmpty() && text.View().find_first_not_of(u"0123456789.") == std::u16string_view::npos;
}

bool IsValueOf(CKString const& feature, CKString const& value) {
    bool const isAnything = !AutoConfigInfo::GetVariable(feature).IsEmpty() ||
                            !FeatureId::DoesFeatureIdExist(feature);  // which is told already
    if (isAnything || value.IsEmpty() || value == kGetIndex) return true;
    if (FeatureId(feature).GetUniqueSyntax() == AVTE_BOOLEAN)
        return value == "BOOLEAN_TRUE" || value == "BOOLEAN_FALSE";
    return ValueId::DoesValueIdExist(FeatureId(feature), value);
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

bool AutoConfigInfo::HasResult() const { return !result.IsEmpty() && result != kGetIndex; }

void AutoConfigInfo::Match(SimpleOID const& answer) {
    bool const looksAtIdentifier = matchType == ACF_SEQUENCE_CONTAINS_OID;
    CKString const text = looksAtIdentifier ? CKString(answer.identifier) : AsText(answer);
    bool const hasPriorities = matchType == ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH;
    std::size_t const end = hasPriorities ? std::min(lastMatch_, pairs.size()) : pairs.size();
    for (std::size_t i = 0; i < end; ++i) {
        if (text.Find(pairs[i].deviceValue) < 0) continue;
        lastMatch_ = i;
        if (!pairs[i].setting.IsEmpty()) result = pairs[i].setting;
        break;
    }
    if (IsWalk() && result == kGetIndex) {  // which a default may say, too
        CKString const identifier(answer.identifier);
        result = identifier.Mid(identifier.ReverseFind(u'.') + 1);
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
            auto const type = FindMatchType(first);
            if (!type) continue;
            record = {};
            record.matchType = *type;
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

std::vector<std::string> FindMistakesInAutoConfigMapping(std::string_view text, std::string const& fileName) {
    std::vector<std::string> mistakes;
    int number = 0;
    auto const tell = [&](CKString const& mistake) {
        mistakes.push_back(fileName + ":" + std::to_string(number) + ": " + mistake.ToUtf8());
    };
    std::optional<CKString> feature;  // of the entry that hasn't ended
    for (CKString line : CKString(text).Tokenize(u'\n')) {
        ++number;
        line.Trim();
        if (line.IsEmpty() || line.StartsWith(u"comment;")) continue;
        CKString const first = TakeField(line);
        if (!feature) {
            if (!FindMatchType(first)) {
                tell("there is no question " + first);
                continue;
            }
            CKString const identifier = TakeField(line).TrimRight();
            if (AutoConfigInfo::GetVariable(identifier).IsEmpty() && !IsObjectIdentifier(identifier))
                tell("\"" + identifier + "\" is no object identifier");
            feature = TakeField(line).TrimRight();
            if (AutoConfigInfo::GetVariable(*feature).IsEmpty() && !FeatureId::DoesFeatureIdExist(*feature))
                tell("there is no setting " + *feature);
        } else if (first == "end") {
            feature.reset();
        } else {
            if (first == "model-default") TakeField(line);
            CKString const value = TakeField(line);
            if (!IsValueOf(*feature, value)) tell(*feature + " has no value " + value);
        }
    }
    if (feature) tell("the last entry has no end");
    return mistakes;
}

}  // namespace drv
