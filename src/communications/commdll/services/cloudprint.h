// The client of the cloud-print service for one printer. A person signs in step by step until the service
// gives a token; with it jobs are sent. Host programs keep the encrypted token between runs.
//
// An object belongs to one thread at a time. Its requests block that thread, each for at most the time-out.
// What the service or the network refused is told by the step's alert and by the HTTP status.
#pragma once

#include "communications/commdll/services/cloudformat.h"

namespace drv {

class KCloudPrintAPI {
public:
    enum E_FIELD : std::int32_t { E_FIELD_VALUE = 1, E_FIELD_PLACEHOLDER = 2 };

    // What the printer's settings say counts before the arguments.
    KCloudPrintAPI(CKString const& printerName, std::uint32_t timeoutSeconds)
        : KCloudPrintAPI(printerName, {}, {}, timeoutSeconds) {}
    KCloudPrintAPI(CKString const& printerName, CKString const& loginServiceURL, CKString const& companyId,
                   std::uint32_t timeoutSeconds);

    void Invalidate(bool forgetEmailAddress);
    bool IsAuthenticated() const { return tokenValid_ && !IsSigningIn(); }
    bool IsResponseValid() const { return state_ != E_STATE_NONE; }

    // Signing in: show the step, let the person fill it in, and send it, until IsAuthenticated. Who asks for
    // a step while nobody is signing in begins anew; the alert of a job that failed stands in that step too.
    KCloudAPIResponse& GetKCloudAPIResponse();
    bool SendToServer(KCloudAPIResponse& answer);
    bool ResetPassword(KCloudAPIResponse const& answer);
    // Changes the first field of that name, or the first visible one. False when there is none.
    static bool UpdateCloudAPIResponse(KCloudAPIResponse& response, CKString const& dictionaryName,
                                       CKString const& text, E_FIELD field, bool visibleOnly);

    // Empty unless the token can still be used for ten minutes.
    ByteBuffer GetEncryptedUserTokenData();
    bool RestoreEncryptedUserTokenData(ByteBuffer const& data, bool checkExpiry);
    static CKString GetPersistedDataName() { return "CloudUserTokenData"; }  // for hosts that keep the data

    bool IsMimeTypeSupported(CKString const& extension);
    CKString GetMimeTypeOfFile(CKString const& fileName);
    bool CreateJob(CKString const& fileName, CKString const& jobName);
    // Into the job that was created last. A document that has been sent without an answer may be printed: the
    // step's alert says so.
    bool SendJob(CKString const& filePath);

    CKString GetAssociatedEmailAddress() const { return email_; }
    CKString GetExpirationTime() const { return replies_.token.GetFriendlyExpirationTime(); }
    CKString GetJobSubmissionTime() const { return replies_.job.GetFriendlySubmissionDate(); }
    CKString GetJobName() const { return replies_.job.GetJobName(); }
    std::uint32_t GetHttpStatus() const { return httpStatus_; }  // of the last request

private:
    enum E_STATE : std::int32_t {
        E_STATE_NONE = 0,
        E_STATE_EMAIL_REQUESTED = 1,
        E_STATE_AUTHENTICATING = 2,
        E_STATE_AUTHENTICATED = 3,
        E_STATE_GETTING_CONFIGURATION = 4,
        E_STATE_CREATING_JOB = 5,
        E_STATE_SENDING_JOB = 6,
        E_STATE_RESETTING_PASSWORD = 7,
    };

    bool IsSigningIn() const;
    void SetupEmailKCloudAPIResponse();
    void PersistEmailAddress(KCloudAPIResponse& answer);
    bool ValidateEmailAddress(KCloudAPIResponse const& answer);
    bool PostCloudResponseToServer(KCloudAPIResponse const& answer);
    bool GetConfiguration();

    bool GetFromServer(CKString const& url, CKString const& addedToPath, ByteBuffer& reply);
    bool PostDataToServer(CKString const& url, CKString const& headers, ByteBuffer const& body,
                          ByteBuffer& reply);
    bool PostAsUser(CKString const& path, CKString const& headers, ByteBuffer const& body);
    bool MayDocumentHaveArrived() const { return state_ == E_STATE_SENDING_JOB && mayHaveArrived_; }
    template <class Request>
    bool AskService(CKString const& path, Request const& request);
    bool ProcessXMLResponse(ByteBuffer const& reply);
    bool IsTokenValid(bool checkExpiry);

    CloudReplies replies_;  // with the current step and job
    E_STATE state_ = E_STATE_NONE;
    bool tokenValid_ = false;
    bool usePrimaryURL_ = true;  // the service's other address is asked first otherwise
    bool configurationNeeded_ = true;
    CKString emailDictionaryName_;
    CKString email_;
    CKString companyId_;
    CKString loginServiceURL_;
    std::uint32_t timeoutSeconds_;
    std::uint32_t httpStatus_ = 200;
    CKString failure_;             // why no reply came to the last request; empty when one did
    bool mayHaveArrived_ = false;  // what the last request has sent, though the service didn't say so
};

}  // namespace drv
