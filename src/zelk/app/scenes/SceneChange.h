#pragma once

#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"

namespace Zelk {

/// One transition of the manager on its way, with or without a change of scene:
///
///     asked for     the player's hands are off
///     fade-out      the game's camera goes, game time slows down to a stop
///     covered       the scenes are loaded and hold their breath
///     fade-in       the player's way is written down, the new scenes live, time runs
///     at its end    the player may act again
///
/// Before the loading it can be called off, and the player stays where he was. Afterwards it goes on to its
/// end, even without its canvas; a scene that cannot be loaded leads back to the old ones, and so does, once
/// all is over, one that cannot be set up.
///
/// Scenes put their things away before the fade-out. While a hand leads that, the player may still stay: then
/// they do so when the screen is covered.
class SceneChange final : public std::enable_shared_from_this<SceneChange> {
public:
    using Kind = SceneTransitionManager::ChangeSceneKind;
    using SceneInfo = SceneTransitionManager::SceneInfo;

    SceneChange(Kind kind, std::shared_ptr<SceneInfo> scene, bool isLedByHand);
    void Begin(const Ref<TransitionCanvas>& canvas);

private:
    static std::string ListFor(Kind kind, const std::shared_ptr<SceneInfo>& scene);
    static Task<> PutThingsAway();
    void Cover();
    Task<> Load();
    void HideUI();
    void Arrive();
    Task<> ArriveWhenLoaded();
    void CallOff();
    void ShowGame();
    void Finish();

    Kind kind;
    std::shared_ptr<SceneInfo> scene;
    bool isLedByHand;
    std::shared_ptr<SceneInfo> before;
    std::shared_ptr<SceneLoader> loader;
    std::shared_ptr<IControlToken> slowdown;  // Of game time. Null without a change of scene.
    Ref<Camera> camera;
    bool hasArrived = false;
    bool hidesUI = false;  // A transition that a camera shows lies below what is on the screen.
    ObjectDestroyer untilArrival;
    ObjectDestroyer untilEnd;
};

}  // namespace Zelk
