#include <gtest/gtest.h>

#include <cerrno>
#include <thread>

#include "communications/commdll/lasterror.h"
#include "platform/errors.h"

inline namespace drv {

namespace {
SKError ReadLastError() {
    SKError error;
    CErrorMap::GetInstance().GetErrorObj(error);
    return error;
}
}  // namespace

TEST(LastError, IsHandedOutOnceToTheThreadThatFailed) {
    auto& errors = CErrorMap::GetInstance();
    errors.SetErrorCode(1);
    errors.SetErrorCode(platform::kTimedOut);
    std::thread([] { EXPECT_EQ(ReadLastError().code, 0u); }).join();
    auto const error = ReadLastError();
    EXPECT_EQ(error.code, 10060u);
    EXPECT_NE(error.text[0], 0) << "the system has a text for a time-out";
    EXPECT_EQ(ReadLastError().code, 0u);
}

TEST(LastError, OwnCodesHaveNoText) {
    CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_TIMEOUT);
    auto const error = ReadLastError();
    EXPECT_EQ(error.code, 14005u);
    EXPECT_EQ(error.text[0], 0);
}

TEST(LastError, RecordsTheSystemsOwn) {
    errno = ECONNREFUSED;
    EXPECT_EQ(CErrorBase().SetCode(), 10061u);
    EXPECT_EQ(ReadLastError().code, 10061u);
}

}  // namespace drv
