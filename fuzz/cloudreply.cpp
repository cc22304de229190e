// Replies of the cloud-print service.
#include "base/exception.h"
#include "communications/commdll/services/cloudformat.h"

using namespace drv;

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    CloudReplies replies;
    try {
        ReadCloudReply(ByteBuffer(data, size), replies);
    } catch (ExceptionXml const&) {  // for a document that can't be read
    }
    return 0;
}
