/*
 * Holds what all kinds of value share: the dump text, the guarded change of the specified flag and
 * the checked cast to a list.
 */
#include "datamodel/attributes/attributevalue.h"

#include "base/exception.h"
#include "datamodel/attributes/listvalue.h"

namespace drv {

CKString AttributeValue::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("%s is %s", GetTypeDebugDisplayString(),
                                            isSpecified_ ? "Specified" : "Unspecified");
}

void AttributeValue::SetIsSpecified(bool isSpecified) {
    if (isSpecified && !OkToSetToSpecified()) return;
    // Lives to the closing brace, so it spans the write; a refused request returns earlier and
    // opens no change.
    TransactorChange const change(transactor_);
    isSpecified_ = isSpecified;
}

ListValue& AttributeValue::GetListValue() {
    if (!IsList()) Throw<ExceptionAttributeValueTypeMismatch>("AttributeValue::GetListValue");
    return static_cast<ListValue&>(*this);
}

ListValue const& AttributeValue::GetListValue() const {
    return const_cast<AttributeValue*>(this)->GetListValue();
}

}  // namespace drv
