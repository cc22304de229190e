// The document in which a printer says what is restricted for a user.
#pragma once

#include "datamodel/translators/xml/attributetranslatorforxml.h"

namespace drv {

class CbrTranslator final : public AttributeTranslatorForXml {
public:
    explicit CbrTranslator(Settings& restrictions);  // which must outlive the translator

    // Times in a reply follow the printer's clock as it was then. One that is kept for later starts needs a
    // note of when it came. False, with nothing changed, when it is no reply at all. For any thread.
    static bool NoteArrival(ByteBuffer& reply);
    // Of the imported reply. One without a note has just come.
    UtcTime const& GetArrival() const noexcept { return arrival_; }

private:
    void ImportDomTreeIntoDestinations(XmlDomElement const& root, DriverVersionAttributes const& version,
                                       ImportOptions const& options) override;

    UtcTime arrival_;
};

}  // namespace drv
