// A request object turns a list of items into an SNMP version 1 request and stores the reply back into them.
// The list stays the caller's. Every request that is built gets an id of its own, so that a late reply to
// an earlier one is never taken for the answer.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "communications/commdll/snmp/codec.h"
#include "communications/commdll/snmp/simpleoid.h"

namespace drv {

class CUtilBase {
public:
    virtual ~CUtilBase() = default;

    // The length of the request. 0 or less: there is none, and the thread's last error is 14002.
    virtual std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t capacity) = 0;
    // Above 0 when the items hold the answer. 0 for the reply to another request, unless the caller takes the
    // reply's id to judge for himself. -1 for a reply without the values asked for (last error 14000).
    virtual std::int32_t ParseResponse(std::string_view datagram, std::int32_t* requestId = nullptr) = 0;
};

class CSNMPUtilBase : public CUtilBase {
public:
    explicit CSNMPUtilBase(CSimpleOIDList* list) : list_(list) {}
    CSNMPUtilBase(CSimpleOIDList* list, char const* readCommunity, char const* writeCommunity)
        : list_(list), wrapper_(readCommunity, writeCommunity) {}

    void SetCommunities(char const* read, char const* write) { wrapper_.setCommunityNames(read, write); }

protected:
    std::int32_t NewRequestId();
    // Nothing when the reply holds values for this request, else what ParseResponse answers.
    std::optional<std::int32_t> RefuseReply(SnmpReply const& reply, std::int32_t* requestId) const;

    CSimpleOIDList* list_;
    CSNMPWrapper wrapper_;

private:
    std::int32_t requestId_ = 0;  // of the request built last
};

// GET of the list's only item. When the device lacks one of the objects that it is asked for, their type is
// NULL.
class CSimpleSNMP : public CSNMPUtilBase {
public:
    using CSNMPUtilBase::CSNMPUtilBase;
    std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t capacity) override;
    std::int32_t ParseResponse(std::string_view datagram, std::int32_t* requestId = nullptr) override;

protected:
    std::int32_t BuildGet(std::uint8_t* buffer, std::int32_t capacity);                   // of all items
    std::int32_t RefuseReplyWithoutValues(SnmpReply const& reply, std::int32_t refused);  // answers `refused`
};

// GET of all items at once.
class CSimpleMultiSNMP : public CSimpleSNMP {
public:
    using CSimpleSNMP::CSimpleSNMP;
    std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t capacity) override {
        return BuildGet(buffer, capacity);
    }
};

// GETNEXT of the list's only item, or of the start identifier while that item has none.
class CSimpleGetNextSNMP : public CSimpleSNMP {
public:
    // startIdentifier: may be null.
    CSimpleGetNextSNMP(char16_t const* startIdentifier, CSimpleOIDList* list);
    std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t capacity) override;
    std::int32_t ParseResponse(std::string_view datagram, std::int32_t* requestId = nullptr) override;

private:
    std::string start_;
};

// SET of all items at once.
class CSetMultiSNMP : public CSimpleSNMP {
public:
    using CSimpleSNMP::CSimpleSNMP;
    std::int32_t BuildRequest(std::uint8_t* buffer, std::int32_t capacity) override;
    std::int32_t ParseResponse(std::string_view datagram, std::int32_t* requestId = nullptr) override;
};

}  // namespace drv
