#include "communications/commdll/services/cloudprint.h"

#include "base/encryption.h"
#include "base/exception.h"
#include "base/names.h"
#include "base/number.h"
#include "base/registrykey.h"
#include "base/simplefile.h"
#include "base/textresources.h"
#include "communications/commdll/http/khttp.h"
#include "communications/commdll/http/url.h"
#include "communications/commdll/services/faxaddressbook.h"
#include "communications/commdll/settings.h"

namespace drv {

namespace {

constexpr std::uint32_t kServiceName = 1021, kEmailLabel = 1231, kEmailPlaceholder = 771, kEmailHint = 1399,
                        kSignInNotValid = 4356, kNotReached = 4357, kNotConfirmed = 4358;
constexpr std::uint32_t kShortestTimeout = 30, kLongestTimeout = 65535;  // seconds
constexpr char const* kEmailField = "email";
constexpr char const* kEmailLookup = "/EmailLookup/email";
constexpr char const* kUnknownMimeType = "application/raw";
constexpr char const* kStoredVersion = "1.1";

CKString BuiltInLoginService() {
    return "https://" + CKString(GetCommSetting("cloud-login-host")) + "/CommonLoginService.svc" +
           kEmailLookup;
}

struct PrinterSettings {
    CKString loginService;
    CKString companyId;
    std::optional<std::uint32_t> timeoutSeconds;
};

// Of the printer, where somebody has set them.
PrinterSettings ReadPrinterSettings(CKString const& printerName) {
    if (printerName.IsBlank()) return {};
    try {
        auto const path = KelvoUtilities::SafeFormatString(
            "Software\\Kelvo\\PrinterDriver\\%s\\%s\\%s", "V5.0",
            KelvoUtilities::ConvertPrinterNameToRegistryKey(printerName), "Cloud Printing");
        auto const key = RegistryKey::OpenRegistryKey(RegistryKey(RegistryRoot::kLocalMachine), path);
        return {key.GetStringValue("CommonLoginService", BuiltInLoginService()),
                key.GetStringValue("CompanyId", {}),
                static_cast<std::uint32_t>(key.GetLongValue("CloudTimeout", kShortestTimeout))};
    } catch (ExceptionRegistryRequest const&) {
        return {};
    }
}

CKString const& FirstNotBlank(CKString const& first, CKString const& second) {
    return first.IsBlank() ? second : first;
}

CKString GetCommonLoginServicesURL(CKString const& given) {
    CKString const url = KFernhollow::StripTrailingSlash(given);
    return url.Find(kEmailLookup) == CKString::kNotFound ? url + kEmailLookup : url;
}

Url SplitServiceURL(CKString const& url) {
    auto parts = SplitUrl(url);
    parts.path = KFernhollow::StripTrailingSlash(parts.path);
    return parts;
}

CKString FileExtension(CKString const& fileName) {
    int const dot = fileName.ReverseFind(u'.');
    return dot > 0 ? fileName.Mid(dot + 1) : CKString();
}

// The first field of the name, or null.
UIParam* FindField(KCloudAPIResponse& response, CKString const& dictionaryName, bool visibleOnly) {
    for (auto& group : response.groups)
        for (auto& field : group.params)
            if (field.dictionaryName == dictionaryName && (field.isVisible || !visibleOnly)) return &field;
    return nullptr;
}

// Whatever goes wrong in a request has no other answer than false.
template <class Request>
bool Succeeds(Request const& request) {
    try {
        return request();
    } catch (std::exception const&) {
        return false;
    }
}

}  // namespace

KCloudPrintAPI::KCloudPrintAPI(CKString const& printerName, CKString const& loginServiceURL,
                               CKString const& companyId, std::uint32_t timeoutSeconds) {
    auto const settings = ReadPrinterSettings(printerName);
    loginServiceURL_ = GetCommonLoginServicesURL(
        FirstNotBlank(settings.loginService, FirstNotBlank(loginServiceURL, BuiltInLoginService())));
    companyId_ = FirstNotBlank(settings.companyId, companyId);
    timeoutSeconds_ =
        std::clamp(settings.timeoutSeconds.value_or(timeoutSeconds), kShortestTimeout, kLongestTimeout);
    Invalidate(true);
}

void KCloudPrintAPI::Invalidate(bool forgetEmailAddress) {
    replies_ = {};
    state_ = E_STATE_NONE;
    tokenValid_ = false;
    usePrimaryURL_ = configurationNeeded_ = true;
    emailDictionaryName_ = kEmailField;
    if (forgetEmailAddress) email_ = {};
    httpStatus_ = 200;
}

bool KCloudPrintAPI::IsSigningIn() const {
    return state_ == E_STATE_EMAIL_REQUESTED || state_ == E_STATE_AUTHENTICATING ||
           state_ == E_STATE_RESETTING_PASSWORD;
}

KCloudAPIResponse& KCloudPrintAPI::GetKCloudAPIResponse() {
    if (!IsSigningIn()) SetupEmailKCloudAPIResponse();
    return replies_.step;
}

void KCloudPrintAPI::SetupEmailKCloudAPIResponse() {
    UIParam field;
    field.dictionaryName = emailDictionaryName_;
    field.dictionaryValue = email_;
    field.keyboardType = UIParam::E_KEYBOARDTYPE_EMAIL;
    field.isRequired = field.isVisible = true;
    field.label = TextResourceLoader::LoadStringW(kEmailLabel);
    field.placeholder = email_.IsEmpty() ? TextResourceLoader::LoadStringW(kEmailPlaceholder) : email_;

    auto& step = replies_.step;
    step.InvalidateForm();
    step.description = TextResourceLoader::LoadStringW(kServiceName);
    step.serviceURL = loginServiceURL_;
    step.groups = {{TextResourceLoader::LoadStringW(kEmailHint), {field}}};
    state_ = E_STATE_EMAIL_REQUESTED;
}

bool KCloudPrintAPI::SendToServer(KCloudAPIResponse& answer) {
    if (!IsSigningIn()) {
        replies_.step.Invalidate();
        return false;
    }
    if (state_ != E_STATE_EMAIL_REQUESTED) return PostCloudResponseToServer(answer);
    PersistEmailAddress(answer);
    return ValidateEmailAddress(answer);
}

void KCloudPrintAPI::PersistEmailAddress(KCloudAPIResponse& answer) {
    auto const* field = FindField(answer, emailDictionaryName_, false);
    // The service may have another name for the only field of its first step.
    if (!field && !answer.groups.empty() && !answer.groups[0].params.empty())
        field = &answer.groups[0].params[0];
    if (!field) return;
    emailDictionaryName_ = field->dictionaryName;
    email_ = field->dictionaryValue;
}

bool KCloudPrintAPI::ValidateEmailAddress(KCloudAPIResponse const& answer) {
    return Succeeds([&] {
        ByteBuffer reply;
        CKString const email = KFernhollow::EscapeEntity(email_);
        GetFromServer(answer.serviceURL, "=" + KelvoUtilities::EncodeURI(email, kPathCharacters), reply);
        return ProcessXMLResponse(reply);
    });
}

bool KCloudPrintAPI::PostCloudResponseToServer(KCloudAPIResponse const& answer) {
    return Succeeds([&] {
        ByteBuffer reply;
        PostDataToServer(answer.serviceURL, WriteHeaders(kXmlContent),
                         WriteAnswer(answer, emailDictionaryName_, email_), reply);
        return ProcessXMLResponse(reply);
    });
}

bool KCloudPrintAPI::ResetPassword(KCloudAPIResponse const& answer) {
    state_ = E_STATE_RESETTING_PASSWORD;
    return Succeeds([&] {
        ByteBuffer reply;
        GetFromServer(answer.passwordResetURL, {}, reply);
        return ProcessXMLResponse(reply);
    });
}

bool KCloudPrintAPI::UpdateCloudAPIResponse(KCloudAPIResponse& response, CKString const& dictionaryName,
                                            CKString const& text, E_FIELD field, bool visibleOnly) {
    auto* const found = FindField(response, dictionaryName, visibleOnly);
    if (found && field == E_FIELD_VALUE) found->dictionaryValue = text;
    if (found && field == E_FIELD_PLACEHOLDER) found->placeholder = text;
    return found != nullptr;
}

ByteBuffer KCloudPrintAPI::GetEncryptedUserTokenData() {
    if (!IsTokenValid(true)) return {};
    ByteBuffer data;
    for (auto const& text : {CKString(kStoredVersion), emailDictionaryName_, email_})
        KFernhollow::AppendString(data, text, true);
    data.append(replies_.token.GetUserTokenDataBlob().View());
    KFernhollow::AppendString(data, {}, true);
    try {
        return DataEncrypter::EncryptBytes(data);
    } catch (ExceptionOperatingSystemFailure const&) {
        return {};
    }
}

bool KCloudPrintAPI::RestoreEncryptedUserTokenData(ByteBuffer const& data, bool checkExpiry) {
    Invalidate(true);
    ByteBuffer plain = DataEncrypter::DecryptBytes(data);
    constexpr std::size_t kMostTexts = 10;  // each ends at a zero, in damaged data too
    plain.resize(plain.size() + kMostTexts);
    auto const* text = reinterpret_cast<char const*>(plain.getLpbyte());
    auto const next = [&text] { return text += std::string_view(text).size() + 1; };

    if (Number(CKString(text)).GetDoubleValue() >= 1.1) {
        emailDictionaryName_ = CKString(next());
        email_ = CKString(next());
        if (replies_.token.ReconstructToken(next())) {
            if (replies_.token.IsTokenValid(checkExpiry)) {
                tokenValid_ = true;
                state_ = E_STATE_AUTHENTICATED;
                return true;
            }
            Invalidate(false);
        }
    }
    httpStatus_ = 401;
    return false;
}

bool KCloudPrintAPI::IsTokenValid(bool checkExpiry) {
    tokenValid_ = replies_.token.IsTokenValid(checkExpiry);
    if (tokenValid_) state_ = E_STATE_AUTHENTICATED;
    return tokenValid_;
}

bool KCloudPrintAPI::GetConfiguration() {
    if (!configurationNeeded_) return true;
    state_ = E_STATE_GETTING_CONFIGURATION;
    configurationNeeded_ = !AskService("/Configuration", [this](CKString const& url, ByteBuffer& reply) {
        return GetFromServer(url, {}, reply);
    });
    return !configurationNeeded_;
}

bool KCloudPrintAPI::IsMimeTypeSupported(CKString const& extension) {
    bool const isConfigured = GetConfiguration();
    auto const& types = replies_.supportedTypes;
    if (!isConfigured || types.empty()) return isConfigured;
    return std::any_of(types.begin(), types.end(), [&extension](KCloudAPIMimeType const& type) {
        return type.GetFileExtension().CompareNoCase(extension) == 0;
    });
}

CKString KCloudPrintAPI::GetMimeTypeOfFile(CKString const& fileName) {
    if (GetConfiguration())
        for (auto const& type : replies_.supportedTypes)
            if (type.GetFileExtension().CompareNoCase(FileExtension(fileName)) == 0)
                return type.GetMimeTypeValue();
    return kUnknownMimeType;
}

bool KCloudPrintAPI::CreateJob(CKString const& fileName, CKString const& jobName) {
    state_ = E_STATE_CREATING_JOB;
    replies_.job.Invalidate();  // or a reply without an identifier would leave that of the job before
    replies_.job.SetFileName(fileName);
    return PostAsUser("/Job/Create", WriteHeaders(kXmlContent, &replies_.token), WriteNewJob(jobName));
}

bool KCloudPrintAPI::SendJob(CKString const& filePath) {
    CKString const job = replies_.job.GetJobId(), fileName = replies_.job.GetFileName();
    if (job.IsBlank()) return false;
    ByteBuffer content;
    auto const read = [&] {
        SimpleFile(filePath).ReadTheFile(content);
        return true;
    };
    if (!Succeeds(read)) return false;
    CKString const headers = WriteHeaders(GetMimeTypeOfFile(fileName), &replies_.token, fileName);
    state_ = E_STATE_SENDING_JOB;
    return PostAsUser("/Job/Part/Add/" + KelvoUtilities::EncodeURI(job, kPathCharacters), headers, content);
}

bool KCloudPrintAPI::PostAsUser(CKString const& path, CKString const& headers, ByteBuffer const& body) {
    constexpr std::uint32_t kUnauthorized = 401;
    bool isRefused = false;
    bool const isDone = AskService(path, [&](CKString const& url, ByteBuffer& reply) {
        bool const isTaken = PostDataToServer(url, headers, body, reply);
        isRefused = isRefused || httpStatus_ == kUnauthorized;
        return isTaken;
    });
    if (isRefused && !isDone) {  // the token is no longer good: he has to sign in again
        replies_.token.Invalidate();
        tokenValid_ = false;
    }
    return isDone;
}

// Asks at one address of the service and, when nothing comes from there, at the other one. The next request
// begins where there was an answer. A document that may have arrived isn't sent again.
template <class Request>
bool KCloudPrintAPI::AskService(CKString const& path, Request const& request) {
    mayHaveArrived_ = false;
    return Succeeds([&] {
        ByteBuffer reply;
        auto const answers = [&](CKString const& url) {
            return !url.IsBlank() && (request(url + path, reply) || !reply.empty());
        };
        auto const& token = replies_.token;
        if (usePrimaryURL_ || token.GetSecondaryURL().IsBlank())
            usePrimaryURL_ = answers(token.GetPrimaryURL());
        if (!usePrimaryURL_ && !MayDocumentHaveArrived()) usePrimaryURL_ = !answers(token.GetSecondaryURL());
        return ProcessXMLResponse(reply);
    });
}

bool KCloudPrintAPI::GetFromServer(CKString const& url, CKString const& addedToPath, ByteBuffer& reply) {
    auto [isSecure, host, path] = SplitServiceURL(url);
    KHttp http(nullptr, timeoutSeconds_ * 1000, 0);
    http.SetIgnoreHTTPErrors(true);
    bool const isDone = http.GetFromServer(host, path + addedToPath, WriteHeaders(), reply, nullptr, nullptr,
                                           HTTP_PROTOCOL_HTTPS, true);
    httpStatus_ = http.GetStatusCode();
    failure_ = http.GetFailure();
    return isDone;
}

bool KCloudPrintAPI::PostDataToServer(CKString const& url, CKString const& headers, ByteBuffer const& body,
                                      ByteBuffer& reply) {
    if (url.IsBlank() || body.empty()) return false;
    auto [isSecure, host, path] = SplitServiceURL(url);
    KHttp http(nullptr, timeoutSeconds_ * 1000, 0);
    http.SetIgnoreHTTPErrors(true);
    bool const isDone =
        http.PostToServer(host, path, headers, body, reply, nullptr, nullptr, HTTP_PROTOCOL_HTTPS, true);
    httpStatus_ = http.GetStatusCode();
    failure_ = http.GetFailure();
    constexpr std::uint32_t kBadRequest = 400, kNoAnswerToGateway = 502, kLateAnswerToGateway = 504;
    bool const isRefused = httpStatus_ >= kBadRequest && httpStatus_ != kNoAnswerToGateway &&
                           httpStatus_ != kLateAnswerToGateway;
    mayHaveArrived_ = http.IsBodySent() && !isRefused;
    return isDone && httpStatus_ == 200;
}

bool KCloudPrintAPI::ProcessXMLResponse(ByteBuffer const& reply) {
    switch (ReadCloudReply(reply, replies_)) {
        case CloudReply::kStep:
            UpdateCloudAPIResponse(replies_.step, "companyid", companyId_, E_FIELD_PLACEHOLDER, true);
            state_ = E_STATE_AUTHENTICATING;
            return true;
        case CloudReply::kToken:
            if (IsTokenValid(true)) return true;
            state_ = E_STATE_NONE;  // the service expects nothing more: who wants to, signs in anew
            replies_.step.Invalidate();
            replies_.step.SetAlertMessage(TextResourceLoader::LoadStringW(kSignInNotValid));
            return false;
        case CloudReply::kJob:
        case CloudReply::kJobParts:
        case CloudReply::kConfiguration:
            return true;
        case CloudReply::kNone:
            if (MayDocumentHaveArrived())
                replies_.step.SetAlertMessage(KelvoUtilities::SafeFormatString(
                    TextResourceLoader::LoadStringW(kNotConfirmed), replies_.step.GetAlertTitle()));
            else if (reply.empty() && !failure_.IsEmpty())
                replies_.step.SetAlertMessage(KelvoUtilities::SafeFormatString(
                    TextResourceLoader::LoadStringW(kNotReached), replies_.step.GetAlertTitle(), failure_));
            return false;
        case CloudReply::kError:
            return false;
    }
    return false;
}

}  // namespace drv
