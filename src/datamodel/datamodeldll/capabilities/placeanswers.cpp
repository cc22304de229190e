/*
 * Turns a path into the key under which an answer is kept, without its list items, and hashes such
 * keys for the map.
 */
#include "datamodel/datamodeldll/capabilities/placeanswers.h"

namespace drv {

PlaceAnswers::Key PlaceAnswers::MakeKey(SettingIdWithContext const& path) {
    Key key;
    auto const& elements = path.GetElements();
    auto const& checksums = path.GetSettingIdWithContextVectorChecksum();
    for (std::size_t i = 0; i < checksums.size(); ++i)
        if (elements[i]->GetAttributeIdType() != AttributeId::kListOfValuesItem) key.push_back(checksums[i]);
    return key;
}

std::size_t PlaceAnswers::Hash::operator()(Key const& key) const noexcept {
    std::size_t hash = 0;
    // Multiplying after each element makes the order of the elements count.
    for (std::uint32_t const checksum : key) hash = (hash ^ checksum) * 0x9E3779B97F4A7C15;
    return hash ^ (hash >> 32);
}

}  // namespace drv
