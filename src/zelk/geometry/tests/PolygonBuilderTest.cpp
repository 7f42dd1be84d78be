/*
 * Builds solids from outlines and checks them by measures that hold for any shape, such as
 * closedness, volume and bounds, then by exact normals and texture coordinates on a rectangle. The
 * last test goes through the scene object, where the builder feeds a renderer and a collider and
 * must follow changes of its points and its 2D switch. GoogleTest makes the fixture anew for each
 * test, so no builder carries settings into the next.
 */
#include "zelk/geometry/PolygonBuilder.h"

#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/flat/Colliders2D.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/tests/MeshMeasures.h"
#include "zelk/geometry/tests/RandomPolygon.h"

namespace Zelk {
namespace {

struct PolygonBuilderTest : FrameFixture {
    Ref<PolygonBuilder> builder = SceneObject::Create("Biscuit")->AddComponent<PolygonBuilder>();
};

TEST_F(PolygonBuilderTest, AnyOutlineBecomesAClosedSolid) {
    std::mt19937 random(3);
    for (int corners = 3; corners < 30; corners++) {
        SCOPED_TRACE(corners);
        builder->Points = RandomPolygon(random, corners);
        Ref<Mesh> mesh = builder->GenerateMesh({.Extrude = 2, .Elevation = 0.5f});
        EXPECT_EQ(mesh->VertexCount(), corners * 6);
        EXPECT_TRUE(IsClosed(*mesh));
        // The area is signed and the random outline may run either way, so its absolute value is
        // multiplied by the depth of 2.
        float area = TriangulatorXY::Area(std::span<const Vector2>(builder->Points));
        EXPECT_NEAR(Volume(*mesh), std::abs(area) * 2, 0.01f);
        // The elevation of 0.5 puts one face at -0.5, and the depth of 2 puts the other at 1.5.
        EXPECT_EQ(mesh->GetBounds().Min().z, -0.5f);
        EXPECT_EQ(mesh->GetBounds().Max().z, 1.5f);
    }
}

TEST_F(PolygonBuilderTest, NormalsAndTexturesOfTheSides) {
    for (bool isClockwise : {false, true}) {
        SCOPED_TRACE(isClockwise);
        builder->Points = {{0, 0}, {2, 0}, {2, 1}, {0, 1}};
        if (isClockwise) std::ranges::reverse(builder->Points);
        // The rectangle turns by 90 degrees at its corners: more than 35, so the sides keep
        // separate normals, but less than the 100 further down, where they share one.
        builder->SmoothAngle = 35;
        Ref<Mesh> sharp =
            builder->GenerateMesh({.GenerateFront = false, .GenerateBack = false}, {}, {}, {1, 0.5f});
        std::vector<Vector4> normals = sharp->Get(VertexAttribute::Normal),
                             uvs = sharp->Get(VertexAttribute::Uv0);
        // The side that arrives at the first corner is the left one, the side that leaves it the lower one;
        // the other way round, it is the left one again, and the upper one.
        EXPECT_EQ(normals[0].Xyz(), Vector3(-1, 0, 0));
        EXPECT_EQ(normals[1].Xyz(), Vector3(0, isClockwise ? 1 : -1, 0));
        // Once around without a jump.
        EXPECT_EQ(uvs[0].y, 3);
        EXPECT_EQ(uvs[1].y, 0);
        // The first side is 2 long and ends at 2 * 0.5 = 1; all the way round is 6, which gives
        // the 3 where the ring closes.
        EXPECT_EQ(uvs[2].y, 1);
        EXPECT_EQ(uvs[8].x, 1);

        builder->SmoothAngle = 100;
        Ref<Mesh> smooth = builder->GenerateMesh({.GenerateFront = false, .GenerateBack = false});
        normals = smooth->Get(VertexAttribute::Normal);
        EXPECT_EQ(normals[0], normals[1]);
        // Halfway between the normals of the two sides, x is about -0.7071.
        EXPECT_LT(normals[0].x, -0.7f);
    }
}

TEST_F(PolygonBuilderTest, ShowsItsSolidAndCollides) {
    builder->_2D = false;
    builder->Points = {{0, 0}, {1, 0}, {0, 1}};
    // Concerns the collider alone: the mesh shown still has its 3 * 6 vertices.
    builder->PolygonCollider.GenerateSides = false;
    Step();
    Ref<Mesh> mesh = builder->GetSceneObject()->GetComponent<MeshRenderer>().GetMesh();
    EXPECT_EQ(mesh->VertexCount(), 18);
    Ref<CollisionMesh> surface = builder->GetSceneObject()->GetComponent<MeshCollider>().Mesh();
    ASSERT_TRUE(surface);
    EXPECT_EQ(surface->GetBounds().Size(), Vector3(1, 1, 1));

    // What it made before is gone, though somebody still holds it.
    builder->Points.clear();
    builder->UpdateComponents();
    EXPECT_FALSE(mesh);
    EXPECT_FALSE(surface);
    EXPECT_EQ(builder->GetSceneObject()->GetComponent<MeshRenderer>().GetMesh()->VertexCount(), 0);

    builder->_2D = true;
    builder->Points = {{0, 0}, {1, 0}, {0, 1}};
    builder->UpdateComponents();
    EXPECT_FALSE(builder->GetSceneObject()->TryGetComponent<MeshCollider>());
    EXPECT_EQ(builder->GetSceneObject()->GetComponent<PolygonCollider2D>().Points(), builder->Points);
}

}  // namespace
}  // namespace Zelk
