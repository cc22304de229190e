// The capabilities document: what a printer can do, the settings that it starts with and those that it has.
// Each of these is a part of the document. Printers describe themselves with it, and files keep the
// descriptions of printers and of papers.
//
//   <kcap ...>
//     <capabilities-attributes> ...
//     <default-settings-attributes> ...
//
// What a printer answers when it is asked (EKCAP_KSDF) has no such parts: settings and capabilities stand
// side by side, and only those that were asked for.
#pragma once

#include "datamodel/translators/xml/attributetranslatorforxml.h"

namespace drv {

enum KcapContentsOfInterestEnum : std::int32_t {
    EKCAP_DRIVER = 1,
    EKCAP_PRINTER = 2,
    EKCAP_PRINTER_STOCKS = 3,
    EKCAP_USER_STOCKS = 4,
    EKCAP_KSDF = 5,
};

enum KcapFullyPopulateOnImportEnum : std::int32_t {
    EKCAP_FULLY_POPULATE_ON_IMPORT = 20,
    EKCAP_DO_NOT_FULLY_POPULATE_ON_IMPORT = 21,
};

class KcapTranslator final : public AttributeTranslatorForXml {
public:
    // Where the parts belong. All must outlive the translator.
    struct Destinations {
        Settings& capabilities;
        Settings& defaults;
        Settings& supplementalDefaults;
        Settings& printerDefaults;
        Settings& currentSettings;
    };
    // What the printer was asked. If nothing is said here, the document may tell.
    struct Question {
        ValueId operation;
        std::vector<CKString> requestedNames;
    };

    // With special pages, the exceptions and inserts among the defaults are written page by page.
    KcapTranslator(KcapContentsOfInterestEnum contents, Destinations const& destinations,
                   KcapFullyPopulateOnImportEnum population, Question question = {},
                   SpecialPagesServices const* specialPages = nullptr);

private:
    struct Part {
        char const* category;
        Settings& settings;
        std::unique_ptr<AttributeFilter> filter;
    };

    void ExportToDomDocument(KelvoDomDocument& document) const override;
    void ImportDomTreeIntoDestinations(XmlDomElement const& root, DriverVersionAttributes const& version,
                                       ImportOptions const& options) override;
    std::vector<Part> GetParts() const;
    std::optional<std::vector<Part>> GetRequestedParts(DriverVersionAttributes const& version) const;
    bool AreDefaults(Part const& part) const {
        return !AreCapabilities(part) && &part.settings != &destinations_.currentSettings;
    }
    bool AreCapabilities(Part const& part) const { return &part.settings == &destinations_.capabilities; }
    VraxContextConversionBehaviorEnum GetContexts(Part const& part) const {
        return AreCapabilities(part) ? E_ALLOW_ONLY_XXX_ON_IMPORT_AND_ONLY_XXX_CONTEXT_ON_EXPORT
                                     : E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS;
    }

    KcapContentsOfInterestEnum const contents_;
    Destinations const destinations_;
    KcapFullyPopulateOnImportEnum const population_;
    Question const question_;
};

}  // namespace drv
