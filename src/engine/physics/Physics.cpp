#include "engine/physics/Physics.h"

#include <algorithm>
#include <array>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/detail/ColliderWorld.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using Detail::ColliderProxy;
using Detail::ColliderWorld;
using Detail::Contact;

/// 0 for a layer that does not exist.
unsigned BitOf(int layer) { return layer >= 0 && layer < Layers::count ? 1u << layer : 0; }

bool IsAsked(const ColliderProxy& proxy, const QueryOptions& options) {
    return options.layers & BitOf(proxy.object.Layer()) && (options.hitsTriggers || !proxy.isTrigger);
}

/// Fills the caller's buffer in order; when it is full, what is farthest away finds no room.
template <class Hit, class Key>
void AddInOrder(std::span<Hit> hits, int& count, Hit hit, Key key) {
    if (count == int(hits.size()) && key(hit) >= key(hits.back())) return;
    int place = std::min(count, int(hits.size()) - 1);
    for (; place > 0 && key(hits[std::size_t(place - 1)]) > key(hit); place--)
        hits[std::size_t(place)] = std::move(hits[std::size_t(place - 1)]);
    hits[std::size_t(place)] = std::move(hit);
    count = std::min(count + 1, int(hits.size()));
}

/// `cast(shape, length, contact)` looks for one shape within a length.
template <class Cast>
int CollectHits(std::span<ColliderProxy* const> candidates, std::span<CastHit> hits,
                const QueryOptions& options, Cast cast) {
    if (hits.empty()) return 0;
    int count = 0;
    float length = options.length;
    for (ColliderProxy* proxy : candidates) {
        Contact contact;
        if (!IsAsked(*proxy, options) || !cast(proxy->shape, length, contact)) continue;
        AddInOrder(hits, count, CastHit{contact.distance, contact.point, contact.normal, &proxy->collider},
                   [](const CastHit& hit) { return hit.distance; });
        if (count == int(hits.size())) length = hits.back().distance;
    }
    return count;
}

template <class Test>
bool HitsAny(std::span<ColliderProxy* const> candidates, const QueryOptions& options, Test test) {
    return std::ranges::any_of(
        candidates, [&](ColliderProxy* proxy) { return IsAsked(*proxy, options) && test(proxy->shape); });
}

template <class All>
std::optional<CastHit> First(All all) {
    CastHit nearest;
    if (all(std::span(&nearest, 1)) == 0) return std::nullopt;
    return nearest;
}

std::span<ColliderProxy* const> FindOnWay(const Ray& ray, Vector3 extents, float length) {
    if (ray.direction == Vector3()) return {};
    return ColliderWorld::FindAlong(ray, extents, length);
}

/// Leaves out what the solid touches before it moves.
auto CastOf(const Solid& solid, Vector3 direction) {
    return [&solid, direction](const Detail::Shape& shape, float length, Contact& contact) {
        return Sweep(solid, direction, length, shape, contact) && !Touch(solid, shape);
    };
}

std::array<unsigned, Layers::count> AllLayers() {
    std::array<unsigned, Layers::count> all;
    all.fill(~0u);
    return all;
}

std::array<unsigned, Layers::count> touchingLayers = AllLayers();

}  // namespace

std::optional<CastHit> Physics::Raycast(const Ray& ray, const QueryOptions& options) {
    return First([&](std::span<CastHit> hit) { return RaycastAll(ray, hit, options); });
}

bool Physics::RaycastAny(const Ray& ray, const QueryOptions& options) {
    Ray way{ray.origin, Normalized(ray.direction)};
    return HitsAny(FindOnWay(way, {}, options.length), options, [&](const Detail::Shape& shape) {
        Contact contact;
        return Detail::Raycast(way, options.length, shape, contact);
    });
}

int Physics::RaycastAll(const Ray& ray, std::span<CastHit> hits, const QueryOptions& options) {
    Ray way{ray.origin, Normalized(ray.direction)};
    return CollectHits(FindOnWay(way, {}, options.length), hits, options,
                       [&](const Detail::Shape& shape, float length, Contact& contact) {
                           return Detail::Raycast(way, length, shape, contact);
                       });
}

std::optional<CastHit> Physics::Cast(const Solid& solid, Vector3 direction, const QueryOptions& options) {
    return First([&](std::span<CastHit> hit) { return CastAll(solid, direction, hit, options); });
}

bool Physics::CastAny(const Solid& solid, Vector3 direction, const QueryOptions& options) {
    Bounds box = solid.GetBounds();
    Ray way{box.center, Normalized(direction)};
    return HitsAny(FindOnWay(way, box.extents, options.length), options,
                   [&, cast = CastOf(solid, way.direction)](const Detail::Shape& shape) {
                       Contact contact;
                       return cast(shape, options.length, contact);
                   });
}

/// Things are met from outside only: a wall between a place and what is seen from there is around the place.
bool Physics::IsInside(Vector3 place, unsigned layers) {
    constexpr float farthest = 1000, edge = 1e-3f;
    constexpr Vector3 ways[]{
        {0, 1, 0}, {1, 0.2f, 0.3f}, {-0.3f, 0.2f, 1}, {-1, 0.2f, -0.3f}, {0.3f, 0.2f, -1}};
    // Not all things are closed everywhere.
    constexpr int enough = 2;
    int walls = 0;
    for (Vector3 way : ways) {
        std::optional<CastHit> seen = Raycast({place, way}, {.layers = layers, .length = farthest});
        float length = seen ? seen->distance - edge : farthest;
        walls += RaycastAny({place + Normalized(way) * length, -way}, {.layers = layers, .length = length});
        if (walls == enough) return true;
    }
    return false;
}

int Physics::CastAll(const Solid& solid, Vector3 direction, std::span<CastHit> hits,
                     const QueryOptions& options) {
    Bounds box = solid.GetBounds();
    Ray way{box.center, Normalized(direction)};
    return CollectHits(FindOnWay(way, box.extents, options.length), hits, options,
                       CastOf(solid, way.direction));
}

bool Physics::OverlapAny(const Solid& solid, const QueryOptions& options) {
    return HitsAny(ColliderWorld::FindIn(solid.GetBounds()), options,
                   [&](const Detail::Shape& shape) { return Touch(solid, shape); });
}

int Physics::OverlapAll(const Solid& solid, std::span<Ref<Collider>> colliders, const QueryOptions& options) {
    if (colliders.empty()) return 0;
    int count = 0;
    for (ColliderProxy* proxy : ColliderWorld::FindIn(solid.GetBounds())) {
        if (!IsAsked(*proxy, options) || !Touch(solid, proxy->shape)) continue;
        AddInOrder(colliders, count, Ref<Collider>(&proxy->collider), [&](const Ref<Collider>& each) {
            return ColliderProxy::TryGet(each)->shape.GetBounds().SquaredDistance(solid.center);
        });
    }
    return count;
}

void Physics::SetTouchingLayers(const std::vector<std::pair<std::string, std::string>>& pairs) {
    if (pairs.empty()) {
        touchingLayers = AllLayers();
        return;
    }
    touchingLayers.fill(0);
    for (const auto& [first, second] : pairs) {
        int a = Layers::TryFind(first), b = Layers::TryFind(second);
        if (a < 0 || b < 0) {
            Log::Error("No layer is called '" + (a < 0 ? first : second) + "', so it touches nothing.");
            continue;
        }
        touchingLayers[std::size_t(a)] |= 1u << b;
        touchingLayers[std::size_t(b)] |= 1u << a;
    }
}

bool Physics::DoLayersTouch(int a, int b) {
    return BitOf(a) != 0 && touchingLayers[std::size_t(a)] & BitOf(b);
}

}  // namespace Engine
