#include "datamodel/translators/xml/xmlsettingswriter.h"

#include "base/exception.h"
#include "base/number.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/translators/xml/expandedspecialpages.h"
#include "datamodel/translators/xml/sortedxmloutput.h"

namespace drv {

namespace {

CKString ConvertToElementName(AttributeId const& id) {
    for (auto const& [feature, name] : XmlVocabulary::kTrayFeatures)
        if (id.IsEqual(FeatureId(feature))) return name;
    return id.GetAsVraxString();
}

VraxSyntax ConvertToVraxSyntax(SettingId const& setting, AttributeValue const& value) {
    switch (value.GetAttributeValueType()) {
        case AVTE_OPTION: {
            AttributeId const& option = static_cast<OptionValue const&>(value).GetValue();
            if (option.GetAttributeIdType() == AttributeId::kFeature) return EVRAX_KEYWORD;
            return setting.GetVraxSyntax().GetSimpleSyntax(option.IsDynamicallyGeneratedAttributeId());
        }
        case AVTE_INTEGER:
            return setting.GetVraxSyntax().GetLeafSyntax() == EVRAX_RANGE ? EVRAX_RANGE : EVRAX_INTEGER;
        case AVTE_STRING:
            return setting.GetVraxSyntax().GetSimpleSyntax(true);
        case AVTE_PAGESIZE:
            Throw<ExceptionUnhandledSyntax>("XmlSettingsWriter::ConvertToVraxSyntax");
        default:
            return VraxSyntax::GetUsualSyntax(value.GetAttributeValueType());
    }
}

void AddInteger(XmlDomElement& element, char const* name, CKString const& text) {
    XmlDomElement part = element.AppendChildElement(name);
    part.SetAttribute(XmlVocabulary::kSyntax, VraxSyntax(EVRAX_INTEGER).GetSyntaxString());
    part.AppendTextNode(text);
}

void AddRange(XmlDomElement& element, CKString const& lower, CKString const& upper) {
    AddInteger(element, XmlVocabulary::kLowerBound, lower);
    AddInteger(element, XmlVocabulary::kUpperBound, upper);
}

void AddValue(XmlDomElement& element, VraxSyntax const& syntax, AttributeValue const& value) {
    switch (value.GetAttributeValueType()) {
        case AVTE_RANGEOFINTEGER: {
            auto const& range = static_cast<RangeOfIntegerValue const&>(value);
            return AddRange(element, Number(range.GetLowerBound()).GetStringValue(),
                            range.GetUpperBoundAsVraxString());
        }
        case AVTE_RANGEOFDIMENSION: {
            auto const& range = static_cast<RangeOfDimensionValue const&>(value);
            return AddRange(element, range.GetLowerBound().GetStringValue(kHundredthMillimetre),
                            range.GetUpperBoundAsVraxString());
        }
        case AVTE_RESOLUTION: {
            auto const& resolution = static_cast<ResolutionValue const&>(value);
            AddInteger(element, XmlVocabulary::kCrossFeed, resolution.GetCrossFeedValueAsVraxString());
            AddInteger(element, XmlVocabulary::kFeedDirection, resolution.GetFeedValueAsVraxString());
            return AddInteger(element, XmlVocabulary::kUnits, resolution.GetUnitsAsVraxString());
        }
        default: {
            CKString const text = value.GetAsVraxString();
            if (syntax != EVRAX_RANGE) return element.AppendTextNode(text);
            // The setting takes ranges, and one number stands for the shortest.
            if (auto const number = Number::Parse(text))
                AddRange(element, number->GetStringValue(), number->GetStringValue());
        }
    }
}

}  // namespace

void XmlSettingsWriter::ExportAttributeList(ListValue const& list, SettingIdWithContext const& path,
                                            GetParentNode const& getParentNode) {
    MemberPaths paths(settings_, path.Clone());
    std::vector<Attribute::IdHandle> companions;
    for (Attribute const* const attribute : SortForXmlOutput(GetMembers(list, path))) {
        Member const member = ConvertContext(*attribute);
        // The list may have the companion itself, too, with less in it.
        if (member.id.Get() != attribute->GetAttributeIdPtr())
            companions.push_back(member.id);
        else if (std::any_of(companions.begin(), companions.end(),
                             [&](auto const& written) { return written->IsEqual(*member.id); }))
            continue;
        auto const* const memberPath = paths.GetMember(member.id);
        if (!memberPath || !IsWritten(*member.value)) continue;
        if (!filter_.AdmitsAll() && !filter_.IsSettingIncludedOnExport(*memberPath)) continue;
        XmlDomElement const element = ExportAttributeInstance(member, *memberPath);
        if (!element.Exists()) continue;
        XmlDomElement parent = getParentNode(memberPath->GetSetting());
        if (parent.Exists()) parent.AppendChild(element);
    }
}

std::vector<Attribute const*> XmlSettingsWriter::GetMembers(ListValue const& list,
                                                            SettingIdWithContext const& path) const {
    std::vector<Attribute const*> members;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        if (!IsWritten(*member.GetAttributeValuePtr())) continue;
        if (path.GetSetting().GetFeatureEnum() == XmlVocabulary::kMediaDatabase &&
            member.GetAttributeIdPtr()->IsEqual(FeatureId(kMediaCollection))) {
            auto const media = GetMembers(member.GetAttributeValuePtr()->GetListValue(), path);
            members.insert(members.end(), media.begin(), media.end());
        } else {
            members.push_back(&member);
        }
    }
    return members;
}

// A list of collections goes by the name of its companion only when it has one item: that collection.
XmlSettingsWriter::Member XmlSettingsWriter::ConvertContext(Attribute const& attribute) const {
    Member const member{attribute.GetAttributeIdAsSharedPtr(), attribute.GetAttributeValuePtr()};
    if (options_.contexts == E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS ||
        member.id->GetAttributeIdType() != AttributeId::kFeature)
        return member;
    Attribute::IdHandle const context =
        static_cast<FeatureId const&>(*member.id).TryToGetCorrespondingContextFeature();
    if (!context) return member;
    if (member.value->GetAttributeValueType() != AVTE_LISTOFVALUES) return {context, member.value};
    ListValue const& items = member.value->GetListValue();
    return items.GetSize() == 1 ? Member{context, items.GetAttribute(0)->GetAttributeValuePtr()} : member;
}

// Missing when the setting is left out.
XmlDomElement XmlSettingsWriter::ExportAttributeInstance(Member const& member,
                                                         SettingIdWithContext const& path) {
    AttributeValue const& value = *member.value;
    if (path.NamesListItem() && !filter_.IsListItemIncluded(value)) return {};
    VraxSyntax const syntax = ConvertToVraxSyntax(path.GetSetting(), value);
    XmlDomElement element = document_.CreateElement(ConvertToElementName(*member.id));
    element.SetAttribute(XmlVocabulary::kSyntax, syntax.GetSyntaxString());
    if (syntax.RequiresVraxSpacePreserve())
        element.SetAttribute(XmlVocabulary::kSpace, XmlVocabulary::kPreserve);

    if (!value.IsList()) {
        if (!options_.hasEmptyTexts && value.GetAttributeValueType() == AVTE_STRING &&
            static_cast<StringValue const&>(value).GetValue().IsEmpty())
            return {};
        AddValue(element, syntax, value);
        return element;
    }
    auto const expanded = options_.specialPages ? ExpandSpecialPages(*options_.specialPages, settings_, path,
                                                                     value.GetListValue())
                                                : nullptr;
    ExportAttributeList(expanded ? *expanded : value.GetListValue(), path,
                        [&](SettingId const&) { return element; });
    if (options_.hasEmptyLists || element.GetFirstChild().Exists()) return element;
    // A job has a cover also when nothing else is said of it. It is on the paper of the job then.
    tagFeatureEnum const feature = path.GetSetting().GetFeatureEnum();
    bool const isCover = feature == FeatureNamed("cover-front") || feature == FeatureNamed("cover-back");
    return isCover ? element : XmlDomElement();
}

}  // namespace drv
