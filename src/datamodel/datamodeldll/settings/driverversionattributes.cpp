#include "datamodel/datamodeldll/settings/driverversionattributes.h"

#include <algorithm>

#include "base/attributebytes.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

using Kinds = std::uint32_t;  // bit n: KindOfDriverDataEnum n

template <class... Kind>
constexpr Kinds In(Kind... kinds) {
    return ((1u << kinds) | ...);
}

constexpr Kinds kEverywhere = ~Kinds{0};
constexpr Kinds kDriver = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_ATTRIBUTE_BYTES,
                             DriverVersionAttributes::KODD_SAVED_ATTRIBUTE_BYTES);
constexpr Kinds kPageCreator = kDriver | In(DriverVersionAttributes::KODD_KPIF);
constexpr Kinds kRequest = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_KSDF);
constexpr Kinds kRestrictions = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_CBR);
constexpr Kinds kReply = kRequest | kRestrictions;
constexpr Kinds kOrigin = kReply | In(DriverVersionAttributes::KODD_ATTRIBUTE_BYTES);

struct CarriedFeature {
    tagFeatureEnum feature;
    Kinds kinds;
};

// clang-format off
constexpr tagFeatureEnum kRequestingUserName = FeatureNamed("requesting-user-name");
constexpr tagFeatureEnum kDriverPdl = FeatureNamed("kdrv-driver-pdl");
constexpr tagFeatureEnum kDocumentFormat = FeatureNamed("document-format");
constexpr tagFeatureEnum kDevicePrintRatePpm = FeatureNamed("kdrv-device-printrateppm");
constexpr tagFeatureEnum kInBox = FeatureNamed("kdrv-inbox");
constexpr tagFeatureEnum kJobOriginatingUserName = FeatureNamed("job-originating-user-name");
constexpr tagFeatureEnum kPrinterControllerFamily = FeatureNamed("kdrv-printer-controller-family");
constexpr tagFeatureEnum kPrinterModelId = FeatureNamed("kdrv-printer-model-id");
constexpr tagFeatureEnum kPrinterProductUid = FeatureNamed("kdrv-printer-product-uid");
constexpr tagFeatureEnum kPrinterModelVersion = FeatureNamed("kdrv-printer-model-version");
constexpr tagFeatureEnum kDriverVersionHigh = FeatureNamed("kdrv-driver-version-high");
constexpr tagFeatureEnum kDriverVersionLow = FeatureNamed("kdrv-driver-version-low");
constexpr tagFeatureEnum kDriverUniqueFilenameChars = FeatureNamed("kdrv-driver-unique-filename-chars");
constexpr tagFeatureEnum kPrinterCompanyName = FeatureNamed("kdrv-printer-company-name");
constexpr tagFeatureEnum kContext = FeatureNamed("context");
constexpr tagFeatureEnum kUserName = FeatureNamed("user-name");
constexpr tagFeatureEnum kApplications = FeatureNamed("applications");
constexpr tagFeatureEnum kApplicationsAllBut = FeatureNamed("applications-all-but");
constexpr tagFeatureEnum kPrinterName = FeatureNamed("printer-name");
constexpr tagFeatureEnum kPrinterMakeAndModel = FeatureNamed("printer-make-and-model");
constexpr tagFeatureEnum kPrinterUri = FeatureNamed("printer-uri");
constexpr tagFeatureEnum kCreatorNameAttributes = FeatureNamed("creator-name-attributes");
constexpr tagFeatureEnum kCreatorVersionAttributes = FeatureNamed("creator-version-attributes");
constexpr tagFeatureEnum kCreatorNamePdl = FeatureNamed("creator-name-pdl");
constexpr tagFeatureEnum kCreatorVersionPdl = FeatureNamed("creator-version-pdl");
constexpr tagFeatureEnum kSaveContext = FeatureNamed("save-context");
constexpr tagFeatureEnum kJobPassword = FeatureNamed("job-password");
constexpr tagFeatureEnum kJobPasswordEncryption = FeatureNamed("job-password-encryption");
constexpr tagFeatureEnum kDriverRenderer = FeatureNamed("kdrv-driver-renderer");
constexpr tagFeatureEnum kStatusCode = FeatureNamed("status-code");
constexpr tagFeatureEnum kOperationId = FeatureNamed("operation-id");
constexpr tagFeatureEnum kTimeZoneOffset = FeatureNamed("time-zone-offset");
constexpr tagFeatureEnum kKsdfMimeType = FeatureNamed("ksdf-mime-type");
constexpr tagFeatureEnum kJobOriginatingUserDomain = FeatureNamed("job-originating-user-domain");
constexpr tagFeatureEnum kDateTimeAtCreation = FeatureNamed("date-time-at-creation");
constexpr tagFeatureEnum kSaveLocationMailboxNumber = FeatureNamed("save-location-mailbox-number");
constexpr tagFeatureEnum kLimit = FeatureNamed("limit");
constexpr tagFeatureEnum kMyJobs = FeatureNamed("my-jobs");
constexpr tagFeatureEnum kRequestedAttributes = FeatureNamed("requested-attributes");
constexpr tagFeatureEnum kWhichJobs = FeatureNamed("which-jobs");
constexpr tagFeatureEnum kHostAddressCol = FeatureNamed("host-address-col");
constexpr tagFeatureEnum kHostAddressColContext = FeatureNamed("host-address-col-context");
constexpr tagFeatureEnum kHostAddressType = FeatureNamed("host-address-type");
constexpr tagFeatureEnum kHostAddress = FeatureNamed("host-address");
constexpr tagFeatureEnum kUserDomain = FeatureNamed("user-domain");
constexpr tagFeatureEnum kUnsupportedRequestedAttributes = FeatureNamed("kdrv-unsupported-requested-attributes");

constexpr CarriedFeature kCarriedFeatures[] = {  // by number
    {kRequestingUserName,             kReply},
    {kDriverPdl,                      kDriver},
    {kDocumentFormat,                 kRequest},
    {kDevicePrintRatePpm,             kDriver},
    {kInBox,                          kDriver},
    {kJobOriginatingUserName,         kOrigin},
    {kPrinterControllerFamily,        kDriver},
    {kPrinterModelId,                 kDriver},
    {kPrinterProductUid,              kDriver},
    {kPrinterModelVersion,            kDriver},
    {kDriverVersionHigh,              kDriver},
    {kDriverVersionLow,               kDriver},
    {kDriverUniqueFilenameChars,      kDriver},
    {kPrinterCompanyName,             kDriver},
    {kContext,                        kRestrictions},
    {kUserName,                       kRestrictions},
    {kApplications,                   kRestrictions},
    {kApplicationsAllBut,             kRestrictions},
    {kPrinterName,                    kOrigin},
    {kPrinterMakeAndModel,            kOrigin},
    {kPrinterUri,                     kOrigin},
    {kCreatorNameAttributes,          kEverywhere},
    {kCreatorVersionAttributes,       kEverywhere},
    {kCreatorNamePdl,                 kPageCreator},
    {kCreatorVersionPdl,              kPageCreator},
    {kSaveContext,                    kRequest},
    {kJobPassword,                    kRequest},
    {kJobPasswordEncryption,          kRequest},
    {kDriverRenderer,                 kDriver},
    {kStatusCode,                     kReply},
    {kOperationId,                    kReply},
    {kTimeZoneOffset,                 kReply},
    {kKsdfMimeType,                   kReply},
    {kJobOriginatingUserDomain,       kOrigin},
    {kDateTimeAtCreation,             kReply},
    {kSaveLocationMailboxNumber,      kRequest},
    {kLimit,                          kRequest},
    {kMyJobs,                         kRequest},
    {kRequestedAttributes,            kRequest},
    {kWhichJobs,                      kRequest},
    {kHostAddressCol,                 kPageCreator},
    {kHostAddressColContext,          kPageCreator},
    {kHostAddressType,                kPageCreator},
    {kHostAddress,                    kPageCreator},
    {kUserDomain,                     kRestrictions},
    {kUnsupportedRequestedAttributes, kRequest},
};
// clang-format on
static_assert(std::ranges::is_sorted(kCarriedFeatures, {}, &CarriedFeature::feature));

// clang-format off
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, ValueId& value)               { return from.GetOptionValue(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, std::int32_t& value)          { return from.GetIntegerValue(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, CKString& value)              { return from.GetStringValue(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, bool& value)                  { return from.GetBooleanValue(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, UtcTime& value)               { return from.GetDateTimeValue(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, std::vector<ValueId>& value)  { return from.GetOptionValues(path, value); }
ReadStatus Get(Settings const& from, SettingIdWithContext const& path, std::vector<CKString>& value) { return from.GetStringValues(path, value); }
// clang-format on

// Both readers leave a member alone when the data has no specified value for it.
struct SettingsReader {
    Settings const& settings;
    FeatureIdWithContext parent = {};

    template <class Value>
    bool Read(tagFeatureEnum feature, Value& value) const {
        FeatureIdWithContext const path(parent, feature);
        return Get(settings, path, value) == kReadSpecified;
    }
    template <class Value>
    void operator()(tagFeatureEnum feature, Value& member) const {
        if (Value value; Read(feature, value)) member = std::move(value);
    }
    template <class Value>
    void operator()(tagFeatureEnum feature, std::optional<Value>& member) const {
        if (Value value; Read(feature, value)) member = std::move(value);
    }
};

struct AttributeBytesReader {
    AttributeBytesIndexedList const& list;

    void operator()(tagFeatureEnum feature, ValueId& member) const {
        auto const option = list.GetValue<AttributeBytesOptionValue>({feature});
        if (!option) return;
        if (auto const* const known = std::get_if<AttributeBytesValueId>(&option->id)) {
            tagValueEnum const value{known->value};
            if (ValueId::DoesValueIdExist(value)) member = value;
        } else if (auto const* const named = std::get_if<AttributeBytesNewValueId>(&option->id)) {
            member = ValueId::GetValueIdForStringValue(feature, named->value);
        }
    }
    void operator()(tagFeatureEnum feature, CKString& member) const {
        if (auto text = list.GetValue<AttributeBytesStringValue>({feature})) member = std::move(*text);
    }
    void operator()(tagFeatureEnum feature, std::optional<std::int32_t>& member) const {
        member = list.GetValue<AttributeBytesIntegerValue>({feature});
    }
};

bool IsGroup(CKString const& name) {
    return name == "all" || name == "job-template" || name == "printer-description";
}

constexpr char const* kMissing = "<Unspecified>";

CKString Describe(ValueId const& value) {
    return value == kUnspecified ? kMissing : value.GetDumpDisplayString(true);
}
CKString Describe(CKString const& text) { return text.IsEmpty() ? kMissing : text; }
CKString Describe(std::optional<std::int32_t> const& number) {
    return number ? KelvoUtilities::SafeFormatString("%ld", *number) : kMissing;
}
CKString DescribeWithZero(std::optional<std::int32_t> const& number) {
    return KelvoUtilities::SafeFormatString("%ld%s", number.value_or(0), number ? "" : " <Unspecified>");
}
CKString DescribeApplications(char const* label, char const* labelOfNone,
                              std::vector<ValueId> const& values) {
    return values.empty()
               ? CKString(labelOfNone)
               : KelvoUtilities::SafeFormatString("%s (%ld apps):\t%s", label, values.size(),
                                                  ValueId::GetVraxDisplayStringForValueList(values));
}

}  // namespace

bool DriverVersionAttributes::IsDriverVersionAttributeFeature(SettingId const& id,
                                                              KindOfDriverDataEnum kind) {
    if (id.GetAttributeIdType() != AttributeId::kFeature) return false;
    tagFeatureEnum const feature = id.GetFeatureEnum();
    auto const row = std::ranges::lower_bound(kCarriedFeatures, feature, {}, &CarriedFeature::feature);
    return row != std::end(kCarriedFeatures) && row->feature == feature && (row->kinds & In(kind)) != 0;
}

bool DriverVersionAttributes::IsDriverVersionAttributeFeatureOrChildOfOne(SettingIdWithContext const& setting,
                                                                          KindOfDriverDataEnum kind) {
    for (auto const& element : setting.GetElements())
        if (element->GetAttributeIdType() != AttributeId::kListOfValuesItem)
            return IsDriverVersionAttributeFeature(static_cast<SettingId const&>(*element), kind);
    return false;
}

template <class Reader>
void DriverVersionAttributes::ReadDriverAndPrinter(Reader const& read) {
    std::optional<std::int32_t> versionHigh, versionLow;
    read(kDriverPdl, driverPdl_);
    read(kInBox, driverInBox_);
    read(kDriverRenderer, driverRenderer_);
    read(kPrinterControllerFamily, printerControllerFamily_);
    read(kPrinterCompanyName, printerCompanyName_);
    read(kCreatorNameAttributes, creatorNameAttributes_);
    read(kCreatorNamePdl, creatorNamePdl_);
    read(kCreatorVersionAttributes, creatorVersionAttributes_);
    read(kCreatorVersionPdl, creatorVersionPdl_);
    read(kPrinterProductUid, printerProductUid_);
    read(kPrinterModelId, printerModelId_);
    read(kDriverUniqueFilenameChars, driverUniqueFilenameChars_);
    read(kPrinterModelVersion, printerModelVersion_);
    read(kDevicePrintRatePpm, printRate_);
    read(kDriverVersionHigh, versionHigh);
    read(kDriverVersionLow, versionLow);
    if (versionHigh && versionLow) driverVersion_.emplace(*versionHigh, *versionLow);
}

DriverVersionAttributes::DriverVersionAttributes(AttributeBytesIndexedList const& list)
    : kind_(KODD_SAVED_ATTRIBUTE_BYTES) {
    ReadDriverAndPrinter(AttributeBytesReader{list});
}

DriverVersionAttributes::DriverVersionAttributes(Settings const& settings, KindOfDriverDataEnum kind)
    : kind_(kind) {
    SettingsReader const read{settings};
    SettingsReader const readContext{settings, FeatureIdWithContext(kContext)};
    ReadDriverAndPrinter(read);
    read(kPrinterName, printerName_);
    read(kPrinterUri, printerUri_);
    read(kPrinterMakeAndModel, printerMakeAndModel_);
    read(kJobOriginatingUserName, jobOriginatingUserName_);
    read(kJobOriginatingUserDomain, jobOriginatingUserDomain_);
    read(kRequestingUserName, senderName_);
    read(kStatusCode, statusCode_);
    read(kKsdfMimeType, ksdfMimeType_);
    readContext(kUserName, userName_);
    readContext(kUserDomain, userDomain_);
    readContext(kApplications, applications_);
    readContext(kApplicationsAllBut, applicationsAllBut_);
    read(kDocumentFormat, documentFormat_);
    read(kJobPasswordEncryption, jobPasswordEncryption_);
    read(kWhichJobs, whichJobs_);
    read(kSaveContext, saveContext_);
    read(kOperationId, operationId_);
    read(kSaveLocationMailboxNumber, saveLocationMailboxNumber_);
    read(kLimit, jobLimit_);
    read(kMyJobs, myJobs_);
    read(kRequestedAttributes, requestedNames_);
    read(kUnsupportedRequestedAttributes, unsupportedNames_);
    read(kDateTimeAtCreation, dateTimeAtCreation_);
    read(kTimeZoneOffset, timeZoneOffset_);
    isJobPasswordSupplied_ = settings.IsSpecified(FeatureIdWithContext(kJobPassword));
    isGroupRequested_ = HasGroup(requestedNames_);
    requestedIds_ = ProcessRequestedAttributeStringsToGetIds(requestedNames_, unsupportedNames_);
}

DriverVersionAttributes::RequestedIds DriverVersionAttributes::ProcessRequestedAttributeStringsToGetIds(
    std::vector<CKString>& requested, std::vector<CKString> const& unsupported) {
    RequestedIds ids;
    std::erase_if(requested, [&](CKString const& name) {
        if (std::ranges::find(unsupported, name) != unsupported.end()) return false;
        if (IsGroup(name)) return true;
        if (FeatureId::DoesFeatureIdExist(name))
            ids.push_back(MakeShared<FeatureId>(name));
        else if (CapabilityId::DoesCapabilityIdExist(name))
            ids.push_back(MakeShared<CapabilityId>(name));
        else
            return true;
        return false;
    });
    return ids;
}

bool DriverVersionAttributes::HasGroup(std::vector<CKString> const& requested) {
    return std::ranges::any_of(requested, IsGroup);
}

CKString DriverVersionAttributes::GetMultiLineDisplayString(KindOfDriverDataEnum kind) const {
    if (kind == KODD_ANY) kind = kind_ == KODD_ANY ? KODD_ATTRIBUTE_BYTES : kind_;
    bool const isBytes = kind == KODD_ATTRIBUTE_BYTES || kind == KODD_SAVED_ATTRIBUTE_BYTES;
    bool const isDocument = kind == KODD_CBR || kind == KODD_KSDF;
    if (!isBytes && !isDocument && kind != KODD_KPIF) return {};

    CKString text;
    auto const add = [&](char const* format, auto const&... arguments) {
        text += KelvoUtilities::SafeFormatString(format, arguments...);
    };
    add("%s created by:\r\n", isBytes             ? "AttributeBytes"
                              : kind == KODD_KPIF ? "KPIF"
                              : kind == KODD_CBR  ? "CBRs"
                                                  : "KSDF");
    add("\tDriver Version:\t%s\r\n", driverVersion_ ? driverVersion_->GetVersionDisplayString() : kMissing);
    add("\t\t(Note: Importing into driver version %s)%s\r\n",
        gkoCurrentBuildDriverVersion.GetVersionDisplayString(),
        driverVersion_ == gkoCurrentBuildDriverVersion ? "" : " <-- *DIFFERENT*");
    if (isBytes) {
        add("\tModel ID:\t\t%s\tProduct UID:\t%s\r\n", Describe(printerModelId_),
            Describe(printerProductUid_));
        add("\tCompany:\t%s\r\n", Describe(printerCompanyName_));
        add("\tPDL:\t\t%s\r\n", Describe(driverPdl_));
        add("\tIn-Box:\t\t%s\r\n", Describe(driverInBox_));
        add("\tRenderer:\t%s\r\n", Describe(driverRenderer_));
        add("\tController:\t%s\r\n", Describe(printerControllerFamily_));
        add("\tUnique Characters:\t%s\r\n", Describe(driverUniqueFilenameChars_));
    }
    if (isDocument) {
        add("\tOperation ID:\t%s\t\tStatus Code:\t%s\r\n", Describe(operationId_), Describe(statusCode_));
        add("\tCreation Time:\t%s\t\tTime Zone Offset:\t%s\r\n",
            dateTimeAtCreation_ ? dateTimeAtCreation_->GetDumpDisplayString(true) : kMissing,
            Describe(timeZoneOffset_));
        add("\tPrinter Make|Model:\t%s\r\n", Describe(printerMakeAndModel_));
    }
    add("\tAttributes Creator:\t%s\t\tVersion:\t%s\r\n", Describe(creatorNameAttributes_),
        Describe(creatorVersionAttributes_));
    if (!isDocument)
        add("\tPDL Creator:\t%s\t\tVersion:\t%s\r\n", Describe(creatorNamePdl_),
            Describe(creatorVersionPdl_));
    if (isBytes)
        add("\tPrint Rate:\t%s\tModel Version:\t%s\r\n", DescribeWithZero(printRate_),
            DescribeWithZero(printerModelVersion_));
    if (kind == KODD_SAVED_ATTRIBUTE_BYTES || kind == KODD_KPIF) return text;

    add("\tPrinter Name:\t%s\t\tURI:\t\t%s\r\n", Describe(printerName_), Describe(printerUri_));
    if (kind == KODD_CBR) add("\tKSDF Mime Type:\t%s\r\n", Describe(ksdfMimeType_));
    add("\tJob Originating User|Domain:\t%s @ %s", Describe(jobOriginatingUserName_),
        Describe(jobOriginatingUserDomain_));
    if (kind == KODD_KSDF) add("\tRequesting User Name:\t%s", Describe(senderName_));
    add("\r\n");
    if (kind == KODD_ATTRIBUTE_BYTES) add("\tPrinter Make|Model:\t%s\r\n", Describe(printerMakeAndModel_));
    if (kind == KODD_CBR) {
        add("\tContext:\r\n");
        add("\t\tUser Name|Domain:\t\t%s @ %s\r\n", Describe(userName_), Describe(userDomain_));
        add("\t\t%s\r\n", DescribeApplications("Applications", "Applications:\t\tNone", applications_));
        add("\t\t%s\r\n",
            DescribeApplications("Applications-All-But", "Applications-All-But:\tNone", applicationsAllBut_));
    }
    if (kind != KODD_KSDF) return text;

    add("\tJob Password:\t%s%s\r\n", isJobPasswordSupplied_ ? "<Specified> Encryption: " : kMissing,
        isJobPasswordSupplied_ ? Describe(jobPasswordEncryption_) : CKString());
    add("\tSave Context:\t%s\t\tSave Mailbox #:\t%s\r\n", Describe(saveContext_),
        Describe(saveLocationMailboxNumber_));
    add("\tJob Limit:\t\t%s\t\tMy Jobs:\t\t%s\tWhich Jobs: %s\r\n", Describe(jobLimit_),
        myJobs_ ? (*myJobs_ ? "True" : "False") : " <Unspecified>", Describe(whichJobs_));
    add("\tKSDF Mime Type:\t%s\r\n", Describe(ksdfMimeType_));
    add("\tDocument Format:\t%s\r\n", Describe(documentFormat_));
    add("\tRequested Attributes (%ld items)):\t\r\n", requestedIds_.size());
    for (auto const& id : requestedIds_)
        add("\t\t%s [%s]\r\n", id->GetUniqueName(), id->GetDumpDisplayString(true));
    add("\r\n\tUnsupported Attributes (%ld items)):\t\r\n", unsupportedNames_.size());
    for (CKString const& name : unsupportedNames_) add("\t\t%s\r\n", name);
    add("\r\n");
    return text;
}

}  // namespace drv
