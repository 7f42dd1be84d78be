#include "zelk/ui/buttons/UISimpleButtonExt.h"

#include "engine/input/Input.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButton.h"
#include "zelk/ui/covers/ScreenCover.h"

namespace Zelk {
namespace {

Ref<Button> RequireButton(const ObjectOrComponent& object) {
    if (Ref<Button> button = object->TryGetComponent<Button>()) return button;
    return RequireComponent<UISimpleButton>(object);
}

/// Stands beside the button.
class ButtonHelper final : public Component {
public:
    static const Type<ButtonHelper> type;

    Observable<> Clicks() {
        if (!token) {
            token = ScreenCover::Instance()->Register(0)->EndWith(this);
            RequireButton(this)->OnClick().Subscribe(this, [this] { Take(); });
        }
        return subject;
    }

private:
    void Take() {
        if (SceneTransitionManager::Instance()->KeepsPlayerWaiting() || token->Enabled() ||
            ScreenCover::Instance()->Covers(GetSceneObject()))
            return;
        if (GetSceneObject()->TryGetComponent<BackButton>() && !Input::TryPress(nullptr)) return;
        token->SetEnabled()->SetSwitchoverByFrame(1, false);
        subject.Push();
    }

    Subject<> subject;
    std::shared_ptr<ControlToken<float>> token;
};
const Type<ButtonHelper> ButtonHelper::type{"Zelk::UISimpleButtonExt.ButtonHelper", Component::type};

}  // namespace

Observable<> UISimpleButtonExt::OnClick(const ObjectOrComponent& object) {
    return RequireComponent<ButtonHelper>(object)->Clicks();
}

void UISimpleButtonExt::Click(const ObjectOrComponent& object) { RequireButton(object)->Click(); }

Observable<bool> UISimpleButtonExt::ToggleOnValueChanged(const ObjectOrComponent& object) {
    return RequireComponent<Toggle>(object)->OnChanged();
}

Observable<float> UISimpleButtonExt::SliderOnValueChanged(const ObjectOrComponent& object) {
    return RequireComponent<Slider>(object)->OnChanged();
}

}  // namespace Zelk
