#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"

/// A sample: the scene "Cameras", where each button looks at the diorama in another way, and fingers, the
/// gamepad or the device itself move the view.
class CameraShow final : public Engine::Component {
public:
    static const Engine::Type<CameraShow> type;

private:
    void OnStart() override;

    void Orbit();
    /// From a seat in the train.
    void Ride();
    void Map();
    void Slide();
    void Device();

    // Saved.
    Engine::Ref<Engine::VirtualCamera> front;
    Engine::Ref<Engine::VirtualCamera> above;
    Engine::Ref<Engine::VirtualCamera> platform;
};
