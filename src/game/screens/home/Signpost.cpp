#include "game/screens/home/Signpost.h"

#include "engine/base/Tween.h"
#include "engine/ui/controls/Button.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"

using namespace Zelk;

const Type<Signpost> Signpost::type{"Signpost", Component::type};

void Signpost::OnStart() {
    AsyncForget(this, [this] { return SwingIn(); });
}

Task<> Signpost::SwingIn() {
    constexpr float degrees = 4, seconds = 0.6f, delay = 0.08f;
    constexpr float uncovered = 0.3f;  // Of the transition's way.
    co_await WaitWhile([] { return SceneTransitionManager::Instance()->IsTransitionFadeoutNow(); });
    float start = uncovered;
    for (const Ref<Button>& button : GetSceneObject()->GetComponentsInChildren<Button>()) {
        const Ref<Transform>& arm = button->GetTransform();
        Quaternion rest = arm->LocalRotation();
        arm->SetLocalRotation(rest * Quaternion::Euler({0, 0, degrees}));
        Tween::To(arm, &Transform::LocalRotation, &Transform::SetLocalRotation, rest, seconds)
            .SetEase(Ease::OutElastic)
            .SetDelay(start)
            .SetUnscaled();
        start += delay;
    }
}
