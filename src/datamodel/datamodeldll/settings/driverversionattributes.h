// Who and what produced a set of settings: the driver, the printer, the program and, for jobs, the user.
// Such attributes travel with the settings that they describe, but are no settings themselves.
#pragma once

#include <optional>

#include "base/driverversion.h"
#include "base/time.h"
#include "datamodel/attributes/attributeid.h"

namespace drv {

class AttributeBytesIndexedList;
class SettingIdWithContext;
class Settings;

class DriverVersionAttributes {
public:
    enum KindOfDriverDataEnum : std::int32_t {
        KODD_ANY = 1,                    // not tied to one kind
        KODD_ATTRIBUTE_BYTES = 2,        // attribute bytes that name their printer and originator
        KODD_KPIF = 3,                   // a job ticket
        KODD_CBR = 4,                    // a reply that brings restrictions
        KODD_KSDF = 5,                   // a settings document
        KODD_SAVED_ATTRIBUTE_BYTES = 6,  // attribute bytes of saved settings
    };
    using RequestedIds = std::vector<SharedPtr<SettingId const>>;

    explicit DriverVersionAttributes(KindOfDriverDataEnum kind = KODD_ANY) noexcept : kind_(kind) {}
    DriverVersionAttributes(Settings const& settings, KindOfDriverDataEnum kind);
    explicit DriverVersionAttributes(AttributeBytesIndexedList const& list);

    // What the data doesn't tell is the unspecified value, an empty text or list, or nothing.
    KindOfDriverDataEnum GetKindOfDriverData() const noexcept { return kind_; }

    std::optional<DriverVersion> GetDriverVersion() const { return driverVersion_; }
    ValueId GetDriverPdl() const { return driverPdl_; }
    ValueId GetDriverInBox() const { return driverInBox_; }
    ValueId GetDriverRenderer() const { return driverRenderer_; }
    CKString GetDriverUniqueFilenameChars() const { return driverUniqueFilenameChars_; }
    ValueId GetCreatorNameAttributes() const { return creatorNameAttributes_; }
    CKString GetCreatorVersionAttributes() const { return creatorVersionAttributes_; }
    ValueId GetCreatorNamePdl() const { return creatorNamePdl_; }
    CKString GetCreatorVersionPdl() const { return creatorVersionPdl_; }

    ValueId GetPrinterControllerFamily() const { return printerControllerFamily_; }
    ValueId GetPrinterCompaneyName() const { return printerCompanyName_; }
    CKString GetPrinterProductUID() const { return printerProductUid_; }
    CKString GetPrinterModelId() const { return printerModelId_; }
    std::optional<std::int32_t> GetPrinterModelVersion() const { return printerModelVersion_; }
    std::optional<std::int32_t> GetDevCapabilityPrintRatePpm() const { return printRate_; }
    CKString GetPrinterName() const { return printerName_; }
    ValueId GetPrinterUri() const { return printerUri_; }
    CKString GetPrinterMakeAndModel() const { return printerMakeAndModel_; }

    CKString GetJobOriginatingUserName() const { return jobOriginatingUserName_; }
    CKString GetJobOriginatingUserDomain() const { return jobOriginatingUserDomain_; }
    CKString GetSenderName() const { return senderName_; }
    CKString GetUserNameW() const { return userName_; }
    CKString GetUserDomain() const { return userDomain_; }
    std::vector<ValueId> const& GetCbrApplicationsAsStrings() const { return applications_; }
    std::vector<ValueId> const& GetCbrApplicationsAllButAsStrings() const { return applicationsAllBut_; }

    ValueId GetOperationId() const { return operationId_; }
    ValueId GetOperationStatusCode() const { return statusCode_; }
    ValueId GetKsdfMimeType() const { return ksdfMimeType_; }
    std::optional<UtcTime> GetDateTimeAtCreation() const { return dateTimeAtCreation_; }
    std::optional<std::int32_t> GetTimeZoneOffset() const { return timeZoneOffset_; }
    ValueId GetDocumentFormat() const { return documentFormat_; }
    bool GetJobPasswordSupplied() const { return isJobPasswordSupplied_; }  // the password itself is not kept
    ValueId GetJobPasswordEncryption() const { return jobPasswordEncryption_; }
    ValueId GetSaveContext() const { return saveContext_; }
    std::optional<std::int32_t> GetSaveLocationMailboxNumber() const { return saveLocationMailboxNumber_; }
    ValueId GetWhichJobsOpAttr() const { return whichJobs_; }
    std::optional<bool> GetMyJobOpAttr() const { return myJobs_; }
    std::optional<std::int32_t> GetJobLimitOpAttr() const { return jobLimit_; }
    // Names without an identifier are those that the sender of the data doesn't support.
    RequestedIds const& GetRequestedAttributes() const { return requestedIds_; }
    std::vector<CKString> const& GetRequestedAttributesAsStrings() const { return requestedNames_; }
    bool IsGroupRequested() const { return isGroupRequested_; }  // such as "all"
    std::vector<CKString> const& GetUnsupportedRequestedAttributesAsStrings() const {
        return unsupportedNames_;
    }

    // The attributes that data of the given kind carries; KODD_ANY stands for the record's own kind.
    CKString GetMultiLineDisplayString(KindOfDriverDataEnum kind = KODD_ANY) const;
    void Dump() const {}

    // Whether data of that kind carries the feature as one of these attributes.
    static bool IsDriverVersionAttributeFeature(SettingId const& id, KindOfDriverDataEnum kind);
    // A member of a collection is judged by the outermost feature that holds it.
    static bool IsDriverVersionAttributeFeatureOrChildOfOne(SettingIdWithContext const& setting,
                                                            KindOfDriverDataEnum kind);
    // The features and capabilities with the requested names. Names of groups, and of nothing, are taken out
    // of `requested`; unsupported ones stay there, but get no identifier.
    static RequestedIds ProcessRequestedAttributeStringsToGetIds(std::vector<CKString>& requested,
                                                                 std::vector<CKString> const& unsupported);
    static bool HasGroup(std::vector<CKString> const& requested);

private:
    template <class Reader>
    void ReadDriverAndPrinter(Reader const& read);

    KindOfDriverDataEnum kind_;

    std::optional<DriverVersion> driverVersion_;
    ValueId driverPdl_, driverInBox_, driverRenderer_;
    CKString driverUniqueFilenameChars_;
    ValueId creatorNameAttributes_, creatorNamePdl_;
    CKString creatorVersionAttributes_, creatorVersionPdl_;

    ValueId printerControllerFamily_, printerCompanyName_;
    CKString printerProductUid_, printerModelId_;
    std::optional<std::int32_t> printerModelVersion_, printRate_;  // pages per minute
    CKString printerName_, printerMakeAndModel_;
    ValueId printerUri_;

    CKString jobOriginatingUserName_, jobOriginatingUserDomain_, senderName_, userName_, userDomain_;
    std::vector<ValueId> applications_, applicationsAllBut_;

    ValueId operationId_, statusCode_, ksdfMimeType_;
    std::optional<UtcTime> dateTimeAtCreation_;
    std::optional<std::int32_t> timeZoneOffset_;
    ValueId documentFormat_, jobPasswordEncryption_, saveContext_, whichJobs_;
    bool isJobPasswordSupplied_ = false;
    std::optional<std::int32_t> saveLocationMailboxNumber_, jobLimit_;
    std::optional<bool> myJobs_;
    bool isGroupRequested_ = false;
    RequestedIds requestedIds_;
    std::vector<CKString> requestedNames_, unsupportedNames_;
};

}  // namespace drv
