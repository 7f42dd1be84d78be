#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// On what only those shall see who make a scene: the game hides its object at once.
class ActivateWhenEditor final : public Component {
public:
    static const Type<ActivateWhenEditor> type;

private:
    void OnCreate() override;
};

}  // namespace Zelk
