#pragma once

#include <limits>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Object.h"
#include "engine/math/Shapes.h"
#include "engine/physics/Fwd.h"

namespace Engine {

struct CastHit {
    /// From the ray's origin, or how far the solid had come.
    float distance = 0;
    Vector3 point;
    /// Of the collider's surface, toward where the ray or solid came from.
    Vector3 normal;
    Ref<Collider> collider;
};

/// Which colliders a query takes notice of.
struct QueryOptions {
    /// One bit for each layer; see Layers::Mask.
    unsigned layers = ~0u;
    /// How far a cast goes.
    float length = std::numeric_limits<float>::infinity();
    bool hitsTriggers = false;
};

/// Questions to all enabled colliders, where their transforms are at this moment. Nothing is allocated.
/// Main thread only.
///
/// Casts leave out what they start in: a ray the colliders around its origin, a solid those that it touches
/// before it moves. Meshes are hit from the front of their triangles. A direction may have any length; along
/// zero nothing is hit.
class Physics {
public:
    /// The nearest hit.
    static std::optional<CastHit> Raycast(const Ray& ray, const QueryOptions& options = {});
    static bool RaycastAny(const Ray& ray, const QueryOptions& options = {});
    /// One hit for each collider, the nearest first, and answers how many. What finds no room is what is
    /// farthest away.
    static int RaycastAll(const Ray& ray, std::span<CastHit> hits, const QueryOptions& options = {});

    // The same for a solid that moves without turning.
    static std::optional<CastHit> Cast(const Solid& solid, Vector3 direction,
                                       const QueryOptions& options = {});
    static bool CastAny(const Solid& solid, Vector3 direction, const QueryOptions& options = {});
    static int CastAll(const Solid& solid, Vector3 direction, std::span<CastHit> hits,
                       const QueryOptions& options = {});

    // What a solid touches where it stands, the nearest to its centre first.
    static bool OverlapAny(const Solid& solid, const QueryOptions& options = {});
    static int OverlapAll(const Solid& solid, std::span<Ref<Collider>> colliders,
                          const QueryOptions& options = {});

    /// Whether that place is in something closed, or nearly closed, such as a house with a door.
    static bool IsInside(Vector3 place, unsigned layers = ~0u);

    /// Has triggers notice now what has moved, as in the next fixed step: for code that moves something and
    /// wants to know at once what it meets there. Not inside of their callbacks.
    static void UpdateTriggers();

    /// Only the layers of these pairs touch: triggers notice each other, and character controllers are
    /// stopped. Without any pair all layers touch, as at the start. Pairs with unknown names are logged and
    /// left out. Queries go by their own layers.
    static void SetTouchingLayers(const std::vector<std::pair<std::string, std::string>>& pairs);
    static bool DoLayersTouch(int a, int b);
};

}  // namespace Engine
