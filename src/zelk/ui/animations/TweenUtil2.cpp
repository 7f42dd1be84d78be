/*
 * Sets or tweens the alpha of an object through the CanvasGroup that RequireComponent() gets for
 * it.
 */
#include "zelk/ui/animations/TweenUtil2.h"

#include "engine/ui/CanvasGroup.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

void TweenUtil2::SetCanvasGroupAlpha(const ObjectOrComponent& object, float alpha) {
    // A null object is passed over before a component is asked for.
    if (object) RequireComponent<CanvasGroup>(object)->SetAlpha(alpha);
}

Tween TweenUtil2::TweenCanvasGroupAlpha(const ObjectOrComponent& object, float alpha, float seconds) {
    return Tween::To(RequireComponent<CanvasGroup>(object), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha,
                     alpha, seconds);
}

}  // namespace Zelk
