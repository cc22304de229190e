/*
 * Checks the error record that CErrorMap keeps for a thread and the keyed container CKelvoMap. The
 * error tests set a code, directly or from errno through CErrorBase, then take it back with
 * ReadLastError; as taking it empties the record, the order of the reads matters.
 */
#include <gtest/gtest.h>

#include <cerrno>
#include <thread>

#include "communications/commdll/kelvomap.h"
#include "communications/commdll/lasterror.h"
#include "platform/errors.h"

namespace drv {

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
    // The record belongs to the thread that set it, so this one finds 0; join makes its read come
    // before the one below.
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
    for (int lost : {ECONNRESET, EPIPE}) {  // which of them comes is a matter of moments
        errno = lost;
        EXPECT_EQ(CErrorBase().SetCode(), 10054u);
    }
}

TEST(KelvoMap, OwnsItsValuesAndOrdersTexts) {
    CKelvoMap<char16_t const*, std::string, CompareTCHAR> map;
    auto first = std::make_unique<std::string>("first"), second = std::make_unique<std::string>("second");
    // Two arrays with the same text, so a match proves that the map compares contents and not
    // pointers.
    std::u16string const key = u"ab", sameKey = u"ab";
    EXPECT_TRUE(map.InsertItem(key.c_str(), first.release()));
    EXPECT_FALSE(map.InsertItem(sameKey.c_str(), second.get())) << "it stays the caller's";
    EXPECT_EQ(*map.GetItem(sameKey.c_str()), "first");
    EXPECT_EQ(map.GetItem(u"abc"), nullptr);
    map.RemoveAll();
    EXPECT_EQ(map.GetItem(u"ab"), nullptr);
    CompareTCHAR const isBefore;
    EXPECT_TRUE(isBefore(u"ab", u"abc"));
    EXPECT_FALSE(isBefore(u"b", u"a"));
    // As a signed number FFFF would be -1 and come before a.
    EXPECT_TRUE(isBefore(u"a", u"\xFFFF")) << "units have no sign";
}

}  // namespace drv
