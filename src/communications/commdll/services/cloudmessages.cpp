#include "communications/commdll/services/cloudmessages.h"

#include "base/textresources.h"
#include "communications/commdll/services/faxaddressbook.h"

namespace drv {

namespace {

constexpr std::uint32_t kAlertTitle = 1021;
constexpr std::int64_t kSecondsToUseAToken = 600;
constexpr char const* kBlobVersion = "1.0";

CKString Friendly(UtcTime const& time) {
    return time.FormatTimeInCurrentTimeZone("%#Y-%#m-%#d %#I:%M:%S %p");
}

}  // namespace

void KCloudAPIMessage::Invalidate() {
    message_ = errorCode_ = {};
    title_ = TextResourceLoader::LoadStringW(kAlertTitle);
}

CKString KCloudAPIMessage::GetFormattedAlertMessage() const {
    return errorCode_.IsBlank() ? message_
                                : KelvoUtilities::SafeFormatString("%s (%s)", message_, errorCode_);
}

void KCloudUserToken::Invalidate() {
    primaryURL_ = secondaryURL_ = userToken_ = {};
    creationTime_ = expirationTime_ = UtcTime::Now();
}

CKString KCloudUserToken::GetFriendlyCreationTime() const { return Friendly(creationTime_); }
CKString KCloudUserToken::GetFriendlyExpirationTime() const { return Friendly(expirationTime_); }

std::int64_t KCloudUserToken::GetNumberOfSecondsTilExpiration() const {
    return UtcTime::Now().GetDeltaInSecondsBetweenTwoClocksUsingUTC(expirationTime_);
}

bool KCloudUserToken::IsTokenValid(bool checkExpiry) const {
    if (userToken_.IsBlank() || (primaryURL_.IsBlank() && secondaryURL_.IsBlank())) return false;
    return !checkExpiry || GetNumberOfSecondsTilExpiration() >= kSecondsToUseAToken;
}

ByteBuffer KCloudUserToken::GetUserTokenDataBlob() const {
    ByteBuffer blob;
    for (auto const& text :
         {CKString(kBlobVersion), primaryURL_, secondaryURL_, creationTime_.GetAsIso8601String(),
          expirationTime_.GetAsIso8601String(), userToken_})
        KFernhollow::AppendString(blob, text, true);
    return blob;
}

bool KCloudUserToken::ReconstructToken(char const* blob) {
    Invalidate();
    if (!blob || std::string_view(blob) != kBlobVersion) return false;
    auto const next = [&blob] { return CKString(blob += std::string_view(blob).size() + 1); };
    primaryURL_ = next();
    secondaryURL_ = next();
    SetCreationTime(next());
    SetExpirationTime(next());
    userToken_ = next();
    return true;
}

void KCloudAPIJob::Invalidate() {
    confirmationPin_ = jobClient_ = jobId_ = jobName_ = fileName_ = {};
    submissionDate_ = UtcTime::Now();
}

CKString KCloudAPIJob::GetFriendlySubmissionDate() const { return Friendly(submissionDate_); }

}  // namespace drv
