/*
 * Builds meshes of many shapes and measures them instead of comparing them vertex by vertex:
 * counts, volume, area, bounds, normals and the winding of triangles. Further tests follow builder
 * components through their life, from the frame that makes the mesh, over handing it to renderer
 * and collider, to its end together with the builder. The measures for closed bodies and volumes
 * are shared with the tests of the mesh cutter.
 */
#include "zelk/geometry/MeshBuilders.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/physics/MeshCollider.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/geometry/MeshBuilderUtil.h"
#include "zelk/geometry/PointsBuilder.h"
#include "zelk/geometry/VerticesBuilder.h"
#include "zelk/geometry/tests/MeshMeasures.h"

namespace Zelk {
namespace {

using MeshBuildersTest = FrameFixture;
using Util = MeshBuilderUtil;

TEST_F(MeshBuildersTest, BodiesAreClosedAndHaveTheirSize) {
    // The cylinder's count is 130 for two ends of 65, plus rows of 65 around the side: five rows
    // for three splits, two for none as in the cone. Volumes are a little below those of round
    // bodies, because 64 flat sides enclose less: 6.27 instead of 6.283 for the cylinder.
    struct {
        const char* name;
        void (*make)(Mesh& mesh);
        int vertices;  // 0 for those that depend on the seam of the texture.
        float volume;
        Vector3 size;
    } const bodies[] = {
        {"cube", [](Mesh& mesh) { Util::CreateCube(mesh, {1, 2, 3}); }, 24, 6, {1, 2, 3}},
        {"cylinder",
         [](Mesh& mesh) { Util::CreateCylinder(mesh, 2, 1, 64, 3); },
         130 + 65 * 5,
         6.27f,
         {2, 2, 2}},
        {"cone",
         [](Mesh& mesh) { Util::CreateCone(mesh, 3, 0.1f, 1, 64, 0); },
         130 + 65 * 2,
         3.48f,
         {2, 3, 2}},
        {"sphere", [](Mesh& mesh) { Util::CreateSphere(mesh, 1, 4); }, 0, 4.18f, {2, 2, 2}},
        {"egg", [](Mesh& mesh) { Util::CreateEggshell(mesh, 1, 4, 1, 0); }, 0, 4.18f, {2, 2, 2}},
    };
    for (const auto& body : bodies) {
        SCOPED_TRACE(body.name);
        Ref<Mesh> mesh = New<Mesh>();
        body.make(*mesh);
        if (body.vertices) EXPECT_EQ(mesh->VertexCount(), body.vertices);
        // Checked before the volume, which has a meaning only for a closed surface.
        EXPECT_TRUE(IsClosed(*mesh));
        EXPECT_NEAR(Volume(*mesh), body.volume, 0.02f);
        EXPECT_NEAR(Distance(mesh->GetBounds().Size(), body.size), 0, 0.01f);
        std::vector<Vector4> normals = mesh->Get(VertexAttribute::Normal);
        for (Vector4 normal : normals) EXPECT_NEAR(Length(normal.Xyz()), 1, 0.001f);
    }
}

TEST_F(MeshBuildersTest, PivotAndInsideOut) {
    Ref<Mesh> mesh = New<Mesh>();
    // The pivot is a fraction of the size and becomes the origin. With a size of 2 the centre lies
    // at (0.5 - pivot) * 2, which is (1, 0, -1). Turned inside out, the volume is negative.
    Util::CreateSphere(*mesh, 1, 2, {0, 0.5f, 1}, true);
    EXPECT_LT(Volume(*mesh), 0);
    EXPECT_NEAR(Distance(mesh->GetBounds().center, Vector3{1, 0, -1}), 0, 0.05f);
}

TEST_F(MeshBuildersTest, TexturesGoAroundASphereWithoutAGap) {
    Ref<Mesh> mesh = New<Mesh>();
    Util::CreateSphere(*mesh, 1, 1);
    // One split turns the 20 faces of an icosahedron into 80. These would need 42 vertices, and
    // the seam of the texture needs some of them twice.
    EXPECT_EQ(mesh->Indices().size(), 80u * 3);
    EXPECT_GT(mesh->VertexCount(), 42);
    std::vector<Vector4> uvs = mesh->Get(VertexAttribute::Uv0);
    std::vector<int> corners = mesh->Indices();
    // Compares each corner with the first of its triangle, so corner 5 with corner 3. A triangle
    // that ran back over the seam would span more than half of the texture.
    for (std::size_t i = 0; i < corners.size(); i++)
        EXPECT_LE(std::abs(uvs[std::size_t(corners[i])].x - uvs[std::size_t(corners[i - i % 3])].x), 0.5f);
}

TEST_F(MeshBuildersTest, FlatThingsCoverTheirArea) {
    // The plane has 5 * 6 vertices and 4 * 5 * 2 triangles. The strip of 2 by 3 counts 12 for its
    // area because it has both sides. With 2 rings, ring k has 3k points, so 1 + 3 + 6 = 10
    // vertices and a hexagon as outline; with 20 rings it has 4k, so 1 + 4 * 210. The disc is a
    // centre and 64 points around it.
    struct {
        const char* name;
        Ref<Mesh> (*make)();
        int vertices, triangles;
        float area;
    } const things[] = {
        {"plane",
         [] {
             Ref<Mesh> mesh = New<Mesh>();
             Util::CreatePlane(*mesh, 2, 3, 4, 5, Util::Plane::XZ);
             return mesh;
         },
         30, 40, 6},
        {"strip", [] { return Util::CreatePlaneXYSplitY(2, 3, 4); }, 20, 16, 12},
        {"few rings",
         [] {
             Ref<Mesh> mesh = New<Mesh>();
             Util::CreateTriCircle(*mesh, 1, 2);
             return mesh;
         },
         10, 12, 2.598f},
        {"many rings",
         [] {
             Ref<Mesh> mesh = New<Mesh>();
             Util::CreateTriCircle(*mesh, 1, 20);
             return mesh;
         },
         1 + 4 * 210, 4 * 400, 3.138f},
        {"disc",
         [] {
             Ref<Mesh> mesh = New<Mesh>();
             Util::CreateCircle(*mesh, 1, 65);
             return mesh;
         },
         65, 64, 3.136f},
    };
    for (const auto& thing : things) {
        SCOPED_TRACE(thing.name);
        Ref<Mesh> mesh = thing.make();
        EXPECT_EQ(mesh->VertexCount(), thing.vertices);
        std::vector<Vector3> at = mesh->Positions();
        std::vector<int> corners = mesh->Indices();
        EXPECT_EQ(corners.size(), std::size_t(thing.triangles) * 3);
        float area = 0;
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            Vector3 a = at[std::size_t(corners[i])];
            // Half the length of the cross product is the area of a triangle, whichever way it
            // faces.
            area +=
                Length(Cross(at[std::size_t(corners[i + 1])] - a, at[std::size_t(corners[i + 2])] - a)) / 2;
        }
        EXPECT_NEAR(area, thing.area, 0.01f);
    }
}

TEST_F(MeshBuildersTest, ALyingDiscFacesUp) {
    Ref<SceneObject> object = SceneObject::Create("Disc");
    object->AddComponent<MeshRenderer>();
    Ref<TriCircleXZMeshBuilder> disc = object->AddComponent<TriCircleXZMeshBuilder>();
    // The builder makes its mesh in the course of a frame, so one has to pass first.
    Step();
    Ref<Mesh> mesh = disc->GetMesh();
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetBounds().Size().y, 0);
    for (Vector4 normal : mesh->Get(VertexAttribute::Normal)) EXPECT_NEAR(normal.y, 1, 0.001f);
    std::vector<Vector3> at = mesh->Positions();
    std::vector<int> corners = mesh->Indices();
    EXPECT_FALSE(corners.empty());
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        Vector3 a = at[std::size_t(corners[i])];
        // The stored normals say nothing of the order of corners, so the winding is checked on its
        // own.
        EXPECT_GT(Cross(at[std::size_t(corners[i + 1])] - a, at[std::size_t(corners[i + 2])] - a).y, 0);
    }
}

TEST_F(MeshBuildersTest, RefusesMoreVerticesThanItsIndicesCanName) {
    // Counted as for the cylinder above, this makes 2 * 1001 + 1001 * 102 = 104104 vertices, which
    // must end in an error and not in indices that wrap around.
    EXPECT_THROW(Util::CreateCylinder(*New<Mesh>(), 1, 1, 1000, 100), ArgumentOutOfRangeError);
}

TEST_F(MeshBuildersTest, GivesItsMeshToRendererAndCollider) {
    Ref<SceneObject> object = SceneObject::Create("Box");
    Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    Ref<MeshCollider> collider = object->AddComponent<MeshCollider>();
    Ref<CubeMeshBuilder> builder = object->AddComponent<CubeMeshBuilder>();
    builder->Size = {1, 2, 3};
    Step();
    Ref<Mesh> mesh = renderer->GetMesh();
    ASSERT_TRUE(mesh);
    EXPECT_EQ(builder->GetMesh(), mesh);
    EXPECT_EQ(mesh->Name(), "CubeMeshBuilder");
    EXPECT_EQ(mesh->GetBounds().Size(), Vector3(1, 2, 3));
    Ref<CollisionMesh> surface = collider->Mesh();
    EXPECT_TRUE(surface);
    // Making the mesh again with the same size must keep the collision surface.
    builder->CreateMesh();
    EXPECT_EQ(collider->Mesh(), surface);

    builder->Size = {4, 4, 4};
    builder->Validate();
    // A new size refills the same mesh, so the renderer's reference stays good, while the collider
    // needs another surface.
    EXPECT_EQ(renderer->GetMesh(), mesh);
    EXPECT_EQ(mesh->GetBounds().Size(), Vector3(4, 4, 4));
    EXPECT_NE(collider->Mesh(), surface);

    // The mesh belongs to the builder and goes with it. A reference that is still held then
    // compares equal to null, and the collider gives up its surface.
    DestroyNow(builder);
    EXPECT_EQ(mesh, nullptr);
    EXPECT_EQ(collider->Mesh(), nullptr);
}

TEST_F(MeshBuildersTest, UntilItHasMadeAMeshItGivesTheOneThatIsThere) {
    Ref<SceneObject> object = SceneObject::Create("Slope");
    Ref<CubeMeshBuilder> builder = object->AddComponent<CubeMeshBuilder>();
    EXPECT_EQ(builder->GetMesh(), nullptr);
    const Vector3 corners[] = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    const int triangle[] = {0, 1, 2};
    object->AddComponent<MeshCollider>()->SetMesh(corners, triangle);
    // Without a renderer, the builder makes a mesh from the triangles of the collider.
    EXPECT_THAT(builder->GetMesh()->Positions(), testing::ElementsAreArray(corners));
    EXPECT_THAT(builder->GetMesh()->Indices(), testing::ElementsAreArray(triangle));
    // A renderer takes precedence over the collider even while it has no mesh, so the answer is
    // null again.
    object->AddComponent<MeshRenderer>();
    EXPECT_EQ(builder->GetMesh(), nullptr) << "nothing is to be seen";
}

TEST_F(MeshBuildersTest, CornersMayComeOneByOne) {
    VerticesBuilder<PNTVertex> vertices;
    for (int i = 0; i < 3; i++) vertices.Add();
    IndicesBuilder<std::uint32_t> corners;
    // An order other than 0, 1, 2 shows that the corners are kept as they were added.
    for (std::uint32_t corner : {2, 0, 1}) corners.Add(corner);
    Ref<Mesh> mesh = New<Mesh>();
    FillMesh(*mesh, vertices, corners);
    EXPECT_THAT(mesh->Indices(), testing::ElementsAre(2, 0, 1));
}

TEST_F(MeshBuildersTest, PointsFollowTheirObject) {
    Ref<PointsBuilder> builder = SceneObject::Create("Line")->AddComponent<PointsBuilder>();
    builder->points = {{2, 3}, {0, 0}};
    builder->GetTransform()->SetPosition({1, 0, 0});
    // The flat points get z = 0 and then the object's transform: (2, 3) moved by 1 along x is (3,
    // 3, 0).
    EXPECT_THAT(builder->GetWorldPoints(), testing::ElementsAre(Vector3(3, 3, 0), Vector3(1, 0, 0)));
}

}  // namespace
}  // namespace Zelk
