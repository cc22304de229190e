/*
 * Checks how VraxSyntax reads a keyword, writes it back, and moves between the syntax of a set and
 * that of its elements. Where there is no answer of its own, the class falls back to a fixed
 * syntax instead of failing, and the tables pin these fallbacks.
 */
#include "datamodel/attributes/vraxsyntax.h"

#include <gtest/gtest.h>

namespace drv {

TEST(VraxSyntax, ReadsExactKeywordsOnly) {
    struct Case {
        char const* keyword;
        VraxSyntaxEnum syntax;
    };
    for (auto const& c :
         {Case{"integer", EVRAX_INTEGER}, Case{"rangeOfInteger", EVRAX_RANGE}, Case{"1setOf", EVRAX_1SETOF},
          Case{"collection", EVRAX_COLLECTION}, Case{"dateTime", EVRAX_DATETIME},
          Case{"Integer", EVRAX_NO_SYNTAX}, Case{"integer ", EVRAX_NO_SYNTAX}, Case{"", EVRAX_NO_SYNTAX}}) {
        // Starts as something else than EVRAX_NO_SYNTAX, to show that a failed reading overwrites
        // it too.
        auto syntax = EVRAX_TEXT;
        EXPECT_EQ(VraxSyntax::IsValidSyntaxString(c.keyword, syntax), c.syntax != EVRAX_NO_SYNTAX)
            << c.keyword;
        EXPECT_EQ(syntax, c.syntax) << c.keyword;
        EXPECT_EQ(VraxSyntax(CKString(c.keyword)), c.syntax) << c.keyword;
    }
}

TEST(VraxSyntax, ReducesToTheSyntaxOfOneElementAndRaisesToASet) {
    struct Case {
        VraxSyntaxEnum syntax;
        char const* keyword;
        VraxSyntaxEnum leaf, simple, setOf;
    };
    // clang-format off
    for (auto const& c : {
             // The leaf takes away the set, and the simple syntax also settles a choice:
             // EVRAX_1SETOF_KEYWORD_OR_NAME has the leaf EVRAX_KEYWORD_OR_NAME and becomes
             // EVRAX_KEYWORD, or EVRAX_NAME when true is passed. What has no set of its own is
             // raised to EVRAX_1SETOF_KEYWORD, and so is what is a set already.
             Case{EVRAX_DIMENSION,              "integer", EVRAX_DIMENSION,       EVRAX_DIMENSION,  EVRAX_1SETOF_DIMENSION},
             Case{EVRAX_BOOLEAN,                "boolean", EVRAX_BOOLEAN,         EVRAX_BOOLEAN,    EVRAX_1SETOF_KEYWORD},
             Case{EVRAX_KEYWORD_OR_NAME,        "",        EVRAX_KEYWORD_OR_NAME, EVRAX_KEYWORD,    EVRAX_1SETOF_KEYWORD_OR_NAME},
             Case{EVRAX_1SETOF,                 "1setOf",  EVRAX_1SETOF,          EVRAX_1SETOF,     EVRAX_1SETOF_KEYWORD},
             Case{EVRAX_1SETOF_KEYWORD,         "",        EVRAX_KEYWORD,         EVRAX_KEYWORD,    EVRAX_1SETOF_KEYWORD},
             Case{EVRAX_1SETOF_KEYWORD_OR_NAME, "",        EVRAX_KEYWORD_OR_NAME, EVRAX_KEYWORD,    EVRAX_1SETOF_KEYWORD},
             Case{EVRAX_1SETOF_COLLECTION,      "",        EVRAX_COLLECTION,      EVRAX_COLLECTION, EVRAX_1SETOF_KEYWORD},
             Case{EVRAX_NO_SYNTAX,              "",        EVRAX_KEYWORD,         EVRAX_KEYWORD,    EVRAX_1SETOF_KEYWORD}}) {
        // clang-format on
        auto const syntax = VraxSyntax(c.syntax);
        EXPECT_EQ(syntax.GetSyntaxString(), c.keyword) << c.syntax;
        EXPECT_EQ(syntax.GetLeafSyntax(), c.leaf) << c.syntax;
        EXPECT_EQ(syntax.GetSimpleSyntax(false), c.simple) << c.syntax;
        EXPECT_EQ(syntax.Get1setOfSyntax(), c.setOf) << c.syntax;
    }
    EXPECT_EQ(VraxSyntax(EVRAX_1SETOF_KEYWORD_OR_NAME).GetSimpleSyntax(true), EVRAX_NAME);
}

TEST(VraxSyntax, KeepsWhiteSpaceOfTextsAndNames) {
    // Goes by number, so a syntax that is added between the two ends is checked as well, and has
    // to be listed below if it keeps its space.
    for (int number = EVRAX_INTEGER; number <= EVRAX_NO_SYNTAX; ++number) {
        auto const syntax = VraxSyntaxEnum{number};
        EXPECT_EQ(VraxSyntax(syntax).RequiresVraxSpacePreserve(),
                  number == 405 || number == 406 || number == 421 || number == 423)
            << number;
    }
}

}  // namespace drv
