#pragma once

#include "engine/cameras/Fwd.h"
#include "layout_mode/LayoutMode.h"

/// Rides in a train: over the driver's shoulder, or on a seat further back. The player looks around, and goes
/// from one camera to the next, through all cars of all trains.
class LayoutMode::TrainViewState final : public State {
public:
    void NextCamera() { Step(1); }

private:
    void OnInitialize() override;
    void Begin();
    void CollectCameras();
    void Step(int by);
    void UpdateViewCamera();

    std::vector<Engine::Ref<Engine::VirtualCamera>> viewCameras;
    int nowCameraIndex = 0;
    Engine::Ref<Engine::VirtualCamera> currentCam;
    /// Another one has been chosen since the last update.
    bool isChosen = false;
};
