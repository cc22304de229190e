/*
 * Converts between syntax numbers, their keywords, the kinds of attribute values and the sets that
 * hold several of them. Most answers come from one constant table, searched from the top: Find
 * goes from number to row, GetSimpleSyntaxEnum from keyword to number, and GetLeafSyntax from a
 * set back to its element. The first match wins, so moving a row can change results. Nothing here
 * is modified after it is built, so calls need no particular order.
 */
#include "datamodel/attributes/vraxsyntax.h"

#include <string_view>

namespace drv {

namespace {

struct Syntax {
    VraxSyntaxEnum number;
    std::string_view keyword;
    VraxSyntaxEnum setOf;  // a set of such values
};

// The syntaxes that are no typed sets. Where rows share a keyword or a set, these lead back to the first.
// clang-format off
constexpr Syntax kSimpleSyntaxes[] = {
    {EVRAX_INTEGER,          "integer",        EVRAX_1SETOF_INTEGER},
    {EVRAX_KEYWORD,          "keyword",        EVRAX_1SETOF_KEYWORD},
    {EVRAX_BOOLEAN,          "boolean",        EVRAX_1SETOF_KEYWORD},
    {EVRAX_ENUM,             "enum",           EVRAX_1SETOF_ENUM},
    {EVRAX_TEXT,             "text",           EVRAX_1SETOF_TEXT},
    {EVRAX_NAME,             "name",           EVRAX_1SETOF_NAME},
    {EVRAX_URI,              "uri",            EVRAX_1SETOF_URI},
    {EVRAX_RANGE,            "rangeOfInteger", EVRAX_1SETOF_RANGE},
    {EVRAX_MIMEMEDIA,        "mimeMediaType",  EVRAX_1SETOF_MIMEMEDIA},
    {EVRAX_RESOLUTION,       "resolution",     EVRAX_1SETOF_RESOLUTION},
    {EVRAX_OCTETSTRING,      "octetString",    EVRAX_1SETOF_OCTETSTRING},
    {EVRAX_DATETIME,         "dateTime",       EVRAX_1SETOF_DATETIME},
    {EVRAX_DIMENSION,        "integer",        EVRAX_1SETOF_DIMENSION},
    {EVRAX_RANGEOFDIMENSION, "rangeOfInteger", EVRAX_1SETOF_RANGEOFDIMENSION},
    {EVRAX_KEYWORD_OR_NAME,  "",               EVRAX_1SETOF_KEYWORD_OR_NAME},
    {EVRAX_COLLECTION,       "collection",     EVRAX_1SETOF_COLLECTION},
    {EVRAX_1SETOF,           "1setOf",         EVRAX_1SETOF_KEYWORD},
};
// clang-format on

Syntax const* Find(VraxSyntaxEnum number) {
    for (auto const& syntax : kSimpleSyntaxes)
        if (syntax.number == number) return &syntax;
    // Typed sets and EVRAX_NO_SYNTAX have no row, and callers take null as the sign of that.
    return nullptr;
}

VraxSyntaxEnum GetSimpleSyntaxEnum(std::string_view keyword) {
    // Without this check an empty text would match the row of EVRAX_KEYWORD_OR_NAME, whose keyword
    // is empty.
    if (keyword.empty()) return EVRAX_NO_SYNTAX;
    // The text "integer" yields EVRAX_INTEGER and never EVRAX_DIMENSION, whose row comes later.
    for (auto const& syntax : kSimpleSyntaxes)
        if (syntax.keyword == keyword) return syntax.number;
    return EVRAX_NO_SYNTAX;
}

}  // namespace

VraxSyntax::VraxSyntax(CKString const& keyword) : VraxSyntax(std::string_view(keyword.ToUtf8())) {}
VraxSyntax::VraxSyntax(std::string_view keyword) : syntax_(GetSimpleSyntaxEnum(keyword)) {}

bool VraxSyntax::IsValidSyntaxString(CKString const& keyword) {
    return VraxSyntax(keyword) != EVRAX_NO_SYNTAX;
}

// The output is written on failure too, and then holds EVRAX_NO_SYNTAX.
bool VraxSyntax::IsValidSyntaxString(CKString const& keyword, VraxSyntaxEnum& syntax) {
    syntax = VraxSyntax(keyword).GetSyntaxEnum();
    return syntax != EVRAX_NO_SYNTAX;
}

VraxSyntax VraxSyntax::GetUsualSyntax(AttributeValueEnum kind) noexcept {
    switch (kind) {
        case AVTE_INTEGER:
            return EVRAX_INTEGER;
        case AVTE_DIMENSION:
            return EVRAX_DIMENSION;
        case AVTE_STRING:
            return EVRAX_TEXT;
        case AVTE_BOOLEAN:
            return EVRAX_BOOLEAN;
        case AVTE_RANGEOFINTEGER:
            return EVRAX_RANGE;
        case AVTE_RANGEOFDIMENSION:
            return EVRAX_RANGEOFDIMENSION;
        case AVTE_RESOLUTION:
            return EVRAX_RESOLUTION;
        case AVTE_LISTOFVALUES:
            return EVRAX_1SETOF;
        case AVTE_LISTOFATTRIBUTES:
            return EVRAX_COLLECTION;
        case AVTE_BYTES:
            return EVRAX_OCTETSTRING;
        case AVTE_DATETIME:
            return EVRAX_DATETIME;
        // Options end up here, since they are written as keywords.
        default:
            return EVRAX_KEYWORD;
    }
}

std::string_view VraxSyntax::GetKeyword() const noexcept {
    auto const* syntax = Find(syntax_);
    return syntax ? syntax->keyword : "";
}

// A syntax with a row of its own comes back unchanged, EVRAX_1SETOF included. EVRAX_1SETOF_KEYWORD
// stands in three rows and gives EVRAX_KEYWORD, so a boolean turned into its set and back becomes
// a keyword.
VraxSyntax VraxSyntax::GetLeafSyntax() const noexcept {
    if (Find(syntax_)) return *this;
    for (auto const& syntax : kSimpleSyntaxes)
        if (syntax.setOf == syntax_) return syntax.number;
    return EVRAX_KEYWORD;
}

// Reduces a set to its element first, so EVRAX_1SETOF_KEYWORD_OR_NAME also ends as a plain name or
// keyword.
VraxSyntax VraxSyntax::GetSimpleSyntax(bool nameWhenKeywordOrName) const noexcept {
    auto const leaf = GetLeafSyntax();
    if (leaf != EVRAX_KEYWORD_OR_NAME) return leaf;
    return nameWhenKeywordOrName ? EVRAX_NAME : EVRAX_KEYWORD;
}

// Ask this of an element. A typed set has no row and gets the fallback, whatever it holds.
VraxSyntax VraxSyntax::Get1setOfSyntax() const noexcept {
    auto const* syntax = Find(syntax_);
    return syntax ? syntax->setOf : EVRAX_1SETOF_KEYWORD;
}

// EVRAX_KEYWORD_OR_NAME answers false, so reduce it with GetSimpleSyntax before asking.
bool VraxSyntax::RequiresVraxSpacePreserve() const noexcept {
    return syntax_ == EVRAX_TEXT || syntax_ == EVRAX_NAME || syntax_ == EVRAX_1SETOF_NAME ||
           syntax_ == EVRAX_1SETOF_TEXT;
}

}  // namespace drv
