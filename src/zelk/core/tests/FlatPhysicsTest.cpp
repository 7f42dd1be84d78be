#include "engine/physics/Rigidbody.h"
#include "engine/physics/flat/Colliders2D.h"
#include "engine/physics/flat/Physics2D.h"
#include "zelk/core/objects/JointExtensions.h"
#include "zelk/core/objects/VantorObjectExtension.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using namespace JointExtensions;
using namespace VantorObjectExtension;

struct FlatPhysicsTest : FrameFixture {
    static Ref<SceneObject> Make(Vector3 position) {
        Ref<SceneObject> object = SceneObject::Create("Car");
        object->GetTransform()->SetPosition(position);
        return object;
    }
    Ref<SceneObject> car = Make({0, 0, 0}), next = Make({2, 4, 0});
};

TEST_F(FlatPhysicsTest, JointsAreTiedWhereThingsStand) {
    Ref<SpringJoint2D> spring = ConnectJoint2D(car->AddComponent<SpringJoint2D>(), next);
    EXPECT_NEAR(spring->Distance(), std::sqrt(20.f), 0.001f);
    EXPECT_EQ(spring->ConnectedBody(), next->TryGetComponent<Rigidbody2D>());
    EXPECT_EQ(spring->ConnectedAnchor(), Vector2());

    next->GetTransform()->SetLocalScale({2, 2, 2});
    Ref<FixedJoint2D> fixed = ConnectJoint2D(car->AddComponent<FixedJoint2D>(), next);
    EXPECT_EQ(fixed->Anchor(), Vector2(1, 2));
    EXPECT_EQ(fixed->ConnectedAnchor(), Vector2(-0.5f, -1));

    Ref<SceneObject> plain = Make({0, 1, 0});
    EXPECT_FALSE(ConnectJoint2D(car->AddComponent<RelativeJoint2D>(), plain)->ConnectedBody());
    EXPECT_FALSE(plain->TryGetComponent<Rigidbody2D>());
}

TEST_F(FlatPhysicsTest, JointsFindOutWhatTheyCan) {
    Ref<DistanceJoint2D> joint = car->AddComponent<DistanceJoint2D>();
    joint->SetConnectedBody(next->AddComponent<Rigidbody2D>());
    EXPECT_EQ(joint->ConnectedAnchor(), Vector2(-2, -4));
    EnableAutoConfigure(joint, false)->SetDistance(7);
    joint->SetConnectedAnchor({1, 1});
    EXPECT_EQ(joint->Distance(), 7);
    EXPECT_EQ(EnableAutoConfigure(joint, true)->Distance(), 0);

    Ref<SpringJoint> solid = car->AddComponent<SpringJoint>();
    solid->connectedBody = next->AddComponent<Rigidbody>();
    EXPECT_EQ(EnableAutoConfigure(solid, true)->ConnectedAnchor(), Vector3(-2, -4, 0));
    EnableAutoConfigure(car->AddComponent<ConfigurableJoint>(), false);
}

TEST_F(FlatPhysicsTest, ExplosionsPushWhatIsNear) {
    struct {
        const char* name;
        Vector2 center;
        Vector2 velocity, lifted;
    } const explosions[] = {
        {"beside", {-1, 0}, {0.5f, 0}, {0.5f, 0.75f}},
        {"right here", {0, 0}, {0, 0}, {0, 0.75f}},
        {"too far away", {-2, 0}, {0, 0}, {0, 0}},
    };
    for (const auto& explosion : explosions) {
        SCOPED_TRACE(explosion.name);
        for (bool isLifted : {false, true}) {
            Ref<SceneObject> ball = Make({0, 0, 0});
            Ref<Rigidbody2D> body = ball->AddComponent<Rigidbody2D>();
            float force = 1 / Time::FixedStep();
            if (isLifted)
                AddExplosionForce(*body, force, explosion.center, 2, 0.5f);
            else
                AddExplosionForce(*body, force, explosion.center, 2);
            while (body->Velocity() == Vector2()) Step();
            Vector2 change = body->Velocity() - Physics2D::Gravity() * Time::FixedStep();
            Vector2 expected = isLifted ? explosion.lifted : explosion.velocity;
            EXPECT_NEAR(Distance(change, expected), 0, 0.01f) << change.x << " " << change.y;
            DestroyNow(ball);
        }
    }
}

TEST_F(FlatPhysicsTest, ChildrenGoThroughEachOther) {
    car->AddComponent<CircleCollider2D>();
    next->GetTransform()->SetParent(car->GetTransform());
    Ref<BoxCollider2D> box = next->AddComponent<BoxCollider2D>();
    IgnorePhysics2DChildren(car);
    EXPECT_TRUE(box->Ignores(car->GetComponent<CircleCollider2D>()));
}

}  // namespace
}  // namespace Zelk
