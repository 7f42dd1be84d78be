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
    OutsideEye eye;
    const Vector3 down = Normalized(Vector3{0, -1, 1});
    eye.Put({0, 5, 0}, down);
    constexpr float frame = 1 / 60.f;
    for (int i = 0; i < 400; i++) {
        Vector3 before = eye.Place();
        if (i < 200) eye.Go([](Vector3 from) { return from + Vector3{0, 0, 0.2f}; }, down);
        eye.Update(frame);
        EXPECT_FALSE(walls.Contains(eye.Place())) << i;
        EXPECT_LT(Distance(eye.Place(), before), 1) << "no jump in frame " << i;
    }
    EXPECT_LT(Distance(eye.Place(), {0, 5, 40}), 0.01f) << eye.Place().y << " " << eye.Place().z;
    FrameLoop::Shutdown();
}

TEST(OutsideEyeTest, WhoGoesFartherAwayComesOutFromBelowARoof) {
    Layers::SetNames({"Default", "Parts"});
    Ref<SceneObject> roof = SceneObject::Create("Roof");
    roof->GetTransform()->SetPosition({0, 10, 0});
    roof->AddComponent<BoxCollider>()->SetSize({40, 8, 40});
    OutsideEye eye;
    const Vector3 down = Normalized(Vector3{0, -1, 1});
    eye.Put({0, 3, 0}, down);
    for (int i = 0; i < 200; i++) {
        if (i < 10) eye.Go([&](Vector3 from) { return from - 2 * down; }, down);
        eye.Update(1 / 60.f);
    }
    EXPECT_GT(eye.Place().y, 14);
    FrameLoop::Shutdown();
}

}  // namespace
}  // namespace Zelk
