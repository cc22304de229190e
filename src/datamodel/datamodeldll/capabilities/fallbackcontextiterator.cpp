/*
 * Turns the path of a setting into a sequence of less specific paths, one for each step of the
 * walk. The constructor splits the path into levels and a plain tail. Three nested counters then
 * drive the walk: the variant, the combination of levels, and the outermost level in play, which
 * moves inwards once its combinations are used up. One candidate object is rebuilt in place for
 * each step, so a caller must be done with it before asking for the next.
 */
#include "datamodel/datamodeldll/capabilities/fallbackcontextiterator.h"

#include <bit>

namespace drv {

namespace {

constexpr std::size_t kMostLevels = 16;  // more than any setting has; of others, the innermost count

FeatureId const& AsFeature(AttributeId const& id) { return static_cast<FeatureId const&>(id); }

bool IsContextParent(SettingId const& setting) {
    return setting.GetAttributeIdType() == AttributeId::kFeature &&
           AsFeature(setting).IsContextParentFeature();
}

}  // namespace

FallbackContextIterator::FallbackContextIterator(SettingIdWithContext const& setting,
                                                 bool offersPlainCollection)
    : setting_(setting.Clone()), candidate_(setting.CreateDefaultObject()) {
    SettingId const& leaf = setting_->GetSetting();
    if (IsContextParent(leaf)) {
        SetLevels(*setting_);
        hasPlainCandidate_ = offersPlainCollection;
    } else {
        auto const parent = setting_->GetSettingParent();
        // The parent's elements are taken to be the first of the setting's own. What follows them
        // is the tail with which each candidate ends.
        std::size_t const depth = parent ? parent->GetElements().size() : 0;
        auto const& elements = setting_->GetElements();
        plainSetting_.Append(elements.begin() + depth, elements.end());
        if (parent && parent->GetKind() == AttributeId::kFeature) SetLevels(*parent);
        hasPlainCandidate_ = offersPlainCollection || !leaf.IsValidSyntax(AVTE_LISTOFATTRIBUTES);
    }
    // Without levels there is no walk: even the plain candidate isn't offered.
    isFinished_ = levels_.empty();
    SetCombinations();
}

void FallbackContextIterator::SetLevels(SettingIdWithContext const& context) {
    for (Element const& element : context.GetElements()) {
        if (element->GetAttributeIdType() == AttributeId::kListOfValuesItem) {
            // An item of a list goes with the collection before it. It is left out where the
            // counterpart takes that level's place.
            if (!levels_.empty()) levels_.back().asItIs.push_back(element);
            continue;
        }
        FeatureId const& feature = AsFeature(*element);
        bool const isCompanion = feature.IsVraxContextFeature();
        Level level{{}, Element(nullptr), isCompanion};
        level.asItIs.push_back(element);
        if (auto counterpart = isCompanion ? feature.TryToGetParentFeatureCorrespondingToThisContextFeature()
                                           : feature.TryToGetCorrespondingContextFeature())
            level.counterpart = std::move(counterpart);
        levels_.push_back(std::move(level));
    }
    while (!levels_.empty() && !AsFeature(*levels_.back().asItIs[0]).IsContextParentFeature())
        levels_.pop_back();
    if (levels_.size() > kMostLevels) outermost_ = levels_.size() - kMostLevels;
}

// Each combination has the outermost level in play. When all are tried, that level leaves.
void FallbackContextIterator::SetCombinations() {
    combinations_.clear();
    combination_ = 0;
    std::size_t const count = levels_.size() - outermost_;
    if (count == 0) return;
    auto const level = [](std::size_t index) { return Combination{1} << index; };
    Combination const all = level(count) - 1;
    combinations_.push_back(all);
    // Leaves out one level at a time, the innermost first and never the outermost: four levels
    // give 0b0111, 0b1011 and 0b1101. With three levels these would be the pairs added below, and
    // each would be tried twice.
    if (count == 2 || count > 3)
        for (std::size_t left = count; --left > 0;) combinations_.push_back(all & ~level(left));
    if (count == 5)
        for (Combination const three : {0b00111, 0b01011, 0b01101, 0b10011, 0b10101, 0b11001})
            combinations_.push_back(three);
    if (count > 2) {
        for (std::size_t other = 1; other < count; ++other) combinations_.push_back(level(0) | level(other));
        combinations_.push_back(level(0));
    }
}

bool FallbackContextIterator::MoreContexts() const noexcept {
    if (isFinished_) return false;
    if (hasPlainCandidate_) return true;
    // The last level ends the walk as it is, unless it is the only one.
    std::size_t const count = levels_.size() - outermost_;
    return count > 1 || (count == 1 && (variant_ == 0 || levels_.size() == 1));
}

SettingIdWithContext const& FallbackContextIterator::GetNext() {
    if (!MoreContexts()) return *setting_;
    if (combinations_.empty()) {
        isFinished_ = isUnchanged_ = true;
        MakeCandidate(0, 0);
        return *candidate_;
    }
    Combination const levels = combinations_[combination_];
    isUnchanged_ = variant_ == 0;
    MakeCandidate(levels, variant_);
    // A combination of n levels has the variants 0 to n. Because `variant_` starts at 1, the first
    // combination skips the exact path; later ones start at 0.
    if (variant_++ == static_cast<std::size_t>(std::popcount(levels))) {
        variant_ = 0;
        if (++combination_ == combinations_.size()) {
            ++outermost_;
            SetCombinations();
        }
    }
    return *candidate_;
}

// Variant 1 replaces the innermost level of the combination, and so on outwards.
void FallbackContextIterator::MakeCandidate(Combination levels, std::size_t variant) {
    candidate_->Clear();
    auto const push = [&](Element const& element) {
        candidate_->SetEnd(candidate_->GetElements().size(), element);
    };
    for (std::size_t i = outermost_; levels != 0; ++i, levels >>= 1) {
        if (!(levels & 1)) continue;
        Level const& level = levels_[i];
        // The mask shrinks with each shift, so its bit count says how many chosen levels are left
        // from here inwards. For 0b101 and variant 2, the outermost level counts 2 and is varied,
        // while the innermost counts 1 and isn't.
        bool const isVaried = variant == static_cast<std::size_t>(std::popcount(levels));
        if (level.counterpart && (isVaried || (variant != 0 && level.isCompanion)))
            push(level.counterpart);
        else
            for (Element const& element : level.asItIs) push(element);
    }
    for (Element const& element : plainSetting_) push(element);
}

}  // namespace drv
