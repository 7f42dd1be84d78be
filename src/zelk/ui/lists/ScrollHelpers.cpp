/*
 * Hides list children that are out of view, switches a scroll view on and off with the size of its
 * content, and hands drags up to outer scroll views. One culling component deactivates the
 * children themselves, the other stops only their drawing. The disabler looks each late update but
 * acts only when a size has changed. Drags climb in a chain, in which an active link takes over
 * from the one below it.
 */
#include "zelk/ui/lists/ScrollHelpers.h"

#include "engine/rendering/Renderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/events/SendEvent.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<ScrollCullChildrenElement> ScrollCullChildrenElement::type{"Zelk::ScrollCullChildrenElement",
                                                                      Component::type};
const Type<ScrollCullRendererElement> ScrollCullRendererElement::type{"Zelk::ScrollCullRendererElement",
                                                                      Component::type};
const Type<ScrollRectDisabler> ScrollRectDisabler::type{
    "Zelk::ScrollRectDisabler", Component::type, {{"scroll", &ScrollRectDisabler::scroll}}};
const Type<InnerScroll> InnerScroll::type{"Zelk::InnerScroll", Component::type};

void ScrollCullChildrenElement::SetVisible(bool visible) {
    for (const Ref<SceneObject>& child : ChildrenListPool(this)) child->SetActive(visible);
}

void ScrollCullRendererElement::SetVisible(bool visible) {
    // The components are looked up once, so what is added below later is not switched. An entry
    // that is null by then is passed over.
    if (!std::exchange(isCollected, true)) {
        renderers = GetSceneObject()->GetComponentsInChildren<Renderer>();
        canvasRenderers = GetSceneObject()->GetComponentsInChildren<Graphic>();
    }
    for (const Ref<Renderer>& renderer : renderers)
        if (renderer) renderer->SetEnabled(visible);
    for (const Ref<Graphic>& graphic : canvasRenderers)
        if (graphic) graphic->SetCulled(!visible);
}

void ScrollRectDisabler::OnCreate() {
    if (!scroll) scroll = GetSceneObject()->TryGetComponentInParents<ScrollView>(true);
}

void ScrollRectDisabler::OnLateUpdate() {
    if (!scroll || !scroll->Content()) return;
    Vector2 content = scroll->Content()->Size(), view = scroll->Viewport().Size();
    // With equal sizes nothing is set, so a view switched on or off elsewhere stays that way until
    // a size changes.
    if (AreClose(content, size1) && AreClose(view, size2)) return;
    size1 = content;
    size2 = view;
    // Only an axis that the view scrolls counts: too wide a content does not keep a purely
    // vertical view on.
    bool isNeeded = (scroll->ScrollsHorizontally() && view.x < content.x) ||
                    (scroll->ScrollsVertically() && view.y < content.y);
    // Once it is off, nobody could scroll back.
    if (!isNeeded && scroll->IsEnabled()) scroll->SetNormalizedPosition({0, 1});
    scroll->SetEnabled(isNeeded);
}

// The walk goes past a disabled InnerScroll. Stopping at an active one keeps the objects above
// from hearing the same drag twice.
void InnerScroll::PassOn(void (DragHandler::*callback)(PointerEvent&), PointerEvent& event) const {
    // The event system has told the other components of this object itself.
    for (Ref<Transform> at = GetTransform()->Parent(); at; at = at->Parent()) {
        SendEvent(at->GetSceneObject(), callback, event);
        // That one tells those above it.
        if (Ref<InnerScroll> other = at->GetSceneObject()->TryGetComponent<InnerScroll>();
            other && other->IsActiveAndEnabled())
            return;
    }
}

}  // namespace Zelk
