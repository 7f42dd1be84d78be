/*
 * Builds cones, spheres, eggs, boxes, planes and discs from formulas. Cones, spheres and eggs list
 * vertices with their normals and texture coordinates and end in Finish, which applies the pivot
 * and may turn them inside out; the box and the plain circle fill the mesh directly. The planes
 * and the ringed disc leave normals and tangents to FinishFlat. Triangles find their corners by
 * counting, so they depend on the order in which vertices were added.
 */
#include "zelk/geometry/MeshBuilderUtil.h"

namespace Zelk {
namespace {

using Plane = MeshBuilderUtil::Plane;
using Index = std::uint16_t;

void Finish(Mesh& mesh, MeshBuilderUtil::Vertices& vertices, MeshBuilderUtil::Triangles& triangles,
            Vector3 size, Vector3 pivot, bool invert) {
    MeshBuilderUtil::ApplyPivot(vertices, pivot, size);
    if (invert) MeshBuilderUtil::Invert(triangles);
    FillMesh(mesh, vertices, triangles);
}

/// What lies on one plane gets its normals and tangents from its triangles.
template <class Uv>
void FinishFlat(Mesh& mesh, const std::vector<Vector3>& positions, const std::vector<Uv>& uvs,
                const std::vector<int>& triangles) {
    mesh.Clear();
    mesh.Set(VertexAttribute::Position, positions);
    mesh.Set(VertexAttribute::Uv0, uvs);
    mesh.SetTriangles(triangles);
    mesh.RecalculateNormals();
    mesh.RecalculateTangents();
    mesh.RecalculateBounds();
}

/// Triangles that reach across the edge of the texture get corners of their own beyond it.
void RepairSeam(MeshBuilderUtil::Vertices& vertices, Triangle<Index>& face) {
    auto u = [&](Index corner) { return vertices.Values[corner].uv.x; };
    auto copy = [&](Index& corner, float shift) {
        PNTVertex vertex = vertices.Values[corner];
        vertex.uv.x += shift;
        corner = Index(vertices.Count());
        vertices.Add(vertex);
    };
    // Corners more than half a texture apart lie on different sides of the seam. If both others
    // are far from the first, it is the odd one out: u of 0.05, 0.95 and 0.9 moves it to 1.05.
    // With 0.95, 0.05 and 0.9 only the second moves, to 1.05.
    float toB = u(face._1) - u(face._0), toC = u(face._2) - u(face._0);
    bool crossesB = std::abs(toB) > 0.5f, crossesC = std::abs(toC) > 0.5f;
    if (crossesB && crossesC)
        copy(face._0, toB > 0 ? 1 : -1);
    else if (crossesB)
        copy(face._1, toB < 0 ? 1 : -1);
    else if (crossesC)
        copy(face._2, toC < 0 ? 1 : -1);
}

}  // namespace

void MeshBuilderUtil::CreateCone(Mesh& mesh, float height, float topRadius, float bottomRadius, int nbSides,
                                 int nbHeightSeg, Vector3 pivot, bool invert) {
    // Rows are rings of vertices with the top and bottom ones included, so nbHeightSeg 0 gives 2
    // rows and one band of wall, and 1 gives two bands.
    int sides = std::max(nbSides, 0), rows = std::max(nbHeightSeg, 0) + 2;
    Vertices vertices((sides + 1) * (rows + 2));
    Triangles triangles(sides * 2 * rows);
    auto direction = [&](int side) {
        // Starts an eighth of a turn on, so that four sides stand square to the axes.
        float angle = float(side) / float(sides) * 2 * pi + pi / 4;
        return Vector2{std::cos(angle), std::sin(angle)};
    };

    auto addCap = [&](float y, float radius, float normal) {
        vertices.Add({{0, y, 0}, {0, normal, 0}, {0.5f, 0.5f}});
        for (int i = 0; i < sides; i++) {
            Vector2 to = direction(i);
            vertices.Add(
                {{to.x * radius, y, to.y * radius}, {0, normal, 0}, to * 0.5f + Vector2{0.5f, 0.5f}});
        }
    };
    // The bottom has to come first: its centre is vertex 0, the centre of the top is sides + 1,
    // and the wall begins at 2 * sides + 2.
    addCap(-height / 2, bottomRadius, -1);
    addCap(height / 2, topRadius, 1);
    // The last column stands where the first one does, at the other edge of the texture.
    for (int i = 0; i <= sides && sides > 0; i++) {
        Vector2 to = direction(i);
        for (int row = 0; row < rows; row++) {
            float down = float(row) / float(rows - 1), radius = Mix(topRadius, bottomRadius, down);
            vertices.Add({{to.x * radius, height / 2 - height * down, to.y * radius},
                          {to.x, 0, to.y},
                          {float(i) / float(sides), 1 - down}});
        }
    }

    auto add = [&](int a, int b, int c) { triangles.Add({Index(a), Index(b), Index(c)}); };
    int top = sides + 1;
    // The remainder closes the ring: with 4 sides the last triangle is 0, 4, 1.
    for (int i = 1; i <= sides; i++) add(0, i, i % sides + 1);
    for (int i = 1; i <= sides; i++) add(top + i % sides + 1, top + i, top);
    for (int side = 0; side < sides; side++)
        for (int row = 0; row + 1 < rows; row++) {
            // The wall is stored column by column from the top, so + 1 goes down and + rows goes
            // to the next side. With 4 sides and 3 rows, side 1 and row 1 give 10 + 3 + 1 = 14,
            // and next is 17.
            int here = 2 * sides + 2 + side * rows + row, next = here + rows;
            add(next, here + 1, here);
            add(next + 1, here + 1, next);
        }
    float width = 2 * std::max(topRadius, bottomRadius);
    Finish(mesh, vertices, triangles, {width, height, width}, pivot, invert);
}

std::uint16_t MeshBuilderUtil::GetMiddlePoint(Index p1, Index p2, Vertices& vertices,
                                              MiddlePoints& middlePointIndexCache, float radius) {
    // Neighbouring triangles name the ends of their common edge in opposite order. Sorting them
    // lets both find the same vertex, so the edge is split only once.
    auto [found, isNew] = middlePointIndexCache.try_emplace(std::minmax(p1, p2), Index(vertices.Count()));
    if (isNew) {
        // The middle of an edge lies inside the sphere and is pushed out to the radius.
        vertices.Value.pos = Normalized((vertices.Values[p1].pos + vertices.Values[p2].pos) / 2) * radius;
        vertices.Add();
    }
    return found->second;
}

void MeshBuilderUtil::CreateSphere(Vertices& vertices, Triangles& faces, float radius, int detail) {
    // The corners of an icosahedron; s * s + t * t is 1, which puts them on the unit sphere.
    constexpr float s = 0.5257311f, t = 0.8506508f;
    constexpr Vector3 corners[] = {{-s, t, 0},  {s, t, 0},  {-s, -t, 0}, {s, -t, 0}, {0, -s, t},  {0, s, t},
                                   {0, -s, -t}, {0, s, -t}, {t, 0, -s},  {t, 0, s},  {-t, 0, -s}, {-t, 0, s}};
    constexpr Index sides[][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                  {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                  {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                  {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
    vertices = Vertices(64);
    faces = Triangles(64);
    for (Vector3 corner : corners) vertices.Add({corner * radius, {}, {}});
    for (const Index(&side)[3] : sides) faces.Add({side[0], side[1], side[2]});

    MiddlePoints known;
    auto middle = [&](Index a, Index b) { return GetMiddlePoint(a, b, vertices, known, radius); };
    // Each round cuts a triangle into four, three at its corners and one between the middles. Two
    // rounds turn 20 faces and 12 vertices into 320 and 162. Indices have 16 bits, so detail can
    // be 6 at most, with 40,962 vertices before the seam.
    for (int i = 0; i < detail; i++) {
        Triangles smaller(faces.Count() * 4);
        for (auto [p1, p2, p3] : faces.Values) {
            Index a = middle(p1, p2), b = middle(p2, p3), c = middle(p3, p1);
            smaller.Add({p1, a, c});
            smaller.Add({p2, b, a});
            smaller.Add({p3, c, b});
            smaller.Add({a, b, c});
        }
        faces = std::move(smaller);
    }

    for (PNTVertex& vertex : vertices.Values) {
        Vector3 n = vertex.normal = Normalized(vertex.pos);
        // u goes around the y axis: (0, 0, 1) gets 0.5, (1, 0, 0) gets 0.25, and the seam is at
        // the back. v is 1 at the top and 0 at the bottom. Rounding may take y just past 1, where
        // acos yields NaN, hence the clamp.
        vertex.uv = {0.5f - std::atan2(n.x, n.z) / (2 * pi), 1 - std::acos(std::clamp(n.y, -1.f, 1.f)) / pi};
    }
    // Compares texture coordinates and adds vertices, so it must wait until the loop above is
    // done.
    for (Triangle<Index>& face : faces.Values) RepairSeam(vertices, face);
}

void MeshBuilderUtil::CreateSphere(Mesh& mesh, float radius, int detail, Vector3 pivot, bool invert) {
    Vertices vertices;
    Triangles faces;
    CreateSphere(vertices, faces, radius, detail);
    Finish(mesh, vertices, faces, Vector3::One() * (2 * radius), pivot, invert);
}

void MeshBuilderUtil::CreateEggshell(Mesh& mesh, float radius, int detail, float factorA, float factorB,
                                     Vector3 pivot, bool invert) {
    Vertices vertices;
    Triangles faces;
    CreateSphere(vertices, faces, 1, detail);
    for (PNTVertex& vertex : vertices.Values) {
        Vector3 at = vertex.pos;
        float angle = std::acos(std::clamp(at.x, -1.f, 1.f));
        // The sphere has radius 1, so x is the cosine of the angle. The sine narrows the shape
        // towards both ends, and factorB makes one end fuller: with factors 0.8 and 0.2, x = 0.5
        // gives 0.9 * 0.87 = 0.78, but x = -0.5 gives 0.7 * 0.87 = 0.61. Factors 1 and 0 leave a
        // sphere.
        float thickness = (std::cos(angle) * factorB + factorA) * std::sin(angle);
        Vector2 aside = Normalized(Vector2{at.y, at.z}) * thickness;
        vertex.pos = Vector3{at.x, aside.x, aside.y} * radius;
    }
    Finish(mesh, vertices, faces, Vector3::One() * (2 * radius), pivot, invert);
}

void MeshBuilderUtil::CreateCube(Mesh& mesh, Vector3 size) {
    struct Face {
        Vector3 normal;
        Vector3 corners[4];
    };
    constexpr Face faces[] = {
        {{0, -1, 0}, {{-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}}},
        {{-1, 0, 0}, {{-1, 1, -1}, {-1, 1, 1}, {-1, -1, 1}, {-1, -1, -1}}},
        {{0, 0, 1}, {{-1, 1, 1}, {1, 1, 1}, {1, -1, 1}, {-1, -1, 1}}},
        {{0, 0, -1}, {{1, 1, -1}, {-1, 1, -1}, {-1, -1, -1}, {1, -1, -1}}},
        {{1, 0, 0}, {{1, 1, 1}, {1, 1, -1}, {1, -1, -1}, {1, -1, 1}}},
        {{0, 1, 0}, {{-1, 1, -1}, {1, 1, -1}, {1, 1, 1}, {-1, 1, 1}}},
    };
    constexpr Vector2 uvs[] = {{1, 1}, {0, 1}, {0, 0}, {1, 0}};
    // Faces share no corners, because each needs its own normal and the whole texture: 6 * 4 = 24.
    Vertices vertices(24);
    Triangles triangles(12);
    for (const Face& face : faces) {
        Index first = Index(vertices.Count());
        for (int i = 0; i < 4; i++) vertices.Add({face.corners[i] * size / 2, face.normal, uvs[i]});
        triangles.Add({Index(first + 3), Index(first + 1), first});
        triangles.Add({Index(first + 3), Index(first + 2), Index(first + 1)});
    }
    FillMesh(mesh, vertices, triangles);
}

Ref<Mesh> MeshBuilderUtil::CreateCube() {
    Ref<Mesh> mesh = New<Mesh>("Box");
    CreateCube(*mesh, Vector3::One());
    return mesh;
}

Ref<Mesh> MeshBuilderUtil::CreatePlaneXYSplitY(float width, float height, int splitN, Plane plane) {
    std::vector<Vector3> positions;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    // Makes two sheets in the same place that face opposite ways, as the second starts from the
    // other edge. The first shows the right half of the texture, the second the left. With shared
    // vertices their opposite normals would cancel out.
    for (float side : {-1.f, 1.f}) {
        int first = int(positions.size());
        for (int i = 0; i <= splitN; i++) {
            float up = float(i) / float(splitN), y = (up - 0.5f) * height;
            positions.push_back(Vec3({side * width / 2, y}, plane));
            uvs.push_back({side < 0 ? 1.f : 0.f, up});
            positions.push_back(Vec3({-side * width / 2, y}, plane));
            uvs.push_back({0.5f, up});
        }
        // Vertices come in pairs, one at each edge, and a step spans two pairs. splitN must be at
        // least 1, as the heights are divided by it.
        for (int i = first; i < first + 2 * splitN; i += 2)
            triangles.insert(triangles.end(), {i, i + 1, i + 2, i + 1, i + 3, i + 2});
    }
    Ref<Mesh> mesh = New<Mesh>("PlaneSplitY");
    FinishFlat(*mesh, positions, uvs, triangles);
    return mesh;
}

void MeshBuilderUtil::CreatePlane(Mesh& mesh, float width, float height, int splitX, int splitY,
                                  Plane plane) {
    std::vector<Vector3> positions;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    for (int y = 0; y <= splitY; y++)
        for (int x = 0; x <= splitX; x++) {
            Vector2 uv{float(x) / float(splitX), float(y) / float(splitY)};
            positions.push_back(Vec3({(uv.x - 0.5f) * width, (uv.y - 0.5f) * height}, plane));
            uvs.push_back(uv);
        }
    for (int y = 0; y < splitY; y++)
        for (int x = 0; x < splitX; x++) {
            // A row has splitX + 1 vertices. With splitX 2, the cell at x = 1, y = 0 has here 1
            // and above 4, which gives 1, 4, 2 and 2, 4, 5.
            int here = y * (splitX + 1) + x, above = here + splitX + 1;
            triangles.insert(triangles.end(), {here, above, here + 1, here + 1, above, above + 1});
        }
    FinishFlat(mesh, positions, uvs, triangles);
}

void MeshBuilderUtil::CreateTriCircle(Mesh& mesh, float radius, int renderdiv, Plane plane) {
    // Ring n gets sectors * n points, so triangles stay about equally large from centre to rim. A
    // renderdiv of 2 makes rings of 3 and 6 points and 12 triangles.
    int sectors = renderdiv < 15 ? 3 : renderdiv / 5;
    std::vector<Vector3> positions{{0, 0, 0}};
    std::vector<Vector3> uvs{{0.5f, 0.5f, 0}};
    std::vector<int> triangles;
    int inner = 0, innerCount = 1;
    for (int ring = 1; ring <= renderdiv; ring++) {
        int outer = int(positions.size()), outerCount = sectors * ring;
        float share = float(ring) / float(renderdiv);
        for (int i = 0; i < outerCount; i++) {
            float angle = 2 * pi / float(outerCount) * float(i);
            Vector2 to = Vector2{std::cos(angle), std::sin(angle)} * share;
            positions.push_back(Vec3(to * radius, plane));
            uvs.push_back({to.x / 2 + 0.5f, to.y / 2 + 0.5f, share});
        }
        // In each sector the outer ring has one step more than the inner one.
        for (int i = 1; i <= outerCount; i++) {
            int here = outer + i % outerCount, before = outer + i - 1, sector = (i - 1) / ring;
            // Taking off the sector allows for the steps that the inner ring lacks. In ring 2 of 3
            // sectors, inner is 1 and outer is 4: i = 3 is in sector 1, so below is 1 + 1 = 2, and
            // the triangles are 2, 7, 6 and 2, 3, 7. The remainders lead the last step back to the
            // start.
            int below = inner + (i - 1 - sector) % innerCount;
            triangles.insert(triangles.end(), {below, here, before});
            if (ring > 1 && i % ring != 0)
                triangles.insert(triangles.end(), {below, inner + (i - sector) % innerCount, here});
        }
        inner = outer;
        innerCount = outerCount;
    }
    FinishFlat(mesh, positions, uvs, triangles);
}

void MeshBuilderUtil::CreateCircle(Mesh& mesh, float radius, int detail) {
    Vertices vertices(detail);
    Triangles triangles(detail);
    vertices.Add({{}, Vector3::Forward(), {0.5f, 0.5f}});
    // detail counts the centre too: 9 gives a rim of eight corners.
    int corners = detail - 1;
    for (int i = 0; i < corners; i++) {
        float angle = 2 * pi * float(i) / float(corners);
        Vector2 to{std::sin(angle), std::cos(angle)};
        vertices.Add(
            {{to.x * radius, to.y * radius, 0}, Vector3::Forward(), to * 0.5f + Vector2{0.5f, 0.5f}});
    }
    for (int i = 1; i <= corners; i++) triangles.Add({0, Index(i % corners + 1), Index(i)});
    FillMesh(mesh, vertices, triangles);
}

}  // namespace Zelk
