#include "engine/physics/CharacterController.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

class Listener : public Component {
public:
    static const Type<Listener> type;
    std::vector<std::string> heard;
    Function<void()> onHit;

private:
    void OnControllerHit(const Ref<Component>& collider) override {
        heard.push_back(collider->GetSceneObject()->Name());
        if (onHit) onHit();
    }
};
const Type<Listener> Listener::type{"Listener", Component::type};

/// A person of 1.7 units whose eyes are the object's position, as a camera walks through a layout.
class CharacterControllerTest : public testing::Test {
protected:
    CharacterControllerTest() {
        MakeBox("Ground", {0, -1, 0}, {200, 2, 200});
        Ref<SceneObject> object = SceneObject::Create("Walker");
        controller = object->AddComponent<CharacterController>();
        controller->SetRadius(0.35f);
        controller->SetHeight(1.7f);
        controller->SetCenter({0, -0.85f, 0});
        listener = object->AddComponent<Listener>();
        PutFeet({0, 0.01f, 0});
    }
    ~CharacterControllerTest() override {
        FrameLoop::Shutdown();
        Physics::SetTouchingLayers({});
        Layers::SetNames({"Default"});
    }

    Ref<BoxCollider> MakeBox(const char* name, Vector3 center, Vector3 size, Vector3 angles = {}) {
        Ref<SceneObject> object = SceneObject::Create(name);
        object->GetTransform()->SetPose(center, Quaternion::Euler(angles));
        Ref<BoxCollider> box = object->AddComponent<BoxCollider>();
        box->SetSize(size);
        return box;
    }

    Vector3 Feet() const { return controller->GetTransform()->Position() - Vector3{0, 1.7f, 0}; }
    void PutFeet(Vector3 position) {
        controller->GetTransform()->SetPosition(position + Vector3{0, 1.7f, 0});
    }
    /// With gravity, at 50 frames a second.
    void Walk(Vector3 speed, float seconds) {
        for (int i = 0; i < int(seconds * 50); i++) {
            fallSpeed = controller->IsGrounded() ? 0 : fallSpeed + 9.8f * 0.02f;
            controller->Move((speed - Vector3{0, fallSpeed, 0}) * 0.02f);
        }
    }

    Ref<CharacterController> controller;
    Ref<Listener> listener;
    float fallSpeed = 0;
};

TEST_F(CharacterControllerTest, GoesAsFarAsTheWorldAllows) {
    struct Case {
        const char* name;
        Vector3 center;
        Vector3 size;
        Vector3 angles;
        Vector3 speed;
        Vector3 feet;  // After three seconds.
        bool isGrounded = true;
    };
    const Case cases[] = {
        {"free way", {0, 0, 50}, {1, 1, 1}, {}, {0, 0, 2}, {0, 0, 6}},
        {"standing still", {0, 0, 50}, {1, 1, 1}, {}, {}, {0, 0, 0}},
        {"a wall", {0, 2, 3}, {10, 4, 2}, {}, {0, 0, 2}, {0, 0, 1.65f}},
        {"along a wall", {0, 2, 3}, {20, 4, 2}, {}, {1, 0, 2}, {3, 0, 1.65f}},
        {"a slanting wall", {0, 2, 3}, {20, 4, 2}, {0, 45, 0}, {0, 0, 2}, {-2.46f, 0, 3.54f}},
        {"a leaning wall", {0, 2, 3}, {20, 8, 2}, {-20, 0, 0}, {0, 0, 2}, {0, 0, 1.79f}},
        {"a low step", {0, 0, 5}, {10, 0.5f, 6}, {}, {0, 0, 2}, {0, 0.25f, 6}},
        {"a high step", {0, 0, 5}, {10, 1, 6}, {}, {0, 0, 2}, {0, 0, 1.65f}},
        {"a gentle slope", {0, 0, 5}, {10, 1, 20}, {-20, 0, 0}, {0, 0, 2}, {0, 0.79f, 5.7f}},
        {"a steep slope", {0, 0, 5}, {10, 1, 20}, {-60, 0, 0}, {0, 0, 2}, {0, 0, 4.21f}},
        {"a low beam", {0, 1.8f, 3}, {10, 0.5f, 1}, {}, {0, 0, 2}, {0, 0, 2.15f}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        Ref<BoxCollider> box = MakeBox("Obstacle", each.center, each.size, each.angles);
        PutFeet({0, 0.01f, 0});
        Walk({}, 0.1f);
        Walk(each.speed, 3);
        EXPECT_NEAR(Feet().x, each.feet.x, 0.05f);
        EXPECT_NEAR(Feet().y, each.feet.y, 0.05f);
        EXPECT_NEAR(Feet().z, each.feet.z, 0.05f);
        EXPECT_EQ(controller->IsGrounded(), each.isGrounded);
        DestroyNow(box->GetSceneObject());
    }
}

TEST_F(CharacterControllerTest, FallsJumpsAndSlidesDownWhatIsTooSteep) {
    PutFeet({0, 5, 0});
    Walk({}, 0.5f);
    EXPECT_FALSE(controller->IsGrounded());
    EXPECT_NEAR(Feet().y, 5 - 1.25f, 0.1f);
    Walk({}, 1);
    EXPECT_TRUE(controller->IsGrounded());
    EXPECT_NEAR(Feet().y, 0, 0.02f);
    Vector3 resting = Feet();
    Walk({}, 5);
    EXPECT_LT(Distance(Feet(), resting), 1e-4f);

    MakeBox("Beam", {0, 2.5f, 0}, {1, 0.2f, 1});
    controller->Move({0, 2, 0});
    EXPECT_FALSE(controller->IsGrounded());
    EXPECT_NEAR(Feet().y, 0.7f, 0.02f);

    MakeBox("Roof", {10, 0, 0}, {10, 10, 10}, {0, 0, 30});
    PutFeet({13.5f, 8, 0});
    Walk({}, 0.9f);
    EXPECT_FALSE(controller->IsGrounded());
    Walk({}, 3);
    EXPECT_TRUE(controller->IsGrounded());
    EXPECT_NEAR(Feet().y, 0, 0.02f);
}

TEST_F(CharacterControllerTest, ClimbsAStepWhoseEdgeIsMissing) {
    // As simple models have it: a wall, a gap, and behind that the top.
    const Vector3 vertices[] = {{-5, 0, 3},        {-5, 0.25f, 3},   {5, 0.25f, 3},   {5, 0, 3},
                                {-5, 0.26f, 3.1f}, {-5, 0.26f, 9.f}, {5, 0.26f, 9.f}, {5, 0.26f, 3.1f}};
    const int indices[] = {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7};
    SceneObject::Create("Step")->AddComponent<MeshCollider>()->SetMesh(vertices, indices);
    Walk({}, 0.1f);
    Walk({0, 0, 2}, 3);
    EXPECT_NEAR(Feet().y, 0.27f, 0.02f);
    EXPECT_NEAR(Feet().z, 6, 0.1f);
}

TEST_F(CharacterControllerTest, KeepsItsFeetOnTheGroundDownhill) {
    MakeBox("Hill", {0, 0, 0}, {10, 1, 40}, {20, 0, 0});
    for (int i = 0; i < 10; i++) MakeBox("Stair", {0, 0, 20 - float(i)}, {10, 0.5f * float(i), 1});
    for (Vector3 top : {Vector3{0, 6.5f, -15}, Vector3{0, 2.3f, 11}}) {
        PutFeet(top);
        Walk({}, 1);
        for (int i = 0; i < 60; i++) {
            Walk({0, 0, 7}, 0.02f);
            ASSERT_TRUE(controller->IsGrounded()) << Feet().z;
        }
        EXPECT_LT(Feet().y, top.y - 2);
    }
}

TEST_F(CharacterControllerTest, OnlySolidCollidersOfTouchingLayersStopIt) {
    Layers::SetNames({"Default", "Player", "Glass"});
    controller->GetSceneObject()->SetLayer(1);
    MakeBox("Trigger", {0, 1, 2}, {1, 1, 1})->SetTrigger(true);
    Ref<BoxCollider> hat = MakeBox("Hat", {0, 1.9f, 0}, {1, 0.3f, 1});
    hat->GetTransform()->SetParent(controller->GetTransform());
    MakeBox("Glass", {0, 1, 4}, {1, 1, 1})->GetSceneObject()->SetLayer(2);
    Physics::SetTouchingLayers({{"Player", "Default"}});
    Walk({0, 0, 2}, 3);
    EXPECT_NEAR(Feet().z, 6, 0.02f);
    EXPECT_NEAR(Feet().y, 0, 0.02f);
    EXPECT_THAT(listener->heard, testing::Each("Ground"));

    Physics::SetTouchingLayers({{"Player", "Default"}, {"Player", "Glass"}});
    Walk({0, 0, -2}, 2);
    EXPECT_NEAR(Feet().z, 4.86f, 0.02f);
    EXPECT_THAT(listener->heard, testing::Contains("Glass"));
}

TEST_F(CharacterControllerTest, WhoeverHearsOfAHitMayPutItElsewhere) {
    MakeBox("Rail", {0, 1, 2}, {10, 2, 1});
    listener->onHit = [&] {
        if (listener->heard.back() != "Rail") return;
        controller->SetEnabled(false);
        PutFeet({0, 1.5f, 20});
        controller->SetEnabled(true);
    };
    controller->Move({0, 0, 5});
    EXPECT_EQ(Feet(), Vector3({0, 1.5f, 20}));
    listener->onHit = [&] { DestroyNow(controller->GetSceneObject()); };
    controller->Move({0, -5, 0});
    EXPECT_EQ(controller, nullptr);
}

TEST_F(CharacterControllerTest, StandsStillWhileDisabledAndGivesWayToWhatMoves) {
    controller->SetEnabled(false);
    controller->Move({0, 0, 1});
    EXPECT_NEAR(Feet().z, 0, 1e-5f);
    EXPECT_FALSE(Physics::OverlapAny(Solid::Sphere({0, 1, 0}, 0.1f)));
    controller->SetEnabled(true);
    EXPECT_TRUE(Physics::OverlapAny(Solid::Sphere({0, 1, 0}, 0.1f)));

    Ref<BoxCollider> train = MakeBox("Train", {0, 2, -10}, {3, 4, 10});
    for (int i = 0; i < 100; i++) {
        train->GetTransform()->SetPosition({0, 2, -10 + 0.1f * float(i)});
        Walk({}, 0.02f);
    }
    EXPECT_NEAR(Feet().z, 5.26f, 0.03f);
    EXPECT_NEAR(Feet().y, 0, 0.02f);
}

TEST_F(CharacterControllerTest, NeverGetsIntoOrThroughAnything) {
    // A small town of all kinds of blocks on hilly ground, and a walker who tries every way through it.
    std::mt19937 random(3);
    auto number = [&](float from, float to) {
        return std::uniform_real_distribution<float>(from, to)(random);
    };
    constexpr int size = 20;
    std::vector<Vector3> vertices;
    std::vector<int> indices;
    for (int x = 0; x <= size; x++)
        for (int z = 0; z <= size; z++)
            vertices.push_back({float(x) * 2 - size, number(0, 0.6f), float(z) * 2 - size});
    for (int x = 0; x < size; x++)
        for (int z = 0; z < size; z++) {
            int corner = x * (size + 1) + z;
            for (int step : {0, 1, size + 2, 0, size + 2, size + 1}) indices.push_back(corner + step);
        }
    Ref<SceneObject> hills = SceneObject::Create("Hills");
    hills->AddComponent<MeshCollider>()->SetMesh(vertices, indices);
    for (int i = 0; i < 80; i++)
        MakeBox("Block", {number(-18, 18), number(0, 2), number(-18, 18)},
                {number(0.1f, 4), number(0.1f, 3), number(0.1f, 4)},
                {number(-30, 30), number(0, 360), number(-30, 30)});
    for (float wall : {-1.f, 1.f}) {
        MakeBox("Wall", {wall * 19, 5, 0}, {1, 10, 40});
        MakeBox("Wall", {0, 5, wall * 19}, {40, 10, 1});
    }

    float far = 0;
    for (int walk = 0; walk < 30; walk++) {
        PutFeet({number(-17, 17), 6, number(-17, 17)});
        fallSpeed = 0;
        for (int i = 0; i < 30; i++) {
            Walk(Vector3{number(-1, 1), 0, number(-1, 1)} * 6, 0.2f);
            Vector3 feet = Feet();
            far = std::max(far, std::abs(feet.x));
            controller->SetEnabled(false);
            ASSERT_FALSE(Physics::OverlapAny(
                Solid::Capsule(feet + Vector3{0, 0.35f, 0}, feet + Vector3{0, 1.35f, 0}, 0.34f)))
                << walk << ", " << i << ": " << feet.x << " " << feet.y << " " << feet.z;
            controller->SetEnabled(true);
            ASSERT_GT(feet.y, -0.01f);
            ASSERT_LT(std::max(std::abs(feet.x), std::abs(feet.z)), 18.5f);
        }
    }
    EXPECT_GT(far, 10);
}

}  // namespace
}  // namespace Engine
