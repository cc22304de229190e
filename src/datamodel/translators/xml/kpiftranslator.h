// The job ticket: the settings of one print job, as the printer takes them and as files keep them. The filter
// says which of the two.
//
//   <kpif ...>
//     <kpif-operation-attributes> ...
//     <job-template-attributes> ...
//       <client-default-attributes-col> ...
//
// A printer may take some settings as defaults, which give way to what the printed document asks for. These
// stand in the last element. A setting that has no place in tickets is left out, which writing reports on the
// standard error stream.
//
// Reading is one change for the user, of which all observers have heard in the end. What the printer can't do
// stays in the settings: FeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings corrects that, with
// ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION, as paper that is only named must hear of it.
#pragma once

#include "datamodel/translators/xml/attributetranslatorforxml.h"

namespace drv {

class DataModelFeatureServices;

class KpifTranslator final : public AttributeTranslatorForXml {
public:
    // For the current settings of a model, which must outlive the translator.
    KpifTranslator(DataModelFeatureServices& services, std::unique_ptr<AttributeFilter> filter);

private:
    XmlDomElement GetParentNode(KelvoDomDocument& document, SettingId const& setting) const override;
    bool IsOnTopLevel(SettingId const& setting) const override { return FindCategory(setting) != nullptr; }
    void ImportDomTreeIntoDestinations(XmlDomElement const& root, DriverVersionAttributes const& version,
                                       ImportOptions const& options) override;

    char const* FindCategory(SettingId const& setting) const;  // null when it has no place in tickets

    DataModelFeatureServices& services_;
};

}  // namespace drv
