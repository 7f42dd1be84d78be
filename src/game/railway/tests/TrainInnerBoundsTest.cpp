/*
 * Checks how a car seen from inside swaps its meshes and marks those within a box. A small car is
 * built by hand with one part inside the box and one above it; activating it makes the swap, and
 * Apply sets the marks. Moving the box has to renew them.
 */
#include "game/railway/TrainInnerBounds.h"

#include "RailwayTest.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;

namespace {

using TrainInnerBoundsTest = RailwayTest;

TEST_F(TrainInnerBoundsTest, ShowsWhatWasMadeOfTheOriginalAndMarksItsInterior) {
    Ref<Mesh> mesh = New<Mesh>("Seat");
    mesh->Set(VertexAttribute::Position, std::vector<Vector3>{{}, {0.5f, 0, 0}, {0, 0.5f, 0.5f}});

    Ref<SceneObject> car = SceneObject::Create("Car");
    // Kept inactive until the box is set, because activation starts the component.
    car->SetActive(false);
    // Standing somewhere and turned, as cars do.
    car->GetTransform()->SetPose({30, 1, -7}, Quaternion::Euler({0, 70, 0}));
    Ref<SceneObject> original = Zelk::AddChild(car, "QRN_body");
    Ref<SceneObject> seat = Zelk::AddChild(original, "Seat"), roof = Zelk::AddChild(original, "Roof");
    seat->GetTransform()->SetLocalPosition({0, 1, 8});
    roof->GetTransform()->SetLocalPosition({0, 4, 8});
    for (const Ref<SceneObject>& part : {seat, roof}) part->AddComponent<MeshRenderer>()->SetMesh(mesh);
    Ref<SceneObject> outer = Zelk::AddChild(car, "OuterMeshes");
    outer->SetActive(false);
    Ref<TrainInnerBounds> bounds = car->AddComponent<TrainInnerBounds>();
    // In the car's own space the box reaches from y 0.5 to 2.5 and z 1 to 15. The seat, at y 1 to
    // 1.5, is inside; the roof begins at y 4.
    bounds->boundsCenter = {0, 1.5f, 8};
    bounds->boundsSize = {2, 2, 14};

    car->SetActive(true);
    EXPECT_FALSE(original->IsActive());
    EXPECT_TRUE(outer->IsActive());

    auto isMarked = [](const Ref<SceneObject>& part) {
        return part->TryGetComponent<TrainInnerMeshMark>() != nullptr;
    };
    bounds->Apply();
    EXPECT_TRUE(isMarked(seat));
    EXPECT_FALSE(isMarked(roof));
    // Now the box spans z 13 to 27, and the seat at z 8 to 8.5 is outside. The mark must go
    // without another Apply.
    bounds->TranslateZ(12);
    EXPECT_FALSE(isMarked(seat)) << "beyond the moved box";
}

}  // namespace
