/*
 * Reads relationships from XML, either from a document in memory or from the content of a file,
 * and hands them one by one to a RelationshipReader bound to the destination. The in-memory path
 * parses the document as a whole before the first relationship is read; the stream path takes the
 * entries in front of a fault and then reports it. Both run inside Try, which turns failures into
 * false and, where asked, a message. Relationships are handed over as they are met, so a later
 * failure doesn't take back earlier ones.
 */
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

[[noreturn]] void Fail(char const* function, CKString const& mistake) {
    Throw<ExceptionXMLConstraintFileParseFailed>(function, mistake);
}
CKString GetPlace(std::string_view document, std::size_t offset) {
    return KelvoUtilities::SafeFormatString("%d: ", GetLineNumber(document, offset));
}
void CheckName(std::string_view document, XmlElementView const& element) {
    if (element.GetName() != kRelationship)
        Fail("XmlConstraintServices::CheckName", GetPlace(document, element.GetOffset()) + "the element \"" +
                                                     CKString(element.GetName()) + "\" isn't known");
}

void ReadDocument(ByteBuffer const& document, RelationshipReader& reader) {
    MicrosoftXmlParser parser("ConstraintParser", false);
    parser.parse(document.getLpbyte(), document.size());
    XmlElementView const root(parser.getDocument().GetDocumentElement());
    if (!root.FindAttribute("version"))
        Fail("XmlConstraintServices::ReadDocument", "1: there is no attribute \"version\"");
    for (XmlElementView const& child : root.GetChildren()) {
        // Comments come as children too; without this line CheckName would refuse a document
        // because of one.
        if (child.GetName() == XmlElementView::kComment) continue;
        CheckName(document.View(), child);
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
bool Try(Read read, CKString* mistake = nullptr) {
    try {
        return read();
    } catch (ExceptionXMLConstraintVersionMismatch const&) {
        // Handlers are tried from the top, so this one stays ahead of the broader ones. A version
        // mismatch thus leaves the import as an exception and isn't flattened into false.
        throw;
    } catch (ExceptionXMLConstraintFileParseFailed const& failure) {
        if (mistake) *mistake = failure.GetMessage();
    } catch (std::exception const& failure) {
        if (mistake) *mistake = failure.what();
    }
    return false;
}

}  // namespace

bool XmlConstraintServices::ImportXmlConstraints(ByteBuffer const& document) const {
    if (document.empty()) return false;
    RelationshipReader reader(
        destination_, {.isStream = false, .areBadContextsSkipped = AreBadContextsSkipped()}, document.View());
    return Try([&] {
        ReadDocument(document, reader);
        return false;
    });
}

bool XmlConstraintServices::ImportXmlConstraints(CKString const& path, CKString* mistake) const {
    auto const document = platform::ReadFile(platform::PathFromText(path.View()));
    if (document && ImportXmlStream(*document, mistake)) return true;
    if (mistake)
        *mistake =
            path + ":" +
            (document ? *mistake + "; what stands from there on doesn't count" : " there is no such file");
    return false;
}

bool XmlConstraintServices::ImportXmlStream(std::string_view document, CKString* mistake) const {
    RelationshipReader reader(destination_, {.isStream = true, .areBadContextsSkipped = true}, document);
    auto const read = [&] {
        XmlEntries const entries(document);
        // An empty root name isn't refused here. Without entries and without a fault, such content
        // counts as read.
        if (!entries.GetRootName().empty() && entries.GetRootName() != kRoot)
            Fail("XmlConstraintServices::ImportXmlStream", "1: the root isn't \"" + CKString(kRoot) + "\"");
        for (XmlElementView const& entry : entries.GetEntries()) {
            CheckName(document, entry);
            reader.Read(entry);
        }
        // Asked after the loop, so the entries in front of the fault have already been read when
        // it is reported.
        if (auto const& fault = entries.GetFault())
            Fail("XmlConstraintServices::ImportXmlStream",
                 GetPlace(document, fault->offset) + "from here on this is no XML");
        return true;
    };
    return Try(read, mistake);
}

}  // namespace drv
