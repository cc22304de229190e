// Numbers, lengths, times and setting paths that come as text: what was understood reads back the same.
#include <cmath>
#include <cstdlib>

#include "base/dimension.h"
#include "base/time.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"

using namespace drv;

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    CKString const text(std::string_view(reinterpret_cast<char const*>(data), size));
    Number const number(text);
    // Text that is no number must still not give NaN, which would be unequal even to itself in the
    // comparisons below.
    if (std::isnan(number.GetDoubleValue())) std::abort();
    for (int const decimals : {0, 3, 20}) number.GetStringValue(decimals);
    // A double holds at least 15 decimal digits. Below 1e9 there are 9 before the point and 3
    // behind it, so 12 in all, and rounding can't disturb them.
    if (std::abs(number.GetDoubleValue()) < 1e9 &&
        Number(number.GetStringValue(3)).GetStringValue(3) != number.GetStringValue(3))
        std::abort();
    // Goes one past kMicrometre, to try a unit number beyond this range too.
    for (int unit = kInch; unit <= kMicrometre + 1; ++unit)
        Dimension(text, static_cast<UnitsEnum>(unit)).GetStringValue(kMillimetre, 2);

    UtcTime time, sameTime;
    if (time.SetWithIso8601String(text) &&
        !(sameTime.SetWithIso8601String(time.GetAsIso8601String()) && sameTime == time))
        std::abort();

    FeatureIdWithContext path;
    bool const isPath = AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(text, path);
    // A refused text must leave the path as it was made.
    if (!isPath && !(path == FeatureIdWithContext())) std::abort();
    return 0;
}
