#include "game/common/elements/ClickEffects.h"

#include "engine/ui/controls/Toggle.h"
#include "game/common/MirokAudioManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;
using UISimpleButtonExt::OnClick;

const Type<ButtonClickedAction> ButtonClickedAction::type{"ButtonClickedAction", Component::type};
const Type<AudioPlayButton> AudioPlayButton::type{
    "AudioPlayButton", Component::type, {{"key", &AudioPlayButton::key}}};

Tween JumpALittle(const Ref<Transform>& button) {
    return Tween::Punch([button] { return button->LocalScale(); },
                        [button](Vector3 scale) { button->SetLocalScale(scale); }, {0.1f, 0.1f, 0}, 0.2f, 1)
        .SetUnscaled()
        .EndWith(button);
}

void ButtonClickedAction::OnCreate() {
    OnClick(this).Subscribe(this, [this] { Jump(); });
}

void ButtonClickedAction::Jump() {
    tween.Complete();  // Two jumps never add up.
    tween = JumpALittle(GetTransform());
    MirokAudioManager::Instance()->Play("s_push");
}

void AudioPlayButton::OnCreate() {
    auto play = [this] { MirokAudioManager::Instance()->Play(key); };
    if (Ref<Toggle> toggle = GetSceneObject()->TryGetComponent<Toggle>())
        // In a group, the one that goes off is not heard.
        toggle->OnChanged().Subscribe(this, [=](bool isOn) {
            if (isOn || !toggle->Group()) play();
        });
    else
        OnClick(this).Subscribe(this, play);
}
