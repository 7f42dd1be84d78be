#pragma once

#include "core/Fwd.h"

namespace Zelk {

class GameObjectMatcher;
class GameObjectPool;
class IParameterDictionary;
class SaveRawData;
class State;
class StateMachine;
class StateQuorvelBase;

}  // namespace Zelk
