#include "game/common/elements/ButtonElement.h"

#include "game/common/MirokAudioManager.h"
#include "game/common/elements/DefaultButtonElement.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<ButtonElement> ButtonElement::type{"ButtonElement", Component::type};
const Type<CancelButtonElement> CancelButtonElement::type{"CancelButtonElement", ButtonElement::type};

Observable<> ButtonElement::OnClick() { return UISimpleButtonExt::OnClick(this); }
const StateColors& ButtonElement::Colors() { return RequireComponent<Button>(this)->Colors(); }
void ButtonElement::SetColors(const StateColors& colors) {
    RequireComponent<Button>(this)->SetColors(colors);
}
bool ButtonElement::IsInteractable() { return RequireComponent<Button>(this)->IsInteractable(); }
void ButtonElement::SetInteractable(bool interactable) {
    RequireComponent<Button>(this)->SetInteractable(interactable);
}

void CancelButtonElement::OnCreate() {
    if (!GetSceneObject()->TryGetComponent<Button>()) RequireComponent<DefaultButtonElement>(this);
    RequireComponent<Button>(this)->OnClick().Subscribe(
        this, [] { MirokAudioManager::Instance()->Play("s_cancel"); });
    RequireComponent<BackButton>(this);
}
