// The file autoconfig.txt of a printer's description (see base/product.h): which objects of the printer tell
// what is installed in it, and what the answers mean. Fields end with ";":
//
//   ACF_VALUE_CONTAINS_MAP;1.3.6.1.4.1.32473.9.1.0;installable-duplex-unit-actual;
//   default;not-installed      the setting, unless an answer says something else
//   1;installed                an answer that contains "1" says this
//   end
//
// An entry for a feature "*VARTray*" keeps its answer under that name, and other entries may have the name in
// their object identifiers. One that is UNSPECIFIED ends them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/ckstring.h"

namespace drv {

struct SimpleOID;

// How an entry asks, and how it looks at the answers. EQUALS, too, is content with a part of the answer.
enum AutoConfigMatchEnum : std::int32_t {
    ACF_VALUE_EQUALS_MAP = 0,  // one object
    ACF_VALUE_CONTAINS_MAP = 1,
    ACF_SEQUENCE_EQUALS = 2,  // all below an identifier; each match takes the place of the one before
    ACF_SEQUENCE_CONTAINS = 3,
    ACF_SEQUENCE_CONTAINS_OID = 4,             // looks at the identifiers, not at the values
    ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH = 5,  // a later answer counts only if it matches an earlier line
};

class AutoConfigInfo {
public:
    struct Pair {
        CKString deviceValue, setting;
    };

    AutoConfigMatchEnum matchType = ACF_VALUE_EQUALS_MAP;
    CKString identifier;
    CKString feature;
    std::vector<Pair> pairs;
    CKString result;  // the setting; first the default, empty when there is none
    bool isUnanswered = false;

    bool IsWalk() const noexcept { return matchType >= ACF_SEQUENCE_EQUALS; }
    bool HasResult() const;
    void Match(SimpleOID const& answer);

    // The name that is kept, or that an identifier has in it: from "*VAR" to the last "*". Empty without one.
    static CKString GetVariable(CKString const& text);

private:
    std::size_t lastMatch_ = static_cast<std::size_t>(-1);  // in the pairs
};

// Entries that don't end are left out. A line "model-default;MODEL;SETTING" holds for the model that is
// given; without one there are no such lines.
std::vector<AutoConfigInfo> ReadAutoConfigMapping(std::string_view text, CKString const& model);

// What is wrong in the file, for the one who writes it, as "autoconfig.txt:7: there is no setting duplex".
std::vector<std::string> FindMistakesInAutoConfigMapping(std::string_view text, std::string const& fileName);

}  // namespace drv
