#include <gmock/gmock.h>

#include <random>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr Vector3 down{0, -1, 0};
constexpr Vector3 right{1, 0, 0};

class QueryTest : public testing::Test {
protected:
    ~QueryTest() override { FrameLoop::Shutdown(); }

    template <class T>
    Ref<T> Make(Vector3 position, const Ref<Transform>& parent = nullptr) {
        Ref<SceneObject> object = SceneObject::Create("Thing", parent);
        object->GetTransform()->SetLocalPosition(position);
        return object->AddComponent<T>();
    }

    /// A cube from -1 to 1, with its fronts outside.
    void MakeCube(MeshCollider& collider) {
        const Vector3 corners[] = {{-1, -1, -1}, {1, -1, -1}, {1, 1, -1}, {-1, 1, -1},
                                   {-1, -1, 1},  {1, -1, 1},  {1, 1, 1},  {-1, 1, 1}};
        const int indices[] = {0, 3, 2, 0, 2, 1, 4, 5, 6, 4, 6, 7, 0, 1, 5, 0, 5, 4,
                               3, 7, 6, 3, 6, 2, 0, 4, 7, 0, 7, 3, 1, 2, 6, 1, 6, 5};
        collider.SetMesh(corners, indices);
    }

    static std::string Show(const std::optional<CastHit>& hit) {
        if (!hit) return "nothing";
        char text[100];
        std::snprintf(text, sizeof text, "%.2f (%.2f %.2f %.2f)", hit->distance, hit->normal.x + 0.0001,
                      hit->normal.y + 0.0001, hit->normal.z + 0.0001);
        return text;
    }
};

TEST_F(QueryTest, RaysMeetEachKindOfColliderAtAnyScale) {
    struct Case {
        const char* name;
        Vector3 scale;
        Vector3 angles;
        Ray ray;
        const char* box;
        const char* sphere;
        const char* capsule;
        const char* mesh;
    };
    // A box and a mesh of size 2, a ball of radius 1, a capsule of radius 1 and height 4; all at x = 10.
    const Case cases[] = {
        {"from the side",
         {1, 1, 1},
         {},
         {{0, 0, 0}, right},
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)"},
        {"direction of any length",
         {1, 1, 1},
         {},
         {{0, 0, 0}, right * 0.2f},
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)",
         "9.00 (-1.00 0.00 0.00)"},
        {"from above",
         {1, 1, 1},
         {},
         {{10, 9, 0}, down},
         "8.00 (0.00 1.00 0.00)",
         "8.00 (0.00 1.00 0.00)",
         "7.00 (0.00 1.00 0.00)",
         "8.00 (0.00 1.00 0.00)"},
        {"from very far",
         {1, 1, 1},
         {},
         {{10, 9000, 0.5f}, down},
         "8999.00 (0.00 1.00 0.00)",
         "8999.13 (0.00 0.87 0.50)",
         "8998.13 (0.00 0.87 0.50)",
         "8999.00 (0.00 1.00 0.00)"},
        {"starting inside",
         {1, 1, 1},
         {},
         {{10, 0.2f, 0}, right},
         "nothing",
         "nothing",
         "nothing",
         "nothing"},
        {"behind", {1, 1, 1}, {}, {{20, 0, 0}, right}, "nothing", "nothing", "nothing", "nothing"},
        {"passing by", {1, 1, 1}, {}, {{0, 3.1f, 0}, right}, "nothing", "nothing", "nothing", "nothing"},
        {"without direction", {1, 1, 1}, {}, {{0, 0, 0}, {}}, "nothing", "nothing", "nothing", "nothing"},
        {"scaled",
         {2, 0.5f, 1},
         {},
         {{0, 0, 0}, right},
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)"},
        {"mirrored",
         {-2, 1, 1},
         {},
         {{0, 0, 0}, right},
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)",
         "8.00 (-1.00 0.00 0.00)"},
        {"turned",
         {1, 1, 1},
         {0, 0, 45},
         {{0, 0.1f, 0}, right},
         "8.69 (-0.71 0.71 0.00)",
         "9.01 (-0.99 0.10 0.00)",
         "8.50 (-0.79 -0.61 0.00)",
         "8.69 (-0.71 0.71 0.00)"},
        {"flattened",
         {1, 0, 1},
         {},
         {{10.2f, 9, 0}, down},
         "9.00 (0.00 1.00 0.00)",
         "8.02 (0.20 0.98 0.00)",
         "8.02 (0.20 0.98 0.00)",
         "nothing"},
        {"scaled to nothing", {0, 0, 0}, {}, {{0, 0, 0}, right}, "nothing", "nothing", "nothing", "nothing"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        auto ask = [&]<class T>(const char* expected, auto prepare) {
            Ref<T> collider = Make<T>({10, 0, 0});
            prepare(*collider);
            collider->GetTransform()->SetLocalScale(each.scale);
            collider->GetTransform()->SetLocalRotation(Quaternion::Euler(each.angles));
            EXPECT_EQ(Show(Physics::Raycast(each.ray)), expected) << collider->GetType().Name();
            EXPECT_EQ(Physics::RaycastAny(each.ray), expected != std::string("nothing"));
            DestroyNow(collider->GetSceneObject());
        };
        ask.operator()<BoxCollider>(each.box, [](BoxCollider& box) { box.SetSize({2, 2, 2}); });
        ask.operator()<SphereCollider>(each.sphere, [](SphereCollider& sphere) { sphere.SetRadius(1); });
        ask.operator()<CapsuleCollider>(each.capsule, [](CapsuleCollider& capsule) {
            capsule.SetRadius(1);
            capsule.SetHeight(4);
        });
        ask.operator()<MeshCollider>(each.mesh, [&](MeshCollider& mesh) { MakeCube(mesh); });
    }
}

TEST_F(QueryTest, CastsEndWhereOverlapsBegin) {
    // Whatever stands there, however it was turned, stretched and mirrored: on its way a solid touches
    // nothing before the reported distance, and something there.
    std::mt19937 random(7);
    auto number = [&](float from, float to) {
        return std::uniform_real_distribution<float>(from, to)(random);
    };
    auto vector = [&](float size) {
        return Vector3{number(-size, size), number(-size, size), number(-size, size)};
    };
    int hits = 0, differences = 0;
    for (int i = 0; i < 400; i++) {
        Ref<SceneObject> parent = SceneObject::Create("Parent");
        parent->GetTransform()->SetLocalScale({number(0.5f, 2), number(0.5f, 2), number(-2, -0.5f)});
        Ref<Collider> collider;
        switch (i % 4) {
            case 0:
                collider = Make<BoxCollider>(vector(2), parent->GetTransform());
                break;
            case 1:
                collider = Make<SphereCollider>(vector(2), parent->GetTransform());
                break;
            case 2:
                collider = Make<CapsuleCollider>(vector(2), parent->GetTransform());
                break;
            default:
                Ref<MeshCollider> mesh = Make<MeshCollider>(vector(2), parent->GetTransform());
                MakeCube(*mesh);
                collider = mesh;
        }
        collider->GetTransform()->SetLocalRotation(Quaternion::Euler(vector(180)));

        Vector3 from = Normalized(vector(1)) * 12;
        Vector3 direction = Normalized(vector(2) - from);
        const Solid solids[] = {
            Solid::Sphere(from, 0.001f),
            Solid::Sphere(from, number(0.1f, 2)),
            Solid::Capsule(from, from + vector(2), number(0.1f, 1)),
            Solid::Box(from, {number(0.1f, 1), number(0.1f, 1), number(0.1f, 1)},
                       Quaternion::Euler(vector(180))),
        };
        for (const Solid& solid : solids) {
            auto touches = [&](float distance) {
                Solid there = solid;
                there.center += direction * distance;
                return Physics::OverlapAny(there);
            };
            if (touches(0)) continue;
            std::optional<CastHit> hit = Physics::Cast(solid, direction);
            float end = hit ? hit->distance : 30;
            for (float distance = 0; distance < end - 0.01f; distance += 0.1f)
                EXPECT_FALSE(touches(distance)) << i << ": at " << distance << " of " << end;
            EXPECT_EQ(Physics::CastAny(solid, direction), bool(hit));
            if (!hit) continue;
            hits++;
            EXPECT_FALSE(touches(end - 0.01f)) << i;
            EXPECT_TRUE(touches(end + 0.0005f)) << i;
            EXPECT_LT(Dot(hit->normal, direction), 0);
            Solid aside = solid;
            aside.center += direction * end + hit->normal * 0.01f;
            EXPECT_FALSE(Physics::OverlapAny(aside)) << i;
            EXPECT_TRUE(Physics::OverlapAny(Solid::Sphere(hit->point, 0.01f))) << i;
        }
        // A ray is a very thin ball, wherever it begins.
        for (int k = 0; k < 20; k++) {
            Ray ray{vector(4), Normalized(vector(1))};
            std::optional<CastHit> hit = Physics::Raycast(ray);
            std::optional<CastHit> thin = Physics::Cast(Solid::Sphere(ray.origin, 1e-4f), ray.direction);
            bool areAlike = hit ? thin && std::abs(hit->distance - thin->distance) < 0.005f &&
                                      Dot(hit->normal, thin->normal) > 0.99f
                                : !thin;
            differences += !areAlike;
        }
        DestroyNow(parent);
    }
    EXPECT_GT(hits, 300);
    // Of 8000. At edges and where they all but pass by, the two may see different things.
    EXPECT_LT(differences, 10);
}

TEST_F(QueryTest, APlaceIsInsideOfWhatStandsAroundIt) {
    MakeCube(*Make<MeshCollider>({}));
    Make<BoxCollider>({5, 0, 0});
    for (Vector3 inside : {Vector3{}, {0.9f, -0.9f, 0}, {5, 0, 0}})
        EXPECT_TRUE(Physics::IsInside(inside)) << inside.x;
    for (Vector3 outside : {Vector3{3, 0, 0}, {0, 1.1f, 0}, {0, -5, 0}})
        EXPECT_FALSE(Physics::IsInside(outside)) << outside.x << " " << outside.y;
    EXPECT_FALSE(Physics::IsInside({}, 0));
}

TEST_F(QueryTest, BuffersKeepTheNearestHitsInOrder) {
    std::vector<Ref<Collider>> colliders;
    for (int x : {5, 1, 4, 2, 3}) colliders.push_back(Make<SphereCollider>({float(x) * 2, 0, 0}));

    std::vector<CastHit> hits(3);
    auto found = [&](int count) {
        std::vector<float> distances;
        for (int i = 0; i < count; i++) distances.push_back(hits[std::size_t(i)].distance);
        return distances;
    };
    EXPECT_THAT(found(Physics::RaycastAll({{}, right}, hits)), ElementsAre(1.5f, 3.5f, 5.5f));
    EXPECT_EQ(hits[1].collider, colliders[3]);
    EXPECT_THAT(found(Physics::RaycastAll({{}, right}, hits, {.length = 4})), ElementsAre(1.5f, 3.5f));
    EXPECT_EQ(Physics::CastAll(Solid::Sphere({}, 0.5f), right, hits), 3);
    EXPECT_NEAR(hits[2].distance, 5, 0.001f);
    EXPECT_EQ(Physics::RaycastAll({{}, right}, {}), 0);

    std::vector<Ref<Collider>> overlapped(3);
    for (float middle : {2, 6, 10}) {
        ASSERT_EQ(Physics::OverlapAll(Solid::Box({middle + 0.1f, 0, 0}, {20, 1, 1}), overlapped), 3);
        std::vector<float> places;
        for (auto& each : overlapped) places.push_back(each->GetTransform()->Position().x);
        EXPECT_THAT(places, middle == 2   ? ElementsAre(2, 4, 6)
                            : middle == 6 ? ElementsAre(6, 8, 4)
                                          : ElementsAre(10, 8, 6));
    }
}

TEST_F(QueryTest, SolidsLeaveOutWhatTheyTouchAtTheStart) {
    Ref<BoxCollider> ground = Make<BoxCollider>({0, -1, 0});
    ground->SetSize({100, 2, 100});
    Ref<BoxCollider> house = Make<BoxCollider>({10, 1, 0});
    Ref<MeshCollider> cube = Make<MeshCollider>({0, 1, 0});
    MakeCube(*cube);

    auto hit = Physics::Cast(Solid::Sphere({0, 0.5f, 0}, 0.6f), right);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider, house);
    hit = Physics::Cast(Solid::Sphere({0, 2.5f, 0}, 0.4f), down);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider, cube);
    EXPECT_NEAR(hit->distance, 0.1f, 0.001f);
}

TEST_F(QueryTest, LayersAndTriggersAreChosenByTheCaller) {
    Layers::SetNames({"Default", "Rail", "Train"});
    Ref<BoxCollider> rail = Make<BoxCollider>({2, 0, 0});
    Ref<BoxCollider> train = Make<BoxCollider>({4, 0, 0});
    rail->GetSceneObject()->SetLayer(1);
    train->GetSceneObject()->SetLayer(2);
    auto first = [](const QueryOptions& options) {
        auto hit = Physics::Raycast({{}, right}, options);
        return hit ? hit->collider : nullptr;
    };
    EXPECT_EQ(first({}), rail);
    EXPECT_EQ(first({.layers = Layers::Mask({"Train"})}), train);
    EXPECT_EQ(first({.layers = Layers::Mask({"Default"})}), nullptr);
    // Layers change without a word to the collider.
    rail->GetSceneObject()->SetLayer(2);
    EXPECT_EQ(first({.layers = Layers::Mask({"Train"})}), rail);
    rail->SetTrigger(true);
    EXPECT_EQ(first({}), train);
    EXPECT_EQ(first({.hitsTriggers = true}), rail);
    Layers::SetNames({"Default"});
}

TEST_F(QueryTest, CollidersAreWhereTheirTransformsAreAtThisMoment) {
    Ref<SceneObject> car = SceneObject::Create("Car");
    Ref<BoxCollider> box = Make<BoxCollider>({0, 0, 5}, car->GetTransform());
    auto isAt = [](Vector3 place) { return Physics::OverlapAny(Solid::Sphere(place, 0.1f)); };
    EXPECT_TRUE(isAt({0, 0, 5}));

    car->GetTransform()->SetLocalPosition({100, 0, 0});
    EXPECT_TRUE(isAt({100, 0, 5}));
    EXPECT_FALSE(isAt({0, 0, 5}));
    car->GetTransform()->SetLocalRotation(Quaternion::Euler({0, 90, 0}));
    EXPECT_TRUE(isAt({105, 0, 0}));
    // Other code has asked for the pose in between.
    car->GetTransform()->SetLocalPosition({50, 0, 0});
    EXPECT_NEAR(box->WorldBounds().center.x, 55, 1e-3f);
    EXPECT_TRUE(isAt({55, 0, 0}));

    box->GetTransform()->SetParent(nullptr, false);
    EXPECT_TRUE(isAt({0, 0, 5}));
    box->SetCenter({0, 3, 0});
    box->SetSize({1, 1, 8});
    EXPECT_TRUE(isAt({0, 3, 1.2f}));
    box->SetEnabled(false);
    EXPECT_FALSE(isAt({0, 3, 5}));
    box->SetEnabled(true);
    EXPECT_TRUE(isAt({0, 3, 5}));
    box->GetSceneObject()->SetActive(false);
    EXPECT_FALSE(isAt({0, 3, 5}));
    box->GetTransform()->SetLocalPosition({7, 0, 0});
    box->GetSceneObject()->SetActive(true);
    EXPECT_TRUE(isAt({7, 3, 0}));
    DestroyNow(box->GetSceneObject());
    EXPECT_FALSE(isAt({7, 3, 0}));
}

TEST_F(QueryTest, MeshesAreSharedByCopiesAndBuiltAgainWhenAssigned) {
    Ref<MeshCollider> cube = Make<MeshCollider>({});
    EXPECT_FALSE(Physics::RaycastAny({{0, 5, 0}, down}));
    MakeCube(*cube);
    EXPECT_TRUE(Physics::RaycastAny({{0, 5, 0}, down}));

    Ref<MeshCollider> copy = Instantiate(cube);
    copy->GetTransform()->SetPosition({10, 0, 0});
    EXPECT_EQ(copy->Mesh(), cube->Mesh());
    DestroyNow(cube->GetSceneObject());
    EXPECT_TRUE(Physics::RaycastAny({{10, 5, 0}, down}));

    // A floor that is seen from above only.
    const Vector3 corners[] = {{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
    copy->SetMesh(corners, std::vector{0, 1, 2});
    EXPECT_EQ(Show(Physics::Raycast({{9.9f, 5, 0.1f}, down})), "5.00 (0.00 1.00 0.00)");
    EXPECT_FALSE(Physics::RaycastAny({{10.1f, 5, -0.1f}, down}));
    EXPECT_FALSE(Physics::RaycastAny({{9.9f, -5, 0.1f}, Vector3::Up()}));
    DestroyNow(copy->Mesh());
    EXPECT_FALSE(Physics::RaycastAny({{9.9f, 5, 0.1f}, down}));
    copy->SetMesh(nullptr);
    EXPECT_FALSE(Physics::RaycastAny({{9.9f, 5, 0.1f}, down}));

    EXPECT_THROW(copy->SetMesh(corners, std::vector{0, 1, 3}), ArgumentOutOfRangeError);
    EXPECT_THROW(copy->SetMesh(corners, std::vector{0, 1}), ArgumentError);
}

}  // namespace
}  // namespace Engine
