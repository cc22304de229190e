// The document in which a printer says what is restricted for a user.
#pragma once

#include "datamodel/translators/xml/attributetranslatorforxml.h"

namespace drv {

class CbrTranslator final : public AttributeTranslatorForXml {
public:
    explicit CbrTranslator(Settings& restrictions);  // which must outlive the translator

private:
    void ImportDomTreeIntoDestinations(XmlDomElement const& root, DriverVersionAttributes const& version,
                                       ImportOptions const& options) override;
};

}  // namespace drv
