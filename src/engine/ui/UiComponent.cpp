#include "engine/ui/UiComponent.h"

#include "engine/base/Errors.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Engine {

const Type<UiComponent> UiComponent::type{
    "UiComponent", Component::type, {}, {.needs = &RectTransform::type}};

RectTransform& UiComponent::GetRect() const {
    if (auto* rect = dynamic_cast<RectTransform*>(GetTransform().Get())) return *rect;
    throw InvalidOperationError("'" + GetSceneObject()->Name() + "' has no rectangle.");
}

Ref<Canvas> UiComponent::GetCanvas() const {
    return GetSceneObject()->TryGetComponentInParents<Canvas>(true);
}

}  // namespace Engine
