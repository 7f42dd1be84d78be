/*
 * Hands the saved sizes to the layout as wishes, one axis at a time. Switching the element on or
 * off, or setting another preferred size, marks the parent, because it is the parent's arrangement
 * that depends on these numbers.
 */
#include "engine/ui/layout/LayoutElement.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<LayoutElement> LayoutElement::type{"LayoutElement",
                                              UiComponent::type,
                                              {{"ignored", &LayoutElement::isIgnored},
                                               {"minimum", &LayoutElement::minimum},
                                               {"preferred", &LayoutElement::preferred},
                                               {"flexible", &LayoutElement::flexible},
                                               {"priority", &LayoutElement::priority}}};

void LayoutElement::SetPreferred(Vector2 size) {
    // The same size again does not cause another layout.
    if (size == preferred) return;
    preferred = size;
    Mark();
}

SizeWish LayoutElement::Wish(Axis axis) const {
    int i = int(axis);
    return {minimum[i], preferred[i], flexible[i]};
}

// Does nothing for an object at the root, which has no parent to mark.
void LayoutElement::Mark() {
    // The group above looks at its children again.
    if (GetSceneObject() && GetTransform()->Parent()) Layout::Mark(GetTransform()->Parent());
}

}  // namespace Engine
