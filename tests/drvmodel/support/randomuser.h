// Chooses at random, and only what a dialog offers. The same seed in front of the same offers makes the same
// choices; it makes nearly the same where other steps came before, so that a run can be repeated without some
// of them.
#pragma once

#include <random>

#include "drvmodel/support/dialogsession.h"

namespace drv {

class RandomUser {
public:
    explicit RandomUser(unsigned seed) : random_(seed) {}

    std::size_t Pick(std::size_t count) { return random_() % count; }

    // One change. Answers what he did.
    std::string Choose(DialogSession& session);
    // What has become of his last choice, if that is something else.
    std::string FindLostChoice(DialogSession& session) const;

    // Different settings of the job, each with a value that is offered now. None says again what another one
    // says: paper has its size and its type twice, and some types tell the coating.
    struct Choice {
        FeatureIdWithContext path;
        ValueId option;
        std::int32_t number = 0;

        void Make(DialogSession& session) const;
        bool Stands(DialogSession& session) const;
        std::string GetText() const;
    };
    std::vector<Choice> FindChoices(DialogSession& session, std::size_t count);

private:
    template <class Value>
    Value const& PickFrom(std::map<std::string, Value> const& all);
    std::optional<Choice> FindChoice(DialogSession& session, FeatureIdWithContext const& place);

    std::string ChooseIn(DialogSession& session, FeatureIdWithContext const& place);
    std::string ChooseFinishing(DialogSession& session);
    std::string ChooseForPages(DialogSession& session, tagFeatureEnum list);
    std::string ChooseForCover(DialogSession& session);
    std::string ChoosePaperByName(DialogSession& session);

    std::mt19937 random_;
    std::optional<Choice> wanted_;
};

}  // namespace drv
