// Operations of this library answer with status codes. Why one failed is kept for the thread that called
// it, until it is read or the thread's next failure:
//   SKError error;
//   if (!transaction.ExecuteOneOID(address, &item)) CErrorMap::GetInstance().GetErrorObj(error);
#pragma once

#include <cstdint>

namespace drv {

// The library's own codes. All other codes are the system's (see platform/errors.h).
enum CommError : std::uint32_t {
    COMM_ERROR_BAD_RESPONSE = 14000,       // a reply that can't be decoded, or that answers something else
    COMM_ERROR_REQUEST_NOT_BUILT = 14002,  // the request doesn't fit into a packet
    COMM_ERROR_INVALID_ADDRESS = 14003,    // not a dotted IPv4 address
    COMM_ERROR_NO_SOCKET = 14004,          // nothing can be sent on a socket that was never opened
    COMM_ERROR_TIMEOUT = 14005,            // no reply in time
};

struct SKError {
    static constexpr int kTextUnits = 260;

    std::uint32_t code;
    char16_t text[kTextUnits];  // the system's text for the code, ended by a zero; empty when it has none
};

// One for the process; what it keeps belongs to the calling thread.
class CErrorMap {
public:
    static CErrorMap& GetInstance();

    void SetErrorCode(std::uint32_t code);   // 0 clears what was kept
    void GetErrorObj(SKError& error);        // hands out each failure once
    bool GetErrorCode(std::uint32_t& code);  // the same without its text; false when nothing has failed
    bool HasTimedOut();                      // the same for those who only want to know whether it was that

private:
    CErrorMap() = default;
};

// For objects that record the system's last error as their own.
class CErrorBase {
public:
    virtual ~CErrorBase() = default;
    std::uint32_t SetCode();  // the code that it has kept
};

}  // namespace drv
