/*
 * Cuts meshes by planes and checks what becomes of both halves. The mesh builder comes first, as
 * it welds vertices and gathers triangles by submesh. A cut yields the half on the positive side
 * of the plane and then the negative one, or two nulls if the plane misses; submesh 1 of a half is
 * the cut face. On top of that come whole objects, separating everything below an object, and
 * meshes of random bytes. Random numbers start from a fixed seed, so a failure can be repeated.
 */
#include "zelk/geometry/MeshCutter.h"

#include <random>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/geometry/MeshBuilderUtil.h"
#include "zelk/geometry/MeshSeparator.h"
#include "zelk/geometry/fuzz/CheckCut.h"
#include "zelk/geometry/tests/MeshMeasures.h"

namespace Zelk {
namespace {

using Vertex = MeshBuilder::Vertex;

// The key tells which source vertex a corner comes from, and -1 stands for none. The tangent is
// given so that corners can differ in nothing else.
Vertex Corner(int key, Vector3 place, float tangent = 0) {
    Vertex corner;
    corner.indices = key;
    corner.vertices = place;
    corner.tangents = {tangent, 0, 0, 1};
    return corner;
}

TEST(MeshBuilder, WeldsByKeysAndThenByWhatIsThere) {
    for (bool areShared : {true, false}) {
        SCOPED_TRACE(areShared);
        // With keys, the two triangles share corners 1 and 2 as they are added, which makes 4
        // vertices. Without them there are 6, until the doubles are removed by comparing values.
        auto key = [&](int number) { return areShared ? number : -1; };
        MeshBuilder builder;
        builder.AddTriangle({Corner(key(0), {0, 0, 0}), Corner(key(1), {0, 1, 0}), Corner(key(2), {1, 0, 0})},
                            0, true);
        // Another tangent makes no other vertex.
        builder.AddTriangle(
            {Corner(key(2), {1, 0, 0}, 5), Corner(key(1), {0, 1, 0}), Corner(key(3), {1, 1, 0})}, 2, true);
        EXPECT_EQ(builder.VertCount(), areShared ? 4 : 6);
        builder.RemoveDoubles();
        EXPECT_EQ(builder.VertCount(), 4);
        Ref<Mesh> mesh = builder.GetMesh();
        // The triangles went into submeshes 0 and 2; the one between must exist and be empty, so
        // that the numbers of the parts stay the same.
        EXPECT_EQ(mesh->SubMeshCount(), 3);
        EXPECT_TRUE(mesh->Indices(1).empty());
        // Corner 3 opens the second triangle. Its vertex keeps the tangent of the corner that came
        // first, 0 and not 5.
        EXPECT_EQ(Corners(*mesh)[3], Vector3(1, 0, 0));
        EXPECT_EQ(mesh->Get(VertexAttribute::Tangent)[2].x, 0);
    }
}

TEST(MeshBuilder, PaintKeepsVerticesApart) {
    MeshBuilder builder;
    builder.isPainted = true;
    // Three triangles with all corners in one place give nine vertices that differ only in colour.
    // Welding leaves one for red 0 and one for red 1, but would leave a single one if colour did
    // not count.
    for (float red : {0.f, 1.f, 1.f}) {
        Vertex corner = Corner(-1, {});
        corner.colors = {red, 0, 0, 1};
        builder.AddTriangle({corner, corner, corner}, 0, false);
    }
    builder.RemoveDoubles();
    EXPECT_EQ(builder.VertCount(), 2);
    EXPECT_EQ(builder.GetMesh()->Get(VertexAttribute::Color)[1].x, 1);
}

// Each test gets its own fixture and so the same sequence of numbers, whichever tests ran before.
struct MeshCutterTest : FrameFixture {
    MeshCutter cutter;
    std::mt19937 random{1};
    float Number(float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); }
};

/// The solid that is left of a large cube after so many random cuts.
Ref<Mesh> MakeConvexSolid(MeshCutter& cutter, int cuts, auto number) {
    Ref<Mesh> solid = MeshBuilderUtil::CreateCube();
    for (int i = 0; i < cuts; i++) {
        Vector3 normal = Normalized(Vector3{number(-1, 1), number(-1, 1), number(-1, 1)});
        // A plane that misses gives no half, and the solid stays as it is for the next cut.
        if (Ref<Mesh> rest = cutter.Cut(solid, Plane{normal, number(0.1f, 0.6f)}).first) solid = rest;
    }
    return solid;
}

TEST_F(MeshCutterTest, HalvesAreClosedAndHaveTheVolumeOfTheWhole) {
    auto number = [&](float from, float to) { return Number(from, to); };
    for (int i = 0; i < 200; i++) {
        SCOPED_TRACE(i);
        // None to nine earlier cuts, so the solids range from the plain cube to bodies with many
        // faces.
        Ref<Mesh> solid = MakeConvexSolid(cutter, i % 10, number);
        Vector3 normal = Normalized(Vector3{number(-1, 1), number(-1, 1), number(-1, 1)});
        Plane blade{normal, number(-0.3f, 0.3f)};
        auto [positive, negative] = cutter.Cut(solid, blade);
        if (!positive) continue;
        // The two cut faces lie in the same place and face opposite ways, so their shares cancel
        // out and the sum must be the volume of the whole.
        EXPECT_NEAR(Volume(*positive) + Volume(*negative), Volume(*solid), 0.0001f);
        EXPECT_GT(Volume(*positive), -0.0001f);
        EXPECT_GT(Volume(*negative), -0.0001f);
        // Corners of the cut face lie on the blade itself, where rounding may put them on either
        // side, hence the small tolerance.
        for (Vector3 place : positive->Positions()) EXPECT_GT(blade.SignedDistance(place), -0.0001f);
        for (Vector3 place : negative->Positions()) EXPECT_LT(blade.SignedDistance(place), 0.0001f);
    }
}

TEST_F(MeshCutterTest, ABoxInTheMiddle) {
    for (Vector3 normal : {Vector3::Right(), Vector3::Up(), Vector3::Forward()}) {
        auto [positive, negative] = cutter.Cut(MeshBuilderUtil::CreateCube(), Plane{normal, 0});
        ASSERT_TRUE(positive && negative);
        EXPECT_TRUE(IsClosed(*positive));
        // The name of a half tells its number of vertices.
        EXPECT_EQ(positive->Name(), "V" + std::to_string(positive->VertexCount()));
        for (const Ref<Mesh>& half : {positive, negative}) {
            EXPECT_NEAR(Volume(*half), 0.5f, 0.0001f);
            std::vector<int> cap = half->Indices(1);
            std::vector<Vector4> normals = half->Get(VertexAttribute::Normal),
                                 uvs = half->Get(VertexAttribute::Uv0);
            // Starts beyond the range of the texture on both sides, so that the first corner
            // replaces both.
            Vector2 min{9, 9}, max{-9, -9};
            for (int corner : cap) {
                // A cut face looks out of its half. The positive half lies where the normal
                // points, so its face looks the other way.
                EXPECT_EQ(normals[std::size_t(corner)].Xyz(), half == positive ? -normal : normal);
                Vector4 uv = uvs[std::size_t(corner)];
                min = {std::min(min.x, uv.x), std::min(min.y, uv.y)};
                max = {std::max(max.x, uv.x), std::max(max.y, uv.y)};
            }
            // The texture lies flat on the cut face.
            EXPECT_TRUE(AreClose(min, Vector2{0, 0}) && AreClose(max, Vector2{1, 1}));
        }
    }
    // The cube reaches only 0.5 from its centre, so a blade at 0.6 touches nothing and gives no
    // halves.
    auto [positive, negative] = cutter.Cut(MeshBuilderUtil::CreateCube(), Plane{Vector3::Up(), 0.6f});
    EXPECT_FALSE(positive || negative);
}

/// Walls along a line of points, two metres high, open above and below. The second one comes first. Where
/// they meet, they differ in the last digits, as the walls of houses do, which the tool turns into place.
Ref<Mesh> MakeWalls(const std::vector<Vector2>& points, bool isClosed) {
    MeshBuilder builder;
    // A closed outline has as many walls as points, an open one has one fewer, as the last point
    // does not lead back to the first.
    std::size_t count = points.size() - !isClosed;
    for (std::size_t wall = 1; wall <= count; wall++) {
        // Starting at 1 puts the second wall first and the first one last: six closed points begin
        // their walls at 1, 2, 3, 4, 5, 0. The factor moves the start of a wall by a few last
        // digits away from the end of the one before.
        Vector2 a = points[wall % count] * 1.0000002f, b = points[(wall % count + 1) % points.size()];
        // Perpendicular to the wall, on the right when going from a to b. The outlines run
        // anticlockwise, so this points outwards.
        Vector3 normal = Normalized(Vector3{b.y - a.y, a.x - b.x, 0});
        Vertex corners[] = {Corner(-1, {a.x, a.y, -1}), Corner(-1, {b.x, b.y, -1}), Corner(-1, {b.x, b.y, 1}),
                            Corner(-1, {a.x, a.y, 1})};
        for (Vertex& corner : corners) corner.normals = normal;
        // Splits the wall into the triangles 0, 1, 2 and 0, 2, 3.
        for (int last : {2, 3}) {
            MeshBuilder::TriangleVertices triangle{corners[0], corners[last - 1], corners[last]};
            triangle.FlipFaceIfBackFace();
            builder.AddTriangle(triangle, 0, true);
        }
    }
    return builder.GetMesh();
}

TEST_F(MeshCutterTest, CutFacesFillTheirOutlines) {
    // The hollow outline is 3 * 1 plus 1 * 2. The second consists of two unit squares that meet
    // only in the point (1, 1), which the outline passes twice. The open one lacks its side of
    // length 3 at y = 0, and the cut face must be closed there to reach 3 * 1.
    struct {
        const char* name;
        std::vector<Vector2> points;
        bool isClosed;
        float area;
    } const walls[] = {
        {"hollow", {{0, 0}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}}, true, 5},
        {"touching itself", {{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}, {0, 1}}, true, 2},
        // As the frame of a window before its wall.
        {"open", {{3, 0}, {3, 1}, {0, 1}, {0, 0}}, false, 3},
    };
    for (const auto& wall : walls) {
        SCOPED_TRACE(wall.name);
        // The walls go from z = -1 to 1, so this blade cuts them halfway up.
        Ref<Mesh> half =
            cutter.Cut(MakeWalls(wall.points, wall.isClosed), Plane{Vector3::Forward(), 0}).first;
        std::vector<Vector3> places = half->Positions();
        std::vector<int> cap = half->Indices(1);
        float area = 0;
        for (std::size_t i = 0; i < cap.size(); i += 3)
            area += MeshCutter::CaclArea(places[std::size_t(cap[i])], places[std::size_t(cap[i + 1])],
                                         places[std::size_t(cap[i + 2])]);
        EXPECT_NEAR(area, wall.area, 0.0001f);
    }
}

TEST_F(MeshCutterTest, FewerTriangles) {
    Ref<Mesh> ball = New<Mesh>();
    MeshBuilderUtil::CreateSphere(*ball, 1, 4);
    // A limit far above what the ball has, so this half keeps its triangles. The ball has 20 * 256
    // = 5120, about half of them on this side.
    auto [full, other] = cutter.Cut(ball, Plane{Vector3::Up(), 0.1f}, 100000);
    EXPECT_GT(full->Indices(0).size(), 2500u * 3);
    auto [few, rest] = cutter.Cut(ball, Plane{Vector3::Up(), 0.1f}, 500);
    // The limit of 500 is an aim rather than an exact bound, so up to 600 are let through.
    EXPECT_LT(few->Indices(0).size(), 600u * 3);
    EXPECT_LT(few->VertexCount(), full->VertexCount());
    EXPECT_NEAR(Volume(*few), Volume(*full), 0.1f);
}

TEST_F(MeshCutterTest, AnObjectLosesItsLowerHalf) {
    Ref<SceneObject> shelf = SceneObject::Create("Shelf"),
                     box = SceneObject::Create("Box", shelf->GetTransform());
    // With a scale of 2 the box reaches from y = 4 to 6.
    box->GetTransform()->SetPosition({0, 5, 0});
    box->GetTransform()->SetLocalScale({2, 2, 2});
    Ref<MeshRenderer> renderer = box->AddComponent<MeshRenderer>();
    Ref<Mesh> whole = MeshBuilderUtil::CreateCube();
    renderer->SetMesh(whole);
    Ref<Material> wood = New<Material>(Ref<Shader>());

    // The plane is given by a point and a normal in the world and turned into the space of the
    // box. At y = 9 it passes above, so nothing is returned and the renderer keeps its mesh.
    EXPECT_FALSE(cutter.Cut(box, MeshCutter::CalcPlane(box->GetTransform(), {0, 9, 0}, Vector3::Up()), wood));
    EXPECT_EQ(renderer->GetMesh(), whole);

    Ref<SceneObject> lower =
        cutter.Cut(box, MeshCutter::CalcPlane(box->GetTransform(), {0, 5.5f, 0}, Vector3::Up()), wood);
    ASSERT_TRUE(lower);
    // The box itself keeps the upper part from 5.5 to 6. The lower part, from 4 to 5.5, becomes a
    // new object beside it, under the same parent.
    EXPECT_EQ(lower->Name(), "Box(Right)");
    EXPECT_EQ(lower->GetTransform()->Parent(), shelf->GetTransform());
    EXPECT_NEAR(renderer->WorldBounds().Min().y, 5.5f, 0.0001f);
    MeshRenderer& lowerRenderer = lower->GetComponent<MeshRenderer>();
    EXPECT_NEAR(lowerRenderer.WorldBounds().Max().y, 5.5f, 0.0001f);
    EXPECT_NEAR(lowerRenderer.WorldBounds().Min().y, 4, 0.0001f);
    // The material of the cut goes to place 1, matching the submesh of the cut face.
    EXPECT_EQ(lowerRenderer.SharedMaterials().at(1), wood);
}

TEST_F(MeshCutterTest, SeparatesAllBelowAnObject) {
    Ref<SceneObject> shelf = SceneObject::Create("Shelf"), plane = SceneObject::Create("Plane");
    for (float height : {0.f, 1.f, 5.f}) {
        Ref<SceneObject> box = SceneObject::Create("Box", shelf->GetTransform());
        box->GetTransform()->SetLocalPosition({0, height, 0});
        box->GetTransform()->SetLocalScale({1, 2, 1});
        box->AddComponent<MeshRenderer>()->SetMesh(MeshBuilderUtil::CreateCube());
    }
    // One that cannot be cut does not keep the others from it.
    Ref<Mesh> bare = New<Mesh>("Bare");
    // It has positions but no normals or texture coordinates, and the plane at 0.5 does pass
    // through it.
    bare->Set(VertexAttribute::Position, std::vector<Vector3>{{0, 0, 0}, {0, 2, 0}, {1, 0, 0}});
    bare->SetTriangles(std::vector<int>{0, 1, 2});
    shelf->AddComponent<MeshRenderer>()->SetMesh(bare);
    Log::Listener quiet([](const Log::Entry&) {});

    Ref<MeshSeparator> separator = shelf->AddComponent<MeshSeparator>();
    separator->target = plane->GetTransform();
    separator->mat = New<Material>(Ref<Shader>());
    plane->GetTransform()->SetPosition({0, 0.5f, 0});
    std::vector<Ref<SceneObject>> halves = separator->Separate();
    // The boxes reach from -1 to 1, from 0 to 2 and from 4 to 6. The plane at 0.5 cuts the first
    // two and misses the third.
    ASSERT_EQ(halves.size(), 2u);
    for (const Ref<SceneObject>& half : halves) {
        MeshRenderer& renderer = half->GetComponent<MeshRenderer>();
        EXPECT_NEAR(renderer.WorldBounds().Max().y, 0.5f, 0.0001f);
        EXPECT_EQ(renderer.SharedMaterials().at(1), separator->mat);
        // Here a half becomes a child of the object it was cut from, which keeps its full size,
        // unlike in the test above.
        const Ref<Transform>& whole = half->GetTransform()->Parent();
        EXPECT_EQ(whole->GetSceneObject()->GetComponent<MeshRenderer>().WorldBounds().Size(),
                  Vector3(1, 2, 1));
    }
}

TEST_F(MeshCutterTest, TakesAnyMesh) {
    for (int i = 0; i < 1000; i++) {
        // Up to 299 bytes, which may also be none at all.
        std::vector<std::uint8_t> bytes(random() % 300);
        for (std::uint8_t& byte : bytes) byte = std::uint8_t(random());
        const char* fault = CheckCut(bytes.data(), bytes.size());
        // Null means that no fault was found. The text after the check is put together only on
        // failure, so a null is never printed.
        ASSERT_EQ(fault, nullptr) << fault << " in mesh " << i;
    }
    Ref<Mesh> bare = New<Mesh>("Bare");
    bare->Set(VertexAttribute::Position, std::vector<Vector3>{{}, {0, 1, 0}, {1, 0, 0}});
    // A mesh with positions alone must be refused with an error that callers can catch.
    EXPECT_THROW(cutter.Cut(bare, {}), IndexOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
