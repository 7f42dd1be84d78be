#pragma once

#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

/// A component that shows and hides its object in its own way, with an animation for example.
struct IActivable {
    virtual ~IActivable() = default;
    virtual void Activate(bool active, bool instant) = 0;
};

/// Shows or hides an object: by its IActivable, or else by its own switch.
void Activate(const ObjectOrComponent& object, bool active, bool instant = false);

}  // namespace Zelk
