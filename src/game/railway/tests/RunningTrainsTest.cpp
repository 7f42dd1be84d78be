/*
 * Checks the finished diorama as a whole: rays test the ground and the tunnel walls, and a long
 * run watches two trains. The run first collects the cars with their bodies and bogies, then steps
 * the scene and measures each visible car against its rail, the car ahead and the other train.
 * Distances along a track wrap at its length, and warp stretches tear a train apart for a while,
 * so both need care in the comparisons.
 */
#include "RailwayTest.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Instantiate.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;

namespace {

/// A car's body seen from above.
struct Footprint {
    Vector3 center;
    Vector3 axes[2];  // Half of its width and length.

    explicit Footprint(const Transform& body) {
        constexpr float halfWide = 1.45f, halfLong = 7.7f;
        center = body.LocalToWorld().Point({0, 0, 8});
        axes[0] = body.Right() * halfWide;
        axes[1] = body.Forward() * halfLong;
    }

    // Two rectangles are apart if, along one of their four side directions, the centres are
    // further from each other than both half extents together. Two parallel cars reach 1.45 + 1.45
    // = 2.9 m sideways, so tracks 3 m apart pass and 2.8 m apart do not. Height is not among the
    // directions: a level car on a bridge would count as touching one below.
    static bool AreApart(const Footprint& a, const Footprint& b) {
        for (const Footprint* one : {&a, &b})
            for (Vector3 axis : one->axes) {
                Vector3 along = Normalized(axis);
                float reach = 0;
                for (const Footprint* other : {&a, &b})
                    for (Vector3 side : other->axes) reach += std::abs(Dot(side, along));
                if (std::abs(Dot(a.center - b.center, along)) > reach) return true;
            }
        return false;
    }
};

class RunningTrainsTest : public RailwayTest {
protected:
    // A failed assertion leaves this function but not the test that called it, so tests look for
    // what they need afterwards.
    static void Place(const char* name) {
        Ref<SceneObject> original = Assets::TryLoad<SceneObject>(name);
        ASSERT_TRUE(original) << name;
        Instantiate(original);
    }
};

TEST_F(RunningTrainsTest, TheBoardIsSolid) {
    Place("Diorama/Board");
    struct Case {
        const char* name;
        Vector3 from;
        const char* layer;
        float low, high;
    };
    const Case cases[] = {
        {"meadow", {20, 60, -41}, "Default", -0.2f, 0.2f},
        {"hill", {-75, 60, 0}, "Default", 8, 20},
        {"water", {78, 60, 14}, "Default", -1.1f, -0.9f},
        {"track", {0, 60, 30}, "Rail", 0.4f, 0.9f},
    };
    for (const Case& test : cases) {
        // The ray falls from a height of 60 and sees a single layer. That way the track is
        // measured by its own collider, whatever lies on the other layers there.
        auto hit = Physics::Raycast({test.from, -Vector3::Up()}, {.layers = Layers::Mask({test.layer})});
        ASSERT_TRUE(hit) << test.name;
        EXPECT_GT(hit->point.y, test.low) << test.name;
        EXPECT_LT(hit->point.y, test.high) << test.name;
    }
}

/// Who rides there sees no hill from within.
TEST_F(RunningTrainsTest, TheTunnelHasWallsAllTheWay) {
    Place("Diorama/Board");
    Place("Diorama/Railway");
    Ref<Rail> rail = Scenes::TryFindFirst<Rail>();
    ASSERT_TRUE(rail);
    const QueryOptions walls{.layers = Layers::Mask({"Default"}), .length = 14};
    int places = 0;
    for (int track : {0, 1})
        for (float at = 0; at < rail->GetLength(track); at++) {
            Vector3 eye = rail->GetPos(track, at) + Vector3::Up() * 2;
            // Places with x above -53 count as outside the tunnel, where open sky is right.
            if (eye.x > -53) continue;
            places++;
            // The direction comes from the next metre of track, and its cross product with up
            // gives the side. The five rays thus turn with the curve: up, both sides and both
            // slants between.
            Vector3 ahead = Normalized(rail->GetPos(track, at + 1) - rail->GetPos(track, at));
            Vector3 right = Cross(Vector3::Up(), ahead);
            for (Vector3 way : {Vector3::Up(), right, -right, right + Vector3::Up(), Vector3::Up() - right})
                EXPECT_TRUE(Physics::Raycast({eye, way}, walls)) << track << ", " << at;
        }
    // Without this the test would also pass if no place were in the tunnel at all.
    EXPECT_GT(places, 100);
}

/// The trains of the diorama for ten minutes, seen everywhere but in the tunnel.
TEST_F(RunningTrainsTest, StayOnTheirRailsAndTogether) {
    Place("Diorama/Railway");
    Place("Diorama/Trains");
    // Four seconds for the trains to be made and coupled before they are counted.
    Step(0.05, 80);
    std::vector<Ref<TrainController>> trains = Scenes::FindAll<TrainController>();
    ASSERT_EQ(trains.size(), 2u);

    struct Car {
        Ref<TrainCoach> coach;
        const IRail& track;
        Ref<Transform> body;
        std::vector<Ref<Transform>> bogies;
    };
    // One may have left out the warp stretch already, the other not yet.
    auto isWarpBetween = [](const Car& car, const Car& ahead) {
        // Walks from the car to the one ahead in steps of 5 m. If the one ahead has already passed
        // the beginning, the track's length is added: from 1190 to 10 on a track of 1200 m becomes
        // 1190 to 1210.
        float from = car.track.SearchMostNearPoint(car.coach->GetTransform()->Position());
        float to = car.track.SearchMostNearPoint(ahead.coach->GetTransform()->Position());
        if (to < from) to += car.track.Length();
        for (float at = from; at < to; at += 5)
            if (car.track.IsWarp(at)) return true;
        return false;
    };
    std::vector<std::vector<Car>> all;
    std::vector<float> travelled(trains.size());
    for (const Ref<TrainController>& train : trains) {
        ASSERT_GE(train->GetCount(), 4);
        all.emplace_back();
        for (const Ref<TrainCoach>& coach : train->GetTrainCoachs()) {
            all.back().push_back({coach, *train->Rail(), Zelk::Find(coach, "%Body")->GetTransform(), {}});
            for (const Ref<SceneObject>& bogie : Zelk::FindAllListPool(coach, "%Bogie"))
                all.back().back().bogies.push_back(bogie->GetTransform());
        }
    }
    // Well inside the tunnel, cars cannot be seen.
    auto isSeen = [](const Car& car) { return car.coach->GetTransform()->Position().x > -59; };

    // 12000 frames of 0.05 seconds make the ten minutes.
    for (int frame = 0; frame < 10 * 60 * 20 && !HasFailure(); frame++) {
        std::vector<float> before;
        for (const std::vector<Car>& cars : all) before.push_back(cars[0].coach->TrainPos);
        Step(0.05);
        for (std::size_t t = 0; t < all.size(); t++) {
            float step = all[t][0].coach->TrainPos - before[t];
            // A negative step means that the head passed the beginning of the track: from 1195 to
            // 2 on 1200 m is -1193, and with the length added 7 m.
            travelled[t] += step < 0 ? step + all[t][0].track.Length() : step;
            for (std::size_t i = 0; i < all[t].size(); i++) {
                const Car& car = all[t][i];
                if (!isSeen(car)) continue;
                for (const Ref<Transform>& bogie : car.bogies) {
                    // The search gives a first guess, which is refined over 3 m to both sides.
                    // With samples 0.25 m apart the best one is up to 0.125 m off along the track,
                    // and the limit of 0.2 has to leave room for that.
                    float nearest = 1e9f, about = car.track.SearchMostNearPoint(bogie->Position());
                    for (float along = about - 3; along < about + 3; along += 0.25f)
                        nearest = std::min(nearest, Distance(car.track.GetPos(along), bogie->Position()));
                    ASSERT_LT(nearest, 0.2f) << "off its rail: car " << i << " in frame " << frame;
                }
                // The first car has none ahead. Across a warp stretch, or with the car ahead
                // hidden, the gap says nothing about the coupling.
                if (i == 0 || !isSeen(all[t][i - 1]) || isWarpBetween(car, all[t][i - 1])) continue;
                // A coach's origin is its rear end, so the point one length ahead is its front.
                // There the rear of the next car has to be.
                Vector3 coupling = car.coach->GetTransform()->LocalToWorld().Point({0, 0, car.coach->Length});
                ASSERT_LT(Distance(coupling, all[t][i - 1].coach->GetTransform()->Position()), 0.5f)
                    << "apart: car " << i << " in frame " << frame;
            }
        }
        // Each car of one train is compared with each of the other. A pair with a hidden car is
        // passed over, since neither can be seen to touch.
        for (const Car& one : all[0])
            for (const Car& other : all[1])
                ASSERT_TRUE(!isSeen(one) || !isSeen(other) ||
                            Footprint::AreApart(Footprint(*one.body), Footprint(*other.body)))
                    << "two trains collide in frame " << frame;
    }
    // 4800 m in 600 seconds, an average of 8 m a second. A train that stood still would pass the
    // other checks.
    for (std::size_t t = 0; t < all.size(); t++)
        EXPECT_GT(travelled[t], 10 * 60 * 8) << "metres of train " << t;
}

}  // namespace
