// How the user interface shows a setting or one of its values, as the constraints have it.
#pragma once

#include "base/ckstring.h"

namespace drv {

// Carries one answer about a setting or a single value as plain data: three flags, two messages
// and a number, set by a constructor and read through const accessors. The class doesn't tie the
// flags to each other, so whoever fills it in decides which combinations occur.
class InterpretedState {
public:
    // Leaves the cleared and hidden flags false. It sets the number to 10000000, while
    // StateInfoManagerMkII passes 0 with the full form, so equal flags and messages don't imply an
    // equal number.
    InterpretedState(bool isDisabled, CKString const& infoBtnMsg, CKString const& cbrBtnMsg)
        : InterpretedState(isDisabled, false, false, infoBtnMsg, cbrBtnMsg, 10000000) {}
    InterpretedState(bool isDisabled, bool isCleared, bool isHidden, CKString const& infoBtnMsg,
                     CKString const& cbrBtnMsg, std::int32_t maxConstrainingFeatPriority)
        : isDisabled_(isDisabled),
          isCleared_(isCleared),
          isHidden_(isHidden),
          infoBtnMsg_(infoBtnMsg),
          cbrBtnMsg_(cbrBtnMsg),
          maxConstrainingFeatPriority_(maxConstrainingFeatPriority) {}

    bool IsDisabled() const noexcept { return isDisabled_; }
    bool IsCleared() const noexcept { return isCleared_; }  // shown without its value
    bool IsHidden() const noexcept { return isHidden_; }
    CKString const& GetInfoBtnMsg() const noexcept { return infoBtnMsg_; }
    CKString const& GetCbrBtnMsg() const noexcept { return cbrBtnMsg_; }
    bool HasInfoBtnMsg() const noexcept { return !infoBtnMsg_.IsEmpty(); }
    bool HasCbrBtnMsg() const noexcept { return !cbrBtnMsg_.IsEmpty(); }
    std::int32_t GetMaxConstrainingFeatPriority() const noexcept { return maxConstrainingFeatPriority_; }
    void Dump() const {}

private:
    bool isDisabled_;
    bool isCleared_;
    bool isHidden_;
    CKString infoBtnMsg_;
    CKString cbrBtnMsg_;
    std::int32_t maxConstrainingFeatPriority_;
};

}  // namespace drv
