#pragma once

#include <limits>

#include "engine/scene/Component.h"

namespace Engine {

/// The components that are called in each frame: the started components, by execution order, for each kind of
/// update that their class overrides. The frame loop runs the lists; components enter and leave them by
/// themselves.
class ComponentCalls {
public:
    enum Kind { FixedUpdate, Update, LateUpdate };

    /// Starts what has not started, also what is made meanwhile.
    static void RunStarts();
    /// Those whose execution order lies between the two, both included.
    static void Run(Kind kind, int firstOrder = std::numeric_limits<int>::min(),
                    int lastOrder = std::numeric_limits<int>::max());
    static void TellPause(bool isPaused);
    static void TellFocus(bool hasFocus);

    enum Touch { TriggerEnter, TriggerExit, ControllerHit };
    /// Calls the active components of one object.
    static void TellTouch(const SceneObject& object, Touch touch, const Ref<Component>& collider);

private:
    friend class Component;
    /// Called while a component is still a plain Component, to tell later which callbacks a class overrides.
    static void LearnDefaults(const Component& component);
    static bool Overrides(const Component& component, Kind kind);
    static void Add(Component& component);
    static void Remove(Component& component);
};

}  // namespace Engine
