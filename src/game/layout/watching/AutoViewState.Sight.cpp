// What a camera would see of the trains, by what is solid on the layout.
#include <array>

#include "engine/base/Time.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/scene/SceneObject.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/numbers/RandExt.h"

using namespace Engine;
using Zelk::CachedLayerMask, Zelk::Xor128;
namespace RandExt = Zelk::RandExt;

namespace {

constexpr float sky = 200;

unsigned Scenery() {
    static const CachedLayerMask layers{"Default", "Parts", "Surroundings"};
    return layers.Mask();
}
/// What hides a train. Bridges are tracks, which otherwise may be as near as the ground.
unsigned Obstacles() {
    static const CachedLayerMask layers{"Default", "Parts", "Rail", "Surroundings"};
    return layers.Mask();
}
unsigned Trains() {
    static const CachedLayerMask layers{"Train"};
    return layers.Mask();
}

/// From there on there is nothing but air.
bool IsBlocked(Vector3 from, Vector3 to) {
    return Physics::RaycastAny({from, to - from}, {.layers = Obstacles(), .length = Distance(from, to)});
}

/// Below a roof, a tree or a hill, or in it.
bool IsCovered(Vector3 place) { return IsBlocked(place + Vector3::Up() * sky, place); }

/// What the layout stands on. Not every table is solid.
bool IsFloor(const CastHit& hit) {
    static const CachedLayerMask layers{"Surroundings"};
    constexpr float level = 0.95f;
    return hit.normal.y > level && (1u << hit.collider->GetSceneObject()->Layer() & layers.Mask());
}

bool IsOfTrain(const CastHit& hit) { return 1u << hit.collider->GetSceneObject()->Layer() & Trains(); }

/// What the player has put there. Null for what belongs to the layout base.
Ref<PlacedModel> PlacedModelOf(const CastHit& hit) {
    return hit.collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>();
}

/// How much of a picture things may hide that stand right before the camera.
constexpr float mostHidden = 0.05f;

/// Metres from the camera in which things fill the picture.
constexpr float rightBefore = 8;

/// In seconds.
constexpr float shortestView = 4.5f;

/// In metres a second.
float SpeedOf(const TrainController& train) { return train.TopSpeed() / 3.6f; }

/// Looks elsewhere with a camera, which gets back what it has followed and looked at.
class BorrowedAim {
public:
    explicit BorrowedAim(const Ref<VirtualCamera>& camera)
        : camera(camera), follow(camera->follow), lookAt(camera->lookAt) {}
    BorrowedAim(const BorrowedAim&) = delete;
    ~BorrowedAim() {
        camera->follow = follow;
        camera->lookAt = lookAt;
        camera->Update(-1);
    }

    void Set(const Ref<Transform>& target) {
        camera->lookAt = target;
        if (follow) camera->follow = target;
        camera->Update(-1);
    }

private:
    Ref<VirtualCamera> camera;
    Ref<Transform> follow, lookAt;
};

}  // namespace

bool LayoutMode::AutoViewState::CanViewTrain(const Ref<VirtualCamera>& camera, bool innerTrainCamera,
                                             bool changeCamera) {
    if (!Parent()->IsPlacedTrains() || !camera) return true;
    LookThrough(camera);
    Vector3 eye = camera->GetTransform()->Position();
    // From a seat one sees the train in any case, and until the tunnel something else as well.
    if (innerTrainCamera) return !IsCovered(eye);

    effort++;
    constexpr float nearTrain = 5;
    Vector3 reach{nearTrain, nearTrain, nearTrain};
    if (Physics::OverlapAny(Solid::Capsule(eye - reach, eye + reach, 0.5f), {.layers = Trains()}))
        return false;
    if (!HasRoom(*camera)) return false;

    double now = Time::UnscaledNow();
    if (!changeCamera) {
        // A post that passes between them hides it for less than the shortest patience.
        constexpr double firstLook = 2, leastPatience = 0.5;
        double shown = now - lastChangedTime;
        double patience = std::max(1 - 0.25 * shown, leastPatience);
        if (now - std::max(prevViewTrainTime, lastChangedTime + firstLook) < patience) return true;
    }
    auto isTrainAlong = [eye](Vector3 way) {
        auto hit = Physics::Raycast({eye, way}, {.layers = Obstacles() | Trains(), .length = 5000});
        return hit && IsOfTrain(*hit);
    };
    const Vector3 ahead = camera->GetTransform()->Forward();
    const float inPicture = camera->lookAt ? 30 : 0.7f * camera->lens.fieldOfView;
    auto sees = [&](const Ref<Transform>& target) {
        Vector3 way = target->Position() - eye;
        return Angle({}, Quaternion::FromTo(ahead, way)) < inPicture && isTrainAlong(way);
    };
    bool isTrain = camera->lookAt ? sees(camera->lookAt) : isTrainAlong(ahead);
    // One end of it may be behind a house, or the place that wanders along it before its head.
    if (!isTrain && !changeCamera && passing)
        isTrain = sees(passing->GetTrainAtPos()) || sees(passing->GetTrainFinalAtPos());
    if (changeCamera || !isTrain) return isTrain;
    prevViewTrainTime = now;
    // It may have run farther than anybody looked ahead.
    constexpr double often = 0.25;
    if (!camera->follow || now - examinedTime < often) return true;
    examinedTime = now;
    return Examine(*camera).hidden <= 2 * mostHidden;
}

bool LayoutMode::AutoViewState::MeetsTrain(Vector3 eye, float seconds) const {
    constexpr float near = 10;
    return std::ranges::any_of(Parent()->GetTrains(), [&](const Ref<TrainController>& train) {
        return std::ranges::any_of(train->GetTrainCoachs(), [&](const Ref<TrainCoach>& car) {
            float middle = car->TrainPos + car->Length / 2 + seconds * SpeedOf(*train);
            return Distance(train->Rail()->GetPos(middle) + Vector3::Up() * 2, eye) < near;
        });
    });
}

bool LayoutMode::AutoViewState::HasRoom(const VirtualCamera& camera) {
    // What comes toward a camera that moves fills the picture sooner.
    Solid room = Solid::Sphere(camera.GetTransform()->Position(), camera.follow ? 2.5f : 1);
    return !Physics::OverlapAny(room, {.layers = Scenery() | Trains()});
}

LayoutMode::AutoViewState::Shares LayoutMode::AutoViewState::Examine(const VirtualCamera& camera) {
    constexpr int columns = 8, rows = 5;
    constexpr float near = 20, farthest = 500, share = 1.f / (columns * rows);
    const Transform& pose = *camera.GetTransform();
    float up = std::tan(Radians(camera.lens.fieldOfView / 2)), right = up * CameraBrain::PictureAspect();
    Shares shares;
    for (int i = 0; i < columns * rows; i++) {
        float x = (float(i % columns) + 0.5f) / columns * 2 - 1,
              y = (float(i / columns) + 0.5f) / rows * 2 - 1;
        Vector3 way = pose.Forward() + pose.Right() * (x * right) + pose.Up() * (y * up);
        auto hit =
            Physics::Raycast({pose.Position(), way}, {.layers = Scenery() | Trains(), .length = farthest});
        if (hit ? hit->distance < rightBefore || IsFloor(*hit) : way.y < 0) shares.empty += share;
        Ref<PlacedModel> model = hit ? PlacedModelOf(*hit) : nullptr;
        // The ground may be near.
        constexpr float foreground = 14, steep = 0.7f;
        if (hit && hit->distance < foreground && !IsOfTrain(*hit) && (model || hit->normal.y < steep))
            shares.foreground += share;
        if (!model) continue;
        if (!model->IsHouse() && hit->distance < near) shares.hidden += share;
    }
    return shares;
}

bool LayoutMode::AutoViewState::PlaceBesideWay(const Ref<VirtualCamera>& camera, TrainController& train) {
    constexpr float nearest = 16, farthest = 38, lowest = 3.5f, steepest = 0.6f, step = 2;
    // Beyond the way's end it can be right beside the track: no town is so full that one cannot look along
    // that.
    constexpr float beyondEnd = 1.15f, besideTrack = 6, aboveTrack = 15;
    constexpr float mostlyOutside = 0.75f;
    const IRail& rail = *train.Rail();
    const float way = shortestView * SpeedOf(train);
    auto random = [](float from, float to) { return RandExt::Range(Xor128::Instance(), from, to); };
    std::array<Vector3, 12> places;
    float start = 0;
    auto findPlaces = [&] {
        start = rail.SearchMostNearPoint(camera->lookAt->Position());
        for (std::size_t i = 0; i < places.size(); i++) {
            float along = start + way * float(i) / float(places.size() - 1);
            if (rail.IsWarp(along)) return false;
            places[i] = rail.GetPos(along) + Vector3::Up() * 2;
        }
        return true;
    };
    const bool isLeaving = !findPlaces();
    if (isLeaving) {
        // When the head comes to a tunnel, the last car can still be seen for a while, from behind as well.
        camera->lookAt = train.GetTrainFinalAtPos();
        if (!findPlaces()) return false;
    }
    const float share = random(0.3f, 1.6f);
    const float along = start + way * (isLeaving ? 1 - share : share);
    const Vector3 track = rail.GetPos(along);
    Vector3 side = Quaternion::LookRotation(rail.GetPos(along + 1) - track) * Vector3::Right();
    // The town is behind the train when one looks toward the middle of the board.
    bool isOutside = Dot(side, track) > 0;
    if (isOutside != random(0.f, 1.f) < mostlyOutside) side = -side;
    const bool isBeyondEnd = share > beyondEnd;
    const float distance = random(isBeyondEnd ? besideTrack : nearest, farthest);
    const float highest = std::max(steepest * distance, isBeyondEnd ? aboveTrack : 0);
    Vector3 eye = track + side * distance + Vector3::Up() * random(lowest, highest / 2);
    for (; eye.y < track.y + highest; eye.y += step) {
        Solid room = Solid::Box(eye - Vector3::Up(), {8, 2, 8});
        if (Physics::OverlapAny(room, {.layers = Scenery()}) || IsCovered(eye)) continue;
        effort++;
        if (std::ranges::count_if(places, [eye](Vector3 place) { return IsBlocked(eye, place); }) > 1)
            continue;
        camera->GetTransform()->SetPosition(eye);
        return true;
    }
    return false;
}

int LayoutMode::AutoViewState::SecondsInPicture(const VirtualCamera& camera, TrainController& train,
                                                int most) const {
    constexpr float inPicture = 30;
    const IRail& rail = *train.Rail();
    const Transform& pose = *camera.GetTransform();
    const float end = rail.SearchMostNearPoint(train.GetTrainFinalAtPos()->Position());
    auto isIn = [&](float seconds) {
        Vector3 place = rail.GetPos(end + seconds * SpeedOf(train)) + Vector3::Up() * 2;
        return Angle({}, Quaternion::FromTo(pose.Forward(), place - pose.Position())) < inPicture &&
               !IsBlocked(pose.Position(), place);
    };
    for (float soon = 0; soon < shortestView; soon += 0.5f)
        if (MeetsTrain(pose.Position(), soon)) return 0;
    if (!isIn(shortestView)) return 0;
    int seconds = int(std::ceil(shortestView));
    while (seconds < most && isIn(float(seconds))) seconds++;
    return seconds;
}

int LayoutMode::AutoViewState::SecondsGood(const Ref<VirtualCamera>& camera, TrainController& train,
                                           int most) {
    constexpr float mostEmpty = 0.25f;
    // It can wait at any other place as well.
    const bool runs = bool(camera->follow), isFree = !runs && !camera->GetTransform()->Parent();
    constexpr float wall = 0.3f;
    const float mostForeground = isFree ? 0.08f : runs ? 0.15f : wall;
    effort += 5;
    if (Physics::IsInside(camera->GetTransform()->Position(), Scenery()) || (!runs && WasShown(*camera)))
        return 0;
    auto isFull = [&] {
        effort += 6;
        Shares shares = Examine(*camera);
        // A wall is never good.
        if (!Wants(Wish::Quality)) return shares.foreground <= wall;
        return shares.empty <= mostEmpty && shares.hidden <= mostHidden &&
               shares.foreground <= mostForeground;
    };
    if (!isFull()) return 0;
    if (!camera->lookAt) return SecondsInPicture(*camera, train, most);

    const IRail& rail = *train.Rail();
    constexpr float step = 0.25f;  // In seconds.
    const float stepLength = step * SpeedOf(train);
    float along = rail.SearchMostNearPoint(camera->lookAt->Position());
    const float car = train.GetTrainCoachs().front()->Length;
    const float front = camera->lookAt == train.GetTrainAtPos() ? 0 : car;
    Vector3 eye = camera->GetTransform()->Position();
    BorrowedAim aim(camera);
    int hidden = 0;
    auto staysGood = [&](int i) {
        along += stepLength;
        // What runs along turns away as soon as a car near it comes toward a stretch that is left out.
        constexpr float nearCar = 50;
        if (rail.IsWarp(along) || (runs && rail.IsWarp(along + nearCar))) return false;
        Vector3 place = rail.GetPos(along);
        // A car lies across a curve, and what runs far ahead of it swings out with it.
        Vector3 heading = rail.GetPos(along + front) - rail.GetPos(along + front - car);
        soon->SetPose(place + Vector3::Up() * 2, Quaternion::LookRotation(heading));
        aim.Set(soon);
        if (runs) {
            Vector3 way = camera->GetTransform()->Position() - eye;
            // It may swing out a little in curves.
            Solid room = Solid::Sphere(eye, 3.5f);
            if (Physics::CastAny(room, way, {.layers = Scenery(), .length = Length(way)})) return false;
            eye += way;
            // What hangs over it has filled half of the picture before.
            if (IsCovered(eye)) return false;
        }
        if (!runs && WasShown(*camera)) return false;
        if (MeetsTrain(eye, float(i) * step)) return false;
        // Also what only turns after the train may come to look at the empty table.
        constexpr int often = 3;
        if (i % often == 0 && !isFull()) return false;
        // A tree or a post may pass between them, but not right before the camera.
        Vector3 toTrain = soon->Position() - eye;
        auto hit = Physics::Raycast({eye, toTrain}, {.layers = Obstacles(), .length = Length(toTrain)});
        hidden = hit ? hidden + 1 : 0;
        return !hit || (hit->distance >= rightBefore && hidden < 2);
    };
    int steps = 0;
    while (float(steps) * step < float(most) && staysGood(steps + 1)) steps++;
    effort += steps / 5;
    float seconds = float(steps) * step;
    if (seconds < shortestView) return 0;
    // It is shown until there is a better one, and that may take a moment. Meanwhile the cameras of the
    // layout would turn into what has made an end of it: a house beside them, or the hill above the tunnel.
    constexpr float moment = 1;
    bool endsBadly = !isFree && seconds < float(most);
    return int(endsBadly ? seconds - moment : seconds);
}

bool LayoutMode::AutoViewState::StaysInTheOpen(const VirtualCamera& camera, const TrainController& train) {
    effort++;
    const IRail& rail = *train.Rail();
    Vector3 eye = camera.GetTransform()->Position();
    float start = rail.SearchMostNearPoint(eye);
    constexpr int stepsAhead = 40;
    float stepLength = shortestView * SpeedOf(train) / stepsAhead;
    for (int i = 0; i <= stepsAhead; i++) {
        Vector3 place = rail.GetPos(start + float(i) * stepLength);
        if (IsCovered({place.x, eye.y, place.z})) return false;
    }
    return true;
}
