#pragma once

#include "core/Fwd.h"

namespace Zelk {

class GameObjectMatcher;
class GameObjectPool;
class ParameterDictionary;
class SaveRawData;
class State;
class StateMachine;
class StateQuorvelBase;

}  // namespace Zelk
