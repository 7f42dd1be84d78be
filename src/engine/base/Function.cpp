#include "engine/base/Function.h"

#include "engine/base/Errors.h"

void Engine::Detail::ThrowEmptyFunction() { throw InvalidOperationError("An empty Function was called."); }
