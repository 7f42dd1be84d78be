#include "engine/ui/CanvasGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"

namespace Engine {

const Type<CanvasGroup> CanvasGroup::type{
    "CanvasGroup",
    UiComponent::type,
    {{"alpha", &CanvasGroup::Alpha, &CanvasGroup::SetAlpha},
     {"interactable", &CanvasGroup::IsInteractable, &CanvasGroup::SetInteractable},
     {"blocksRaycasts", &CanvasGroup::BlocksRaycasts, &CanvasGroup::SetBlocksRaycasts},
     {"ignoresParents", &CanvasGroup::IgnoresParents, &CanvasGroup::SetIgnoresParents}}};

CanvasGroup::State CanvasGroup::StateOf(const SceneObject& object) {
    State state;
    for (Ref<Transform> at = object.GetTransform(); at; at = at->Parent()) {
        Ref<CanvasGroup> group = at->GetSceneObject()->TryGetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        state.alpha *= group->alpha;
        state.isInteractable &= group->isInteractable;
        state.blocksRaycasts &= group->blocksRaycasts;
        if (group->ignoresParents) break;
    }
    return state;
}

void CanvasGroup::SetAlpha(float newAlpha) {
    if (newAlpha == alpha) return;
    alpha = newAlpha;
    Tell();
}

void CanvasGroup::SetInteractable(bool interactable) {
    if (interactable == isInteractable) return;
    isInteractable = interactable;
    Tell();
}

void CanvasGroup::SetBlocksRaycasts(bool blocks) {
    if (blocks == blocksRaycasts) return;
    blocksRaycasts = blocks;
    Tell();
}

void CanvasGroup::SetIgnoresParents(bool ignores) {
    if (ignores == ignoresParents) return;
    ignoresParents = ignores;
    Tell();
}

void CanvasGroup::Tell() {
    if (!GetSceneObject() || !GetSceneObject()->IsActiveInHierarchy()) return;
    Canvas::MarkTreeOf(*GetSceneObject());
    GetSceneObject()->ForEachComponentInChildren<UiComponent>(
        [](UiComponent& each) { each.OnCanvasGroupChanged(); });
}

}  // namespace Engine
