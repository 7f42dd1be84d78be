#pragma once

#include "engine/cameras/Fwd.h"
#include "game/layout/watching/CameraRowState.h"
#include "zelk/input/cameras/RememberedCamera.h"

/// Rides in a train: over the driver's shoulder, or on a seat further back. The player looks around, and goes
/// from one camera to the next, through all cars of all trains.
class LayoutMode::TrainViewState final : public CameraRowState {
public:
    /// Whether there is a train. Its cars may be without cameras all the same.
    static bool IsChangableState(const LayoutMode& layout) { return layout.IsPlacedTrains(); }
    void NextCamera() { Step(1); }

private:
    void OnInitialize() override;
    void Begin();
    void CollectCameras();
    int CameraCount() const override { return int(viewCameras.size()); }
    void UpdateViewCamera() override;
    /// From where the present camera looks now.
    void LookAround();
    /// The next time it looks ahead again.
    void Release();

    std::vector<Engine::Ref<Engine::VirtualCamera>> viewCameras;
    Engine::Ref<Engine::VirtualCamera> currentCam;
    Zelk::RememberedCamera seat;  // As it was before the player sat down.
};
