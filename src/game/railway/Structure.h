#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"

/// Something that players put onto their layouts, on the root object of its model: a house, a tree, a
/// photographer. The model stands on the ground at its origin.
class Structure final : public Engine::Component {
public:
    static const Engine::Type<Structure> type;

    /// Turns the eyes of the photographer ahead again.
    void ResetCameraTransform();
    /// For a structure that has found its place: puts the stand away that it was shown on.
    void ShowBaseModel();

    // Saved.
    /// Stands upright on a slope, like a house. Other things lean with the ground.
    bool IsStandStraight = false;
    /// What it stands on while it is shown by itself. May be null.
    Engine::Ref<Engine::Transform> BaseModel;
    bool showBaseModel = false;
    /// What a photographer sees. Null for all others.
    Engine::Ref<Engine::VirtualCamera> Camera;
    // At which shares of the screen's height simpler models take over. Kept for models that bring them.
    float LOD0 = 1;
    float LOD1 = 0.5f;
    float LOD2 = 0.05f;

    // This run only.
    /// Of the photographer's eyes, above the structure's origin.
    float CameraHeight = 0;

private:
    void OnCreate() override;
};
