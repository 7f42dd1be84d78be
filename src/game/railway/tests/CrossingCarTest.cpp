#include "game/railway/CrossingCar.h"

#include "engine/physics/BoxCollider.h"
#include "game/railway/tests/RailwayTest.h"

using namespace Engine;

namespace {

TEST_F(RailwayTest, ACarWaitsForWhatStandsOnItsWayOverTheTracks) {
    Layers::SetNames({"Default", "Parts"});
    Ref<SceneObject> road = SceneObject::Create("Road");
    road->GetTransform()->SetPose({50, 0, 20}, Quaternion::Euler({0, 90, 0}));
    Ref<SceneObject> car = SceneObject::Create("Car", road->GetTransform());
    car->GetTransform()->SetLocalPose({1.3f, 0, 11.4f}, Quaternion::Euler({0, 180, 0}));
    Ref<CrossingCar> driver = car->AddComponent<CrossingCar>();
    Ref<SceneObject> toy = SceneObject::Create("Toy", road->GetTransform());
    toy->SetLayer(Layers::TryFind("Parts"));
    toy->AddComponent<BoxCollider>();
    struct {
        const char* where;
        Vector3 place;
        bool isFree;
    } cases[] = {
        {"on its lane", {1.3f, 0.5f, -4}, false},      {"where it turns round", {0, 0.5f, -12}, false},
        {"on the other lane", {-1.3f, 0.5f, 4}, true}, {"behind it", {1.3f, 0.5f, 15}, true},
        {"on the pavement", {3.4f, 0.5f, 0}, true},
    };
    for (const auto& each : cases) {
        toy->GetTransform()->SetLocalPosition(each.place);
        EXPECT_EQ(driver->IsWayFree(), each.isFree) << each.where;
    }
}

}  // namespace
