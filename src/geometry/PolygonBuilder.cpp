/*
 * Turns a ring of points into a flat or extruded polygon and hands it to the renderer and to a 2D
 * or mesh collider. UpdateComponents calls GenerateMesh for the visible shape and, outside 2D
 * mode, once more for the collider, each with its own ShapeData. The component owns the latest
 * visible mesh and collision mesh: an update swaps in a new one and destroys the one before, and
 * OnDestroy destroys the last.
 */
#include "geometry/PolygonBuilder.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/flat/Colliders2D.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "geometry/TriangulatorXY.h"
#include "geometry/VerticesBuilder.h"
#include "scene_objects/GameObjectExt.h"

namespace Zelk {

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

// The other kind of collider is removed first, so switching _2D never leaves both. In 2D the
// collider takes the points directly, so the PolygonCollider settings have no effect there.
void PolygonBuilder::UpdateComponents() {
    if (_2D) {
        RemoveComponentImmediate<MeshCollider>(this);
        RequireComponent<PolygonCollider2D>(this)->SetPoints(Points);
    } else {
        RemoveComponentImmediate<PolygonCollider2D>(this);
        Ref<Mesh> surface = GenerateMesh(PolygonCollider);
        // The exchange puts the new mesh into the member before the old one is destroyed. The
        // drawable mesh is only a source of positions and indices here, so it goes right
        // afterwards.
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

// The caller must destroy the returned mesh. Without points, or with a disabled shape, it is empty
// rather than null, so callers can read it unchecked.
Ref<Mesh> PolygonBuilder::GenerateMesh(const ShapeData& shape, Vector2 frontUVScale, Vector2 backUVScale,
                                       Vector2 sideUVScale) const {
    Ref<Mesh> mesh = New<Mesh>("Polygon");
    int count = int(Points.size());
    if (count == 0 || !shape.Enabled) return mesh;
    bool counterClockwise = false;
    std::vector<int> face = TriangulatorXY::Triangulate(Points, counterClockwise);
    // With Extrude 3 and Elevation 1 the front lies at z = -1 and the back at z = 2.
    float frontZ = -shape.Elevation, backZ = shape.Extrude - shape.Elevation;

    // Room for the largest case: two faces with one vertex per point and sides with four per point
    // make six.
    VerticesBuilder<PNTVertex> vertices(count * 6);
    IndicesBuilder<Triangle<std::uint32_t>> triangles(count * 4);
    auto addTriangle = [&](int a, int b, int c) {
        triangles.Add({std::uint32_t(a), std::uint32_t(b), std::uint32_t(c)});
    };
    // Face indices start at 0, so `first` moves them to this face's own vertices. Turning swaps
    // the outer two, 0 1 2 into 2 1 0, which reverses the winding for the back.
    auto addFace = [&](float z, Vector3 normal, Vector2 scale, bool isTurned) {
        int first = vertices.Count();
        for (Vector2 point : Points) vertices.Add({{point.x, point.y, z}, normal, point * scale});
        for (std::size_t i = 0; i < face.size(); i += 3)
            addTriangle(first + face[isTurned ? i + 2 : i], first + face[i + 1],
                        first + face[isTurned ? i : i + 2]);
    };
    if (shape.GenerateFront) addFace(frontZ, {0, 0, -1}, frontUVScale, false);
    if (shape.GenerateBack) addFace(backZ, {0, 0, 1}, backUVScale, true);
    if (shape.GenerateSides) {
        // Two vertices at each corner: the end of one side and the beginning of the next.
        int first = vertices.Count();
        // Wraps around the ring; adding count keeps -1 valid. With 4 points, -1 gives 3 and 4
        // gives 0.
        auto pointAt = [&](int i) { return Points[std::size_t((i + count) % count)]; };
        float length = 0;
        for (int i = 0; i < count; i++) length += Distance(pointAt(i), pointAt(i + 1));
        for (bool isBack : {false, true}) {
            float way = 0;
            for (int i = 0; i < count; i++) {
                Vector2 point = pointAt(i);
                auto normalOf = [&](Vector2 along) {
                    Vector2 unit = Normalized(along);
                    return counterClockwise ? Vector2{-unit.y, unit.x} : Vector2{unit.y, -unit.x};
                };
                // Both directions run from the later point to the earlier or the reverse as seen
                // from this corner, chosen so that one formula gives outward normals for the sides
                // before and after it.
                Vector2 before = normalOf(pointAt(i - 1) - point), after = normalOf(point - pointAt(i + 1));
                // Normals closer than SmoothAngle are merged so the corner looks round. At 60
                // degrees the limit is 0.5: a square's corner has a dot product of 0 and stays
                // sharp.
                if (Dot(before, after) > std::cos(Radians(SmoothAngle)))
                    before = after = Normalized(before + after);
                Vector3 place{point.x, point.y, isBack ? backZ : frontZ};
                float u = isBack ? shape.Extrude * sideUVScale.x : 0;
                // The first corner ends the last side, so its first vertex gets the full
                // perimeter. On a unit square with scale 1 the last side runs from 3 to 4, not
                // back from 3 to 0.
                vertices.Add({place, {before.x, before.y, 0}, {u, sideUVScale.y * (i == 0 ? length : way)}});
                vertices.Add({place, {after.x, after.y, 0}, {u, sideUVScale.y * way}});
                way += Distance(point, pointAt(i + 1));
            }
        }
        // Side i joins the second vertex of corner i - 1 to the first of corner i; the back ring
        // follows 2 * count later. With 4 points, side 0 uses a = first + 7, b = first + 15, c =
        // first and d = first + 8.
        for (int i = 0; i < count; i++) {
            int a = first + (i == 0 ? 2 * count - 1 : 2 * i - 1), b = a + 2 * count;
            int c = first + 2 * i, d = c + 2 * count;
            if (counterClockwise) {
                addTriangle(a, c, b);
                addTriangle(c, d, b);
            } else {
                addTriangle(a, b, c);
                addTriangle(c, b, d);
            }
        }
    }
    FillMesh(*mesh, vertices, triangles);
    return mesh;
}

}  // namespace Zelk
