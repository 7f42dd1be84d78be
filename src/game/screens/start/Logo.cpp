#include "game/screens/start/Logo.h"

#include "engine/audio/AudioSource.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/railway/StructureList.h"
#include "game/railway/TrainList.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/animations/TweenUtil2.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<Logo> Logo::type{"Logo",
                            Component::type,
                            {{"TouchArea", &Logo::TouchArea, Bind{"%TouchArea"}},
                             {"LogoP", &Logo::LogoP, Bind{"%Logo"}},
                             {"Information", &Logo::Information, Bind{"%Information"}},
                             {"Failure", &Logo::Failure, Bind{"%Failure"}},
                             {"Reason", &Logo::Reason, Bind{"%Failure%Reason"}},
                             {"RetryButton", &Logo::RetryButton, Bind{"%Failure%RetryButton"}}}};

void Logo::OnCreate() {
    BindProperties(this);
    next = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup("Submit", "");
    LogoP->GetSceneObject()->SetActive(false);
    Information->GetSceneObject()->SetActive(false);
    Failure->SetActive(false);
}

void Logo::OnStart() {
    UISimpleButtonExt::OnClick(TouchArea).Subscribe(this, [this] { touched = true; });
    AsyncForget(this, [this] { return Run(); });
}

void Logo::OnUpdate() {
    if (next->Action().IsPressed()) touched = true;
}

Task<> Logo::Run() {
    co_await Initialize();
    ScreenResolutionManager::Instance()->ApplyFullScreen(true);
    AudioSource& chime = GetSceneObject()->GetComponent<AudioSource>();
    chime.Play();
    co_await Show(LogoP, 2, BeginLoading);
    co_await Show(Information, 2);
    // Whoever has tapped on still hears it, and the title has music of its own.
    Tween::To(&chime, &AudioSource::Volume, &AudioSource::SetVolume, 0, 0.35f).SetUnscaled();
    SceneTransitionManager::Instance()->ReplaceScene("Title");
}

Task<> Logo::Initialize() {
    while (!MirokSceneInitializer::Instance()->IsInitialized()) {
        std::string reason;
        try {
            co_await MirokSceneInitializer::Instance()->Initialize();
        } catch (const OperationCancelled&) {
            throw;
        } catch (const std::exception& error) {
            Log::Exception(std::current_exception(), "The game cannot begin");
            reason = error.what();
        }
        if (!reason.empty()) co_await AskToTryAgain(std::move(reason));
    }
}

Task<> Logo::AskToTryAgain(std::string reason) {
    Reason->SetText(reason);
    Failure->SetActive(true);
    EventSystem::Current()->SetSelected(RetryButton->GetSceneObject());
    // Its own clicks, since nothing but the engine may be there yet.
    co_await First(RetryButton->OnClick());
    Failure->SetActive(false);
}

void Logo::BeginLoading() {
    const Ref<StructureList>& structures = StructureList::Instance();
    AsyncForget(structures, [structures] { return structures->Loading(); });
    TrainList::Instance();
}

Task<> Logo::Show(Panel panel, float seconds, Function<void()> whenSeen) {
    panel->SetAlpha(0);
    panel->GetSceneObject()->SetActive(true);
    co_await Fade(panel, 1);
    if (whenSeen) whenSeen();
    touched = false;
    double end = Engine::Time::UnscaledNow() + double(seconds);
    co_await WaitUntil([this, end] { return touched || Engine::Time::UnscaledNow() >= end; });
    co_await Fade(panel, 0);
    panel->GetSceneObject()->SetActive(false);
}

Task<> Logo::Fade(Panel panel, float alpha) {
    Tween fade = TweenUtil2::TweenCanvasGroupAlpha(panel, alpha, 1)
                     .SetEase(Ease::OutCubic)
                     .SetUnscaled()
                     .EndWith(panel);
    touched = false;
    co_await WaitUntil([this, fade] { return touched || !fade.IsPlaying(); });
    fade.Complete();
}
