/*
 * Passes on a button's clicks unless the scene is changing or the screen is covered. OnClick gets
 * the ButtonHelper beside the button, which listens to the button and pushes the accepted clicks
 * into one subject.
 */
#include "ui/buttons/UISimpleButtonExt.h"

#include "app/scenes/SceneTransitionManager.h"
#include "engine/ui/controls/Button.h"
#include "scene_objects/GameObjectExt.h"
#include "ui/covers/ScreenCover.h"

namespace Zelk {
namespace {

/// Stands beside the button.
class ButtonHelper final : public Component {
public:
    static const Type<ButtonHelper> type;

    Observable<> Clicks() {
        // The token also shows that the set-up is done, so repeated calls share one subscription.
        if (!token) {
            token = ScreenCover::Instance()->Register(0)->EndWith(this);
            RequireComponent<Button>(this)->OnClick().Subscribe(this, [this] { Take(); });
        }
        return subject;
    }

private:
    void Take() {
        if (SceneTransitionManager::Instance()->IsTransitionNow() || ScreenCover::Instance()->IsCover().Get())
            return;
        // Enabled before the push, so the cover already takes touches while the subscribers run.
        // Its alpha of 0 keeps it invisible.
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

void UISimpleButtonExt::Click(const ObjectOrComponent& object) { RequireComponent<Button>(object)->Click(); }

}  // namespace Zelk
