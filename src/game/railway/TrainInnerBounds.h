#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"

/// On a car model that came from another program: keeps that program's meshes, below a child whose name
/// begins with "QRN", and shows in their place what was made of them, the children "OuterMeshes" and
/// "InnerMeshes".
///
/// Its box tells which of the original meshes belong to the interior. Apply marks them, for whoever makes
/// the two children.
class TrainInnerBounds final : public Engine::Component {
public:
    static const Engine::Type<TrainInnerBounds> type;

    void Apply();
    void TranslateZ(float z);

    // Saved.
    /// In the car's own space.
    Engine::Vector3 boundsCenter;
    Engine::Vector3 boundsSize;
    /// The car has no interior.
    bool outerOnly = false;

private:
    void OnCreate() override;
    void DrawGizmos();
    void MarkInnerMeshes();
};

/// A mesh object of the original that belongs to the interior.
class TrainInnerMeshMark final : public Engine::Component {
public:
    static const Engine::Type<TrainInnerMeshMark> type;
};

/// A mesh object that was made for the interior.
class TrainInnerMesh final : public Engine::Component {
public:
    static const Engine::Type<TrainInnerMesh> type;
};
