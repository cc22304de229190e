// The job ticket: the settings of one print job, as the printer takes them and as files keep them. The filter
// says which of the two.
//
//   <kpif ...>
//     <kpif-operation-attributes> ...
//     <job-template-attributes> ...
//       <client-default-attributes-col> ...
//
// A printer may take some settings as defaults, which give way to what the printed document asks for. These
// stand in the last element. Writing throws KpifParseException for a setting that has no place in tickets.
#pragma once

#include "datamodel/translators/xml/attributetranslatorforxml.h"

namespace drv {

class ICapabilitiesIntegrator;

class KpifTranslator final : public AttributeTranslatorForXml {
public:
    // All must outlive the translator.
    KpifTranslator(ICapabilitiesIntegrator const& capabilities, SpecialPagesServices const& specialPages,
                   std::unique_ptr<AttributeFilter> filter, Settings& settings);

private:
    XmlDomElement GetParentNode(KelvoDomDocument& document, SettingId const& setting) const override;

    ICapabilitiesIntegrator const& capabilities_;
};

}  // namespace drv
