/*
 * Puts the listed trains together on the rails of the scene and starts them. OnStart makes two
 * tracks for each Rail and then starts CoupleAll, which runs one Couple for each set side by side.
 * Within a set the coaches come one after another, and the train is placed and started only when
 * it is complete.
 */
#include "game/railway/DioramaTrains.h"

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/Rail.h"
#include "game/railway/RailSelector.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "game/railway/TrainList.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"

using namespace Engine;

const Type<DioramaTrains::TrainSet> DioramaTrains::TrainSet::type{
    "DioramaTrains::TrainSet",
    {{"track", &TrainSet::track}, {"cars", &TrainSet::cars}, {"start", &TrainSet::start}}};
const Type<DioramaTrains> DioramaTrains::type{
    "DioramaTrains", Component::type, {{"trains", &DioramaTrains::trains}, {"time", &DioramaTrains::time}}};

void DioramaTrains::OnCreate() { NowTimeSettings::Instance()->Value().Set(time); }

void DioramaTrains::OnStart() {
    for (const Ref<Rail>& rail : Scenes::FindAll<Rail>())
        for (int n : {0, 1}) tracks.push_back(std::make_shared<RailSelector>(rail, n));
    Zelk::AsyncForget(this, [this] { return CoupleAll(); });
}

Task<> DioramaTrains::CoupleAll() {
    // Lives as long as this coroutine, so what is registered here is held until all couplings are
    // done or one of them has thrown.
    Zelk::ObjectDestroyer untilEnd;
    untilEnd.AddDispose(Zelk::SceneTransitionManager::Instance()->RegisterPauseAfter(true));
    std::vector<Task<>> couplings;
    for (const TrainSet& set : trains) couplings.push_back(Couple(set));
    co_await WhenAll(std::move(couplings));
}

// The set is taken by value, because it is still read after the coroutine has been suspended.
Task<> DioramaTrains::Couple(TrainSet set) {
    auto track = std::ranges::find(tracks, set.track, &IRail::Number);
    if (track == tracks.end())
        throw ArgumentError("There is no track " + std::to_string(set.track) + " to run a train on.");
    Ref<SceneObject> object = SceneObject::Create("Train" + std::to_string(set.track), GetTransform());
    Ref<TrainController> train = object->AddComponent<TrainController>();
    train->Init(*track);
    (*track)->SetTrain(train);
    for (int id : set.cars) {
        // Waits for each car before asking for the next, since the order of the ids is the order
        // of the train.
        Ref<SceneObject> car = co_await TrainList::Instance()->Instatiate(id);
        car->GetTransform()->SetParent(object->GetTransform());
        co_await train->AddCoach(car->TryGetComponent<TrainCoach>());
    }
    train->PlaceAt(set.start);
    train->SetRunning(true);
}
