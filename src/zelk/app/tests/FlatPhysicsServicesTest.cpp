/*
 * Checks two services around flat physics: a manager that sets gravity from the enabled requests,
 * and a scene loader that ties joints again after it has put the objects back.
 */
#include "engine/physics/flat/Joints2D.h"
#include "engine/physics/flat/Physics2D.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/device/Physics2DGravityManager.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using FlatPhysicsServicesTest = FrameFixture;

TEST_F(FlatPhysicsServicesTest, TheWeakestWishCounts) {
    Vector2 before = Physics2D::Gravity();
    Ref<Physics2DGravityManager> manager = Physics2DGravityManager::Instance();
    auto earth = manager->Register({0, -9}, true), moon = manager->Register({0, -1.62f}, true);
    // The weakest is the one with the smallest strength: 1.62 beats 9, though -1.62 is the larger
    // number.
    EXPECT_EQ(Physics2D::Gravity().y, -1.62f);
    moon->SetEnabled(false);
    EXPECT_EQ(Physics2D::Gravity().y, -9);
    earth->SetEnabled(false);
    EXPECT_EQ(Physics2D::Gravity(), before);
    moon->SetEnabled();
    EXPECT_EQ(Physics2D::Gravity().y, -1.62f);
    // The request for the moon is still enabled here, so ending the manager must itself restore
    // the old gravity.
    SingletonUtil::Delete<Physics2DGravityManager>();
    EXPECT_EQ(Physics2D::Gravity(), before);
}

TEST_F(FlatPhysicsServicesTest, JointsAreTiedAnewWhenAScenesObjectsAreBack) {
    Ref<SceneObject> car = SceneObject::Create("Car"), next = SceneObject::Create("Next");
    next->GetTransform()->SetPosition({2, 0, 0});
    Ref<FixedJoint2D> joint = car->AddComponent<FixedJoint2D>();
    joint->SetConnectedBody(next->AddComponent<Rigidbody2D>());
    Ref<SceneObject> events = SceneObject::Create("EventSystem");
    events->AddComponent<EventSystem>();
    events->Persist();
    auto loader = std::make_shared<SceneLoader>("");
    loader->StartLoading();
    // The loader puts it back, but only after the joint has looked.
    next->GetTransform()->SetPosition({9, 9, 0});
    loader->FinishLoading();
    // Seen from the connected body at x = 2, the car at 0 lies at -2. An anchor taken from the
    // moved place would be (-9, -9).
    EXPECT_EQ(joint->ConnectedAnchor(), Vector2(-2, 0));
}

}  // namespace
}  // namespace Zelk
