/*
 * Reads who and what produced a set of settings into members and prints them as text.
 * ReadDriverAndPrinter pairs feature numbers with members once for both sources, and takes a
 * reader that fetches values from settings or from attribute bytes. The constructor for settings
 * then reads the rest, about printer, user and job. A separate table tells which features count as
 * such attributes for which kind of data; the constructors don't consult it, so a new attribute
 * needs both a row and a read. The stored kind decides what is printed when the caller names none.
 */
#include "datamodel/datamodeldll/driverversionattributes.h"

#include <algorithm>

#include "base/attributebytes.h"
#include "datamodel/datamodeldll/settings.h"

inline namespace drv {

namespace {

using Kinds = std::uint32_t;  // bit n: KindOfDriverDataEnum n

// A kind must be from 0 to 31 to have a bit, and there must be at least one, since a fold over |
// has no value for none. In(KODD_ANY, KODD_KSDF) is (1 << 1) | (1 << 5), or 34.
template <class... Kind>
constexpr Kinds In(Kind... kinds) {
    return ((1u << kinds) | ...);
}

constexpr Kinds kEverywhere = ~Kinds{0};
// KODD_ANY is in each of these sets, so a caller who isn't tied to one kind finds every row of the
// table.
constexpr Kinds kDriver = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_ATTRIBUTE_BYTES,
                             DriverVersionAttributes::KODD_SAVED_ATTRIBUTE_BYTES);
constexpr Kinds kPageCreator = kDriver | In(DriverVersionAttributes::KODD_KPIF);
constexpr Kinds kRequest = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_KSDF);
constexpr Kinds kRestrictions = In(DriverVersionAttributes::KODD_ANY, DriverVersionAttributes::KODD_CBR);
constexpr Kinds kReply = kRequest | kRestrictions;
constexpr Kinds kOrigin = kReply | In(DriverVersionAttributes::KODD_ATTRIBUTE_BYTES);

// Rows must stay in the order of their numbers, since the lookup is a binary search; a row out of
// place stops the build. Two rows for one number would pass that check, but only the first would
// count.
struct CarriedFeature {
    std::int32_t feature;
    Kinds kinds;
};

// By number.
// clang-format off
constexpr CarriedFeature kCarriedFeatures[] = {
    { 82, kReply},         // requesting-user-name
    {231, kDriver},        // kdrv-driver-pdl
    {236, kRequest},       // document-format
    {250, kDriver},        // kdrv-device-printrateppm
    {253, kDriver},        // kdrv-inbox
    {278, kOrigin},        // job-originating-user-name
    {285, kDriver},        // kdrv-printer-controller-family
    {542, kDriver},        // kdrv-printer-model-id
    {543, kDriver},        // kdrv-printer-product-uid
    {544, kDriver},        // kdrv-printer-model-version
    {594, kDriver},        // kdrv-driver-version-high
    {595, kDriver},        // kdrv-driver-version-low
    {596, kDriver},        // kdrv-driver-unique-filename-chars
    {607, kDriver},        // kdrv-printer-company-name
    {610, kRestrictions},  // context
    {611, kRestrictions},  // user-name
    {612, kRestrictions},  // applications
    {613, kRestrictions},  // applications-all-but
    {620, kOrigin},        // printer-name
    {621, kOrigin},        // printer-make-and-model
    {622, kOrigin},        // printer-uri
    {623, kEverywhere},    // creator-name-attributes
    {624, kEverywhere},    // creator-version-attributes
    {628, kPageCreator},   // creator-name-pdl
    {629, kPageCreator},   // creator-version-pdl
    {635, kRequest},       // save-context
    {638, kRequest},       // job-password
    {639, kRequest},       // job-password-encryption
    {650, kDriver},        // kdrv-driver-renderer
    {654, kReply},         // status-code
    {655, kReply},         // operation-id
    {656, kReply},         // time-zone-offset
    {657, kReply},         // ksdf-mime-type
    {765, kOrigin},        // job-originating-user-domain
    {836, kReply},         // date-time-at-creation
    {839, kRequest},       // save-location-mailbox-number
    {861, kRequest},       // limit
    {862, kRequest},       // my-jobs
    {863, kRequest},       // requested-attributes
    {864, kRequest},       // which-jobs
    {911, kPageCreator},   // host-address-col
    {912, kPageCreator},   // host-address-col-context
    {913, kPageCreator},   // host-address-type
    {914, kPageCreator},   // host-address
    {916, kRestrictions},  // user-domain
    {937, kRequest},       // kdrv-unsupported-requested-attributes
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
    // Empty for features at the top, otherwise the collection in which the numbers are looked up.
    FeatureIdWithContext parent = {};

    template <class Value>
    bool Read(std::int32_t feature, Value& value) const {
        FeatureIdWithContext const path(parent, tagFeatureEnum{feature});
        // The type of the member picks the getter among the Get overloads, so a member of a new
        // type needs an overload there. Any status but kReadSpecified counts as no value.
        return Get(settings, path, value) == kReadSpecified;
    }
    template <class Value>
    void operator()(std::int32_t feature, Value& member) const {
        if (Value value; Read(feature, value)) member = std::move(value);
    }
    // More specialised than the template above, so an optional member is read as its inner type,
    // for which there is a getter, and is left as it was without a value.
    template <class Value>
    void operator()(std::int32_t feature, std::optional<Value>& member) const {
        if (Value value; Read(feature, value)) member = std::move(value);
    }
};

// Knows three types of members and thereby limits what ReadDriverAndPrinter can read, since that
// is compiled for this reader, too.
struct AttributeBytesReader {
    AttributeBytesIndexedList const& list;

    void operator()(std::int32_t feature, ValueId& member) const {
        auto const option = list.GetValue<AttributeBytesOptionValue>({feature});
        if (!option) return;
        // An option comes as a known number or as a name. A number that is no existing value is
        // skipped, and the member keeps what it had. A name is turned into a value of this
        // feature.
        if (auto const* const known = std::get_if<AttributeBytesValueId>(&option->id)) {
            tagValueEnum const value{known->value};
            if (ValueId::DoesValueIdExist(value)) member = value;
        } else if (auto const* const named = std::get_if<AttributeBytesNewValueId>(&option->id)) {
            member = ValueId::GetValueIdForStringValue(tagFeatureEnum{feature}, named->value);
        }
    }
    void operator()(std::int32_t feature, CKString& member) const {
        if (auto text = list.GetValue<AttributeBytesStringValue>({feature})) member = std::move(*text);
    }
    void operator()(std::int32_t feature, std::optional<std::int32_t>& member) const {
        // Assigns in either case, so a number that is absent makes the member empty.
        member = list.GetValue<AttributeBytesIntegerValue>({feature});
    }
};

constexpr char const* kMissing = "<Unspecified>";

CKString Describe(ValueId const& value) {
    return value == kUnspecified ? kMissing : value.GetDumpDisplayString(true);
}
// Text that is present but empty looks the same here as text that is missing.
CKString Describe(CKString const& text) { return text.IsEmpty() ? kMissing : text; }
CKString Describe(std::optional<std::int32_t> const& number) {
    return number ? KelvoUtilities::SafeFormatString("%ld", *number) : kMissing;
}
// Shows 30 as "30" and a missing number as "0 <Unspecified>", where Describe would give the marker
// alone.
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
    auto const number = static_cast<std::int32_t>(id.GetFeatureEnum());
    // Finds the first row that isn't below the number, which needn't be the number itself: 237
    // lands on the row of 250, and 938 on the end. So both tests below are needed, the one for the
    // end before the row is read.
    auto const row = std::ranges::lower_bound(kCarriedFeatures, number, {}, &CarriedFeature::feature);
    // The row of 628 has the bits of kinds 1, 2, 3 and 6, or 78. For KODD_KPIF, 78 & 8 is 8, so it
    // counts; for KODD_CBR, 78 & 16 is 0, so it doesn't.
    return row != std::end(kCarriedFeatures) && row->feature == number && (row->kinds & In(kind)) != 0;
}

bool DriverVersionAttributes::IsDriverVersionAttributeFeatureOrChildOfOne(SettingIdWithContext const& setting,
                                                                          KindOfDriverDataEnum kind) {
    // Item numbers of lists are passed over, and the first feature decides at once. user-name
    // (611) inside context (610) is thus judged by the row of 610. A path of item numbers alone
    // gives false.
    for (auto const& element : setting.GetElements())
        if (element->GetAttributeIdType() != AttributeId::kListOfValuesItem)
            return IsDriverVersionAttributeFeature(static_cast<SettingId const&>(*element), kind);
    return false;
}

template <class Reader>
void DriverVersionAttributes::ReadDriverAndPrinter(Reader const& read) {
    // Both halves are needed: with 594 but without 595 the driver version stays unset, and is not
    // taken for one that ends in 0.
    std::optional<std::int32_t> versionHigh, versionLow;
    // clang-format off
    read(231, driverPdl_);
    read(253, driverInBox_);
    read(650, driverRenderer_);
    read(285, printerControllerFamily_);
    read(607, printerCompanyName_);
    read(623, creatorNameAttributes_);
    read(628, creatorNamePdl_);
    read(624, creatorVersionAttributes_);
    read(629, creatorVersionPdl_);
    read(543, printerProductUid_);
    read(542, printerModelId_);
    read(596, driverUniqueFilenameChars_);
    read(544, printerModelVersion_);
    read(250, printRate_);
    read(594, versionHigh);
    read(595, versionLow);
    // clang-format on
    if (versionHigh && versionLow) driverVersion_.emplace(*versionHigh, *versionLow);
}

// Members that ReadDriverAndPrinter doesn't read keep their initial state. The stored kind fits
// that, since the display of saved attribute bytes ends before it comes to them.
DriverVersionAttributes::DriverVersionAttributes(AttributeBytesIndexedList const& list)
    : kind_(KODD_SAVED_ATTRIBUTE_BYTES) {
    ReadDriverAndPrinter(AttributeBytesReader{list});
}

// Reads the same attributes whatever the kind, which is only stored, for the display to fall back
// on.
DriverVersionAttributes::DriverVersionAttributes(Settings const& settings, KindOfDriverDataEnum kind)
    : kind_(kind) {
    constexpr tagFeatureEnum kContext{610}, kJobPassword{638};
    SettingsReader const read{settings};
    // Its features stand inside the context collection, so 611 is looked up as 610/611 and not at
    // the top.
    SettingsReader const readContext{settings, FeatureIdWithContext(kContext)};
    ReadDriverAndPrinter(read);
    read(620, printerName_);
    read(622, printerUri_);
    read(621, printerMakeAndModel_);
    read(278, jobOriginatingUserName_);
    read(765, jobOriginatingUserDomain_);
    read(82, senderName_);
    read(654, statusCode_);
    read(657, ksdfMimeType_);
    readContext(611, userName_);
    readContext(916, userDomain_);
    readContext(612, applications_);
    readContext(613, applicationsAllBut_);
    read(236, documentFormat_);
    read(639, jobPasswordEncryption_);
    read(864, whichJobs_);
    read(635, saveContext_);
    read(655, operationId_);
    read(839, saveLocationMailboxNumber_);
    read(861, jobLimit_);
    read(862, myJobs_);
    read(863, requestedNames_);
    read(937, unsupportedNames_);
    read(836, dateTimeAtCreation_);
    read(656, timeZoneOffset_);
    // Keeps only the fact that there is a password, not its text, so the display has none to show.
    isJobPasswordSupplied_ = settings.IsSpecified(FeatureIdWithContext(kJobPassword));
    // Has to follow the reads of 863 and 937, since it needs both lists, and shortens
    // requestedNames_ in place.
    requestedIds_ = ProcessRequestedAttributeStringsToGetIds(requestedNames_, unsupportedNames_);
}

// Keeps the names that have an ID and those listed as unsupported, though the latter get no ID. If
// "all", "job-password" and "other" are requested and "other" is unsupported, "job-password" and
// "other" stay, and "job-password" gives the one ID, provided that it is known.
DriverVersionAttributes::RequestedIds DriverVersionAttributes::ProcessRequestedAttributeStringsToGetIds(
    std::vector<CKString>& requested, std::vector<CKString> const& unsupported) {
    RequestedIds ids;
    // True drops the name. The predicate also collects the IDs, which works because erase_if asks
    // about each name exactly once.
    std::erase_if(requested, [&](CKString const& name) {
        if (std::ranges::find(unsupported, name) != unsupported.end()) return false;
        if (name == "all" || name == "job-template" || name == "printer-description") return true;
        // Features are tried before capabilities, so a name that is both gives a feature.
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

CKString DriverVersionAttributes::GetMultiLineDisplayString(KindOfDriverDataEnum kind) const {
    // KODD_ANY falls back on the stored kind and, if that is KODD_ANY as well, on
    // KODD_ATTRIBUTE_BYTES. A kind that is still none of the printable ones gives an empty text.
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
    // A missing driver version is marked as different, too, since an empty optional equals no
    // version.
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
    // In the table neither of these two kinds carries the names of printer and originator, which
    // come next, so the text ends here.
    if (kind == KODD_SAVED_ATTRIBUTE_BYTES || kind == KODD_KPIF) return text;

    add("\tPrinter Name:\t%s\t\tURI:\t\t%s\r\n", Describe(printerName_), Describe(printerUri_));
    if (kind == KODD_CBR) add("\tKSDF Mime Type:\t%s\r\n", Describe(ksdfMimeType_));
    // No line break yet: KSDF adds the requesting user to the same line, and the break after that
    // serves all kinds that get here.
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

    // Without a password the encryption is left out, even if the settings specify one.
    add("\tJob Password:\t%s%s\r\n", isJobPasswordSupplied_ ? "<Specified> Encryption: " : kMissing,
        isJobPasswordSupplied_ ? Describe(jobPasswordEncryption_) : CKString());
    add("\tSave Context:\t%s\t\tSave Mailbox #:\t%s\r\n", Describe(saveContext_),
        Describe(saveLocationMailboxNumber_));
    add("\tJob Limit:\t\t%s\t\tMy Jobs:\t\t%s\tWhich Jobs: %s\r\n", Describe(jobLimit_),
        myJobs_ ? (*myJobs_ ? "True" : "False") : " <Unspecified>", Describe(whichJobs_));
    add("\tKSDF Mime Type:\t%s\r\n", Describe(ksdfMimeType_));
    add("\tDocument Format:\t%s\r\n", Describe(documentFormat_));
    // Counts IDs and not names, so a requested name that is unsupported isn't in this number. It
    // appears in the second list instead.
    add("\tRequested Attributes (%ld items)):\t\r\n", requestedIds_.size());
    for (auto const& id : requestedIds_)
        add("\t\t%s [%s]\r\n", id->GetUniqueName(), id->GetDumpDisplayString(true));
    add("\r\n\tUnsupported Attributes (%ld items)):\t\r\n", unsupportedNames_.size());
    for (CKString const& name : unsupportedNames_) add("\t\t%s\r\n", name);
    add("\r\n");
    return text;
}

}  // namespace drv
