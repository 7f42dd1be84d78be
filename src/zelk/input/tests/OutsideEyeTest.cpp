#include "zelk/input/cameras/OutsideEye.h"

#include <gtest/gtest.h>

#include "engine/physics/BoxCollider.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {
namespace {

TEST(OutsideEyeTest, TheEyeGoesOverAHouseToWhereThePlayerHasPutIt) {
    Layers::SetNames({"Default", "Parts"});
    Bounds walls{{0, 4, 20}, {4, 4, 4}};
    Ref<SceneObject> house = SceneObject::Create("House");
    house->GetTransform()->SetPosition(walls.center);
    house->AddComponent<BoxCollider>()->SetSize(walls.Size());
    for (OutsideEye::Hand hand : {OutsideEye::Hand::Finger, OutsideEye::Hand::Stick}) {
        OutsideEye eye;
        eye.Look(Quaternion::Euler({45, 0, 0}));
        eye.Put({0, 5, 0}, 7);
        constexpr float frame = 1 / 60.f;
        const Vector3 way{0, 0, 0.2f};
        for (int i = 0; i < 400; i++) {
            Vector3 before = eye.Place();
            if (i < 200) eye.Go(before + way, eye.Chosen() + way, hand);
            eye.Update(frame, hand, false);
            EXPECT_FALSE(walls.Contains(eye.Place())) << i;
            EXPECT_LT(Distance(eye.Place(), before), 1) << "no jump in frame " << i;
        }
        EXPECT_LT(Distance(eye.Place(), {0, 5, 40}), 0.01f) << eye.Place().y << " " << eye.Place().z;
    }
    FrameLoop::Shutdown();
}

}  // namespace
}  // namespace Zelk
