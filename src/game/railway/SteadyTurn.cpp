#include "game/railway/SteadyTurn.h"

#include "engine/base/Time.h"
#include "engine/scene/Transform.h"

using namespace Engine;

const Type<SteadyTurn> SteadyTurn::type{"SteadyTurn", Component::type, {{"speed", &SteadyTurn::speed}}};

void SteadyTurn::OnUpdate() {
    const Ref<Transform>& transform = GetTransform();
    transform->SetLocalRotation(transform->LocalRotation() * Quaternion::Euler(speed * Time::Delta()));
}
