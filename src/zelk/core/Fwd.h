/*
 * Names token and helper classes ahead of their definitions, and makes Engine's names visible
 * inside Zelk.
 */
#pragma once

#include "engine/scene/Fwd.h"

namespace Zelk {

using namespace Engine;

// The default argument stands here, so a definition that sees this must not repeat it.
template <class T = void>
class IReadOnlyControlToken;
class IControlToken;
template <class T = void>
class ControlToken;
template <class T = void>
class ControlTokenTable;

class ObjectDestroyer;
class SingletonUtil;

}  // namespace Zelk
