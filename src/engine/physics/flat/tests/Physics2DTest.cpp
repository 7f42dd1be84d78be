#include "engine/physics/flat/Physics2D.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/physics/flat/Colliders2D.h"
#include "engine/physics/flat/Joints2D.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

class Physics2DTest : public testing::Test {
protected:
    Physics2DTest() {
        Clock::Replace(&clock);
        FrameLoop::Step();  // The first frame has no length.
    }
    ~Physics2DTest() override { FrameLoop::Shutdown(); }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(1.0 / 64);
            FrameLoop::Step();
        }
    }
    template <class T>
    Ref<T> Make(Vector2 position, float turn = 0) {
        Ref<SceneObject> object = SceneObject::Create(T::type.Name());
        object->GetTransform()->SetPose({position.x, position.y, 3}, Quaternion::Euler({0, 0, turn}));
        return object->AddComponent<T>();
    }
    template <class T>
    Ref<T> MakeFalling(Vector2 position, float turn = 0) {
        Ref<T> collider = Make<T>(position, turn);
        collider->GetSceneObject()->template AddComponent<Rigidbody2D>();
        return collider;
    }
    static Vector3 PlaceOf(const Ref<Component>& component) { return component->GetTransform()->Position(); }

    ManualClock clock;
};

TEST_F(Physics2DTest, ThingsFallOntoWhatStandsStill) {
    Make<BoxCollider2D>({0, -0.5f})->SetSize({20, 1});
    // A bowl, hollow from above, and what falls into it.
    Ref<PolygonCollider2D> bowl = MakeFalling<PolygonCollider2D>({0, 1});
    bowl->SetPoints({{-2, 0}, {2, 0}, {2, 2}, {1.5f, 2}, {1.5f, 0.5f}, {-1.5f, 0.5f}, {-1.5f, 2}, {-2, 2}});
    Ref<CircleCollider2D> ball = MakeFalling<CircleCollider2D>({0.5f, 5});
    Ref<BoxCollider2D> beside = MakeFalling<BoxCollider2D>({6, 3}, 90);
    Step(64 * 4);
    EXPECT_NEAR(PlaceOf(bowl).y, 0, 0.03f);
    EXPECT_NEAR(PlaceOf(ball).y, 1, 0.05f);
    EXPECT_NEAR(PlaceOf(beside).y, 0.5f, 0.03f);
    EXPECT_EQ(PlaceOf(beside).z, 3);
    EXPECT_NEAR(std::abs(beside->GetTransform()->Right().y), 1, 0.01f);

    // Whoever lifts it may let it fall again, and what carried it may go.
    ball->GetTransform()->SetPosition({-6, 4, 3});
    Step(64 * 3);
    EXPECT_NEAR(PlaceOf(ball).y, 0.5f, 0.05f);
    EXPECT_NEAR(PlaceOf(ball).x, -6, 0.5f);
}

TEST_F(Physics2DTest, RestingThingsNoticeWhenTheirFloorGoes) {
    Ref<BoxCollider2D> floor = Make<BoxCollider2D>({0, -0.5f});
    Ref<CircleCollider2D> ball = MakeFalling<CircleCollider2D>({0, 0.5f});
    Step(64 * 3);
    ASSERT_NEAR(PlaceOf(ball).y, 0.5f, 0.03f);
    floor->GetTransform()->SetPosition({9, 0, 0});
    Step(32);
    EXPECT_LT(PlaceOf(ball).y, 0);
}

TEST_F(Physics2DTest, IgnoredCollidersGoThroughEachOther) {
    Ref<BoxCollider2D> floor = Make<BoxCollider2D>({0, -0.5f});
    Ref<CircleCollider2D> ball = MakeFalling<CircleCollider2D>({0, 0.5f});
    Step(64);
    ball->Ignore(*floor);
    Step(64);
    EXPECT_LT(PlaceOf(ball).y, -1);
}

TEST_F(Physics2DTest, Joints) {
    Ref<CircleCollider2D> hanging = MakeFalling<CircleCollider2D>({3, 0}),
                          below = MakeFalling<CircleCollider2D>({3, -1});
    Ref<DistanceJoint2D> rope = hanging->GetSceneObject()->AddComponent<DistanceJoint2D>();
    rope->SetConnectedAnchorAutomatic(false);
    rope->SetConnectedAnchor({0, 0});
    EXPECT_EQ(rope->Distance(), 3);
    Ref<FixedJoint2D> glue = below->GetSceneObject()->AddComponent<FixedJoint2D>();
    glue->SetConnectedBody(hanging->GetSceneObject()->TryGetComponent<Rigidbody2D>());
    float lowest = 0;
    for (int i = 0; i < 64 * 2; i++) {
        Step();
        lowest = std::min(lowest, PlaceOf(hanging).y);
        EXPECT_NEAR(Length(PlaceOf(hanging).Xy()), 3, 0.1f);
        EXPECT_NEAR(Distance(PlaceOf(hanging), PlaceOf(below)), 1, 0.1f);
    }
    EXPECT_LT(lowest, -2.5f);

    // What it held on to is gone: it falls, and is not tied to the world instead.
    DestroyNow(rope);
    DestroyNow(hanging->GetSceneObject());
    Step(64 * 3);
    EXPECT_LT(PlaceOf(below).y, -20);
}

TEST_F(Physics2DTest, ASpringSwingsAndAMotorHolds) {
    Ref<CircleCollider2D> weight = MakeFalling<CircleCollider2D>({0, -2}),
                          held = MakeFalling<CircleCollider2D>({5, 0});
    Ref<SpringJoint2D> spring = weight->GetSceneObject()->AddComponent<SpringJoint2D>();
    spring->SetConnectedAnchorAutomatic(false);
    spring->SetConnectedAnchor({0, 0});
    held->GetSceneObject()->AddComponent<RelativeJoint2D>();
    float lowest = 0;
    for (int i = 0; i < 64 * 2; i++) {
        Step();
        lowest = std::min(lowest, PlaceOf(weight).y);
    }
    EXPECT_LT(lowest, -2.2f);
    EXPECT_GT(lowest, -4);
    EXPECT_NEAR(PlaceOf(held).y, 0, 0.2f);
}

TEST_F(Physics2DTest, TakesWhatIsNoNumberOrHasNoSize) {
    constexpr float none = std::numeric_limits<float>::quiet_NaN(),
                    huge = std::numeric_limits<float>::infinity();
    Make<BoxCollider2D>({0, -0.5f})->SetSize({2, 1});
    for (std::vector<Vector2> points : {std::vector<Vector2>{},
                                        {{0, 0}, {1, 1}},
                                        {{0, 0}, {1, 1}, {2, 2}},
                                        {{0, 0}, {1e-4f, 0}, {0, 1e-4f}},
                                        {{0, 0}, {1, 0}, {none, 1}},
                                        {{0, 0}, {1, 0}, {0.5f, huge}},
                                        {{9000, 9000}, {9000.01f, 9000}, {9000, 9000.01f}},
                                        {{0, 0}, {1e20f, 0}, {0, 1e20f}}}) {
        MakeFalling<PolygonCollider2D>({0, 2})->SetPoints(points);
        Step(4);
    }
    Ref<CircleCollider2D> ball = MakeFalling<CircleCollider2D>({0, 2});
    ball->SetRadius(none);
    ball->GetTransform()->SetLocalScale({0, 0, 0});
    Step();
    ball->GetTransform()->SetPosition({none, huge, 0});
    Step();
    ball->GetTransform()->SetLocalScale({1, 1, 1});
    ball->GetTransform()->SetPosition({0, 2, 0});
    ball->SetRadius(0.5f);
    Step(64);
    EXPECT_GT(PlaceOf(ball).y, 0);
    Ref<Rigidbody2D> body = ball->GetSceneObject()->TryGetComponent<Rigidbody2D>();
    EXPECT_THROW(body->AddForce({none, 0}), ArgumentOutOfRangeError);
    EXPECT_THROW(body->SetVelocity({0, huge}), ArgumentOutOfRangeError);
    EXPECT_THROW(Physics2D::SetGravity({0, none}), ArgumentOutOfRangeError);
}

TEST_F(Physics2DTest, AnyOutlineFalls) {
    Make<BoxCollider2D>({0, -0.5f})->SetSize({200, 1});
    std::mt19937 random(1);
    for (int i = 0; i < 300; i++) {
        // From a hundredth of a metre to a hundred metres, near its middle or far away, crossed as it
        // happens.
        auto number = [&](float most) { return std::uniform_real_distribution<float>(-most, most)(random); };
        float size = std::pow(10.f, number(2)), away = random() % 4 ? 0 : number(1000);
        std::vector<Vector2> points;
        for (unsigned corners = random() % 12; points.size() < corners;)
            points.push_back({away + number(size), number(size)});
        Ref<PolygonCollider2D> thing = MakeFalling<PolygonCollider2D>({number(50), 1 + size});
        thing->SetPoints(points);
        if (i % 5 == 0) thing->GetSceneObject()->AddComponent<DistanceJoint2D>();
        Step(3);
        EXPECT_TRUE(std::isfinite(PlaceOf(thing).x + PlaceOf(thing).y));
        if (i % 3) DestroyNow(thing->GetSceneObject());
    }
}

}  // namespace
}  // namespace Engine
