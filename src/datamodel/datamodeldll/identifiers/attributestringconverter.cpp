/*
 * Reads setting paths from text, taking each segment first as a feature's name and then as an item
 * number, and tells helper attributes from others by the ending after the last dot.
 */
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"

#include "base/number.h"

namespace drv {

namespace {

// Path checksums keep 20 bits of an item's number; a larger one would equal another item.
constexpr std::uint32_t kItemLimit = 1u << 20;

std::optional<std::uint32_t> ReadItemNumber(CKString const& digits) {
    auto const number = WholeNumberFromText(digits);
    // An empty optional compares less than any number, so text that is no number comes back empty
    // by the first branch.
    return number < kItemLimit ? number : std::nullopt;
}

}  // namespace

bool AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(CKString const& text,
                                                                             FeatureIdWithContext& path) {
    path.Clear();
    for (CKString const& segment : text.Tokenize(u'/')) {
        if (auto const feature = FeatureId::Find(segment)) {
            path.PushFeature(*feature);
        } else if (auto const item = ReadItemNumber(segment)) {
            path.PushListOfValuesItemId(ListOfValuesItemId(*item));
        } else {
            path.Clear();
            return false;
        }
    }
    return true;
}

bool AttributeStringConverter::IsHelperAttribute(CKString const& name) {
    int const dot = name.ReverseFind(u'.');
    // A dot in first place has no name before it, so ".helper" is refused.
    if (dot < 1) return false;
    CKString const ending = name.Mid(dot + 1);
    return ending == "helper" || ending == "alias";
}

}  // namespace drv
