#include "datamodel/translators/xml/xmlsettingsreader.h"

#include "base/number.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

namespace {

using Value = std::unique_ptr<AttributeValue>;

CKString GetText(XmlDomNode const& element) {
    CKString text = element.GetTextValue();
    if (element.FindAttribute(XmlVocabulary::kSpace) != XmlVocabulary::kPreserve) text.Trim();
    return text;
}

// EVRAX_NO_SYNTAX for an element that is no setting.
VraxSyntax GetSyntax(XmlDomNode const& element) {
    std::string_view const keyword = element.FindAttribute(XmlVocabulary::kSyntax).value_or("");
    VraxSyntax const syntax(keyword);
    return syntax == EVRAX_NO_SYNTAX ? VraxSyntax(CKString(keyword).Trim()) : syntax;
}

// The number in one part of a range or a resolution.
std::optional<Number> GetPart(XmlDomNode const& element, char const* name) {
    return Number::Parse(GetText(element.FindNamedChildElementNode(name)));
}

Value ReadOption(FeatureId const& feature, VraxSyntax const& syntax, CKString name) {
    bool const isNumbered = syntax == EVRAX_INTEGER || syntax == EVRAX_ENUM || syntax == EVRAX_RANGE;
    auto known = ValueId::Find(feature, name);
    if (!known && isNumbered)
        if (auto const number = Number::Parse(name)) {
            name = number->GetStringValue();
            known = ValueId::Find(feature, name);
        }
    if (name.IsEmpty()) return nullptr;
    return std::make_unique<OptionValue>(known ? *known : ValueId::CreateNewValue(feature, name));
}

Value ReadInteger(FeatureId const& feature, CKString const& text) {
    if (auto const known = ValueId::Find(feature, text)) return std::make_unique<OptionValue>(*known);
    auto const number = Number::Parse(text);
    return number ? std::make_unique<IntegerValue>(number->GetIntValue()) : nullptr;
}

Value ReadBoolean(CKString const& text) {
    for (char const* const no : {"false", "FALSE", "0", "no"})
        if (text == no) return std::make_unique<BooleanValue>(false);
    BooleanValue const value(text);
    return value.GetValue() ? value.Clone() : nullptr;
}

// A value of the kind that the setting holds, whatever syntax the element claims: no other is ever found.
// Null when the element has none.
Value ReadValue(SettingId const& setting, VraxSyntax const& syntax, XmlDomNode const& element) {
    FeatureId const feature = setting.GetFeatureEnum();
    switch (setting.GetSyntax()) {
        case AVTE_OPTION:
            return ReadOption(
                feature, syntax,
                GetText(syntax == EVRAX_RANGE ? element.FindNamedChildElementNode(XmlVocabulary::kLowerBound)
                                              : element));
        case AVTE_INTEGER:
            return ReadInteger(feature, GetText(element));
        case AVTE_DIMENSION: {
            auto const number = Number::Parse(GetText(element));
            return number ? std::make_unique<DimensionValue>(Dimension(*number, kHundredthMillimetre))
                          : nullptr;
        }
        case AVTE_STRING:
            return std::make_unique<StringValue>(GetText(element));
        case AVTE_BOOLEAN:
            return ReadBoolean(GetText(element));
        case AVTE_RANGEOFINTEGER:
        case AVTE_RANGEOFDIMENSION: {
            auto const lower = GetPart(element, XmlVocabulary::kLowerBound);
            auto const upper = GetPart(element, XmlVocabulary::kUpperBound);
            if (!lower || !upper) return nullptr;
            if (setting.GetSyntax() == AVTE_RANGEOFINTEGER)
                return std::make_unique<RangeOfIntegerValue>(lower->GetIntValue(), upper->GetIntValue());
            return std::make_unique<RangeOfDimensionValue>(Dimension(*lower, kHundredthMillimetre),
                                                           Dimension(*upper, kHundredthMillimetre));
        }
        case AVTE_RESOLUTION: {
            auto const crossFeed = GetPart(element, XmlVocabulary::kCrossFeed);
            auto const feed = GetPart(element, XmlVocabulary::kFeedDirection);
            auto const units = GetPart(element, XmlVocabulary::kUnits);
            if (!crossFeed || !feed || !units) return nullptr;
            return std::make_unique<ResolutionValue>(
                crossFeed->GetIntValue(), feed->GetIntValue(),
                units->GetIntValue() == UNITS_DPCM ? UNITS_DPCM : UNITS_DPI);
        }
        case AVTE_BYTES: {
            ByteBuffer bytes;
            bool const isRead = ByteBuffer::ConvertHexBinaryStringToByteBuffer(GetText(element), bytes);
            return isRead ? std::make_unique<BytesValue>(bytes) : nullptr;
        }
        case AVTE_DATETIME: {
            UtcTime time;
            return time.SetWithIso8601String(GetText(element)) ? std::make_unique<DateTimeValue>(time)
                                                               : nullptr;
        }
        default:
            return nullptr;
    }
}

}  // namespace

void XmlSettingsReader::ImportDomTree(XmlDomNode const& parent) {
    std::uint32_t nextItem = 0;
    for (auto child = parent.GetFirstChild(); child.Exists(); child = child.GetNextSibling()) {
        std::string_view const name = child.GetElementName();
        if (std::ranges::find(categories_, name) != categories_.end()) {
            ImportDomTree(child);
            continue;
        }
        VraxSyntax const syntax = GetSyntax(child);
        if (syntax == EVRAX_NO_SYNTAX) continue;
        if (name == XmlVocabulary::kItem)
            ImportItem(ListOfValuesItemId(nextItem++), syntax, child);
        else if (IdHandle const id = ConvertToAttributeId(name);
                 id && (!import_.GetPath().IsFeatJob() || isOnTopLevel_(static_cast<SettingId const&>(*id))))
            ImportSetting(id, syntax, child);
    }
}

XmlSettingsReader::IdHandle XmlSettingsReader::ConvertToAttributeId(std::string_view name) const {
    bool const areCapabilities = contexts_ == E_ALLOW_ONLY_XXX_ON_IMPORT_AND_ONLY_XXX_CONTEXT_ON_EXPORT;
    auto const& path = import_.GetPath().GetElements();
    if (!path.empty() && path[0]->IsEqual(FeatureId(XmlVocabulary::kInputTrays)))
        for (auto const& [feature, nameInTray] : XmlVocabulary::kTrayFeatures)
            if (name == nameInTray) return IdHandle(new FeatureId(feature));
    if (auto const capability = CapabilityId::Find(name))
        return areCapabilities || !isMixed_ ? IdHandle(new CapabilityId(*capability)) : IdHandle();
    auto const feature = FeatureId::Find(name);
    if (!feature) return {};
    if (areCapabilities) {
        if (auto parent = feature->TryToGetParentFeatureCorrespondingToThisContextFeature()) return parent;
        if (isMixed_) return {};
    }
    return IdHandle(new FeatureId(*feature));
}

void XmlSettingsReader::ImportItem(ListOfValuesItemId const& item, VraxSyntax const& syntax,
                                   XmlDomNode const& element) {
    SettingIdWithContext const& list = import_.GetPath();
    if (syntax != EVRAX_COLLECTION) {
        if (!Settings::IsListOfFeaturesCapability(list))
            return ImportValue(plainItem_, ReadValue(list.GetSetting(), syntax, element));
        if (auto const feature = FeatureId::Find(GetText(element)))
            ImportValue(plainItem_, std::make_unique<OptionValue>(*feature));
    } else if (list.GetSetting().GetFeatureEnum() != XmlVocabulary::kMediaDatabase) {
        ImportList(MakeShared<ListOfValuesItemId>(item), AVTE_LISTOFATTRIBUTES, element);
    } else if (import_.OpenList(MakeShared<ListOfValuesItemId>(item), AVTE_LISTOFATTRIBUTES, true)) {
        ImportList(IdHandle(new FeatureId(kMediaCollection)), AVTE_LISTOFATTRIBUTES, element);
        import_.CloseList();
    }
}

void XmlSettingsReader::ImportSetting(IdHandle const& id, VraxSyntax const& syntax,
                                      XmlDomNode const& element) {
    auto const& setting = static_cast<SettingId const&>(*id);
    if (syntax == EVRAX_1SETOF) {
        ImportList(id, AVTE_LISTOFVALUES, element);
    } else if (syntax != EVRAX_COLLECTION) {
        ImportValue(id, ReadValue(setting, syntax, element));
    } else if (!setting.IsListOfValuesOfListOfAttributes()) {
        ImportList(id, AVTE_LISTOFATTRIBUTES, element);
    } else if (import_.OpenList(id, AVTE_LISTOFVALUES, true)) {
        // A collection stands for the list of which it is the only item.
        ImportItem(ListOfValuesItemId(0), syntax, element);
        import_.CloseList();
    }
}

void XmlSettingsReader::ImportList(IdHandle const& id, AttributeValueEnum syntax, XmlDomNode const& element) {
    if (!import_.OpenList(id, syntax, true)) return;
    ImportDomTree(element);
    import_.CloseList();
}

}  // namespace drv
