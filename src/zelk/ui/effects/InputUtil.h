#pragma once

#include "engine/input/PointerSource.h"
#include "engine/ui/events/EventSystem.h"

/// Where the UI's input comes from now.
namespace Zelk::InputUtil {

/// Null while no event system is active.
inline Engine::Ref<Engine::EventSystem> InputModule() { return Engine::EventSystem::Current(); }
/// Null while the UI takes no notice of the player.
inline Engine::PointerSource* Input() { return InputModule() ? &Engine::PointerSource::Current() : nullptr; }

}  // namespace Zelk::InputUtil
