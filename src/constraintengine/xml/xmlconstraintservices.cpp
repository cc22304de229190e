#include "constraintengine/xml/xmlconstraintservices.h"

#include <fstream>
#include <sstream>

#include "base/exception.h"
#include "base/registrykey.h"
#include "base/xml.h"
#include "base/xmlstream.h"
#include "constraintengine/xml/relationshipreader.h"
#include "platform/files.h"

namespace drv {

namespace {

constexpr std::string_view kRoot = "inter-attribute-relationships";
constexpr std::string_view kRelationship = "inter-attribute-relationship";
// The others only hold the spaces that lay the file out.
constexpr std::string_view kElementsWithText[] = {"context", "value", "ui-state", "lower-bound",
                                                  "upper-bound"};

[[noreturn]] void Fail(char const* function) { Throw<ExceptionXMLConstraintFileParseFailed>(function); }

ConstraintElement ToElement(XmlDomNode const& node, ConstraintElementMemory& memory) {
    ConstraintElement element(memory, node.GetName().ToUtf8());
    element.text = node.GetTextValue().ToUtf8();
    for (auto const& [name, value] : node.GetAttributes())
        element.attributes.emplace_back(memory.Keep(name.ToUtf8()), memory.Keep(value.ToUtf8()));
    for (XmlDomNode child = node.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
        if (child.IsElement() || child.GetName() == u"#comment")
            element.children.push_back(ToElement(child, memory));
    return element;
}

void ReadDocument(ByteBuffer const& document, RelationshipReader& reader) {
    MicrosoftXmlParser parser("ConstraintParser", false);
    parser.parse(document.getLpbyte(), document.size());
    XmlDomNode const root = parser.getDocument().GetDocumentElement();
    CKString version;
    ConstraintElementMemory memory;
    if (!root.GetAttribute("version", version)) Fail("XmlConstraintServices::ReadDocument");
    for (XmlDomNode child = root.GetFirstChild(); child.Exists(); child = child.GetNextSibling()) {
        if (!child.IsElement()) continue;
        if (child.GetName().ToUtf8() != kRelationship) Fail("XmlConstraintServices::ReadDocument");
        reader.Read(ToElement(child, memory));
        memory.Reuse();
    }
}

std::string_view WithoutPrefix(std::string_view name) { return name.substr(name.rfind(':') + 1); }

// Collects each relationship, and has it read when it is complete.
class RelationshipStream final : public XmlStreamHandler {
public:
    explicit RelationshipStream(RelationshipReader& reader) : reader_(reader) {}

    void StartElement(std::string_view prefixedName, Attributes const& attributes) override {
        std::string_view const name = WithoutPrefix(prefixedName);
        if (!hasRoot_) {
            if (name != kRoot) Fail("RelationshipStream::StartElement");
            hasRoot_ = true;
            return;
        }
        if (open_.empty() && name != kRelationship) Fail("RelationshipStream::StartElement");
        ConstraintElement& element = open_.emplace_back(memory_, name);
        element.attributes.reserve(attributes.size());
        for (auto const& [attribute, value] : attributes)
            element.attributes.emplace_back(memory_.Keep(attribute), memory_.Keep(value));
        hasText_ = std::find(std::begin(kElementsWithText), std::end(kElementsWithText), name) !=
                   std::end(kElementsWithText);
    }
    void EndElement(std::string_view) override {
        if (open_.empty()) return;  // the root
        hasText_ = false;
        if (open_.size() > 1) {
            open_[open_.size() - 2].children.push_back(std::move(open_.back()));
            return open_.pop_back();
        }
        reader_.Read(open_.back());
        open_.clear();
        memory_.Reuse();
    }
    void Text(std::string_view piece) override {
        if (hasText_) open_.back().text += piece;
    }

private:
    RelationshipReader& reader_;
    bool hasRoot_ = false;
    bool hasText_ = false;  // the innermost one, until the end of an element in it
    ConstraintElementMemory memory_;
    std::vector<ConstraintElement> open_;  // from the relationship to the innermost one
};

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

bool ReadStream(std::istream& document, ConstraintDestination const& destination) {
    RelationshipReader reader(destination, {.isStream = true, .areBadContextsSkipped = true});
    return Try([&] {
        RelationshipStream relationships(reader);
        return ReadXmlStream(document, relationships);
    });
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
    std::ifstream file(platform::PathFromText(path.View()), std::ios::binary);
    return file && ReadStream(file, destination_);
}

bool XmlConstraintServices::ImportXmlStream(std::string_view document) const {
    std::istringstream stream{std::string(document)};
    return ReadStream(stream, destination_);
}

}  // namespace drv
