#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

/// A sample: the scene "Cameras", where each button looks at the diorama in another way, and fingers, the
/// gamepad or the device itself move the view.
class CameraShow final : public Engine::Component {
public:
    static const Engine::Type<CameraShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override { playing.Cancel(); }

    void Orbit();
    /// From a seat in the train.
    void Ride();
    /// Through the eyes of somebody on the platform.
    void Walk();
    void Jump();
    void Map();
    void Slide();
    void Device();
    Engine::Task<> HoldDevice();
    /// False when it is the present one, which the player has in his hand.
    bool Change(const Engine::Ref<Engine::VirtualCamera>& camera, float seconds);

    // Saved.
    Engine::Ref<Engine::VirtualCamera> around;
    Engine::Ref<Engine::VirtualCamera> front;
    Engine::Ref<Engine::VirtualCamera> above;
    Engine::Ref<Engine::VirtualCamera> platform;
    Engine::Ref<Engine::VirtualCamera> walker;
    /// For the thumbs, while somebody walks.
    Engine::Ref<Engine::SceneObject> sticks;
    Engine::Ref<Engine::Joystick> walkingStick;
    Engine::Ref<Engine::Joystick> lookingStick;
    /// What a gyroscope has told while somebody looked around with it, for devices without one.
    std::string recording;

    // This run only.
    Engine::Ref<Engine::VirtualCamera> present;
    bool isRiding = false;
    bool isWalking = false;
    bool hasGyroscope = false;
    Engine::CancellationSource playing;  // The recording.
};
