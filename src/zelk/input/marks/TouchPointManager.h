#pragma once

#include "engine/graphics/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Tells shaders where the player touches the world, as `_Zelk_TouchPos`: from 0 to 1, from the lower left
/// corner. The last place stays when the finger has gone.
class TouchPointManager final : public Object {
public:
    static const Type<TouchPointManager> type;
    static const Ref<TouchPointManager>& Instance();
    TouchPointManager();

    Vector2 TouchPosRate() const { return touchPosRate; }
    static Vector2 ScreenToRate(Vector2 pixel);
    /// Where the main camera shows a point of the world, in pixels.
    static Vector2 ScreenToScreen(Vector3 worldPoint);

private:
    Vector2 touchPosRate{0.5f, 0.5f};
};

/// Gives the picture called "View" below an object a shader that shows the scene around the last touch, and
/// keeps copies of the scene coming while the object can be seen.
class TouchPointMirror final : public Component {
public:
    static const Type<TouchPointMirror> type;

private:
    void OnStart() override;
    void OnDestroy() override;

    Ref<SceneObject> view;  // Saved.
    Ref<Material> mat;
};

}  // namespace Zelk
