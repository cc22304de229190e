// Text, the formatter, and what an exception carries.
#include <gtest/gtest.h>

#include "base/exception.h"
#include "base/threadstorage.h"

namespace drv {

TEST(CKString, KeepsWhatNarrowAndWideTextSay) {
    for (char const* text : {"", "plain", "Größe", "漢字", "\xf0\x9f\x96\xa8 printer"})
        EXPECT_EQ(CKString(text).ToUtf8(), text);
    // Lengths count UTF-16 units, and a character beyond the first 65,536 takes two of them.
    EXPECT_EQ(CKString("\xf0\x9f\x96\xa8").GetLength(), 2);
    EXPECT_EQ(CKString(u"a\xd800z").ToUtf8(), "a\xef\xbf\xbdz") << "a lone surrogate";
    // The byte that never occurs in UTF-8 and the sequence that breaks off at the end each become
    // one replacement character.
    EXPECT_EQ(CKString("a\xffz\xc3").ToUtf8(), "a\xef\xbf\xbdz\xef\xbf\xbd") << "bytes that are not UTF-8";
    // The cast picks the constructor for narrow text, which must take a null pointer as empty
    // text.
    EXPECT_TRUE(CKString(static_cast<char const*>(nullptr)).IsEmpty());
}

TEST(CKString, CutsAtAnyPosition) {
    CKString const text("media-size");
    EXPECT_EQ(text.Left(5), "media");
    // Counts and positions beyond the end are cut to the length, and a negative count gives
    // nothing.
    EXPECT_EQ(text.Left(99), text);
    EXPECT_EQ(text.Right(4), "size");
    EXPECT_EQ(text.Right(-1), "");
    EXPECT_EQ(text.Mid(6), "size");
    EXPECT_EQ(text.Mid(6, 2), "si");
    EXPECT_EQ(text.Mid(99), "");
    EXPECT_EQ(text.Find("size"), 6);
    // The search starts at position 2 and so passes over the "e" at 1. The result still counts
    // from the beginning of the text.
    EXPECT_EQ(text.Find(u'e', 2), 9);
    EXPECT_EQ(text.ReverseFind(u'i'), 7);
    EXPECT_EQ(text.Find("none"), CKString::kNotFound);
    EXPECT_EQ(CKString(" \t a b \n").Trim(), "a b");
}

TEST(CKString, TokenizeKeepsEmptyTokens) {
    // Three separators make four tokens, also where nothing stands between or behind them. Empty
    // text is therefore one empty token.
    EXPECT_EQ(CKString("a//b/").Tokenize(u'/'), (std::vector<CKString>{"a", "", "b", ""}));
    EXPECT_EQ(CKString("").Tokenize(u'/'), std::vector<CKString>{""});
}

TEST(CKString, ComparesLettersOfAllAlphabetsWithoutCase) {
    EXPECT_EQ(CKString("ÄRGER Σ").CompareNoCase("ärger σ"), 0);
    EXPECT_LT(CKString("a").CompareNoCase("B"), 0);
    // With case the code units decide, and "a" (97) comes after "B" (66).
    EXPECT_GT(CKString("a").Compare("B"), 0);
}

TEST(CKString, ReplacesEveryPart) {
    CKString text("aaa-a");
    // The search goes on behind what was put in: the first two letters become three, and the
    // single "a" left before the dash is no match. Searching the new text again would never end.
    EXPECT_EQ(text.Replace("aa", "aaa"), 1);
    EXPECT_EQ(text, "aaaa-a");
    EXPECT_EQ(text.Replace("a", ""), 5);
    EXPECT_EQ(text.Replace("", "b") + text.Replace("a", "b"), 0);
    EXPECT_EQ(text, "-");
    // The text is its own argument here, so it must not be changed while it is still being
    // searched for.
    EXPECT_EQ(text.Replace(text, ""), 1);
    EXPECT_EQ(text, "");
}

TEST(SafeFormatString, WritesEveryConversion) {
    using KelvoUtilities::SafeFormatString;
    // A long counts as 32 bits here, as does the unsigned one below, where 1 << 32 leaves 0. With
    // the platform's 64 bits, -1 would have sixteen digits.
    EXPECT_EQ(SafeFormatString("%ld (0x%lx)", -1, -1), "-1 (0xffffffff)");
    EXPECT_EQ(SafeFormatString("%.5d%s", 164, "letter"), "00164letter");
    // The width includes the sign, so -42 gets two zeros to fill five places.
    EXPECT_EQ(SafeFormatString("[%5d|%-5d|%05d|%X]", -42, 42, -42, 0xbeef), "[  -42|42   |-0042|BEEF]");
    EXPECT_EQ(SafeFormatString("%hs %s %c%%", "narrow", CKString("wide"), u'c'), "narrow wide c%");
    EXPECT_EQ(SafeFormatString("%lu %llu", 1LL << 32, 1LL << 32), "0 4294967296");
    EXPECT_EQ(SafeFormatString("%-33s|", "left"), "left                             |");
    // The text given for a number, the missing second argument and the lone percent sign all print
    // nothing, which leaves the two spaces between them.
    EXPECT_EQ(SafeFormatString("%ld %s %", "text for a number"), "  ") << "what does not fit prints nothing";
}

TEST(KelvoException, CarriesWhereItWasThrownAndInWhichContexts) {
    // Each such object puts its context on the stack of this thread and takes it off when it goes
    // out of scope.
    ExecutionContextLifetime const outer({31553, "TransactionManager::UndoLastTransaction"});
    try {
        ExecutionContextLifetime const inner({7, "Inner"});
        Throw<ExceptionUnknownKeyRequest>("Dictionary::Find", "the key");
    } catch (KelvoException const& caught) {
        EXPECT_STREQ(caught.GetFunction(), "Dictionary::Find");
        EXPECT_EQ(caught.GetMessage(), "the key");
        EXPECT_NE(std::string(caught.what()).find("ExceptionUnknownKeyRequest: the key in Dictionary::Find"),
                  std::string::npos);
        // The inner context has already ended when the handler runs, so the exception must carry a
        // copy of the stack from the moment of the throw. The outermost context comes first.
        ASSERT_EQ(caught.GetContextStack().GetContexts().size(), 2u);
        EXPECT_EQ(caught.GetContextStack().GetContexts()[0].id, 31553u);
    }
    EXPECT_EQ(UtilitiesDllPerThreadStorage::GetExecutionContextStack().GetContexts().size(), 1u);
}

}  // namespace drv
