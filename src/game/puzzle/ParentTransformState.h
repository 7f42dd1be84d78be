#pragma once

#include "zelk/scene_objects/TransformExt.h"

/// Where an object hangs in the scene, to put it back there: its parent and its local pose.
struct ParentTransformState {
    ParentTransformState() = default;
    explicit ParentTransformState(const Engine::Ref<Engine::Transform>& transform);
    /// Does nothing for an object that was destroyed.
    void Revert() const;

    Engine::Ref<Engine::Transform> transform;
    Engine::Ref<Engine::Transform> parent;  // Null for a root.
    Zelk::TransformState local;
};
