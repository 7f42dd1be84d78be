#include "RailwayTest.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "game/railway/RailInterp.h"

using namespace Engine;

namespace {

class RailTest : public RailwayTest {};

constexpr float near = 0.02f;

void ExpectNear(Vector3 place, Vector3 expected, float distance = near) {
    EXPECT_LT(Distance(place, expected), distance)
        << place.x << " " << place.y << " " << place.z << " in place of " << expected.x << " " << expected.y
        << " " << expected.z;
}

TEST_F(RailTest, TracksLieBesideTheRailAndRunInOppositeDirections) {
    struct Case {
        const char* name;
        int number;
        bool isInverse;
        bool isDouble;
        int track;
        // 10 and 11 m along the track, which begins in the corner and first follows a side of the loop.
        Vector3 at10, at11;
    };
    // From the corner, the rail first runs toward +x; against its points, toward +z.
    const Case cases[] = {
        {"first track runs against the points", 1, false, true, 0, {-1.6f, 0, 10}, {-1.6f, 0, 11}},
        {"second track runs with the points", 1, false, true, 1, {10, 0, 1.6f}, {11, 0, 1.6f}},
        {"inverse", 1, true, true, 0, {10, 0, 1.6f}, {11, 0, 1.6f}},
        {"second rail", 2, false, true, 0, {10, 0, 1.6f}, {11, 0, 1.6f}},
        {"single track", 1, false, false, 1, {10, 0, 0}, {11, 0, 0}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<Rail> rail = PlanRail({{{0, 0, 0}}, {{400, 0, 0}}, {{400, 0, 200}}, {{0, 0, 200}}});
        rail->number = test.number;
        rail->InverseDirection = test.isInverse;
        rail->IsDubleTruck = test.isDouble;
        rail->GetSceneObject()->SetActive(true);
        RailSelector track(rail, test.track);
        EXPECT_EQ(track.Number(), 10 * test.number + test.track);
        ExpectNear(track.GetPos(10), test.at10);
        ExpectNear(track.GetPos(11), test.at11);
        DestroyNow(rail->GetSceneObject());
    }
}

TEST_F(RailTest, EveryDistanceLeadsOntoTheLoop) {
    Ref<Rail> rail = MakeBigLoop();
    float length = rail->GetLength(1);
    EXPECT_NEAR(length, 1200, 10);
    for (float along : {0.f, 37.5f, 611.f, 1100.f})
        for (int rounds : {-25, -2, -1, 1, 3}) {
            SCOPED_TRACE(std::to_string(along) + " m and " + std::to_string(rounds) + " rounds");
            ExpectNear(rail->GetPos(1, along + float(rounds) * length), rail->GetPos(1, along), 0.05f);
        }
}

TEST_F(RailTest, ControlsBendAStretch) {
    Ref<Rail> rail = PlanRail({{{0, 0, 0}, {{50, 0, -100}}},
                               {{100, 0, 0}, {{140, 0, 0}, {140, 0, 60}}},
                               {{100, 0, 60}},
                               {{0, 0, 60}}});
    rail->IsDubleTruck = false;
    rail->GetSceneObject()->SetActive(true);
    auto passes = [&](Vector3 place) {
        float nearest = 1e9f;
        for (float t = 0; t < rail->GetLength(1); t += 0.05f)
            nearest = std::min(nearest, Distance(rail->GetPos(1, t), place));
        return nearest < 0.1f;
    };
    EXPECT_TRUE(passes({50, 0, -50})) << "the middle of a stretch with one control";
    EXPECT_TRUE(passes({130, 0, 30})) << "the middle of a stretch with two controls";
    EXPECT_TRUE(passes({50, 0, 60})) << "the middle of a straight stretch";
    EXPECT_FALSE(passes({50, 0, 0}));
    EXPECT_EQ(rail->GetTransform()->Child(3)->GetSceneObject()->Name(), "3");
}

TEST_F(RailTest, PointsAndControlsAreAddedStraightOn) {
    Ref<Rail> rail = PlanRail({{{0, 0, 0}}, {{50, 0, 0}}, {{50, 0, 50}}});
    auto pointAt = [&](int i) {
        return rail->GetTransform()->Child(i)->GetSceneObject()->TryGetComponent<RailPoint>();
    };
    Ref<RailPoint> second = pointAt(1);
    second->Add();
    EXPECT_EQ(rail->GetTransform()->ChildCount(), 4);
    ExpectNear(pointAt(2)->GetTransform()->Position(), {60, 0, 0});
    EXPECT_EQ(second->Next(), pointAt(2));
    EXPECT_EQ(pointAt(0)->Prev(), pointAt(3));

    pointAt(2)->Control0();
    pointAt(2)->Control1();
    pointAt(2)->Control1();
    ASSERT_EQ(pointAt(2)->GetTransform()->ChildCount(), 2);
    ExpectNear(pointAt(2)->GetControl(0)->Position(), {70, 0, 0});
    ExpectNear(pointAt(2)->GetControl(1)->Position(), {40, 0, 50});
}

TEST_F(RailTest, TurnsAreMeasuredFromTheWayBefore) {
    Ref<Rail> rail = MakeBigLoop();
    EXPECT_NEAR(rail->GetR(1, 100, 130), 0, 0.1f);
    float corner = 400 - 1.6f;
    EXPECT_NEAR(rail->GetR(1, corner, corner + 30), 90, 8) << "to the left";
    float otherCorner = 200 - 1.6f;
    EXPECT_NEAR(rail->GetR(0, otherCorner, otherCorner + 30), -90, 8) << "to the right";
    EXPECT_EQ(rail->SearchMostNearPoint(1, {101, 3, 20}), 100);
}

TEST_F(RailTest, NothingMayBeBuiltOnTheRailButInItsWarpStretch) {
    // In a scene of its own beside the active one.
    Ref<Scene> other = Scenes::Create("Active");
    Scenes::SetActive(other);
    Ref<Rail> rail = PlanRail({{{0, 0, 0}},
                               {{399, 0, 0}},
                               Side({400, 0, 0}, {400, 0, 200}, true),
                               {{400, 0, 200}},
                               {{200, 0, 200}},
                               {{0, 0, 200}}});
    scene->Take(rail->GetSceneObject());
    rail->GetTransform()->Child(4)->GetSceneObject()->GetComponent<RailPoint>().widthRightSide = 2;
    rail->GetSceneObject()->SetActive(true);

    struct Case {
        const char* name;
        const char* layer;
        Vector3 place;
        bool isTaken;
    };
    const Case cases[] = {
        {"on the rail", "RailCollider2", {200, 1, 0}, true},
        {"6 m beside it", "RailCollider2", {200, 1, 6}, true},
        {"7 m beside it", "RailCollider2", {200, 1, 7}, false},
        {"near", "RailColliderNear", {200, 1, 3}, true},
        {"not quite near", "RailColliderNear", {200, 1, 4}, false},
        {"warp stretch", "RailCollider", {400, 1, 100}, false},
        // The rail runs toward -x here.
        {"narrow side", "RailCollider", {100, 1, 204}, false},
        {"wide side of the same stretch", "RailCollider", {100, 1, 196}, true},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Physics::OverlapAny(Solid::Sphere(test.place, 0.1f),
                                      {.layers = Layers::Mask({test.layer}), .hitsTriggers = true}),
                  test.isTaken)
            << test.name;
    EXPECT_FALSE(
        Physics::OverlapAny(Solid::Sphere({200, 1, 0}, 0.1f), {.layers = Layers::Mask({"RailCollider"})}))
        << "is a trigger";

    EXPECT_TRUE(other->Roots().empty());
    Scenes::Unload(scene);
    Step(0.02);
    EXPECT_FALSE(Physics::OverlapAny(Solid::Sphere({200, 1, 0}, 5), {.hitsTriggers = true}));
}

}  // namespace
