#include "communications/commdll/snmp/requests.h"

#include <atomic>
#include <cstring>
#include <memory_resource>
#include <random>

#include "base/ckstring.h"
#include "communications/commdll/socket.h"

namespace drv {

namespace {

std::string Narrow(std::u16string_view ascii) { return {ascii.begin(), ascii.end()}; }

// The identifiers of a list as the encoder takes them. Those of a usual status query fit on the stack.
class NarrowIdentifiers {
public:
    explicit NarrowIdentifiers(CSimpleOIDList const& list) {
        texts_.reserve(list.GetSize() + 1);
        for (std::uint32_t i = 0; i < list.GetSize(); ++i) {
            std::u16string_view const identifier = list[i]->identifier;
            auto* const text = static_cast<char*>(memory_.allocate(identifier.size() + 1, 1));
            *std::copy(identifier.begin(), identifier.end(), text) = 0;
            texts_.push_back(text);
        }
        texts_.push_back(nullptr);
    }

    char const* const* Get() const noexcept { return texts_.data(); }

private:
    std::array<std::byte, 4096> space_;
    std::pmr::monotonic_buffer_resource memory_{space_.data(), space_.size()};
    std::pmr::vector<char const*> texts_{&memory_};
};

CSNMPWrapper::Out Buffer(std::uint8_t* buffer, std::int32_t capacity) {
    return {buffer, static_cast<std::size_t>(capacity)};
}

std::int32_t Built(std::int32_t length) {
    if (length <= 0) CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_REQUEST_NOT_BUILT);
    return length;
}

std::int32_t BadResponse() {
    CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_BAD_RESPONSE);
    return -1;
}

// The identifier of a reply's value, as text.
struct ReplyIdentifier {
    explicit ReplyIdentifier(SnmpReply const& reply) { reply.CopyIdentifier(text, sizeof text); }

    bool operator==(std::u16string_view other) const {
        return std::equal(other.begin(), other.end(), text, text + std::strlen(text));
    }

    char text[SimpleOID::kIdentifierUnits] = "";
};

// The tag, or -1 when it is one that no item can hold.
std::int32_t StoreValue(SnmpReply const& reply, SimpleOID& item) {
    item.type = reply.GetType();
    switch (item.type) {
        case kSnmpInteger:
        case kSnmpCounter32:
        case kSnmpGauge32:
        case kSnmpTimeTicks:
            item.length = reply.CopyValue(&item.number, sizeof item.number);
            return item.type;
        case kSnmpOctetString:
        case kSnmpObjectIdentifier: {
            char bytes[CKSocket::kLargestDatagram + 1];
            std::int32_t const count = reply.CopyValue(bytes, sizeof bytes);
            item.SetTextFromBytes({bytes, static_cast<std::size_t>(std::max(count, 0))});
            return item.type;
        }
        default:
            return BadResponse();
    }
}

CSNMPAttributes ValueToSet(SimpleOID const& item) {
    CSNMPAttributes value{Narrow(item.identifier), item.type};
    auto const length = static_cast<std::size_t>(std::max(item.length, 0));
    if (item.type == kSnmpInteger) {
        bool const isWide = item.length == 2 || item.length == 4;
        value.number = isWide ? item.number : item.number & 0xff;
    } else if (item.type == kSnmpObjectIdentifier) {
        value.bytes = Narrow(item.text);
    } else if (item.text[0]) {
        value.bytes = item.GetTextAsBytes();
    } else {  // data that was put into the number
        value.bytes.assign(reinterpret_cast<char const*>(&item.number), std::min(length, sizeof item.number));
    }
    return value;
}

}  // namespace

std::int32_t CSNMPUtilBase::NewRequestId() {
    // The first one differs in each process: replies that a process left behind mean nothing to the next.
    static std::atomic<std::uint32_t> last{std::random_device{}()};
    return requestId_ = static_cast<std::int32_t>(++last & 0x7fffffff);
}

std::optional<std::int32_t> CSNMPUtilBase::RefuseReply(SnmpReply const& reply,
                                                       std::int32_t* requestId) const {
    if (!reply.IsGood()) return BadResponse();
    if (requestId)
        *requestId = reply.GetRequestId();
    else if (reply.GetRequestId() != requestId_)
        return 0;
    return {};
}

std::int32_t CSimpleSNMP::RefuseReplyWithoutValues(SnmpReply const& reply, std::int32_t refused) {
    for (std::uint32_t i = 0; i < list_->GetSize() && reply.IsNoSuchName(); ++i)
        (*list_)[i]->type = kSnmpNull;
    return refused;
}

std::int32_t CSimpleSNMP::BuildRequest(std::uint8_t* buffer, std::int32_t capacity) {
    return list_->GetSize() == 1 ? BuildGet(buffer, capacity) : Built(0);
}

std::int32_t CSimpleSNMP::BuildGet(std::uint8_t* buffer, std::int32_t capacity) {
    return Built(wrapper_.BuildGetRequestMulti(Buffer(buffer, capacity), wrapper_.getPublicCommunityName(),
                                               NarrowIdentifiers(*list_).Get(), NewRequestId()));
}

std::int32_t CSimpleSNMP::ParseResponse(std::string_view datagram, std::int32_t* requestId) {
    if (datagram.empty()) return 0;
    SnmpReply reply(datagram);
    if (auto const refused = RefuseReply(reply, requestId)) return RefuseReplyWithoutValues(reply, *refused);
    std::int32_t result = 0;
    for (std::uint32_t i = 0; i < list_->GetSize(); ++i) {
        SimpleOID& item = *(*list_)[i];
        bool const isAnswer = reply.Next() && ReplyIdentifier(reply) == item.identifier;
        result = isAnswer ? StoreValue(reply, item) : BadResponse();
    }
    return result;
}

CSimpleGetNextSNMP::CSimpleGetNextSNMP(char16_t const* startIdentifier, CSimpleOIDList* list)
    : CSimpleSNMP(list), start_(startIdentifier ? Narrow(startIdentifier) : "") {}

std::int32_t CSimpleGetNextSNMP::BuildRequest(std::uint8_t* buffer, std::int32_t capacity) {
    std::string from = start_;
    if (list_->GetSize() == 1 && (*list_)[0]->identifier[0]) from = Narrow((*list_)[0]->identifier);
    if (start_.empty()) start_ = from;
    if (from.empty()) return Built(0);
    return Built(wrapper_.BuildGetNextRequest(Buffer(buffer, capacity), wrapper_.getPublicCommunityName(),
                                              from.c_str(), NewRequestId()));
}

std::int32_t CSimpleGetNextSNMP::ParseResponse(std::string_view datagram, std::int32_t* requestId) {
    SnmpReply reply(datagram);
    if (auto const refused = RefuseReply(reply, requestId)) return RefuseReplyWithoutValues(reply, *refused);
    std::int32_t result = 0;
    for (std::uint32_t i = 0; i < list_->GetSize(); ++i) {
        SimpleOID& item = *(*list_)[i];
        item = SimpleOID(item.identifier);
        if (!reply.Next()) return BadResponse();
        item.SetIdentifier(CKString(ReplyIdentifier(reply).text).View());
        result = StoreValue(reply, item);
    }
    return result;
}

std::int32_t CSetMultiSNMP::BuildRequest(std::uint8_t* buffer, std::int32_t capacity) {
    CSNMPAttributesArray values;
    for (std::uint32_t i = 0; i < list_->GetSize(); ++i) values.push_back(ValueToSet(*(*list_)[i]));
    return Built(wrapper_.BuildSetRequestMulti(Buffer(buffer, capacity), wrapper_.getPrivateCommunityName(),
                                               values, NewRequestId()));
}

std::int32_t CSetMultiSNMP::ParseResponse(std::string_view datagram, std::int32_t* requestId) {
    SnmpReply reply(datagram);
    if (RefuseReply(reply, requestId)) return 0;
    for (std::uint32_t i = 0; i < list_->GetSize(); ++i) {
        std::string const wanted = Narrow((*list_)[i]->identifier);
        if (!reply.Next() || !std::strstr(ReplyIdentifier(reply).text, wanted.c_str())) return 0;
    }
    return 1;
}

}  // namespace drv
