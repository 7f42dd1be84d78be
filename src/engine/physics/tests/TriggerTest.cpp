/*
 * Checks which trigger events reach components when colliders overlap, move apart or change
 * between fixed steps. The fixture puts a hand-driven clock under the frame loop, so that Step()
 * brings physics forward by one fixed step, and MakeBox() fills the scene. VisitCounter folds
 * enter and exit callbacks into one running number, which the tests compare after a step. Layer
 * names and touching layers are global, so the fixture resets them after each test.
 */
#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/base/tests/Allocations.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Solid.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::HasSubstr;

/// Counts what its object touches, as the models of a layout do.
class VisitCounter : public Component {
public:
    static const Type<VisitCounter> type;
    // Enters minus exits, so it equals the current touches until a test resets it. A repeated
    // enter or a lost exit shows up as a wrong number.
    int count = 0;
    Function<void()> onEnter;

private:
    void OnTriggerEnter(const Ref<Component>& collider) override {
        EXPECT_TRUE(collider);
        count++;
        // Stays last, because the callback may destroy this component or its whole object. No
        // member is used after it.
        if (onEnter) onEnter();
    }
    void OnTriggerExit(const Ref<Component>&) override { count--; }
};
const Type<VisitCounter> VisitCounter::type{"VisitCounter", Component::type};

class TriggerTest : public testing::Test {
protected:
    // The clock has to be replaced before the first frame, or that frame would read its time from
    // another one.
    TriggerTest() {
        Clock::Replace(&clock);
        FrameLoop::Step();  // The first frame has no length.
    }
    // Touching layers and layer names outlive the fixture. Without the reset, the pairs set by one
    // test would decide what the next one notices.
    ~TriggerTest() override {
        FrameLoop::Shutdown();
        Physics::SetTouchingLayers({});
        Layers::SetNames({"Default"});
    }

    /// One fixed step.
    void Step() {
        // The little extra keeps rounding from leaving the frame just short of a fixed step. Even
        // if it adds up, the 200 steps of the longest test gain only 0.2 of a step, too little for
        // a second one in a frame.
        clock.Advance(Time::FixedStep() * 1.001);
        FrameLoop::Step();
    }

    // The position is relative to the parent, and so a world position when there is none. The
    // returned collider may be dropped, since the object stays in the scene without it.
    Ref<BoxCollider> MakeBox(const char* name, Vector3 position, bool isTrigger,
                             const Ref<SceneObject>& parent = nullptr) {
        Ref<SceneObject> object = SceneObject::Create(name, parent ? parent->GetTransform() : nullptr);
        object->GetTransform()->SetLocalPosition(position);
        Ref<BoxCollider> box = object->AddComponent<BoxCollider>();
        box->SetTrigger(isTrigger);
        return box;
    }

    ManualClock clock;
};

// An event reaches the components beside the collider and those beside the body that carries it.
// The house therefore hears for wall and porch together, the wall only for itself.
TEST_F(TriggerTest, ComponentsOfColliderAndBodyHearWhatEntersAndLeaves) {
    Ref<BoxCollider> rail = MakeBox("Rail", {}, true);
    Ref<BoxCollider> secondRail = MakeBox("SecondRail", {0.5f, 0, 0}, true);
    MakeBox("Solid", {}, false);
    Ref<SceneObject> house = SceneObject::Create("House");
    house->GetTransform()->SetPosition({10, 0, 0});
    house->AddComponent<Rigidbody>();
    Ref<BoxCollider> wall = MakeBox("Wall", {1, 0, 0}, false, house);
    MakeBox("Porch", {1, 0, 0}, true, house);
    VisitCounter& atHouse = *house->AddComponent<VisitCounter>();
    VisitCounter& atWall = *wall->GetSceneObject()->AddComponent<VisitCounter>();
    VisitCounter& atRail = *rail->GetSceneObject()->AddComponent<VisitCounter>();
    Step();
    // Wall and porch lie in the same place, one of them a trigger, but colliders of one body do
    // not report each other.
    EXPECT_EQ(atHouse.count, 0);

    // Two rails for the wall, and two and the solid for the porch.
    house->GetTransform()->SetPosition({-1, 0, 0});
    // Moving a transform reports nothing by itself. The new overlaps are found in the next step.
    EXPECT_EQ(atHouse.count, 0);
    Step();
    EXPECT_EQ(atHouse.count, 5);
    EXPECT_EQ(atWall.count, 2);
    // Wall and porch. The rail also overlaps the second rail and the solid all along, but those
    // pairs have no body and are not reported.
    EXPECT_EQ(atRail.count, 2);
    Step();
    EXPECT_EQ(atHouse.count, 5);

    // Wall and porch are now at x = -2.3 + 1 = -1.3, clear of the boxes at 0 and 0.5.
    house->GetTransform()->SetPosition({-2.3f, 0, 0});
    Step();
    EXPECT_EQ(atHouse.count, 0);
    EXPECT_EQ(atWall.count, 0);
    EXPECT_EQ(atRail.count, 0);
}

TEST_F(TriggerTest, WhatGoesIsForgottenAndWhatComesBackIsReportedAnew) {
    // Each change happens while the house stands on two rails, between two steps. A count that goes on after
    // the change would be wrong by what it had before.
    struct Case {
        const char* name;
        void (*change)(SceneObject& house);
        // The net change, as the count is set to 0 after the change: 2 when both rails are
        // reported as new, -2 when both are reported as left, 0 when nothing is heard.
        int heard;  // In the next step.
    };
    const Case cases[] = {
        {"nothing", [](SceneObject&) {}, 0},
        {"body removed", [](SceneObject& house) { DestroyNow(house.TryGetComponent<Rigidbody>()); }, 0},
        {"body removed and added again",
         [](SceneObject& house) {
             DestroyNow(house.TryGetComponent<Rigidbody>());
             // The new body starts without touches, so both rails enter again though nothing
             // moved. Exits for the old body would bring the sum to 0 instead of 2.
             house.AddComponent<Rigidbody>();
         },
         2},
        {"body disabled", [](SceneObject& house) { house.GetComponent<Rigidbody>().SetEnabled(false); }, 0},
        {"body off and on",
         [](SceneObject& house) {
             house.GetComponent<Rigidbody>().SetEnabled(false);
             house.GetComponent<Rigidbody>().SetEnabled(true);
         },
         2},
        {"body gone while the house moves away",
         [](SceneObject& house) {
             DestroyNow(house.TryGetComponent<Rigidbody>());
             // The touches went with the body, so moving away brings no exits: 0, not the -2 of a
             // house that keeps its body.
             house.GetTransform()->SetPosition({50, 0, 0});
         },
         0},
        {"collider disabled", [](SceneObject& house) { house.GetComponent<BoxCollider>().SetEnabled(false); },
         0},
        {"object off and on",
         [](SceneObject& house) {
             house.SetActive(false);
             house.SetActive(true);
         },
         2},
        {"moved away", [](SceneObject& house) { house.GetTransform()->SetPosition({50, 0, 0}); }, -2},
        {"another layer", [](SceneObject& house) { house.SetLayer(2); }, -2},
        {"below another body",
         [](SceneObject& house) {
             DestroyNow(house.TryGetComponent<Rigidbody>());
             Ref<SceneObject> car = SceneObject::Create("Car");
             car->AddComponent<Rigidbody>();
             // The collider now belongs to the car's body, which makes its touches new ones. The
             // counter still hears them, as it sits beside the collider.
             house.GetTransform()->SetParent(car->GetTransform());
         },
         2},
    };
    Layers::SetNames({"Rail", "Placing", "Parts"});
    // The rails stay on layer 0 and the house goes to layer 1, the only pair that touches. Layer 2
    // has no pair, so a house moved there leaves both rails.
    Physics::SetTouchingLayers({{"Placing", "Rail"}});
    MakeBox("Rail", {}, true);
    MakeBox("SecondRail", {0.5f, 0, 0}, true);
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        Ref<BoxCollider> house = MakeBox("House", {}, false);
        house->GetSceneObject()->SetLayer(1);
        house->GetSceneObject()->AddComponent<Rigidbody>();
        VisitCounter& counter = *house->GetSceneObject()->AddComponent<VisitCounter>();
        Step();
        EXPECT_EQ(counter.count, 2);
        each.change(*house->GetSceneObject());
        // The change itself must call no listener; whatever it causes waits for the step.
        EXPECT_EQ(counter.count, 2);
        counter.count = 0;
        Step();
        EXPECT_EQ(counter.count, each.heard);
        // A second step adds nothing, so each touch is reported once and not once per step.
        Step();
        EXPECT_EQ(counter.count, each.heard);
        DestroyNow(house->GetSceneObject());
    }
}

TEST_F(TriggerTest, ListenersMayRemoveWhatTheyHearOf) {
    // The first rail that it touches makes the house lose its body, or everything. Nothing more is said then.
    MakeBox("Rail", {}, true);
    MakeBox("SecondRail", {0.5f, 0, 0}, true);
    for (bool all : {false, true}) {
        Ref<BoxCollider> house = MakeBox("House", {}, false);
        Ref<SceneObject> object = house->GetSceneObject();
        object->AddComponent<Rigidbody>();
        // The count is read after the listener may have destroyed the object, so the component is
        // held by a Pin.
        Pin<VisitCounter> counter(object->AddComponent<VisitCounter>().Get());
        counter->onEnter = [&] {
            if (all)
                DestroyNow(object);
            else
                DestroyNow(object->TryGetComponent<Rigidbody>());
        };
        Step();
        // Both rails overlap the house, but the first callback ends it. A second enter would give
        // 2, and an exit for the lost touch would give 0.
        EXPECT_EQ(counter->count, 1);
        Step();
        EXPECT_EQ(counter->count, 1);
        DestroyNow(object);
    }
}

TEST_F(TriggerTest, OnlyLayersThatTouchNoticeEachOther) {
    Layers::SetNames({"Default", "Placing", "Rail"});
    Ref<BoxCollider> rail = MakeBox("Rail", {}, true);
    rail->GetSceneObject()->SetLayer(2);
    // Counts what a fresh house on the given layer touches in one step. The count is copied out
    // before the house is destroyed, so that the next call starts with the rail alone.
    auto count = [&](int layer) {
        Ref<BoxCollider> house = MakeBox("House", {}, false);
        house->GetSceneObject()->SetLayer(layer);
        house->GetSceneObject()->AddComponent<Rigidbody>();
        Ref<VisitCounter> counter = house->GetSceneObject()->AddComponent<VisitCounter>();
        Step();
        int result = counter->count;
        DestroyNow(house->GetSceneObject());
        return result;
    };
    EXPECT_EQ(count(0), 1);
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    // An unknown layer name is logged, and the valid pair beside it still takes effect.
    Physics::SetTouchingLayers({{"Placing", "Rail"}, {"Placing", "Sea"}});
    EXPECT_THAT(logged, HasSubstr("'Sea'"));
    EXPECT_EQ(count(0), 0);
    EXPECT_EQ(count(1), 1);
    // An empty list lets layers touch again without a named pair, as before the first call.
    Physics::SetTouchingLayers({});
    EXPECT_EQ(count(0), 1);
}

TEST_F(TriggerTest, WhatIsIgnoredLeaves) {
    Ref<BoxCollider> rail = MakeBox("Rail", {}, true), house = MakeBox("House", {}, false);
    house->GetSceneObject()->AddComponent<Rigidbody>();
    VisitCounter& atHouse = *house->GetSceneObject()->AddComponent<VisitCounter>();
    VisitCounter& atRail = *rail->GetSceneObject()->AddComponent<VisitCounter>();
    MakeBox("SecondRail", {}, true);
    Step();
    EXPECT_EQ(atHouse.count, 2);
    // Ignoring a pair that already touches ends the touch: both sides hear an exit in the next
    // step, while the second rail keeps the house's count at 1.
    rail->Ignore(*house);
    Step();
    EXPECT_EQ(atHouse.count, 1);
    EXPECT_EQ(atRail.count, 0);
}

TEST_F(TriggerTest, MeshesAndCharactersAreNoticedToo) {
    Ref<BoxCollider> door = MakeBox("Door", {}, true);
    VisitCounter& counter = *door->GetSceneObject()->AddComponent<VisitCounter>();
    Ref<SceneObject> walker = SceneObject::Create("Walker");
    // The walker gets no Rigidbody; the character controller is enough for the door to notice it.
    walker->AddComponent<CharacterController>();
    Ref<SceneObject> sail = SceneObject::Create("Sail");
    sail->AddComponent<Rigidbody>();
    // A flat triangle at z = 0. Its corners lie far outside the door, but its edge along x = 0
    // runs through the middle, so the surface itself has to be tested.
    const Vector3 corners[] = {{0, -9, 0}, {0, 9, 0}, {9, 0, 0}};
    sail->AddComponent<MeshCollider>()->SetMesh(corners, std::vector{0, 1, 2});
    Step();
    EXPECT_EQ(counter.count, 2);
    sail->GetTransform()->SetPosition({0, 0, 1});
    Step();
    EXPECT_EQ(counter.count, 1);
    // The walker stays in place and leaves by its scale alone.
    walker->GetTransform()->SetLocalScale({});
    Step();
    EXPECT_EQ(counter.count, 0);
}

TEST_F(TriggerTest, SteadyFramesAllocateNothing) {
    Ref<SceneObject> ground = SceneObject::Create("Ground");
    const Vector3 corners[] = {{-99, -1, -99}, {-99, -1, 99}, {99, -1, 99}};
    ground->AddComponent<MeshCollider>()->SetMesh(corners, std::vector{0, 1, 2});
    for (int i = 0; i < 50; i++) MakeBox("Rail", {float(i), 0, 0}, true);
    std::vector<Ref<BoxCollider>> cars;
    for (int i = 0; i < 5; i++) {
        cars.push_back(MakeBox("Car", {}, false));
        cars.back()->GetSceneObject()->AddComponent<Rigidbody>();
    }
    VisitCounter& counter = *cars[0]->GetSceneObject()->AddComponent<VisitCounter>();
    Ref<CharacterController> walker = SceneObject::Create("Walker")->AddComponent<CharacterController>();
    walker->GetTransform()->SetPosition({0, 5, 5});

    // Made once and reused, so that the queries in the loop write into existing storage.
    std::vector<CastHit> hits(8);
    std::vector<Ref<Collider>> overlapped(8);
    auto run = [&](int frames) {
        int heard = 0;
        for (int frame = 0; frame < frames; frame++) {
            // Cars keep 10 units apart and wrap at 50: in frame 45 the first is at 45 and the
            // second at 55 % 50 = 5. So touches change from frame to frame.
            for (std::size_t i = 0; i < cars.size(); i++)
                cars[i]->GetTransform()->SetPosition({float((frame + int(i) * 10) % 50), 0, 0});
            counter.count = 0;
            Step();
            heard += std::abs(counter.count);
            walker->Move({0.1f, -0.1f, 0});
            Physics::RaycastAll({{-5, 0, 0}, {1, 0, 0}}, hits, {.hitsTriggers = true});
            Physics::CastAll(Solid::Sphere({0, 20, 0}, 3), {0, -1, 0}, hits, {.hitsTriggers = true});
            Physics::OverlapAll(Solid::Capsule({0, -1, 0}, {9, 0, 0}, 1), overlapped, {.hitsTriggers = true});
        }
        return heard;
    };
    // The first run lets buffers grow to the size they need. Only the second, identical run is
    // counted.
    run(100);
    Allocations allocations;
    int heard = run(100);
    EXPECT_EQ(allocations.Count(), 0);
    // Guards against an empty success: without events, the check for allocations would say nothing
    // about reporting them.
    EXPECT_GT(heard, 0);
}

}  // namespace
}  // namespace Engine
