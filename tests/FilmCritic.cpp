#include "FilmCritic.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "game/layout/LayoutMode.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"

using namespace Engine;

namespace {

bool IsOfTrain(const SceneObject& object) { return bool(object.TryGetComponentInParents<TrainCoach>()); }

std::optional<CastHit> Look(const Ray& ray) {
    return Physics::Raycast(ray,
                            {.layers = Layers::Mask({"Default", "Parts", "Rail", "Surroundings", "Train"})});
}

float Turn(const Ray& from, const Ray& to) {
    return Angle({}, Quaternion::FromTo(from.direction, to.direction));
}

/// Something near fills the picture. The ground may be near, and a train.
bool SeesWall(const Camera& camera) {
    constexpr int columns = 8, rows = 5;
    constexpr float near = 12, steep = 0.7f, much = 0.45f;
    int count = 0;
    for (int i = 0; i < columns * rows; i++) {
        Vector2 point{(float(i % columns) + 0.5f) / columns, (float(i / columns) + 0.5f) / rows};
        auto hit = Look(camera.ViewportToRay(point));
        count += hit && hit->distance < near && hit->normal.y < steep &&
                 !IsOfTrain(*hit->collider->GetSceneObject());
    }
    return float(count) > much * columns * rows;
}

bool SeesTrain(const Camera& camera, const LayoutMode& layout) {
    const Vector3 eye = camera.GetTransform()->Position();
    auto sees = [&](Vector3 place) {
        Vector3 point = camera.WorldToViewport(place);
        if (point.z <= 0 || std::min(point.x, point.y) < 0 || std::max(point.x, point.y) > 1) return false;
        auto hit = Look({eye, place - eye});
        return hit && IsOfTrain(*hit->collider->GetSceneObject());
    };
    for (const Ref<TrainController>& train : layout.GetTrains())
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs())
            for (float along : {0.1f, 0.5f, 0.9f})
                if (sees(car->GetTransform()->LocalToWorld().Point({0, 2.5f, along * car->Length})))
                    return true;
    return false;
}

}  // namespace

void FilmCritic::See(const Ref<VirtualCamera>& shown, const Camera& camera, const LayoutMode& layout) {
    if (views.empty() || shown != views.back().camera) {
        if (!views.empty()) Judge(views.back());
        bool isRide = IsOfTrain(*shown->GetSceneObject());
        views.push_back({shown, isRide, !isRide && !shown->follow, Time::UnscaledNow()});
    }
    View& view = views.back();
    view.pictures.push_back({camera.GetTransform()->Position(), camera.GetTransform()->Forward()});
    view.hasWall.push_back(SeesWall(camera));
    view.hasTrain.push_back(SeesTrain(camera, layout));
    withTrain += view.isRide || view.hasTrain.back();
    all++;
}

void FilmCritic::Judge(const View& view) {
    std::string name = std::to_string(views.size()) + view.camera->GetSceneObject()->Name();
    constexpr double glimpse = 2.5;
    if (Time::UnscaledNow() - view.start < glimpse) faults.glimpses.push_back(name);
    if (view.isRide) return;
    auto countAtEnd = [](const std::vector<bool>& pictures, bool what) {
        return std::count(pictures.end() - std::min(std::ssize(pictures), std::ptrdiff_t(often)),
                          pictures.end(), what);
    };
    if (countAtEnd(view.hasWall, true) >= often / 4) faults.walls.push_back(name);
    if (countAtEnd(view.hasTrain, false) >= often - 1) faults.lost.push_back(name);
    if (view.isStanding && IsKnown(view)) faults.repeats.push_back(name);
    constexpr float quick = 10.f / often, still = 0.2f / often;  // In degrees, or in metres.
    auto change = [&](std::size_t i) {
        const Ray &before = view.pictures[i - 1], &now = view.pictures[i];
        return std::max(Turn(before, now), Distance(before.origin, now.origin));
    };
    for (std::size_t i = 3; i < view.pictures.size(); i++)
        if (change(i - 2) > quick && change(i) < still) faults.stops.push_back(name);
}

bool FilmCritic::IsKnown(const View& view) const {
    constexpr float lately = 75, near = 12, sameWay = 25;
    auto isLike = [](const Ray& a, const Ray& b) {
        return Distance(a.origin, b.origin) < near && Turn(a, b) < sameWay;
    };
    auto hasShown = [&](const View& other, const Ray& picture) {
        if (&other == &view || !other.isStanding || view.start - other.start > lately) return false;
        return std::ranges::any_of(other.pictures, [&](const Ray& old) { return isLike(old, picture); });
    };
    auto known = std::ranges::count_if(view.pictures, [&](const Ray& picture) {
        return std::ranges::any_of(views, [&](const View& other) { return hasShown(other, picture); });
    });
    return 2 * known > std::ssize(view.pictures);
}
