#pragma once

#include "game/layout/LayoutMode.h"
#include "zelk/input/cameras/RememberedCamera.h"

/// From the editor: the player walks with one photographer, who stays where he has led him, looking the same
/// way.
class LayoutMode::PhotograperViewWhenEditState final : public State {
public:
    /// To be called before the state is pushed. Whoever falls off the layout is put to `restartPosition`.
    void SetCamera(const Engine::Ref<Structure>& photographer, const Zelk::TransformState& restartPosition);
    const Engine::Ref<Structure>& Photographer() const { return structure; }
    /// Where he stood before.
    Engine::Vector3 PrevStructurePos() const { return prevStructurePos; }

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void PutCameraOnto(const Engine::Transform& figure);

    Engine::Ref<Structure> structure;
    Zelk::RememberedCamera own;  // His, before the walk.
    Zelk::TransformState restartPosition;
    Engine::Vector3 prevStructurePos;
};
