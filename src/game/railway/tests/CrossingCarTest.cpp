#include "game/railway/CrossingCar.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/physics/BoxCollider.h"
#include "game/railway/RoadCrossing.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "game/railway/tests/RailwayTest.h"

using namespace Engine;

namespace {

class CrossingCarTest : public RailwayTest {
protected:
    CrossingCarTest() {
        Layers::SetNames(
            {"Default", "Parts", "Train", "Rail", "RailCollider", "RailColliderNear", "RailCollider2"});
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

    /// Of one car, which comes when the place is chosen, as when the player builds it.
    Ref<TrainController> AddTrain(const Ref<Rail>& rail, int id, float place = 0) {
        auto track = std::make_shared<RailSelector>(rail, 1);
        Ref<TrainController> train = SceneObject::Create("Train")->AddComponent<TrainController>();
        train->Init(track);
        track->SetTrain(train);
        train->PlaceAt(place);
        Ref<TrainCoach> car = SceneObject::Create("Car")->AddComponent<TrainCoach>();
        car->Id = id;
        car->Length = 16.6f;
        train->AddCoach(car).Forget();
        return train;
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

TEST_F(CrossingCarTest, TheBellRingsAtTheBeginningOnly) {
    road->AddComponent<AudioSource>()->SetClip(Assets::TryLoad<AudioClip>("SE/s_crossing"));
    Ref<SceneObject> lamp = SceneObject::Create("LampA", road->GetTransform());
    SceneObject::Create("LampB", road->GetTransform());
    road->GetTransform()->SetPosition({300, 0, 0});
    Ref<TrainController> train = AddTrain(MakeBigLoop(), 10);
    road->AddComponent<RoadCrossing>();
    AudioSource& bell = road->GetComponent<AudioSource>();
    for (int approach : {1, 2}) {
        train->PlaceAt(100);
        for (int i = 0; i < 120; i++) Wait();
        EXPECT_FALSE(lamp->IsActive()) << approach;
        EXPECT_FALSE(bell.IsPlaying());

        train->PlaceAt(290);
        int strokes = 0, blinks = 0;
        double before = 1;
        bool wasShining = false;
        for (int i = 0; i < 1200; i++) {
            Wait();
            double now = bell.IsPlaying() ? bell.PlaybackTime() : 1;
            if (now < std::exchange(before, now)) strokes++;
            bool shines = lamp->IsActive();
            if (shines && !wasShining) blinks++;
            wasShining = shines;
        }
        EXPECT_EQ(strokes, 8) << approach;
        EXPECT_NEAR(blinks, 20, 1) << approach;
    }
}

/// Also when cars have set off just before, and when the train leaves out most of its way there.
TEST_F(CrossingCarTest, TheFastestTrainFindsTheBarriersClosed) {
    AddCar(1);
    Ref<SceneObject> barrier = SceneObject::Create("Barrier", road->GetTransform());
    toy->GetTransform()->SetLocalPosition({6, 0, 0});
    constexpr float fromTunnel = 105, tunnel = 200;
    road->GetTransform()->SetPosition({400 - fromTunnel, 0, 200});
    Ref<TrainController> train = AddTrain(MakeBigLoop(true), 8);
    Ref<RoadCrossing> crossing = road->AddComponent<RoadCrossing>();
    float here = train->Rail()->SearchMostNearPoint(road->GetTransform()->Position());
    int drives = 0;
    for (int start = 30; start < 230; start += 5) {
        train->PlaceAt(here - fromTunnel - tunnel - float(start));
        train->SetRunning(true);
        bool isOpen = false;
        for (float rear = 1e3f; rear > 0; rear = here - train->GetTrainCoachs().front()->TrainPos) {
            Wait();
            drives += crossing->AreCarsPassing();
            if (rear < 20) isOpen |= barrier->GetTransform()->LocalRotation() != Quaternion();
        }
        EXPECT_FALSE(isOpen) << start;
    }
    EXPECT_GT(drives, 1000);
}

TEST_F(CrossingCarTest, ATrainThatIsBuiltBeforeTheRoadKeepsItClosed) {
    road->GetTransform()->SetPosition({300, 0, 0});
    AddTrain(MakeBigLoop(), 8, 260);
    Ref<RoadCrossing> crossing = road->AddComponent<RoadCrossing>();
    Wait();
    EXPECT_TRUE(crossing->IsTrainNear());
}

}  // namespace
