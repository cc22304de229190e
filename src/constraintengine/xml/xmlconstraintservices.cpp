#include "constraintengine/xml/xmlconstraintservices.h"

#include "base/exception.h"
#include "base/registrykey.h"
#include "base/simplefile.h"
#include "base/xml.h"
#include "base/xmlstream.h"
#include "constraintengine/xml/relationshipreader.h"

namespace drv {

namespace {

constexpr std::string_view kRoot = "inter-attribute-relationships";
constexpr std::string_view kRelationship = "inter-attribute-relationship";
constexpr char16_t const* kAttributes[] = {
    u"relationship-type",
    u"attribute-name",
    u"test-value",
    u"test-ui-state",
    u"syntax",
    u"absent-page-level-attribute-resolution",
    u"condition-evaluation-for-unsupported-attribute",
    u"condition-evaluation-for-no-supported-values",
    u"inter-attribute-test-resolution",
    u"mixed-size-assertion",
    u"capability-removal",
    u"rollback",
    u"priority",
    u"debug",
    u"info-msg",
};

[[noreturn]] void Fail(char const* function) { Throw<ExceptionXMLConstraintFileParseFailed>(function); }

ConstraintElement ToElement(XmlDomNode const& node) {
    ConstraintElement element{.name = node.GetName().ToUtf8(), .text = node.GetTextValue().ToUtf8()};
    for (CKString const name : kAttributes) {
        CKString value;
        if (node.GetAttribute(name, value)) element.attributes.emplace_back(name.ToUtf8(), value.ToUtf8());
    }
    for (XmlDomNode child = node.GetFirstChild(); child.Exists(); child = child.GetNextSibling())
        if (child.IsElement() || child.GetName() == u"#comment") element.children.push_back(ToElement(child));
    return element;
}

void ReadDocument(ByteBuffer const& document, RelationshipReader& reader) {
    MicrosoftXmlParser parser("ConstraintParser", false);
    parser.parse(document.getLpbyte(), document.size());
    XmlDomNode const root = parser.getDocument().GetDocumentElement();
    CKString version;
    if (!root.GetAttribute("version", version)) Fail("XmlConstraintServices::ReadDocument");
    for (XmlDomNode child = root.GetFirstChild(); child.Exists(); child = child.GetNextSibling()) {
        if (!child.IsElement()) continue;
        ConstraintElement const element = ToElement(child);
        if (element.name != kRelationship) Fail("XmlConstraintServices::ReadDocument");
        reader.Read(element);
    }
}

// Collects each relationship, and has it read when it is complete.
class RelationshipStream final : public XmlStreamHandler {
public:
    explicit RelationshipStream(RelationshipReader& reader) : reader_(reader) {}

    void StartElement(std::string_view name, Attributes const& attributes) override {
        if (!hasRoot_) {
            if (name != kRoot) Fail("RelationshipStream::StartElement");
            hasRoot_ = true;
            return;
        }
        if (open_.empty() && name != kRelationship) Fail("RelationshipStream::StartElement");
        ConstraintElement& element = open_.emplace_back();
        element.name = name;
        for (auto const& [attribute, value] : attributes) element.attributes.emplace_back(attribute, value);
    }
    void EndElement(std::string_view) override {
        if (open_.empty()) return;  // the root
        ConstraintElement element = std::move(open_.back());
        open_.pop_back();
        if (open_.empty())
            reader_.Read(element);
        else
            open_.back().children.push_back(std::move(element));
    }
    void Text(std::string_view piece) override {
        if (!open_.empty()) open_.back().text += piece;
    }

private:
    RelationshipReader& reader_;
    bool hasRoot_ = false;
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
    if (path.IsBlank()) return false;
    return Try([&] {
        ByteBuffer document;
        SimpleFile(path).ReadTheFile(document);
        return ImportXmlStream(document.View());
    });
}

bool XmlConstraintServices::ImportXmlStream(std::string_view document) const {
    RelationshipReader reader(destination_, {.isStream = true, .areBadContextsSkipped = true});
    return Try([&] {
        RelationshipStream stream(reader);
        return ReadXmlStream(document, stream);
    });
}

}  // namespace drv
