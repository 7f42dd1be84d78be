#include "game/layout/watching/WarpCover.h"

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "game/layout/LayoutMode.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/animations/TweenUtil2.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// On the picture that darkens the screen: lets the light in again.
class WarpDarkness final : public Component {
public:
    static const Type<WarpDarkness> type;

    void Show() {
        shownTime = Time::Now();
        GetSceneObject()->SetActive(true);
        TweenUtil2::SetCanvasGroupAlpha(this, 1);
    }

private:
    void OnUpdate() override {
        constexpr float lasts = 0.15f, fades = 0.3f;
        float alpha = 1 - Clamp01((float(Time::Now() - shownTime) - lasts) / fades);
        TweenUtil2::SetCanvasGroupAlpha(this, alpha);
        GetSceneObject()->SetActive(alpha > 0);
    }

    double shownTime = 0;
};
const Type<WarpDarkness> WarpDarkness::type{"WarpDarkness", Component::type};

}  // namespace

void CoverWarp(const TrainController& train, const Ref<TrainCoach>& coach, const Ref<VirtualCamera>& camera,
               const LayoutMode& layout) {
    if (!camera || !IsAncestorOf(camera->GetTransform(), coach->GetTransform())) return;
    // Trains tell of a warp early, when there is still something to be seen.
    constexpr float near = 6;
    if (train.Rail()->IsWarp(coach->TrainPos + coach->Length + near))
        RequireComponent<WarpDarkness>(layout.Tunnel)->Show();
}
