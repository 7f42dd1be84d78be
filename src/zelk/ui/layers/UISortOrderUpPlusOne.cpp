/*
 * Gives its object a canvas of its own, sorted one above the nearest enclosing canvas that is
 * drawn by itself. OnStart adds that canvas and Revert() destroys it, on request or with the
 * component.
 */
#include "zelk/ui/layers/UISortOrderUpPlusOne.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

const Type<UISortOrderUpPlusOne> UISortOrderUpPlusOne::type{"Zelk::UISortOrderUpPlusOne", Component::type};

void UISortOrderUpPlusOne::OnStart() {
    Ref<Canvas> above = GetSceneObject()->TryGetComponentInParents<Canvas>();
    // One that lies within another has no order of its own.
    while (above && !above->IsDrawnByItself())
        above = above->GetTransform()->Parent()->GetSceneObject()->TryGetComponentInParents<Canvas>();
    if (!above) return;
    // `canvas` stays null if none can be added, and the object then keeps its place.
    canvas = GetSceneObject()->AddComponent<Canvas>();
    if (!canvas) return;
    canvas->SetOverridesSorting(true);
    // Below a canvas of order 5 this one gets 6. The value is read once, so later changes above
    // are not followed.
    canvas->SetSortingOrder(above->SortingOrder() + 1);
    canvas->SetExtraChannels(above->ExtraChannels());
}

void UISortOrderUpPlusOne::Revert() { DestroyNow(canvas); }

}  // namespace Zelk
