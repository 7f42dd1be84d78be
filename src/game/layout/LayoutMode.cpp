#include "game/layout/LayoutMode.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Canvas.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/building/ChangeEnvState.h"
#include "game/layout/building/ChangeStructureState.h"
#include "game/layout/building/ChangeTrainState.h"
#include "game/layout/building/EditState.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/layout/watching/PhotograperViewState.h"
#include "game/layout/watching/PhotograperViewWhenEditState.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/layout/watching/TrainViewState.h"
#include "game/layout/watching/ViewState.h"
#include "game/master_data/MLayoutBase.h"
#include "game/railway/NowTimeSettings.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/covers/MarkBase.h"

using namespace Engine;
using namespace Zelk;

const Type<LayoutMode> LayoutMode::type{
    "LayoutMode",
    StateQuorvelBase::type,
    {{"partsInfo", &LayoutMode::partsInfo, Bind{"%PartsInfo"}},
     {"partsInfoText", &LayoutMode::partsInfoText, Bind{"%PartsInfo%Text"}},
     {"message", &LayoutMode::message, Bind{"%Message"}},
     {"messageText", &LayoutMode::messageText, Bind{"%Message%Text"}},
     {"backButton", &LayoutMode::backButton, Bind{"%BackButton"}},
     {"backButtonUp", &LayoutMode::backButtonUp, Bind{"%BackButtonUp"}},
     {"editButtons", &LayoutMode::editButtons, Bind{"%EditButtons"}},
     {"structureButton", &LayoutMode::structureButton, Bind{"%StructureButton"}},
     {"train1Button", &LayoutMode::train1Button, Bind{"%Train1Button"}},
     {"train2Button", &LayoutMode::train2Button, Bind{"%Train2Button"}},
     {"changeEnvButton", &LayoutMode::changeEnvButton, Bind{"%ChangeEnvButton"}},
     {"allDeleteButton", &LayoutMode::allDeleteButton, Bind{"%AllDeleteButton"}},
     {"trainDeleteButton", &LayoutMode::trainDeleteButton, Bind{"%TrainDeleteButton"}},
     {"Center", &LayoutMode::Center, Bind{"%Center"}},
     {"joystick", &LayoutMode::joystick, Bind{"%Joystick"}},
     {"joystickCamera", &LayoutMode::joystickCamera, Bind{"%JoystickCamera"}},
     {"JumpButton", &LayoutMode::JumpButton, Bind{"%JumpButton"}},
     {"EditButton", &LayoutMode::EditButton, Bind{"%EditButton"}},
     {"Arrow", &LayoutMode::Arrow, Bind{"%Arrow"}},
     {"NextButton", &LayoutMode::NextButton, Bind{"%Arrow%ArrowL"}},
     {"PrevButton", &LayoutMode::PrevButton, Bind{"%Arrow%ArrowR"}},
     {"PhotographerModeButton", &LayoutMode::PhotographerModeButton, Bind{"%PhotographerModeButton"}},
     {"TutorialButtonLayoutMode", &LayoutMode::TutorialButtonLayoutMode, Bind{"%TutorialButtonLayoutMode"}},
     {"TutorialButtonLayoutModeEdit", &LayoutMode::TutorialButtonLayoutModeEdit,
      Bind{"%TutorialButtonLayoutModeEdit"}},
     {"ShutterButton", &LayoutMode::ShutterButton, Bind{"%ShutterButton"}},
     {"FocusMark", &LayoutMode::FocusMark, Bind{"%FocusMark"}},
     {"cam", &LayoutMode::cam},
     {"uicam", &LayoutMode::uicam},
     {"uiCanvas", &LayoutMode::uiCanvas},
     {"partsUIParent", &LayoutMode::partsUIParent},
     {"partsUI", &LayoutMode::partsUI}}};

namespace {

constexpr const char* parametersKey = "LayoutMode";

std::string ToText(Vector3 place) { return Format("({0}, {1}, {2})", place.x, place.y, place.z); }

/// For a scene that was started by itself.
std::int32_t FindLayoutBase(const std::string& sceneName) {
    constexpr std::int32_t usual = 3;
    for (const MLayoutBase* base : MLayoutBase::All())
        if (base->ModelName == sceneName) return base->LayoutBaseId;
    return usual;
}

}  // namespace

/// The screen stays covered until the layout is there.
class LayoutMode::FirstState2 final : public State {
    void OnInitialize() override {
        OnEnterAsync([this] { return Open(); });
    }

    Task<> Open() {
        ObjectDestroyer untilOpen;
        untilOpen.AddDispose(SceneTransitionManager::Instance()->RegisterPauseAfter(true));
        VirtualCameraManager::Instance()->ChangeCamera(Parent()->GetFirstPosCamera(), 0);
        co_await Parent()->Load();
        ReplaceState<ViewState>();
        // Its view of the layout is the first that the player sees.
        co_await WaitFrames(2);
    }
};

std::shared_ptr<SceneChanger> LayoutMode::CreateParameters(int layoutBaseId) {
    std::string scene(MLayoutBase::FromId(layoutBaseId).ModelName);
    return std::make_shared<SceneChanger>("LayoutSceneBase:@" + scene, parametersKey)
        ->StoreMainData(std::make_shared<Parameters>(layoutBaseId));
}

const MLayoutBase& LayoutMode::layoutBase() const { return MLayoutBase::FromId(parameters.layoutModeId); }

void LayoutMode::OnCreate() {
    // Beside another screen the game is up already.
    if (SceneLoader::IsLoading() || Engine::Time::SinceSceneLoad() <= 0) MirokSceneInitializer::Awake();
}

void LayoutMode::OnStart() {
    StateQuorvel::OnStart();
    MeasureBase();
    SetEnableUICam(false);
    if (Ref<SceneObject> camera = TryFind("%SkyCheckCamera")) camera->SetActive(false);
    if (!viewOnlyMode) AsyncForget(this, [this] { return StartUp(); });
}

void LayoutMode::MeasureBase() {
    if (!cam) cam = CameraHolder::Main();
    Ref<SceneObject> base = Find("^LB_\\d+$");
    Bounds layoutBaseBounds = GetRendererBounds(base);
    Log::Information(Format("LayoutBase Bounds {0}, min={1}, max={2}", base->Name(),
                            ToText(layoutBaseBounds.Min()), ToText(layoutBaseBounds.Max())));
    // Without the rim and the round corners: who comes near there would see nothing but the table.
    constexpr float rim = 3.5f, height = 10000;
    layoutBaseBoundsCamera = layoutBaseBounds;
    Vector3& half = layoutBaseBoundsCamera.extents;
    half = {std::max(half.x - rim, 0.f), height / 2, std::max(half.z - rim, 0.f)};
}

Task<> LayoutMode::StartUp() {
    NowTimeSettings::Instance()->Value().Set(LayoutTime::Daytime);
    auto given = GlobalParameterManager::Instance()->FetchObject<Parameters>(parametersKey);
    parameters = given ? *given : Parameters{FindLayoutBase(GetSceneObject()->GetScene()->Name())};

    ObjectDestroyer untilStarted;
    untilStarted.AddDispose(SceneTransitionManager::Instance()->RegisterPauseAfter(true));
    untilStarted.AddDispose(SceneLoadingMark::Instance()->Register(true));
    BindUI();
    uiCanvas->SetWorldCamera(uicam);
    uiCanvas->SetMode(CanvasMode::Camera);
    partsUI->SetActive(false);
    CollectViewCameras();
    ReadyLayout(GetSceneObject()->GetScene());

    RegisterState<FirstState2>();
    RegisterState<ViewState>();
    RegisterState<AutoViewState>();
    RegisterState<TrainViewState>();
    RegisterState<PhotograperViewState>();
    RegisterState<PhotograperViewWhenEditState>();
    RegisterState<TakePictureState>();
    RegisterState<EditState>();
    RegisterState<ChangeEnvState>();
    RegisterState<ChangeStructureState>();
    RegisterState<ChangeTrainState>();
    RegisterFieldStates();
    co_await InitializeAsync();
    ReplaceState<FirstState2>();
    InputMonitor::Instance()->SetCursor("Pin");
    InputMonitor::Instance()->SetCursorAnim(true);
    // After the states, which put down what the player holds.
    SaveDataManager::Instance()->OnSave().Subscribe(this, [this](SaveDataManager::Importance) {
        if (changed || isSaving) Keep(Describe());
    });
    SaveDataManager::Instance()->OnReload().Subscribe(this, [this](const std::string& nameSpace) {
        auto record = LayoutModeSaveDataManager::GetInstance(parameters.layoutModeId);
        if (record->GetSaveDataNamespaceAndKey().nameSpace != nameSpace) return;
        // What stands here knows nothing of what the player had.
        changed = false;
        AsyncForget(this, [this] { return Reload(); });
    });
    // By then that state keeps the screen covered.
    co_await WaitFrames(2);
}

void LayoutMode::BindUI() {
    BindProperties(this, {.nestCall = true});
    BindProperties(&selectedUI, Find(this, "%SelectedModelUI"));
    BindProperties(&CameraButtons, Find(this, "%CameraButtons"));
    BindProperties(&changeEnvUI, Find(this, "%ChangeEnv"));
}

void LayoutMode::OnDestroy() {
    StateQuorvel::OnDestroy();
    // Other screens unload the layout's scene without that of its light.
    Scenes::Unload(lightScene);
    if (Ref<VirtualCameraManager> cameras = SingletonUtil::TryGet<VirtualCameraManager>())
        cameras->StartNormalCamera();
}
