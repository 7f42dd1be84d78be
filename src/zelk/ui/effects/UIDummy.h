#pragma once

#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Gives its object a stand-in that looks like it and does nothing, to keep its place while the object itself
/// is elsewhere, as in the player's hand.
class UIDummy final : public Component {
public:
    static const Type<UIDummy> type;

    /// Right after the object among its neighbours. Lies over it when it appears, and then stays there.
    const Ref<SceneObject>& Value();
    void Vanish();

    /// What can be seen of the object itself, without its children. Not active, and without a parent.
    static Ref<SceneObject> CreateDummy(const Ref<SceneObject>& original);

private:
    void OnDestroy() override { Destroy(value); }

    Ref<SceneObject> value;
};

}  // namespace Zelk
