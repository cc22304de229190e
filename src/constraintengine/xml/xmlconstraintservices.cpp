#include "constraintengine/xml/xmlconstraintservices.h"

#include "base/exception.h"
#include "base/registrykey.h"
#include "base/xml.h"
#include "constraintengine/xml/relationshipreader.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr std::string_view kRoot = "inter-attribute-relationships";
constexpr std::string_view kRelationship = "inter-attribute-relationship";

[[noreturn]] void Fail(char const* function) { Throw<ExceptionXMLConstraintFileParseFailed>(function); }

void ReadDocument(ByteBuffer const& document, RelationshipReader& reader) {
    MicrosoftXmlParser parser("ConstraintParser", false);
    parser.parse(document.getLpbyte(), document.size());
    XmlElementView const root(parser.getDocument().GetDocumentElement());
    if (!root.FindAttribute("version")) Fail("XmlConstraintServices::ReadDocument");
    for (XmlElementView const& child : root.GetChildren()) {
        if (child.GetName() == XmlElementView::kComment) continue;
        if (child.GetName() != kRelationship) Fail("XmlConstraintServices::ReadDocument");
        reader.Read(child);
    }
}

// Whether contexts that name no setting are passed over. A registry that can't be used says nothing.
bool AreBadContextsSkipped() {
    try {
        RegistryKey const machine(RegistryRoot::kLocalMachine);
        return RegistryKey(machine, "Software\\Kelvo")
                   .GetLongValue("XmlConstraintDontThrowParseException", 0) != 0;
    } catch (ExceptionRegistryRequest const&) {
        return false;
    }
}

// Whether all could be read. Only a file of a version that can't be read at all is told to the caller.
template <class Read>
bool Try(Read read) {
    try {
        return read();
    } catch (ExceptionXMLConstraintVersionMismatch const&) {
        throw;
    } catch (std::exception const&) {
        return false;
    }
}

}  // namespace

bool XmlConstraintServices::ImportXmlConstraints(ByteBuffer const& document) const {
    if (document.empty()) return false;
    RelationshipReader reader(destination_,
                              {.isStream = false, .areBadContextsSkipped = AreBadContextsSkipped()});
    return Try([&] {
        ReadDocument(document, reader);
        return false;
    });
}

bool XmlConstraintServices::ImportXmlConstraints(CKString const& path) const {
    auto const document = platform::ReadFile(platform::PathFromText(path.View()));
    return document && ImportXmlStream(*document);
}

bool XmlConstraintServices::ImportXmlStream(std::string_view document) const {
    RelationshipReader reader(destination_, {.isStream = true, .areBadContextsSkipped = true});
    return Try([&] {
        XmlEntries const entries(document);
        if (!entries.GetRootName().empty() && entries.GetRootName() != kRoot)
            Fail("XmlConstraintServices::ImportXmlStream");
        for (XmlElementView const& entry : entries.GetEntries()) {
            if (entry.GetName() != kRelationship) Fail("XmlConstraintServices::ImportXmlStream");
            reader.Read(entry);
        }
        return !entries.GetFault();
    });
}

}  // namespace drv
