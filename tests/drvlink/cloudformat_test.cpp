#include "communications/commdll/services/cloudformat.h"

#include <gtest/gtest.h>

#include "communications/commdll/services/faxaddressbook.h"

namespace drv {

namespace {

CloudReply Read(std::string_view text, CloudReplies& replies) {
    return ReadCloudReply(ByteBuffer(text.data(), text.size()), replies);
}

KCloudUserToken MakeToken() {
    KCloudUserToken token;
    token.SetPrimaryURL("https://one.example");
    token.SetUserToken("to\r\nX-Own: k\u00e9n");
    token.SetCreationTime("2026-01-02T03:04:05Z");
    token.SetExpirationTime("2026-01-02T15:04:05+02:00");
    return token;
}

}  // namespace

TEST(CloudFormat, EscapesTexts) {
    EXPECT_EQ(KFernhollow::EscapeEntity("<it's R&D's>"), "&lt;it&apos;s R&amp;D&apos;s&gt;");
    EXPECT_EQ(KFernhollow::UnEscapeEntity("&lt;it&apos;s R&amp;D&apos;s&gt;"), "<it's R&D's>");
    EXPECT_EQ(KFernhollow::UnEscapeEntity("&amp;lt;"), "<");
    EXPECT_EQ(KFernhollow::StripTrailingSlash(" http://a/b// "), "http://a/b");
    EXPECT_EQ(KFernhollow::StripTrailingSlash(std::string(8'000'000, '/')), "") << "within the test's time";
}

TEST(CloudFormat, KnowsARepliesKindByItsFirstCharacters) {
    struct Case {
        char const* text;
        CloudReply kind;
    };
    for (auto const& c :
         {Case{"<AuthenticationResponse/>", CloudReply::kStep},
          Case{"<AuthenticationResult />", CloudReply::kToken}, Case{"<Job xmlns=\"j\"/>", CloudReply::kJob},
          Case{"<Job/>", CloudReply::kNone}, Case{"<ArrayOfJobPart />", CloudReply::kJobParts},
          Case{"<SystemConfiguration />", CloudReply::kConfiguration},
          Case{"<SystemConfiguration></SystemConfiguration>", CloudReply::kNone},
          Case{"<Error/>", CloudReply::kError}, Case{" <Error/>", CloudReply::kNone},
          Case{"", CloudReply::kNone}, Case{"<html/>", CloudReply::kNone},
          Case{"<Job JobId", CloudReply::kNone}}) {
        CloudReplies replies;
        EXPECT_EQ(Read(c.text, replies), c.kind) << c.text;
        EXPECT_EQ(replies.step.HaveAlertMessage(), c.kind == CloudReply::kNone) << c.text;
    }
}

TEST(CloudFormat, ReadsAStepOfTheSignIn) {
    CloudReplies replies;
    Read(
        "<AuthenticationResponse><Alert>Try again</Alert><Description>Sign in</Description><IsStep> True "
        "</IsStep>"
        "<PasswordReset><Label>Forgotten?</Label><URL>https://h/reset/</URL></PasswordReset>"
        "<ServiceURL> https://h/next// </ServiceURL><UIParamGroups>"
        "<UIParamGroup><Description>You</Description><UIParams>"
        "<UIParam><DictionaryName>user</DictionaryName><DictionaryValue>R&amp;amp;D</DictionaryValue>"
        "<IsRequired>true</IsRequired><IsVisible>true</IsVisible><KeyboardType>1</KeyboardType>"
        "<Label>User</Label><PlaceHolder>name</PlaceHolder></UIParam>"
        "<UIParam><DictionaryName>password</DictionaryName><IsSecure>true</IsSecure></UIParam>"
        "</UIParams></UIParamGroup><UIParamGroup/></UIParamGroups></AuthenticationResponse>",
        replies);
    auto const& step = replies.step;
    EXPECT_EQ(step.GetAlertMessage(), "Try again");
    EXPECT_EQ(step.description, "Sign in");
    EXPECT_TRUE(step.isStep);
    EXPECT_FALSE(step.isThirdPartyAuthentication);
    EXPECT_EQ(step.passwordResetLabel, "Forgotten?");
    EXPECT_EQ(step.passwordResetURL, "https://h/reset");
    EXPECT_EQ(step.serviceURL, "https://h/next");
    ASSERT_EQ(step.groups.size(), 2u);
    EXPECT_EQ(step.groups[0].description, "You");
    EXPECT_TRUE(step.groups[1].params.empty());
    ASSERT_EQ(step.groups[0].params.size(), 2u);
    auto const& user = step.groups[0].params[0];
    EXPECT_EQ(user.dictionaryValue, "R&D");
    EXPECT_TRUE(user.isRequired && user.isVisible && !user.isSecure);
    EXPECT_EQ(user.keyboardType, 5);
    EXPECT_EQ(user.label, "User");
    EXPECT_EQ(user.placeholder, "name");
    EXPECT_TRUE(step.groups[0].params[1].isSecure);

    Read("<Error><Detail>No more pages</Detail><KlvErrorCode>E7</KlvErrorCode></Error>", replies);
    EXPECT_EQ(step.GetAlertTitle(), "Sign in");
    EXPECT_EQ(step.GetAlertMessage(), "No more pages (E7)");
}

TEST(CloudFormat, ReadsEachTextOnceHoweverDeepItStands) {
    CloudReplies replies;
    Read(
        "<AuthenticationResponse><UIParamGroups><UIParamGroup><UIParamGroup><UIParams><UIParam><UIParam>"
        "<Description>long</Description></UIParam></UIParam></UIParams></UIParamGroup></UIParamGroup>"
        "</UIParamGroups></AuthenticationResponse>",
        replies);
    ASSERT_EQ(replies.step.groups.size(), 1u);
    ASSERT_EQ(replies.step.groups[0].params.size(), 1u);
    EXPECT_EQ(replies.step.groups[0].params[0].description, "long");
}

TEST(CloudFormat, ReadsJobsAndFileTypes) {
    CloudReplies replies;
    Read(
        "<Job xmlns='j'><ConfirmationPin>12</ConfirmationPin><JobClient>c</JobClient><JobId>a/1</JobId>"
        "<Name>Report</Name><SubmissionDate>2026-01-02T03:04:05Z</SubmissionDate></Job>",
        replies);
    EXPECT_EQ(replies.job.GetConfirmationPin(), "12");
    EXPECT_EQ(replies.job.GetJobClient(), "c");
    EXPECT_EQ(replies.job.GetJobId(), "a/1");
    EXPECT_EQ(replies.job.GetJobName(), "Report");
    EXPECT_EQ(replies.job.GetFriendlySubmissionDate(), "2026-1-2 3:04:05 AM");

    for (int i = 0; i < 2; ++i)
        Read(
            "<ArrayOfJobPart "
            "a=''><JobPart><MimeType><FileExtension>pdf</FileExtension><MimeTypeId>3</MimeTypeId>"
            "<MimeTypeValue>application/pdf</MimeTypeValue><SupportedType>TRUE</SupportedType></MimeType></"
            "JobPart>"
            "<JobPart/></ArrayOfJobPart>",
            replies);
    ASSERT_EQ(replies.jobParts.size(), 2u);
    EXPECT_EQ(replies.jobParts[0].GetFileExtension(), "pdf");
    EXPECT_EQ(replies.jobParts[0].GetMimeTypeId(), "3");
    EXPECT_EQ(replies.jobParts[0].GetMimeTypeValue(), "application/pdf");
    EXPECT_TRUE(replies.jobParts[0].GetSupportedType());
    EXPECT_EQ(replies.jobParts[1].GetFileExtension(), "") << "each part is a fresh one";

    Read(
        "<SystemConfiguration a=''><SupportedMimeTypes><MimeType><FileExtension>doc</FileExtension>"
        "<MimeTypeValue>application/msword</MimeTypeValue></MimeType><MimeType><FileExtension>dot</"
        "FileExtension>"
        "</MimeType></SupportedMimeTypes></SystemConfiguration>",
        replies);
    ASSERT_EQ(replies.supportedTypes.size(), 2u);
    EXPECT_EQ(replies.supportedTypes[1].GetFileExtension(), "dot");
    EXPECT_EQ(replies.supportedTypes[1].GetMimeTypeValue(), "application/msword") << "that of the one before";
    EXPECT_TRUE(replies.supportedTypes[1].GetSupportedType());
}

TEST(CloudFormat, WritesWhatAPersonHasEntered) {
    KCloudAPIResponse answer;
    UIParam user, hidden;
    user.dictionaryName = "user";
    user.dictionaryValue = "R&D";
    user.isVisible = true;
    hidden.dictionaryName = "hidden";
    answer.groups = {{"", {user, hidden}}};
    EXPECT_EQ(WriteAnswer(answer, "email", "me@example.com").View(),
              "<ArrayOfKeyValueOfstringstring "
              "xmlns=\"http://schemas.microsoft.com/2003/10/Serialization/Arrays\">\r\n"
              " <KeyValueOfstringstring>\r\n  <Key>user</Key>\r\n  <Value>R&amp;D</Value>\r\n"
              " </KeyValueOfstringstring>\r\n"
              " <KeyValueOfstringstring>\r\n  <Key>email</Key>\r\n  <Value>me@example.com</Value>\r\n"
              " </KeyValueOfstringstring>\r\n"
              "</ArrayOfKeyValueOfstringstring>");
    answer.groups[0].params[0].dictionaryName = "email";
    auto const onlyOne = WriteAnswer(answer, "email", "me@example.com");
    EXPECT_EQ(onlyOne.View().find("<Key>"), onlyOne.View().rfind("<Key>"));
    EXPECT_EQ(WriteNewJob("a b").View(),
              "<string xmlns=\"http://schemas.microsoft.com/2003/10/Serialization/\">a%20b</string>");
}

TEST(CloudFormat, LetsNoTextBringAHeaderOfItsOwn) {
    setenv("LC_ALL", "en_US.UTF-8", 1);
    auto const token = MakeToken();
    EXPECT_EQ(WriteHeaders("text/plain", &token, "a\r\nb"),
              "User-Agent: Kelvo Print Driver/5.505.3.0N 2016.07.28\r\nContent-Type: text/plain\r\n"
              "Accept: application/xml\r\nAccept-Language: en-US\r\nAuthorization: toX-Own: k\u00e9n\r\n"
              "Appid: B7D19C20-65F1-4A9E-8C03-51F2D0A87E3C\r\nFilename: ab");
}

TEST(CloudUserToken, IsValidForSomeTime) {
    auto token = MakeToken();  // until 13:04:05
    auto const now = [](int hour, int minute, int second) {
        using namespace std::chrono;
        platform::FixNow(sys_days(2026y / 1 / 2) + hours(hour) + minutes(minute) + seconds(second));
    };
    now(12, 54, 5);
    EXPECT_TRUE(token.IsTokenValid(true));
    now(12, 54, 6);
    EXPECT_FALSE(token.IsTokenValid(true));
    EXPECT_TRUE(token.IsTokenValid(false));
    token.SetSecondaryURL(token.GetPrimaryURL());
    token.SetPrimaryURL(" ");
    EXPECT_TRUE(token.IsTokenValid(false));
    token.SetSecondaryURL("");
    EXPECT_FALSE(token.IsTokenValid(false));
}

TEST(CloudUserToken, IsReadBackFromItsBytes) {
    auto const token = MakeToken();
    auto blob = token.GetUserTokenDataBlob();
    EXPECT_TRUE(blob.View().starts_with(std::string_view("1.0\0https://one.example\0\0", 25)));
    KCloudUserToken other;
    EXPECT_TRUE(other.ReconstructToken(blob.View().data()));
    EXPECT_EQ(other.GetUserTokenData(), token.GetUserTokenData());
    EXPECT_EQ(other.GetExpirationTime(), token.GetExpirationTime());
    blob.getLpbyte()[2] = '1';
    EXPECT_FALSE(other.ReconstructToken(blob.View().data()));
    EXPECT_EQ(other.GetUserTokenData(), "");
    EXPECT_FALSE(other.ReconstructToken(nullptr));
}

}  // namespace drv
