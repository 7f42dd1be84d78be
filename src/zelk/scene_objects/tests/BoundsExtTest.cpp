/*
 * Measures a model of two equal parts and checks the boxes, distances and ranges that come out. A
 * box is written as its centre and half its size, so {{0, 1, 0}, {1, 1, 1}} reaches from 0 to 2 in
 * height. The later tests wrap the model in parents placed at a centre, and project boxes and
 * points onto the screen or onto planes.
 */
#include "zelk/scene_objects/BoundsExt.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/BoxCollider.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

class BoundsExtTest : public FrameFixture {
protected:
    // The parts stand at 0 and 4 and reach 1 to either side, so together they cover -1 to 5 in the
    // model: centre 2, half size 3. The model stands at 10, which makes the centre 12 in the
    // world.
    BoundsExtTest() {
        mesh->SetBounds({{0, 1, 0}, {1, 1, 1}});
        model->GetTransform()->SetPosition({10, 0, 0});
        for (float x : {0.f, 4.f}) {
            Ref<SceneObject> part = AddChild(model, "Part");
            part->GetTransform()->SetLocalPosition({x, 0, 0});
            part->AddComponent<MeshRenderer>()->SetMesh(mesh);
        }
    }
    // Both members are ready before the constructor's body runs, which uses them.
    Ref<Mesh> mesh = New<Mesh>();
    Ref<SceneObject> model = SceneObject::Create("Model");
};

TEST_F(BoundsExtTest, MeasuresModels) {
    EXPECT_EQ(GetMeshLocalBounds(model), (Bounds{{2, 1, 0}, {3, 1, 1}}));
    // The model has no mesh itself, and nothing to measure gives an empty box.
    EXPECT_EQ(GetMeshLocalBoundsWithoutChildren(model), Bounds());
    EXPECT_EQ(GetRendererBounds(model), (Bounds{{12, 1, 0}, {3, 1, 1}}));
    EXPECT_EQ(GetColliderBounds(model), Bounds());
    auto points = GetMeshBoundsWorldPointsNonAlloc(model);
    // Eight corners for each of the two meshes, not for the merged box. The depth changes fastest,
    // as the first two points show.
    ASSERT_EQ(points->size(), 16u);
    EXPECT_EQ(points[0], (Vector3{9, 0, -1}));
    EXPECT_EQ(points[1], (Vector3{9, 0, 1}));
    EXPECT_EQ(points[15], (Vector3{15, 2, 1}));
    Child(model, 1)->SetActive(false);
    // Smoke that has not begun takes no room.
    Child(model, 0)->AddComponent<ParticleSystem>();
    EXPECT_EQ(GetRendererBounds(model), (Bounds{{10, 1, 0}, {1, 1, 1}}));
}

TEST_F(BoundsExtTest, MeasuresTheDistanceToTheNearestCorner) {
    Bounds box{{0, 0, 0}, {1, 1, 1}};
    EXPECT_EQ(GetDistanceBounds(box, {{1, 1, 1}, {1, 1, 1}}), 0);
    // The first box ends at 1 and the second begins at 4, which leaves 3.
    EXPECT_EQ(GetDistanceBounds(box, {{5, 0, 0}, {1, 1, 1}}), 3);
}

TEST_F(BoundsExtTest, AWrapperStandsAtTheCentre) {
    Ref<SceneObject> room = SceneObject::Create("Room");
    room->GetTransform()->SetPosition({0, 0, 5});
    model->GetTransform()->SetParent(room->GetTransform());
    Ref<SceneObject> wrapper = WrapRendererBoundsCenter(model);
    EXPECT_EQ(wrapper->Name(), "Model(Parent)");
    EXPECT_EQ(Parent(wrapper), room);
    EXPECT_TRUE(AreClose(wrapper->GetTransform()->Position(), {12, 1, 0}));
    EXPECT_TRUE(AreClose(model->GetTransform()->Position(), {10, 0, 0}));
    // Has to be gone at once, or the next call would still measure it. Without it the centre moves
    // from 12 to 10.
    DestroyNow(Child(model, 1));
    RedoCentering(model, wrapper);
    EXPECT_TRUE(AreClose(wrapper->GetTransform()->Position(), {10, 1, 0}));
    EXPECT_TRUE(AreClose(model->GetTransform()->Position(), {10, 0, 0}));

    // The centre is given here instead of measured. The new parent comes between the room and the
    // first wrapper, and the model stays where it is.
    Ref<SceneObject> outer = WrapCenter2(wrapper, {{3, 4, 5}, {1, 1, 1}});
    EXPECT_EQ(Parent(outer), room);
    EXPECT_TRUE(AreClose(outer->GetTransform()->Position(), {3, 4, 5}));
    EXPECT_TRUE(AreClose(model->GetTransform()->Position(), {10, 0, 0}));
}

TEST_F(BoundsExtTest, FindsWhatABoxCoversOnTheScreen) {
    Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->isOrthographic = true;
    camera->orthographicSize = 10;
    camera->GetTransform()->SetPosition({0, 0, -20});
    Vector2 size = camera->TargetSize();
    MinMax range = GetScreenRange(*camera, Bounds{{0, 0, 0}, {5, 5, 5}});
    // The orthographic size is half the height of the view, so 20 units fill the screen. The box
    // is 10 wide and high, and its lower edge at -5 lies a quarter of the way up.
    float pixels = size.y / 20;
    EXPECT_TRUE(AreClose((range.max - range.min) / pixels, {10, 10}));
    EXPECT_NEAR(range.min.y, size.y / 4, 0.01f);
    EXPECT_EQ(GetScreenRange(*camera, std::span<const Vector3>()), MinMax());
}

TEST_F(BoundsExtTest, MeasuresAcrossARay) {
    Bounds box{{0, 3, 10}, {1, 2, 5}};
    MinMax range = GetCrossPlaneRange(box, {{0, 0, 0}, Vector3::Forward()}, Vector3::Up());
    EXPECT_EQ(range, (MinMax{{-1, 1}, {1, 5}}));
    // With the ray along the up direction no plane can be laid out, so the range is empty.
    EXPECT_EQ(GetCrossPlaneRange(box, {{0, 0, 0}, Vector3::Up()}, Vector3::Up()), MinMax());
}

TEST_F(BoundsExtTest, ARangeGrowsPointByPoint) {
    Plane level = Plane::Through({0, 1, 0}, Vector3::Up()), upright = Plane::Through({}, Vector3::Right());
    MinMax range;
    // The first number is the distance from the upright plane, 3, the second that from the level
    // one, 3 - 1 = 2.
    GetCrossPlanePoint(level, upright, {3, 3, 9}, range.min, range.max);
    EXPECT_EQ(range, (MinMax{{0, 0}, {3, 2}}));

    Ref<Transform> camera = SceneObject::Create("Camera")->GetTransform();
    camera->SetPosition({0, 0, 5});
    camera->LookAt({5, 0, 5});
    // Seen along x, right is towards smaller z, so the point lies 1 to the right and 4 down. The
    // range goes on from before: 1 is within 0 to 3, and only the lower end moves.
    ProjectBoundingBoxMinMax(camera, {7, -4, 4}, range.min, range.max);
    EXPECT_TRUE(AreClose(range.min, {0, -4}));
    EXPECT_TRUE(AreClose(range.max, {3, 2}));
}

}  // namespace
}  // namespace Zelk
