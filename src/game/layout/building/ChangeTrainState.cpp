#include "game/layout/building/ChangeTrainState.h"

#include "engine/base/Time.h"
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

static constexpr float heightOfCar = 5;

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
    OnUpdate().Subscribe(this, [this] {
        if (camera && !IsHolding()) ShowTrain();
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
    Ray view = manager.GetWorldRay();
    if (camera) view = {camera->GetTransform()->Position(), camera->GetTransform()->Forward()};
    if (std::optional<Vector3> place = manager.FindPointIn(view)) train->SetCoachMode(*place);
    if (!camera) return;
    constexpr float seconds = 0.5f;
    cameraTransformState = TransformState::MakeFromWorld(camera->GetTransform());
    camera->GetTransform()->SetPosition(FindViewOfTrain());
    manager.ChangeCamera(camera, seconds);
    // Nobody can take anything on the way.
    ScreenCover::Instance()->Register(0, true)->SetLifetime(seconds);
}

namespace {

/// Which places along one axis of the picture show all points that were added. Coordinates are those of the
/// camera, from the point that it looks at.
class Side {
public:
    /// How much of the picture is free on both sides of its middle, for each metre of distance.
    Side(float below, float above) : below(below), above(above) {}
    void Add(float place, float depth) {
        least = std::max(least, place - above * depth);
        most = std::min(most, place + below * depth);
    }
    float LeastDistance() const { return (least - most) / (below + above); }
    /// The one nearest to the middle.
    float PlaceAt(float distance) const {
        return std::min(std::max(0.f, least - above * distance), most + below * distance);
    }

private:
    float below, above;
    float least = -1e6f, most = 1e6f;
};

}  // namespace

Vector3 LayoutMode::ChangeTrainState::FindViewOfTrain() const {
    const auto& [start, rotation, scale] = cameraTransformState;
    float distance = 0;
    auto ends = train->FindStandsListPool();
    Vector3 ahead = rotation * Vector3::Forward();
    if (ends->empty() || !Plane{}.Raycast({start, ahead}, distance)) return start;
    Vector3 middle = (ends->front() + ends->back()) / 2;

    // Before the rest of the picture lie the palette and the keys.
    constexpr float toSide = 0.8f, up = 0.75f, down = 0.25f;
    float high = std::tan(Radians(camera->lens.fieldOfView / 2));
    float wide = high * ScreenResolutionManager::GameSize().AspectWH();
    Side x(toSide * wide, toSide * wide), y(down * high, up * high);
    for (Vector3 end : *ends)
        for (float height : {0.f, heightOfCar}) {
            Vector3 point = rotation.Inverse() * (end + Vector3{0, height, 0} - middle);
            x.Add(point.x, point.z);
            y.Add(point.y, point.z);
        }
    distance = std::max({distance, x.LeastDistance(), y.LeastDistance()});
    return middle + rotation * Vector3{x.PlaceAt(distance), y.PlaceAt(distance), -distance};
}

void LayoutMode::ChangeTrainState::ShowTrain() {
    constexpr float perSecond = 12;
    float share = 1 - std::exp(-perSecond * Time::UnscaledDelta());
    const Ref<Transform>& pose = camera->GetTransform();
    pose->SetPose(Mix(pose->Position(), FindViewOfTrain(), share),
                  Slerp(pose->Rotation(), cameraTransformState.rotation, share));
}

void LayoutMode::ChangeTrainState::Leave() {
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    // Both may have gone with their scene.
    if (camera) cameraTransformState.ToWorld(camera->GetTransform());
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
    turnInHand = item.SelectedObject()->GetTransform()->Rotation();
    fromHand = {};
}

std::string_view LayoutMode::ChangeTrainState::Move(PartsUI& item) {
    Ref<TrainCoach> coach = CoachOf(item);
    std::optional<Vector3> place =
        FindPlaceInSight(Parent()->cam->ScreenToRay(item.ScreenPosition()), item.SelectedObject());
    if (!place) {
        train->TestRemoveCoach(coach);
        return "text/そこには置けません";
    }
    // The player holds it in its middle.
    heldAt = *place + item.Offset();
    std::string_view ban = TestTrain(coach);
    ShowInHand(coach, ban.empty());
    // For a car that may not go there, the train makes no room.
    if (!ban.empty()) train->TestRemoveCoach(coach);
    return ban;
}

Vector3 LayoutMode::ChangeTrainState::RearInHand(const TrainCoach& coach) const {
    return heldAt - coach.GetTransform()->Forward() * (coach.Length / 2);
}

void LayoutMode::ChangeTrainState::ShowInHand(const Ref<TrainCoach>& coach, bool fits) {
    constexpr float perSecond = 12;
    float share = 1 - std::exp(-perSecond * Time::UnscaledDelta());
    Vector3 toPlace;
    const TrainController::Coachs& cars = train->GetTrainCoachs();
    if (auto found = std::ranges::find(cars, coach); found != cars.end()) {
        auto ends = train->FindStandsListPool();
        std::size_t index = std::size_t(found - cars.begin());
        Vector3 front = (*ends)[2 * index], rear = (*ends)[2 * index + 1];
        turnInHand = Slerp(turnInHand, Quaternion::LookRotation(front - rear), share);
        // From farther away, it would seem to be lost.
        constexpr float reach = 1.5f;  // In lengths of the car.
        Vector3 way = (front + rear) / 2 - heldAt;
        if (Length(way) < reach * coach->Length) toPlace = fits ? way : Vector3::Up() * heightOfCar;
    }
    fromHand = Mix(fromHand, toPlace, share);
    coach->GetTransform()->SetPose(heldAt + fromHand - turnInHand * Vector3::Forward() * (coach->Length / 2),
                                   turnInHand);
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
    unsigned result = train->TestCoach(coach, RearInHand(*coach), false, MaxCoachNum);
    for (const auto& [flag, text] : reasons)
        if (result & flag) return text;
    return {};
}

void LayoutMode::ChangeTrainState::Keep(PartsUI& item) {
    AsyncForget(train, [train = train, coach = CoachOf(item), rear = RearInHand(*CoachOf(item))] {
        return train->AddCoach(coach, rear, false, MaxCoachNum);
    });
}

void LayoutMode::ChangeTrainState::TakeBack(PartsUI& item) {
    if (train) train->TestRemoveCoach(CoachOf(item));
}
