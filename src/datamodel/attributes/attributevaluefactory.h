// Makes values of a kind that is known at run time only.
#pragma once

#include "datamodel/attributes/attributevalue.h"

namespace drv {
namespace AttributeValueFactory {

// As the kind's default constructor makes it: lists are empty and specified, all others are not specified.
// Throws ExceptionUnhandledSyntax for AVTE_UNSPECIFIED and for numbers that are no kind.
std::unique_ptr<AttributeValue> CreateAttributeValue(AttributeValueEnum type);

}  // namespace AttributeValueFactory
}  // namespace drv
