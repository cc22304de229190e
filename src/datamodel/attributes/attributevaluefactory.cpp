/*
 * Maps a kind number known at run time to a new object of the matching class and hands it to the
 * caller as sole owner.
 */
#include "datamodel/attributes/attributevaluefactory.h"

#include "base/exception.h"
#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

std::unique_ptr<AttributeValue> AttributeValueFactory::CreateAttributeValue(AttributeValueEnum type) {
    switch (type) {
        case AVTE_OPTION:
            return std::make_unique<OptionValue>();
        case AVTE_INTEGER:
            return std::make_unique<IntegerValue>();
        case AVTE_DIMENSION:
            return std::make_unique<DimensionValue>();
        case AVTE_STRING:
            return std::make_unique<StringValue>();
        case AVTE_BOOLEAN:
            return std::make_unique<BooleanValue>();
        case AVTE_RANGEOFINTEGER:
            return std::make_unique<RangeOfIntegerValue>();
        case AVTE_RANGEOFDIMENSION:
            return std::make_unique<RangeOfDimensionValue>();
        case AVTE_PAGESIZE:
            return std::make_unique<PageSizeValue>();
        case AVTE_RESOLUTION:
            return std::make_unique<ResolutionValue>();
        case AVTE_LISTOFVALUES:
            return std::make_unique<ListOfValues>();
        case AVTE_LISTOFATTRIBUTES:
            return std::make_unique<ListOfAttributes>();
        case AVTE_BYTES:
            return std::make_unique<BytesValue>();
        case AVTE_DATETIME:
            return std::make_unique<DateTimeValue>();
        // Named here instead of being left to a default label, so that a compiler which checks
        // switches over enumerations can point out a kind added later without a case.
        case AVTE_UNSPECIFIED:
            break;
    }
    // Reached through the break above and by a number that matches no case. No return follows, so
    // Throw must not come back.
    Throw<ExceptionUnhandledSyntax>("AttributeValueFactory::CreateAttributeValue");
}

}  // namespace drv
