#include "game/layout/building/ChangeTrainState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Transform.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/MirokLoadManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/layout/building/LayoutModePartsUI.h"
#include "game/master_data/MLayoutBase.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "game/railway/TrainList.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Engine;
using namespace Zelk;

Task<> LayoutMode::ChangeTrainState::OnInitializeAsync() {
    // Before the palette asks which cars go with it.
    OnEnable().Subscribe(this, [this] { RequireTrain(); });
    co_await MakePalette(TrainList::Instance().Get(), 225);
    AddButton(Parent()->trainDeleteButton);
    Wrap(Parent()->trainDeleteButton->OnClick()).Subscribe(this, [this] { DeleteTrain(); });
    RegisterPopTransition(ScreenTouchPanel::Instance()->OnSingleDown().Where([this](const TouchEventData&) {
        return InputMonitor::Instance()->IsTouchable() && !Parent()->IsShowedPartsName();
    }));
    OnEnable().Subscribe(this, [this] { StopTrain(); });
    OnDisable().Subscribe(this, [this] { Leave(); });
    Wrap(ScreenResolutionManager::Instance()->GameResolution()).Subscribe(this, [this](Size2D) {
        if (camera) camera->GetTransform()->SetPosition(FindViewOfTrain());
    });
    AsyncForget(Parent(), [this] { return LoadAhead(); });
}

/// The models of all cars, while the player still looks at the layout.
Task<> LayoutMode::ChangeTrainState::LoadAhead() {
    constexpr int framesBetween = 10;
    co_await WaitWhile([] { return SceneTransitionManager::Instance()->IsTransitionNow(); });
    for (int id : TrainList::Instance()->GetList()) {
        std::string model(MTrain::FromId(id).ModelName);
        MirokLoadManager::Instance()->LoadTrain(model, [](const auto&) {})->EndWith(Palette());
        co_await WaitFrames(framesBetween);
    }
}

void LayoutMode::ChangeTrainState::RequireTrain() {
    train = targetRail->Train();
    if (train) return;
    train = Parent()->AddTrainController();
    train->Init(targetRail);
    targetRail->SetTrain(train);
}

/// Where the rail's camera looks.
void LayoutMode::ChangeTrainState::StopTrain() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    camera = targetRail->StartCamera();
    if (camera) {
        constexpr float seconds = 0.5f;
        cameraTransformState = TransformState::MakeFromLocal(camera->GetTransform());
        camera->GetTransform()->SetPosition(FindViewOfTrain());
        manager.ChangeCamera(camera, seconds);
        // Nobody can take anything on the way.
        ScreenCover::Instance()->Register(0, true)->SetLifetime(seconds);
    }
    if (std::optional<Vector3> place = manager.FindPointInView()) train->SetCoachMode(*place);
}

Vector3 LayoutMode::ChangeTrainState::FindViewOfTrain() const {
    // Of the width: at the right stands the bin, before the rails.
    constexpr float margin = 12, free = 0.84f;
    TransformState present = TransformState::MakeFromLocal(camera->GetTransform());
    cameraTransformState.ToLocal(camera->GetTransform());
    Ray view{camera->GetTransform()->Position(), camera->GetTransform()->Forward()};
    present.ToLocal(camera->GetTransform());
    float distance = 0;
    if (!Plane{}.Raycast(view, distance)) return view.origin;
    float high = 2 * distance * std::tan(Radians(camera->lens.fieldOfView / 2));
    float wide = high * ScreenResolutionManager::GameSize().AspectWH();
    return view.At(distance * std::min(1 - (train->TrainLength() + margin) / (free * wide), 0.f));
}

void LayoutMode::ChangeTrainState::Leave() {
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    // Both may have gone with their scene.
    if (camera) cameraTransformState.ToLocal(camera->GetTransform());
    if (train) train->SetRunning(true);
}

void LayoutMode::ChangeTrainState::DeleteTrain() {
    // A hand that takes a car may lean on the bin.
    if (train->GetCount() == 0 || IsHolding()) return;
    MirokAudioManager::Instance()->Play("s_cancel");
    Parent()->changed = true;
    train->RemoveCoach(train->GetTrainCoachs().front(), true);
    Palette()->ResetScroll();
}

// Cars.

/// The one that goes on with the train.
std::string LayoutMode::ChangeTrainState::FirstCategory() const {
    return train->GetCount() > 0 ? TrainList::Instance()->GetCategory(train->GetTrainCoachs().front()->Id)
                                 : "";
}

std::string LayoutMode::ChangeTrainState::GetName(int id) const {
    return std::string(MTrain::FromId(id).GetName());
}

bool LayoutMode::ChangeTrainState::CanTake(int id) const {
    const MTrain& car = MTrain::FromId(id);
    bool isOfTrain = train->GetCount() > 0 && train->GetTrainSerieseId() == car.TrainSeriesId;
    return isOfTrain ? car.IsMiddle : car.IsHead;
}

static Ref<TrainCoach> CoachOf(const PartsUI& item) {
    return item.SelectedObject()->TryGetComponent<TrainCoach>();
}

void LayoutMode::ChangeTrainState::Start(PartsUI& item) {
    constexpr float yaw = 225;
    item.SelectedObject()->SetLayerRecursively(Layers::TryFind("Placing"));
    AdjustRotation(item.SelectedObject()->GetTransform(),
                   Parent()->cam->GetTransform()->Rotation().ToEuler().y + yaw, Vector3::Up());
}

std::string_view LayoutMode::ChangeTrainState::Move(PartsUI& item) {
    Ref<TrainCoach> coach = CoachOf(item);
    std::optional<CastHit> hit =
        FindPlace(Parent()->cam->ScreenToRay(item.ScreenPosition()), item.SelectedObject(), 10000);
    if (!hit) return "text/そこには置けません";
    // The player holds it in its middle.
    const Ref<Transform>& pose = coach->GetTransform();
    pose->SetPosition(hit->point + item.Offset() - pose->Forward() * (coach->Length / 2));
    return TestTrain(coach);
}

std::string_view LayoutMode::ChangeTrainState::TestTrain(const Ref<TrainCoach>& coach) {
    const MTrainSeries& series = MTrainSeries::FromId(coach->TrainRecord().TrainSeriesId);
    if (series.IsHighSpeedRail && !Parent()->layoutBase().PossibleHighSpeedRail)
        return "text/高速鉄道はこのレイアウトに配置できません";
    using enum TrainController::Result;
    // Of several reasons the player hears the first.
    constexpr std::pair<TrainController::Result, std::string_view> reasons[] = {
        {BadSeries, "text/すでに置かれている車両とシリーズが違います"},
        {AlreadyHead, "text/すでに先頭車両が置かれています"},
        {LimitOver, "text/これ以上連結できません"},
        {CantHead, "text/この車両は先頭に置けません"},
        {CantMiddle, "text/この車両は中間車両にできません"},
        {CantTail, "text/この車両は最後尾にできません"}};
    unsigned result = train->TestCoach(coach, coach->GetTransform()->Position(), false, MaxCoachNum);
    for (const auto& [flag, text] : reasons)
        if (result & flag) return text;
    return {};
}

void LayoutMode::ChangeTrainState::Keep(PartsUI& item) {
    AsyncForget(train, [train = train, coach = CoachOf(item)] {
        return train->AddCoach(coach, coach->GetTransform()->Position(), false, MaxCoachNum);
    });
    // The player's hand lets go of the view first.
    DelayFrames(this, 1, [this] {
        constexpr float seconds = 0.5f;
        if (Enabled() && camera) VirtualCameraManager::Instance()->MoveCamera(FindViewOfTrain(), seconds);
    });
}

void LayoutMode::ChangeTrainState::TakeBack(PartsUI& item) {
    if (train) train->TestRemoveCoach(CoachOf(item));
}
