#pragma once

#include "engine/base/Object.h"
#include "engine/scene/Fwd.h"
#include "zelk/scene_objects/Fwd.h"

/// What players without a gamepad walk through the world with, in states that let them.
namespace WalkingSticks {

/// Two sticks on the screen: one walks, the other one turns the head.
void Register(Zelk::State& state, const Engine::Ref<Engine::SceneObject>& walking,
              const Engine::Ref<Engine::SceneObject>& turning);
/// Shows a control while the state is active, but not to players with a gamepad.
void BindActive(Zelk::State& state, const Engine::Ref<Engine::SceneObject>& control);

}  // namespace WalkingSticks
