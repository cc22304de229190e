// Constraints that a product or an administrator states in XML. A file may also withdraw constraints. What is
// wrong with one relationship costs that one and those behind it; the ones before it stay.
#pragma once

#include "base/bytebuffer.h"
#include "constraintengine/xml/conditionbuilder.h"

namespace drv {

class XmlConstraintServices {
public:
    explicit XmlConstraintServices(ConstraintDestination const& destination) : destination_(destination) {}

    // A document in memory. The answer is always false.
    bool ImportXmlConstraints(ByteBuffer const& document) const;
    // A file. False when there is none, or something is wrong with it, which is told as "path:12: ...". One
    // that is cut off inside a relationship just lacks that one.
    bool ImportXmlConstraints(CKString const& path, CKString* mistake = nullptr) const;
    // The content of such a file. A mistake is told as "12: ...".
    bool ImportXmlStream(std::string_view document, CKString* mistake = nullptr) const;

private:
    ConstraintDestination const destination_;
};

}  // namespace drv
