#pragma once

#include "engine/audio/Fwd.h"
#include "engine/base/Task.h"
#include "engine/scene/Fwd.h"

/// What trains ask of the rest of the game, all in one place.
namespace GameServices {

/// A car of that MTrain row, with its Id set. Fails when there is no such car.
Engine::Task<Engine::Ref<Engine::SceneObject>> InstantiateCar(int id);
/// The same, turned around in place: its rear end is what was its front.
Engine::Task<Engine::Ref<Engine::SceneObject>> InstantiateCarReversed(int id);

/// Wheels on rail joints, as a loop. None when there is no such sound.
Engine::Ref<Engine::AudioClip> JointSound();
/// Where the player turns sounds of the scene up and down.
Engine::Ref<Engine::AudioMixerGroup> SceneSounds();

}  // namespace GameServices
