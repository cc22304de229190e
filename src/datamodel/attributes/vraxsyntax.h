// The syntax of a setting in the attribute schema, as the "syntax" attribute of an exported element names it.
// A value that any thread may hold.
#pragma once

#include "base/ckstring.h"
#include "datamodel/attributes/datamodelids.h"

namespace drv {

class VraxSyntax {
public:
    constexpr VraxSyntax(VraxSyntaxEnum syntax) noexcept : syntax_(syntax) {}
    explicit VraxSyntax(CKString const& keyword);  // EVRAX_NO_SYNTAX when the text is no keyword
    explicit VraxSyntax(std::string_view keyword);

    static VraxSyntax GetUsualSyntax(AttributeValueEnum kind) noexcept;  // of such a value

    // Keywords are compared exactly.
    static bool IsValidSyntaxString(CKString const& keyword);
    static bool IsValidSyntaxString(CKString const& keyword, VraxSyntaxEnum& syntax);

    constexpr VraxSyntaxEnum GetSyntaxEnum() const noexcept { return syntax_; }

    // Lengths are written as integers. Syntaxes that are reduced before they are written have no keyword:
    // an empty text.
    std::string_view GetKeyword() const noexcept;
    CKString GetSyntaxString() const { return CKString(GetKeyword()); }
    CKString GetSimpleSyntaxString(bool) const { return GetSyntaxString(); }

    VraxSyntax GetLeafSyntax() const noexcept;  // of one element
    VraxSyntax GetSimpleSyntax(bool nameWhenKeywordOrName) const noexcept;
    VraxSyntax Get1setOfSyntax() const noexcept;

    // Whether white space is part of the value.
    bool RequiresVraxSpacePreserve() const noexcept;

    static CKString GetDebugDisplayString(VraxSyntaxEnum syntax) { return GetDebugName(syntax); }
    CKString GetDumpDisplayString(bool) const { return GetDebugName(syntax_); }
    void Dump() const {}

    friend constexpr bool operator==(VraxSyntax const&, VraxSyntax const&) noexcept = default;

private:
    VraxSyntaxEnum syntax_;
};

}  // namespace drv
