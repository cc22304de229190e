#include "deviceinterface/devcapinterface.h"

#include "base/number.h"
#include "base/product.h"
#include "base/xml.h"
#include "datamodel/attributes/attributeid.h"

namespace drv {

namespace {

constexpr std::string_view kEmptyDocument =
    R"(<?xml version="1.0" encoding="utf-8"?><kcap vrax-version="2.07" version="3.0" xml:lang="en-US"/>)";

struct Mistake {
    CKString text;
};

template <class... Arguments>
[[noreturn]] void Refuse(char const* format, Arguments const&... arguments) {
    throw Mistake{KelvoUtilities::SafeFormatString(format, arguments...)};
}

struct Range {
    std::int32_t lower, upper;
};

std::optional<std::int32_t> ReadInteger(CKString const& text) {
    bool const isNegative = text.StartsWith(u"-");
    auto const size = WholeNumberFromText(isNegative ? text.Mid(1) : text);
    if (!size || *size > INT32_MAX) return {};
    return isNegative ? -static_cast<std::int32_t>(*size) : static_cast<std::int32_t>(*size);
}

// Two whole numbers with something between them.
std::optional<Range> ReadPair(CKString const& text, CKString const& between) {
    int const at = text.Find(between);
    if (at < 0) return {};
    auto const lower = ReadInteger(text.Left(at));
    auto const upper = ReadInteger(text.Mid(at + between.GetLength()));
    return lower && upper ? std::optional(Range{*lower, *upper}) : std::nullopt;
}

std::vector<CKString> Split(CKString const& text, char16_t separator) {
    auto parts = text.Tokenize(separator);
    for (auto& part : parts) part.Trim();
    return parts;
}

// Makes the elements of the document. They stand nowhere until they are appended.
class Elements {
public:
    explicit Elements(MicrosoftXmlParser& parser) : parser_(parser) {}

    XmlDomElement Make(CKString const& name, VraxSyntax const& syntax) {
        auto element = parser_.getDocument().CreateElement(name);
        element.SetAttribute("syntax", syntax.GetSyntaxString());
        if (syntax.RequiresVraxSpacePreserve()) element.SetAttribute("xml:space", "preserve");
        return element;
    }
    XmlDomElement MakeText(CKString const& name, VraxSyntax const& syntax, CKString const& text) {
        auto element = Make(name, syntax);
        element.AppendTextNode(text);
        return element;
    }
    XmlDomElement MakeRange(CKString const& name, Range const& range) {
        auto element = Make(name, EVRAX_RANGE);
        element.AppendChild(MakeInteger("lower-bound", range.lower));
        element.AppendChild(MakeInteger("upper-bound", range.upper));
        return element;
    }
    XmlDomElement MakeResolution(CKString const& name, Range const& dots) {
        constexpr std::int32_t kDotsPerInch = 3;
        auto element = Make(name, EVRAX_RESOLUTION);
        element.AppendChild(MakeInteger("cross-feed", dots.lower));
        element.AppendChild(MakeInteger("feed-direction", dots.upper));
        element.AppendChild(MakeInteger("units", kDotsPerInch));
        return element;
    }
    XmlDomElement MakeInteger(CKString const& name, std::int32_t number) {
        return MakeText(name, EVRAX_INTEGER, KelvoUtilities::SafeFormatString("%d", number));
    }
    XmlDomElement MakeList(CKString const& name, std::vector<XmlDomElement> const& items) {
        auto element = Make(name, EVRAX_1SETOF);
        for (auto const& item : items) element.AppendChild(item);
        return element;
    }
    XmlDomElement MakeFeatureList(tagFeatureEnum collection, CapabilityTypeEnum type,
                                  std::vector<FeatureId> const& features) {
        std::vector<XmlDomElement> items;
        for (auto const& feature : features)
            items.push_back(MakeText(kItem, EVRAX_KEYWORD, feature.GetUniqueName()));
        return MakeList(CapabilityId(collection, type).GetUniqueName(), items);
    }

    static constexpr char const* kItem = "value";

private:
    MicrosoftXmlParser& parser_;
};

// What one line states.
struct Statement {
    XmlDomElement capability;    // missing when there is nothing to choose
    XmlDomElement defaultValue;  // always there
};

// Reads the values of one setting, as the kind of the setting asks.
class StatementReader {
public:
    StatementReader(Elements& elements, FeatureId const& feature, CKString const& text)
        : elements_(elements),
          feature_(feature),
          name_(feature.GetUniqueName()),
          text_(text),
          values_(Split(text, u',')) {}

    Statement Read() {
        switch (feature_.GetSyntax()) {
            case AVTE_OPTION:
                return ReadOptions();
            case AVTE_INTEGER:
            case AVTE_DIMENSION:
                return ReadNumbers();
            case AVTE_BOOLEAN:
                if (text_ != "true" && text_ != "false")
                    Refuse("%s is %s, but must be true or false", name_, text_);
                return {{}, MakeDefault(elements_.MakeText(GetDefaultName(), EVRAX_BOOLEAN, text_))};
            case AVTE_STRING:
                return {{}, MakeDefault(elements_.MakeText(GetDefaultName(), GetSyntax(), text_))};
            case AVTE_RESOLUTION:
                return ReadResolutions();
            case AVTE_LISTOFATTRIBUTES:
                Refuse("%s is a collection: write %s/... = ...", name_, name_);
            default:
                Refuse("%s can't be described here", name_);
        }
    }

private:
    bool IsList() const { return feature_.GetUniqueSyntax() == AVTE_LISTOFVALUES; }
    VraxSyntax GetSyntax() const { return feature_.GetVraxSyntax().GetSimpleSyntax(false); }
    CKString GetDefaultName() const { return IsList() ? Elements::kItem : name_; }
    XmlDomElement MakeDefault(XmlDomElement const& value) {
        return IsList() ? elements_.MakeList(name_, {value}) : value;
    }
    XmlDomElement MakeCapability(CapabilityTypeEnum type, std::vector<XmlDomElement> const& items) {
        if (!CapabilityId::DoesCapabilityIdExist(feature_, type)) return {};
        return elements_.MakeList(CapabilityId(feature_.GetFeatureEnum(), type).GetUniqueName(), items);
    }

    Statement ReadOptions() {
        std::vector<XmlDomElement> items;
        for (auto const& value : values_) {
            if (!ValueId::DoesValueIdExist(feature_, value)) Refuse("%s has no value %s", name_, value);
            items.push_back(elements_.MakeText(Elements::kItem, GetSyntax(), value));
        }
        return {MakeCapability(CAPTYPE_SUPPORTED_VALUES, items),
                MakeDefault(elements_.MakeText(GetDefaultName(), GetSyntax(), values_[0]))};
    }

    // The default and the ranges; without one it can't be changed.
    Statement ReadNumbers() {
        auto const value = ReadInteger(values_[0]);
        if (!value) Refuse("%s is %s, but must begin with a whole number", name_, values_[0]);
        std::vector<Range> ranges;
        for (std::size_t i = 1; i < values_.size(); ++i) {
            auto const range = ReadPair(values_[i], "..");
            if (!range || range->lower > range->upper)
                Refuse("%s has the range %s, but must have one as 1..999", name_, values_[i]);
            ranges.push_back(*range);
        }
        if (ranges.empty()) ranges.push_back({*value, *value});
        if (std::ranges::none_of(ranges,
                                 [&](Range const& r) { return r.lower <= *value && *value <= r.upper; }))
            Refuse("%s is %d, which is outside of its range", name_, *value);
        return {MakeRangeCapability(ranges), MakeDefault(elements_.MakeInteger(GetDefaultName(), *value))};
    }
    XmlDomElement MakeRangeCapability(std::vector<Range> const& ranges) {
        std::vector<XmlDomElement> items;
        for (auto const& range : ranges) items.push_back(elements_.MakeRange(Elements::kItem, range));
        if (auto const list = MakeCapability(CAPTYPE_LIST_OF_RANGES, items); list.Exists()) return list;
        if (ranges.size() > 1) Refuse("%s can have one range only", name_);
        auto const type =
            feature_.GetSyntax() == AVTE_DIMENSION ? CAPTYPE_DIMENSION_RANGE : CAPTYPE_INT_RANGE;
        return elements_.MakeRange(CapabilityId(feature_.GetFeatureEnum(), type).GetUniqueName(), ranges[0]);
    }

    Statement ReadResolutions() {
        std::vector<XmlDomElement> items;
        for (auto const& value : values_) {
            auto const dots = ReadPair(value, "x");
            if (!dots) Refuse("%s is %s, but must be a resolution as 600x600", name_, value);
            items.push_back(elements_.MakeResolution(Elements::kItem, *dots));
        }
        return {MakeCapability(CAPTYPE_SUPPORTED_VALUES, items),
                MakeDefault(elements_.MakeResolution(GetDefaultName(), *ReadPair(values_[0], "x")))};
    }

    Elements& elements_;
    FeatureId const& feature_;
    CKString const name_;
    CKString const& text_;
    std::vector<CKString> const values_;
};

// A collection of the printer's settings, first of all the job, with what is described of it.
struct Collection {
    FeatureId feature;
    XmlDomElement capabilities;  // of its members
    XmlDomElement defaults;      // missing for lists of collections, which begin empty
    std::vector<FeatureId> members = {};
    std::vector<FeatureId> required = {};
    std::vector<Collection> inner = {};

    bool HasMember(FeatureId const& member) const { return std::ranges::count(members, member) != 0; }
    void AddMember(FeatureId const& member, bool isRequired) {
        if (!HasMember(member)) members.push_back(member);
        if (isRequired && std::ranges::count(required, member) == 0) required.push_back(member);
    }
};

class Description {
public:
    Description() {
        parser_.parse(kEmptyDocument.data(), kEmptyDocument.size());
        auto root = parser_.getDocument().GetDocumentElement();
        job_ = {kJobFeature, root.AppendChildElement("capabilities-attributes"),
                root.AppendChildElement("default-settings-attributes")};
    }

    // Changes nothing when it finds a mistake.
    void Add(CKString name, CKString const& values) {
        bool const isRequired = !name.EndsWith(u"?");
        if (!isRequired) name = name.Left(name.GetLength() - 1);
        auto collections = ReadPath(name);
        FeatureId const feature = collections.back();
        collections.pop_back();
        Statement const statement = StatementReader(elements_, feature, values).Read();

        Collection* collection = &job_;
        for (auto const& next : collections) {
            collection->AddMember(next, isRequired);
            collection = &GetInner(*collection, next);
        }
        if (collection->HasMember(feature)) Refuse("%s stands there twice", name);
        collection->AddMember(feature, isRequired);
        if (statement.capability.Exists()) collection->capabilities.AppendChild(statement.capability);
        if (collection->defaults.Exists()) collection->defaults.AppendChild(statement.defaultValue);
    }

    ByteBuffer Finish() {
        if (job_.members.empty()) return {};
        AddFeatureLists(job_, job_.capabilities);
        struct : XmlOutputCallback {
            void Write(char const* bytes, std::size_t length) override { buffer.append(bytes, length); }
            ByteBuffer buffer;
        } output;
        parser_.convertToXmlStream(output);
        return output.buffer;
    }

private:
    static std::vector<FeatureId> ReadPath(CKString const& name) {
        constexpr std::size_t kDeepest = 10;
        std::vector<FeatureId> path;
        for (auto const& part : Split(name, u'/')) {
            if (!FeatureId::DoesFeatureIdExist(part)) Refuse("there is no setting %s", part);
            if (!path.empty() && path.back().GetSyntax() != AVTE_LISTOFATTRIBUTES)
                Refuse("%s is no collection", path.back().GetUniqueName());
            path.emplace_back(part);
            if (path.back().GetCapabilitySourceEnum() != E_CAPSOURCE_DEVICE)
                Refuse("%s is a setting of the driver, not of the printer", part);
            if (path.size() > kDeepest) Refuse("%s is nested too deeply", name);
        }
        return path;
    }

    Collection& GetInner(Collection& outer, FeatureId const& feature) {
        auto const found = std::ranges::find(outer.inner, feature, &Collection::feature);
        if (found != outer.inner.end()) return *found;
        // Among the capabilities, a collection stands under the name of its companion.
        auto const context = feature.TryToGetCorrespondingContextFeature();
        auto const capabilities =
            elements_.Make((context ? *context : feature).GetUniqueName(), EVRAX_COLLECTION);
        outer.capabilities.AppendChild(capabilities);
        XmlDomElement defaults;
        if (outer.defaults.Exists() && feature.GetUniqueSyntax() == AVTE_LISTOFATTRIBUTES) {
            defaults = elements_.Make(feature.GetUniqueName(), EVRAX_COLLECTION);
            outer.defaults.AppendChild(defaults);
        }
        return outer.inner.emplace_back(Collection{feature, capabilities, defaults});
    }

    // A collection's members are listed beside it, and those that must have a value inside it.
    void AddFeatureLists(Collection& collection, XmlDomElement& outer) {
        outer.AppendChild(elements_.MakeFeatureList(collection.feature.GetFeatureEnum(),
                                                    CAPTYPE_SUPPORTED_FEATURES, collection.members));
        collection.capabilities.AppendChild(
            elements_.MakeFeatureList(kJobFeature, CAPTYPE_REQUIRED_FEATURES, collection.required));
        for (auto& inner : collection.inner) AddFeatureLists(inner, collection.capabilities);
    }

    MicrosoftXmlParser parser_{"settings", false};
    Elements elements_{parser_};
    Collection job_;
};

}  // namespace

DescribedSettings ReadDescribedSettings(std::string_view text, std::string const& fileName) {
    DescribedSettings result;
    Description description;
    for (auto const& line : platform::ReadIniLines(text)) {
        try {
            if (!line.value) Refuse("%s has no value: write %s = ...", line.name, line.name);
            description.Add(line.name, *line.value);
        } catch (Mistake const& mistake) {
            result.mistakes.push_back(fileName + ":" + std::to_string(line.number) + ": " +
                                      mistake.text.ToUtf8());
        }
    }
    result.document = description.Finish();
    return result;
}

void DevCapInterface::Initialize(ProductData const& product) {
    ByteBuffer text;
    product.LoadFile(kSettingsFile, text);
    auto settings = ReadDescribedSettings(text.View(), product.GetPath(kSettingsFile).ToUtf8());
    reply_ = std::move(settings.document);
    mistakes_ = {};
    for (auto const& mistake : settings.mistakes) mistakes_ += mistake + "\n";
}

bool DevCapInterface::GetCapabilitiesReply(ByteBuffer& reply, CKString& mistakes) const {
    reply = reply_;
    mistakes = mistakes_;
    return true;
}

}  // namespace drv
