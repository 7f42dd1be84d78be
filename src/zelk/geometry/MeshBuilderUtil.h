#pragma once

#include <map>

#include "zelk/geometry/VerticesBuilder.h"

namespace Zelk {

/// Makes simple bodies and surfaces. Those that take a mesh replace all that it has.
///
/// `pivot` is the point of the body's box, from 0 to 1 on each side, that becomes its origin; bodies are
/// centred at first. `invert` turns the inside out.
class MeshBuilderUtil {
public:
    using Vertices = VerticesBuilder<PNTVertex>;
    using Triangles = IndicesBuilder<Triangle<std::uint16_t>>;
    using MiddlePoints = std::map<std::pair<std::uint16_t, std::uint16_t>, std::uint16_t>;
    static constexpr Vector3 center{0.5f, 0.5f, 0.5f};

    /// Where flat things lie: points (x, y) become (x, y, 0) or (x, 0, y).
    enum class Plane { XY, XZ };
    static constexpr Vector3 Vec3(Vector2 point, Plane plane) {
        return plane == Plane::XZ ? Vector3{point.x, 0, point.y} : Vector3{point.x, point.y, 0};
    }

    /// Upright. The first corner lies between x and z; segments divide the height further.
    static void CreateCone(Mesh& mesh, float height, float topRadius, float bottomRadius, int nbSides,
                           int nbHeightSeg, Vector3 pivot = center, bool invert = false);
    static void CreateCylinder(Mesh& mesh, float height, float radius, int nbSides, int nbHeightSeg,
                               Vector3 pivot = center, bool invert = false) {
        CreateCone(mesh, height, radius, radius, nbSides, nbHeightSeg, pivot, invert);
    }
    /// Of equal triangles: 20, and four times as many with each step of detail, up to 5.
    static void CreateSphere(Mesh& mesh, float radius, int detail, Vector3 pivot = center,
                             bool invert = false);
    static void CreateSphere(Vertices& vertices, Triangles& faces, float radius, int detail);
    /// The vertex halfway between two others, on the sphere. Made once for each pair, which the cache knows.
    static std::uint16_t GetMiddlePoint(std::uint16_t p1, std::uint16_t p2, Vertices& vertices,
                                        MiddlePoints& middlePointIndexCache, float radius);
    /// Lies along x. `factorA` is how thick it is in the middle, `factorB` how much thicker toward +x.
    static void CreateEggshell(Mesh& mesh, float radius, int detail, float factorA, float factorB,
                               Vector3 pivot = center, bool invert = false);
    static void CreateCube(Mesh& mesh, Vector3 size);
    /// One metre wide, high and deep.
    static Ref<Mesh> CreateCube();

    /// A strip with two sides, each of which shows one half of the texture.
    static Ref<Mesh> CreatePlaneXYSplitY(float width, float height, int splitN, Plane plane = Plane::XY);
    static void CreatePlane(Mesh& mesh, float width, float height, int splitX, int splitY,
                            Plane plane = Plane::XY);
    /// A disc of rings of nearly equal triangles. The third texture coordinate is the share of the radius.
    static void CreateTriCircle(Mesh& mesh, float radius, int renderdiv, Plane plane = Plane::XY);
    /// A disc of triangles around its centre, with so many vertices.
    static void CreateCircle(Mesh& mesh, float radius, int detail);

    template <class V>
    static void ApplyPivot(VerticesBuilder<V>& vertices, Vector3 pivot, Vector3 size) {
        if (AreClose(pivot, center)) return;
        for (V& vertex : vertices.Values) vertex.pos += (center - pivot) * size;
    }
    template <class T>
    static void Invert(IndicesBuilder<Triangle<T>>& triangles) {
        for (Triangle<T>& triangle : triangles.Values) std::swap(triangle._0, triangle._2);
    }
};

}  // namespace Zelk
