/*
 * Converts scalar values from and to text. The constructors read the parts of a value from
 * strings; GetAsVraxString writes them, several parts joined by x and lengths in hundredths of a
 * millimetre; DescribeContent makes a text for dumps. The small helpers at the top keep the number
 * formats in one place.
 */
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

namespace {

CKString Text(std::int32_t number) { return Number(number).GetStringValue(); }
// 210 mm is written as 21000.
CKString Text(Dimension const& length) { return length.GetStringValue(kHundredthMillimetre); }

// The whole number that the text begins with.
std::int32_t ReadInteger(CKString const& text) { return Number(text).GetIntValue(0); }

// Wraps a conversion that fills a buffer, so that BytesValue can use it in its initialiser.
ByteBuffer ReadBytes(CKString const& hexadecimalText) {
    ByteBuffer bytes;
    ByteBuffer::ConvertHexBinaryStringToByteBuffer(hexadecimalText, bytes);
    return bytes;
}

}  // namespace

IntegerValue::IntegerValue(CKString const& text) : ScalarValue(Number(text).GetIntValue()) {}

CKString IntegerValue::GetAsVraxString() const { return Text(GetValue()); }

CKString DimensionValue::GetAsVraxString() const { return Text(GetValue()); }

// Text that equals none of these four, empty text included, gives false.
BooleanValue::BooleanValue(CKString const& text)
    : ScalarValue(text == "true" || text == "TRUE" || text == "1" || text == "yes") {}

RangeOfIntegerValue::RangeOfIntegerValue(CKString const& lower, CKString const& upper)
    : RangeOfIntegerValue(ReadInteger(lower), ReadInteger(upper)) {}

CKString RangeOfIntegerValue::GetAsVraxString() const {
    return KelvoUtilities::SafeFormatString("%ldx%ld", GetLowerBound(), GetUpperBound());
}

CKString RangeOfIntegerValue::GetUpperBoundAsVraxString() const { return Text(GetUpperBound()); }

CKString RangeOfIntegerValue::DescribeContent(bool verbose) const {
    // Borrows the text of RangeOfInteger, so that both dump alike, as in (1, 99).
    return RangeOfInteger(GetLowerBound(), GetUpperBound()).GetDumpDisplayString(verbose);
}

CKString RangeOfDimensionValue::GetAsVraxString() const {
    return KelvoUtilities::SafeFormatString("%sx%s", Text(GetLowerBound()), Text(GetUpperBound()));
}

CKString RangeOfDimensionValue::GetUpperBoundAsVraxString() const { return Text(GetUpperBound()); }

CKString RangeOfDimensionValue::DescribeContent(bool verbose) const {
    return RangeOfDimension(GetLowerBound(), GetUpperBound()).GetDumpDisplayString(verbose);
}

bool PageSizeValue::Assign(AttributeValue const& other) {
    // Must come before Cast, which relies on the type; on false nothing has changed.
    if (other.GetAttributeValueType() != AVTE_PAGESIZE) return false;
    CopyFrom(Cast(other));
    return true;
}

CKString PageSizeValue::GetAsVraxString() const {
    // A sheet of 210 by 297 mm gives 21000x29700, width first.
    return KelvoUtilities::SafeFormatString("%sx%s", Text(GetWidth()), Text(GetLength()));
}

CKString PageSizeValue::DescribeContent(bool) const {
    auto const text = [](Dimension const& length) {
        return length.GetStringValue(kMillimetre, 2, kRounding, false, true);
    };
    return KelvoUtilities::SafeFormatString("(%s,%s) in millimeters", text(GetWidth()), text(GetLength()));
}

// A unit number other than UNITS_DPCM, such as 7, becomes UNITS_DPI, so text can't bring in a
// third unit.
ResolutionValue::ResolutionValue(CKString const& crossFeed, CKString const& feed, CKString const& units)
    : ResolutionValue(ReadInteger(crossFeed), ReadInteger(feed),
                      ReadInteger(units) == UNITS_DPCM ? UNITS_DPCM : UNITS_DPI) {}

CKString ResolutionValue::GetAsVraxString() const {
    // 600 by 300 dots per inch gives 600x300x3: the unit goes out as its number, which the
    // constructor above reads back.
    return KelvoUtilities::SafeFormatString("%ldx%ldx%ld", GetCrossFeedValue(), GetFeedValue(), GetUnits());
}

CKString ResolutionValue::GetCrossFeedValueAsVraxString() const { return Text(GetCrossFeedValue()); }
CKString ResolutionValue::GetFeedValueAsVraxString() const { return Text(GetFeedValue()); }
CKString ResolutionValue::GetUnitsAsVraxString() const { return Text(GetUnits()); }

CKString ResolutionValue::DescribeContent(bool) const {
    // The feed direction comes first here, unlike in GetAsVraxString: the same value reads (300,
    // 600, UNITS_DPI).
    return KelvoUtilities::SafeFormatString("(%ld, %ld, %hs)", GetFeedValue(), GetCrossFeedValue(),
                                            GetUnitsName(GetUnits()));
}

BytesValue::BytesValue(CKString const& hexadecimalText) : ScalarValue(ReadBytes(hexadecimalText)) {}

CKString BytesValue::GetAsVraxString() const {
    return ByteBuffer::ConvertByteBufferToHexBinaryString(GetValue());
}

void DateTimeValue::SetWithIso8601String(CKString const& text) {
    // Works on a copy that starts from the present time; the value itself changes in one step,
    // through SetValue.
    UtcTime time = GetValue();
    time.SetWithIso8601String(text);
    SetValue(time);
}

}  // namespace drv
