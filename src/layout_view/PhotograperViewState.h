#pragma once

#include "layout_mode/LayoutMode.h"
#include "scene_objects/TransformExt.h"

/// Through the eyes of the photographers on the layout, one after the other. The player walks about with
/// them; they stand where they were when he has gone.
class LayoutMode::PhotograperViewState final : public State {
public:
    /// Whether there is a photographer.
    static bool IsChangableState(const LayoutMode& layout);
    /// The next photographer. The only one stays where the player has led him.
    void NextCamera();

private:
    void OnInitialize() override;
    void Begin();
    void Step(int by);
    /// Takes the photographer at the index in place of the present one.
    void TakeOver();
    void Release();

    std::vector<Engine::Ref<Structure>> viewCameras;
    int nowCameraIndex = 0;
    /// Another one has been chosen since the last update.
    bool isChosen = false;
    Engine::Ref<Structure> prev;
    /// Of his camera, before the walk.
    Zelk::TransformState state;
};
