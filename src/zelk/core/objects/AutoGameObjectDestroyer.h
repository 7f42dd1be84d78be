#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Destroys its scene object after some seconds of game time.
class AutoGameObjectDestroyer final : public Component {
public:
    static const Type<AutoGameObjectDestroyer> type;
    float life = 1;

private:
    void OnUpdate() override;
};

/// Also shrinks it to nothing in the last quarter of a second.
class AutoGameObjectDestroyerWithScale final : public Component {
public:
    static const Type<AutoGameObjectDestroyerWithScale> type;
    float life = 1;
    Vector3 firstScale = Vector3::One();

private:
    void OnUpdate() override;
};

}  // namespace Zelk
