#pragma once

#include "game/layout/LayoutMode.h"
#include "zelk/scene_objects/TransformExt.h"

/// The player is a photographer of the layout, and walks through it: what the states for that have in common.
class PhotographerWalk {
public:
    /// The sticks and the key for jumping, for players without a gamepad.
    static void Register(LayoutMode::State& state, LayoutMode& layout);
    /// From where the photographer's camera stands. Whoever falls off the layout is put to `restartPosition`.
    static void Start(const Structure& photographer, const Zelk::TransformState& restartPosition);
    /// He is not in his own way, and not in his own pictures.
    static void SetVisible(const Engine::Ref<Structure>& photographer, bool visible);
};
