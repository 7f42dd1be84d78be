#include "zelk/core/objects/MaterialPropertyBlockHelper.h"

#include "engine/rendering/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<MaterialPropertyBlockHelper> MaterialPropertyBlockHelper::type{
    "Zelk::MaterialPropertyBlockHelper",
    Component::type,
    {{"_renderer", &MaterialPropertyBlockHelper::_renderer}}};

void MaterialPropertyBlockHelper::OnCreate() {
    if (!_renderer) _renderer = GetSceneObject()->TryGetComponent<Renderer>();
}

void MaterialPropertyBlockHelper::SetPropertyBlock() { _renderer->Properties() = materialPropertyBlock; }

}  // namespace Zelk
