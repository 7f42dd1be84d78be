#include "game/common/elements/ClickEffects.h"

#include "engine/base/Tween.h"
#include "engine/ui/controls/Toggle.h"
#include "game/common/MirokAudioManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;
using UISimpleButtonExt::OnClick;

const Type<ButtonClickedAction> ButtonClickedAction::type{"ButtonClickedAction", Component::type};
const Type<AudioPlayButton> AudioPlayButton::type{
    "AudioPlayButton", Component::type, {{"key", &AudioPlayButton::key}}};

namespace {

/// On whatever has jumped: knows its size at rest.
class LittleJump final : public Component {
public:
    static const Type<LittleJump> type;

    void Begin() {
        tween.Complete();  // Two jumps never add up.
        tween = Tween::Punch([] { return Vector3(); }, [this](Vector3 growth) { Grow(growth); },
                             {0.1f, 0.1f, 0}, 0.2f, 1)
                    .SetUnscaled()
                    .EndWith(this);
    }

private:
    void Grow(Vector3 growth) {
        const Ref<Transform>& pose = GetTransform();
        // Carousels and animations may have given it another size meanwhile.
        if (pose->LocalScale() != shown) rest = pose->LocalScale();
        pose->SetLocalScale(rest + growth);
        shown = pose->LocalScale();
    }

    Tween tween;
    Vector3 rest, shown;
};
const Type<LittleJump> LittleJump::type{"LittleJump", Component::type};

}  // namespace

void JumpALittle(const ObjectOrComponent& button) { RequireComponent<LittleJump>(button)->Begin(); }

void ButtonClickedAction::OnCreate() {
    OnClick(this).Subscribe(this, [this] {
        JumpALittle(this);
        MirokAudioManager::Instance()->Play("s_push");
    });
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
