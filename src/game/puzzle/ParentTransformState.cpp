#include "game/puzzle/ParentTransformState.h"

#include "engine/scene/Transform.h"

using namespace Engine;

ParentTransformState::ParentTransformState(const Ref<Transform>& transform)
    : transform(transform),
      parent(transform->Parent()),
      local(Zelk::TransformState::MakeFromLocal(transform)) {}

void ParentTransformState::Revert() const {
    if (!transform) return;
    transform->SetParent(parent);
    local.ToLocal(transform);
}
