// Setting paths as tests write them, and as the texts that they compare:
//   ToText(Path(kInserts, Item{2}, kMediaSize)) is "insert-sheet/#2/media-size"
#pragma once

#include <string>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

// A type of its own keeps items apart from features: Path(3) pushes the feature with number 3,
// while Path(Item{3}) pushes the list item 3.
struct Item {
    std::uint32_t index;
};

template <class... Parts>
FeatureIdWithContext Path(Parts... parts) {
    // The overloads of Push choose by the type of each part, and the parts are pushed from left to
    // right.
    struct Pusher {
        FeatureIdWithContext path;
        void Push(tagFeatureEnum feature) { path.PushFeature(feature); }
        void Push(int feature) { path.PushFeature(tagFeatureEnum(feature)); }
        void Push(Item item) { path.PushListOfValuesItemId(ListOfValuesItemId(item.index)); }
    } pusher;
    (pusher.Push(parts), ...);
    return pusher.path;
}

template <class... Parts>
SharedPtr<SettingIdWithContext> SharedPath(Parts... parts) {
    return Path(parts...).Clone();
}

inline std::string ToText(SettingIdWithContext const& path) {
    // The job has no elements to join and would otherwise give an empty text.
    if (path.IsFeatJob()) return "job";
    std::string text;
    for (auto const& element : path.GetElements()) {
        if (!text.empty()) text += '/';
        text += element->GetAttributeIdType() == AttributeId::kListOfValuesItem
                    ? '#' + std::to_string(static_cast<ListOfValuesItemId const&>(*element).GetItemIndex())
                    : element->GetAsVraxString().ToUtf8();
    }
    return text;
}

}  // namespace drv
