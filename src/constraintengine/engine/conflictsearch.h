// Finds what to change where neither side of a broken restriction can give way alone. It tries values in the
// engine's view of the settings, of which the model hears nothing. Each broken restriction names the values
// that mend it; what they break is mended in the same way, until all hold.
#pragma once

#include "constraintengine/engine/constraintmkii.h"
#include "constraintengine/state/featureinfo.h"

namespace drv {

class ConflictSearch {
public:
    struct Change {
        FeatureInfo* feature;
        FeatureInfo::Value value;
        FeaturePriority priority;   // of the setting against the value
        FeatureInfo::Value before;  // what it had
    };

    ConflictSearch(ConstraintEngineMkII& engine, ConstraintMkII const& broken)
        : engine_(engine), broken_(broken) {}

    // The fewest changes that will do, and of these the ones of the weakest settings. What the user has just
    // chosen is among them only when nothing else helps. None when there is no way, or only a long one.
    // Collections stay as they are.
    std::vector<Change> Find();
    // The answer of a setting that a condition has asked to change.
    void Propose(FeatureInfo& feature, std::vector<FeatureInfo::Value> const& values);

private:
    std::vector<Change> FindWeakest(unsigned changes, FeaturePriority const& strongest);
    bool MendAll(unsigned changes);  // with so many at most, or a chain of them
    ConstraintMkII const* FindBroken() const;
    std::vector<Change> AskForProposals(ConstraintMkII const& broken);

    ConstraintEngineMkII& engine_;
    ConstraintMkII const& broken_;
    FeaturePriority strongest_;    // of the settings that may change
    unsigned mostTrials_ = 0;      // see CountTrial
    std::vector<Change> changes_;  // that are being tried
    std::vector<Change> proposals_;
};

}  // namespace drv
