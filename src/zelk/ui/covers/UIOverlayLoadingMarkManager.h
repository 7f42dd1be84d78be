#pragma once

#include "zelk/core/collections/VantorObjectDictionary.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/scene_objects/GameObjectPool.h"

namespace Zelk {

/// Shows over parts of the UI that something for them is on its way.
class UIOverlayLoadingMarkManager final : public Component {
public:
    static const Type<UIOverlayLoadingMarkManager> type;
    static const Ref<UIOverlayLoadingMarkManager>& Instance();

    /// A mark lies over the object while any of its requests is enabled.
    std::shared_ptr<ControlToken<>> Register(const Ref<SceneObject>& rect, bool enable = false);

private:
    struct Item {
        Ref<RentedGameObject> ui;
        /// The last one: its end gives the mark back.
        ControlTokenTable<> table;
    };

    void OnCreate() override;

    Ref<GameObjectPool> pool;
    VantorObjectDictionary<SceneObject, std::shared_ptr<Item>> dict;
};

}  // namespace Zelk
