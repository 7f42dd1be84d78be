#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/lighting/Fwd.h"
#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "game/common/Fwd.h"
#include "game/common/layouts/ILayoutStage.h"
#include "game/layout/LayoutContents.h"
#include "game/layout/LayoutModeSaveDataManager.h"
#include "game/layout/LayoutPlacing.h"
#include "game/layout/LayoutScreens.h"
#include "game/master_data/Fwd.h"
#include "zelk/scene_objects/StateQuorvel.h"

/// The controller of a layout's scene: the player builds, watches the trains and takes pictures in its
/// states. It has what they share: the contents of the layout, its time of day, its cameras and its UI.
///
/// A scene is entered with CreateParameters. Screens that show a layout behind their own UI load its scene
/// beside theirs and call InitViewOnly or InitTrainViwer before the controller's first frame.
///
///     LayoutMode.cpp             start and scene
///     LayoutMode.Saving.cpp      saving and loading
///     LayoutMode.Lighting.cpp    times of day
///     LayoutMode.Capture.cpp     the picture for the choice of layouts
///     LayoutMode.Cameras.cpp     cameras, and the ways in for other screens
///     LayoutMode.Watching.cpp    keys that the states of watching have in common
///     LayoutMode.Signs.cpp       what the player is told
class LayoutMode final : public Zelk::StateQuorvel<LayoutMode>,
                         public LayoutContents,
                         public LayoutPlacing,
                         public ILayoutStage {
public:
    static const Engine::Type<LayoutMode> type;

    class FirstState2;  // Loads the layout.
    // Watching.
    class ViewState;
    class AutoViewState;
    class TrainViewState;
    class PhotograperViewState;
    class PhotograperViewWhenEditState;
    class TakePictureState;
    // Building.
    class EditState;
    class ChangeStructureState;
    class ChangeTrainState;
    class ChangeEnvState;

    /// What the scene is told: an id of MLayoutBase.
    struct Parameters {
        std::int32_t layoutModeId = 0;
    };

    /// To open a layout: ...->PushScene().
    static std::shared_ptr<SceneChanger> CreateParameters(int layoutBaseId);
    const MLayoutBase& layoutBase() const;

    // The layout as it is kept: see LayoutModeSaveDataManager.

    /// Only when something has changed, and behind a cover; one after the other. Ends when it is on the disk,
    /// or when the player knows that it could not be saved; who quits is asked after that. A full disk gets
    /// it later; after any other failure `changed` is still true.
    Engine::Task<> Save();
    /// Puts the saved layout in place of what is here.
    Engine::Task<> Load();
    /// Something is to be saved. The program does that before it ends. When it goes to the background it
    /// keeps the layout at once, with its old picture, as it may never come back.
    bool changed = false;

    // Toys.

    using Toy = LayoutModeSaveDataManager::Structures::Item;
    static Toy Describe(const PlacedModel& model);
    /// Brings an object from StructureList onto the layout, as it is described. A toy that is new there has
    /// an id from TakeUniqueId.
    Engine::Ref<PlacedModel> PlaceToy(const Engine::Ref<Engine::SceneObject>& object, const Toy& toy);

    // Time of day.

    /// One change after the other.
    Engine::Task<> ChangeTime(LayoutTime time);
    /// Behind a covered screen.
    Engine::Task<> ChangeTimeWithTransition(LayoutTime time);
    /// As the layout looks from outside of the trains, and from inside the car that has the present camera.
    void SetTrainOuterLightingSetting();
    void SetTrainInnerLightingSetting();

    // Other screens: shows the player's layout, or one train on an empty layout.

    Engine::Task<> InitViewOnly(int layoutBaseId) override;
    void Review() override;
    Engine::Task<> InitTrainViwer(Engine::Ref<Engine::Camera> camera) override;
    Engine::Task<> SetTrain(std::string coachs) override;
    bool IsViewOnly() const { return viewOnlyMode; }

    // Cameras.

    /// Looks down at the whole base.
    const Engine::Ref<Engine::VirtualCamera>& GetFirstPosCamera();
    /// All others that the base brings.
    const std::vector<Engine::Ref<Engine::VirtualCamera>>& GetViewCameras() const { return viewCameras; }
    /// The same once more, for the director. The player has no hand on them, so they show what the base
    /// brings, however he has left his own.
    const Engine::Ref<Engine::VirtualCamera>& GetFirstPosFilmCamera();
    const std::vector<Engine::Ref<Engine::VirtualCamera>>& GetFilmCameras() const { return filmCameras; }
    /// Looks down from above, where the player has left it or at the middle of the view, and over the base
    /// only.
    void StartMapCamera();
    /// The two that look down are placed for wide screens. On a narrower one they stand farther away, and
    /// show as much from left to right: also when the player changes the window later.
    void FitToScreen();
    /// For what the player has in his hand, in each frame: the view goes back before that would surround it.
    /// That point stays where it is in the picture. Before a thing that he has only taken, the view stays,
    /// too, and comes no nearer.
    void StepBackFrom(const Engine::Ref<Engine::SceneObject>& held, Engine::Vector3 point,
                      bool isCarried = true);
    /// For the pictures of toys and cars in the palette.
    void SetEnableUICam(bool enable);

    // What states of watching show as long as they are active. With a condition, presses count only while it
    // holds.

    static void RegisterCameraButtons(State& state, LayoutMode& layout,
                                      Engine::Function<bool()> condition = nullptr);
    /// The action prepares the state that takes the picture.
    static void RegisterTakePictureStateButton(State& state, LayoutMode& layout,
                                               Engine::Function<void(TakePictureState&)> action = nullptr,
                                               Engine::Function<bool()> condition = nullptr);
    /// Back to where the player has come from, and to the editor.
    static void RegisterWaysOut(State& state, LayoutMode& layout);

    // Signs for the player.

    /// An empty text puts it away.
    void ShowMessage(std::string_view text);
    /// Says why it cannot stay there.
    void SetBan(std::string_view text);
    void ClearBan();
    bool IsBan() const;
    /// The frame around what is in the player's hand: on its edges stand its keys, and the sign of a ban.
    void KeepFrameInSight() const;
    /// An empty text puts it away.
    void ShowPartsName(std::string_view text);
    /// True from the first name on.
    bool IsShowedPartsName() const;

    // Bound. A new piece of UI needs no member here: who uses it finds it by its path, with Find.
    SelectedUI selectedUI;
    CameraButtonsUI CameraButtons;
    ChangeEnvUI changeEnvUI;
    Engine::Ref<Engine::SceneObject> partsInfo;
    Engine::Ref<Engine::SceneObject> partsInfoText;
    Engine::Ref<Engine::SceneObject> message;
    Engine::Ref<Engine::SceneObject> messageText;
    Engine::Ref<ButtonElement> backButton;
    /// The one above the palette.
    Engine::Ref<ButtonElement> backButtonUp;
    Engine::Ref<Engine::SceneObject> editButtons;
    Engine::Ref<ButtonElement> structureButton;
    // For the first and the second track.
    Engine::Ref<ButtonElement> train1Button;
    Engine::Ref<ButtonElement> train2Button;
    Engine::Ref<ButtonElement> changeEnvButton;
    Engine::Ref<ButtonElement> allDeleteButton;
    Engine::Ref<ButtonElement> trainDeleteButton;
    /// The middle of the screen, where a gamepad works.
    Engine::Ref<Engine::SceneObject> Center;
    Engine::Ref<Engine::SceneObject> joystick;
    Engine::Ref<Engine::SceneObject> joystickCamera;
    Engine::Ref<Engine::SceneObject> JumpButton;
    /// From watching to building.
    Engine::Ref<Engine::SceneObject> EditButton;
    Engine::Ref<Engine::SceneObject> Arrow;
    /// The left one, on purpose.
    Engine::Ref<Engine::SceneObject> NextButton;
    Engine::Ref<Engine::SceneObject> PrevButton;
    Engine::Ref<Engine::SceneObject> PhotographerModeButton;
    Engine::Ref<Engine::SceneObject> TutorialButtonLayoutMode;
    Engine::Ref<Engine::SceneObject> TutorialButtonLayoutModeEdit;
    Engine::Ref<ButtonElement> ShutterButton;
    Engine::Ref<ButtonElement> FocusMark;

    // Saved.
    /// Null means the scene's main camera.
    Engine::Ref<Engine::Camera> cam;
    Engine::Ref<Engine::Camera> uicam;
    /// Of the palette.
    Engine::Ref<Engine::Canvas> uiCanvas;
    Engine::Ref<Engine::Transform> partsUIParent;
    /// The pattern of palettes.
    Engine::Ref<Engine::SceneObject> partsUI;

private:
    using SaveData = LayoutModeSaveDataManager::SaveData;

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
    Engine::Task<> StartUp();
    void MeasureBase();
    void BindUI();
    void CollectViewCameras();
    /// For other screens: nothing but the trains, filmed.
    Engine::Task<> StartFilming();

    /// Does something behind a transition: the one that plays, or one of its own.
    Engine::Task<> RunCovered(Engine::Function<Engine::Task<>()> step);
    /// Brings the light of that name in place of the one that is there.
    Engine::Task<> BringLight(std::string sceneName);

    /// All that stands here now, without a picture.
    std::shared_ptr<SaveData> Describe() const;
    Engine::Task<> AddThumbnail(std::shared_ptr<SaveData> layout);
    /// From now on it is the player's layout.
    void Keep(std::shared_ptr<SaveData> layout);
    /// The base and what stands on it, before two backgrounds. Both are empty without a camera for it.
    static std::pair<Engine::Image, Engine::Image> Capture();
    Engine::Task<> Rebuild();
    /// The same for a player who films, rides or walks: his cameras go, and he goes on with those that come.
    Engine::Task<> RebuildWhileWatching();
    /// After the record, which hears of it in the same frame.
    Engine::Task<> Reload();
    Engine::Task<> PlaceStructures(std::shared_ptr<SaveData> saved);
    /// Takes out what the game does not know. False when the others make no train.
    static bool IsTrain(std::vector<std::int32_t>& coachs);
    /// In place of the one that is there, and on its way.
    Engine::Task<Engine::Ref<TrainController>> PutTrain(std::shared_ptr<IRail> rail,
                                                        std::vector<std::int32_t> coachs);
    /// All of it, or trains that cannot run, by the places of their tracks.
    Engine::Task<> TellWhatIsMissing(std::vector<int> badTrains);
    /// Nothing shines in the windows of that car, so that the player can look out. Null means none.
    void ClearGlass(const Engine::Ref<Engine::SceneObject>& car);

    // This run only.
    bool viewOnlyMode = false;
    bool trainViewMode = false;
    Parameters parameters;
    Engine::Bounds layoutBaseBoundsCamera;  // Where the map's middle can be.
    std::vector<Engine::Ref<Engine::VirtualCamera>> viewCameras;
    std::vector<Engine::Ref<Engine::VirtualCamera>> filmCameras;
    Engine::Ref<Engine::VirtualCamera> firstPosCamera;
    Engine::Ref<Engine::VirtualCamera> firstPosFilmCamera;
    float distanceForScreen = 1;  // Times that on a wide one.
    float roomBeforeHeld = 0;     // Between it and the eye, in metres.
    Engine::Ref<Engine::Scene> lightScene;
    /// As that scene has brought it.
    std::shared_ptr<const Engine::EnvironmentSettings> lighting;
    Engine::Ref<Engine::SceneObject> clearCar;  // In which the player sits.
    bool isChangingTime = false;
    bool isSaving = false;
};
