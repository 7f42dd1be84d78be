/*
 * Counts the masks above an object and has the canvas tree marked whenever a mask changes.
 * Enabling, disabling, a new rectangle and a new setting all end in Tell, since they can alter how
 * the graphics below are drawn.
 */
#include "engine/ui/Mask.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScreenPoint.h"

namespace Engine {

const Type<Mask> Mask::type{
    "Mask", UiComponent::type, {{"showsGraphic", &Mask::ShowsGraphic, &Mask::SetShowsGraphic}}};
const Type<RectMask> RectMask::type{"RectMask", Mask::type};

int Mask::DepthOf(const SceneObject& object) {
    int depth = 0;
    // Starts at the parent, so an object's own mask does not count for itself.
    for (Ref<Transform> at = object.GetTransform()->Parent(); at; at = at->Parent()) {
        const SceneObject& above = *at->GetSceneObject();
        Ref<Mask> mask = above.TryGetComponent<Mask>();
        if (mask && mask->IsActiveAndEnabled()) depth++;
        Ref<Canvas> canvas = above.TryGetComponent<Canvas>();
        // A canvas that is drawn by itself ends the count, but a mask on that canvas's own object
        // has been counted by then.
        if (canvas && canvas->IsEnabled() && canvas->IsDrawnByItself()) break;
    }
    return depth;
}

void Mask::SetShowsGraphic(bool shows) {
    showsGraphic = shows;
    Tell();
}

bool Mask::Takes(Vector2 screenPoint, const Ref<Camera>& camera) const {
    // The whole rectangle takes touches, even where the graphic is transparent.
    return IsInRect(GetRect(), screenPoint, camera);
}

void Mask::Tell() {
    // The setter may run while there is no scene object, and then there is no tree to mark.
    if (GetSceneObject()) Canvas::MarkTreeOf(*GetSceneObject());
}

}  // namespace Engine
