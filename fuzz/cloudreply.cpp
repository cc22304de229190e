// Replies of the cloud-print service.
#include "communications/commdll/services/cloudformat.h"

using namespace drv;

// Parses the input as one reply into fresh CloudReplies; the result is not looked at.
extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    CloudReplies replies;
    ReadCloudReply(ByteBuffer(data, size), replies);
    return 0;
}
