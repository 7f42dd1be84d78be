/*
 * Turns an outline into a mesh for display and a collider. GenerateMesh triangulates the outline
 * in a Solid, which then collects faces and sides in one list of vertices and one of triangles,
 * and FillMesh hands both to the mesh. UpdateComponents runs this at the start and whenever it is
 * called, replaces what the last run made and passes the results to the renderer and the collider.
 * The component owns the generated meshes and destroys them with itself.
 */
#include "zelk/geometry/PolygonBuilder.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/flat/Colliders2D.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/VerticesBuilder.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

namespace {

/// An outline on its way to a mesh.
struct Solid {
    // Triangulate also sets isCounterClockwise. That member must stay declared before face:
    // members are initialised in the order of their declaration, so its default would otherwise
    // overwrite the answer.
    explicit Solid(const std::vector<Vector2>& points)
        : points(points), face(TriangulatorXY::Triangulate(points, isCounterClockwise)) {}

    int Count() const { return int(points.size()); }
    // Takes i from -Count() on, so -1 is the last point. An empty outline would divide by 0;
    // GenerateMesh returns before that.
    Vector2 PointAt(int i) const { return points[std::size_t((i + Count()) % Count())]; }
    /// Of the side along an edge.
    Vector3 NormalOf(Vector2 edge) const {
        // Edges are given backwards, from the later point to the earlier. On a counter-clockwise
        // outline the side from (0, 0) to (2, 0) comes as (-2, 0) and gets the normal (0, -1),
        // which points outwards.
        Vector2 unit = Normalized(edge);
        return isCounterClockwise ? Vector3{-unit.y, unit.x, 0} : Vector3{unit.y, -unit.x, 0};
    }
    void AddTriangle(int a, int b, int c) {
        triangles.Add({std::uint32_t(a), std::uint32_t(b), std::uint32_t(c)});
    }

    void AddFace(bool isBack, Vector2 uvScale);
    void AddSides(float smoothAngle, Vector2 uvScale);

    // Not a copy: the outline must outlive the Solid.
    const std::vector<Vector2>& points;
    bool isCounterClockwise = false;
    std::vector<int> face;
    float frontZ = 0, backZ = 0;
    VerticesBuilder<PNTVertex> vertices;
    IndicesBuilder<Triangle<std::uint32_t>> triangles;
};

void Solid::AddFace(bool isBack, Vector2 uvScale) {
    int first = vertices.Count();
    for (Vector2 point : points)
        vertices.Add(
            {{point.x, point.y, isBack ? backZ : frontZ}, {0, 0, isBack ? 1.f : -1.f}, point * uvScale});
    // The back is seen from the other side, so its corners are taken in reverse: 0, 2, 1 in front
    // becomes 1, 2, 0 behind. Adding first skips the vertices of earlier parts.
    for (std::size_t i = 0; i < face.size(); i += 3)
        AddTriangle(first + face[isBack ? i + 2 : i], first + face[i + 1], first + face[isBack ? i : i + 2]);
}

void Solid::AddSides(float smoothAngle, Vector2 uvScale) {
    int first = vertices.Count(), count = Count();
    float length = 0;
    for (int i = 0; i < count; i++) length += Distance(PointAt(i), PointAt(i + 1));
    // Two vertices at each corner: where one side ends and where the next begins.
    for (float z : {frontZ, backZ}) {
        float way = 0, u = (z - frontZ) * uvScale.x;
        for (int i = 0; i < count; i++) {
            Vector2 point = PointAt(i);
            Vector3 before = NormalOf(PointAt(i - 1) - point), after = NormalOf(point - PointAt(i + 1));
            // Compares the angle between the two normals with smoothAngle. At 35 degrees the limit
            // is about 0.82: a turn of 30 degrees (0.87) gets one shared normal, a right angle (0)
            // keeps two and shows as an edge.
            if (Dot(before, after) > std::cos(Radians(smoothAngle)))
                before = after = Normalized(before + after);
            // At corner 0 this vertex ends the last side, so it takes the full length instead of
            // 0. Around a square of side 1 the last side then runs from 3 to 4 and not back from 3
            // to 0.
            vertices.Add({{point.x, point.y, z}, before, {u, uvScale.y * (i == 0 ? length : way)}});
            vertices.Add({{point.x, point.y, z}, after, {u, uvScale.y * way}});
            way += Distance(point, PointAt(i + 1));
        }
    }
    for (int i = 0; i < count; i++) {
        // Side i runs from corner i - 1 to corner i, with a and c in front and b and d behind
        // them. With 3 points, side 1 has a = 1, c = 2, b = 7, d = 8, and side 0 starts at a = 5.
        int a = first + (i == 0 ? 2 * count - 1 : 2 * i - 1), b = a + 2 * count;
        int c = first + 2 * i, d = c + 2 * count;
        if (isCounterClockwise) {
            AddTriangle(a, c, b);
            AddTriangle(c, d, b);
        } else {
            AddTriangle(a, b, c);
            AddTriangle(c, b, d);
        }
    }
}

}  // namespace

const Type<PolygonBuilder::ShapeData> PolygonBuilder::ShapeData::type{
    "Zelk::PolygonBuilder::ShapeData",
    {
        {"GenerateFront", &ShapeData::GenerateFront},
        {"GenerateBack", &ShapeData::GenerateBack},
        {"GenerateSides", &ShapeData::GenerateSides},
        {"Extrude", &ShapeData::Extrude},
        {"Elevation", &ShapeData::Elevation},
        {"Enabled", &ShapeData::Enabled},
    }};

const Type<PolygonBuilder> PolygonBuilder::type{"Zelk::PolygonBuilder",
                                                Component::type,
                                                {
                                                    {"Points", &PolygonBuilder::Points},
                                                    {"Selected", &PolygonBuilder::Selected},
                                                    {"_2D", &PolygonBuilder::_2D},
                                                    {"SmoothAngle", &PolygonBuilder::SmoothAngle},
                                                    {"FrontUVScale", &PolygonBuilder::FrontUVScale},
                                                    {"BackUVScale", &PolygonBuilder::BackUVScale},
                                                    {"SideUVScale", &PolygonBuilder::SideUVScale},
                                                    {"PolygonMesh", &PolygonBuilder::PolygonMesh},
                                                    {"PolygonCollider", &PolygonBuilder::PolygonCollider},
                                                    {"InsertBefore", &PolygonBuilder::InsertBefore},
                                                },
                                                {.needs = &MeshRenderer::type}};

void PolygonBuilder::UpdateComponents() {
    if (_2D) {
        // The flat collider takes the bare outline; the settings in PolygonCollider matter only in
        // the other branch.
        RemoveComponentImmediate<MeshCollider>(this);
        RequireComponent<PolygonCollider2D>(this)->SetPoints(Points);
    } else {
        RemoveComponentImmediate<PolygonCollider2D>(this);
        // This mesh is only a step on the way: its positions and indices go into the
        // CollisionMesh, then it is destroyed.
        Ref<Mesh> surface = GenerateMesh(PolygonCollider);
        DestroyNow(
            std::exchange(generatedSurface, New<CollisionMesh>(surface->Positions(), surface->Indices())));
        DestroyNow(surface);
        RequireComponent<MeshCollider>(this)->SetMesh(generatedSurface);
    }
    DestroyNow(
        std::exchange(generatedMesh, GenerateMesh(PolygonMesh, FrontUVScale, BackUVScale, SideUVScale)));
    ExpectComponent<MeshRenderer>(this)->SetMesh(generatedMesh);
}

void PolygonBuilder::OnDestroy() {
    DestroyNow(generatedMesh);
    DestroyNow(generatedSurface);
}

Ref<Mesh> PolygonBuilder::GenerateMesh(const ShapeData& shape, Vector2 frontUVScale, Vector2 backUVScale,
                                       Vector2 sideUVScale) const {
    Ref<Mesh> mesh = New<Mesh>("Polygon");
    if (Points.empty() || !shape.Enabled) return mesh;
    Solid solid{Points};
    // With the default Extrude of 1 and Elevation of 0.5 the solid reaches from z = -0.5 to 0.5.
    solid.frontZ = -shape.Elevation;
    solid.backZ = shape.Extrude - shape.Elevation;
    if (shape.GenerateFront) solid.AddFace(false, frontUVScale);
    if (shape.GenerateBack) solid.AddFace(true, backUVScale);
    if (shape.GenerateSides) solid.AddSides(SmoothAngle, sideUVScale);
    FillMesh(*mesh, solid.vertices, solid.triangles);
    return mesh;
}

}  // namespace Zelk
