/*
 * Answers where a ray meets the layout and what stands on what, and switches structures between
 * standing on the layout and being carried. Most questions go through FindSurface or HitsAlong,
 * which see only three layers; a carried structure is moved to another layer and so drops out of
 * them. FindPlace builds on FindSurface by moving hits on walls to the ground and refusing the
 * rim, and FindPlaceNear and LandBesideTracks try FindPlace repeatedly. The ray and sphere queries
 * that collect several hits share one buffer, so a list of hits is good only until the next of
 * them.
 */
#include "game/layout/LayoutPlacing.h"

#include <algorithm>
#include <array>

#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Transform.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/SteadyTurn.h"
#include "game/railway/Structure.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;
using Zelk::CachedLayerMask;

namespace {

// Neither trains nor structures on the layer "Placing" are in this mask, so what the player
// carries does not block the ray that places it.
unsigned RaycastMaskWithoutTrain() {
    static const CachedLayerMask layers{"Default", "Rail", "Parts"};
    return layers.Mask();
}

using Hits = std::span<const CastHit>;

/// Shared by all questions, so that nothing is allocated while something is dragged.
std::array<CastHit, 8> raycastResults;

Hits HitsOf(int count) { return Hits(raycastResults).first(std::size_t(count)); }

Ref<PlacedModel> ModelOf(const CastHit& hit) {
    return hit.collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>();
}

// Expects the hits from near to far. The depth counts from the first hit of any kind, also the
// ground: if that is at 50, a structure at 61 is not found. With a target, other structures within
// that depth are passed over.
Ref<PlacedModel> FindAmong(Hits hits, const Ref<PlacedModel>& target) {
    // What stands farther behind the first thing is hidden by it.
    constexpr float depth = 10;
    for (const CastHit& hit : hits) {
        if (hit.distance - hits.front().distance > depth) break;
        Ref<PlacedModel> found = ModelOf(hit);
        if (found && (!target || found == target)) return found;
    }
    return nullptr;
}

/// In the picture, that place is within a finger's width of the other one. It has to be seen there, too.
bool IsBelowFinger(const Camera& view, Vector3 place, Vector3 finger) {
    constexpr float width = 0.07f;  // In heights of the picture.
    Vector3 seen = view.WorldToViewport(place);
    // Behind the camera z is not positive, and outside the picture x or y leaves the range from 0
    // to 1.
    if (seen.z <= 0 || std::min(seen.x, seen.y) < 0 || std::max(seen.x, seen.y) > 1) return false;
    Vector2 way = seen.Xy() - view.WorldToViewport(finger).Xy();
    // Viewport x spans the width, so the aspect turns it into heights. With an aspect of 2, 0.03
    // to the side becomes 0.06 and counts, while 0.04 becomes 0.08 and does not.
    return Length(Vector2{way.x * view.Aspect(), way.y}) <= width;
}

Hits HitsAlong(Ray ray, float distance) {
    return HitsOf(
        Physics::RaycastAll(ray, raycastResults, {.layers = RaycastMaskWithoutTrain(), .length = distance}));
}

// Returns a copy of the hit, which outlives the shared buffer.
std::optional<CastHit> FindSurface(Ray ray, const Ref<SceneObject>& model, float distance = 2000) {
    for (const CastHit& hit : HitsAlong(ray, distance)) {
        const Ref<Transform>& place = hit.collider->GetTransform();
        // Tested in both directions, as the collider may sit below the model in the hierarchy or
        // on something above it.
        bool isOfModel = model && (Zelk::IsAncestorOf(place, model->GetTransform()) ||
                                   Zelk::IsAncestorOf(model->GetTransform(), place));
        if (!isOfModel) return hit;
    }
    return std::nullopt;
}

/// From a wall to the origin of what stands right before it.
float RoomBeforeWall(Vector3 away, const Ref<SceneObject>& model) {
    constexpr float gap = 0.3f;
    if (!model) return gap;
    float room = 0;
    // Measures how far the turned corners reach from the origin towards the wall. If the farthest
    // reaches 2, the origin is kept 2.3 away. Without a model only the gap counts.
    for (Vector3 corner : Zelk::CalcBoundsPositions(Zelk::GetMeshLocalBounds(model)))
        room = std::max(room, -Dot(model->GetTransform()->Rotation() * corner, away));
    return room + gap;
}

/// Too steep to lean with.
bool IsSteep(Vector3 normal) {
    constexpr float steep = 80;  // Degrees.
    // Level ground has 0 degrees and an upright wall 90, so a slope of 79 still counts as ground.
    return Angle({}, Quaternion::FromTo(Vector3::Up(), normal)) >= steep;
}

/// The top of what is no wall but a low step, such as the edge of a track.
std::optional<CastHit> FindStep(const CastHit& side, Vector3 away, const Ref<SceneObject>& model) {
    constexpr float most = 1, depth = 0.1f;
    const Vector3 up = Vector3::Up();
    // One ray goes down just behind the face, from 1 above the hit, the other just before it. For
    // an edge 0.4 high that is hit at 0.2, they find 0.4 and 0, which makes a step. For a wall 3
    // high that is hit at 2.5, the second ray ends at 1.5 and finds no floor.
    std::optional<CastHit> top = FindSurface({side.point - away * depth + up * most, -up}, model, most);
    std::optional<CastHit> floor = FindSurface({side.point + away * depth, -up}, model, most);
    if (!top || !floor || IsSteep(top->normal) || top->point.y - floor->point.y > most) return std::nullopt;
    // Callers measure along their own ray, not along the one that went down here.
    top->distance = side.distance;
    return top;
}

/// On the rim of the board, or on a ledge outside it: what stands there hangs over the table.
bool IsAtBrink(Vector3 place, const Ref<SceneObject>& model) {
    constexpr float least = 1, most = 4, sky = 100;
    Vector3 half = model ? Zelk::GetMeshLocalBounds(model).extents : Vector3();
    // A model with half sizes of 3 and 5 is probed 2.4 away from the place. Small models and no
    // model get 1, large ones at most 4.
    float reach = std::clamp(0.8f * std::min(half.x, half.z), least, most);
    // One side with nothing below it is enough. The sides are those of the world, however the
    // model is turned.
    return std::ranges::any_of(
        std::array{Vector3::Right(), -Vector3::Right(), Vector3::Forward(), -Vector3::Forward()},
        [&](Vector3 side) {
            Vector3 above = place + side * reach + Vector3::Up() * sky;
            return !Physics::RaycastAny({above, -Vector3::Up()},
                                        {.layers = RaycastMaskWithoutTrain(), .length = 1000});
        });
}

/// Things that move by themselves hold still while they are carried.
void SetMoving(const Ref<SceneObject>& structure, bool moves) {
    structure->ForEachComponentInChildren<SteadyTurn>([&](SteadyTurn& turn) { turn.SetEnabled(moves); });
}

void SetCameraActive(const Ref<Structure>& structure, bool active) {
    // Not every structure carries a camera.
    if (structure->Camera) structure->Camera->GetSceneObject()->SetActive(active);
}

}  // namespace

Ref<PlacedModel> LayoutPlacing::Raycast(Ray ray, const Ref<PlacedModel>& target) {
    const QueryOptions options{.layers = RaycastMaskWithoutTrain(), .length = 10000};
    Ref<PlacedModel> found = FindAmong(HitsAlong(ray, options.length), target);
    Ref<Camera> view = Camera::Main();
    // Only when the exact ray finds nothing. The radius doubles from 0.1 to 6.4, and the smallest
    // that finds something wins, so what is close to the finger goes first.
    for (float radius = 0.1f; view && !found && radius < 10; radius *= 2) {
        Solid finger = Solid::Sphere(ray.origin, radius);
        int count = Physics::CastAll(finger, ray.direction, raycastResults, options);
        // From near, it would reach far over the edge of the picture.
        auto end =
            std::remove_if(raycastResults.begin(), raycastResults.begin() + count, [&](const CastHit& hit) {
                // Hits without a model stay in the list, so that the ground still hides what is
                // far behind it.
                return ModelOf(hit) && !IsBelowFinger(*view, hit.point, ray.At(hit.distance));
            });
        found = FindAmong({raycastResults.begin(), end}, target);
    }
    return found;
}

std::optional<CastHit> LayoutPlacing::FindPlace(Ray ray, const Ref<SceneObject>& model) {
    std::optional<CastHit> hit = FindSurface(ray, model);
    if (hit && IsSteep(hit->normal)) {
        // Nothing hangs on a wall: it stands before it.
        Vector3 away = Normalized(Vector3{hit->normal.x, 0, hit->normal.z});
        // A low step is stood upon. At the brink the answer is no place at all, rather than the
        // ground before the step.
        if (std::optional<CastHit> step = FindStep(*hit, away, model))
            return !IsAtBrink(step->point, model) ? step : std::nullopt;
        Vector3 before = hit->point + away * RoomBeforeWall(away, model);
        std::optional<CastHit> floor = FindSurface({before, -Vector3::Up()}, model);
        // Keeps the distance along the caller's ray, to which FindPlaceNear adds the way it has
        // already gone.
        if (floor) floor->distance = hit->distance;
        if (floor) hit = floor;
    }
    return hit && !IsAtBrink(hit->point, model) ? hit : std::nullopt;
}

std::optional<CastHit> LayoutPlacing::FindPlaceNear(Vector3 point, Ray ray, const Ref<SceneObject>& model) {
    constexpr int most = 16;
    constexpr float step = 0.01f;
    std::optional<CastHit> nearest;
    float way = 0;
    // From behind each surface on to the next one: several may belong to the same collider.
    for (int i = 0; i < most; i++) {
        Ray rest{ray.At(way), ray.direction};
        std::optional<CastHit> surface = FindSurface(rest, model);
        if (!surface) break;
        // FindPlace may move the place away from a wall, so the search goes on from the surface
        // itself and not from this place.
        std::optional<CastHit> place = FindPlace(rest, model);
        bool isNearer =
            place && (!nearest || Distance(place->point, point) < Distance(nearest->point, point));
        // Tested slightly above the place, which itself lies on a surface.
        if (isNearer && !Physics::IsInside(place->point + Vector3::Up() * step, RaycastMaskWithoutTrain())) {
            nearest = place;
            nearest->distance += way;
        }
        // With surfaces at 5 and 8, the second ray starts at 5.01 and meets the next one after
        // 2.99. Adding the way gives 8 again. Without the small step, the ray would start on the
        // surface it has just met.
        way += surface->distance + step;
    }
    return nearest;
}

std::optional<Vector3> LayoutPlacing::FindPlaceInSight(Ray ray, const Ref<SceneObject>& object) {
    constexpr float sky = 100, slope = 0.5f;
    std::optional<CastHit> hit = FindSurface(ray, object, 10000);
    if (!hit || IsAtBrink(hit->point, object)) return std::nullopt;
    Vector3 half = Zelk::GetMeshLocalBounds(object).extents;
    // A thin plate of the object's size and rotation is dropped from 100 above the hit to find
    // what rises over it. Unlike FindSurface, this cast does not leave out the object, which
    // therefore must not be on the layers of the mask.
    Solid footprint = Solid::Box(hit->point + Vector3{0, sky, 0}, {half.x, 0.01f, half.z},
                                 object->GetTransform()->Rotation());
    std::optional<CastHit> top =
        Physics::Cast(footprint, -Vector3::Up(), {.layers = RaycastMaskWithoutTrain(), .length = sky});
    // Up to 0.5 higher counts as uneven ground. A ray that does not go down could not be followed
    // to a height below its origin, and the division would fail for a level one.
    if (!top || top->point.y < hit->point.y + slope || ray.direction.y >= 0) return hit->point;
    // Stays on the ray, so the object remains under the finger. From height 50 to a roof at 10,
    // with a direction of -0.8 in y, that is 50 along the ray.
    return ray.At((ray.origin.y - top->point.y) / -ray.direction.y);
}

/// The lowest point of a model, above its origin.
static float FootOf(const Ref<PlacedModel>& model) { return Zelk::GetMeshLocalBounds(model).Min().y; }

/// What a model stands on, or would fall onto.
static std::optional<CastHit> FindBelow(const Ref<PlacedModel>& model) {
    // Starts a little above the foot, so that ground into which the model has sunk is still found.
    constexpr float above = 0.5f;
    Vector3 start = model->GetTransform()->Position() + Vector3{0, FootOf(model) + above, 0};
    return FindSurface({start, -Vector3::Up()}, model->GetSceneObject(), 1000);
}

/// The one that a model stands on. Others may have grown into its feet: what is nearest to them counts. Null
/// for one on the ground.
static Ref<PlacedModel> FindCarrier(const Ref<PlacedModel>& model) {
    constexpr float above = 0.5f, below = 0.3f;
    Vector3 foot = model->GetTransform()->Position() + Vector3{0, FootOf(model), 0};
    Ref<PlacedModel> carrier;
    // Gaps of 0.5 or more are out from the start. For a foot at 4, a roof at 4.1 wins over one at
    // 4.4.
    float nearest = above;
    for (const CastHit& hit : HitsAlong({foot + Vector3{0, above, 0}, -Vector3::Up()}, above + below)) {
        float gap = std::abs(foot.y - hit.point.y);
        // Null for the ground, which takes part as well: when it is nearest, there is no carrier.
        Ref<PlacedModel> other = ModelOf(hit);
        if (other == model || gap >= nearest) continue;
        nearest = gap;
        carrier = other;
    }
    return carrier;
}

LayoutPlacing::Models LayoutPlacing::FindRiders(const Ref<PlacedModel>& model, const Models& all) {
    std::vector<std::pair<float, Ref<PlacedModel>>> others;
    for (const Ref<PlacedModel>& each : all)
        if (each != model) others.emplace_back(each->GetTransform()->Position().y + FootOf(each), each);
    // From the lowest foot up, so that a carrier is in the list before what stands on it is
    // tested. A lamp on a house on the model is found only because the house came first.
    std::ranges::stable_sort(others, {}, [](const auto& each) { return each.first; });

    // The model starts the list as the first carrier and is taken out at the end. It still has to
    // be on a layer of the mask, or the rays of FindCarrier would not meet it.
    Models carriers{model};
    for (const auto& [foot, each] : others)
        if (std::ranges::find(carriers, FindCarrier(each)) != carriers.end()) carriers.push_back(each);
    carriers.erase(carriers.begin());
    return carriers;
}

void LayoutPlacing::Land(const Ref<PlacedModel>& model) {
    std::optional<CastHit> hit = FindBelow(model);
    if (!hit) return;
    Vector3 place = model->GetTransform()->Position();
    // Only the height changes. With a foot at -2 and ground at 5, the origin comes to 7. With
    // nothing below, the model stays where it is.
    model->GetTransform()->SetPosition({place.x, hit->point.y - FootOf(model), place.z});
}

void LayoutPlacing::LandBesideTracks(const Ref<PlacedModel>& model) {
    Land(model);
    const Ref<Transform>& place = model->GetTransform();
    const Vector3 start = place->Position();
    // Colliding depends on triggers, which have to be updated after each move before it is asked.
    auto isBlocked = [&] {
        Physics::UpdateTriggers();
        return model->Colliding();
    };
    constexpr float step = 2, farthest = 60, sky = 100;
    // Tries rings 2 apart around the landing place, twelve directions each, from the nearest
    // outwards, and stops at the first place where nothing collides.
    for (float reach = step; isBlocked() && reach < farthest; reach += step)
        for (float angle = 0; angle < 360 && model->Colliding(); angle += 30) {
            Vector3 above = start + Quaternion::Euler({0, angle, 0}) * Vector3{0, sky, reach};
            std::optional<CastHit> ground = FindPlace({above, -Vector3::Up()}, model->GetSceneObject());
            // Skips places on top of another structure.
            if (!ground || ModelOf(*ground)) continue;
            place->SetPosition(ground->point - Vector3{0, FootOf(model), 0});
            Physics::UpdateTriggers();
        }
}

std::optional<Vector3> LayoutPlacing::CheckGround(Vector3 position) {
    // Rails and structures have other layers and do not count as ground here.
    static const CachedLayerMask ground{"Default"};
    constexpr float above = 3;
    // Starting 3 higher finds ground above the position, too: for ground at 10 and a position at
    // 8, the ray starts at 11.
    std::optional<CastHit> hit = Physics::Raycast({position + Vector3::Up() * above, -Vector3::Up()},
                                                  {.layers = ground.Mask(), .length = 1000});
    return hit ? std::optional(hit->point) : std::nullopt;
}

void LayoutPlacing::AdjustRotation(const Ref<Transform>& transform, float rotation, Vector3 normal) {
    Quaternion upright = Quaternion::AngleAxis(rotation, Vector3::Up());
    // The turn is applied first and the lean after it. The other way round, the direction of the
    // lean would turn along with the structure.
    transform->SetRotation(IsSteep(normal) ? upright : Quaternion::FromTo(Vector3::Up(), normal) * upright);
}

Bounds LayoutPlacing::BoundsOf(const Ref<SceneObject>& structure) {
    Bounds seen = Zelk::GetRendererBounds(structure);
    // Extents of zero mean that there is nothing to see.
    return seen.extents != Vector3() ? seen : Zelk::GetColliderBounds(structure);
}

void LayoutPlacing::SetStructureLayer(const Ref<SceneObject>& structure, std::string_view layer) {
    static const Zelk::CachedLayerName viewCamera{"ViewCamera"};
    // Reaches the cameras as well, so they get their own layer back afterwards.
    structure->SetLayerRecursively(Layers::TryFind(layer));
    structure->ForEachComponentInChildren<VirtualCamera>(
        [](VirtualCamera& camera) { camera.GetSceneObject()->SetLayerRecursively(viewCamera.Name()); });
}

Ref<PlacedModel> LayoutPlacing::RequirePlacedModel(const Ref<SceneObject>& structure) {
    auto model = Zelk::RequireComponent<PlacedModel>(structure);
    Zelk::RemoveComponentImmediate<Zelk::OutlineTarget>(structure);
    // The outline goes before this, as it may have been added to a structure that is placed
    // already. The rest is done only when the mode changes.
    if (model->mode == PlacedModel::Mode::Placed) return model;
    model->structure = Zelk::RequireComponent<Structure>(structure);
    // First of all, so that its camera gets the layer of cameras.
    SetCameraActive(model->structure, true);
    SetStructureLayer(structure, "Parts");
    Zelk::RemoveComponentImmediate<Rigidbody>(structure);
    SetMoving(structure, true);
    model->mode = PlacedModel::Mode::Placed;
    return model;
}

Ref<PlacedModel> LayoutPlacing::RequirePlacingModel(const Ref<SceneObject>& structure, bool isOutlined) {
    auto model = Zelk::RequireComponent<PlacedModel>(structure);
    // Comes before the check of the mode, so that a structure already in the hand can still get
    // its outline. False does not remove one.
    if (isOutlined) {
        auto outline = structure->TryGetComponent<Zelk::OutlineTarget>();
        // One that has begun with another key keeps it.
        if (outline && outline->key != "Selecting") DestroyNow(std::exchange(outline, nullptr));
        if (!outline) structure->AddComponent<Zelk::OutlineTarget>()->key = "Selecting";
    }
    if (model->mode == PlacedModel::Mode::Placing) return model;
    model->structure = Zelk::RequireComponent<Structure>(structure);
    SetStructureLayer(structure, "Placing");
    // Only after the layers are set, for the same reason that RequirePlacedModel switches the
    // camera on before them.
    SetCameraActive(model->structure, false);
    // Contacts counted the last time it was carried must not block it now.
    model->collidingCount = 0;
    Zelk::RequireComponent<Rigidbody>(structure);
    SetMoving(structure, false);
    model->mode = PlacedModel::Mode::Placing;
    return model;
}
