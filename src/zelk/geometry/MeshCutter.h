#pragma once

#include <utility>

#include "engine/math/Shapes.h"
#include "zelk/geometry/MeshBuilder.h"

namespace Zelk {

/// Cuts meshes in two along a plane and closes the openings, so that both halves look solid. What lies before
/// the plane is the positive half.
///
///     MeshCutter cutter;
///     Plane blade = MeshCutter::CalcPlane(house->GetTransform(), floor, Vector3::Up());
///     Ref<SceneObject> cellar = cutter.Cut(house, blade, wood);
///
/// Meshes need normals. One cutter may cut many; it keeps its room to work in.
class MeshCutter {
public:
    /// A plane of the world in the space of an object.
    static Plane CalcPlane(const Ref<Transform>& meshGameObj, Vector3 anchorPoint, Vector3 normalDirection);
    /// Of a triangle.
    static float CaclArea(Vector3 a, Vector3 b, Vector3 c) { return Length(Cross(b - a, c - a)) / 2; }

    /// The positive and the negative half as new meshes, with the cut faces as part `capMatSub`. Null and
    /// null when the plane cuts nothing. A face count above 0 has the halves make do with about so many
    /// triangles.
    std::pair<Ref<Mesh>, Ref<Mesh>> Cut(const Ref<Mesh>& mesh, const Plane& blade, int baseFaceCount = -1);
    /// The object keeps the positive half. The negative one becomes a new object beside it; null when nothing
    /// was cut.
    Ref<SceneObject> Cut(const Ref<SceneObject>& meshGameObj, const Plane& blade, const Ref<Material>& cutMat,
                         int baseFaceCount = -1);

private:
    using Vertex = MeshBuilder::Vertex;
    using TriangleVertices = MeshBuilder::TriangleVertices;

    void CutFace(const Plane& blade, const TriangleVertices& triangle, int submesh);
    Vertex CutEdge(const Plane& blade, const Vertex& above, const Vertex& below);
    /// Closes what the cut has opened.
    void Capping(const Plane& blade);
    void FillCap(Vector3 normal, const std::vector<int>& polygon);
    Ref<Mesh> FinishMesh(MeshBuilder& side, int baseFaceCount);

    static constexpr int capMatSub = 1;

    MeshBuilder leftSide;              // Positive.
    MeshBuilder rightSide;             // Negative.
    std::vector<Vector3> newVertices;  // Where edges were cut: two for each triangle.
};

}  // namespace Zelk
