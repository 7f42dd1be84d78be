#pragma once

#include "engine/base/Function.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

/// What a component wants done after somebody has changed it in a program for making scenes. In the game
/// nobody does: none of this ever happens there.
namespace Zelk::OnValidateUtil {

inline void DelayCall(const Function<void()>& /*a*/) {}
/// Unless the object has gone by then.
inline void DelayCall(const Ref<Object>& /*lifetime*/, const Function<void()>& /*func*/) {}
inline void Destroy(const Ref<Component>& /*c*/) {}
inline void Destroy(const Ref<SceneObject>& /*g*/) {}

}  // namespace Zelk::OnValidateUtil
