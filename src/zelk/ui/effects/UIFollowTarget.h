#pragma once

#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Keeps its object over something in the world, such as a name over a train. Does nothing on a canvas that
/// lies in the world itself.
class UIFollowTarget final : public UiComponent {
public:
    static const Type<UIFollowTarget> type;

    // Saved.
    Ref<Transform> target;
    /// Null means the main camera.
    Ref<Camera> targetCamera;

private:
    void OnStart() override;
    void Follow();
};

/// The other way round: keeps something in the world below its object, which stands on an overlay canvas.
class UIInverseFollowTarget final : public UiComponent {
public:
    static const Type<UIInverseFollowTarget> type;

    // Saved.
    /// On this plane; otherwise at a distance from the camera.
    bool plane = false;
    Vector3 planeNormal;
    Vector3 planePoint;
    float distance = 1;
    Ref<Transform> target;
    /// Null means the main camera.
    Ref<Camera> targetCamera;

private:
    void OnStart() override;
    void Carry();
};

}  // namespace Zelk
