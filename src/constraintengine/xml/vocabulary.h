// The words of constraint files and what they stand for. Each function answers nothing for a word that it
// doesn't know.
#pragma once

#include <optional>
#include <string_view>

#include "constraintengine/conditions/conditionoptions.h"
#include "constraintengine/constraintids.h"
#include "constraintengine/stating/constraintmkiioptions.h"
#include "datamodel/datamodeldll/enginehost/mediaconditions.h"

namespace drv::constraintwords {

std::optional<tagComparisonEnum> FindComparison(std::string_view operation);
std::optional<ConstraintType> FindConstraintType(
    std::string_view relationship);  // of those that aren't restrictions
std::optional<DisableBehaviorEnum> FindDisableBehavior(std::string_view uiState);
std::optional<PageSizeTypeEnum> FindPageSizeType(std::string_view keyword);  // may stand for several
std::optional<TrayTypeEnum> FindTrayType(std::string_view keyword);

// Options are attributes. A known attribute takes only the values that are listed for it.
enum OptionResult { kOption, kUnknownAttribute, kBadValue };
OptionResult AddConditionOption(std::string_view attribute, std::string_view value,
                                ConditionOptions& options);
OptionResult AddConstraintOption(std::string_view attribute, std::string_view value,
                                 ConstraintMkIIOptions& options);

}  // namespace drv::constraintwords
