#include "game/screens/gallery/GallaryTrainViewState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/NarrowScreen.h"
#include "game/common/elements/ButtonElement.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "game/railway/TrainList.h"
#include "game/screens/gallery/TrainInnerViewState.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/FreeLookState.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/values/IParameterDictionary.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Engine;
using namespace Zelk;

const Type<Gallary::TrainViewState> Gallary::TrainViewState::type{
    "Gallary.TrainViewState",
    Zelk::State::type,
    {{"ArrowL", &TrainViewState::ArrowL, Bind{"%ArrowL"}},
     {"ArrowR", &TrainViewState::ArrowR, Bind{"%ArrowR"}},
     {"BackButton", &TrainViewState::BackButton, Bind{"%BackButton"}},
     {"TutorialButtonGallaryViewTrain", &TrainViewState::TutorialButtonGallaryViewTrain,
      Bind{"%TutorialButtonGallaryViewTrain"}},
     {"view", &TrainViewState::view, Bind{"%$GallaryTrainView"}}}};

void Gallary::TrainViewState::OnInitialize() {
    BindProperties(this, Parent()->GetSceneObject());
    view->Init();
    BindActive(view->GetSceneObject());
    BindActive(view->details->GetSceneObject());
    for (const Ref<ButtonElement>& button : {ArrowL, ArrowR, BackButton})
        BindActive(button->GetSceneObject());
    BindActive(TutorialButtonGallaryViewTrain);
    outerCamera = Find<VirtualCamera>("OuterCamera");
    FitToNarrowScreen(outerCamera);
    stand = TryFind("Stand");

    Wrap(ArrowL->OnClick()).Subscribe(this, [this] { Step(-1); });
    Wrap(ArrowR->OnClick()).Subscribe(this, [this] { Step(1); });
    Wrap(view->switchButton->OnClick()).Subscribe(this, [this] { LookInside(); });
    RegisterPopTransition(BackButton->OnClick());
    OnEnter().Subscribe(this, [this] { Enter(); });
    OnLeave().Subscribe(this, [this] { Leave(); });
    OnResume().Subscribe(this, [this] {
        ShowKeys();
        SelectCar();
        DelayFrames(this, 1, [this] { AimCamera(); });
    });
}

void Gallary::TrainViewState::Enter() {
    const MTrainSeries& series = *Parent()->trainSeriesTable[std::size_t(current)];
    view->details->Show(series);
    VirtualCameraManager::Instance()->ChangeCamera(outerCamera, -1);
    trains = MTrain::All();
    std::erase_if(trains, [&](const MTrain* car) { return car->TrainSeriesId != series.TrainSeriesId; });

    view->carriagesPanel->Clear();
    for (int i = 0; i < int(trains.size()); i++) {
        const MTrain& car = *trains[std::size_t(i)];
        Ref<SceneObject> button = view->carriagesPanel->AddItem(car.GetSymbol(), car.Thumbnail);
        Wrap(RequireComponent<ButtonElement>(button)->OnClick(), OnLeave()).Subscribe(button, [this, i] {
            if (i != selected) Choose(i);
        });
    }
    Choose(trains.empty() ? -1 : 0);
    ShowKeys();
    SelectCar();
}

void Gallary::TrainViewState::Leave() {
    loadCounter++;
    Remove();
}

void Gallary::TrainViewState::ShowKeys() {
    // There is nowhere to go from a single car.
    for (const Ref<ButtonElement>& arrow : {ArrowL, ArrowR})
        arrow->GetSceneObject()->SetActive(trains.size() > 1);
    UIAnimUtil::UIAnim(view->switchButton, !innerCameras.empty());
}

void Gallary::TrainViewState::SelectCar() {
    // Otherwise the gamepad would go on from the way back, which is there all the time.
    if (InputMonitor::Instance()->IsGamePadMode())
        EventSystem::Current()->SetSelected(view->carriagesPanel->TryGetItem(selected));
}

// One car after the other.

void Gallary::TrainViewState::Step(int by) {
    int count = int(trains.size());
    if (count > 0) Choose((selected + count + by) % count);
}

void Gallary::TrainViewState::Choose(int index) {
    selected = index;
    view->carriagesPanel->Mark(index);
    if (const Ref<SceneObject>& item = view->carriagesPanel->TryGetItem(index))
        InputMonitor::Instance()->RegisterPrioritySelectable(true, item)->AssignTo(preferred);
    view->switchButton->GetSceneObject()->SetActive(false);
    Remove();
    if (index >= 0) StartAsync(OnLeave(), [this] { return Load(); });
}

Task<> Gallary::TrainViewState::Load() {
    ObjectDestroyer untilLoaded;  // Or until that has failed.
    untilLoaded.AddDispose(ScreenCover::Instance()->Register(0, true));
    untilLoaded.AddDispose(LoadingMark::Instance()->Register(true));
    int load = ++loadCounter;
    const MTrain& car = *trains[std::size_t(selected)];
    view->details->Show(car);
    Ref<SceneObject> model = co_await TrainList::Instance()->Instatiate(car.TrainId);
    if (load == loadCounter)
        Show(model);
    else
        DestroyNow(model);
}

void Gallary::TrainViewState::Show(const Ref<SceneObject>& model) {
    // In place of a model that cannot be loaded there is one that nobody can see.
    if (GetRendererBounds(model).extents == Vector3()) return DestroyNow(model);
    // Out of sight until the camera is there.
    constexpr Vector3 elsewhere{10000, 0, 0};
    target = WrapRendererBoundsCenter(model);
    target->GetTransform()->SetPose(elsewhere, Quaternion::Euler({0, 45, 0}));
    innerCameras = model->GetComponentsInChildren<VirtualCamera>(true);
    SetLOD(model, 0);
    ShowKeys();
    DelayFrames(this, 1, [this] { AimCamera(); });
}

void Gallary::TrainViewState::Remove() {
    if (target) DestroyNow(target);
    target = nullptr;
    innerCameras.clear();
}

void Gallary::TrainViewState::AimCamera() {
    if (!target || !Enabled()) return;
    Vector3 size = GetRendererBounds(target).Size();
    Vector3 place{0, 2 * size.y, 2 * std::max(size.x, size.z)};
    outerCamera->GetTransform()->SetPosition(place);
    // As near as he comes, the player still sees the car, and not only its paint.
    constexpr float leastHeight = 2.2f;  // Of the picture, in cars.
    RequireComponent<KinomaFollowZoom2>(outerCamera)->MinFOV =
        2 * Degrees(std::atan(leastHeight * size.y / 2 / Length(place)));
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    manager.ChangeCamera(outerCamera, 0);
    manager.ChangeLookAt(Vector3(), 0);
    manager.StartFreeLook([size](FreeLookState& look) {
        look.SetResetTransform(false)
            .SetTranslateVelocity(5)
            .SetBounds({{}, size / 2})
            .SetClampSettings(180, 20, 20, 1, 1000)
            .SetLookAtOffset({0.1f * size.x, -0.5f * size.y, 0});
    });
    DelayFrames(this, 1, [this] { PutOnStand(); });
}

void Gallary::TrainViewState::PutOnStand() {
    if (!target) return;
    target->GetTransform()->SetPosition({});
    // Cars differ in height.
    float rails = target->GetTransform()->Child(0)->Position().y;
    if (stand) stand->GetTransform()->SetPosition({0, rails, 0});
}

void Gallary::TrainViewState::LookInside() {
    if (innerCameras.empty()) return;
    Params().Set(std::make_shared<TrainInnerViewState::Param>(target, innerCameras));
    PushState<TrainInnerViewState>();
}
