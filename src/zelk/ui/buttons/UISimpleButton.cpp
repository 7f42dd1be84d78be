#include "zelk/ui/buttons/UISimpleButton.h"

#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISelectionStateManager.h"

namespace Zelk {

const Type<UISimpleButton> UISimpleButton::type{"Zelk::UISimpleButton", Button::type};

UISimpleButton::UISimpleButton() { SetTransition(Transition::Custom); }

const std::vector<Ref<UISimpleImageBase>>& UISimpleButton::Bases() {
    return BindComponentsInChildren<UISimpleImageBase>(this, bases, true);
}

const std::vector<Ref<Graphic>>& UISimpleButton::Graphics() {
    return BindComponentsInChildren<Graphic>(this, graphics, true);
}

void UISimpleButton::OnPointerClick(PointerEvent& event) {
    Button::OnPointerClick(event);
    if (IsInteractable()) ShowClick();
}

void UISimpleButton::OnSubmit() {
    Button::OnSubmit();
    if (IsInteractable()) ShowClick();
}

void UISimpleButton::ShowClick() {
    const Ref<UISelectionStateManager>& states = UISelectionStateManager::Instance();
    if (!states) return;
    for (const Ref<UISimpleImageBase>& image : Bases())
        if (image) states->Click(image->PanelIndex());
}

void UISimpleButton::ChangeSelectionState(SelectionState state) {
    const Ref<UISelectionStateManager>& states = UISelectionStateManager::Instance();
    if (!states) return;
    for (const Ref<UISimpleImageBase>& image : Bases())
        if (image) states->ChangeSelectionState(image->PanelIndex(), state);
}

void UISimpleButton::ShowState(SelectionState state, bool isInstant) {
    bool isDisabled = state == SelectionState::Disabled;
    if (isDisabled != std::exchange(disabled, isDisabled))
        for (const Ref<Graphic>& graphic : Graphics())
            if (graphic) graphic->SetFadeAlpha(isDisabled ? 0.8f : 1);
    // Afterwards, since the ring has an alpha of its own.
    Button::ShowState(state, isInstant);
    // Also for a disabled one: it may have been pressed until now.
    ChangeSelectionState(state);
}

}  // namespace Zelk
