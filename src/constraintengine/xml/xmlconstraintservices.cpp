#include "constraintengine/xml/xmlconstraintservices.h"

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
    ConstraintElement element(memory, memory.Keep(node.GetName().ToUtf8()), 0);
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

    void StartElement(std::string_view prefixedName, Attributes const& attributes,
                      std::size_t offset) override {
        std::string_view const name = WithoutPrefix(prefixedName);
        if (!hasRoot_) {
            if (name != kRoot) Fail("RelationshipStream::StartElement");
            hasRoot_ = true;
            return;
        }
        if (open_.empty() && name != kRelationship) Fail("RelationshipStream::StartElement");
        auto& siblings = open_.empty() ? relationships_ : open_.back()->children;
        open_.push_back(&siblings.emplace_back(memory_, name, offset));
        open_.back()->attributes.assign(attributes.begin(), attributes.end());
        hasText_ = std::find(std::begin(kElementsWithText), std::end(kElementsWithText), name) !=
                   std::end(kElementsWithText);
    }
    void EndElement(std::string_view) override {
        if (open_.empty()) return;  // the root
        hasText_ = false;
        open_.pop_back();
        if (!open_.empty()) return;
        reader_.Read(relationships_.front());
        relationships_.clear();
        memory_.Reuse();
    }
    void Text(std::string_view piece) override {
        if (hasText_) open_.back()->text += piece;
    }

private:
    RelationshipReader& reader_;
    bool hasRoot_ = false;
    bool hasText_ = false;  // the innermost one, until the end of an element in it
    ConstraintElementMemory memory_;
    std::pmr::list<ConstraintElement> relationships_{memory_.Get()};  // the one that is being read
    std::vector<ConstraintElement*> open_;                            // from it to the innermost one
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
        RelationshipStream relationships(reader);
        return !ReadXmlStream(document, relationships);
    });
}

}  // namespace drv
