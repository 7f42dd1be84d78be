#include "zelk/core/objects/ParticleSpeed.h"

#include "engine/rendering/ParticleSystem.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<ParticleSpeed> ParticleSpeed::type{"Zelk::ParticleSpeed",
                                              Component::type,
                                              {{"playbackSpeed", &ParticleSpeed::playbackSpeed}},
                                              {.needs = &TypeOf<ParticleSystem>()}};

void ParticleSpeed::OnStart() {
    GetSceneObject()->GetComponent<ParticleSystem>().playbackSpeed = playbackSpeed;
}

}  // namespace Zelk
