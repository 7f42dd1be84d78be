#pragma once

#include "engine/base/Tween.h"
#include "engine/cameras/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "game/puzzle/ParentTransformState.h"
#include "game/puzzle/PuzzleKit.h"
#include "game/puzzle/PuzzleModeSaveData.h"
#include "zelk/core/lookups/CachedShaderPropertyToID.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/scene_objects/StateQuorvel.h"

namespace Zelk {
class UIEffect;
}

/// The puzzle: a model kit that the player puts together, one sub-assembly after the other, against a
/// stopwatch. Stands in "PuzzleSceneBase"; the kit is a scene of its own beside it.
///
///     PuzzleMode::CreateParameters("PuzzleHouse_easy", 1, 1)->PushScene();
///
/// GameReadyState sets the kit up, GameState is the play itself, with ZoomModeState and ViewState over it.
/// ResultModeState follows the last part, and CompleteState when the kit has a finish view. Buttons belong to
/// the states, and what they do is here.
///
///     PuzzleMode.cpp           start and end
///     PuzzleMode.Setup.cpp     how a kit becomes a puzzle
///     PuzzleMode.Playing.cpp   what the player does
///     PuzzleMode.Bases.cpp     from one sub-assembly to the next, and pictures of them
class PuzzleMode final : public Zelk::StateQuorvel<PuzzleMode> {
public:
    static const Engine::Type<PuzzleMode> type;

    /// What the scene is told by the one before it, under the key "PuzzleMode".
    struct Parameters {
        int plamoModeId = 1;  // In MPlamoMode.
        int difficult = 0;    // 1 easy, 2 normal, 3 hard.
    };
    static std::shared_ptr<SceneChanger> CreateParameters(std::string_view sceneName, int plamoModeId,
                                                          int difficult);

    class UIRoot;
    class UIResultRoot;
    class GameReadyState;
    class GameState;
    class ZoomModeState;
    class ViewState;
    class ResultModeState;
    class CompleteState;
    class DummyState;

private:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;
    Engine::Task<> StartUp();
    Engine::Task<> Prepare();
    /// False when the step fails; the log says why.
    static Engine::Task<bool> Succeeds(Engine::Function<Engine::Task<>()> step);
    /// There is no puzzle to play: the player is told, and led back.
    Engine::Task<> GiveUp();
    /// Back to the choice of puzzles.
    static void LeavePuzzle();
    /// The camera stands still again, and there is a cursor. Also at the end of the program.
    static void EndCloserLook();

    // The kit.

    /// Opens the kit, fills the tray, and shows the first sub-assembly. An error means that there is no
    /// puzzle to play.
    Engine::Task<> InitPuzzle();

    // What the player does.

    /// Where the tray hands over a part that was put into its place.
    void OnPartsDropped(const Engine::Ref<ModelParts>& part);
    struct Placing {
        bool redo = false;   // It was placed before.
        bool force = false;  // Nobody places it, and it cannot be taken back.
    };
    void PlaceParts(const Engine::Ref<ModelParts>& part, Placing how);
    /// What has nothing to show places itself.
    void PlaceEmptyParts();
    /// Back into the tray.
    void ReturnParts(const Engine::Ref<ModelParts>& part);
    Engine::Task<> Undo();
    Engine::Task<> Redo();
    /// By a quarter turn, unless it is turning.
    void RotateBase(bool right);
    /// Has the player turn the model in that state: with its buttons, or a finger beside it.
    void TurnWith(State& state);
    void ShowPlacePartsEffect(const Engine::Ref<ModelParts>& part);
    void CheckGameClear();

    // How strongly the places of the next parts are shown.

    void StartBlurPartsHint();
    void ShowBlurPartsHint();
    void ShowRotBlurPartsHint();
    void FadeBlurPartsHint(float wait, float seconds);
    float BlurPartsHint() const;
    void SetBlurPartsHint(float strength);

    // The sub-assembly that is shown.

    void SetCurrent(const Engine::Ref<ModelPartsBase>& base);
    /// Behind a transition. The callback runs while the screen is covered.
    void ChangeBase(const Engine::Ref<ModelPartsBase>& next, std::string_view effect,
                    Engine::Function<void()> callback = nullptr);
    Engine::Task<> ChangeBaseCovered(Engine::Ref<ModelPartsBase> next, std::string effect,
                                     Engine::Function<void()> callback);
    Engine::Task<> ChangeBaseRaw(Engine::Ref<ModelPartsBase> next);
    /// The window has another size: model and tray keep their places in it.
    Engine::Task<> FitToScreen();
    void LookThrough(const Engine::Ref<Engine::VirtualCamera>& camera);
    void LayDownCurrent();
    void TakeUp(const Engine::Ref<ModelPartsBase>& next);
    void ShowButtonsFor(const ModelPartsBase& base);
    /// How many metres the camera shows from left to right.
    float SeenWidth(const ModelPartsBase& base) const;
    /// Its middle is seen so high above that of the screen, as a share of the height of a usual screen.
    void ShowAt(float height);

    // Pictures of finished sub-assemblies, from all four sides.

    Engine::Ref<Engine::Sprite> CaptureScreenshot(const Engine::Ref<ModelPartsBase>& base, float rot);
    /// Of the model alone. The picture shows twice that width, or more if need be.
    Engine::Ref<Engine::Sprite> Capture(Zelk::Size2D size, const Engine::Ref<Engine::SceneObject>& model,
                                        float width);
    /// As it stands in the kit, with its origin at that of the world.
    Engine::Bounds GetBounds(const Engine::Ref<ModelPartsBase>& base);
    /// As the model stands now. Taken when it is first looked at.
    void SetScreenshotImage(const Engine::Ref<ModelPartsBase>& base);

    // Saved.
    Engine::Ref<Engine::Camera> cam;    // Sees the model.
    Engine::Ref<Engine::Camera> uicam;  // Sees the tray.
    Engine::Ref<Engine::SceneObject> uiRoot;
    Engine::Ref<Engine::SceneObject> uiResultRoot;
    Engine::Ref<Zelk::UIEffect> partsPlaceEffect;
    Engine::Ref<Zelk::UIEffect> clearEffect;
    Engine::Ref<Engine::Transform> partsUIParent;
    Engine::Ref<Engine::SceneObject> directionModel;  // A small one that turns with the model.

    // This run only.
    Engine::Ref<Engine::VirtualCamera> defaultCamera;
    Engine::Ref<Engine::Canvas> mat;  // What the kit lies on.
    Engine::Ref<PuzzleModePartsUI> partsUI;
    Engine::Ref<UIRoot> ui;
    Parameters parameters;
    std::shared_ptr<Zelk::ControlToken<>> pauseTransition;  // Until the puzzle is ready.

    PuzzleKit kit;
    PuzzleModeSaveData saveData;
    Engine::Ref<ModelPartsBase> current;
    Engine::Ref<Engine::SceneObject> currentObj;  // The pivot round which the current sub-assembly is turned.
    ParentTransformState currentBaseBackupTransform;  // Where it was before.
    float heightInView = 0;                           // See ShowAt.
    Engine::Tween rotationTween;
    bool enablePuzzleRot = true;

    double stopwatchTime = 0;  // Seconds.
    bool stopwathEnabled = false;

    Zelk::CachedShaderPropertyToID _PartsBlurHint{"_PartsBlurHint"};
    Engine::Tween seqBlur;
    float easyBaseValue = 0.3f;  // What stays of the hint in easy puzzles.

    Zelk::VantorObjectDictionary<ModelPartsBase, std::array<Engine::Ref<Engine::Sprite>, 4>> viewSprite;
};
