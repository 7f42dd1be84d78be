#include "game/common/elements/GamepadIconButton.h"

#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/elements/ClickEffects.h"
#include "zelk/input/gamepad/GamepadIcon.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<GamepadIconButton> GamepadIconButton::type{"GamepadIconButton",
                                                      Component::type,
                                                      {{"ButtonKey", &GamepadIconButton::ButtonKey},
                                                       {"Text", &GamepadIconButton::Text},
                                                       {"textObject", &GamepadIconButton::textObject},
                                                       {"activeType", &GamepadIconButton::activeType},
                                                       {"repeat", &GamepadIconButton::repeat},
                                                       {"se", &GamepadIconButton::se}}};

void GamepadIconButton::OnStart() {
    icon = Find(this, "GamepadIcon");
    if (textObject) Text = "#" + textObject->GetComponent<Engine::Text>().GetText();
    action = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(ButtonKey, Text, activeType);
    if (Ref<GamepadIcon> key = GetSceneObject()->TryGetComponentInChildren<GamepadIcon>())
        key->SetIcon(ButtonKey);
    FindButton();
}

void GamepadIconButton::FindButton() {
    button = GetSceneObject()->TryGetComponentInParents<Button>();
    if (button) UISimpleButtonExt::OnClick(button).Subscribe(this, [this] { CallButtonAction(); });
}

void GamepadIconButton::OnUpdate() {
    if (!button) FindButton();
    if (!button) return;
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    icon->SetActive(monitor->IsGamePadMode());
    if (activeType != monitor->CurrentActiveType() || !button->IsInteractable() || !button->IsEnabled())
        return;
    bool isPressed = repeat ? action->WasPressedKeyRepeat() : action->WasPressedThisFrame();
    // What is selected hears of a submit by itself.
    bool isSubmitted =
        ButtonKey == "Submit" && EventSystem::Current()->Selected() == button->GetSceneObject();
    if (isPressed && !isSubmitted && ClickableUtil::IsCanvasGroupInteractable(this) &&
        Input::TryPress(button->GetSceneObject()))
        button->Click();
}

void GamepadIconButton::CallButtonAction() {
    JumpALittle(GetTransform()->Parent());
    if (repeat || se == "__mute__") return;
    bool leadsBack = EqualsIgnoringCase(ButtonKey, "Cancel") || EqualsIgnoringCase(ButtonKey, "Return");
    MirokAudioManager::Instance()->Play(!se.empty() ? se : leadsBack ? "s_cancel" : "s_push");
}
