#include "game/layout/watching/AutoViewState.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/cameras/CameraFollow.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/PhotographerWalk.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/railway/IRail.h"
#include "game/railway/Structure.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
using namespace Zelk;

namespace {

float Random() { return RandExt::NextFloat(Xor128::Instance()); }
/// Both ends included.
int RandomSeconds(int from, int to) { return RandExt::Range(Xor128::Instance(), from, to + 1); }

/// What was shown may come again then. In seconds.
constexpr double longAgo = 75;

}  // namespace

void LayoutMode::AutoViewState::OnInitialize() {
    LayoutMode& layout = *Parent();
    if (!layout.IsViewOnly()) {
        RegisterWaysOut(*this, layout);
        BindActive(layout.TutorialButtonLayoutMode);
        RegisterCameraButtons(*this, layout);
        RegisterTakePictureStateButton(*this, layout, [this](TakePictureState& photo) {
            photo.SetTraceTransform(currentCamera ? currentCamera->GetTransform() : nullptr);
            isPhotoComing = true;
        });
    }
    OnEnterResume().Subscribe(this, [this] { isPhotoComing = false; });
    OnEnter().Subscribe(this, [this] { Begin(); });
    OnLeave().Subscribe(this, [this] { End(); });
    OnPause().Subscribe(this, [this] { Parent()->SetTrainOuterLightingSetting(); });
    OnResume().Subscribe(this, [this] { NextAutoChangeCamera(); });
    OnUpdate().Subscribe(this, [this] { Update(); });
}

void LayoutMode::AutoViewState::Begin() {
    soon = SceneObject::Create("Soon")->GetTransform();
    vanishing = SceneObject::Create("Vanishing")->GetTransform();
    for (const Ref<Transform>& place : {soon, vanishing}) Parent()->SetScene(place->GetSceneObject());
    for (const Ref<TrainController>& train : Parent()->GetTrains()) {
        if (train->GetCount() == 0) continue;
        AddOuterCameras("TrainOuterCameras", train, train->GetTrainAtPos());
        AddOuterCameras("TrainOuterCameras2", train, train->GetTrainMovingAtPos());
        Wrap(train->OnWarp()).Subscribe(this, [this, train](const Ref<TrainCoach>& coach) {
            // Another one may come to its tunnel right beside the one that is shown.
            if (train == passing) LeaveWarpingCar(coach);
        });
    }
    if (!Parent()->trainViewMode) CollectViewCameras();
    isOpening = Parent()->IsViewOnly();
    VirtualCameraManager::Instance()->StartNormalCamera();
    NextAutoChangeCamera();
}

void LayoutMode::AutoViewState::End() {
    isChoosing = false;
    ReleaseView();
    LookThrough(nullptr);
    Parent()->SetTrainOuterLightingSetting();
    currentCamera = nullptr;
    for (std::vector<ViewCamera>* views : {&viewCameras, &seats}) {
        for (const ViewCamera& view : *views) view.own.GiveBack();
        views->clear();
    }
    for (const TrainOuterCamera& outer : trainOuterCameras)
        if (outer.vcamera) DestroyNow(outer.vcamera->GetSceneObject());
    trainOuterCameras.clear();
    for (const Ref<Transform>& place : {soon, vanishing})
        if (place) Destroy(place->GetSceneObject());
    if (SingletonUtil::CreatableSingletonOnPlayMode()) VirtualCameraManager::Instance()->StartNormalCamera();
}

void LayoutMode::AutoViewState::Update() {
    constexpr float standingStill = 1e-6f;
    if (Time::Delta() < standingStill) return;
    animation.Update(Time::Delta());
    constexpr double glance = 0.5;
    isOpening = isOpening && Time::UnscaledNow() - lastChangedTime < glance;
    Remember();
    if (isChoosing) return Choose();
    if (currentCamera && (nextChangedTime < Time::UnscaledNow() || !CanStay())) NextAutoChangeCamera();
}

void LayoutMode::AutoViewState::LeaveWarpingCar(const Ref<TrainCoach>& coach) {
    if (!currentCamera) return;
    auto isAtCar = [&coach](const Ref<Transform>& target) {
        float near = 1.5f * coach->Length;
        return target && Distance(target->Position(), coach->GetTransform()->Position()) < near;
    };
    const bool isBesideCar = isAtCar(currentCamera->follow);
    if (!isChoosing && (isBesideCar || IsAncestorOf(currentCamera->GetTransform(), coach->GetTransform())))
        ChangeAtOnce();
    const Ref<Transform> target = currentCamera->lookAt;
    if (!isAtCar(target) || target == vanishing) return;
    // It would leap through the hill with the car, or whirl round after it. So it comes to rest on the way
    // there, and does not stay for long.
    constexpr float seconds = 1, rest = 1;
    Vector3 way = target->Forward() * (seconds / 2 * passing->TopSpeed() / 3.6f);
    vanishing->SetPosition(target->Position());
    Tween::To(vanishing, &Transform::Position, &Transform::SetPosition, target->Position() + way, seconds);
    currentCamera->follow = nullptr;
    currentCamera->lookAt = vanishing;
    nextChangedTime = std::min(nextChangedTime, Time::UnscaledNow() + seconds + rest);
}

// Which cameras there are.

void LayoutMode::AutoViewState::AddOuterCameras(const char* rig, const Ref<TrainController>& train,
                                                const Ref<Transform>& target) {
    Ref<SceneObject> pattern = Assets::TryLoad<SceneObject>(rig);
    if (!pattern) return Log::Error("There are no cameras '" + std::string(rig) + "'.");
    Ref<SceneObject> copy = Instantiate(pattern);
    for (const Ref<VirtualCamera>& camera : copy->GetComponentsInChildren<VirtualCamera>()) {
        camera->GetTransform()->SetParent(nullptr);
        Parent()->SetScene(camera->GetSceneObject());
        trainOuterCameras.push_back(
            {camera, train, target, bool(camera->GetSceneObject()->TryGetComponent<CameraFollow>())});
    }
    Destroy(copy);
}

void LayoutMode::AutoViewState::CollectViewCameras() {
    for (const Ref<VirtualCamera>& camera : Parent()->GetFilmCameras()) AddViewCamera(camera);
    for (const Ref<PlacedModel>& model : Parent()->PlacedModels())
        if (model->structure && model->structure->Camera)
            AddViewCamera(model->structure->Camera, model->GetSceneObject());
    // Other screens show the layout, not a car's walls.
    if (Parent()->IsViewOnly()) return;
    for (const Ref<TrainController>& train : Parent()->GetTrains())
        for (const Ref<TrainCoach>& coach : train->GetTrainCoachs())
            for (const Ref<VirtualCamera>& camera :
                 coach->GetSceneObject()->GetComponentsInChildren<VirtualCamera>()) {
                Log::Information("AddCamera Train Inner Camera " + camera->GetSceneObject()->Name());
                seats.push_back({camera, RememberedCamera(camera), nullptr, train});
            }
}

void LayoutMode::AutoViewState::AddViewCamera(const Ref<VirtualCamera>& camera,
                                              const Ref<SceneObject>& baseObject) {
    viewCameras.push_back({camera, RememberedCamera(camera), baseObject, nullptr});
}

// Which one is next.

void LayoutMode::AutoViewState::NextCamera() {
    if (currentCamera) ChangeAtOnce();
}

void LayoutMode::AutoViewState::ChangeAtOnce() {
    nextChangedTime = 0;
    NextAutoChangeCamera();
}

void LayoutMode::AutoViewState::NextAutoChangeCamera() {
    constexpr float rides = 0.15f;
    tries = 0;
    wantsRide = !firstCamera && !(prevViewCamera && prevViewCamera->innerTrain) && Random() < rides;
    if (isOpening && ShowFirstPlace()) return;
    Choose();
}

void LayoutMode::AutoViewState::Choose() {
    constexpr int maxDraws = 300, maxEffort = 40;  // In a frame.
    if (isPhotoComing) return;
    effort = 0;
    isChoosing = Parent()->IsPlacedTrains();
    for (int i = 0; isChoosing && i < maxDraws && effort < maxEffort; i++) {
        int before = effort;
        int seconds = TryAny();
        if (seconds > 0) nextChangedTime = Time::UnscaledNow() + seconds;
        isChoosing = seconds == 0;
        // One that is left out at once is none.
        tries += effort > before;
    }
    if (!isChoosing) return;
    // Until the first view one still sees through the camera from before.
    if (!currentCamera) return LookThrough(VirtualCameraManager::Instance()->ActiveVC());
    if (CanStay()) {
        // It is worth a while to find a good one.
        constexpr double patience = 2;
        if (Time::UnscaledNow() < nextChangedTime + patience) tries = std::min(tries, int(Wish::Quality) - 1);
        return;
    }
    // Until there is a better one it flies no further, into a tree perhaps.
    currentCamera->follow = nullptr;
    if (!Wants(Wish::Train)) ShowWhole();
}

bool LayoutMode::AutoViewState::ShowFirstPlace() {
    constexpr int seconds = 12;
    constexpr float mostForeground = 0.1f;
    for (ViewCamera& view : viewCameras)
        for (const Ref<TrainController>& train : Parent()->GetTrains()) {
            const Ref<VirtualCamera>& camera = view.vcamera;
            // Photographers stand so near that a train would hide all else.
            if (!camera || view.baseObject || train->GetCount() == 0) continue;
            camera->lookAt = train->GetTrainAtPos();
            camera->Update(-1);
            if (!CanViewTrain(camera, false, true) || Examine(*camera).foreground > mostForeground) {
                view.own.GiveBack();
                continue;
            }
            // It holds still: after the train it would turn away from the town.
            camera->lookAt = nullptr;
            passing = train;
            Show(camera, &view);
            nextChangedTime = Time::UnscaledNow() + seconds;
            isChoosing = false;
            return true;
        }
    return false;
}

bool LayoutMode::AutoViewState::CanStay() {
    return CanViewTrain(currentCamera, prevViewCamera && prevViewCamera->innerTrain, false);
}

void LayoutMode::AutoViewState::Remember() {
    constexpr double often = 0.5;
    const bool isRide = prevViewCamera && prevViewCamera->innerTrain;
    if (!currentCamera || currentCamera->follow || isRide) return;
    const double now = Time::UnscaledNow();
    const Transform& pose = *currentCamera->GetTransform();
    if (!shots.empty() && now - shots.back().time < often && shots.back().place == pose.Position()) return;
    std::erase_if(shots, [now](const Shot& shot) { return now - shot.time > longAgo; });
    shots.push_back({now, pose.Position(), pose.Forward()});
}

bool LayoutMode::AutoViewState::WasShown(const VirtualCamera& camera) const {
    constexpr float near = 15, sameWay = 35;
    const Transform& pose = *camera.GetTransform();
    return std::ranges::any_of(shots, [&](const Shot& shot) {
        return !IsFresh(shot.time) && Distance(shot.place, pose.Position()) < near &&
               Angle({}, Quaternion::FromTo(shot.way, pose.Forward())) < sameWay;
    });
}

void LayoutMode::AutoViewState::ShowWhole() {
    constexpr int seconds = 3;
    Show(Parent()->GetFirstPosFilmCamera(), nullptr);
    nextChangedTime = Time::UnscaledNow() + seconds;
    isChoosing = false;
}

int LayoutMode::AutoViewState::TryAny() {
    if ((wantsRide && Wants(Wish::Ride)) || !Wants(Wish::Outside))
        if (int seconds = TrySeat()) return seconds;
    int seconds = firstCamera || Random() < 0.5f ? TryOuterCamera() : 0;
    return seconds > 0 ? seconds : TryViewCamera();
}

int LayoutMode::AutoViewState::TryOuterCamera() {
    if (trainOuterCameras.empty()) return 0;
    int index = RandExt::Range(Xor128::Instance(), 0, int(trainOuterCameras.size()));
    if (index == prevSelectedtrainOuterCameras) return 0;
    TrainOuterCamera& outer = trainOuterCameras[std::size_t(index)];
    if (!outer.train || outer.vcamera == currentCamera) return 0;
    // What runs along would come the same way again a moment later.
    constexpr double moment = 0.5;
    double now = Time::UnscaledNow();
    if (outer.runs && (!IsFresh(outer.shownTime) || now - outer.triedTime < moment)) return 0;
    outer.triedTime = now;
    outer.vcamera->follow = outer.runs ? outer.target : nullptr;
    outer.vcamera->lookAt = outer.target;
    if (!outer.runs && !PlaceBesideWay(outer.vcamera, *outer.train)) return 0;
    outer.vcamera->Update(-1);
    if (Wants(Wish::Contrast) && prevViewCamera) {
        // A cut to nearly the same picture looks like a mistake.
        constexpr float nearestPlace = 20, leastTurn = 45;
        const Transform& before = *prevViewCamera->vcamera->GetTransform();
        const Transform& after = *outer.vcamera->GetTransform();
        if (Distance(before.Position(), after.Position()) < nearestPlace) return 0;
        if (Angle({}, Quaternion::FromTo(before.Forward(), after.Forward())) < leastTurn) return 0;
    }
    if (!CanViewTrain(outer.vcamera, false, true)) return 0;
    int seconds = SecondsGood(outer.vcamera, *outer.train, RandomSeconds(5, 9));
    if (seconds == 0) return 0;
    passing = outer.train;
    Show(outer.vcamera, nullptr);
    outer.shownTime = lastChangedTime;
    prevSelectedtrainOuterCameras = index;
    return seconds;
}

int LayoutMode::AutoViewState::TryViewCamera() {
    if (viewCameras.empty()) return 0;
    ViewCamera& view = RandExt::Choose(Xor128::Instance(), viewCameras);
    if (!view.vcamera || &view == prevViewCamera || !IsFresh(view.shownTime)) return 0;
    if (Wants(Wish::Contrast) && prevViewCamera) {
        constexpr float nearestPlace = 20;
        Vector3 before = prevViewCamera->vcamera->GetTransform()->Position();
        if (Distance(before, view.vcamera->GetTransform()->Position()) < nearestPlace) return 0;
    }
    Ref<TrainController> train = RandExt::Choose(Xor128::Instance(), Parent()->Rails())->Train();
    return train && train->GetCount() > 0 ? TryPlace(view, train) : 0;
}

int LayoutMode::AutoViewState::TrySeat() {
    if (seats.empty()) return 0;
    ViewCamera& seat = RandExt::Choose(Xor128::Instance(), seats);
    if (!seat.vcamera || &seat == prevViewCamera || !IsFresh(seat.shownTime)) return 0;
    if (!StaysInTheOpen(*seat.vcamera, *seat.innerTrain)) return 0;
    passing = seat.innerTrain;
    Show(seat.vcamera, &seat);
    return RandomSeconds(4, 7);
}

bool LayoutMode::AutoViewState::IsFresh(double shownTime) const {
    return !Wants(Wish::News) || Time::UnscaledNow() - shownTime > longAgo;
}

int LayoutMode::AutoViewState::TryPlace(ViewCamera& view, const Ref<TrainController>& train) {
    const Ref<VirtualCamera>& camera = view.vcamera;
    // Some wait until a train comes into the picture, others turn with it.
    if (Random() >= 0.3f)
        camera->lookAt = Random() < 0.5f ? train->GetTrainAtPos() : train->GetTrainMovingAtPos();
    camera->Update(-1);
    const int seconds =
        CanViewTrain(camera, false, true) ? SecondsGood(camera, *train, RandomSeconds(8, 15)) : 0;
    if (seconds == 0) {
        view.own.GiveBack();
        return 0;
    }
    passing = train;
    Show(camera, &view);
    return seconds;
}

// What is shown.

void LayoutMode::AutoViewState::Show(const Ref<VirtualCamera>& camera, ViewCamera* view) {
    lastChangedTime = Time::UnscaledNow();
    prevViewTrainTime = 0;
    firstCamera = false;
    if (camera != currentCamera) Change(camera, view);
    Remember();
    if (view && view->innerTrain)
        Parent()->SetTrainInnerLightingSetting();
    else
        Parent()->SetTrainOuterLightingSetting();
}

void LayoutMode::AutoViewState::Change(const Ref<VirtualCamera>& camera, ViewCamera* view) {
    ReleaseView();
    prevViewCamera = view;
    currentCamera = camera;
    LookThrough(camera);
    if (view) {
        view->shownTime = lastChangedTime;
        // Closer up, the town would be out of the picture.
        if (view->innerTrain)
            animation.Start(camera, AutoZoomCameraUtil::Kind::Rotate);
        else if (!Parent()->IsViewOnly())
            animation.Start(camera, AutoZoomCameraUtil::Kind::Zoom);
    }
    VirtualCameraManager::Instance()->ChangeCamera(camera, 0);
}

void LayoutMode::AutoViewState::ReleaseView() {
    animation.End();
    ViewCamera* view = std::exchange(prevViewCamera, nullptr);
    if (!view) return;
    view->own.GiveBack();
}

void LayoutMode::AutoViewState::LookThrough(const Ref<VirtualCamera>& camera) {
    Ref<Structure> photographer =
        camera ? camera->GetSceneObject()->TryGetComponentInParents<Structure>() : nullptr;
    if (photographer == looking) return;
    if (looking) PhotographerWalk::SetVisible(looking, true);
    looking = photographer;
    if (looking) PhotographerWalk::SetVisible(looking, false);
}
