/*
 * Names classes ahead, so that headers can refer to them without their definitions.
 */
#pragma once

#include "core/Fwd.h"

namespace Zelk {

class GameObjectMatcher;
class GameObjectPool;
class GameObjectPoolManager;
class State;
class StateMachine;
class StateQuorvelBase;

}  // namespace Zelk
