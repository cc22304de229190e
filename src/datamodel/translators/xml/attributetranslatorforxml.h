// Turns settings into an XML document and takes such a document back into the settings. xmlsettingswriter.h
// shows how settings stand in it; a kind of documents says what else there is.
#pragma once

#include "base/bytebuffer.h"
#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/translators/attributetranslator.h"
#include "datamodel/translators/xml/kelvodomdocument.h"
#include "datamodel/translators/xml/xmlsettingsreader.h"
#include "datamodel/translators/xml/xmlsettingswriter.h"

namespace drv {

struct XmlDocumentKind {
    DriverVersionAttributes::KindOfDriverDataEnum driverData;
    std::string_view emptyDocument;                     // what every document begins with
    std::span<std::string_view const> categories = {};  // the elements that only group settings
    char const* indentation = "  ";
    bool hasEmptyLists = true;
    bool hasEmptyTexts = true;
};

class AttributeTranslatorForXml : public AttributeTranslator {
public:
    enum XmlEncodingEnum : std::int32_t {
        E_RAW_XML_OUTPUT = 1,
        E_EACH_LINE_STARTS_WITH_KCPT_PJL_COMMENT = 2,  // for the PJL lines before the document of a job
    };

    // The settings and the kind must outlive the translator, as must the special pages: with them, exceptions
    // and inserts are written page by page.
    AttributeTranslatorForXml(std::unique_ptr<AttributeFilter> filter, Settings& settings,
                              XmlDocumentKind const& kind, SpecialPagesServices const* specialPages = nullptr)
        : AttributeTranslator(std::move(filter)),
          settings_(settings),
          kind_(kind),
          specialPages_(specialPages) {}
    virtual ~AttributeTranslatorForXml() = default;

    // These throw KpifParseException when the document can't be made or understood, and
    // ExceptionOperatingSystemFailure when the file can't be written or read.
    void ExportToBuffer(ByteBuffer& buffer, XmlEncodingEnum encoding, bool isIndented) const;  // appends it
    void ExportFile(CKString const& path, XmlEncodingEnum encoding, bool isIndented) const;
    void ImportFromBuffer(ByteBuffer const& buffer, SourceOfTranslatorDataEnum source,
                          ImportListOfValuesActionEnum action);
    void ImportFile(CKString const& path, SourceOfTranslatorDataEnum source,
                    ImportListOfValuesActionEnum action);

protected:
    SpecialPagesServices const* GetSpecialPages() const noexcept { return specialPages_; }
    // The element for a setting of the top level; missing when the document has no place for it.
    virtual XmlDomElement GetParentNode(KelvoDomDocument& document, SettingId const&) const {
        return document.GetDocumentElement();
    }
    // Whether a document of this kind may have the setting at its top level. If not, it isn't read from
    // there.
    virtual bool IsOnTopLevel(SettingId const&) const { return true; }
    // The last step of an import. `version`: who wrote the document, for those who upgrade settings.
    static void Report(SingleSettingsImportState& import, DriverVersionAttributes const& version);

    virtual void ImportDomTreeIntoDestinations(XmlDomElement const& root,
                                               DriverVersionAttributes const& version,
                                               ImportOptions const& options);

private:
    virtual void ExportToDomDocument(KelvoDomDocument& document) const;
    DriverVersionAttributes CollectVersionInformationFromDomTree(XmlDomElement root) const;

    Settings& settings_;
    XmlDocumentKind const& kind_;
    SpecialPagesServices const* const specialPages_;  // or null
};

}  // namespace drv
