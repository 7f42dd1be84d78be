/*
 * Collects a target scene, its parameters and the actions to await first, then hands scene and
 * parameters to SceneTransitionManager.
 */
#include "game/common/scenes/SceneChanger.h"

#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Zelk;

SceneChanger::ActionId SceneChanger::SceneChangeAction(Function<Task<>()> action) {
    ActionId id{nextAction++};
    actions.emplace(id, std::move(action));
    return id;
}

void SceneChanger::RemoveSceneChangeAction(ActionId id) { actions.erase(id); }

Task<> SceneChanger::ExecuteSceneChangeAction() {
    if (actions.empty()) co_return;
    // The screen stays visible and takes no touches.
    ObjectDestroyer untilDone;
    untilDone.AddDispose(ScreenCover::Instance()->Register(0, true));
    // Goes through a copy, so that an action may add or remove others while it is awaited; one
    // removed meanwhile still runs this time.
    for (const auto& [id, action] : std::map(actions)) co_await action();
}

Task<> SceneChanger::Change(bool isPush) {
    co_await ExecuteSceneChangeAction();
    using Kind = SceneTransitionManager::ChangeSceneKind;
    SceneTransitionManager::Instance()->ChangeScene(isPush ? Kind::Push : Kind::Replace, scene, pdict);
}

void SceneChanger::PushScene() {
    // The change goes on after the caller has returned, so it holds the changer itself.
    // shared_from_this throws unless a shared_ptr already owns the object.
    AsyncForget([self = shared_from_this()] { return self->Change(true); });
}
void SceneChanger::ReplaceScene() {
    AsyncForget([self = shared_from_this()] { return self->Change(false); });
}
void SceneChanger::SetCurrentSceneParameter() {
    SceneTransitionManager::Instance()->SetCurrentSceneParameter(pdict, true);
}
