#include "game/common/elements/DefaultButtonElement.h"

#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/TweenUtil2.h"

using namespace Zelk;

const Type<FadingButton> FadingButton::type{"FadingButton", Button::type};
const Type<DefaultButtonElement> DefaultButtonElement::type{"DefaultButtonElement", FadingButton::type};

void FadingButton::ShowState(SelectionState state, bool isInstant) {
    Button::ShowState(state, isInstant);
    fade.Kill();
    Ref<SceneObject> look = Look();
    if (!look) return;
    bool isFaint = state == SelectionState::Pressed || state == SelectionState::Disabled;
    float alpha = isFaint ? 0.5f : 1;
    if (isInstant) return TweenUtil2::SetCanvasGroupAlpha(look, alpha);
    fade = TweenUtil2::TweenCanvasGroupAlpha(look, alpha, 0.2f).SetUnscaled().EndWith(look);
}

void DefaultButtonElement::ShowState(SelectionState state, bool isInstant) {
    FadingButton::ShowState(state, isInstant);
    // A press changes nothing about what is selected.
    if (state == SelectionState::Pressed || state == SelectionState::Disabled) return;
    bool isSelected = state == SelectionState::Selected;
    if (Ref<SceneObject> mark = Child(this, "Select")) mark->SetActive(isSelected);
}
