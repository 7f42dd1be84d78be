/*
 * Gives a button object a small face for its clicks and for whether it can be used, passing each
 * call on to Button or UISimpleButtonExt. The cancelling kind adds a sound and a BackButton when
 * it is created.
 */
#include "front_end/elements/ButtonElement.h"

#include "engine/ui/controls/Button.h"
#include "front_end/MirokAudioManager.h"
#include "scene_objects/GameObjectExt.h"
#include "ui/back/BackButtonManager.h"
#include "ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<ButtonElement> ButtonElement::type{"ButtonElement", Component::type};
const Type<CancelButtonElement> CancelButtonElement::type{"CancelButtonElement", ButtonElement::type};

Observable<> ButtonElement::OnClick() { return UISimpleButtonExt::OnClick(this); }
bool ButtonElement::IsInteractable() { return RequireComponent<Button>(this)->IsInteractable(); }
void ButtonElement::SetInteractable(bool interactable) {
    RequireComponent<Button>(this)->SetInteractable(interactable);
}

void CancelButtonElement::OnCreate() {
    // The audio manager is looked up at each click, not when the button is made.
    RequireComponent<Button>(this)->OnClick().Subscribe(
        this, [] { MirokAudioManager::Instance()->Play("s_cancel"); });
    RequireComponent<BackButton>(this);
}
