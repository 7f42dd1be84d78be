#pragma once

#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Lets one finger push a flat picture, and two of them zoom it. It glides on when they let go.
class ScreenPinchCamera final : public Component {
public:
    static const Type<ScreenPinchCamera> type;

private:
    void OnStart() override;
    void OnUpdate() override;

    /// Without a panel of its own it takes one of the scene, or the one behind the UI.
    void SetDefaultValue();
    void Drag(const TouchEventData& touch);
    void Pinch(const PinchEventData& pinch);
    Vector2 CameraPosition() const;
    void TakeVelocity(Vector2 before);
    void Glide(float dt);
    void SlowDown(float dt);

    // Saved.
    Ref<TouchPanel> target;

    // This run only.
    Vector2 velocity;  // Of the camera, in metres per second.
    float velocityVelocity = 0;
    double lastPinchTime = 0;
    int lastPinchCount = 0;
    int frameCount = 0;
    Vector2 prevCameraPos;
};

}  // namespace Zelk
