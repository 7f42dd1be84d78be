#pragma once

#include "engine/cameras/Fwd.h"
#include "game/layout/LayoutMode.h"

/// Taking a picture, over any state of watching: the player looks around from where he was, and presses the
/// shutter. The picture is in his own folder then.
class LayoutMode::TakePictureState final : public State {
public:
    /// For a view that moves by itself, which goes on. Null, or forgotten by the next picture: the player
    /// turns the camera.
    void SetTraceTransform(const Engine::Ref<Engine::Transform>& transform) { traceTransform = transform; }

private:
    void OnInitialize() override;
    void Begin();
    void End();
    /// Lamps glow, and the corners are darker.
    void SetPhotoFinish(bool isOn);
    void Trace();
    void Return();
    Engine::Task<> TakePicture();

    /// The one that was live.
    Engine::Ref<Engine::VirtualCamera> camera;
    Engine::Ref<Engine::Transform> traceTransform;
    /// Hide the keys while the picture is on its way.
    std::vector<std::shared_ptr<Zelk::ControlToken<bool>>> hiddenButtons;
};
