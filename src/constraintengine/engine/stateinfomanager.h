// What the user interface shows of a setting, of its unspecified choice and of its single values: whether
// constraints disable, clear or hide them, and the messages that say why. Each answer is put together from
// what the states of the settings hold at that moment.
#pragma once

#include <map>

#include "constraintengine/engine/constraintenginehost.h"
#include "constraintengine/engine/interpretedstate.h"

namespace drv {

class IStateInfoManager {
public:
    virtual ~IStateInfoManager() = default;
    virtual InterpretedState GetInterpretedState(FeatureIdWithContext const& path) const = 0;
    virtual InterpretedState GetUnspecifiedInterpretedState(FeatureIdWithContext const& path) const = 0;
    // Appends a state for each value of a setting with a single option; for others it does nothing. Without
    // `marksConstrained` all values count as free. The messages are those of all values together.
    virtual void GetOptionInterpretedStates(FeatureIdWithContext const& path,
                                            std::vector<ValueId> const& values,
                                            std::vector<InterpretedState>& states, bool marksConstrained,
                                            CKString& infoBtnMsg, CKString& cbrBtnMsg) const = 0;
    // From now on, what rules out the first setting's value also rules out the second one's.
    virtual void AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                                      FeatureIdWithContext const& aliasPath, ValueId const& aliasValue) = 0;
};

class StateInfoManagerMkII final : public IStateInfoManager {
public:
    explicit StateInfoManagerMkII(ConstraintEngineMkII& engine) noexcept : engine_(engine) {}

    InterpretedState GetInterpretedState(FeatureIdWithContext const& path) const override;
    InterpretedState GetUnspecifiedInterpretedState(FeatureIdWithContext const& path) const override;
    void GetOptionInterpretedStates(FeatureIdWithContext const& path, std::vector<ValueId> const& values,
                                    std::vector<InterpretedState>& states, bool marksConstrained,
                                    CKString& infoBtnMsg, CKString& cbrBtnMsg) const override;
    void AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                              FeatureIdWithContext const& aliasPath, ValueId const& aliasValue) override;

private:
    using Constraints = std::vector<ConstraintMkII const*>;
    struct Alias {
        FeatureIdWithContext path;
        ValueId value;
        FeatureIdWithContext aliasPath;
    };

    SharedPtr<FeatureInfo> FindFeatureInfo(FeatureIdWithContext const& path) const;  // or null
    Constraints FindConstraintsAgainst(FeatureIdWithContext const& path, ValueId const& value) const;
    void GetMessages(Constraints const& constraints, CKString& infoBtnMsg, CKString& cbrBtnMsg) const;

    ConstraintEngineMkII& engine_;
    std::multimap<ValueId, Alias> aliases_;  // by the value that follows the other
};

}  // namespace drv
