#pragma once

#include "engine/base/Tween.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/input/Fwd.h"

/// A sample: what fingers do on the screen. One pushes the table, and lets it glide on; two turn it and bring
/// it nearer; a tap calls the guard. A sign says what was recognised. Shows how the streams of the touch
/// panel move a camera, so that whatever was touched stays below the fingers.
class FingerShow final : public Engine::Component {
public:
    static const Engine::Type<FingerShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;

    void Drag(const Zelk::TouchEventData& touch);
    void Pinch(const Zelk::PinchEventData& pinch);
    void Tap(const Zelk::TouchEventData& touch);
    /// Within the table.
    void MoveCamera(Engine::Vector3 way);
    void Say(const std::string& text);

    // Saved.
    Engine::Ref<Engine::Camera> eye;
    Engine::Ref<Engine::Text> sign;
    Engine::Ref<Engine::Transform> guard;

    // This run only.
    Engine::Vector3 velocity;  // Of the camera, in metres per second.
    Engine::Vector3 lastPosition;
    float spread = 1;  // Since the pinch has begun.
    float turn = 0;    // The same, in degrees.
    Engine::Tween walk;
};
