#include "game/railway/RoadCrossing.h"

#include <cmath>

#include "engine/audio/AudioSource.h"
#include "engine/base/Time.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/railway/CrossingCar.h"
#include "game/railway/Rail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;

const Type<RoadCrossing> RoadCrossing::type{
    "RoadCrossing", Component::type, {{"keepsItself", &RoadCrossing::keepsItself}}};

namespace {

constexpr float open = 80;
/// Seconds before a train that the last cars, the bell and the barriers take.
constexpr float notice = 4.6f;
/// Kilometres an hour of a train that has not run yet and does not know its own.
constexpr float unknownSpeed = 100;
/// Metres from the middle of the road to where trains are out of its way.
constexpr float halfRoad = 6;
/// Further away, a track does not cross this road.
constexpr float widest = 10;
/// Seconds until they drive again.
constexpr double rest = 4;
/// Of the bell, for each approach. Long trains would have it ring on and on.
constexpr int strokes = 8;

}  // namespace

void RoadCrossing::OnStart() {
    barriers = Zelk::FindAllListPool(this, "%Barrier").ToList();
    lamps[0] = Zelk::FindAllListPool(this, "%LampA").ToList();
    lamps[1] = Zelk::FindAllListPool(this, "%LampB").ToList();
    // At each blink, the shadows of the whole board would be drawn again.
    for (const auto& side : lamps)
        for (const Ref<SceneObject>& lamp : side)
            for (const Ref<Renderer>& renderer : lamp->GetComponentsInChildren<Renderer>(true))
                renderer->castsShadows = false;
    cars = GetSceneObject()->GetComponentsInChildren<CrossingCar>();
    Vector3 here = GetTransform()->Position();
    for (const Ref<Rail>& rail : Scenes::FindAll<Rail>())
        for (int number : {0, 1}) {
            Track track{rail, number, rail->SearchMostNearPoint(number, here)};
            if (Distance(rail->GetPos(number, track.crossing), here) >= widest) continue;
            auto isWarp = [&](float before) { return rail->IsWarp(number, track.crossing - before); };
            float length = rail->GetLength(number);
            while (track.tunnel < length && !isWarp(track.tunnel)) track.tunnel++;
            while (track.leftOut < length && isWarp(track.tunnel + track.leftOut)) track.leftOut++;
            tracks.push_back(track);
        }
    if (!keepsItself) return;
    // They end with the component, as do the tweens that they wait for.
    StartTaskEndingWith(this, [this] { return Keep(); });
    StartTaskEndingWith(this, [this] { return Blink(); });
}

Task<> RoadCrossing::Keep() {
    // Trains are still being put together.
    co_await WaitMilliseconds(1000);
    while (true) {
        co_await WaitUntil([this] { return !IsTrainNear(); });
        co_await SwingBarriers(open);
        while (!IsTrainNear()) {
            co_await PassCars();
            double next = Time::Now() + rest;
            co_await WaitUntil([this, next] { return Time::Now() >= next || IsTrainNear(); });
        }
        co_await SwingBarriers(0);
    }
}

Task<> RoadCrossing::Blink() {
    Ref<AudioSource> bell = GetSceneObject()->TryGetComponent<AudioSource>();
    while (true) {
        ShineLamp(noLamp);
        co_await WaitUntil([this] { return IsTrainNear(); });
        for (int blink = 0; IsTrainNear(); blink++) {
            ShineLamp(blink % 2);
            if (bell && blink < strokes) bell->Play();
            co_await WaitMilliseconds(500);
        }
    }
}

bool RoadCrossing::IsTrainNear() const {
    return std::ranges::any_of(tracks, [](const Track& track) {
        const Ref<TrainController> train = track.rail ? track.rail->GetTrain(track.number) : nullptr;
        if (!train) return false;
        float length = track.rail->GetLength(track.number);
        float speed = train->TopSpeed() > 0 ? train->TopSpeed() : unknownSpeed;
        float way = notice * speed / 3.6f + halfRoad;
        return std::ranges::any_of(train->GetTrainCoachs(), [&](const Ref<TrainCoach>& car) {
            if (!car) return false;
            float rear = std::fmod(track.crossing - car->TrainPos + length, length);
            float front = rear - car->Length;
            if (front > track.tunnel) front -= track.leftOut + car->Length;
            return front < way || rear > length - halfRoad;
        });
    });
}

Tween RoadCrossing::SwingBarriers(float degrees) {
    auto swing = [this](float angle) {
        barrierAngle = angle;
        for (const Ref<SceneObject>& barrier : barriers)
            barrier->GetTransform()->SetLocalRotation(Quaternion::AngleAxis(angle, Vector3::Forward()));
    };
    barrierSwing.Kill();
    barrierSwing = Tween::To([this] { return barrierAngle; }, swing, degrees, 1.2f).SetEase(Ease::InOutSine);
    return barrierSwing.EndWith(this);
}

void RoadCrossing::ShineLamp(int which) {
    for (int i : {0, 1})
        for (const Ref<SceneObject>& lamp : lamps[i]) lamp->SetActive(i == which);
}

Task<> RoadCrossing::PassCars() {
    co_await StartTaskEndingWith(this, [this] { return DriveCars(); });
}

Task<> RoadCrossing::DriveCars() {
    if (areCarsPassing || !AreWaysFree()) co_return;
    areCarsPassing = true;
    constexpr float seconds = 2.2f;
    driven = 0;
    Tween way = Drive(1, seconds);
    co_await WaitWhile([this, way] { return way.IsPlaying() && AreWaysFree(); });
    if (way.IsPlaying()) {
        way.Kill();
        co_await Drive(0, seconds * driven);
    } else {
        TweenSequence turns;
        for (const Ref<CrossingCar>& car : cars) turns.Insert(0, car->TurnRound());
        co_await turns;
    }
    areCarsPassing = false;
}

bool RoadCrossing::AreWaysFree() const {
    return std::ranges::all_of(cars, [](const Ref<CrossingCar>& car) { return car->IsWayFree(); });
}

Tween RoadCrossing::Drive(float share, float seconds) {
    auto drive = [this](float now) {
        driven = now;
        for (const Ref<CrossingCar>& car : cars) car->Drive(now);
    };
    return Tween::To([this] { return driven; }, drive, share, seconds).SetEase(Ease::InOutSine).EndWith(this);
}
