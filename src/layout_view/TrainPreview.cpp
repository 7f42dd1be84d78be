#include "layout_view/TrainPreview.h"

#include "core/CachedLayerMask.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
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
}

void TrainPreview::OnCreate() { NowTimeSettings::Instance()->Value().Set(time); }

void TrainPreview::OnStart() {
    for (const Ref<Rail>& rail : Scenes::FindAll<Rail>())
        for (int n : {0, 1}) tracks.push_back(std::make_shared<RailSelector>(rail, n));
    for (const TrainSet& set : trains) StartTask(this, [this, set] { return Couple(set); });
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
    // It glides to its place.
    train->SetCoachMode(set.start);
    co_await WaitMilliseconds(500);
    train->SetRunning(true);
}

void TrainPreview::OnUpdate() {
    secondsLeft -= Time::Delta();
    if (IsBuried()) secondsLeft = 0;
    if (secondsLeft > 0 || views.empty() || !Show(views[nextView])) return;
    secondsLeft = secondsPerView;
    nextView = (nextView + 1) % views.size();
}

bool TrainPreview::IsBuried() const {
    constexpr float high = 60;
    static const Zelk::CachedLayerMask ground{"Default"};
    if (!shown) return false;
    Vector3 above = shown->GetTransform()->Position() + Vector3::Up() * high;
    return Physics::RaycastAny({above, -Vector3::Up()}, {.layers = ground.Mask(), .length = high});
}

bool TrainPreview::Show(const View& view) {
    auto track = std::ranges::find(tracks, view.track, &IRail::Number);
    Ref<TrainController> train = track == tracks.end() ? nullptr : (*track)->Train();
    if (view.track != 0 && (!train || train->GetCount() < 2)) return false;

    Ref<SceneObject> object;
    for (int i = 0; train && !object && i < train->GetCount(); i++)
        object = Zelk::TryFind(train->GetTrainCoachs()[std::size_t(i)], "%" + view.camera);
    bool isInTrain = object != nullptr;
    if (!object) object = Zelk::TryFind("%" + view.camera);
    Ref<VirtualCamera> camera = object ? object->TryGetComponent<VirtualCamera>() : nullptr;
    if (!camera) {
        Log::Error("There is no virtual camera '" + view.camera + "'.");
        return true;
    }
    if (train && !isInTrain) camera->follow = camera->lookAt = train->GetTrainAtPos();
    if (shown) shown->priority -= onTop;
    camera->priority += onTop;
    shown = camera;
    return true;
}
