// A handle on one setting: what everything outside the settings trees uses to read and change settings. A
// handle holds the path of its setting and nothing of its value. So it may be made for a setting that doesn't
// exist yet, and always reads what is there. It works as long as the data model lives, on the model's thread.
//
// A read falls back to the default, then to what the printer offers; it never makes a setting. A write makes
// it, with all that it stands in, and brings back what of that a preset or a ticket has put aside. But it
// brings back no cover, which follows "kdrv-cover-options", and no paper, which may have a name. An empty
// text brings nothing back. Every write is a transaction, or part of the one that is open, and tells the
// observers before it ends, unless a mass set holds the notices back. A setter takes any value of the
// setting's kind. What the printer offers is what GetCapabilities says; a value from elsewhere stays as it
// is, up to the job ticket, until FeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings puts it
// right.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/featureref/featurerefcomponents.h"

namespace drv {

class AttributeValue;
class CapabilitiesNode;
class IObserver;
class SettingsInstanceId;

enum FeatureRefEnum : std::int32_t {
    FEATURE_REF_LIST_OF_FEATURES = 1,
    FEATURE_REF_LIST_OF_VALUES = 2,
    FEATURE_REF_OPTION_FEATURE = 3,
    FEATURE_REF_INTEGER_FEATURE = 4,
    FEATURE_REF_DIMENSION_FEATURE = 5,
    FEATURE_REF_STRING_FEATURE = 6,
    FEATURE_REF_RESOLUTION_FEATURE = 7,
    FEATURE_REF_RANGE_FEATURE = 8,
    FEATURE_REF_RANGE_OF_DIMENSION_FEATURE = 9,
    FEATURE_REF_BOOLEAN_FEATURE = 10,
    FEATURE_REF_BYTES_FEATURE = 11,
    FEATURE_REF_DATETIME_FEATURE = 12,
};

class FeatureRef {
public:
    virtual ~FeatureRef() = default;
    virtual FeatureRefEnum GetFeatureRefType() const = 0;
    virtual std::unique_ptr<CapabilitiesNode> GetCapabilities() const = 0;
    // Of the handle's own kind; not specified when nobody has set a default.
    virtual std::unique_ptr<AttributeValue> GetDefaultAttributeValue() const = 0;
    virtual std::unique_ptr<FeatureRef> Clone() const = 0;
    void Dump() const {}

    FeatureIdWithContext const& GetFeatureIdWithContextRef() const noexcept { return path_; }
    FeatureId const& GetFeatureIdRef() const { return static_cast<FeatureId const&>(path_.GetSetting()); }
    SettingsInstanceId const& GetSettingsInstanceId() const;

    bool IsSpecified() const;
    bool Exists() const;  // specified or not
    bool IsDefaultSpecified() const;
    void SetIsSpecified(bool isSpecified);
    // Without a default, lists and collections become empty, and other settings unspecified.
    void SetToDefaultValue();
    // The other setting may stand in another tree.
    void CopyFrom(FeatureRef const& other);
    void CopyFromIfValuesLogicallyDiffer(FeatureRef const& other);  // unspecified values are all the same

    // Of all changes but the making and specifying of parents.
    void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings, unsigned priority) const;
    void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings, unsigned priority) const;

    // What stands at the path: a list as a whole where the path names no item of it.
    static AttributeValueEnum GetSyntax(FeatureIdWithContext const& path);
    static FeatureRefEnum GetKind(AttributeValueEnum syntax);  // of the handle on such a value
    static CKString GetDebugDisplayString(FeatureRefEnum kind);

protected:
    // A list that is no ListOfValuesRef's stands for its first item. Throws
    // ExceptionFeatureIsOfADifferentType when the setting isn't of that kind.
    FeatureRef(FeatureRefComponents const& components, FeatureIdWithContext const& path, FeatureRefEnum kind);
    FeatureRef(FeatureRef const&) = default;
    FeatureRef& operator=(FeatureRef const& other) {  // names the other setting, in the tree that it had
        path_ = other.path_;
        return *this;
    }

    FeatureRefComponents const& GetFeatureRefComponents() const noexcept { return components_; }

private:
    FeatureRefComponents components_;
    FeatureIdWithContext path_;
};

}  // namespace drv
