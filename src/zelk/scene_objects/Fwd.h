/*
 * Declares scene object types so that headers can name them without their definitions.
 */
#pragma once

#include "zelk/core/Fwd.h"

namespace Zelk {

class GameObjectMatcher;
class GameObjectPool;
class GameObjectPoolManager;
class ObjectOrComponent;
class State;
class StateMachine;
class StateQuorvelBase;

}  // namespace Zelk
