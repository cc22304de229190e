#include "datamodel/translators/xml/attributetranslatorforxml.h"

#include "base/simplefile.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "datamodel/translators/xml/xmloutputcallbacks.h"

namespace drv {

namespace {

bool HasDocumentType(std::string_view document) { return document.find("<!DOCTYPE") != document.npos; }

}  // namespace

void AttributeTranslatorForXml::ExportToBuffer(ByteBuffer& buffer, XmlEncodingEnum encoding,
                                               bool isIndented) const {
    ExecutionContextLifetime const context({31628, "AttributeTranslatorForXml::ExportToBuffer"});
    try {
        KelvoDomDocument document(kind_.emptyDocument);
        ExportToDomDocument(document);
        if (isIndented) document.Indent(kind_.indentation);
        if (encoding == E_EACH_LINE_STARTS_WITH_KCPT_PJL_COMMENT) {
            XmlOutputEscapedKcptBufferCallback output(buffer);
            document.Write(output);
        } else {
            XmlOutputBufferCallback output(buffer);
            document.Write(output);
        }
    } catch (ExceptionXml const& error) {
        throw KpifParseException(KpifParseException::kUnwritable, "AttributeTranslatorForXml::ExportToBuffer",
                                 error.GetMessage());
    }
}

void AttributeTranslatorForXml::ExportFile(CKString const& path, XmlEncodingEnum encoding,
                                           bool isIndented) const {
    ByteBuffer buffer;
    ExportToBuffer(buffer, encoding, isIndented);
    SimpleFile(path).WriteTheFile(buffer);
}

void AttributeTranslatorForXml::ImportFromBuffer(ByteBuffer const& buffer, SourceOfTranslatorDataEnum source,
                                                 ImportListOfValuesActionEnum action) {
    constexpr char const* kFunction = "AttributeTranslatorForXml::ImportFromBuffer";
    ExecutionContextLifetime const context({31628, kFunction});
    MicrosoftXmlParser parser("settings", false);
    try {
        parser.parse(buffer.getLpbyte(), buffer.size());
    } catch (ExceptionXml const& error) {
        throw KpifParseException(KpifParseException::kUnreadable, kFunction, error.GetMessage());
    }
    if (parser.getDocument().HasDocumentType() && !HasDocumentType(kind_.emptyDocument))
        throw KpifParseException(KpifParseException::kUnreadable, kFunction,
                                 "settings: a document of this kind has no document type");
    XmlDomElement const root = parser.getDocument().GetDocumentElement();
    if (!root.Exists())
        throw KpifParseException(KpifParseException::kNoDocumentElement, kFunction,
                                 "settings: no document element");

    ImportDomTreeIntoDestinations(root, CollectVersionInformationFromDomTree(root), {source, action});
}

void AttributeTranslatorForXml::ExportToDomDocument(KelvoDomDocument& document) const {
    XmlSettingsWriter(settings_, GetAttributeFilter(), document.GetXmlDomDocument(),
                      {.hasEmptyLists = kind_.hasEmptyLists,
                       .hasEmptyTexts = kind_.hasEmptyTexts,
                       .specialPages = specialPages_})
        .ExportSettings([&](SettingId const& setting) { return GetParentNode(document, setting); });
}

void AttributeTranslatorForXml::ImportDomTreeIntoDestinations(XmlDomElement const& root,
                                                              DriverVersionAttributes const& version,
                                                              ImportOptions const& options) {
    SingleSettingsImportState import(settings_, GetAttributeFilter(), options);
    XmlSettingsReader reader(import, kind_.categories, E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS);
    reader.LimitTopLevel([&](SettingId const& setting) { return IsOnTopLevel(setting); });
    reader.ImportDomTree(root);
    import.Complete();
    Report(import, version);
}

void AttributeTranslatorForXml::Report(SingleSettingsImportState& import,
                                       DriverVersionAttributes const& version) {
    if (auto* const upgrades = import.GetSettings().GetTranslatorUpgradeServices())
        upgrades->SetImportedDriverVersionAttributes(version);
    import.Report();
}

void AttributeTranslatorForXml::ImportFile(CKString const& path, SourceOfTranslatorDataEnum source,
                                           ImportListOfValuesActionEnum action) {
    ByteBuffer buffer;
    SimpleFile(path).ReadTheFile(buffer);
    ImportFromBuffer(buffer, source, action);
}

// Who wrote the document, and what he was asked for.
DriverVersionAttributes AttributeTranslatorForXml::CollectVersionInformationFromDomTree(
    XmlDomElement root) const {
    ExecutionContextLifetime const context(
        {31647, "AttributeTranslatorForXml::CollectVersionInformationFromDomTree"});
    // Replies name apart what the sender doesn't know. It becomes an attribute like the others.
    XmlDomNode const unsupported = root.FindNamedChildElementNodeRecursive("unsupported-attributes", 0)
                                       .FindNamedChildElementNodeRecursive("requested-attributes", 0);
    if (unsupported.GetFirstChild().Exists()) {
        XmlDomElement list = root.AppendChildElement("kdrv-unsupported-requested-attributes");
        list.SetAttribute(XmlVocabulary::kSyntax, VraxSyntax(EVRAX_1SETOF).GetSyntaxString());
        for (auto name = unsupported.GetFirstChild(); name.Exists(); name = name.GetNextSibling())
            list.AppendChild(name.Clone());
    }

    // A tree of its own, without upgrade services: they hear of the import itself.
    FeatureChangeObserverManager changes("AttributeTranslatorForXml FCOM for Version Info");
    Settings attributes(SettingsContext(SETTINGS_TEMP,
                                        {.changes = changes, .policies = settings_.GetFeaturePolicies()},
                                        IOECONTEXT_INCLUSIVE));
    DriverVersionAttributeFilter const filter(settings_.GetFeaturePolicies(), kind_.driverData,
                                              IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    SingleSettingsImportState import(attributes, filter, {});
    XmlSettingsReader(import, kind_.categories, E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS).ImportDomTree(root);
    import.Finish();
    return DriverVersionAttributes(attributes, kind_.driverData);
}

}  // namespace drv
