#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> calls;

struct Named {
    virtual ~Named() = default;
    virtual std::string Name() const = 0;
};

/// Writes down its callbacks, and does something in one of them.
class Witness : public Component, public Named {
public:
    static const Type<Witness> type;
    std::string mark = "w";
    std::string doomedBy;
    Ref<SceneObject> partner;
    Ref<Witness> friendly;
    Function<void(const std::string&)> during;

    std::string Name() const override { return mark; }

protected:
    void Note(const std::string& callback) {
        calls.push_back(mark + "." + callback);
        if (during) during(callback);
        if (doomedBy == callback) DestroyNow(GetSceneObject());
    }
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate() override { Note("update"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
};
const Type<Witness> Witness::type{"Witness",
                                  Component::type,
                                  {
                                      {"mark", &Witness::mark},
                                      {"doomedBy", &Witness::doomedBy},
                                      {"partner", &Witness::partner},
                                      {"friendly", &Witness::friendly},
                                  }};

/// Refuses to be copied.
class Unique final : public Component {
public:
    static const Type<Unique> type;
    int Number() const { return 1; }
    void SetNumber(int) { throw InvalidOperationError("there is only one"); }
};
const Type<Unique> Unique::type{"Unique", Component::type, {{"number", &Unique::Number, &Unique::SetNumber}}};

class EarlyWitness : public Witness {
public:
    static const Type<EarlyWitness> type;
};
const Type<EarlyWitness> EarlyWitness::type{"EarlyWitness", Witness::type, {}, {.order = -5}};

struct LeftTwin {};
const Type<LeftTwin> leftTwin{"Left::Twin"};
struct RightTwin {};
const Type<RightTwin> rightTwin{"Right::Twin"};

/// The example of the engine's README.
class Turntable : public Component {
public:
    static const Type<Turntable> type;
    void OnStart() override {
        StartTaskEndingWith(this, [this] { return Turn(); });
    }
    Task<> Turn() {
        for (float angle = 0; angle < stop; co_await WaitFrames(1)) {
            angle = std::min(angle + speed * Time::Delta(), stop);
            bridge->GetTransform()->SetLocalRotation(Quaternion::Euler({0, angle, 0}));
        }
    }
    float speed = 20, stop = 90;  // Degrees a second, degrees.
    Ref<SceneObject> bridge;
};
const Type<Turntable> Turntable::type{
    "Turntable",
    Component::type,
    {{"speed", &Turntable::speed}, {"stop", &Turntable::stop}, {"bridge", &Turntable::bridge}}};

std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        Clock::Replace(&clock);
        calls.clear();
    }
    ~SceneTest() override {
        FrameLoop::Shutdown();
        calls.clear();
        Assets::SetFolders({});
        std::filesystem::remove_all(folder);
    }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(0.02);
            FrameLoop::Step();
        }
    }

    Ref<Witness> Make(const std::string& name, const Ref<SceneObject>& parent = nullptr) {
        Ref<SceneObject> object = SceneObject::Create(name, parent ? parent->GetTransform() : nullptr);
        object->SetActive(false);
        Ref<Witness> witness = object->AddComponent<Witness>();
        witness->mark = name;
        object->SetActive(true);
        return witness;
    }

    /// Content files of this test: "templates/Car.yaml" and so on.
    void Write(const std::string& path, const std::string& text) {
        std::filesystem::create_directories((folder / path).parent_path());
        std::ofstream(folder / path) << text;
        Assets::SetFolders({folder.string()});
    }

    ManualClock clock;
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("scene-test-" + std::to_string(getpid()));
};

TEST_F(SceneTest, CallsAComponentInTheOrderOfItsLife) {
    Ref<Witness> a = Make("a");
    EXPECT_THAT(TakeCalls(), ElementsAre("a.create", "a.enable"));
    Step(2);
    EXPECT_THAT(TakeCalls(), ElementsAre("a.start", "a.update", "a.update"));
    a->SetEnabled(false);
    a->SetEnabled(false);
    Step();
    a->GetSceneObject()->SetActive(false);
    a->SetEnabled(true);
    EXPECT_THAT(TakeCalls(), ElementsAre("a.disable"));
    a->GetSceneObject()->SetActive(true);
    Step();
    EXPECT_THAT(TakeCalls(), ElementsAre("a.enable", "a.update"));
    Destroy(a->GetSceneObject());
    EXPECT_TRUE(a);
    Step();
    EXPECT_THAT(TakeCalls(), ElementsAre("a.update", "a.disable", "a.destroy"));
    EXPECT_FALSE(a);
}

TEST_F(SceneTest, RunsNothingBelowAnInactiveParentUntilItIsMovedOut) {
    Ref<SceneObject> sleeping = SceneObject::Create("Sleeping");
    sleeping->SetActive(false);
    Ref<Witness> a = Make("a", sleeping);
    Ref<Witness> never = Make("never", sleeping);
    Step();
    EXPECT_THAT(TakeCalls(), IsEmpty());
    a->GetTransform()->SetParent(nullptr);
    EXPECT_THAT(TakeCalls(), ElementsAre("a.create", "a.enable"));
    DestroyNow(sleeping);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST_F(SceneTest, CallbacksMaySwitchAndDestroyTheirOwnObject) {
    Ref<SceneObject> parent = SceneObject::Create("Parent");
    parent->SetActive(false);
    Ref<Witness> a = Make("a", parent);
    Ref<Witness> b = Make("b", parent);
    Ref<Witness> c = Make("c", parent);
    a->doomedBy = "create";
    b->during = [&](const std::string& callback) {
        if (callback == "enable") b->GetSceneObject()->SetActive(false);
    };
    c->during = [](const std::string& callback) {
        if (callback == "enable") throw ArgumentError("broken");
    };
    std::string problem;
    Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
    parent->SetActive(true);
    EXPECT_THAT(TakeCalls(), ElementsAre("a.create", "a.destroy", "b.create", "b.enable", "b.disable",
                                         "c.create", "c.enable"));
    EXPECT_EQ(problem, "Witness.OnEnable of 'c': broken");
    EXPECT_FALSE(a);
}

TEST_F(SceneTest, ACallbackMayDestroyTheObjectWhoseChangeHasCausedIt) {
    Ref<SceneObject> original = SceneObject::Create("Original");
    original->SetActive(false);
    original->AddComponent<Witness>()->doomedBy = "enable";
    Ref<SceneObject> parent = SceneObject::Create("Parent");
    parent->SetActive(false);
    struct {
        const char* name;
        const char* doomedBy;
        std::function<void(const Ref<Witness>&)> change;
    } cases[] = {
        {"switched off", "disable", [](const auto& each) { each->GetSceneObject()->SetActive(false); }},
        {"component destroyed", "disable", [](const auto& each) { DestroyNow(each); }},
        {"moved", "disable",
         [&](const auto& each) { each->GetTransform()->SetParent(parent->GetTransform()); }},
        {"component being destroyed", "destroy", [](const auto& each) { DestroyNow(each); }},
    };
    for (const auto& [name, doomedBy, change] : cases) {
        Ref<Witness> witness = Make("a");
        Ref<SceneObject> object = witness->GetSceneObject();
        SceneObject::Create("Child", object->GetTransform());
        witness->doomedBy = doomedBy;
        EXPECT_NO_THROW(change(witness)) << name;
        EXPECT_FALSE(witness || object) << name;
    }
    original->SetActive(true);
    EXPECT_FALSE(original);
}

TEST_F(SceneTest, WhatIsBeingDestroyedIsNotSwitchedOnAgain) {
    Ref<Witness> witness = Make("a");
    Step();
    TakeCalls();
    witness->during = [&](const std::string&) { witness->SetEnabled(true); };
    DestroyNow(witness);
    Step(2);
    EXPECT_THAT(TakeCalls(), ElementsAre("a.disable", "a.destroy"));
}

TEST_F(SceneTest, ACopyThatFailsLeavesNothingBehind) {
    Ref<Witness> witness = Make("a");
    Make("b", witness->GetSceneObject())->GetSceneObject()->AddComponent<Unique>();
    Step();
    TakeCalls();
    int before = CountObjects();
    EXPECT_THROW(Instantiate(witness), InvalidOperationError);
    SweepObjects();
    EXPECT_EQ(CountObjects(), before);
    EXPECT_THAT(TakeCalls(), IsEmpty());
}

TEST_F(SceneTest, AChildMayTakeItsParentAlong) {
    Ref<Witness> parent = Make("parent");
    Ref<Witness> child = Make("child", parent->GetSceneObject());
    Ref<Witness> other = Make("other", parent->GetSceneObject());
    TakeCalls();
    child->during = [&](const std::string& callback) {
        if (callback == "destroy") DestroyNow(parent->GetSceneObject());
    };
    DestroyNow(child->GetSceneObject());
    EXPECT_THAT(TakeCalls(), ElementsAre("child.disable", "child.destroy", "parent.disable", "other.disable",
                                         "parent.destroy", "other.destroy"));
    EXPECT_FALSE(parent || child || other);
    EXPECT_THAT(Scenes::Active()->Roots(), IsEmpty());
    Step();
}

TEST_F(SceneTest, OthersHearWhetherAComponentIsActiveAndEnabled) {
    Ref<Witness> witness = Make("a");
    std::string heard;
    Subscription subscription = witness->OnActiveAndEnabled().Subscribe(
        [&](bool on) { heard += on ? "on " : "off "; }, [&] { heard += "end"; });
    witness->SetEnabled(false);
    witness->GetSceneObject()->SetActive(false);
    witness->SetEnabled(true);
    EXPECT_EQ(heard, "on off ");
    // One that switches itself off at once has never been on for others.
    witness->during = [&](const std::string& callback) {
        if (callback == "enable") witness->SetEnabled(false);
    };
    witness->GetSceneObject()->SetActive(true);
    EXPECT_EQ(heard, "on off ");
    witness->during = nullptr;
    witness->SetEnabled(true);
    DestroyNow(witness->GetSceneObject());
    EXPECT_EQ(heard, "on off on off end");
}

TEST_F(SceneTest, AChildThatIsMovedOutDuringDestructionSurvives) {
    Ref<Witness> parent = Make("parent");
    Ref<Witness> child = Make("child", parent->GetSceneObject());
    Ref<Witness> lost = Make("lost", parent->GetSceneObject());
    TakeCalls();
    parent->during = [&](const std::string& callback) {
        if (callback == "destroy") child->GetTransform()->SetParent(nullptr);
    };
    DestroyNow(parent->GetSceneObject());
    EXPECT_THAT(TakeCalls(), ElementsAre("parent.disable", "child.disable", "lost.disable", "parent.destroy",
                                         "child.enable", "lost.destroy"));
    EXPECT_TRUE(child && child->IsActiveAndEnabled());
    EXPECT_FALSE(lost);
}

TEST_F(SceneTest, UpdatesRunByExecutionOrderAndSurviveChanges) {
    Ref<Witness> a = Make("a");
    Ref<Witness> b = Make("b");
    Ref<EarlyWitness> early = a->GetSceneObject()->AddComponent<EarlyWitness>();
    early->mark = "early";
    Step();
    TakeCalls();
    a->during = [&](const std::string&) {
        DestroyNow(b->GetSceneObject());
        if (!Scenes::TryFindFirst<Named>()) return;
        Make("late");
        a->during = nullptr;
    };
    Step();
    EXPECT_THAT(TakeCalls(), ElementsAre("early.update", "a.update", "b.disable", "b.destroy", "late.create",
                                         "late.enable"));
    Step();
    EXPECT_THAT(TakeCalls(), ElementsAre("late.start", "early.update", "a.update", "late.update"));
}

TEST_F(SceneTest, FindsComponentsByClassBaseAndInterface) {
    Ref<Witness> top = Make("top");
    Ref<Witness> below = Make("below", top->GetSceneObject());
    Ref<EarlyWitness> early = below->GetSceneObject()->AddComponent<EarlyWitness>();
    SceneObject& object = *top->GetSceneObject();
    EXPECT_EQ(object.TryGetComponentInChildren<EarlyWitness>(), early);
    EXPECT_EQ(object.GetComponentsInChildren<Named>().size(), 3u);
    EXPECT_EQ(below->GetSceneObject()->TryGetComponentInParents<Named>()->Name(), "below");
    EXPECT_EQ(object.TryGetComponent(TypeOf<Witness>()), top);
    EXPECT_EQ(object.TryGetComponent<EarlyWitness>(), nullptr);
    EXPECT_THROW(object.GetComponent<EarlyWitness>(), InvalidOperationError);
    below->GetSceneObject()->SetActive(false);
    EXPECT_EQ(Scenes::FindAll<Named>().size(), 1u);
    EXPECT_EQ(Scenes::FindAll<Named>(true).size(), 3u);
}

TEST_F(SceneTest, CopiesAimReferencesAtTheCopies) {
    Ref<Witness> outside = Make("outside");
    Ref<Witness> top = Make("top");
    Ref<Witness> below = Make("below", top->GetSceneObject());
    top->partner = below->GetSceneObject();
    top->friendly = outside;
    below->friendly = top;
    top->GetTransform()->SetLocalPosition({1, 2, 3});
    TakeCalls();

    Ref<Witness> copy = Instantiate(top);
    EXPECT_THAT(TakeCalls(), ElementsAre("top.create", "top.enable", "below.create", "below.enable"));
    EXPECT_EQ(copy->GetSceneObject()->Name(), "top(Clone)");
    Ref<SceneObject> copiedBelow = copy->GetTransform()->Child(0)->GetSceneObject();
    EXPECT_EQ(copy->partner, copiedBelow);
    EXPECT_EQ(copy->friendly, outside);
    EXPECT_EQ(copiedBelow->GetComponent<Witness>().friendly, copy);
    EXPECT_EQ(copy->GetTransform()->Position(), (Vector3{1, 2, 3}));
}

TEST_F(SceneTest, KeepsTheWorldPoseWhenMoved) {
    Ref<Transform> a = SceneObject::Create("a")->GetTransform();
    Ref<Transform> b = SceneObject::Create("b", a)->GetTransform();
    a->SetLocalPose({10, 0, 0}, Quaternion::Euler({0, 90, 0}));
    a->SetLocalScale({2, 2, 2});
    b->SetLocalPosition({0, 0, 1});
    EXPECT_TRUE(AreClose(b->Position(), {12, 0, 0}));
    unsigned version = b->Version();
    b->SetParent(nullptr);
    EXPECT_TRUE(AreClose(b->Position(), {12, 0, 0}));
    EXPECT_TRUE(AreClose(b->Forward(), Vector3::Right()));
    EXPECT_TRUE(AreClose(b->LocalScale(), {2, 2, 2}));
    b->SetParent(a, false);
    EXPECT_TRUE(AreClose(b->LocalPosition(), {12, 0, 0}));
    EXPECT_NE(b->Version(), version);
    EXPECT_THROW(a->SetParent(b), ArgumentError);
}

TEST_F(SceneTest, LooksTheSameBelowAnotherParent) {
    const Quaternion askew = Quaternion::Euler({20, 30, 40}), quarter = Quaternion::Euler({0, 90, 0});
    auto makeParent = [](Quaternion rotation, Vector3 scale) {
        Ref<Transform> made = SceneObject::Create("parent")->GetTransform();
        made->SetLocalPose({4, 5, 6}, rotation);
        made->SetLocalScale(scale);
        return made;
    };
    // Below the last ones, only what is not askew has a pose of its own that looks the same.
    const Ref<Transform> parents[] = {nullptr, makeParent(askew, {2, 2, 2}), makeParent({}, {-2, 1, 3}),
                                      makeParent(quarter, {1, -1, 0.5f})};
    std::vector<Vector3> scales{{0, 2, -3}, {1, -0.f, 3}, {-1, 0, 0}, {}};
    for (int signs = 0; signs < 8; signs++)
        scales.push_back({signs & 1 ? -1.f : 1.f, signs & 2 ? -2.f : 2.f, signs & 4 ? -3.f : 3.f});

    Ref<Transform> card = SceneObject::Create("card")->GetTransform();
    auto expectAt = [](const Transform& shown, const Matrix4x4& place) {
        for (int i = 0; i < 4; i++)
            EXPECT_LT(Distance(shown.LocalToWorld().columns[i].Xyz(), place.columns[i].Xyz()), 1e-4f) << i;
    };
    for (Quaternion rotation : {askew, quarter})
        for (int from = 0; from < 4; from++)
            for (int to = 0; to < 4; to++)
                for (Vector3 scale : scales) {
                    if (rotation == askew && std::max(from, to) > 1) continue;
                    SCOPED_TRACE(Format("{0} to {1}: {2} {3} {4}", from, to, scale.x, scale.y, scale.z));
                    card->SetParent(parents[from]);
                    card->SetPose({1, 2, 3}, rotation);
                    card->SetLocalScale(scale);
                    Matrix4x4 place = card->LocalToWorld();
                    Ref<SceneObject> copy = Instantiate(card->GetSceneObject(), parents[to], true);
                    expectAt(*copy->GetTransform(), place);
                    DestroyNow(copy);
                    card->SetParent(parents[to]);
                    expectAt(*card, place);
                    card->SetParent(parents[from]);
                    EXPECT_TRUE(AreClose(card->LocalScale(), scale));
                }
    // What is askew there at least stays mirrored.
    for (Vector3 angles : {Vector3{0, 45, 0}, {0, 0, 45}, {35, 45, 0}}) {
        card->SetParent(parents[2], false);
        card->SetLocalRotation(Quaternion::Euler(angles));
        card->SetLocalScale({1, 1, 1});
        card->SetParent(nullptr);
        EXPECT_LT(card->LocalToWorld().LossyScale().x, 0) << angles.x;
    }
}

TEST_F(SceneTest, RectanglesFollowTheirAnchors) {
    Ref<SceneObject> screen = SceneObject::CreateRect("Screen");
    auto& parent = static_cast<RectTransform&>(*screen->GetTransform());
    parent.SetSizeDelta({1000, 500});
    auto& child = static_cast<RectTransform&>(
        *SceneObject::CreateRect("Child", screen->GetTransform())->GetTransform());
    child.SetAnchorMin({0, 0});
    child.SetAnchorMax({1, 0});
    child.SetPivot({0, 0});
    child.SetOffsetMin({10, 20});
    child.SetOffsetMax({-30, 120});
    EXPECT_EQ(child.Size(), (Vector2{960, 100}));
    EXPECT_EQ(child.LocalPosition(), (Vector3{-490, -230, 0}));
    parent.SetSizeDelta({2000, 500});
    EXPECT_EQ(child.Size(), (Vector2{1960, 100}));
    child.SetPosition({0, 0, 5});
    EXPECT_EQ(child.AnchoredPosition(), (Vector2{1000, 250}));
    child.SetInsetAndSize(RectTransform::Edge::Right, 5, 50);
    Vector3 corners[4];
    child.WorldCorners(corners);
    EXPECT_EQ(corners[2], (Vector3{995, 100, 5}));
}

/// Also when the one that it is made of has to be read first.
TEST_F(SceneTest, ATemplateMadeOfAnotherIsItself) {
    Write("templates/Plain.yaml", "Plain: {+Witness: {mark: plain}}");
    Write("templates/Fancy.yaml", "Fancy: {use: Plain, +Witness: {mark: fancy}}");
    EXPECT_EQ(Assets::TryLoad<SceneObject>("Fancy")->Name(), "Fancy");
    EXPECT_EQ(Assets::TryLoad<SceneObject>("Fancy")->GetComponent<Witness>().mark, "fancy");
    EXPECT_EQ(Assets::TryLoad<SceneObject>("Plain")->GetComponent<Witness>().mark, "plain");
}

TEST_F(SceneTest, RectanglesAreWrittenInAFewWords) {
    struct {
        const char* words;
        Rect area;  // Within a parent of 400 x 300.
    } cases[] = {
        {"fill", {0, 0, 400, 300}},
        {"fill 10", {10, 10, 380, 280}},
        {"fill 1 2 3 4", {1, 2, 396, 294}},
        {"top-right 40 30 160 80", {200, 190, 160, 80}},
        {"centre 10 -20 100 100", {160, 80, 100, 100}},
        {"top 20 5 fill 80", {20, 215, 360, 80}},
        {"left 5 30 90 fill", {5, 30, 90, 240}},
    };
    for (const auto& [words, area] : cases) {
        SceneFile::ReadScene(
            ReadYaml("Frame: {rect: bottom-left 0 0 400 300, Part: {rect: " + std::string(words) + "}}",
                     "Rect.yaml"),
            *Scenes::Active());
        Ref<SceneObject> frame = Scenes::Active()->Roots().back();
        auto& part = dynamic_cast<RectTransform&>(*frame->GetTransform()->Child(0));
        Vector3 corners[4];
        part.WorldCorners(corners);
        Vector3 origin = frame->GetTransform()->Position();
        EXPECT_EQ(Rect::FromCorners((corners[0] - origin).Xy(), (corners[2] - origin).Xy()), area) << words;
        DestroyNow(frame);
    }
}

TEST_F(SceneTest, LoadsASceneWithNestedTemplatesInTheDocumentedOrder) {
    Write("templates/Prefabs/Wheel.yaml", "Wheel: {+Witness: {mark: wheel}}");
    Write("templates/Car.yaml", R"(
Car:
  +Witness: {mark: car, partner: Front}
  each: {use: Prefabs/Wheel}
  Front: {position: [0, 0, 5]}
  Back: {+Witness: {mark: back}, Bolt: {+Witness: {mark: bolt}}}
)");
    Write("scenes/Yard.yaml", R"(
Red: {use: Car, +Witness: {mark: red, friendly: Blue}, Back: {active: false}}
Blue: {use: Car, position: [1, 2, 3], layer: Default, tag: Main, "small": }
)");
    Ref<Witness> old = Make("old");
    old->GetSceneObject()->SetName("Old");
    TakeCalls();
    auto load = Scenes::Load("Yard");
    auto loadedAt =
        Scenes::OnLoaded().Subscribe([](const Scenes::LoadedEvent&) { calls.push_back("loaded"); });
    auto completedAt = load->Completed().Subscribe([] {}, [] { calls.push_back("completed"); });
    Step();
    EXPECT_THAT(
        TakeCalls(),
        ElementsAre("old.disable", "old.destroy", "red.create", "red.enable", "wheel.create", "wheel.enable",
                    "car.create", "car.enable", "wheel.create", "wheel.enable", "back.create", "back.enable",
                    "bolt.create", "bolt.enable", "loaded", "completed", "red.start", "wheel.start",
                    "car.start", "wheel.start", "back.start", "bolt.start", "red.update", "wheel.update",
                    "car.update", "wheel.update", "back.update", "bolt.update"));
    ASSERT_EQ(load->GetScene(), Scenes::Active());
    Ref<SceneObject> red = load->GetScene()->Roots()[0];
    Ref<SceneObject> blue = load->GetScene()->Roots()[1];
    EXPECT_EQ(red->GetComponent<Witness>().partner,
              red->GetTransform()->TryFindChild("Front")->GetSceneObject());
    EXPECT_EQ(red->GetComponent<Witness>().friendly, blue->TryGetComponent<Witness>());
    EXPECT_TRUE(blue->GetTransform()->TryFindChild("small"));
    EXPECT_EQ(blue->GetTransform()->TryFindChild("Front")->Position(), (Vector3{1, 2, 8}));
}

TEST_F(SceneTest, TheExampleOfTheReadmeTurns) {
    Write("scenes/Depot.yaml",
          "Depot:\n  +Turntable: {stop: 30, bridge: Bridge}\n  Bridge: {position: [0, 0.8, 0]}\n");
    Scenes::Load("Depot");
    Step(26);
    Ref<Transform> bridge = Scenes::Active()->Roots()[0]->GetTransform()->TryFindChild("Bridge");
    EXPECT_NEAR(bridge->LocalRotation().ToEuler().y, 10, 0.5f);
    Step(60);
    EXPECT_NEAR(bridge->LocalRotation().ToEuler().y, 30, 0.01f);
}

TEST_F(SceneTest, ATemplateMayBeAVariedCopyOfAnother) {
    Write("templates/Car.yaml", "Car: {Wheel: }");
    Write("templates/Truck.yaml", "Truck: {use: Car, Load: }");
    Ref<SceneObject> truck = Assets::TryLoad<SceneObject>("Truck");
    ASSERT_TRUE(truck);
    EXPECT_EQ(truck->Name(), "Truck");
    EXPECT_TRUE(truck->GetTransform()->TryFindChild("Wheel"));
    EXPECT_TRUE(truck->GetTransform()->TryFindChild("Load"));
}

TEST_F(SceneTest, TemplatesStayUntilUnusedOnesAreUnloaded) {
    Write("templates/Wheel.yaml", "Wheel: {+Witness: {mark: wheel}}");
    Write("templates/Car.yaml", "Car: {+Witness: {partner: Front, friendly: Car}, Front: {Bolt: }}");
    Write("templates/Shed.yaml", "Shed: {+Witness: {partner: Wheel}}");
    auto unload = [&] {
        Assets::UnloadUnused();
        Step();
        return int(Scenes::Templates()->Roots().size());
    };
    EXPECT_EQ(Scenes::Templates()->Roots().size() + Scenes::Active()->Roots().size(), 0u);
    int before = CountObjects();
    Ref<Witness> car = Instantiate(Assets::TryLoad<SceneObject>("Car"))->TryGetComponent<Witness>();
    Ref<SceneObject> shed = Assets::TryLoad<SceneObject>("Shed");
    // Copies need no template, and a reference to a part needs all of it.
    EXPECT_EQ(unload(), 2);
    Ref<SceneObject> bolt =
        Assets::TryLoad<SceneObject>("Car")->GetTransform()->TryFindChild("Front/Bolt")->GetSceneObject();
    EXPECT_EQ(unload(), 3);
    bolt = shed = nullptr;
    EXPECT_EQ(unload(), 1) << "the shed has referred to the wheel until now";
    EXPECT_EQ(unload(), 0);
    EXPECT_TRUE(car->partner);
    DestroyNow(car->GetSceneObject());
    Step();
    EXPECT_EQ(CountObjects(), before);
}

TEST_F(SceneTest, LoadingTwoHundredTimesLeavesNothingBehind) {
    Write("templates/Car.yaml", "Car: {+Witness: {partner: Wheel}, Wheel: {+Witness: {friendly: Car}}}");
    Write("scenes/Yard.yaml", "A: {use: Car}\nB: {use: Car, C: {use: Car}}");
    int count = 0;
    for (int i = 0; i < 200; i++) {
        auto load = Scenes::Load("Yard");
        Step();
        Destroy(Instantiate(load->GetScene()->Roots()[1]));
        Step();
        if (i == 0) count = CountObjects();
        ASSERT_EQ(CountObjects(), count);
    }
    EXPECT_EQ(FrameLoop::Shutdown(), 0);
}

TEST_F(SceneTest, ShutdownEndsWhateverStillRuns) {
    struct Picture : Object {};
    Ref<Picture> picture = New<Picture>();
    Tween::To([picture] { return 0.f; }, [](float) {}, 1, 9);
    RunInBackground([picture] { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }).Forget();
    picture = nullptr;
    EXPECT_EQ(FrameLoop::Shutdown(), 0);
}

TEST_F(SceneTest, HoldsAnAdditiveSceneBackUntilItIsActivated) {
    Write("scenes/Night.yaml", "Lamp: {+Witness: {mark: lamp}}");
    Ref<Witness> old = Make("old");
    Step();
    TakeCalls();
    auto load = Scenes::Load("Night", {.isAdditive = true, .isHeldBack = true});
    Step(2);
    EXPECT_TRUE(load->IsReady());
    EXPECT_FALSE(load->IsDone());
    EXPECT_EQ(Scenes::Loaded().size(), 1u);
    TakeCalls();
    load->Activate();
    Step();
    EXPECT_THAT(TakeCalls(),
                ElementsAre("lamp.create", "lamp.enable", "lamp.start", "old.update", "lamp.update"));
    EXPECT_EQ(Scenes::Loaded().size(), 2u);
    EXPECT_NE(Scenes::Active(), load->GetScene());
    EXPECT_TRUE(Scenes::Unload(load->GetScene()));
    Step();
    EXPECT_FALSE(load->GetScene());
    EXPECT_FALSE(Scenes::Unload(Scenes::Active())) << "the last scene stays";
}

TEST_F(SceneTest, ASceneThatIsHeldBackMayBeGivenUp) {
    Write("scenes/Night.yaml", "Lamp: {+Witness: }");
    SceneLoadOptions options{.isAdditive = true, .isHeldBack = true};
    auto given = Scenes::Load("Night", options);
    auto forgotten = Scenes::Load("Night", options);
    Step();
    Destroy(given->GetScene());
    Step(2);
    EXPECT_TRUE(given->HasFailed() && given->IsDone());
    EXPECT_TRUE(forgotten->IsReady());
    EXPECT_EQ(FrameLoop::Shutdown(), 0);
}

/// Whoever looks at it finds a millisecond gone.
class BusyClock final : public Clock {
public:
    double Seconds() override { return now += 0.001; }
    std::int64_t UtcTicks() override { return 0; }
    void Sleep(double seconds) override { now += seconds; }

private:
    double now = 0;
};

class BigSceneTest : public SceneTest {
protected:
    BigSceneTest() {
        std::string yard;
        for (int i = 0; i < 30; i++) yard += "Car" + std::to_string(i) + ": {use: Car, Load: }\n";
        Write("templates/Wheel.yaml", "Wheel:");
        Write("templates/Car.yaml", "Car: {+Witness: {mark: car}, Wheel: {use: Wheel}}");
        Write("scenes/Yard.yaml", yard);
        Write("scenes/Night.yaml", "Lamp:");
        Clock::Replace(&busy);
    }
    ~BigSceneTest() override { Clock::Replace(&clock); }

    BusyClock busy;
};

TEST_F(BigSceneTest, IsBuiltInSlicesAndComesAsAWhole) {
    auto yard = Scenes::Load("Yard");
    auto night = Scenes::Load("Night", {.isAdditive = true});
    int frames = 0;
    for (; !yard->IsDone(); frames++) {
        EXPECT_TRUE(Scenes::FindAll<Witness>(true).empty() && !yard->GetScene() && !night->IsDone());
        EXPECT_THAT(calls, IsEmpty());
        FrameLoop::Step();
    }
    EXPECT_GT(frames, 10);
    EXPECT_EQ(Scenes::FindAll<Witness>().size(), 30u);
    while (!night->IsDone()) FrameLoop::Step();
    EXPECT_EQ(Scenes::Loaded().size(), 2u) << "it has come after the one that takes the place of all";
}

TEST_F(BigSceneTest, CancelledAtAnyMomentLeavesNothing) {
    Scenes::Templates();  // Their place stays.
    int before = CountObjects();
    for (int frames = 0; frames < 30; frames += 3) {
        auto load = Scenes::Load("Yard");
        for (int i = 0; i < frames; i++) FrameLoop::Step();
        ASSERT_FALSE(load->IsDone());
        load->Cancel();
        FrameLoop::Step();
        EXPECT_TRUE(load->IsDone() && load->HasFailed());
        // A template goes with the second call when another one was made of it.
        for (int i = 0; i < 2; i++) {
            Assets::UnloadUnused();
            FrameLoop::Step();
        }
        EXPECT_EQ(CountObjects(), before) << frames;
    }
    EXPECT_THAT(calls, IsEmpty());
}

TEST_F(SceneTest, AListenersMistakeCostsNobodyElseHisScene) {
    Write("scenes/Yard.yaml", "A:");
    auto first = Scenes::Load("Yard");
    auto second = Scenes::Load("Yard", {.isAdditive = true});
    auto fail = [] { throw ArgumentError("broken"); };
    Subscription loaded = Scenes::OnLoaded().Events().Subscribe(fail);
    Subscription completed = first->Completed().Subscribe([] {}, fail);
    int problems = 0;
    Log::Listener listener([&](const Log::Entry&) { problems++; });
    Step();
    EXPECT_TRUE(first->IsDone() && second->IsDone());
    EXPECT_EQ(Scenes::Loaded().size(), 2u);
    EXPECT_EQ(problems, 3);
}

TEST_F(SceneTest, PersistentObjectsOutliveTheirScene) {
    Write("scenes/Empty.yaml", "Nothing:");
    Ref<Witness> parent = Make("parent");
    Ref<Witness> manager = Make("manager", parent->GetSceneObject());
    manager->GetSceneObject()->Persist();
    Scenes::Load("Empty");
    Step();
    EXPECT_FALSE(parent);
    EXPECT_TRUE(manager);
    EXPECT_EQ(Scenes::Loaded().size(), 1u);
    EXPECT_EQ(Scenes::FindAll<Witness>().size(), 1u);
}

TEST_F(SceneTest, NamesFileLineAndWhatIsWrongAndGoesOn) {
    Write("scenes/Wrong.yaml", R"(
A:
  +Witnes: {}
  +Witness: {mark: a, markk: b, partner: Nowhere}
  colour: red
  layer: Moon
  rect: somewhere
  use: Nothing
B: {+Witness: {mark: b, friendly: A}}
C: [1]
D: {+Twin: {}}
)");
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) {
        problems.push_back(entry.text.substr(entry.text.find("Wrong.yaml")));
    });
    auto load = Scenes::Load("Wrong");
    Step();
    EXPECT_THAT(
        problems,
        ElementsAre("Wrong.yaml:8: there is no template 'Nothing'",
                    "Wrong.yaml:3: no component is called 'Witnes'",
                    "Wrong.yaml:5: there is no word 'colour'; a child's name begins with a capital letter",
                    "Wrong.yaml:10: an object's parts are wanted here",
                    "Wrong.yaml:11: several classes are called 'Twin'",
                    "Wrong.yaml:4: a Witness has no member 'markk'",
                    "Wrong.yaml:4: neither an object near 'A' nor a template is called 'Nowhere'",
                    "Wrong.yaml:6: no layer is called 'Moon'", HasSubstr("Wrong.yaml:7: a rectangle is")));
    EXPECT_TRUE(load->GetScene()->Roots()[1]->GetComponent<Witness>().friendly);

    problems.clear();
    auto missing = Scenes::Load("Missing");
    Write("scenes/Broken.yaml", "A: [");
    auto broken = Scenes::Load("Broken");
    Log::Listener whole([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    Step();
    EXPECT_TRUE(missing->HasFailed() && broken->HasFailed() && broken->IsDone());
    EXPECT_THAT(problems, ElementsAre("The scene 'Missing' cannot be loaded: there is no such file",
                                      HasSubstr("Broken.yaml:2")));
    EXPECT_EQ(Scenes::Active(), load->GetScene());
}

TEST_F(SceneTest, AMistakeThatIsNoneOfTheFormatCostsOneComponent) {
    Write("scenes/Wrong.yaml", "A: {+RectTransform: , +Witness: }");
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    Scenes::Load("Wrong");
    Step();
    EXPECT_TRUE(Scenes::TryFindFirst<Witness>());
    EXPECT_THAT(problems, ElementsAre("'A' already has a Transform and can take no second one.",
                                      HasSubstr("Wrong.yaml:1: 'A' cannot take a RectTransform")));
}

TEST_F(SceneTest, ATemplateThatIsMadeOfItselfIsRefused) {
    Write("templates/Hen.yaml", "Hen: {Inside: {use: Egg}}");
    Write("templates/Egg.yaml", "Egg: {Inside: {use: Hen}}");
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    Ref<SceneObject> hen = Assets::TryLoad<SceneObject>("Hen");
    EXPECT_TRUE(hen && hen->GetTransform()->TryFindChild("Inside/Inside"));
    EXPECT_THAT(problems, ElementsAre(HasSubstr("Hen.yaml: the SceneObject 'Hen' is made of itself"),
                                      HasSubstr("Egg.yaml:1: there is no template 'Hen'")));
}

}  // namespace
}  // namespace Engine
