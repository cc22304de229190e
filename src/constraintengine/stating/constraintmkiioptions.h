// What kind of constraint it is and how it acts. An entry that is absent has a default, which the getters
// answer.
#pragma once

#include <optional>

#include "constraintengine/stating/constraintmessages.h"
#include "datamodel/attributes/datamodelids.h"
#include "utilities/pooled.h"

namespace drv {

enum ConstraintType : std::int8_t {
    CT_INTERATTRIBUTE_RESTRICTION = 10,          // default
    CT_INTERATTRIBUTE_PREFERENCE = 11,           // the target may be changed again
    CT_INTERATTRIBUTE_DEFAULT_RESTRICTION = 12,  // gives way to every other restriction
    CT_INTERATTRIBUTE_SYNCHRONIZATION = 13,
};
// What the user sees of a setting or value that a constraint rules out. The default is to disable the values
// for restrictions and nothing for the other types.
enum DisableBehaviorEnum : std::int8_t {
    DBE_DISABLE_VALUES_ONLY = 20,
    DBE_DISABLE_CONTROLS = 21,
    DBE_DISABLE_CONTROLS_AND_HIDE = 22,
    DBE_DISABLE_CONTROLS_AND_CLEAR = 23,
    DBE_DISABLE_NOTHING = 24,
};
// Whether a restriction that always holds may take values out of the capabilities.
enum AllowOrPreventCapabilityRemovalEnum : std::int8_t {
    CRE_ALLOW_CAPABILITY_REMOVAL = 30,  // default
    CRE_PREVENT_CAPABILITY_REMOVAL = 31,
};
enum DisableBasedOnFeaturePriorityEnum : std::int8_t {
    DFP_DISABLE_IF_LOWER_FEATURE_PRIORITY = 40,  // default
    DFP_DISABLE_REGARDLESS_OF_FEATURE_PRIORITY = 41,
};
// Whether a setting returns to its previous value when the constraint no longer holds it.
enum AllowOrPreventRollbackEnum : std::int8_t {
    RB_ALLOW_ROLLBACK = 50,  // default
    RB_PREVENT_ROLLBACK = 51,
};
// Whether the constraint depends on who prints, when and from where.
enum IsCBRConstraintEnum : std::int8_t {
    CBR_FALSE = 60,  // default
    CBR_TRUE = 61,
};
enum ConstraintDebugEnum : std::int8_t {
    CDBG_CONSTRAINT_DEBUG_NONE = 70,  // default
    CDBG_CONSTRAINT_DEBUG_USE_1ST_GEN_ENGINE = 71,
    CDBG_CONSTRAINT_DEBUG_TEST = 72,
};

class ConstraintMkIIOptions final : public Pooled<PoolId::kConstraintMkIIOptions> {
public:
    using MsgRequest = SharedPtr<IConstraintMsgRequest>;

    ConstraintMkIIOptions() = default;
    ConstraintMkIIOptions(ConstraintType value) : type_(value) {}
    ConstraintMkIIOptions(DisableBehaviorEnum value) : disableBehavior_(value) {}
    ConstraintMkIIOptions(AllowOrPreventCapabilityRemovalEnum value) : capabilityRemoval_(value) {}
    ConstraintMkIIOptions(DisableBasedOnFeaturePriorityEnum value) : disableByPriority_(value) {}
    ConstraintMkIIOptions(AllowOrPreventRollbackEnum value) : rollback_(value) {}
    ConstraintMkIIOptions(IsCBRConstraintEnum value) : isCbr_(value) {}
    ConstraintMkIIOptions(ConstraintDebugEnum value) : debug_(value) {}
    explicit ConstraintMkIIOptions(std::uint32_t infoBtnMsgId) : infoBtnMsgId_(infoBtnMsgId) {}
    ConstraintMkIIOptions(MsgRequest const& request) : msgRequest_(request) {}
    ConstraintMkIIOptions(ObserverPriorityEnum value) : priority_(value) {}

    ConstraintType GetConstraintType() const noexcept {
        return type_.value_or(CT_INTERATTRIBUTE_RESTRICTION);
    }
    DisableBehaviorEnum GetDisableBehaviorEnum() const noexcept;
    bool IsDisableBehaviorSpecified() const noexcept { return disableBehavior_.has_value(); }
    AllowOrPreventCapabilityRemovalEnum GetAllowOrPreventCapabilityRemovalEnum() const noexcept {
        return capabilityRemoval_.value_or(CRE_ALLOW_CAPABILITY_REMOVAL);
    }
    DisableBasedOnFeaturePriorityEnum GetDisableBasedOnFeaturePriorityEnum() const noexcept {
        return disableByPriority_.value_or(DFP_DISABLE_IF_LOWER_FEATURE_PRIORITY);
    }
    AllowOrPreventRollbackEnum GetAllowOrPreventRollbackEnum() const noexcept {
        return rollback_.value_or(RB_ALLOW_ROLLBACK);
    }
    bool IsCbr() const noexcept { return isCbr_ == CBR_TRUE; }
    ConstraintDebugEnum GetConstraintDebugEnum() const noexcept {
        return debug_.value_or(CDBG_CONSTRAINT_DEBUG_NONE);
    }
    std::uint32_t GetInfoBtnMsgId() const noexcept { return infoBtnMsgId_.value_or(0); }  // see GetReason
    MsgRequest const& GetConstraintMsgRequest() const noexcept { return msgRequest_; }    // null when absent
    ObserverPriorityEnum GetPriority() const noexcept;  // when the constraint runs

    void SetConstraintType(ConstraintType value) noexcept { type_ = value; }
    void SetDisableBehaviorEnum(DisableBehaviorEnum value) noexcept { disableBehavior_ = value; }
    void SetAllowOrPreventCapabilityRemovalEnum(AllowOrPreventCapabilityRemovalEnum value) noexcept {
        capabilityRemoval_ = value;
    }
    void SetDisableBasedOnFeaturePriorityEnum(DisableBasedOnFeaturePriorityEnum value) noexcept {
        disableByPriority_ = value;
    }
    void SetAllowOrPreventRollbackEnum(AllowOrPreventRollbackEnum value) noexcept { rollback_ = value; }
    void SetIsCbr(bool isCbr) noexcept { isCbr_ = isCbr ? CBR_TRUE : CBR_FALSE; }
    void SetConstraintDebugEnum(ConstraintDebugEnum value) noexcept { debug_ = value; }
    void SetInfoBtnMsgId(std::uint32_t id) noexcept { infoBtnMsgId_ = id; }
    void SetConstraintMsgRequest(MsgRequest const& request) noexcept { msgRequest_ = request; }
    void SetPriority(ObserverPriorityEnum value) noexcept { priority_ = value; }

    // Entries of both; the other's count where both have one. Only a restriction disables what it rules out.
    ConstraintMkIIOptions operator|(ConstraintMkIIOptions const& other) const;
    bool operator==(ConstraintMkIIOptions const& other) const;
    SharedPtr<ConstraintMkIIOptions> Clone() const { return MakeShared<ConstraintMkIIOptions>(*this); }

    // The name of an entry. Of one that is absent nothing, or its default marked by an asterisk.
    CKString GetConstraintTypeDumpDisplayString(bool showDefault) const;
    CKString GetDisableBehaviorDumpDisplayString(bool showDefault) const;
    CKString GetAllowOrPreventCapabilityRemovalDumpDisplayString(bool showDefault) const;
    CKString GetDisableBasedOnFeaturePriorityDumpDisplayString(bool showDefault) const;
    CKString GetAllowOrPreventRollbackDumpDisplayString(bool showDefault) const;
    CKString GetIsCbrDumpDisplayString(bool showDefault) const;
    CKString GetConstraintDebugDumpDisplayString(bool showDefault) const;
    CKString GetInfoBtnMsgIdDumpDisplayString(bool showDefault) const;
    CKString GetPriorityDumpDisplayString(bool showDefault) const;
    CKString GetDumpDisplayString(bool verbose) const;  // all entries that are present
    void Dump() const {}

private:
    std::optional<ConstraintType> type_;
    std::optional<DisableBehaviorEnum> disableBehavior_;
    std::optional<AllowOrPreventCapabilityRemovalEnum> capabilityRemoval_;
    std::optional<DisableBasedOnFeaturePriorityEnum> disableByPriority_;
    std::optional<AllowOrPreventRollbackEnum> rollback_;
    std::optional<IsCBRConstraintEnum> isCbr_;
    std::optional<ConstraintDebugEnum> debug_;
    std::optional<std::uint32_t> infoBtnMsgId_;
    MsgRequest msgRequest_;
    std::optional<ObserverPriorityEnum> priority_;
};

}  // namespace drv
