#include "layout_view/TrainPreview.h"

#include "app/scenes/SceneTransitionManager.h"
#include "core/lookups/CachedLayerMask.h"
#include "core/objects/ObjectDestroyer.h"
#include "core/tasks/AsyncUtilCore.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/cameras/CameraFollow.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "layout_mode/NowTimeSettings.h"
#include "layout_mode/TrainList.h"
#include "layout_view/Rail.h"
#include "layout_view/RailSelector.h"
#include "layout_view/TrainCoach.h"
#include "layout_view/TrainController.h"
#include "scene_objects/FindObjects.h"

using namespace Engine;

const Type<TrainPreview::TrainSet> TrainPreview::TrainSet::type{
    "TrainPreview::TrainSet",
    {{"track", &TrainSet::track}, {"cars", &TrainSet::cars}, {"start", &TrainSet::start}}};
const Type<TrainPreview::View> TrainPreview::View::type{"TrainPreview::View",
                                                        {{"camera", &View::camera}, {"track", &View::track}}};
const Type<TrainPreview> TrainPreview::type{"TrainPreview",
                                            Component::type,
                                            {{"trains", &TrainPreview::trains},
                                             {"views", &TrainPreview::views},
                                             {"secondsPerView", &TrainPreview::secondsPerView},
                                             {"time", &TrainPreview::time}}};

namespace {
constexpr int onTop = 1000;

/// By ground, houses or plants. They are hit from outside only, so begin where there is air.
bool IsBlocked(Vector3 from, Vector3 to) {
    static const Zelk::CachedLayerMask scenery{"Default"};
    return Physics::RaycastAny({from, to - from}, {.layers = scenery.Mask(), .length = Distance(from, to)});
}

/// In a tunnel or a house, or below a tree.
bool IsCovered(Vector3 place) { return IsBlocked(place + Vector3::Up() * 60, place); }
}  // namespace

void TrainPreview::OnCreate() { NowTimeSettings::Instance()->Value().Set(time); }

void TrainPreview::OnStart() {
    soon = SceneObject::Create("Soon", GetTransform())->GetTransform();
    for (const Ref<Rail>& rail : Scenes::FindAll<Rail>())
        for (int n : {0, 1}) tracks.push_back(std::make_shared<RailSelector>(rail, n));
    Zelk::AsyncForget(this, [this] { return CoupleAll(); });
}

Task<> TrainPreview::CoupleAll() {
    Zelk::ObjectDestroyer untilEnd;
    untilEnd.AddDispose(Zelk::SceneTransitionManager::Instance()->RegisterPauseAfter(true));
    std::vector<Task<>> couplings;
    for (const TrainSet& set : trains) couplings.push_back(Couple(set));
    co_await WhenAll(std::move(couplings));
}

Task<> TrainPreview::Couple(TrainSet set) {
    auto track = std::ranges::find(tracks, set.track, &IRail::Number);
    if (track == tracks.end())
        throw ArgumentError("There is no track " + std::to_string(set.track) + " to run a train on.");
    Ref<SceneObject> object = SceneObject::Create("Train" + std::to_string(set.track), GetTransform());
    Ref<TrainController> train = object->AddComponent<TrainController>();
    train->Init(*track);
    (*track)->SetTrain(train);
    for (int id : set.cars) {
        Ref<SceneObject> car = co_await TrainList::Instance()->Instatiate(id);
        car->GetTransform()->SetParent(object->GetTransform());
        co_await train->AddCoach(car->TryGetComponent<TrainCoach>());
    }
    train->PlaceAt(set.start);
    train->SetRunning(true);
}

void TrainPreview::OnUpdate() {
    secondsLeft -= Time::Delta();
    secondsUnseen = SeesTrain() ? 0 : secondsUnseen + Time::Delta();
    // Longer than a post or a tree hides a train that passes.
    constexpr float patience = 1;
    if (secondsLeft > 0 && secondsUnseen < patience && HasRoom()) return;
    auto next = std::ranges::find_if(views, [this](const View& view) { return Show(view); });
    // Those that were passed over come first the next time.
    if (next != views.end()) std::rotate(next, next + 1, views.end());
    secondsLeft = secondsPerView;
    secondsUnseen = 0;
}

bool TrainPreview::HasRoom() const {
    static const Zelk::CachedLayerMask scenery{"Default"};
    static const Zelk::CachedLayerMask solid{"Default", "Train"};
    if (!shown) return true;
    Vector3 eye = shown->GetTransform()->Position();
    bool isBesideTrain = shown->GetSceneObject()->TryGetComponent<CameraFollow>() != nullptr;
    // What comes toward the camera fills the picture sooner.
    Solid room = Solid::Sphere(eye, isBesideTrain ? 2.5f : 1);
    if (Physics::OverlapAny(room, {.layers = (isInTrain ? scenery : solid).Mask()})) return false;
    // Others may well stand below a roof.
    return !(isInTrain || isBesideTrain) || !IsCovered(eye);
}

bool TrainPreview::SeesTrain() const {
    return !shown || !shown->lookAt ||
           !IsBlocked(shown->lookAt->Position(), shown->GetTransform()->Position());
}

bool TrainPreview::Show(const View& view) {
    auto track = std::ranges::find(tracks, view.track, &IRail::Number);
    Ref<TrainController> train = track == tracks.end() ? nullptr : (*track)->Train();
    if (view.track != 0 && (!train || train->GetCount() < 2)) return false;

    Ref<SceneObject> object;
    for (int i = 0; train && !object && i < train->GetCount(); i++)
        object = Zelk::TryFind(train->GetTrainCoachs()[std::size_t(i)], "%" + view.camera);
    bool isInside = object != nullptr;
    if (!object) object = Zelk::TryFind("%" + view.camera);
    Ref<VirtualCamera> camera = object ? object->TryGetComponent<VirtualCamera>() : nullptr;
    if (!camera) {
        Log::Error("There is no virtual camera '" + view.camera + "'.");
        return false;
    }
    if (shown) shown->priority -= onTop;
    camera->priority += onTop;
    shown = camera;
    isInTrain = isInside;
    if (!train) return HasRoom();

    // A train that comes into view should stay there for a while.
    float head = (*track)->SearchMostNearPoint(train->GetTrainAtPos()->Position());
    for (float way : {60.f, 40.f, 20.f}) {
        Vector3 place = (*track)->GetPos(head + way);
        soon->SetPosition(place + Vector3::Up() * 2);
        soon->SetRotation(Quaternion::LookRotation((*track)->GetPos(head + way + 1) - place));
        if (isInTrain ? IsCovered(soon->Position()) : !LookAt(soon)) return false;
    }
    return LookAt(isInTrain ? nullptr : train->GetTrainAtPos());
}

bool TrainPreview::LookAt(const Ref<Transform>& target) {
    constexpr float settled = 5;
    shown->follow = shown->lookAt = target;
    shown->Update(settled);
    return HasRoom() && SeesTrain();
}
