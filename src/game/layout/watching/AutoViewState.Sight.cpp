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
#include "game/railway/TrainController.h"
#include "zelk/core/lookups/CachedLayerMask.h"

using namespace Engine;
using Zelk::CachedLayerMask;

namespace {

constexpr float sky = 200;

unsigned Scenery() {
    static const CachedLayerMask layers{"Default", "Parts", "Surroundings"};
    return layers.Mask();
}
unsigned Trains() {
    static const CachedLayerMask layers{"Train"};
    return layers.Mask();
}

/// From there on there is nothing but air.
bool IsBlocked(Vector3 from, Vector3 to) {
    return Physics::RaycastAny({from, to - from}, {.layers = Scenery(), .length = Distance(from, to)});
}

/// Below a roof, a tree or a hill, or in it.
bool IsCovered(Vector3 place) { return IsBlocked(place + Vector3::Up() * sky, place); }

/// Things are hit from outside only, so there are more on the way in than on the way out.
bool IsInside(Vector3 place) {
    static std::array<CastHit, 16> hits;
    const QueryOptions options{.layers = Scenery(), .length = sky};
    int above = Physics::RaycastAll({place + Vector3::Up() * sky, -Vector3::Up()}, hits, options);
    return above > 0 && above > Physics::RaycastAll({place, Vector3::Up()}, hits, options);
}

/// What the layout stands on. Not every table is solid.
bool IsFloor(const CastHit& hit) {
    static const CachedLayerMask layers{"Surroundings"};
    constexpr float level = 0.95f;
    return hit.normal.y > level && (1u << hit.collider->GetSceneObject()->Layer() & layers.Mask());
}

/// What the player has put there. Null for what belongs to the layout base.
Ref<PlacedModel> PlacedModelOf(const CastHit& hit) {
    return hit.collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>();
}

/// How much of a picture things may hide that stand right before the camera.
constexpr float mostHidden = 0.05f;

/// Metres from the camera in which things fill the picture.
constexpr float rightBefore = 8;

/// Places along the track where the train will soon be.
constexpr int stepsAhead = 20;

/// What it passes while one looks at a picture, in metres.
float WayAhead(const TrainController& train) {
    constexpr float shortestView = 4.5f, least = 60;
    return std::max(shortestView * train.TopSpeed() / 3.6f, least);
}

}  // namespace

bool LayoutMode::AutoViewState::CanViewTrain(const Ref<VirtualCamera>& camera, bool innerTrainCamera,
                                             bool changeCamera) {
    if (!Parent()->IsPlacedTrains() || !camera) return true;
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
        constexpr double firstLook = 2, leastPatience = 0.35;
        double shown = now - lastChangedTime;
        double patience = std::max(1 - 0.25 * shown, leastPatience);
        if (shown < firstLook || now - prevViewTrainTime < patience) return true;
    }
    Vector3 direction = camera->GetTransform()->Forward();
    // A camera that looks at nothing in particular stays until the last car has passed.
    Ref<Transform> target = camera->lookAt;
    float inPicture = target ? 30 : 0.7f * camera->lens.fieldOfView;
    auto isInPicture = [&] {
        return Angle({}, Quaternion::FromTo(direction, target->Position() - eye)) < inPicture;
    };
    if (!target && !changeCamera && passing) {
        target = passing->GetTrainAtPos();
        if (!isInPicture()) target = passing->GetTrainFinalAtPos();
    }
    if (target && isInPicture()) direction = target->Position() - eye;
    std::optional<CastHit> hit =
        Physics::Raycast({eye, direction}, {.layers = Scenery() | Trains(), .length = 5000});
    bool isTrain = hit && (1u << hit->collider->GetSceneObject()->Layer() & Trains());
    if (changeCamera || !isTrain) return isTrain;
    prevViewTrainTime = now;
    // It may have run farther than anybody looked ahead.
    constexpr double often = 0.25;
    if (!camera->follow || now - examinedTime < often) return true;
    examinedTime = now;
    return Examine(*camera).hidden <= 2 * mostHidden;
}

bool LayoutMode::AutoViewState::HasRoom(const VirtualCamera& camera) {
    // What comes toward a camera that moves fills the picture sooner.
    Solid room = Solid::Sphere(camera.GetTransform()->Position(), camera.follow ? 2.5f : 1);
    static std::array<Ref<Collider>, 8> found;
    int count = Physics::OverlapAll(room, found, {.layers = Scenery() | Trains()});
    // A photographer is not in his own way.
    const Transform* own = camera.GetTransform()->Parent().Get();
    bool isFree = std::all_of(found.begin(), found.begin() + count, [own](const Ref<Collider>& collider) {
        return own && collider->GetTransform()->IsChildOf(*own);
    });
    for (int i = 0; i < count; i++) found[std::size_t(i)] = nullptr;
    return isFree;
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
        if (!model) continue;
        if (model->IsHouse())
            // What counts is seen as a whole. On the right lie the keys of other screens.
            shares.houses += hit->distance > near && x > -0.7f && x < 0.3f ? share : 0;
        else if (hit->distance < near)
            shares.hidden += share;
    }
    return shares;
}

bool LayoutMode::AutoViewState::StaysInPicture(const VirtualCamera& camera, TrainController& train) {
    constexpr float inPicture = 30;
    float way = WayAhead(train);
    const IRail& rail = *train.Rail();
    Vector3 end = rail.GetPos(rail.SearchMostNearPoint(train.GetTrainFinalAtPos()->Position()) + way);
    const Transform& pose = *camera.GetTransform();
    Vector3 toEnd = end + Vector3::Up() * 2 - pose.Position();
    return Angle({}, Quaternion::FromTo(pose.Forward(), toEnd)) < inPicture &&
           !IsBlocked(pose.Position(), pose.Position() + toEnd);
}

bool LayoutMode::AutoViewState::StaysGood(const Ref<VirtualCamera>& camera, TrainController& train) {
    constexpr int maxPickyTries = 300;
    constexpr float mostEmpty = 0.25f, leastHouses = 0.07f;
    effort += 5;
    if (IsInside(camera->GetTransform()->Position())) return false;
    bool isPicky = tries < maxPickyTries;
    auto isFull = [&](bool wantsTown = false) {
        if (!isPicky) return true;
        effort += 6;
        Shares shares = Examine(*camera);
        return shares.empty <= mostEmpty && shares.hidden <= mostHidden &&
               (!wantsTown || shares.houses >= leastHouses);
    };
    // The first picture matters most. Later ones must not keep the player waiting.
    constexpr int maxTriesWithHouses = 40;
    if (!isFull(wantsHouses && (firstCamera || tries < maxTriesWithHouses))) return false;
    if (!camera->lookAt) return !isPicky || StaysInPicture(*camera, train);

    const IRail& rail = *train.Rail();
    Ref<Transform> follow = camera->follow, lookAt = camera->lookAt;
    float start = rail.SearchMostNearPoint(lookAt->Position());
    float stepLength = WayAhead(train) / stepsAhead;
    int hidden = 0;
    bool isGood = true;
    Vector3 eye = camera->GetTransform()->Position();
    for (int i = 1; i <= stepsAhead && isGood; i++) {
        float along = start + float(i) * stepLength;
        Vector3 place = rail.GetPos(along);
        soon->SetPose(place + Vector3::Up() * 2, Quaternion::LookRotation(rail.GetPos(along + 1) - place));
        camera->lookAt = soon;
        if (follow) camera->follow = soon;
        camera->Update(-1);
        if (follow) {
            Vector3 way = camera->GetTransform()->Position() - eye;
            Solid room = Solid::Sphere(eye, 2.5f);
            isGood = !Physics::CastAny(room, way, {.layers = Scenery(), .length = Length(way)});
            eye += way;
        }
        // Also what only turns after the train may come to look at the empty table.
        if (i % 6 == 0) isGood = isGood && isFull();
        // A tree or a post may pass between them, but not right before the camera.
        Vector3 toTrain = soon->Position() - eye;
        if (auto hit = Physics::Raycast({eye, toTrain}, {.layers = Scenery(), .length = Length(toTrain)})) {
            hidden++;
            isGood = isGood && hit->distance >= rightBefore;
        }
        // What runs along turns away as soon as a car near it comes toward a stretch that is left out.
        constexpr float nearCar = 50;
        isGood = isGood && !rail.IsWarp(along) && !(follow && rail.IsWarp(along + nearCar)) && hidden < 3;
    }
    camera->follow = follow;
    camera->lookAt = lookAt;
    camera->Update(-1);
    return isGood;
}

bool LayoutMode::AutoViewState::StaysInTheOpen(const VirtualCamera& camera, const TrainController& train) {
    const IRail& rail = *train.Rail();
    Vector3 eye = camera.GetTransform()->Position();
    float start = rail.SearchMostNearPoint(eye);
    float stepLength = WayAhead(train) / stepsAhead;
    for (int i = 0; i <= stepsAhead; i++) {
        Vector3 place = rail.GetPos(start + float(i) * stepLength);
        if (IsCovered({place.x, eye.y, place.z})) return false;
    }
    return true;
}
