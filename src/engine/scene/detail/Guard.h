#pragma once

#include <exception>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"

namespace Engine::Detail {

void LogCallbackError(const Component& component, const char* callback);

/// Runs a callback; what it throws is logged with the names of component and object.
template <class Callback>
void Guard(Component& component, const char* name, Callback callback) {
    try {
        StartingUnder none;
        callback();
    } catch (...) {
        LogCallbackError(component, name);
    }
}

}  // namespace Engine::Detail
