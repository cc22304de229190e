// Replies of devices in SNMP version 1.
#include "communications/commdll/snmp/requests.h"

using namespace drv;

namespace {

// The list is made anew for each kind of request, so what one leaves in it can't reach the next.
template <class Request>
void Read(std::string_view datagram) {
    CSimpleOIDList list;
    for (char16_t const* identifier : {u"1.3.6.1.2.1.1.2.0", u"1.3.6.1.2.1.1.5.0", u"1.3.6.1.2.1.43.5.1"})
        list.AddOID(identifier)->type = kSnmpInteger;
    std::int32_t id;
    Request(&list).ParseResponse(datagram, &id);
}

}  // namespace

// The same bytes go through each reader in turn. Results are ignored: what counts is that reading
// comes to an end without a crash.
extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string_view const datagram(reinterpret_cast<char const*>(data), size);
    Read<CSimpleMultiSNMP>(datagram);
    Read<CSetMultiSNMP>(datagram);
    CSimpleOIDList list;
    list.AddOID(u"1.3.6.1.2.1.1.2.0");
    std::int32_t id;
    CSimpleGetNextSNMP(nullptr, &list).ParseResponse(datagram, &id);
    char text[40];
    // One index at the start, one a little further on, and one that short datagrams have nothing
    // for.
    for (std::uint32_t index : {0, 2, 1000}) {
        CSNMPWrapper::ResponseType(datagram, index, &id, text, sizeof text);
        CSNMPWrapper::ResponseData(datagram, index, text, sizeof text);
    }
    CSNMPWrapper::RequestId(datagram);
    return 0;
}
