/*
 * Carries the puzzle scene from its parameters to its clean-up. OnStart holds back the end of the
 * transition and starts Prepare, which fetches the parameters, binds the interface, registers the
 * states and then enters the first of them. An error on the way leads to GiveUp, with a message
 * and the way back, while a cancellation passes through. From then on OnUpdate drives the
 * stopwatch and the direction model, and OnDestroy frees the pictures taken during play.
 */
#include "game/puzzle/PuzzleMode.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sprite.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleModePartsUI.h"
#include "game/puzzle/PuzzlePlayStates.h"
#include "game/puzzle/PuzzleResultStates.h"
#include "game/puzzle/PuzzleScreens.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

// These are the fields marked as saved in the class; a new one needs its entry here, too.
const Type<PuzzleMode> PuzzleMode::type{"PuzzleMode",
                                        StateQuorvelBase::type,
                                        {{"cam", &PuzzleMode::cam},
                                         {"uicam", &PuzzleMode::uicam},
                                         {"uiRoot", &PuzzleMode::uiRoot},
                                         {"uiResultRoot", &PuzzleMode::uiResultRoot},
                                         {"partsPlaceEffect", &PuzzleMode::partsPlaceEffect},
                                         {"clearEffect", &PuzzleMode::clearEffect},
                                         {"partsUIParent", &PuzzleMode::partsUIParent},
                                         {"directionModel", &PuzzleMode::directionModel}}};

namespace {

// CreateParameters stores under this key and Prepare fetches with it, so both must use the same
// one.
constexpr const char* parametersKey = "PuzzleMode";

/// For a kit that was started by itself.
int DifficultyOfScenes() {
    // Marks are sought anywhere in the name, in lower case only: "PuzzleHouse_easy" gives 1. When
    // several match, the last one wins, and 0 means that no scene has a mark. The misspelt "nomal"
    // counts as normal.
    constexpr std::pair<const char*, int> marks[] = {{"easy", 1}, {"normal", 2}, {"nomal", 2}, {"hard", 3}};
    int difficulty = 0;
    for (const Ref<Scene>& scene : Scenes::Loaded())
        for (auto [mark, value] : marks)
            if (scene->Name().find(mark) != std::string::npos) difficulty = value;
    return difficulty;
}

}  // namespace

std::shared_ptr<SceneChanger> PuzzleMode::CreateParameters(std::string_view sceneName, int plamoModeId,
                                                           int difficult) {
    // For "PuzzleHouse_easy" the changer receives "@PuzzleSceneBase:PuzzleHouse_easy", which names
    // the base scene and the kit beside it.
    return std::make_shared<SceneChanger>("@PuzzleSceneBase:" + std::string(sceneName), parametersKey)
        ->StoreMainData(std::make_shared<Parameters>(plamoModeId, difficult));
}

void PuzzleMode::OnCreate() { MirokSceneInitializer::Awake(); }

void PuzzleMode::OnStart() {
    StateQuorvel::OnStart();
    // Taken before the start-up begins, since that runs on over several frames. GiveUp releases it
    // when the start-up fails.
    pauseTransition = SceneTransitionManager::Instance()->RegisterPauseAfter(true)->EndWith(this);
    AsyncForget(this, [this] { return StartUp(); });
}

Task<> PuzzleMode::StartUp() {
    if (!co_await Succeeds([this] { return Prepare(); })) co_await GiveUp();
}

Task<> PuzzleMode::Prepare() {
    ObjectDestroyer untilStarted;
    // The cover goes when this scope is left, be it at the end or through an error, so GiveUp can
    // show its dialog without it.
    untilStarted.AddDispose(
        ScreenCover::Instance()->Register(2, !SceneTransitionManager::Instance()->IsTransitionNow()));
    InputMonitor::Instance()->SetCursor("");
    auto given = GlobalParameterManager::Instance()->FetchObject<Parameters>(parametersKey);
    // Without parameters the kit was started by itself: the id keeps its default of 1, and the
    // difficulty comes from the scene names.
    parameters = given ? *given : Parameters{.difficult = DifficultyOfScenes()};

    ui = RequireComponent<UIRoot>(uiRoot);
    BindProperties(ui.Get(), {.nestCall = true});
    // Filled by BindProperties, so it cannot be read any earlier.
    partsUI = ui->PartsUI;
    partsUI->GetTransform()->SetParent(partsUIParent, false);
    defaultCamera = Find<VirtualCamera>("Camera");
    mat = Find<Canvas>("Mat");

    // The states are made known before ReplaceState below enters the first one.
    RegisterState<GameReadyState>();
    RegisterState<GameState>();
    RegisterState<ResultModeState>();
    RegisterState<ZoomModeState>();
    RegisterState<ViewState>();
    RegisterState<CompleteState>();
    RegisterState<DummyState>();
    RegisterFieldStates();
    co_await InitializeAsync();
    ReplaceState<GameReadyState>();
    MirokAudioManager::Instance()->Play("b_maingame1");
    StartBlurPartsHint();
    InputMonitor::Instance()->SetCursor("Pin");
    InputMonitor::Instance()->SetCursorAnim(true);
}

void PuzzleMode::OnUpdate() {
    StateQuorvel::OnUpdate();
    // Counts only while a state has the stopwatch enabled; the time gathered so far is kept when
    // it stops.
    if (stopwathEnabled) stopwatchTime += Time::Delta();
    // Between start and the first ChangeBaseRaw there is no current sub-assembly to follow.
    if (current) directionModel->GetTransform()->SetLocalRotation(current->GetTransform()->Rotation());
}

Task<bool> PuzzleMode::Succeeds(Function<Task<>()> step) {
    try {
        co_await step();
        co_return true;
    } catch (const OperationCancelled&) {
        // A cancelled start is no failure of the kit. Swallowed here, it would bring up the error
        // dialog.
        throw;
    } catch (...) {
        Log::Exception(std::current_exception(), "Opening a kit");
    }
    co_return false;
}

Task<> PuzzleMode::GiveUp() {
    // Must come before the wait: the transition is held by this token, and the wait is for its
    // end.
    pauseTransition->Dispose();
    // Nobody would see it behind the transition.
    co_await WaitWhile([] { return SceneTransitionManager::Instance()->IsTransitionNow(); });
    co_await MirokDialogManager::ShowMessageDialog(TextUtil::Localized("text/キットをひらけませんでした"));
    LeavePuzzle();
}

void PuzzleMode::LeavePuzzle() { SceneTransitionManager::Instance()->PopScene(); }

void PuzzleMode::OnDestroy() {
    StateQuorvel::OnDestroy();
    // Each sub-assembly has four slots, one for each quarter turn, and those never looked at are
    // still empty.
    for (const auto& [base, pictures] : viewSprite)
        for (const Ref<Sprite>& picture : pictures) {
            if (!picture) continue;
            // Capture makes a texture of its own for each sprite, so both are destroyed, the
            // texture first because it is reached through the sprite.
            Destroy(picture->GetTexture());
            Destroy(picture);
        }
    EndCloserLook();
}

void PuzzleMode::EndCloserLook() {
    // TryGet, because at the end of the program the singletons may be gone before this scene is.
    if (Ref<InputMonitor> monitor = SingletonUtil::TryGet<InputMonitor>()) monitor->SetCursor("Pin");
    if (Ref<VirtualCameraManager> cameras = SingletonUtil::TryGet<VirtualCameraManager>())
        cameras->StartNormalCamera();
}
