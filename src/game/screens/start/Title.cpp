#include "game/screens/start/Title.h"

#include "engine/base/Tween.h"
#include "engine/ui/Graphic.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/railway/StructureList.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Zelk;

const Type<Title> Title::type{
    "Title",
    Component::type,
    {{"StartButton", &Title::StartButton, Bind{"%StartButton"}}, {"BlackCover", &Title::BlackCover}}};

void Title::OnCreate() {
    BindProperties(this);
    if (BlackCover) BlackCover->SetActive(true);
    StartButton->GetSceneObject()->SetActive(false);
    SceneLoader::PluginProcess([this](CancellationToken) { return Prepare(); });
}

Task<> Title::Prepare() {
    co_await MirokSceneInitializer::Instance()->Initialize();
    const Ref<StructureList>& structures = StructureList::Instance();
    loading = StartTaskEndingWith(structures, [structures] { return structures->Loading(); });
}

void Title::OnStart() {
    AsyncForget(this, [this] { return Run(); });
}

Task<> Title::Run() {
    if (BlackCover) {
        Tween::To(&BlackCover->GetComponent<Graphic>(), &Graphic::FadeAlpha, &Graphic::SetFadeAlpha, 0, 0.5f);
        co_await WaitMilliseconds(500);
        BlackCover->SetActive(false);
    }
    UIAnimUtil::UIAnimIn(StartButton);
    MirokAudioManager::Instance()->Play("b_title_short");
    StartButton->OnClick().Subscribe(this, [this] { return Begin(); });
}

Task<> Title::Begin() {
    // The title can still be seen, and takes no more touches.
    ObjectDestroyer untilPushed;
    untilPushed.AddDispose(ScreenCover::Instance()->Register(0, true));
    StructureList::Instance()->FinishLoading();
    if (loading) co_await *loading;
    SceneTransitionManager::Instance()->PushScene("Home");
}
