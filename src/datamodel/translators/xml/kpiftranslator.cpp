#include "datamodel/translators/xml/kpiftranslator.h"

#include "base/format.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/translators/xml/kpifcategories.h"
#include "datamodel/translators/xml/kpifparseexception.h"

namespace drv {

namespace {

constexpr char const* kCategories[] = {KpifCategories::kOperation, KpifCategories::kJobTemplate,
                                       KpifCategories::kClientDefaults};

constexpr XmlDocumentKind kKpif{
    .driverData = DriverVersionAttributes::KODD_KPIF,
    .emptyDocument =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n"
        "<!DOCTYPE kpif SYSTEM \"kpif-v02082.dtd\">\r\n"
        "<kpif version=\"1.0\" vrax-version=\"2.07\" xml:lang=\"en-US\"></kpif>",
    .categories = kCategories,
    .indentation = "\t",
    .hasEmptyLists = false,
    .hasEmptyTexts = false,
};

constexpr tagFeatureEnum kClientDefaults = FeatureNamed(KpifCategories::kClientDefaults);

}  // namespace

KpifTranslator::KpifTranslator(ICapabilitiesIntegrator const& capabilities,
                               SpecialPagesServices const& specialPages,
                               std::unique_ptr<AttributeFilter> filter, Settings& settings)
    : AttributeTranslatorForXml(std::move(filter), settings, kKpif, &specialPages),
      capabilities_(capabilities) {}

XmlDomElement KpifTranslator::GetParentNode(KelvoDomDocument& document, SettingId const& setting) const {
    XmlDomElement const root = AttributeTranslatorForXml::GetParentNode(document, setting);
    if (setting.GetAttributeIdType() != AttributeId::kFeature) return root;
    if (capabilities_.IsSupported(FeatureIdWithContext(kClientDefaults), setting.GetFeatureEnum()))
        return document.GetOrCreateParentElement(
            document.GetOrCreateParentElement(root, KpifCategories::kJobTemplate),
            KpifCategories::kClientDefaults);
    CKString const name = setting.GetAsVraxString();
    char const* const category = FindKpifCategory(name.ToUtf8());
    if (!category)
        throw KpifParseException(
            KpifParseException::kUnwritable, "KpifTranslator::GetParentNode",
            KelvoUtilities::SafeFormatString("job ticket: there is no place for \"%s\"", name));
    return document.GetOrCreateParentElement(root, category);
}

}  // namespace drv
