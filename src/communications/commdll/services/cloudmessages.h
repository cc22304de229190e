// What the cloud-print service and its client tell each other: steps of the sign-in that a person fills in,
// the token that he gets, jobs and the file types that the service takes. All are values that may be copied.
#pragma once

#include <vector>

#include "base/bytebuffer.h"
#include "base/time.h"

namespace drv {

// One field of a step.
struct UIParam {
    enum E_KEYBOARDTYPE : std::int32_t { E_KEYBOARDTYPE_EMAIL = 3, E_KEYBOARDTYPE_DEFAULT = 5 };

    CKString description;
    CKString dictionaryName;   // the key that is sent back
    CKString dictionaryValue;  // with this value
    bool isRequired = false;
    bool isSecure = false;  // entered without showing it
    bool isVisible = false;
    E_KEYBOARDTYPE keyboardType = E_KEYBOARDTYPE_DEFAULT;
    CKString label;
    CKString placeholder;
};

struct UIParamGroup {
    CKString description;
    std::vector<UIParam> params;
};

// What a person is told when something went wrong.
class KCloudAPIMessage {
public:
    KCloudAPIMessage() { Invalidate(); }
    void Invalidate();  // no message, and the title that all have

    void SetAlertMessage(CKString const& message) { message_ = message; }
    void SetAlertTitle(CKString const& title) { title_ = title; }
    void SetErrorCode(CKString const& code) { errorCode_ = code; }
    CKString GetAlertTitle() const { return title_; }
    bool HaveAlertMessage() const { return !message_.IsEmpty() && !title_.IsEmpty(); }
    CKString GetFormattedAlertMessage() const;  // with the error code, when there is one

private:
    CKString message_;
    CKString title_;
    CKString errorCode_;
};

// A step of the sign-in, as the service sends it and as the person has filled it in.
class KCloudAPIResponse {
public:
    void Invalidate() { *this = {}; }
    void InvalidateForm() {  // all but the alert
        auto const alert = alert_;
        Invalidate();
        alert_ = alert;
    }

    CKString GetAlertTitle() const { return alert_.GetAlertTitle(); }
    CKString GetAlertMessage() const { return alert_.GetFormattedAlertMessage(); }
    bool HaveAlertMessage() const { return alert_.HaveAlertMessage(); }
    void SetAlertMessage(CKString const& message) { alert_.SetAlertMessage(message); }
    void SetAlertTitle(CKString const& title) { alert_.SetAlertTitle(title); }
    void SetErrorCode(CKString const& code) { alert_.SetErrorCode(code); }
    void InvalidateAlertMessage() { alert_.Invalidate(); }

    CKString description;
    bool isStep = false;
    bool isThirdPartyAuthentication = false;
    CKString serviceURL;  // where the answer goes
    CKString passwordResetURL;
    CKString passwordResetLabel;
    std::vector<UIParamGroup> groups;

private:
    KCloudAPIMessage alert_;
};

// Lets a user use the service for some time. The token itself is a secret.
class KCloudUserToken {
public:
    KCloudUserToken() { Invalidate(); }
    void Invalidate();

    CKString GetPrimaryURL() const { return primaryURL_; }
    void SetPrimaryURL(CKString const& url) { primaryURL_ = url; }
    CKString GetSecondaryURL() const { return secondaryURL_; }
    void SetSecondaryURL(CKString const& url) { secondaryURL_ = url; }
    UtcTime GetCreationTime() const { return creationTime_; }
    CKString GetFriendlyCreationTime() const;
    void SetCreationTime(CKString const& iso8601) { creationTime_.SetWithIso8601String(iso8601, true); }
    UtcTime GetExpirationTime() const { return expirationTime_; }
    CKString GetFriendlyExpirationTime() const;
    void SetExpirationTime(CKString const& iso8601) { expirationTime_.SetWithIso8601String(iso8601, true); }
    CKString GetUserTokenData() const { return userToken_; }
    void SetUserToken(CKString const& token) { userToken_ = token; }

    std::int64_t GetNumberOfSecondsTilExpiration() const;  // below 0 afterwards
    // A token that ends within ten minutes has expired, where that counts.
    bool IsTokenValid(bool checkExpiry) const;

    // Texts, each ended by a zero: the version, then all members in their order.
    ByteBuffer GetUserTokenDataBlob() const;
    // Reads six texts from there, so as many zeros must follow. False, with no token, for another version.
    bool ReconstructToken(char const* blob);

private:
    CKString primaryURL_;
    CKString secondaryURL_;
    UtcTime creationTime_;
    UtcTime expirationTime_;
    CKString userToken_;
};

class KCloudAPIJob {
public:
    KCloudAPIJob() { Invalidate(); }
    void Invalidate();

    CKString GetConfirmationPin() const { return confirmationPin_; }
    void SetConfirmationPin(CKString const& pin) { confirmationPin_ = pin; }
    CKString GetJobClient() const { return jobClient_; }
    void SetJobClient(CKString const& client) { jobClient_ = client; }
    CKString GetJobId() const { return jobId_; }
    void SetJobId(CKString const& id) { jobId_ = id; }
    CKString GetJobName() const { return jobName_; }
    void SetJobName(CKString const& name) { jobName_ = name; }
    CKString GetFileName() const { return fileName_; }
    void SetFileName(CKString const& name) { fileName_ = name; }
    UtcTime GetSubmissionDate() const { return submissionDate_; }
    CKString GetFriendlySubmissionDate() const;
    void SetSubmissionDate(CKString const& iso8601) { submissionDate_.SetWithIso8601String(iso8601, true); }

private:
    CKString confirmationPin_;
    CKString jobClient_;
    CKString jobId_;
    CKString jobName_;
    CKString fileName_;
    UtcTime submissionDate_;
};

class KCloudAPIMimeType {
public:
    void Invalidate() { *this = {}; }

    CKString GetFileExtension() const { return fileExtension_; }
    void SetFileExtension(CKString const& extension) { fileExtension_ = extension; }
    CKString GetMimeTypeId() const { return id_; }
    void SetMimeTypeId(CKString const& id) { id_ = id; }
    CKString GetMimeTypeValue() const { return value_; }
    void SetMimeTypeValue(CKString const& value) { value_ = value; }
    bool GetSupportedType() const { return isSupported_; }
    void SetSupportedType(bool isSupported) { isSupported_ = isSupported; }

private:
    CKString fileExtension_;
    CKString id_;
    CKString value_;
    bool isSupported_ = false;
};

// A file of a job, as the service has taken it.
class KCloudAPIJobPart {
public:
    void Invalidate() { *this = {}; }

    void SetConversionBlobId(CKString const& id) { conversionBlobId_ = id; }
    void SetFileName(CKString const& name) { fileName_ = name; }
    void SetIsAdvertisement(bool isAdvertisement) { isAdvertisement_ = isAdvertisement; }
    void SetJobPartId(CKString const& id) { jobPartId_ = id; }
    void SetJobPartNumber(CKString const& number) { jobPartNumber_ = number; }
    void SetOriginalFileSize(CKString const& size) { originalFileSize_ = size; }
    CKString GetFileExtension() const { return mimeType_.GetFileExtension(); }
    void SetMimeFileExtension(CKString const& extension) { mimeType_.SetFileExtension(extension); }
    CKString GetMimeTypeId() const { return mimeType_.GetMimeTypeId(); }
    void SetMimeTypeId(CKString const& id) { mimeType_.SetMimeTypeId(id); }
    CKString GetMimeTypeValue() const { return mimeType_.GetMimeTypeValue(); }
    void SetMimeTypeValue(CKString const& value) { mimeType_.SetMimeTypeValue(value); }
    bool GetSupportedType() const { return mimeType_.GetSupportedType(); }
    void SetMimeSupportedType(bool isSupported) { mimeType_.SetSupportedType(isSupported); }

private:
    CKString conversionBlobId_;
    CKString fileName_;
    bool isAdvertisement_ = false;
    CKString jobPartId_;
    CKString jobPartNumber_;
    CKString originalFileSize_;
    KCloudAPIMimeType mimeType_;
};

}  // namespace drv
