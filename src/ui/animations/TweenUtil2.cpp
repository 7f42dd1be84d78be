/*
 * Sets or animates the alpha of an object's CanvasGroup, which RequireComponent supplies.
 */
#include "ui/animations/TweenUtil2.h"

#include "engine/ui/CanvasGroup.h"
#include "scene_objects/GameObjectExt.h"

namespace Zelk {

void TweenUtil2::SetCanvasGroupAlpha(const ObjectOrComponent& object, float alpha) {
    if (object) RequireComponent<CanvasGroup>(object)->SetAlpha(alpha);
}

Tween TweenUtil2::TweenCanvasGroupAlpha(const ObjectOrComponent& object, float alpha, float seconds) {
    Ref<CanvasGroup> group = RequireComponent<CanvasGroup>(object);
    // Both functions hold the group and test it on each call: an empty reference reads as 0 and is
    // not written to.
    return Tween::To([group] { return group ? group->Alpha() : 0; },
                     [group](float value) {
                         if (group) group->SetAlpha(value);
                     },
                     alpha, seconds);
}

}  // namespace Zelk
