#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/UiComponent.h"
#include "zelk/scene_objects/GameObjectPool.h"
#include "zelk/ui/lists/IScrollElement.h"

namespace Zelk {

/// Holds the place of an entry in a long list: as large as the template of its pool, and empty while it is
/// out of view. In view it has a copy of the template below it.
///
///     for (const Train& train : trains) UsePoolListElement::AddToContent(pool, content);
class UsePoolListElement final : public UiComponent, public IScrollElement, public LayoutItem {
public:
    static const Type<UsePoolListElement> type;
    static Ref<UsePoolListElement> AddToContent(const Ref<GameObjectPool>& pool,
                                                const Ref<Transform>& parent);

    void SetPool(const Ref<GameObjectPool>& newPool) { pool = newPool; }
    /// Null while it is out of view, or when the pool had none left.
    Ref<SceneObject> Copy() const;

    void SetVisible(bool visible) override;
    SizeWish Wish(Axis axis) const override;
    int LayoutPriority() const override;

private:
    Ref<GameObjectPool> pool;  // Saved.

    Ref<RentedGameObject> gobj;
};

}  // namespace Zelk
