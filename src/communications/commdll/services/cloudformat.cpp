#include "communications/commdll/services/cloudformat.h"

#include "base/exception.h"
#include "base/names.h"
#include "base/textresources.h"
#include "base/xml.h"
#include "communications/commdll/http/khttp.h"
#include "communications/commdll/services/faxaddressbook.h"
#include "communications/commdll/settings.h"

namespace drv {

namespace {

constexpr std::uint32_t kUnreadableReply = 2565;
constexpr char const* kApplicationId = "B7D19C20-65F1-4A9E-8C03-51F2D0A87E3C";

// Elements are found at any depth; the first one counts, and a missing one changes nothing.
void ReadText(XmlDomNode const& node, char const* name, CKString& text) {
    auto const element = node.FindNamedChildElementNodeRecursive(name, 0);
    if (element.Exists()) text = element.GetTextValue();
}
template <class Record>
void ReadText(XmlDomNode const& node, char const* name, Record& record,
              void (Record::*set)(CKString const&)) {
    auto const element = node.FindNamedChildElementNodeRecursive(name, 0);
    if (element.Exists()) (record.*set)(element.GetTextValue());
}
CKString ReadUrl(XmlDomNode const& node, char const* name) {
    CKString url;
    ReadText(node, name, url);
    return KFernhollow::StripTrailingSlash(url);
}
bool ReadFlag(XmlDomNode const& node, char const* name) {
    CKString text;
    ReadText(node, name, text);
    return text.MakeLower().Trim() == u"true";
}

// An element within one of the same name belongs to that one: else a text deep in both would be read for
// each.
template <class Action>
void ForEachElement(XmlDomNode const& node, CKString const& name, Action const& action) {
    for (auto child = node.GetFirstChild(); child.Exists(); child = child.GetNextSibling()) {
        if (child.IsElement() && child.GetName() == name)
            action(child);
        else
            ForEachElement(child, name, action);
    }
}

UIParam ReadField(XmlDomNode const& node) {
    UIParam field;
    ReadText(node, "Description", field.description);
    ReadText(node, "DictionaryName", field.dictionaryName);
    ReadText(node, "DictionaryValue", field.dictionaryValue);
    field.isRequired = ReadFlag(node, "IsRequired");
    field.isSecure = ReadFlag(node, "IsSecure");
    field.isVisible = ReadFlag(node, "IsVisible");
    ReadText(node, "Label", field.label);
    ReadText(node, "PlaceHolder", field.placeholder);
    // The service escapes these values once more than XML asks for.
    if (field.isVisible) field.dictionaryValue = KFernhollow::UnEscapeEntity(field.dictionaryValue);
    return field;
}

void ReadStep(XmlDomNode const& node, KCloudAPIResponse& step) {
    step.Invalidate();
    ReadText(node, "Alert", step, &KCloudAPIResponse::SetAlertMessage);
    ReadText(node, "Description", step.description);
    step.isStep = ReadFlag(node, "IsStep");
    step.isThirdPartyAuthentication = ReadFlag(node, "IsThirdPartyAuthentication");
    auto const passwordReset = node.FindNamedChildElementNodeRecursive("PasswordReset", 0);
    ReadText(passwordReset, "Label", step.passwordResetLabel);
    step.passwordResetURL = ReadUrl(passwordReset, "URL");
    step.serviceURL = ReadUrl(node, "ServiceURL");
    auto const groups = node.FindNamedChildElementNodeRecursive("UIParamGroups", 0);
    ForEachElement(groups, "UIParamGroup", [&step](XmlDomNode const& groupNode) {
        auto& group = step.groups.emplace_back();
        ReadText(groupNode, "Description", group.description);
        ForEachElement(groupNode.FindNamedChildElementNodeRecursive("UIParams", 0), "UIParam",
                       [&group](XmlDomNode const& field) { group.params.push_back(ReadField(field)); });
    });
}

void ReadToken(XmlDomNode const& node, KCloudUserToken& token) {
    token.Invalidate();
    token.SetPrimaryURL(ReadUrl(node, "PrimaryURL"));
    token.SetSecondaryURL(ReadUrl(node, "SecondaryURL"));
    ReadText(node, "ReturnToken", token, &KCloudUserToken::SetUserToken);
    ReadText(node, "TokenCreationDate", token, &KCloudUserToken::SetCreationTime);
    ReadText(node, "TokenExpirationDate", token, &KCloudUserToken::SetExpirationTime);
}

void ReadJob(XmlDomNode const& node, KCloudAPIJob& job) {
    ReadText(node, "ConfirmationPin", job, &KCloudAPIJob::SetConfirmationPin);
    ReadText(node, "JobClient", job, &KCloudAPIJob::SetJobClient);
    ReadText(node, "JobId", job, &KCloudAPIJob::SetJobId);
    ReadText(node, "Name", job, &KCloudAPIJob::SetJobName);
    ReadText(node, "SubmissionDate", job, &KCloudAPIJob::SetSubmissionDate);
}

KCloudAPIJobPart ReadJobPart(XmlDomNode const& node) {
    KCloudAPIJobPart part;
    ReadText(node, "ConversionBlobId", part, &KCloudAPIJobPart::SetConversionBlobId);
    ReadText(node, "FileName", part, &KCloudAPIJobPart::SetFileName);
    part.SetIsAdvertisement(ReadFlag(node, "IsAdvertisement"));
    ReadText(node, "JobPartId", part, &KCloudAPIJobPart::SetJobPartId);
    ReadText(node, "JobPartNumber", part, &KCloudAPIJobPart::SetJobPartNumber);
    ReadText(node, "OriginalFileSize", part, &KCloudAPIJobPart::SetOriginalFileSize);
    auto const mimeType = node.FindNamedChildElementNodeRecursive("MimeType", 0);
    ReadText(mimeType, "FileExtension", part, &KCloudAPIJobPart::SetMimeFileExtension);
    ReadText(mimeType, "MimeTypeId", part, &KCloudAPIJobPart::SetMimeTypeId);
    ReadText(mimeType, "MimeTypeValue", part, &KCloudAPIJobPart::SetMimeTypeValue);
    part.SetMimeSupportedType(ReadFlag(mimeType, "SupportedType"));
    return part;
}

std::vector<KCloudAPIMimeType> ReadSupportedTypes(XmlDomNode const& node) {
    std::vector<KCloudAPIMimeType> types;
    KCloudAPIMimeType type;  // one that lacks an element has the text of the one before it
    type.SetSupportedType(true);
    auto const list = node.FindNamedChildElementNodeRecursive("SupportedMimeTypes", 0);
    ForEachElement(list, "MimeType", [&](XmlDomNode const& element) {
        ReadText(element, "FileExtension", type, &KCloudAPIMimeType::SetFileExtension);
        ReadText(element, "MimeTypeValue", type, &KCloudAPIMimeType::SetMimeTypeValue);
        types.push_back(type);
    });
    return types;
}

void ReadError(XmlDomNode const& node, KCloudAPIResponse& step) {
    ReadText(node, "Detail", step, &KCloudAPIResponse::SetAlertMessage);
    ReadText(node, "KlvErrorCode", step, &KCloudAPIResponse::SetErrorCode);
    // An alert without a title is none, and outside of a sign-in there is no step to name it.
    if (!step.description.IsEmpty()) step.SetAlertTitle(step.description);
}

struct ReplyStart {
    std::u16string_view text;
    CloudReply kind;
    char const* document;  // in messages about it
};

constexpr ReplyStart kReplyStarts[] = {
    {u"<AuthenticationResponse", CloudReply::kStep, "CloudPrintAPIResponse"},
    {u"<AuthenticationResult", CloudReply::kToken, "CloudPrintAPIToken"},
    {u"<Job ", CloudReply::kJob, "CloudPrintAPIJob"},
    {u"<ArrayOfJobPart ", CloudReply::kJobParts, "CloudPrintAPIJobPart"},
    {u"<SystemConfiguration ", CloudReply::kConfiguration, "CloudPrintAPISystemConfiguration"},
    {u"<Error", CloudReply::kError, "CloudPrintAPIError"},
};

// A line break in a name or a token would begin another header.
CKString HeaderText(CKString const& text) {
    CKString line;
    for (char16_t const unit : text.View())
        if (unit >= u' ' && unit != 0x7f) line += unit;
    return line;
}

CKString GetApplicationId() {
    auto const& id = GetCommSetting("cloud-application-id");
    return id.empty() ? kApplicationId : CKString(id);
}

}  // namespace

CloudReply ReadCloudReply(ByteBuffer const& reply, CloudReplies& replies) {
    replies.step.InvalidateAlertMessage();
    CKString const text = reply.getAsStringValueFromAnsiBuffer();
    auto const start = std::find_if(std::begin(kReplyStarts), std::end(kReplyStarts),
                                    [&text](ReplyStart const& row) { return text.StartsWith(row.text); });
    auto const refuse = [&step = replies.step] {
        step.SetAlertMessage(KelvoUtilities::SafeFormatString(
            TextResourceLoader::LoadStringW(kUnreadableReply), step.GetAlertTitle()));
        return CloudReply::kNone;
    };
    if (start == std::end(kReplyStarts)) return refuse();

    MicrosoftXmlParser parser(start->document, false);
    std::string const narrow = text.ToUtf8();
    try {
        parser.parse(narrow.data(), narrow.size());
    } catch (ExceptionXml const&) {
        return refuse();
    }
    auto const document = parser.getDocument().GetDocumentElement();
    switch (start->kind) {
        case CloudReply::kStep:
            ReadStep(document, replies.step);
            break;
        case CloudReply::kToken:
            ReadToken(document, replies.token);
            break;
        case CloudReply::kJob:
            ReadJob(document, replies.job);
            break;
        case CloudReply::kJobParts:
            replies.jobParts.clear();
            ForEachElement(document, "JobPart", [&replies](XmlDomNode const& part) {
                replies.jobParts.push_back(ReadJobPart(part));
            });
            break;
        case CloudReply::kConfiguration:
            replies.supportedTypes = ReadSupportedTypes(document);
            break;
        case CloudReply::kError:
            ReadError(document, replies.step);
            break;
        case CloudReply::kNone:
            break;
    }
    return start->kind;
}

ByteBuffer WriteAnswer(KCloudAPIResponse const& answer, CKString const& emailName, CKString const& email) {
    CKString body =
        "<ArrayOfKeyValueOfstringstring "
        "xmlns=\"http://schemas.microsoft.com/2003/10/Serialization/Arrays\">\r\n";
    auto const write = [&body](CKString const& name, CKString const& value) {
        body += KelvoUtilities::SafeFormatString(
            " <KeyValueOfstringstring>\r\n  <Key>%s</Key>\r\n  <Value>%s</Value>\r\n "
            "</KeyValueOfstringstring>\r\n",
            name, KFernhollow::EscapeEntity(value));
    };
    bool hasEmail = false;
    for (auto const& group : answer.groups)
        for (auto const& field : group.params) {
            if (field.isRequired || field.isVisible) write(field.dictionaryName, field.dictionaryValue);
            hasEmail = hasEmail || field.dictionaryName == emailName;
        }
    if (!hasEmail) write(emailName, email);
    body += "</ArrayOfKeyValueOfstringstring>";
    ByteBuffer bytes;
    KFernhollow::AppendString(bytes, body, false);
    return bytes;
}

ByteBuffer WriteNewJob(CKString const& jobName) {
    ByteBuffer bytes;
    KFernhollow::AppendString(
        bytes,
        KelvoUtilities::SafeFormatString(
            "<string xmlns=\"http://schemas.microsoft.com/2003/10/Serialization/\">%s</string>",
            KelvoUtilities::EncodeURI(jobName)),
        false);
    return bytes;
}

CKString WriteHeaders(CKString const& contentType, KCloudUserToken const* token, CKString const& fileName) {
    using KelvoUtilities::SafeFormatString;
    CKString lines = SafeFormatString("User-Agent: %hs", KHttp::kDriverAgent);
    if (!contentType.IsEmpty()) lines += SafeFormatString("\r\nContent-Type: %s", HeaderText(contentType));
    lines += SafeFormatString("\r\nAccept: application/xml\r\nAccept-Language: %s",
                              TextResourceLoader::GetCurrentUserUILanguage());
    if (token) lines += SafeFormatString("\r\nAuthorization: %s", HeaderText(token->GetUserTokenData()));
    lines += SafeFormatString("\r\nAppid: %s", GetApplicationId());
    if (!fileName.IsEmpty()) lines += SafeFormatString("\r\nFilename: %s", HeaderText(fileName));
    return lines;
}

}  // namespace drv
