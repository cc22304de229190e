// Replies of devices that are asked about their fax address book, in clear and encrypted.
#include "communications/commdll/services/faxcommand.h"

using namespace drv;

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string_view const response(reinterpret_cast<char const*>(data), size);
    BlowFish const cipher("examples");
    for (auto const* used : {static_cast<BlowFish const*>(nullptr), &cipher}) {
        if (FaxReply const reply(response, kHowManyEntries, used); reply.IsGood()) reply.GetNumberOfEntries();
        if (FaxReply const reply(response, kWhichEntries, used); reply.IsGood()) reply.GetEntries(200);
        if (FaxReply const reply(response, kIsPasscodeRequired, used); reply.IsGood())
            reply.IsPasscodeRequired();
    }
    return 0;
}
