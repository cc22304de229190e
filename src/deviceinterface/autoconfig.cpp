#include "deviceinterface/autoconfig.h"

#include <map>
#include <ranges>

#include "base/exception.h"
#include "base/registrykey.h"
#include "communications/commdll/lasterror.h"
#include "communications/commdll/snmp/walk.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "deviceinterface/productcodes.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInstalledOptions = FeatureNamed("installable-options-actual-col");
constexpr char const* kHasRun = "AutoConfigHasRun";

// Whether the printer has been set up once. One whose data can't be read counts as that.
bool HasRun(CKString const& printerName) try {
    return printerName.IsEmpty() || OpenPrinterData(printerName).DoesValueExist(kHasRun);
} catch (ExceptionRegistryRequest const&) {
    return true;
}

void MarkAsRun(CKString const& printerName) try {
    if (!HasRun(printerName)) OpenPrinterData(printerName).SetLongValue(kHasRun, 1);
} catch (ExceptionRegistryRequest const&) {  // the next start does it all again
}

FeatureValuePairs GetPairs(std::vector<AutoConfigInfo> const& records) {
    FeatureValuePairs settings;
    for (auto const& record : records)
        if (record.HasResult() && AutoConfigInfo::GetVariable(record.feature).IsEmpty())
            settings.emplace_back(record.feature, record.result);
    return settings;
}

// What is installed stands in a collection of its own, yes/no settings beside it. Names that the vocabulary
// doesn't have, or has for something else, are left out.
void Apply(FeatureValuePairs const& settings, FeatureServices& services) {
    MassSet changes(services);
    for (auto const& [name, value] : settings) {
        if (!FeatureId::DoesFeatureIdExist(name)) continue;
        FeatureId const feature(name);
        bool const isYes = value == "BOOLEAN_TRUE";
        if (isYes || value == "BOOLEAN_FALSE") {
            if (feature.GetUniqueSyntax() == AVTE_BOOLEAN)
                services.GetBooleanFeature(FeatureIdWithContext(feature)).SetValue(isYes);
        } else if (feature.GetUniqueSyntax() == AVTE_OPTION) {
            services.GetOptionFeature(FeatureIdWithContext(kInstalledOptions, feature)).SetValue(value);
        }
    }
    changes.Close();
}

// The printer's answers to one run of questions.
class Questions {
public:
    Questions(CKString const& address, CKString const& community, platform::Event const& stop)
        : address_(address), stop_(stop), transaction_(&stop, community) {}

    // False when the printer doesn't answer to the end. Some printers are there, but drop what they don't
    // know: after two such questions the others aren't asked any more.
    bool Ask(std::vector<AutoConfigInfo>& records) {
        if (!IsPrinterThere()) return false;
        for (auto& record : records) {
            if (dropped_ == 2) {
                record.isUnanswered = true;
            } else if (HasIdentifier(record)) {
                Ask(record);
                if (stop_.IsSet() || (record.isUnanswered && !IsPrinterThere())) return false;
                dropped_ += record.isUnanswered;
            }
            if (auto const name = AutoConfigInfo::GetVariable(record.feature); !name.IsEmpty())
                variables_[name] = &record;
        }
        return true;
    }

private:
    bool IsPrinterThere() { return transaction_.IsDeviceThere(address_); }
    // Puts in what an earlier answer has told. False when that leaves nothing to ask.
    bool HasIdentifier(AutoConfigInfo& record) const {
        auto const name = AutoConfigInfo::GetVariable(record.identifier);
        if (name.IsEmpty()) return true;
        auto const found = variables_.find(name);
        if (found == variables_.end()) return false;
        AutoConfigInfo const& variable = *found->second;
        record.isUnanswered = variable.isUnanswered;
        if (variable.isUnanswered || !variable.HasResult() || variable.result == "UNSPECIFIED") return false;
        record.identifier.Replace(name, variable.result);
        return true;
    }
    void Ask(AutoConfigInfo& record) {
        if (record.IsWalk()) {
            SnmpWalk walk(transaction_, address_, record.identifier.View());
            while (SimpleOID const* const answer = walk.Next()) record.Match(*answer);
        } else {
            SimpleOID answer(record.identifier.View());
            if (transaction_.ExecuteOneOID(address_, &answer)) record.Match(answer);
        }
        record.isUnanswered = CErrorMap::GetInstance().HasTimedOut();  // also when some rows were told
    }

    CKString const& address_;
    platform::Event const& stop_;
    CSNMPTransaction transaction_;
    std::map<CKString, AutoConfigInfo const*> variables_;
    int dropped_ = 0;
};

bool IsUnanswered(AutoConfigInfo const& record) { return record.isUnanswered; }

// Datagrams get lost: where this run's answer did, that of an earlier one stands in.
void RecallAnswers(std::vector<AutoConfigInfo>& records, FeatureValuePairs const& earlier) {
    for (auto& record : records) {
        if (!record.isUnanswered) continue;
        auto const latestFirst = std::views::reverse(earlier);
        auto const answer =
            std::ranges::find(latestFirst, record.feature, &FeatureValuePairs::value_type::first);
        if (answer == latestFirst.end()) continue;
        record.result = answer->second;
        record.isUnanswered = false;
    }
}

}  // namespace

AutoConfig::AutoConfig(CKString readCommunity)
    : ThreadedBidi(EVENT_UPDATE_AUTOCONFIG_DATA, "KAutoConfig", std::chrono::seconds(-1)),
      readCommunity_(std::move(readCommunity)) {}

bool AutoConfig::ProceedWithBidi() {
    return GetProduct().GetInfo(kDataService).IsBlank() && GetProduct().LoadFile(kAutoConfigFile, mapping_);
}

bool AutoConfig::AssumeAnswer() {
    auto const& product = GetProduct();
    bool const isFallback = product.GetPrinterProductUniqueId().CompareNoCase(kFallbackProduct) == 0;
    isNew_ = isFallback ? GetPort().IsBlank() : !HasRun(product.GetPrinterName());
    return isNew_;
}

std::vector<AutoConfigInfo> AutoConfig::ReadMapping() const {
    return ReadAutoConfigMapping(mapping_.View(), isNew_ ? GetProduct().GetInfo(kModelKey) : CKString());
}

bool AutoConfig::RunDownload() {
    auto records = ReadMapping();
    if (!Questions(GetPort(), readCommunity_, GetStopEvent()).Ask(records)) return false;
    RecallAnswers(records, cachedAnswers_);
    std::erase_if(records, IsUnanswered);
    std::lock_guard const hold(GetLock());
    answers_ = GetPairs(records);
    return true;
}

bool AutoConfig::ProvideCacheDataBytes(ByteBuffer& bytes) {
    std::lock_guard const hold(GetLock());
    if (answers_.empty()) return false;
    bytes = ByteBuffer::createFromIntValue(static_cast<std::int32_t>(answers_.size()));
    for (auto const& [feature, value] : answers_) {
        ByteBuffer(feature).persistToByteStream(bytes);
        ByteBuffer(value).persistToByteStream(bytes);
    }
    return true;
}

bool AutoConfig::UnpackCachedDataBytes(ByteBuffer const& bytes) {
    FeatureValuePairs settings;
    std::size_t position = sizeof(std::int32_t);
    for (std::int32_t left = bytes.getAsIntValue(); left > 0; --left) {
        ByteBuffer feature, value;
        if (!feature.initializeFromByteStream(bytes, position) ||
            !value.initializeFromByteStream(bytes, position))
            return false;
        settings.emplace_back(feature.getAsStringValue(), value.getAsStringValue());
    }
    cachedAnswers_ = std::move(settings);
    isNew_ = false;
    return true;
}

void AutoConfig::UpdateDataModelWithCachedBidiInfo(FeatureServices& services) {
    SetDefaultsOnce(services);
    Apply(cachedAnswers_, services);
}

void AutoConfig::UpdateDataModelWithBidiInfo(FeatureServices& services) {
    SetDefaultsOnce(services);
    FeatureValuePairs answers;
    {
        std::lock_guard const hold(GetLock());
        answers = answers_;
    }
    Apply(answers, services);
}

void AutoConfig::SetDefaultsOnce(FeatureServices& services) {
    if (!isNew_ || std::exchange(areDefaultsSet_, true)) return;
    Apply(GetPairs(ReadMapping()), services);
    MarkAsRun(GetProduct().GetPrinterName());
}

void AutoConfig::GetFeatureValuePairs(std::vector<CKString>& features, std::vector<CKString>& values) {
    std::lock_guard const hold(GetLock());
    for (auto const& [feature, value] : answers_) {
        features.push_back(feature);
        values.push_back(value);
    }
}

void AutoConfig::SetDefaults(ProductData const& product, FeatureServices& services) {
    ByteBuffer mapping;
    if (product.LoadFile(kAutoConfigFile, mapping))
        Apply(GetPairs(ReadAutoConfigMapping(mapping.View(), "")), services);
}

}  // namespace drv
