// How the messages of the cloud-print service are written: XML with lines of HTTP headers.
#pragma once

#include "communications/commdll/services/cloudmessages.h"

namespace drv {

// What the service has told so far.
struct CloudReplies {
    KCloudAPIResponse step;
    KCloudUserToken token;
    KCloudAPIJob job;
    std::vector<KCloudAPIJobPart> jobParts;
    std::vector<KCloudAPIMimeType> supportedTypes;
};

enum class CloudReply { kNone, kStep, kToken, kJob, kJobParts, kConfiguration, kError };

// Puts a reply where it belongs and says what it was. An element that it lacks leaves what is there; a step,
// a token and the lists are replaced as a whole. An error, and what is no message or a damaged one, becomes
// the step's alert; the one before it has gone in any case.
CloudReply ReadCloudReply(ByteBuffer const& reply, CloudReplies& replies);

// What a person has entered. His e-mail address goes under its name when no field has that name.
ByteBuffer WriteAnswer(KCloudAPIResponse const& answer, CKString const& emailName, CKString const& email);
ByteBuffer WriteNewJob(CKString const& jobName);

inline constexpr char const* kXmlContent = "application/xml; charset=utf-8";

// A request that brings nothing has no content type, one for a job has the token, and one that brings a file
// its name.
CKString WriteHeaders(CKString const& contentType = {}, KCloudUserToken const* token = nullptr,
                      CKString const& fileName = {});

}  // namespace drv
