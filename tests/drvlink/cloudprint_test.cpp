#include "communications/commdll/services/cloudprint.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/encryption.h"
#include "base/registrykey.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/lasterror.h"
#include "drvlink/support/network.h"
#include "platform/errors.h"

namespace drv {

namespace {

constexpr char const *kLogin = "127.0.0.1", *kPrimary = "127.0.0.2", *kSecondary = "127.0.0.3";

std::string StateFile(char const* name) { return std::string(std::getenv("DRV_ROOT")) + "/" + name; }

CKString Ahead(int minutes) {
    UtcTime time = UtcTime::Now();
    std::tm calendar = time.GetLocalTime();
    calendar.tm_min += minutes;
    return UtcTime::FromLocalTime(calendar).GetAsIso8601String();
}

std::string TokenReply(int minutesLeft) {
    return "<AuthenticationResult><PrimaryURL>https://127.0.0.2/</PrimaryURL><ReturnToken>t</ReturnToken>"
           "<TokenExpirationDate>" +
           Ahead(minutesLeft).ToUtf8() + "</TokenExpirationDate></AuthenticationResult>";
}

std::string FirstLine(HttpMessage const& message) {
    return message.head.substr(0, message.head.find(" HTTP"));
}

}  // namespace

class CloudPrint : public PrivateNetwork {
protected:
    void SetUp() override {
        PrivateNetwork::SetUp();
        if (IsSkipped() || HasFailure()) return;
        authority_.emplace().BecomeTrusted();
        std::ofstream(StateFile("drvlink.ini"), std::ios::app) << "cloud-login-host = " << kLogin << "\n";
    }

    // One address of the service. What a request gets stands under "GET /path" or "POST /path".
    std::unique_ptr<HttpServer> Serve(char const* address, std::map<std::string, std::string> replies) {
        return std::make_unique<HttpServer>(address, authority_->Certify(address),
                                            [replies = std::move(replies)](HttpMessage const& request) {
                                                auto const found = replies.find(FirstLine(request));
                                                return found == replies.end() ? Reply(404, "")
                                                                              : Reply(200, found->second);
                                            });
    }

    static ByteBuffer StoredToken(int minutesLeft) {
        KCloudUserToken token;
        token.SetPrimaryURL(CKString("https://") + kPrimary);
        token.SetSecondaryURL(CKString("https://") + kSecondary + "/svc");
        token.SetUserToken("token");
        token.SetExpirationTime(Ahead(minutesLeft));
        ByteBuffer data("1.1\0email\0me@example.com\0", 25);
        data.append(token.GetUserTokenDataBlob().View());
        return DataEncrypter::EncryptBytes(data);
    }

    std::optional<TestAuthority> authority_;
};

TEST_F(CloudPrint, SignsInStepByStep) {
    KCloudPrintAPI client("", 30);
    KCloudAPIResponse nothing;
    EXPECT_FALSE(client.SendToServer(nothing));
    auto const login = Serve(
        kLogin, {{"GET /CommonLoginService.svc/EmailLookup/email=a%2Fb&amp;c@example.com",
                  "<AuthenticationResponse><ServiceURL>HTTPS://127.0.0.2/step//</ServiceURL><UIParamGroups>"
                  "<UIParamGroup><UIParams><UIParam><DictionaryName>companyid</DictionaryName>"
                  "<IsVisible>true</IsVisible></UIParam></UIParams></UIParamGroup></UIParamGroups>"
                  "</AuthenticationResponse>"}});
    auto const service = Serve(kPrimary, {{"POST /step", TokenReply(60)}});

    auto& step = client.GetKCloudAPIResponse();
    ASSERT_EQ(step.groups.size(), 1u);
    EXPECT_EQ(step.groups[0].params[0].keyboardType, 3);
    EXPECT_FALSE(
        client.UpdateCloudAPIResponse(step, "unknown", "text", KCloudPrintAPI::E_FIELD_VALUE, false));
    EXPECT_TRUE(client.UpdateCloudAPIResponse(step, "email", "a/b&c@example.com",
                                              KCloudPrintAPI::E_FIELD_VALUE, true));
    KCloudAPIResponse answer = step;
    EXPECT_TRUE(client.SendToServer(answer));
    EXPECT_FALSE(client.IsAuthenticated());

    client.UpdateCloudAPIResponse(client.GetKCloudAPIResponse(), "companyid", "a&lt;b",
                                  KCloudPrintAPI::E_FIELD_VALUE, true);
    answer = client.GetKCloudAPIResponse();
    EXPECT_EQ(answer.serviceURL, "HTTPS://127.0.0.2/step");
    EXPECT_TRUE(client.SendToServer(answer));
    EXPECT_TRUE(client.IsAuthenticated());
    ASSERT_EQ(service->GetRequests().size(), 1u);
    for (char const* value : {"<Value>a&amp;lt;b</Value>", "<Value>a/b&amp;c@example.com</Value>"})
        EXPECT_NE(service->GetRequests()[0].body.find(value), std::string::npos) << value;

    KCloudPrintAPI later("", 30);
    EXPECT_TRUE(later.RestoreEncryptedUserTokenData(client.GetEncryptedUserTokenData(), true));
    EXPECT_TRUE(later.IsAuthenticated());
    EXPECT_EQ(later.GetAssociatedEmailAddress(), "a/b&c@example.com");
}

TEST_F(CloudPrint, SignsInAfterAPasswordReset) {
    auto const step = [](std::string const& description) {
        return "<AuthenticationResponse><Description>" + description +
               "</Description><PasswordReset><Label>Forgotten?</Label><URL>https://127.0.0.2/reset/</URL>"
               "</PasswordReset><ServiceURL>https://127.0.0.2/step</ServiceURL></AuthenticationResponse>";
    };
    auto const login = Serve(
        kLogin, {{"GET /CommonLoginService.svc/EmailLookup/email=me@example.com", step("Your password")}});
    std::map<std::string, std::string> replies{{"GET /reset", "<Error><Detail>Not today</Detail></Error>"},
                                               {"POST /step", TokenReply(60)}};
    auto service = Serve(kPrimary, replies);
    KCloudPrintAPI client("", 30);
    auto& shown = client.GetKCloudAPIResponse();
    client.UpdateCloudAPIResponse(shown, "email", "me@example.com", KCloudPrintAPI::E_FIELD_VALUE, true);
    ASSERT_TRUE(client.SendToServer(shown));
    EXPECT_EQ(shown.passwordResetLabel, "Forgotten?");
    EXPECT_FALSE(client.ResetPassword(shown));
    EXPECT_EQ(shown.GetAlertMessage(), "Not today");
    EXPECT_EQ(client.GetKCloudAPIResponse().description, "Your password") << "who remembers it goes on";

    service.reset();
    replies["GET /reset"] = step("The password that we have sent you");
    service = Serve(kPrimary, replies);
    EXPECT_TRUE(client.ResetPassword(shown));
    EXPECT_EQ(client.GetKCloudAPIResponse().description, "The password that we have sent you");
    EXPECT_FALSE(client.IsAuthenticated());
    EXPECT_TRUE(client.SendToServer(shown));
    EXPECT_TRUE(client.IsAuthenticated());
}

TEST_F(CloudPrint, BeginsAnewAfterASignInThatHasExpiredAlready) {
    auto const login =
        Serve(kLogin, {{"GET /CommonLoginService.svc/EmailLookup/email=me@example.com", TokenReply(9)}});
    KCloudPrintAPI client("", 30);
    auto& step = client.GetKCloudAPIResponse();
    client.UpdateCloudAPIResponse(step, "email", "me@example.com", KCloudPrintAPI::E_FIELD_VALUE, true);
    EXPECT_FALSE(client.SendToServer(step));
    EXPECT_FALSE(client.IsAuthenticated());
    EXPECT_EQ(client.GetKCloudAPIResponse().groups.size(), 1u);
    EXPECT_TRUE(step.HaveAlertMessage());
}

TEST_F(CloudPrint, SaysWhyTheServiceCantBeReached) {
    SilenceNameServer();
    std::ofstream(StateFile("session.ini"))
        << "proxy = 127.0.0.5:80\nproxy-bypass = login.example;127.0.0.4;127.0.0.6\n";
    HttpServer const proxy("127.0.0.5", [](HttpMessage const&) { return Reply(407, ""); });
    HttpServer const misnamed("127.0.0.4", authority_->Certify(kLogin),
                              [](HttpMessage const&) { return Reply(200, ""); });
    struct Case {
        char const* login;
        std::uint32_t code;
        char const* reason;
    };
    for (auto const& c : {Case{"https://login.example", platform::kHostNotFound, "login.example"},
                          Case{"https://127.0.0.4", platform::kHostNotTrusted, "certificate"},
                          Case{"https://127.0.0.6", platform::kConnectionRefused, "127.0.0.6"},
                          Case{"https://127.0.0.7", platform::kProxyWantsSignIn, "proxy"}}) {
        KCloudPrintAPI client("", c.login, "", 30);
        auto& step = client.GetKCloudAPIResponse();
        EXPECT_FALSE(client.SendToServer(step));
        EXPECT_EQ(TakeLastError(), c.code) << c.reason;
        EXPECT_NE(step.GetAlertMessage().Find(c.reason), CKString::kNotFound)
            << step.GetAlertMessage().ToUtf8();
        EXPECT_FALSE(platform::SystemErrorText(c.code).empty());
    }
}

TEST_F(CloudPrint, TakesNoTokenThatIsExpiredOrDamaged) {
    KCloudPrintAPI client("", 30);
    EXPECT_FALSE(client.RestoreEncryptedUserTokenData(StoredToken(9), true));
    EXPECT_EQ(client.GetHttpStatus(), 401u);
    EXPECT_EQ(client.GetAssociatedEmailAddress(), "me@example.com");
    EXPECT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(9), false));
    EXPECT_TRUE(client.GetEncryptedUserTokenData().empty()) << "too late to keep it";

    auto data = StoredToken(60);
    data.getLpbyte()[40] ^= 1;
    EXPECT_FALSE(client.RestoreEncryptedUserTokenData(data, true));
    EXPECT_EQ(client.GetAssociatedEmailAddress(), "");
    EXPECT_FALSE(
        client.RestoreEncryptedUserTokenData(DataEncrypter::EncryptBytes(ByteBuffer("1.1", 3)), false));
    EXPECT_FALSE(client.RestoreEncryptedUserTokenData({}, false));
}

TEST_F(CloudPrint, SendsAFileIntoANewJob) {
    std::ofstream(StateFile("report.PDF")) << "%PDF";
    std::map<std::string, std::string> replies{
        {"GET /Configuration",
         "<SystemConfiguration a=''><SupportedMimeTypes><MimeType><FileExtension>pdf</FileExtension>"
         "<MimeTypeValue>application/pdf</MimeTypeValue></MimeType></SupportedMimeTypes>"
         "</SystemConfiguration>"},
        {"POST /Job/Create", "<Job a=''><JobId>4/2</JobId><Name>Report</Name></Job>"},
        {"POST /Job/Part/Add/4%2F2", "<ArrayOfJobPart a=''><JobPart/></ArrayOfJobPart>"}};
    auto service = Serve(kPrimary, replies);
    KCloudPrintAPI client("", 30);
    ASSERT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(60), true));
    EXPECT_FALSE(client.SendJob(StateFile("report.PDF"))) << "there is no job yet";
    EXPECT_TRUE(service->GetRequests().empty());
    EXPECT_TRUE(client.CreateJob("report.PDF", "My report"));
    EXPECT_FALSE(client.SendJob(StateFile("missing")));
    EXPECT_EQ(service->GetRequests().size(), 1u) << "nothing is asked for a file that can't be read";
    EXPECT_TRUE(client.SendJob(StateFile("report.PDF")));
    EXPECT_TRUE(client.IsAuthenticated());
    EXPECT_EQ(client.GetJobName(), "Report");
    auto const part = service->GetRequests().back();
    EXPECT_EQ(part.body, "%PDF");
    for (char const* header :
         {"Content-Type: application/pdf\r\n", "Authorization: token\r\n", "Filename: report.PDF\r\n"})
        EXPECT_NE(part.head.find(header), std::string::npos) << header;

    EXPECT_TRUE(client.IsMimeTypeSupported("Pdf"));
    EXPECT_FALSE(client.IsMimeTypeSupported("doc"));
    EXPECT_EQ(client.GetMimeTypeOfFile(".pdf"), "application/raw");
    EXPECT_EQ(service->GetRequests().size(), 3u) << "the configuration is asked for once";

    replies["POST /Job/Create"] = "<Error><Detail>Quota</Detail></Error>";
    service.reset();
    service = Serve(kPrimary, replies);
    EXPECT_FALSE(client.CreateJob("report.PDF", "My report"));
    EXPECT_TRUE(client.IsAuthenticated());
    EXPECT_FALSE(client.SendJob(StateFile("report.PDF"))) << "nor into the job before";
    auto& step = client.GetKCloudAPIResponse();
    EXPECT_TRUE(step.HaveAlertMessage());
    EXPECT_EQ(step.GetAlertMessage(), "Quota");
    ASSERT_EQ(step.groups.size(), 1u) << "somebody else can sign in";
    EXPECT_EQ(step.groups[0].params[0].dictionaryValue, "me@example.com");
    EXPECT_FALSE(client.IsAuthenticated());
}

TEST_F(CloudPrint, SendsADocumentOnceThoughItsArrivalIsNotConfirmed) {
    std::ofstream(StateFile("report.pdf")) << "%PDF";
    std::map<std::string, std::string> const replies{
        {"GET /Configuration", "<SystemConfiguration a=''/>"},
        {"GET /svc/Configuration", "<SystemConfiguration a=''/>"},
        {"POST /Job/Create", "<Job a=''><JobId>4</JobId></Job>"},
        {"POST /svc/Job/Part/Add/4", "<ArrayOfJobPart a=''><JobPart/></ArrayOfJobPart>"}};
    for (auto const& [answer, isSentAgain] :
         {std::pair(HttpAnswer{""}, false), {Reply(504, ""), false}, {Reply(503, ""), true}}) {
        HttpServer const primary(kPrimary, authority_->Certify(kPrimary), [&](HttpMessage const& request) {
            auto const found = replies.find(FirstLine(request));
            return found == replies.end() ? answer : Reply(200, found->second);
        });
        auto const secondary = Serve(kSecondary, replies);
        KCloudPrintAPI client("", 30);
        ASSERT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(60), true));
        ASSERT_TRUE(client.CreateJob("report.pdf", "My report"));
        EXPECT_EQ(client.SendJob(StateFile("report.pdf")), isSentAgain) << answer.bytes;
        EXPECT_EQ(secondary->GetRequests().size(), isSentAgain) << answer.bytes;
        EXPECT_EQ(client.GetKCloudAPIResponse().HaveAlertMessage(), !isSentAgain) << answer.bytes;
        EXPECT_TRUE(client.SendJob(StateFile("report.pdf"))) << "the user wants it again: " << answer.bytes;
    }
}

TEST_F(CloudPrint, AsksAgainWhichFilesTheServiceTakes) {
    KCloudPrintAPI client("", 30);
    ASSERT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(60), true));
    EXPECT_EQ(client.GetMimeTypeOfFile("a.pdf"), "application/raw");
    auto const service =
        Serve(kPrimary, {{"GET /Configuration",
                          "<SystemConfiguration a=''><SupportedMimeTypes><MimeType><FileExtension>pdf"
                          "</FileExtension><MimeTypeValue>application/pdf</MimeTypeValue></MimeType>"
                          "</SupportedMimeTypes></SystemConfiguration>"}});
    EXPECT_EQ(client.GetMimeTypeOfFile("a.pdf"), "application/pdf");
}

TEST_F(CloudPrint, WhoseTokenIsRefusedSignsInAgain) {
    HttpServer const service(kPrimary, authority_->Certify(kPrimary),
                             [](HttpMessage const&) { return Reply(401, ""); });
    KCloudPrintAPI client("", 30);
    ASSERT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(60), true));
    EXPECT_FALSE(client.CreateJob("a", "a"));
    EXPECT_FALSE(client.IsAuthenticated());
    EXPECT_TRUE(client.GetEncryptedUserTokenData().empty()) << "nobody shall keep it";
    EXPECT_EQ(client.GetKCloudAPIResponse().groups.size(), 1u);
}

TEST_F(CloudPrint, GoesOnWhereTheServiceAnswers) {
    std::map<std::string, std::string> const replies{{"POST /Job/Create", "<Job a=''/>"},
                                                     {"POST /svc/Job/Create", "<Job a=''/>"}};
    KCloudPrintAPI client("", 30);
    ASSERT_TRUE(client.RestoreEncryptedUserTokenData(StoredToken(60), true));
    auto secondary = Serve(kSecondary, replies);
    EXPECT_TRUE(client.CreateJob("a", "a"));
    auto const primary = Serve(kPrimary, replies);
    EXPECT_TRUE(client.CreateJob("a", "a"));
    EXPECT_EQ(secondary->GetRequests().size(), 2u);
    secondary.reset();
    EXPECT_FALSE(client.CreateJob("a", "a"));
    EXPECT_EQ(client.GetHttpStatus(), 0u);
    EXPECT_TRUE(client.CreateJob("a", "a"));
    EXPECT_EQ(primary->GetRequests().size(), 1u);
}

TEST(CloudPrintSettings, OfThePrinterCountFirst) {
    std::ofstream(StateFile("drvlink.ini")) << "cloud-login-host = login.example\n";
    RegistryKey const machine(RegistryRoot::kLocalMachine);
    auto const path = CKString("Software\\Kelvo\\PrinterDriver\\V5.0\\");
    RegistryKey::CreateRegistryKey(machine, path + "Own\\Cloud Printing")
        .SetStringValue("CommonLoginService", "https://own.example/EmailLookup/email/");
    RegistryKey::CreateRegistryKey(machine, path + "Empty\\Cloud Printing");
    struct Case {
        char const* printer;
        char const* argument;
        char const* url;
    };
    for (auto const& c : {Case{"", "", "https://login.example/CommonLoginService.svc/EmailLookup/email"},
                          Case{"None", "https://a.example/x//", "https://a.example/x/EmailLookup/email"},
                          Case{"Own", "https://a.example", "https://own.example/EmailLookup/email"},
                          Case{"Empty", "https://a.example",
                               "https://login.example/CommonLoginService.svc/EmailLookup/email"}})
        EXPECT_EQ(KCloudPrintAPI(c.printer, c.argument, "", 30).GetKCloudAPIResponse().serviceURL, c.url);
}

}  // namespace drv
