#include "game/railway/CrossingCar.h"

#include "engine/physics/BoxCollider.h"
#include "game/railway/RoadCrossing.h"
#include "game/railway/tests/RailwayTest.h"

using namespace Engine;

namespace {

class CrossingCarTest : public RailwayTest {
protected:
    CrossingCarTest() {
        Layers::SetNames({"Default", "Parts"});
        road->GetTransform()->SetPose({50, 0, 20}, Quaternion::Euler({0, 90, 0}));
        toy->SetLayer(Layers::TryFind("Parts"));
        toy->AddComponent<BoxCollider>();
    }
    Ref<CrossingCar> AddCar(float side) {
        Ref<SceneObject> car = SceneObject::Create("Car", road->GetTransform());
        car->GetTransform()->SetLocalPose({1.3f * side, 0, 11 * side},
                                          Quaternion::Euler({0, side > 0 ? 180.f : 0.f, 0}));
        return car->AddComponent<CrossingCar>();
    }

    void Wait() {
        Step(1 / 60.0);
        Tweens::Update(1 / 60.f, 1 / 60.f);
    }

    Ref<SceneObject> road = SceneObject::Create("Road");
    Ref<SceneObject> toy = SceneObject::Create("Toy", road->GetTransform());
};

TEST_F(CrossingCarTest, WaitsForWhatStandsOnItsWayOverTheTracks) {
    Ref<CrossingCar> driver = AddCar(1);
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

TEST_F(CrossingCarTest, GoesBackFromWhatIsPutInItsWayAndSoDoesTheOtherOne) {
    std::vector<Ref<CrossingCar>> cars{AddCar(1), AddCar(-1)};
    toy->GetTransform()->SetLocalPosition({6, 0, 0});
    Ref<RoadCrossing> crossing = road->AddComponent<RoadCrossing>();
    auto place = [&](int car) { return cars[std::size_t(car)]->GetTransform()->LocalPosition().z; };
    for (int i = 0; i < 600 && std::abs(place(0)) > 3; i++) Wait();
    ASSERT_LT(std::abs(place(0)), 3);
    toy->GetTransform()->SetLocalPosition({1.3f, 0.5f, -7});
    for (int i = 0; i < 600 && crossing->AreCarsPassing(); i++) {
        Wait();
        EXPECT_GT(place(0), -3);
    }
    EXPECT_NEAR(place(0), 11, 0.1f);
    EXPECT_NEAR(place(1), -11, 0.1f);
    for (int i = 0; i < 600; i++) Wait();
    EXPECT_NEAR(place(1), -11, 0.1f) << "The other one has nowhere to go.";
}

}  // namespace
