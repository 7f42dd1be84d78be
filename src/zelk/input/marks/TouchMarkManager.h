#pragma once

#include <unordered_map>

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Shows a mark below each finger, the one of the library's settings. Without that there are none.
class TouchMarkManager final : public Component {
public:
    static const Type<TouchMarkManager> type;
    static const Ref<TouchMarkManager>& Instance();

private:
    struct Item {
        Ref<CanvasGroup> cgroup;
        float alpha = 0;
        /// Nothing was heard of the finger since the last update.
        bool end = false;
    };

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void Show(int finger, Vector2 pixel);
    Item CreateTouchImage() const;

    std::unordered_map<int, Item> dict;  // By finger.
};

}  // namespace Zelk
