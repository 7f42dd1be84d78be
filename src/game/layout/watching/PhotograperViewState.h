#pragma once

#include "game/layout/watching/CameraRowState.h"
#include "zelk/input/cameras/RememberedCamera.h"

/// Through the eyes of the photographers on the layout, one after the other. The player walks about with
/// them; they stand where they were when he has gone.
class LayoutMode::PhotograperViewState final : public CameraRowState {
public:
    /// Whether there is a photographer.
    static bool IsChangableState(const LayoutMode& layout);
    /// The next photographer. The only one stays where the player has led him.
    void NextCamera();

private:
    void OnInitialize() override;
    void Begin();
    int CameraCount() const override { return int(viewCameras.size()); }
    /// The photographer at the index takes over from the present one.
    void UpdateViewCamera() override;
    void Release();

    std::vector<Engine::Ref<Structure>> viewCameras;
    Engine::Ref<Structure> prev;
    // Of his camera, before the walk.
    Zelk::RememberedCamera own;
    Zelk::TransformState restartPosition;
};
