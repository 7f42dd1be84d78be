#pragma once

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"

/// Gives some life to a camera that stands still: a slow zoom, or a slow look around. One camera at a time;
/// it holds what it has reached after ten seconds.
class AutoZoomCameraUtil {
public:
    enum class Kind { Zoom, Rotate };

    void Start(const Engine::Ref<Engine::VirtualCamera>& camera, Kind kind);
    void Update(float seconds);
    /// The camera has its own lens again. Does nothing when none is moved.
    void End();

private:
    void Apply();

    Engine::Ref<Engine::VirtualCamera> cam;
    Kind kind = Kind::Zoom;
    float firstFov = 0;  // Degrees, as all of these.
    float startFov = 0;
    float targetFov = 0;
    float startRot = 0;
    float targetRot = 0;
    float step = 0;  // In seconds since the start.
};
