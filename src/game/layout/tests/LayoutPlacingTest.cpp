/*
 * Tests the geometry of placing models by touch: which model a finger means, where a held one may
 * stand, what is carried by what, how a model leans, and how an object changes between held and
 * placed. The fixture names the layers and lays the ground; the tests add boxes to it, so the
 * expected heights and distances follow from their centres and sizes. The layer of a box decides
 * whether a ray stops at it, passes it or finds a model, and a model that is held moves to another
 * layer than one that stands.
 */
#include "game/layout/LayoutPlacing.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Layers.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/SteadyTurn.h"
#include "game/railway/Structure.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/rendering/effects/OutlineRenderer.h"

using namespace Engine;

namespace {

/// A meadow at height 0 that can be looked at from above.
class LayoutPlacingTest : public Zelk::FrameFixture {
protected:
    LayoutPlacingTest() {
        // The names come first, since AddBox looks its layer up by name. The ground is 2 high
        // around -1, so its top is at 0, and it ends at 500 to each side: a point at 600 is beyond
        // it.
        Layers::SetNames({"Default", "Train", "Rail", "Parts", "Placing", "ViewCamera"});
        AddBox("Ground", "Default", {0, -1, 0}, {1000, 2, 1000});
    }
    ~LayoutPlacingTest() override { Layers::SetNames({}); }

    static Ref<SceneObject> AddBox(std::string_view name, std::string_view layer, Vector3 center,
                                   Vector3 size, const Ref<Transform>& parent = nullptr) {
        Ref<SceneObject> object = SceneObject::Create(name, parent);
        object->SetLayer(Layers::TryFind(layer));
        object->GetTransform()->SetPosition(center);
        object->AddComponent<BoxCollider>()->SetSize(size);
        return object;
    }
    /// Its shape is one level below.
    static Ref<PlacedModel> AddModel(std::string_view name, Vector3 place, Vector3 size) {
        Ref<SceneObject> object = SceneObject::Create(name);
        object->GetTransform()->SetPosition(place);
        // Raised by half its height, so that the model's own position is at its foot: a house of
        // height 8 at 0 reaches from 0 to 8. A size of {} leaves a model that is hardly more than
        // a point.
        AddBox("Shape", "Parts", place + Vector3{0, size.y / 2, 0}, size, object->GetTransform());
        return LayoutPlacing::RequirePlacedModel(object);
    }
    /// It is as large as what it is solid with.
    static void Show(const Ref<SceneObject>& box) {
        Vector3 half = box->GetComponent<BoxCollider>().Size() / 2;
        Ref<Mesh> mesh = New<Mesh>();
        // Bounds are given by their centre and half their size: a box of {10, 3, 4} gets {5, 1.5,
        // 2}.
        mesh->SetBounds({{}, half});
        box->AddComponent<MeshRenderer>()->SetMesh(mesh);
    }
    // As far up as back, so the 45 degrees of the camera below look straight at the origin.
    static constexpr Vector3 eyes{0, 60, -60};
    static Ray LookAt(Vector3 point) { return {eyes, Normalized(point - eyes)}; }
    static Ref<Camera> AddCamera() {
        Ref<SceneObject> object = SceneObject::Create("Camera");
        object->SetTag("MainCamera");
        object->GetTransform()->SetPose(eyes, Quaternion::Euler({45, 0, 0}));
        Ref<Camera> camera = object->AddComponent<Camera>();
        camera->aspect = 16 / 9.f;
        return camera;
    }
    static std::string NameOf(const Ref<PlacedModel>& model) {
        return model ? model->GetSceneObject()->Name() : "nothing";
    }
};

TEST_F(LayoutPlacingTest, FindsTheModelThatThePlayerMeans) {
    AddCamera()->fieldOfView = 100;
    AddModel("House", {}, {6, 8, 6});
    Ref<PlacedModel> lamp = AddModel("Lamp", {30, 0, 0}, {0.4f, 4, 0.4f});
    AddModel("Hut", {-60, 0, 40}, {4, 4, 4});
    AddBox("Hill", "Default", {-50, 0, 10}, {60, 60, 6});
    AddBox("Train", "Train", {0, 10, -10}, {20, 4, 4});

    struct Case {
        const char* name;
        Vector3 touched;
        const char* found;
        Ref<PlacedModel> target = nullptr;
    };
    // The ray to the house enters the train's box at about z -8.6 and still finds the house,
    // whereas the hill, about 21 high on the way to the hut's ray at z 7 and rising to 30, stops
    // it. The lamp's side is at x 30.2, so a touch at 31 misses it by 0.8 and still means it. With
    // a target given, another model in the way is not taken instead.
    const Case cases[] = {
        {"a house behind a train", {0, 4, 0}, "House"},
        {"beside a thin lamp", {31, 1, 0}, "Lamp"},
        {"an empty meadow", {80, 0, 0}, "nothing"},
        {"behind a hill", {-60, 2, 40}, "nothing"},
        {"the lamp, where the house is", {0, 4, 0}, "nothing", lamp},
        {"the lamp, where it is", {30, 2, 0}, "Lamp", lamp},
    };
    for (const Case& test : cases)
        EXPECT_EQ(NameOf(LayoutPlacing::Raycast(LookAt(test.touched), test.target)), test.found) << test.name;
}

TEST_F(LayoutPlacingTest, AFingerIsAsWideFromNearAsFromAfar) {
    Ref<Camera> camera = AddCamera();
    AddModel("Lamp", {}, {0.4f, 4, 0.4f});
    struct Case {
        const char* name;
        float distance;
        Vector2 lamp, finger;  // In the picture, from 0 to 1.
        const char* found;
    };
    // What counts is the distance in the picture, not in the world: 0.02 or 0.03 beside the lamp
    // finds it from 130 as from 12, while 0.1 and more does not. At the edge, a lamp at 0.96 is
    // found from 0.99 but one at 1.03 is not, since it is outside of the picture.
    const Case cases[] = {
        {"from afar, beside it", 130, {0.5f, 0.5f}, {0.52f, 0.5f}, "Lamp"},
        {"from afar, on the meadow", 130, {0.5f, 0.5f}, {0.6f, 0.5f}, "nothing"},
        {"from near, beside it", 12, {0.5f, 0.5f}, {0.53f, 0.5f}, "Lamp"},
        {"from near, on the meadow", 12, {0.5f, 0.5f}, {0.65f, 0.5f}, "nothing"},
        {"from near, outside of the picture", 8, {1.05f, 0.5f}, {0.5f, 0.5f}, "nothing"},
        {"from near, right behind the edge", 12, {1.03f, 0.5f}, {0.99f, 0.5f}, "nothing"},
        {"from near, right before the edge", 12, {0.96f, 0.5f}, {0.99f, 0.5f}, "Lamp"},
    };
    const Ref<Transform>& eye = camera->GetTransform();
    for (const Case& test : cases) {
        // Seen from the origin, the wanted point of the picture is at some offset; moving the
        // camera back by that offset brings the point to the origin, where the lamp stands.
        // Without the reset, the position from the case before would be added in.
        eye->SetPosition({});
        eye->SetPosition(-camera->ViewportToWorld({test.lamp.x, test.lamp.y, test.distance}));
        Ray ray = camera->ViewportToRay(test.finger);
        EXPECT_EQ(NameOf(LayoutPlacing::Raycast(ray)), test.found) << test.name;
    }
}

TEST_F(LayoutPlacingTest, FindsThePlaceBelowWhatIsMoved) {
    Ref<PlacedModel> house = AddModel("House", {}, {6, 8, 6}), tree = AddModel("Tree", {1, 8, 0}, {2, 4, 2});
    // The tree stands on the roof at 8 and its top is at 12. The ray at x 1 goes through both, and
    // FindPlace leaves out the model that it is asked for, so each finds the other.
    const Ray down{{1, 50, 0}, -Vector3::Up()};
    auto placeOf = [&](const Ref<PlacedModel>& model) {
        return LayoutPlacing::FindPlace(down, model->GetSceneObject())->point.y;
    };
    EXPECT_FLOAT_EQ(placeOf(tree), 8);    // On the roof.
    EXPECT_FLOAT_EQ(placeOf(house), 12);  // On the tree that is on it.
    // A held tree carries nothing, so the house now finds the meadow.
    LayoutPlacing::RequirePlacingModel(tree->GetSceneObject(), false);
    EXPECT_FLOAT_EQ(placeOf(house), 0);
    // What is hidden by a house can be moved there, too.
    Ray view = LookAt({0, 1, 8});
    // This ray meets the roof at about z 0 and would reach the meadow at about z 9. The plain
    // search stops at the roof; the one that starts from a place behind the house goes on to the
    // meadow.
    EXPECT_LT(LayoutPlacing::FindPlace(view, nullptr)->point.z, 4);
    EXPECT_GT(LayoutPlacing::FindPlaceNear({0, 0, 10}, view, nullptr)->point.z, 8);
    EXPECT_LT(LayoutPlacing::FindPlaceNear({}, LookAt({}), nullptr)->point.z, -3) << "but not into it";
    // Before a wall, not on it.
    std::optional<CastHit> floor = LayoutPlacing::FindPlace({{0, 5, -50}, Vector3::Forward()}, nullptr);
    // The ray flies at height 5 into the wall at z -3, and the place is the ground at the foot of
    // it. value() throws if there is none, so the lines after it can use the arrow.
    EXPECT_FLOAT_EQ(floor.value().point.y, 0);
    EXPECT_NEAR(floor->point.z, -3, 0.5f);
    // Its top is at 0.5 and its front at z -63. The ray at 0.3 hits that front, but the step is
    // low enough to be climbed: the place is on top of it and not before it.
    AddBox("Platform", "Default", {0, 0.25f, -60}, {20, 0.5f, 6});
    floor = LayoutPlacing::FindPlace({{0, 0.3f, -90}, Vector3::Forward()}, house->GetSceneObject());
    EXPECT_FLOAT_EQ(floor.value().point.y, 0.5f) << "on a low step";
    EXPECT_NEAR(floor->point.z, -63, 0.2f);
    Ref<PlacedModel> shed = AddModel("Shed", {40, 0, 0}, {10, 3, 4});
    Show(shed->GetTransform()->Children().front()->GetSceneObject());
    // Turned, its length of 10 lies along the ray, so its middle must stay 5 before the wall at
    // -3. It has a mesh, unlike the house moved above, which was put right at the edge of the
    // step.
    shed->GetTransform()->SetRotation(Quaternion::Euler({0, 90, 0}));
    floor = LayoutPlacing::FindPlace({{0, 5, -50}, Vector3::Forward()}, shed->GetSceneObject());
    EXPECT_NEAR(floor.value().point.z, -3 - 5, 0.5f) << "with room for all of it";
    EXPECT_FALSE(LayoutPlacing::FindPlace({{600, 50, 0}, -Vector3::Up()}, nullptr));

    // A point below the surface is brought up to it, too.
    EXPECT_TRUE(AreClose(LayoutPlacing::CheckGround({1, -2, 0}).value(), Vector3{1, 0, 0}));
    EXPECT_FALSE(LayoutPlacing::CheckGround({600, 0, 0}));
}

TEST_F(LayoutPlacingTest, WhatIsOnlyHeldIsNotBelowARoof) {
    AddBox("Roof", "Default", {0, 5, 0}, {60, 0.2f, 6});
    Ref<SceneObject> car = AddBox("Car", "Placing", {}, {3, 3, 20});
    Show(car);
    car->GetTransform()->SetRotation(Quaternion::Euler({0, 90, 0}));
    struct Case {
        const char* name;
        Vector3 aim;
        float height;
    };
    // The roof's top is at 5.1 and its front edge at z -3. The ray to {0, 0, -2} passes before
    // that edge and ends on the meadow under the roof. The car is held at 5.1 instead, where the
    // ray is at about z -6.9.
    for (const Case& test : {Case{"a meadow", {0, 0, -12}, 0},
                             {"on the roof", {0, 5.1f, 0}, 5.1f},
                             {"below", {0, 0, -2}, 5.1f}}) {
        Ray view = LookAt(test.aim);
        std::optional<Vector3> place = LayoutPlacing::FindPlaceInSight(view, car);
        EXPECT_NEAR(place.value().y, test.height, 0.05f) << test.name;
        // Whatever height is chosen, the place stays on the line of sight, so the car does not
        // slip from under the finger.
        EXPECT_LT(Distance(Normalized(*place - view.origin), view.direction), 1e-3f) << test.name;
    }
}

TEST_F(LayoutPlacingTest, NothingHangsOverTheTable) {
    // The board's top is at 3 and ends at x 720. The ledge reaches half a unit further, but its
    // top is at -2.5, so it is no ground for what stands at the board's edge.
    AddBox("Board", "Default", {700, 0, 0}, {40, 6, 40});
    AddBox("Ledge", "Default", {700, -3, 0}, {41, 1, 41});
    auto isPlaceAt = [](Vector3 from, Vector3 way) {
        return LayoutPlacing::FindPlace({from, way}, nullptr).has_value();
    };
    EXPECT_TRUE(isPlaceAt({718, 50, 0}, -Vector3::Up()));
    // Above the board, but just 0.2 from its edge, which is too near; 2 from it was enough.
    EXPECT_FALSE(isPlaceAt({719.8f, 50, 0}, -Vector3::Up()));
    EXPECT_FALSE(isPlaceAt({760, 1, 0}, -Vector3::Right())) << "the board's side";
}

TEST_F(LayoutPlacingTest, KnowsWhatStandsOnWhat) {
    Ref<PlacedModel> platform = AddModel("Platform", {}, {40, 1, 6}), bird = AddModel("Bird", {5, 5, 0}, {}),
                     roof = AddModel("Roof", {0, 1, 0}, {20, 4, 4}), man = AddModel("Man", {15, 1, 0}, {}),
                     kite = AddModel("Kite", {-15, 9, 0}, {}), lamp = AddModel("Lamp", {0, 0, 10}, {1, 4, 1});
    const LayoutPlacing::Models all{platform, bird, roof, man, kite, lamp};
    // First what stands on the platform itself, then what stands on that: the bird is on the roof
    // and so comes last, although it is before the roof in the list. The kite is 8 above the
    // platform and not carried.
    EXPECT_THAT(LayoutPlacing::FindRiders(platform, all), testing::ElementsAre(roof, man, bird));
    EXPECT_THAT(LayoutPlacing::FindRiders(roof, all), testing::ElementsAre(bird));
    EXPECT_THAT(LayoutPlacing::FindRiders(lamp, all), testing::IsEmpty());
    // A terrace may be as low as it likes. What has grown into a model does not carry it.
    Ref<PlacedModel> terrace = AddModel("Terrace", {0, 0, 50}, {20, 0.2f, 20}),
                     guest = AddModel("Guest", {8, 0.2f, 50}, {}), bush = AddModel("Bush", {-8, 0, 50}, {}),
                     crate = AddModel("Crate", {60, 0, 50}, {2, 0.8f, 2}),
                     van = AddModel("Van", {61, 0, 50}, {4, 1.2f, 2}),
                     sign = AddModel("Sign", {60, 0.85f, 50}, {});
    // The guest is at the terrace's top of 0.2, the bush at 0 is inside it. The sign at 0.85 is a
    // little above the crate's top of 0.8, which still counts as standing on it, but well below
    // the van's top of 1.2.
    const LayoutPlacing::Models some{terrace, guest, bush, crate, van, sign};
    EXPECT_THAT(LayoutPlacing::FindRiders(terrace, some), testing::ElementsAre(guest));
    EXPECT_THAT(LayoutPlacing::FindRiders(crate, some), testing::ElementsAre(sign));
    EXPECT_THAT(LayoutPlacing::FindRiders(van, some), testing::IsEmpty());

    // At once, so that the platform is gone before anything lands.
    DestroyNow(platform->GetSceneObject());
    // From below upwards: the roof sinks from 1 to 0, and its top from 5 to 4, where the bird then
    // lands. The other way round, the bird would stay at 5 and hang in the air.
    for (const Ref<PlacedModel>& model : {roof, bird}) LayoutPlacing::Land(model);
    EXPECT_FLOAT_EQ(roof->GetTransform()->Position().y, 0);
    EXPECT_FLOAT_EQ(bird->GetTransform()->Position().y, 4);
}

TEST_F(LayoutPlacingTest, LeansWithGentleGround) {
    // One model for all cases, so each starts with the rotation that the case before has left, and
    // AdjustRotation has to replace it instead of adding to it.
    Ref<Transform> model = SceneObject::Create("Bench")->GetTransform();
    struct Case {
        const char* name;
        float rotation;
        Vector3 slope;  // In degrees, of the ground.
        bool leans;
    };
    const Case cases[] = {{"flat", 90, {}, true},
                          {"uphill", 0, {-30, 0, 0}, true},
                          {"along a slope", 90, {-30, 0, 0}, true},
                          {"as steep as it may be", 200, {0, 0, 79}, true},
                          {"a wall", 200, {0, 0, 81}, false}};
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Vector3 normal = Quaternion::Euler(test.slope) * Vector3::Up();
        LayoutPlacing::AdjustRotation(model, test.rotation, normal);
        // The limit is between 79 and 81 degrees. On steeper ground the model stands upright, as
        // if it were flat.
        EXPECT_LT(Distance(model->Up(), test.leans ? normal : Vector3::Up()), 1e-3f);
        // Seen from above it looks the same way, as well as the slope allows.
        Vector3 ahead = Quaternion::AngleAxis(test.rotation, Vector3::Up()) * Vector3::Forward();
        // The bound is so low because of the steep case: a model that faces straight up a slope of
        // 79 degrees keeps just cos 79, about 0.19, of its way ahead.
        EXPECT_GT(Dot(model->Forward(), ahead), 0.15f);
    }
}

TEST_F(LayoutPlacingTest, StructuresAreCarriedAndStand) {
    Ref<SceneObject> object = SceneObject::Create("Photographer");
    Ref<SceneObject> sails = SceneObject::Create("Sails", object->GetTransform());
    sails->AddComponent<SteadyTurn>();
    Ref<SceneObject> eyes = SceneObject::Create("Eyes", object->GetTransform());
    object->AddComponent<Structure>()->Camera = eyes->AddComponent<VirtualCamera>();

    // Puts the whole state into one text, so that a part that should have been switched off shows
    // up as well as one that is lacking.
    auto look = [&] {
        return Layers::Name(sails->Layer()) + ", " + Layers::Name(eyes->Layer()) +
               (eyes->IsActive() ? ", sees" : "") +
               (sails->GetComponent<SteadyTurn>().IsEnabled() ? ", turns" : "") +
               (object->TryGetComponent<Rigidbody>() ? ", touches" : "") +
               (object->TryGetComponent<Zelk::OutlineTarget>() ? ", shines" : "");
    };
    Ref<PlacedModel> model = LayoutPlacing::RequirePlacingModel(object, true);
    // The eyes keep a layer of their own while the rest changes to Placing, and they are off as
    // long as the structure is carried.
    EXPECT_EQ(look(), "Placing, ViewCamera, touches, shines");
    // Asking again for a model that is already held must not lose its count: the contacts are
    // still there and would not be reported a second time.
    model->collidingCount = 2;
    LayoutPlacing::RequirePlacingModel(object, true);
    EXPECT_EQ(model->collidingCount, 2);

    EXPECT_EQ(LayoutPlacing::RequirePlacedModel(object), model);
    EXPECT_EQ(look(), "Parts, ViewCamera, sees, turns");
    // The second argument decides about the outline; the rest is as before. Once the model has
    // stood, being taken up again starts with a count of 0 and not with the old 2.
    LayoutPlacing::RequirePlacingModel(object, false);
    EXPECT_EQ(look(), "Placing, ViewCamera, touches");
    EXPECT_EQ(model->collidingCount, 0);
}

}  // namespace
