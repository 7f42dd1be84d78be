/*
 * Waits for the game's initialization, then applies full screen, waits 1.5 seconds and replaces
 * the scene with the title.
 */
#include "front_end/start/LogoScreen.h"

#include "app/display/ScreenResolutionManager.h"
#include "app/scenes/SceneTransitionManager.h"
#include "core/tasks/AsyncUtilCore.h"
#include "front_end/start/MirokSceneInitializer.h"

using namespace Zelk;

const Type<LogoScreen> LogoScreen::type{"LogoScreen", Component::type};

void LogoScreen::OnStart() {
    AsyncForget(this, [this] { return Run(); });
}

Task<> LogoScreen::Run() {
    co_await MirokSceneInitializer::Instance()->Initialize();
    ScreenResolutionManager::Instance()->ApplyFullScreen(true);
    // Begins only when Initialize is done, so the two times add up.
    co_await WaitUnscaledMilliseconds(1500);
    SceneTransitionManager::Instance()->ReplaceScene("Title");
}
