#include "communications/commdll/lasterror.h"

#include <algorithm>
#include <utility>

#include "platform/errors.h"

namespace drv {

namespace {
constinit thread_local std::uint32_t lastCode = 0;
}

CErrorMap& CErrorMap::GetInstance() {
    static CErrorMap instance;
    return instance;
}

void CErrorMap::SetErrorCode(std::uint32_t code) { lastCode = code; }

bool CErrorMap::GetErrorCode(std::uint32_t& code) {
    code = std::exchange(lastCode, 0);
    return code != 0;
}

bool CErrorMap::HasTimedOut() {
    std::uint32_t code = 0;
    return GetErrorCode(code) && code == COMM_ERROR_TIMEOUT;
}

void CErrorMap::GetErrorObj(SKError& error) {
    GetErrorCode(error.code);
    auto const text = platform::SystemErrorText(error.code);
    auto const units = std::min<std::size_t>(text.size(), SKError::kTextUnits - 1);
    std::copy_n(text.data(), units, error.text);
    error.text[units] = 0;
}

std::uint32_t CErrorBase::SetCode() {
    std::uint32_t const code = platform::LastSystemError();
    CErrorMap::GetInstance().SetErrorCode(code);
    return code;
}

}  // namespace drv
