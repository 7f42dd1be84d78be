#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// How fast the particle system of its object plays, from its start on: 2 is twice as fast.
class ParticleSpeed final : public Component {
public:
    static const Type<ParticleSpeed> type;

private:
    void OnStart() override;

    float playbackSpeed = 1;  // Saved.
};

}  // namespace Zelk
