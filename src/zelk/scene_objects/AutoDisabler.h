#pragma once

#include "engine/scene/Component.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// Hides its object once, when that is active for the first time. Other code shows it.
class AutoDisabler final : public Component {
public:
    static const Type<AutoDisabler> type;

private:
    void OnCreate() override;
};

}  // namespace Zelk
