/*
 * Checks state hosts by building small scenes from YAML text, stepping frames by hand and looking
 * at what the states have done. Crossing runs through its whole cycle, driven by pushes on two
 * sensors. Show takes its states from a scene file, fields, nested classes and a component in the
 * scene. Stage is destroyed while a pointer to one of its states is still held. States that are
 * entered are registered no later than InitializeAsync(), and the first change of state comes
 * after it.
 */
#include "zelk/scene_objects/StateQuorvel.h"

#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Transform.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/IActivable.h"

namespace Zelk {
namespace {

/// Tells of trains.
class Sensor final : public Component {
public:
    static const Type<Sensor> type;
    Subject<int> train;
};
const Type<Sensor> Sensor::type{"Sensor", Component::type};

/// A level crossing: open until a train is near, and closed until it has gone.
class Crossing final : public StateQuorvel<Crossing> {
public:
    static const Type<Crossing> type;
    bool isBroken = false;

private:
    class Open;
    class Closing;
    class Closed;

    void OnStart() override;
    Task<> Begin();

    Ref<Sensor> approach;
    Ref<Sensor> exit;
    Ref<Transform> barrier;
    Ref<SceneObject> redLight;
};

class Crossing::Open final : public State {
    void OnInitialize() override {
        // The sensor is dereferenced here, so it has to be bound by the time the state is
        // initialized.
        RegisterReplaceTransition<Closing>(Parent()->approach->train.Stream());
        // Closed leaves the barrier at 90 degrees, so it is entering this state that raises it
        // again.
        OnEnter().Subscribe(this, [this] { Parent()->barrier->SetLocalRotation({}); });
    }
};

// Listens to neither sensor, so a train that passes while the barrier goes down changes nothing;
// the way on is the end of LowerBarrier().
class Crossing::Closing final : public State {
    void OnInitialize() override {
        BindActive(Parent()->redLight);
        OnEnterAsync([this] { return LowerBarrier(); });
    }

    Task<> LowerBarrier() {
        // Sets 0, 30, 60 and 90, one a frame. These steps are exact in float, so <= does reach 90,
        // and the last wait holds it for a frame before Closed takes over.
        for (float angle = 0; angle <= 90; angle += 30) {
            Parent()->barrier->SetLocalRotation(Quaternion::Euler({0, 0, angle}));
            co_await WaitFrames(1);
        }
        ReplaceState<Closed>();
    }
};

class Crossing::Closed final : public State {
    void OnInitialize() override {
        // Bound here as well as in Closing, so the light is on in both states and goes out when
        // Open takes over.
        BindActive(Parent()->redLight);
        RegisterReplaceTransition<Open>(Parent()->exit->train.Stream());
        // The error is not caught here: the test expects it in the log, behind the names of the
        // state and its host.
        OnUpdate().Subscribe(this, [this] {
            if (Parent()->isBroken) throw FormatError("no current");
        });
    }
};

void Crossing::OnStart() {
    StateQuorvel::OnStart();
    // Comes before the states are registered, as their OnInitialize() reads approach, exit and
    // redLight.
    BindProperties(this);
    RegisterState<Open>();
    RegisterState<Closing>();
    RegisterState<Closed>();
    // OnStart() is no coroutine, so the part that has to await InitializeAsync() goes on in
    // Begin().
    AsyncForget(this, [this] { return Begin(); });
}

Task<> Crossing::Begin() {
    co_await InitializeAsync();
    ReplaceState<Open>();
}

// A '%' finds a name at a depth the path leaves open, as the test's %Barrier reaches the one under
// Post. The scene text gives Approach and Exit no Sensor, yet the states use theirs from the
// start, so the binding has to supply it.
const Type<Crossing> Crossing::type{"Crossing",
                                    StateQuorvelBase::type,
                                    {{"approach", &Crossing::approach, Bind{"%Approach"}},
                                     {"exit", &Crossing::exit, Bind{"%Exit"}},
                                     {"barrier", &Crossing::barrier, Bind{"%Post/Barrier"}},
                                     {"redLight", &Crossing::redLight, Bind{"%Post%Red"}}}};

class StateQuorvelTest : public FrameFixture {
protected:
    // Gives back the last root of the active scene, so the text should hold a single root object.
    static Ref<SceneObject> Read(const std::string& scene) {
        SceneFile::ReadScene(ReadYaml(scene, "Scene.yaml"), *Scenes::Active());
        return Scenes::Active()->Roots().back();
    }
};

TEST_F(StateQuorvelTest, ACrossingClosesForTrains) {
    Ref<SceneObject> crossing = Read("Crossing: {+Crossing: , Approach: , Exit: , Post: {Barrier: , Red: }}");
    // Rounded, as degrees that come back from a quaternion need not be whole.
    auto angle = [&] {
        return std::round(Find(crossing, "%Barrier")->GetTransform()->LocalRotation().ToEuler().z);
    };
    auto isRed = [&] { return Find(crossing, "%Red")->IsActive(); };
    Step(2);
    EXPECT_FALSE(isRed());
    // Open does not listen to the exit, so this push has no effect; it is the next one that begins
    // the closing.
    Find<Sensor>(crossing, "%Exit")->train.Push(1);
    Find<Sensor>(crossing, "%Approach")->train.Push(1);
    // Two frames set the angles 0 and 30. The four after them bring 60, 90 and the change to
    // Closed.
    Step(2);
    EXPECT_TRUE(isRed());
    EXPECT_EQ(angle(), 30);
    Step(4);
    EXPECT_EQ(angle(), 90);
    EXPECT_TRUE(isRed());
    Find<Sensor>(crossing, "%Exit")->train.Push(1);
    Step();
    EXPECT_FALSE(isRed());
    EXPECT_EQ(angle(), 0);

    // What fails in a state is logged with its name.
    Ref<Crossing> controller = crossing->TryGetComponent<Crossing>();
    controller->isBroken = true;
    Find<Sensor>(crossing, "%Approach")->train.Push(1);
    std::vector<std::string> problems;
    // Declared after problems, so it is destroyed first and cannot write to a vector that has
    // gone.
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // Enough frames for Closing to end and for Closed to get an update, which throws.
    Step(8);
    EXPECT_THAT(problems, testing::Contains("Closed of Crossing of 'Crossing': no current"));
    Find<Sensor>(crossing, "%Exit")->train.Push(1);
    Step();

    // Destroyed on its way, it leaves nothing behind.
    Find<Sensor>(crossing, "%Approach")->train.Push(1);
    // One frame in, LowerBarrier() is suspended between two angles when its host is destroyed. The
    // steps after that give it the chance to resume, which it must not.
    Step();
    DestroyNow(crossing);
    Step(5);
}

/// A host whose states come from everywhere: the scene file, its fields, its own classes and the scene.
class Show final : public StateQuorvel<Show> {
public:
    static const Type<Show> type;
    class Intro : public State {
    public:
        static const Type<Intro> type;
        int seconds = 0;
    };
    class Finale final : public Intro {
    public:
        static const Type<Finale> type;
    };
    class Curtain final : public StateQuorvel::MState {
    public:
        static const Type<Curtain> type;
        using MState::Parent;
        int updates = 0;

    private:
        void OnInitialize() override {
            Zelk::State::OnUpdate().Subscribe(this, [this] { updates++; });
        }
    };
    using StateQuorvelBase::GetStateMachine;
    // Declared as Intro but given a Finale in the test, so the class of the field and that of the
    // object differ.
    std::shared_ptr<Intro> field;
    // Stays null: registering the fields must neither fail on it nor create a state for it.
    std::shared_ptr<Intro> emptyField;
};
const Type<Show::Intro> Show::Intro::type{"Show::Intro", Zelk::State::type, {{"seconds", &Intro::seconds}}};
const Type<Show::Finale> Show::Finale::type{"Show::Finale", Intro::type};
const Type<Show::Curtain> Show::Curtain::type{"Show::Curtain", MState::type};
const Type<Show> Show::type{
    "Show",
    StateQuorvelBase::type,
    {{"field", &Show::field, Unsaved{}}, {"emptyField", &Show::emptyField, Unsaved{}}}};

TEST_F(StateQuorvelTest, RegistersStatesFromFilesFieldsAndClasses) {
    Ref<Show> show = Read(R"(
Show:
  +Show: {states: [~, Intro: {seconds: 3, actives: [Lamp]}]}
  Lamp: )")
                         ->TryGetComponent<Show>();
    {
        // The first entry of states is null (~). That has to be logged, and the Intro after it
        // registered all the same.
        std::string logged;
        Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
        show->InitializeAsync().Forget();
        EXPECT_THAT(logged, testing::HasSubstr("A state is missing"));
    }
    EXPECT_EQ(show->GetState<Show::Intro>().seconds, 3);
    EXPECT_FALSE(Find(show, "Lamp")->IsActive());
    show->PushState<Show::Intro>();
    Step();
    EXPECT_TRUE(Find(show, "Lamp")->IsActive());

    Ref<Show> copy = Instantiate(show);
    // InitializeAsync() is not called for the copy. Its states are registered by hand, so the
    // checks in between tell what each call adds.
    copy->field = std::make_shared<Show::Finale>();
    copy->RegisterFieldStates();
    // What a field holds is found by the class of the field.
    EXPECT_EQ(copy->GetStateMachine().GetStates().size(), 2u);
    EXPECT_EQ(copy->GetStateMachine().GetStates()[0], copy->field);
    EXPECT_EQ(copy->TryGetState<Show::Finale>(), nullptr);
    EXPECT_NE(copy->TryGetState<Show::Intro>(), nullptr);
    EXPECT_EQ(copy->emptyField, nullptr);
    copy->RegisterNestedTypeStates();
    EXPECT_NE(copy->TryGetState<Show::Finale>(), nullptr);
}

/// Uses the free functions for scene objects, and leaves for another state whenever it is asked to.
class Stage final : public StateQuorvel<Stage> {
public:
    static const Type<Stage> type;
    class Empty final : public State {};
    class Play final : public State {
    public:
        void Clear() {
            Ref<SceneObject> prop = Child(Parent(), "Prop");
            Activate(prop, false);
            // Read before Destroy(), while prop still has its place. With an argument Parent()
            // gives the object above it, without one the host.
            isBelowStage = Parent(prop) == Parent()->GetSceneObject();
            Destroy(prop);
        }
        bool isBelowStage = false;
    };
    using StateQuorvelBase::GetStateMachine;
};
const Type<Stage> Stage::type{"Stage", StateQuorvelBase::type};

TEST_F(StateQuorvelTest, AStateOutlivesItsHostInPeace) {
    Ref<Stage> stage = Read("Stage: {+Stage: , Prop: }")->TryGetComponent<Stage>();
    stage->RegisterState<Stage::Play>();
    stage->RegisterState<Stage::Empty>();
    stage->InitializeAsync().Forget();
    // Shares ownership of the state, so it can be used after the host has gone; the reference from
    // GetState() would not keep it alive.
    auto play = std::static_pointer_cast<Stage::Play>(stage->GetState<Stage::Play>().shared_from_this());
    play->Clear();
    EXPECT_TRUE(play->isBelowStage);
    DestroyNow(stage->GetSceneObject());
    // Asked both right after the host is destroyed and a frame later: neither may fail, and no
    // state may become current.
    play->ReplaceState<Stage::Empty>();
    Step();
    play->ReplaceState<Stage::Empty>();
    play->PopState();
    EXPECT_EQ(play->CurrentState(), nullptr);
}

TEST_F(StateQuorvelTest, AComponentMayBeAState) {
    Ref<Show> show = Read("Show: {+Show: , Curtain: {+Curtain: {enabled: false}}}")->TryGetComponent<Show>();
    auto curtain = Find<Show::Curtain>(show, "Curtain");
    curtain->SetEnabled(false);
    show->RegisterState(curtain);
    show->InitializeAsync().Forget();
    EXPECT_EQ(curtain->Parent(), show);
    show->PushState<Show::Curtain>();
    Step();
    EXPECT_TRUE(curtain->IsEnabled());
    Step(3);
    // Four steps have passed since the push but 3 updates are counted: the step that enters the
    // state brings none.
    EXPECT_EQ(curtain->updates, 3);
    show->PopState();
    Step();
    EXPECT_FALSE(curtain->IsEnabled());
    show->PushState<Show::Curtain>();
    Step();
    // Here the current state itself is destroyed while its host lives on, and the host has to get
    // through the next frames without it.
    DestroyNow(curtain->GetSceneObject());
    Step(2);
}

}  // namespace
}  // namespace Zelk
