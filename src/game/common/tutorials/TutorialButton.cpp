#include "game/common/tutorials/TutorialButton.h"

#include "engine/base/Time.h"
#include "game/common/tutorials/TutorialDialog.h"
#include "game/common/tutorials/TutorialViewSaveData.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Zelk;

const Type<TutorialButton> TutorialButton::type{
    "TutorialButton", Component::type, {{"tutorialKey", &TutorialButton::tutorialKey}}};

void TutorialButton::OnStart() {
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { Open(); });
}

void TutorialButton::OnEnable() {
    if (!opensByItself) return;
    const Ref<TutorialViewSaveData>& seen = TutorialViewSaveData::Instance();
    if (seen && !seen->IsViewed(tutorialKey)) AsyncForget(this, [this] { return OpenWhenCalm(); });
}

Task<> TutorialButton::OpenWhenCalm() {
    constexpr double calm = 0.25;  // In seconds.
    ObjectDestroyer untilOpen;
    untilOpen.AddDispose(ScreenCover::Instance()->Register(0, true));
    for (double start = Time::RealSinceStart(); Time::RealSinceStart() - start <= calm;) {
        co_await WaitFrames(1);
        if (!GetSceneObject()->IsActiveInHierarchy()) co_return;
        if (SceneTransitionManager::Instance()->IsTransitionNow()) start = Time::RealSinceStart();
    }
    // It may have been opened elsewhere meanwhile.
    if (!TutorialViewSaveData::Instance()->IsViewed(tutorialKey)) Open();
}

void TutorialButton::Open() {
    TutorialViewSaveData::Instance()->SetViewed(tutorialKey, true);
    AsyncForget([key = tutorialKey] { return TutorialDialog::Show(key); });
}
