#include "datamodel/datamodeldll/capabilities/placeanswers.h"

namespace drv {

namespace {

using Element = SettingIdWithContext::Element;

Element const* SkipItems(Element const* at, Element const* end) noexcept {
    while (at != end && (*at)->GetAttributeIdType() == AttributeId::kListOfValuesItem) ++at;
    return at;
}

}  // namespace

std::size_t PlaceAnswers::GetHash(SettingIdWithContext const& path) {
    auto const& elements = path.GetElements();
    std::size_t hash = 0;
    for (auto const* at = elements.begin(); (at = SkipItems(at, elements.end())) != elements.end(); ++at)
        hash = hash * 1000003 + (*at)->GetValueForChecksum();
    return hash;
}

bool PlaceAnswers::AreEqual(SettingIdWithContext const& left, SettingIdWithContext const& right) {
    auto const &elements = left.GetElements(), &others = right.GetElements();
    auto const *at = elements.begin(), *other = others.begin();
    for (;; ++at, ++other) {
        at = SkipItems(at, elements.end());
        other = SkipItems(other, others.end());
        if (at == elements.end() || other == others.end())
            return at == elements.end() && other == others.end();
        if ((*at)->GetValueForChecksum() != (*other)->GetValueForChecksum()) return false;
    }
}

void PlaceAnswers::Store(SettingIdWithContext const& path, bool value) {
    auto const found = answers_.find(path);
    if (found == answers_.end())
        answers_.emplace(path.Clone(), Answer{round_, value});
    else
        found->second = {round_, value};
}

}  // namespace drv
