// What heads every entry of the feature and capability dictionaries: an identifier, and for an attribute that
// lives inside the items of a list also the attribute that holds the list.
//
//   a plain setting   base: the setting's identifier     no container
//   a list of values  base: list item 0                  container: the setting, under its unique name
#pragma once

#include <memory>
#include <optional>

#include "datamodel/attributes/attributeid.h"

namespace drv {

class Attribute;
class ListValue;

class NestedAttributeId {
public:
    // What a search in a settings tree has met.
    struct Way {
        Attribute* container = nullptr;  // the attribute that holds the list, unless this is a plain setting
        bool isContainerCreated = false;
        bool isAttributeCreated = false;
        bool isUnspecified = false;  // a list on the way is
    };

    explicit NestedAttributeId(AttributeId const& base) : base_(base.Clone()) {}
    explicit NestedAttributeId(tagFeatureEnum feature) : base_(std::make_unique<FeatureId>(feature)) {}
    NestedAttributeId(NestedAttributeId const& other);
    NestedAttributeId(NestedAttributeId&&) = default;
    NestedAttributeId& operator=(NestedAttributeId other) noexcept;
    virtual ~NestedAttributeId() = default;

    // The first container stays: once there is one, these change nothing.
    void SetNestedAttributeId(std::unique_ptr<AttributeId> container, CKString const& uniqueName);
    void SetNestedAttributeId(tagFeatureEnum container, CKString const& uniqueName);
    void SetNestedAttributeId(SettingId const& container, CKString const& uniqueName);

    bool HasContainer() const noexcept { return container_.has_value(); }
    AttributeId const& GetBaseId() const noexcept { return *base_; }
    // What names the setting seen from outside: the container, else the base, else the wildcard feature.
    AttributeId const& GetEffectiveId() const;

    // Seen from outside, an attribute inside a list is a list and is called as its container.
    AttributeValueEnum GetUniqueSyntax(AttributeValueEnum syntax) const noexcept {
        return HasContainer() ? AVTE_LISTOFVALUES : syntax;
    }
    CKString const& GetUniqueName(CKString const& name) const noexcept {
        return HasContainer() && !container_->uniqueName.IsEmpty() ? container_->uniqueName : name;
    }

    // The list that holds the attribute: `start`, a collection, or the container's list in it. The latter
    // only when an item is named or `entersList` says that one is meant, which then is item 0. Null when
    // there is no such list.
    ListValue* GetParentListValue(ListValue& start, ListOfValuesItemId const* item, bool entersList,
                                  Way& way) const;
    ListValue& GetOrCreateParentListValue(ListValue& start, ListOfValuesItemId const* item, bool entersList,
                                          Way& way) const;
    // The plain setting, or the item of the list. A new one holds an empty value of that syntax. An item
    // behind the end of the list becomes the next one.
    Attribute& GetOrCreateAttribute(ListValue& start, ListOfValuesItemId const* item,
                                    AttributeValueEnum syntax, Way& way) const;

    bool operator==(NestedAttributeId const& other) const;

private:
    struct Container {
        std::unique_ptr<AttributeId> id;
        CKString uniqueName;
    };

    std::unique_ptr<AttributeId> base_;
    std::optional<Container> container_;
};

}  // namespace drv
