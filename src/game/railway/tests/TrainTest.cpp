/*
 * Tests a train on the big loop: coupling and its rules, running, warp stretches, sound, lamps and
 * the place that wanders along it. LayTrack makes rail and train, Couple adds cars, Stand puts the
 * train somewhere, and then frames run. Cars are listed from the front, and a car's TrainPos and
 * origin belong to its rear end. The train makes its tail by itself some frames after the first
 * car, so counts and ids depend on how many frames have passed. A car that is merely tried stands
 * in the same list as the others until TestRemoveCoach takes it out.
 */
#include "RailwayTest.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/tests/Allocations.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;

namespace {

// Of the master data.
constexpr int redHead = 10, redMiddle = 11, expressHead = 8, expressMiddle = 9;
constexpr int maxCars = 6;
// MakeCar gives its cars this length. The tail is made by the train and not by MakeCar, yet the
// spacing after a warp stretch is checked against the same number, so both have to agree.
constexpr float carLength = 16.6f;

class TrainTest : public RailwayTest {
protected:
    /// Along the first side of the loop, toward +x.
    void LayTrack(bool hasWarp = false) {
        track = std::make_shared<RailSelector>(MakeBigLoop(hasWarp), 1);
        train = SceneObject::Create("Train")->AddComponent<TrainController>();
        train->Init(track);
        track->SetTrain(train);
    }
    // A bare coach without a model: enough for rules and places, but it has no lamps.
    static Ref<TrainCoach> MakeCar(int id) {
        Ref<TrainCoach> car = SceneObject::Create("Car")->AddComponent<TrainCoach>();
        car->Id = id;
        car->Length = carLength;
        return car;
    }
    /// The tail comes by itself, within some frames.
    void Couple(std::initializer_list<int> ids) {
        for (int id : ids) {
            train->AddCoach(MakeCar(id)).Forget();
            Step(0.02, 3);
        }
    }
    // Two seconds at rest, so that all the cars have reached their places.
    void Stand(float front) {
        train->SetCoachMode(front);
        Step(0.02, 100);
    }
    // From front to tail, with the tail and any car that is being tried.
    std::vector<int> Ids() const {
        std::vector<int> ids;
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) ids.push_back(car->Id);
        return ids;
    }

    std::shared_ptr<IRail> track;
    Ref<TrainController> train;
};

TEST_F(TrainTest, RulesForPlacesInATrain) {
    struct Case {
        const char* name;
        float front;  // Of a train of head, middle and tail; 0 is an empty track.
        int car;
        float place;  // Of its middle.
        unsigned expected;
        int index;
        bool isMoved = false;
        int max = maxCars;
    };
    using enum TrainController::Result;
    // With its front at 100 the head car covers 83.4 to 100, the middle one 66.8 to 83.4 and the
    // tail 50.2 to 66.8. A car laid on another goes behind it: 90 is on the head and gives index
    // 1, 75 on the middle car gives 2. In the last case the middle car reaches over the beginning,
    // to about 1177 to 1193 on 1200 m, and 1180 is still on it. Results are flags, so one try can
    // break two rules.
    const Case cases[] = {
        {"first car", 0, redHead, 50, Successed, 0},
        {"first car, but no head", 0, redMiddle, 50, CantHead, 0},
        {"behind the head", 100, redMiddle, 90, Successed, 1},
        {"before the tail", 100, redMiddle, 75, Successed, 2},
        {"head car in the middle", 100, redHead, 90, CantMiddle, 1},
        {"onto the tail", 100, redMiddle, 60, CantTail, 3},
        {"behind the tail", 100, redMiddle, 20, CantTail, 3},
        {"new head before a head", 100, redHead, 110, AlreadyHead, 0},
        {"the same car moved", 100, redHead, 110, Successed, 0, true},
        {"middle car before a head", 100, redMiddle, 110, CantHead | AlreadyHead, 0},
        {"new head far ahead", 100, redHead, 200, Successed, 0},
        {"middle car far ahead", 100, redMiddle, 200, CantHead, 0},
        {"another series", 100, expressMiddle, 90, BadSeries, 1},
        {"another series in a wrong place", 100, expressHead, 90, BadSeries | CantMiddle, 1},
        {"too long", 100, redMiddle, 90, LimitOver, 1, false, 2},
        {"across the beginning of the track", 10, redMiddle, 1180, Successed, 2},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        LayTrack();
        if (test.front > 0) {
            Couple({redHead, redMiddle});
            ASSERT_EQ(Ids(), (std::vector{redHead, redMiddle, redHead}));
            Stand(test.front);
        }
        std::vector<int> before = Ids();
        Ref<TrainCoach> car = MakeCar(test.car);
        // The direction is that of the next metre of track. As a car's origin is its rear, the
        // middle at 90 means a rear 8.3 m further back, at 81.7.
        Vector3 ahead = track->GetPos(test.place + 1) - track->GetPos(test.place);
        Vector3 rear = track->GetPos(test.place) - Normalized(ahead) * (carLength / 2);
        // Trying again changes nothing.
        for (int i : {0, 1}) {
            // Placed anew for each try, so that the second one starts from the same pose even if
            // the first has moved the car.
            car->GetTransform()->SetPose(rear, Quaternion::LookRotation(ahead));
            EXPECT_EQ(train->TestCoach(car, rear, test.isMoved, test.max), test.expected) << i;
            EXPECT_EQ(std::ranges::find(train->GetTrainCoachs(), car) - train->GetTrainCoachs().begin(),
                      test.index);
        }
        // After that the train must be as it was, whatever the try resulted in.
        train->TestRemoveCoach(car);
        EXPECT_EQ(Ids(), before);
        // The next case lays its own track in the same scene, so rail, train and cars of this one
        // have to go first.
        for (const Ref<SceneObject>& root : scene->Roots()) DestroyNow(root);
    }
}

/// The head car has left the tunnel, the others have yet to come into it.
TEST_F(TrainTest, StandsAcrossATunnel) {
    LayTrack(true);
    Couple({redHead, redMiddle, redMiddle});
    // The warp side lies between about 400 and 600, so a front at 612 has just come out.
    Stand(612);
    const TrainController::Coachs& cars = train->GetTrainCoachs();
    auto places = [&] {
        std::vector<Vector3> all;
        for (const Ref<TrainCoach>& car : cars) all.push_back(car->GetTransform()->Position());
        return all;
    };
    std::vector<Vector3> before = places();
    ASSERT_FALSE(track->IsWarp(cars[0]->TrainPos));
    // Cars are 16.6 m long, but here the next one is more than 190 m behind, because the stretch
    // between them is left out.
    ASSERT_GT(cars[0]->TrainPos, cars[1]->TrainPos + 190);
    for (int i = 0; i < 50; i++) {
        Step(0.02);
        // Compared with the first places and not with the last frame, so that a slow creeping
        // would add up and show.
        for (std::size_t car = 0; car < cars.size(); car++)
            ASSERT_LT(Distance(places()[car], before[car]), 0.01f) << "car " << car << " in frame " << i;
    }

    struct Case {
        int onto, index;
    };
    for (Case test : {Case{0, 1}, Case{1, 2}, Case{2, 3}}) {
        // The list is the train's own and changes with each try. The car below is therefore taken
        // before the try, and the tried car is removed before the next round.
        const TrainCoach& below = *cars[std::size_t(test.onto)];
        Ref<TrainCoach> car = MakeCar(redMiddle);
        car->GetTransform()->SetPose(below.GetTransform()->Position(), below.GetTransform()->Rotation());
        EXPECT_EQ(train->TestCoach(car, car->GetTransform()->Position(), false, maxCars),
                  TrainController::Successed);
        EXPECT_EQ(std::ranges::find(cars, car) - cars.begin(), test.index);
        train->TestRemoveCoach(car);
    }
}

TEST_F(TrainTest, HeadAndTailCarryTheTrain) {
    LayTrack();
    Couple({redHead, redMiddle, redMiddle});
    Ref<TrainCoach> middle = train->GetTrainCoachs()[1], tail = train->GetTrainCoachs().back();
    // Four cars stand there, but the tail is not saved, since it comes by itself.
    EXPECT_EQ(train->GetTrainCoachsSaving().size(), 3u);
    EXPECT_TRUE(train->Selectable(middle));
    EXPECT_FALSE(train->Selectable(tail));

    // The result is the ids of what was taken out. With false the car itself is not destroyed and
    // belongs to the caller.
    EXPECT_EQ(train->RemoveCoach(middle, false), std::vector{redMiddle});
    EXPECT_EQ(train->GetCount(), 3);
    EXPECT_TRUE(middle);
    // Taking the tail takes the whole train apart. The ids are those of the head and the middle
    // car that was left; the tail's own is not among them.
    EXPECT_EQ(train->RemoveCoach(tail, false), (std::vector{redHead, redMiddle}));
    Step(0.02);
    EXPECT_EQ(train->GetCount(), 0);
    EXPECT_TRUE(tail) << "is left to the caller";
}

TEST_F(TrainTest, GoesBackToTheCarsThatAreStillThere) {
    LayTrack();
    Couple({redHead, redMiddle, redMiddle});
    train->SaveState();
    train->RemoveCoach(train->GetTrainCoachs()[1], false);
    // After the removal, index 1 is the second middle car. So one of the two is out of the train
    // but exists, and the other is gone for good.
    DestroyNow(train->GetTrainCoachs()[1]->GetSceneObject());
    train->LoadState();
    // The removed car is back in its place, and the destroyed one is left out without a gap.
    EXPECT_EQ(Ids(), (std::vector{redHead, redMiddle, redHead}));
}

TEST_F(TrainTest, ATailThatComesTooLateIsDropped) {
    auto countCars = [] { return Scenes::FindAll<TrainCoach>().size(); };
    LayTrack();
    Ref<TrainCoach> head = MakeCar(redHead);
    train->AddCoach(head).Forget();
    ASSERT_EQ(train->GetCount(), 1) << "the tail takes a moment";
    // The head goes while its tail is still being made. The tail then finds no train to belong to
    // and must not stay in the scene either.
    train->RemoveCoach(head, true);
    Step(0.02, 5);
    EXPECT_EQ(train->GetCount(), 0);
    EXPECT_EQ(countCars(), 0u) << "dissolved";
}

TEST_F(TrainTest, TheTailComesAlsoWhenTheNextCarIsThereAlready) {
    LayTrack();
    train->AddCoach(MakeCar(redHead)).Forget();
    Ref<TrainCoach> second = MakeCar(redMiddle);
    // Tried before any frame has run, so this car is in the list before the tail is.
    train->TestCoach(second, {}, false, maxCars);
    ASSERT_EQ(train->GetCount(), 2) << "the tail takes a moment";
    EXPECT_EQ(train->GetTrainCoachsSaving().size(), 1u) << "the other one is only tried";
    Step(0.02, 5);
    EXPECT_EQ(train->GetCount(), 3);
    EXPECT_EQ(train->GetTrainCoachsSaving().size(), 1u);
    // Without the tried car, head and tail remain, and the tail has the id of the head.
    train->TestRemoveCoach(second);
    EXPECT_EQ(Ids(), (std::vector{redHead, redHead}));
}

TEST_F(TrainTest, TheTailComesAlsoWhenTheCallerIsCancelled) {
    LayTrack();
    CancellationSource caller;
    bool goesOn = false;
    auto couple = [&]() -> Task<> {
        co_await train->AddCoach(MakeCar(redHead));
        goesOn = true;
    };
    // The coroutine waits for the coupling under the caller's token. Cancelling ends the waiting,
    // so goesOn stays false, but the train's own work on the tail goes on.
    StartTaskEndingWith(caller.Token(), couple);
    ASSERT_EQ(train->GetCount(), 1) << "the tail takes a moment";
    caller.Cancel();
    Step(0.02, 5);
    EXPECT_EQ(train->GetCount(), 2);
    EXPECT_FALSE(goesOn);
}

TEST_F(TrainTest, StartsSlowlyAndRunsAtTheSpeedOfItsSeries) {
    LayTrack();
    Couple({redHead, redMiddle});
    Stand(60);
    train->SetRunning(true);
    Step(0.02);
    const Ref<TrainCoach>& head = train->GetTrainCoachs().front();
    float start = head->TrainPos;
    // 50 frames of 0.02 seconds are the second for which the train stands.
    Step(0.02, 50);
    EXPECT_NEAR(head->TrainPos, start, 0.01f) << "stands for a second";
    Step(0.02, 25);
    // Half a second later the sound is at half its volume, and another half second brings it to 1.
    EXPECT_NEAR(head->AudioSource()->Volume(), 0.5f, 0.03f);
    Step(0.02, 25);
    float before = head->TrainPos;
    Step(0.02, 50);
    // The series gives kilometres an hour; divided by 3.6 that is metres a second. The 50 frames
    // before the check last one second, so the distance is the speed.
    float speed = float(MTrainSeries::FromId(1).IntMaxSpeed()) / 3.6f;
    EXPECT_NEAR(head->TrainPos - before, speed, speed * 0.03f);
    EXPECT_TRUE(head->AudioSource()->IsPlaying());
    EXPECT_LT(Distance(head->GetTransform()->Position(), track->GetPos(head->TrainPos)), 0.01f);
    EXPECT_EQ(head->AudioSource()->Volume(), 1);
    Step(0);
    EXPECT_EQ(head->AudioSource()->Volume(), 0) << "while time stands still";

    before = head->TrainPos;
    // Starting a running train must not begin the wait again: the next frame still covers a full
    // step.
    train->SetRunning(true);
    Step(0.02);
    EXPECT_NEAR(head->TrainPos - before, speed * 0.02f, 0.01f) << "started once more";

    Ref<TrainCoach> middle = train->GetTrainCoachs()[1];
    EXPECT_TRUE(middle->AudioSource()->IsPlaying());
    train->RemoveCoach(middle, false);
    EXPECT_FALSE(middle->AudioSource()->IsPlaying()) << "alone";
    train->SetRunning(false);
    Step(0.02);
    EXPECT_FALSE(head->AudioSource()->IsPlaying());
}

TEST_F(TrainTest, StandsInARowToBeLookedAt) {
    LayTrack();
    Couple({redHead, redMiddle});
    Stand(20);  // Around a corner.
    train->SetAcceleration(1);
    train->SetRunning(true);
    // Asked for while the train is set to run, and the row must win over running.
    train->SetViewMode(true);
    Step(0.02, 10);
    float behind = 0;
    for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) {
        behind += car->Length;
        // Measured from the train's own origin, rear ends at -16.6, -33.2 and -49.8, all facing
        // along +z. The pose on the curved track has no part in it.
        EXPECT_LT(Distance(car->GetTransform()->LocalPosition(), {0, 0, -behind}), 0.01f);
        EXPECT_GT(Dot(car->GetTransform()->Forward(), Vector3::Forward()), 0.9999f);
    }
    train->SetViewMode(false);
    Step(0.02, 10);
    for (const Ref<TrainCoach>& car : train->GetTrainCoachs())
        EXPECT_LT(Distance(car->GetTransform()->Position(), track->GetPos(car->TrainPos)), 0.01f);
}

TEST_F(TrainTest, LeavesOutWarpStretches) {
    LayTrack(true);
    Couple({redHead, redMiddle, redMiddle});
    Stand(340);
    std::vector<Ref<TrainCoach>> reported;
    train->OnWarp().Subscribe(train, [&](const Ref<TrainCoach>& car) { reported.push_back(car); });
    train->SetRunning(true);
    const TrainController::Coachs& cars = train->GetTrainCoachs();
    Step(0.02, 2);
    bool hasJumped = false;
    // Until the tail is well past the stretch, or for 20 seconds at the longest.
    for (int i = 0; i < 1000 && cars.back()->TrainPos < 640; i++) {
        float before = cars.front()->TrainPos;
        Step(0.02);
        // The leap happens within a single frame, so it is kept once seen. 190 is a little less
        // than the 200 m of the stretch and far more than a frame of driving.
        hasJumped |= cars.front()->TrainPos > before + 190;
        for (const Ref<TrainCoach>& car : cars) {
            // Ten metres at either end of the stretch are allowed. In between no rear may be
            // found.
            float rear = track->SearchMostNearPoint(car->GetTransform()->Position());
            // Only on its way out it is seen for one frame with its front beyond the end.
            EXPECT_FALSE(rear > 410 && rear < 590) << rear;
        }
    }
    EXPECT_TRUE(hasJumped);
    EXPECT_FALSE(reported.empty());
    // Beyond the stretch nothing lies between the cars any more, so their places differ by one car
    // length again.
    for (std::size_t i = 1; i < cars.size(); i++)
        EXPECT_NEAR(cars[i - 1]->TrainPos - cars[i]->TrainPos, carLength, 0.01f);
}

TEST_F(TrainTest, RunningAllocatesNothing) {
    LayTrack(true);
    Couple({redHead, redMiddle, redMiddle});
    Stand(300);
    // Asked for here, so that the wandering place exists and is part of each Update, but its
    // making is not counted.
    train->GetTrainMovingAtPos();
    train->SetRunning(true);
    // Three seconds of driving come first, so that what is made once on the way does not count.
    Step(0.02, 150);
    Allocations allocations;
    // Calls the train alone: a whole frame would count what others allocate as well.
    for (int i = 0; i < 500; i++) train->Update();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(TrainTest, ThePlaceThatWandersBeginsBeforeTheHead) {
    LayTrack();
    Ref<Transform> place = train->GetTrainMovingAtPos();
    // 40 seconds without cars. The place has to bear that and still start properly once there are
    // some.
    Step(0.1, 400);  // Without cars there is nowhere to go.
    Couple({redHead, redMiddle});
    Stand(100);
    const Transform& head = *train->GetTrainCoachs().front()->GetTransform();
    // Positive means on the front side of the head car's origin.
    EXPECT_GT(Dot(place->Position() - head.Position(), head.Forward()), 0);
}

TEST_F(TrainTest, ThePlaceThatWandersTurnsWithoutALeapInACurve) {
    LayTrack();
    Couple({redHead, redMiddle, redMiddle});
    Stand(420);
    const TrainController::Coachs& cars = train->GetTrainCoachs();
    auto turn = [](const Ref<Transform>& a, const Ref<Transform>& b) {
        return Angle(a->Rotation(), b->Rotation());
    };
    // Front and tail have to stand on different sides of the corner, or there would be no turn to
    // test.
    ASSERT_GT(turn(cars.front()->GetTransform(), cars.back()->GetTransform()), 45);
    Ref<Transform> place = train->GetTrainMovingAtPos();
    // 50 seconds of wandering. Less than one degree a frame is less than 60 degrees a second, so a
    // jump from one car's direction to the next would fail.
    for (int i = 0; i < 50 * 60; i++) {
        Quaternion before = place->Rotation();
        Step(1 / 60.0);
        ASSERT_LT(Angle(before, place->Rotation()), 1) << "in frame " << i;
    }
}

TEST_F(TrainTest, LampsShineAtBothEnds) {
    LayTrack();
    Couple({redHead, redMiddle});
    Ref<TrainCoach> tail = train->GetTrainCoachs().back();
    auto isShining = [&](const char* name, bool isLight) {
        // Several objects bear the same name: the one with children throws light, the one without
        // is the glowing lamp. The first that fits gives the answer, and its parents have to be
        // active too.
        for (const Ref<SceneObject>& lamp : Zelk::FindAllListPool(tail, name))
            if ((Zelk::GetChildCount(lamp) > 0) == isLight) return lamp->IsActiveInHierarchy();
        ADD_FAILURE() << name;
        return false;
    };
    EXPECT_TRUE(isShining("%TailLamp", false));
    EXPECT_FALSE(isShining("%TailLamp", true)) << "throws no light by day";
    EXPECT_FALSE(isShining("%HeadLight", false));
    // The change takes effect without a frame in between. At the tail the head lights stay dark
    // even at night.
    NowTimeSettings::Instance()->Value().Set(LayoutTime::Night);
    EXPECT_TRUE(isShining("%TailLamp", true));
    EXPECT_FALSE(isShining("%HeadLight", true));
}

}  // namespace
