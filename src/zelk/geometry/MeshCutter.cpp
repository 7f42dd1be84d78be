/*
 * Cuts a mesh in two along a plane. Triangles that lie on one side go whole to leftSide or
 * rightSide, CutFace divides those that cross, and Capping closes both halves with the same faces,
 * turned opposite ways. The steps meet in newVertices: CutFace adds the two ends of a line for
 * each divided triangle, Capping joins the lines into outlines and FillCap fills these. Cut clears
 * this shared state first, so a cutter can be used again, but not for two cuts at once.
 */
#include "zelk/geometry/MeshCutter.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/detail/PlaceNumbers.h"

namespace Zelk {
namespace {

// The builders' keys: below the first one they are the vertices of the source.
constexpr int edgeKeys = 1000000;    // Where edges were cut.
constexpr int middleKeys = 2000000;  // The middles of the cut faces.
// Edge point 5 has the key 1000005 on the cut surface and 3000005 as the corner of a cap, so one
// place can have two normals and texture coordinates. The ranges stay apart while one cut makes no
// more than a million points, which is two for each of 500000 triangles.
constexpr int cornerKeys = 3000000;  // The corners of the cut faces.

std::vector<MeshBuilder::Vertex> ReadVertices(const Mesh& mesh) {
    std::vector<Vector4> positions = mesh.Get(VertexAttribute::Position),
                         normals = mesh.Get(VertexAttribute::Normal), uvs = mesh.Get(VertexAttribute::Uv0),
                         tangents = mesh.Get(VertexAttribute::Tangent),
                         colors = mesh.Get(VertexAttribute::Color),
                         surfaces = mesh.Get(VertexAttribute::Surface);
    if (normals.size() != positions.size())
        throw IndexOutOfRangeError("MeshCutter: mesh '" + mesh.Name() + "' has no normals");
    // A source vertex has its index as its key, which must stay below the keys of the cut points.
    if (positions.size() >= edgeKeys)
        throw ArgumentError("MeshCutter: mesh '" + mesh.Name() + "' has too many vertices");
    std::vector<MeshBuilder::Vertex> vertices(positions.size());
    for (std::size_t i = 0; i < vertices.size(); i++) {
        MeshBuilder::Vertex& vertex = vertices[i];
        vertex.indices = int(i);
        vertex.vertices = positions[i].Xyz();
        vertex.normals = normals[i].Xyz();
        // From here on the attributes are optional: the list of one that the mesh lacks is empty,
        // and the vertex keeps its default.
        if (!uvs.empty()) vertex.uvs = {uvs[i].x, uvs[i].y};
        if (!tangents.empty()) vertex.tangents = tangents[i];
        if (!colors.empty()) vertex.colors = colors[i];
        if (!surfaces.empty()) vertex.surfaces = surfaces[i];
    }
    return vertices;
}

}  // namespace

Plane MeshCutter::CalcPlane(const Ref<Transform>& meshGameObj, Vector3 anchorPoint, Vector3 normalDirection) {
    // The anchor is a place and goes through the whole inverse matrix, while the normal is a
    // direction and is only turned. It needs length 1, as FillCap derives its axes from it.
    return Plane::Through(meshGameObj->WorldToLocal().Point(anchorPoint),
                          Normalized(meshGameObj->Rotation().Inverse() * normalDirection));
}

std::pair<Ref<Mesh>, Ref<Mesh>> MeshCutter::Cut(const Ref<Mesh>& mesh, const Plane& blade,
                                                int baseFaceCount) {
    newVertices.clear();
    for (MeshBuilder* side : {&leftSide, &rightSide}) {
        side->Clear();
        side->isPainted = mesh->Has(VertexAttribute::Color);
    }
    std::vector<Vertex> vertices = ReadVertices(*mesh);
    TriangleVertices triangle;
    for (int submesh = 0; submesh < mesh->SubMeshCount(); submesh++) {
        if (mesh->GetSubMesh(submesh).topology != Topology::Triangles) continue;
        std::vector<int> indices = mesh->Indices(submesh);
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            int above = 0;
            for (std::size_t corner = 0; corner < 3; corner++) {
                // Going through unsigned makes a negative index huge, -1 becoming 4294967295, so
                // that one test catches both ends of the range.
                std::size_t index = std::size_t(unsigned(indices[i + corner]));
                if (index >= vertices.size())
                    throw IndexOutOfRangeError("MeshCutter: mesh '" + mesh->Name() + "' has no vertex " +
                                               std::to_string(index));
                (corner == 0 ? triangle.A : corner == 1 ? triangle.B : triangle.C) = vertices[index];
                // A corner right on the plane counts as below. CutFace uses the same test and has
                // to: it relies on finding a corner on either side.
                above += blade.SignedDistance(vertices[index].vertices) > 0;
            }
            if (above == 0 || above == 3)
                (above ? leftSide : rightSide).AddTriangle(triangle, submesh, true);
            else
                CutFace(blade, triangle, submesh);
        }
    }
    // Nothing is returned if no triangle crosses the plane, even where whole triangles lie on both
    // sides of it.
    if (newVertices.empty()) return {};
    // This comes before the caps are added, so only the surface is searched for doubles.
    leftSide.RemoveDoubles();
    rightSide.RemoveDoubles();
    Capping(blade);
    Ref<Mesh> positive = FinishMesh(leftSide, baseFaceCount);
    return {positive, FinishMesh(rightSide, baseFaceCount)};
}

void MeshCutter::CutFace(const Plane& blade, const TriangleVertices& triangle, int submesh) {
    // One corner is alone on its side and stands there twice.
    const Vertex *above[2] = {}, *below[2] = {};
    for (const Vertex* corner : {&triangle.A, &triangle.B, &triangle.C}) {
        const Vertex** side = blade.SignedDistance(corner->vertices) > 0 ? above : below;
        if (!side[0]) side[0] = corner;
        side[1] = corner;
    }
    // With A above and B and C below, above is {A, A} and below {B, C}, so the cuts lie on AB and
    // AC. The left side gets the triangle A, AB, AC; the right side gets the rest as B, AB, AC and
    // B, C, AC.
    Vertex first = CutEdge(blade, *above[0], *below[0]);
    Vertex second = CutEdge(blade, *above[1], *below[1]);
    auto add = [&](MeshBuilder& side, const Vertex& a, const Vertex& b, const Vertex& c) {
        // Drops the second triangle on the side where one corner stands twice.
        if (a.vertices == b.vertices || a.vertices == c.vertices) return;
        TriangleVertices part{a, b, c};
        // The corners come sorted by side, not in the order of the source, so the triangle may
        // face the wrong way.
        part.FlipFaceIfBackFace();
        side.AddTriangle(part, submesh, true);
    };
    add(leftSide, *above[0], first, second);
    add(leftSide, *above[0], *above[1], second);
    add(rightSide, *below[0], first, second);
    add(rightSide, *below[0], *below[1], second);
}

MeshBuilder::Vertex MeshCutter::CutEdge(const Plane& blade, const Vertex& above, const Vertex& below) {
    float height = blade.SignedDistance(above.vertices);
    // The height is above 0 and the other distance at most 0, so this never divides by 0 and t
    // ends up above 0 and at most 1. Heights of 3 and -1 give 3 / 4, three quarters of the way
    // down.
    float t = height / (height - blade.SignedDistance(below.vertices));
    Vertex cut;
    cut.indices = edgeKeys + int(newVertices.size());
    cut.vertices = Mix(above.vertices, below.vertices, t);
    cut.normals = Mix(above.normals, below.normals, t);
    cut.uvs = Mix(above.uvs, below.uvs, t);
    cut.tangents = Mix(above.tangents, below.tangents, t);
    cut.colors = Mix(above.colors, below.colors, t);
    cut.surfaces = Mix(above.surfaces, below.surfaces, t);
    // The two calls for one triangle must follow each other directly: Capping takes entries 0 and
    // 1, 2 and 3 and so on as the ends of one line.
    newVertices.push_back(cut.vertices);
    return cut;
}

void MeshCutter::Capping(const Plane& blade) {
    // Where each triangle was cut there is a line; those that meet make an outline.
    std::vector<int> numbers = Detail::NumberPlaces(newVertices);
    auto placeOf = [&](int vertex) { return std::size_t(numbers[std::size_t(vertex)]); };
    std::vector<std::vector<int>> endsAt(numbers.size());
    std::vector<bool> isUsed(numbers.size());
    for (int vertex = 0; vertex < int(numbers.size()); vertex++) {
        // `vertex ^ 1` is the other end of the line, 7 for 6 and 6 for 7. A line whose ends share
        // a place leads nowhere and counts as used from the start.
        isUsed[std::size_t(vertex)] = placeOf(vertex) == placeOf(vertex ^ 1);
        endsAt[placeOf(vertex)].push_back(vertex);
    }

    std::vector<int> way;
    std::vector<int> stepAt(numbers.size(), -1);  // Where the way has been at a place.
    auto add = [&](int vertex) {
        stepAt[placeOf(vertex)] = int(way.size());
        way.push_back(vertex);
    };
    // Goes on along lines that are left. Where the way meets itself, it has gone round an outline.
    auto walk = [&] {
        for (;;) {
            // Where solids touch, the nearest line in order belongs to the same one.
            int from = way.back(), next = -1;
            for (int end : endsAt[placeOf(from)])
                if (!isUsed[std::size_t(end)] && (next < 0 || std::abs(end - from) < std::abs(next - from)))
                    next = end;
            if (next < 0) return;
            int other = next ^ 1, met = stepAt[placeOf(other)];
            isUsed[std::size_t(next)] = isUsed[std::size_t(other)] = true;
            if (met < 0) {
                add(other);
                continue;
            }
            std::vector<int> outline(way.begin() + met + 1, way.end());
            for (int vertex : outline) stepAt[placeOf(vertex)] = -1;
            // The meeting place stays on the way, so the walk can go on from it into another
            // outline; `other` stands for it in this one.
            way.resize(std::size_t(met) + 1);
            outline.push_back(other);
            if (outline.size() > 2) FillCap(blade.normal, outline);
        }
    };
    for (int line = 0; line < int(numbers.size()); line += 2) {
        if (isUsed[std::size_t(line)]) continue;
        add(line);
        walk();
        // Of something open, the way does not come back: then it also goes on from where it began.
        std::vector<int> back(way.rbegin(), way.rend());
        way.clear();
        // Adding the vertices anew also overwrites their steps in stepAt, which the reversal has
        // changed.
        for (int vertex : back) add(vertex);
        walk();
        // What is still open is closed by a straight edge from its last point to its first.
        if (way.size() > 2) FillCap(blade.normal, way);
        for (int vertex : way) stepAt[placeOf(vertex)] = -1;
        way.clear();
    }
}

void MeshCutter::FillCap(Vector3 normal, const std::vector<int>& polygon) {
    Vector3 center;
    for (int vertex : polygon) center += newVertices[std::size_t(vertex)];
    center /= float(polygon.size());
    // Any two axes at right angles to the normal and each other.
    bool isSideways = std::abs(normal.x) + std::abs(normal.y) > 0.01f;
    // A normal close to the z axis would leave almost nothing to normalize here, so that case uses
    // the x axis instead.
    Vector3 up = isSideways ? Normalized(Vector3{normal.y, -normal.x, 0})
                            : Normalized(Cross(normal, Vector3::Right()));
    Vector3 left = Cross(normal, up);

    std::vector<Vertex> corners;
    std::vector<Vector2> outline;
    for (int vertex : polygon) {
        Vertex corner;
        corner.indices = cornerKeys + vertex;
        corner.vertices = newVertices[std::size_t(vertex)];
        outline.push_back({Dot(corner.vertices - center, left), Dot(corner.vertices - center, up)});
        // One unit of the mesh spans the texture once, with its middle at the middle of the cap. A
        // corner 0.25 to the left has u = 0.75.
        corner.uvs = Vector2{0.5f, 0.5f} + outline.back();
        corners.push_back(corner);
    }
    auto add = [&](const Vertex& a, const Vertex& b, const Vertex& c) {
        TriangleVertices triangle{a, b, c};
        for (MeshBuilder* side : {&leftSide, &rightSide}) {
            // The positive half lies before the plane, so its cap looks back against the normal.
            // The normals are set before the flip, which goes by them.
            Vector3 out = side == &leftSide ? -normal : normal;
            triangle.A.normals = triangle.B.normals = triangle.C.normals = out;
            triangle.FlipFaceIfBackFace();
            side->AddTriangle(triangle, capMatSub, true);
        }
    };

    // A fan around the middle, unless that would reach beyond a hollow outline.
    int turns = 0;
    for (std::size_t i = 0; i < outline.size(); i++) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        float area = a.x * b.y - a.y * b.x;
        // Bit 1 stands for an edge that runs counterclockwise around the middle, bit 2 for a
        // clockwise one. Both together, 3, mean that a fan would fold over itself.
        turns |= area > 0 ? 1 : area < 0 ? 2 : 0;
    }
    if (turns != 3) {
        Vertex middle;
        // No point belongs to two outlines, so the first one gives each middle a key of its own.
        middle.indices = middleKeys + polygon.front();
        middle.vertices = center;
        middle.uvs = {0.5f, 0.5f};
        for (std::size_t i = 0; i < corners.size(); i++)
            add(corners[i], corners[(i + 1) % corners.size()], middle);
        return;
    }
    bool isCounterClockwise = false;
    std::vector<int> triangles = TriangulatorXY::Triangulate(outline, isCounterClockwise);
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        add(corners[std::size_t(triangles[i])], corners[std::size_t(triangles[i + 1])],
            corners[std::size_t(triangles[i + 2])]);
}

Ref<Mesh> MeshCutter::FinishMesh(MeshBuilder& side, int baseFaceCount) {
    int faces = side.FaceCount(0);
    // Each half is measured by itself: with a limit of 200, one of 500 faces is simplified and one
    // of 150 stays as it is.
    if (baseFaceCount > 0 && baseFaceCount < faces) {
        side.Simplify(0, baseFaceCount);
        Log::Information("Simplify " + std::to_string(faces) + " -> " + std::to_string(side.FaceCount(0)));
    }
    Ref<Mesh> mesh = side.GetMesh();
    mesh->SetName("V" + std::to_string(mesh->VertexCount()));
    return mesh;
}

Ref<SceneObject> MeshCutter::Cut(const Ref<SceneObject>& meshGameObj, const Plane& blade,
                                 const Ref<Material>& cutMat, int baseFaceCount) {
    MeshRenderer& renderer = meshGameObj->GetComponent<MeshRenderer>();
    auto [positive, negative] = Cut(renderer.GetMesh(), blade, baseFaceCount);
    // Up to here the object is untouched, so a plane that misses leaves it as it was.
    if (!negative) return nullptr;
    renderer.SetMesh(positive);
    std::vector<Ref<Material>> materials = renderer.OwnMaterials();
    // The cut faces are part 1, so their material must be second. An empty list grows to one null
    // entry here, which keeps that order.
    materials.resize(1);
    materials.push_back(cutMat);
    renderer.SetSharedMaterials(materials);

    const Ref<Transform>& place = meshGameObj->GetTransform();
    Ref<SceneObject> other = SceneObject::Create(meshGameObj->Name() + "(Right)", place->Parent());
    // Both meshes are still in the space of the source, so the same parent, pose and scale make
    // the halves fit together.
    other->GetTransform()->SetLocalPose(place->LocalPosition(), place->LocalRotation());
    other->GetTransform()->SetLocalScale(place->LocalScale());
    Ref<MeshRenderer> otherRenderer = other->AddComponent<MeshRenderer>();
    otherRenderer->SetMesh(negative);
    otherRenderer->SetSharedMaterials(materials);
    return other;
}

}  // namespace Zelk
