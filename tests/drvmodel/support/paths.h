// Setting paths as tests write them: Path(kInserts, Item{2}, kMediaSize)
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

struct Item {
    std::uint32_t index;
};

template <class... Parts>
FeatureIdWithContext Path(Parts... parts) {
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

}  // namespace drv
