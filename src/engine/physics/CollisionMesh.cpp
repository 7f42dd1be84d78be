#include "engine/physics/CollisionMesh.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <atomic>
#include <optional>

#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "engine/physics/Solid.h"
#include "engine/physics/detail/Bullet.h"

namespace Engine {

using Detail::FromBullet;
using Detail::ToBullet;

const Type<CollisionMesh> CollisionMesh::type{"CollisionMesh"};

struct CollisionMesh::Search {
    Search(std::span<const Vector3> vertices, std::span<const int> indices)
        : vertices(vertices.begin(), vertices.end()),
          indices(indices.begin(), indices.end()),
          triangles(int(indices.size() / 3), this->indices.data(), 3 * sizeof(int), int(vertices.size()),
                    &this->vertices[0].x, sizeof(Vector3)) {}

    void Sort() {
        shape.emplace(&triangles, true);
        isSorted = true;
        isSorted.notify_all();
    }
    btBvhTriangleMeshShape& Shape() {
        isSorted.wait(false);
        return *shape;
    }

    std::vector<Vector3> vertices;
    std::vector<int> indices;
    btTriangleIndexVertexArray triangles;
    std::optional<btBvhTriangleMeshShape> shape;
    std::atomic<bool> isSorted = false;
};

CollisionMesh::CollisionMesh(std::span<const Vector3> vertices, std::span<const int> indices) {
    if (indices.size() % 3 != 0)
        throw ArgumentError("CollisionMesh: " + std::to_string(indices.size()) +
                            " indices do not make whole triangles.");
    for (int index : indices)
        if (index < 0 || std::size_t(index) >= vertices.size())
            throw ArgumentOutOfRangeError("CollisionMesh: index " + std::to_string(index) +
                                          " leads beyond the " + std::to_string(vertices.size()) +
                                          " vertices.");
    for (Vector3 vertex : vertices)
        if (!std::isfinite(Dot(vertex, vertex)))
            throw ArgumentError("CollisionMesh: a vertex is at no real place.");
    if (indices.empty()) return;

    bounds.center = vertices[std::size_t(indices[0])];
    for (int index : indices) bounds.Encapsulate(vertices[std::size_t(index)]);
    search = std::make_shared<Search>(vertices, indices);
    constexpr std::size_t many = 3 * 100;  // Fewer are sorted before another thread has woken up.
    if (indices.size() < many)
        search->Sort();
    else
        RunOnLoadingThread([search = search] { search->Sort(); });
}

CollisionMesh::~CollisionMesh() = default;

std::span<const Vector3> CollisionMesh::Vertices() const {
    return search ? search->vertices : std::span<const Vector3>();
}

std::span<const int> CollisionMesh::Indices() const {
    return search ? search->indices : std::span<const int>();
}

bool CollisionMesh::Raycast(Vector3 from, Vector3 to, float& fraction, Vector3& normal) const {
    struct Nearest final : btTriangleRaycastCallback {
        Nearest(const btVector3& from, const btVector3& to)
            : btTriangleRaycastCallback(from, to, kF_FilterBackfaces) {}
        btScalar reportHit(const btVector3& hitNormal, btScalar hitFraction, int, int) override {
            normal = hitNormal;
            return hitFraction;
        }
        btVector3 normal{0, 0, 0};
    };
    if (!search) return false;
    Nearest nearest(ToBullet(from), ToBullet(to));
    search->Shape().performRaycast(&nearest, nearest.m_from, nearest.m_to);
    fraction = nearest.m_hitFraction;
    normal = FromBullet(nearest.normal);
    return fraction < 1;
}

void CollisionMesh::FindTriangles(const Bounds& box, std::vector<Solid>& found) const {
    struct Collector final : btTriangleCallback {
        explicit Collector(std::vector<Solid>& found) : found(found) {}
        void processTriangle(btVector3* corners, int, int) override {
            found.push_back(
                Solid::Triangle(FromBullet(corners[0]), FromBullet(corners[1]), FromBullet(corners[2])));
        }
        std::vector<Solid>& found;
    };
    if (!search) return;
    Collector collector(found);
    search->Shape().processAllTriangles(&collector, ToBullet(box.Min()), ToBullet(box.Max()));
}

}  // namespace Engine
