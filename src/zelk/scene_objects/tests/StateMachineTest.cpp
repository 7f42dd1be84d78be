#include "zelk/scene_objects/StateMachine.h"

#include "engine/base/Log.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/save_data/values/IParameterDictionary.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/StateMachineData.h"
#include "zelk/scene_objects/StateQuorvel.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

std::vector<std::string> events;
std::vector<std::string> Events() { return std::exchange(events, {}); }

/// Writes down what happens to it.
class Told : public State {
public:
    explicit Told(std::string name) : name(std::move(name)) {}
    using State::GetStateMachine;

    int Updates() { return std::exchange(updates, 0); }
    const std::string name;

protected:
    void OnInitialize() override {
        Tell(OnEnable(), "enable");
        Tell(OnDisable(), "disable");
        Tell(OnPreEnter(), "pre-enter");
        Tell(OnEnter(), "enter");
        Tell(OnLeave(), "leave");
        Tell(OnPause(), "pause");
        Tell(OnResume(), "resume");
        Tell(OnFinalize(), "finalize");
        OnUpdate().Subscribe(this, [this] { updates++; });
    }

private:
    void Tell(const Observable<>& stream, const std::string& what) {
        stream.Subscribe(this, [this, what] { events.push_back(name + " " + what); });
    }
    int updates = 0;
};
struct A : Told {
    A() : Told("A") {}
};
struct B : Told {
    B() : Told("B") {}
};
struct C : Told {
    C() : Told("C") {}
};
struct SpecialA : A {};

class StateMachineTest : public FrameFixture {
protected:
    StateMachineTest() {
        events.clear();
        machine->RegisterState<A>();
        machine->RegisterState<B>();
        machine->RegisterState<C>();
    }
    void Initialize() {
        machine->InitializeAsync(nullptr).Forget();
        machine->Start();
    }

    std::shared_ptr<StateMachine> machine = std::make_shared<StateMachine>();
};

TEST_F(StateMachineTest, TellsItsStatesInOrder) {
    Initialize();
    machine->PopState();
    machine->ReplaceState<A>();
    EXPECT_EQ(machine->CurrentState(), nullptr);
    machine->Update();
    EXPECT_THAT(Events(), ElementsAre("A pre-enter", "A enable", "A enter"));
    EXPECT_TRUE(machine->CurrentStateIs<A>());
    EXPECT_EQ(machine->PrevState(), nullptr);

    machine->PushState<B>();
    machine->Update();
    EXPECT_THAT(Events(), ElementsAre("A disable", "A pause", "B enable", "B enter"));
    EXPECT_TRUE(machine->PrevStateIs<A>());

    machine->ReplaceState<C>();
    machine->Update();
    EXPECT_THAT(Events(), ElementsAre("C pre-enter", "B disable", "B leave", "C enable", "C enter"));

    machine->PopState();
    machine->Update();
    EXPECT_THAT(Events(), ElementsAre("C disable", "C leave", "A enable", "A resume"));
    EXPECT_TRUE(machine->PrevStateIs<C>());

    machine->PushState<B>();
    machine->Update();
    Events();
    machine->Dispose();
    EXPECT_THAT(Events(),
                ElementsAre("B disable", "B leave", "A leave", "A finalize", "B finalize", "C finalize"));
}

TEST_F(StateMachineTest, WhileAStateIsLeftItKnowsTheNext) {
    Initialize();
    std::vector<bool> nextIsA;
    Subscription leaving =
        machine->GetState<B>().OnLeave().Subscribe([&] { nextIsA.push_back(machine->NextStateIs<A>()); });
    machine->PushState<A>();
    machine->PushState<B>();
    machine->PopState();
    machine->ReplaceState<B>();
    machine->PopState();
    machine->Update();
    EXPECT_THAT(nextIsA, ElementsAre(true, false));
    EXPECT_FALSE(machine->NextStateIs<A>());
}

TEST_F(StateMachineTest, UpdatesTheTopStateFromTheSecondUpdateAfterAChange) {
    Initialize();
    A& a = machine->GetState<A>();
    machine->PushState<A>();
    machine->EnableState<B>();
    machine->Update();
    machine->Update();
    EXPECT_EQ(a.Updates(), 0);
    machine->Update();
    machine->Update();
    EXPECT_EQ(a.Updates(), 2);
    EXPECT_EQ(machine->GetState<B>().Updates(), 0);
}

TEST_F(StateMachineTest, RequestsWaitForTheirTurnUnlessToldOtherwise) {
    machine->PushState<A>();
    machine->InitializeAsync(nullptr).Forget();
    Subscription chain = machine->GetState<A>().OnEnter().Subscribe([this] {
        machine->PushState<B>();
        events.push_back("asked");
    });
    EXPECT_THAT(Events(), ElementsAre());
    machine->Start();
    EXPECT_THAT(Events(),
                ElementsAre("A enable", "A enter", "asked", "A disable", "A pause", "B enable", "B enter"));
    machine->PopState();
    machine->PopState();
    machine->Update();
    Events();

    machine->SetFrameTimingChangeState(false);
    machine->PushState<A>();
    EXPECT_THAT(Events(),
                ElementsAre("A enable", "A enter", "A disable", "A pause", "B enable", "B enter", "asked"));
}

TEST_F(StateMachineTest, AFailureReachesTheCallerAndStopsNoChange) {
    Initialize();
    auto fail = [] { throw FormatError("no track"); };
    Subscription disabling = machine->GetState<A>().OnDisable().Subscribe(fail);
    Subscription entering = machine->GetState<B>().OnEnter().Subscribe(fail);
    machine->PushState<A>();
    machine->ReplaceState<B>();
    machine->PushState<C>();
    EXPECT_THROW(machine->Update(), FormatError);
    EXPECT_TRUE(machine->CurrentStateIs<B>());
    EXPECT_FALSE(machine->NextStateIs<B>());
    EXPECT_THAT(Events(), testing::IsSupersetOf({"A leave", "B enter"}));
    // Those behind it come next time.
    machine->Update();
    EXPECT_TRUE(machine->CurrentStateIs<C>());
    EXPECT_EQ(machine->StackedStateCount(), 2);
}

TEST_F(StateMachineTest, AStateThatFailsInEachUpdateCanBeLeft) {
    Initialize();
    Subscription updating =
        machine->GetState<A>().OnUpdate().Subscribe([] { throw FormatError("no track"); });
    machine->PushState<A>();
    machine->Update();
    machine->Update();
    machine->PopState();
    EXPECT_THROW(machine->Update(), FormatError);
    EXPECT_EQ(machine->CurrentState(), nullptr);
}

TEST_F(StateMachineTest, MayBeDisposedByAStateThatItPauses) {
    Initialize();
    Subscription pausing = machine->GetState<A>().OnPause().Subscribe([this] { machine->Dispose(); });
    machine->PushState<A>();
    machine->PushState<B>();
    machine->Update();
    EXPECT_THAT(Events(), testing::Not(testing::Contains("B enter")));
    EXPECT_EQ(machine->StackedStateCount(), 0);
    EXPECT_EQ(machine->PrevState(), nullptr);
}

TEST_F(StateMachineTest, FindsTheStateThatWasRegisteredLast) {
    machine->RegisterState<SpecialA>();
    A& found = machine->GetState<A>();
    EXPECT_EQ(typeid(found), typeid(A));
    auto other = std::make_shared<A>();
    machine->RegisterState(other, "other");
    EXPECT_EQ(&machine->GetState<A>(), other.get());
    EXPECT_EQ(other->SerializeKeyword(), "other");
    EXPECT_EQ(machine->GetState<B>().SerializeKeyword().size(), 32u);
    EXPECT_EQ(machine->TryGetState<State>(), nullptr);
    struct Nobody : State {};
    try {
        machine->PushState<Nobody>();
        FAIL();
    } catch (const InvalidOperationError& error) {
        EXPECT_STREQ(error.what(), "Nothing State Class : Nobody");
    }
}

struct Broken : Told {
    Broken() : Told("Broken") {}
    Task<> OnInitializeAsync() override {
        co_await WaitFrames(2);
        if (!std::exchange(isMended, true)) throw FormatError("no track");
    }
    bool isMended = false;
};

TEST_F(StateMachineTest, AFailedPreparationIsLoggedAndGoesOnWithTheNextCall) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    auto fresh = std::make_shared<StateMachine>();
    fresh->RegisterState<Broken>();
    fresh->RegisterState<A>();
    Task<> first = fresh->InitializeAsync(nullptr);
    EXPECT_FALSE(first.IsDone());
    Step(3);
    EXPECT_TRUE(first.IsDone());
    EXPECT_THAT(logged, ElementsAre("Preparing Broken: no track"));
    fresh->EnableState<A>();
    fresh->Start();
    EXPECT_THAT(Events(), ElementsAre());
    fresh->InitializeAsync(nullptr).Forget();
    fresh->EnableState<A>();
    fresh->Update();
    EXPECT_THAT(Events(), ElementsAre("A enter"));
}

TEST_F(StateMachineTest, NeedNotWaitForWhatStatesPrepare) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    machine->RegisterState<Broken>();
    EXPECT_TRUE(machine->InitializeAsync(nullptr, false).IsDone());
    Step(3);
    EXPECT_THAT(logged, ElementsAre("Broken, in a task: no track"));
}

TEST_F(StateMachineTest, WhatIsAskedOfADisposedMachineIsForgotten) {
    Initialize();
    Subscription chain = machine->GetState<A>().OnLeave().Subscribe([this] { machine->PushState<B>(); });
    machine->PushState<A>();
    machine->Update();
    Events();
    machine->Dispose();
    EXPECT_THAT(Events(), ElementsAre("A disable", "A leave", "A finalize", "B finalize", "C finalize"));
    machine->PopState();
}

struct Speed {
    int value = 0;
};

/// Keeps a number from one run to the next.
struct Cruise : State {
    int kept = 0;
    SaveRawData OnSerialize() override {
        return kept ? SaveRawData(std::make_shared<TextSaveRawData>(std::to_string(kept)), {})
                    : SaveRawData();
    }
    void OnDeserialize(const SaveRawData& data) override { kept = std::stoi(data.GetStringData()); }
};

TEST_F(StateMachineTest, ItsStackAndItsStatesAreSaved) {
    auto make = [] {
        auto made = std::make_shared<StateMachine>();
        made->RegisterState<Cruise>("cruise");
        made->RegisterState<A>("a");
        made->RegisterState<B>("b");
        made->Initialize();
        made->Start();
        return made;
    };
    auto first = make();
    first->GetState<Cruise>().kept = 80;
    first->PushState<A>();
    first->PushState<Cruise>();
    first->Update();
    StateMachine::SerializeData saved = first->Serialize();
    EXPECT_EQ(saved.stateList.size(), 1u);
    saved.stateStack.push_back("nobody");
    saved = *FromJson<StateMachine::SerializeData>(ToJson(saved));

    auto second = make();
    second->PushState<B>();
    second->Update();
    second->Deserialize(saved);
    EXPECT_EQ(second->GetState<Cruise>().kept, 80);
    EXPECT_TRUE(second->CurrentStateIs<B>());
    second->Update();
    EXPECT_TRUE(second->CurrentStateIs<Cruise>());
    EXPECT_EQ(second->StackedStateCount(), 2);
}

TEST_F(StateMachineTest, StatesHandEachOtherParameters) {
    Initialize();
    EXPECT_EQ(machine->GetState<A>().Params().Get<Speed>(), nullptr);
    machine->GetState<A>().Params().Set(std::make_shared<Speed>(80));
    EXPECT_EQ(machine->GetState<B>().Params().Get<Speed>()->value, 80);
}

// What a state can arrange.

class StateTest : public StateMachineTest {
protected:
    StateTest() {
        Initialize();
        Events();
    }
    void Push() {
        machine->PushState<A>();
        machine->Update();
    }
    void Pop() {
        machine->PopState();
        machine->Update();
    }
    A& a = machine->GetState<A>();
    Subject<int> numbers;
    std::vector<int> heard;
    Function<void(int)> hear = [this](int number) { heard.push_back(number); };
};

TEST_F(StateTest, WrappedStreamsPassWhileItIsActiveAndEndWithTheirPhase) {
    a.Wrap(numbers.Stream()).Subscribe(&a, hear);
    Subscription entering = a.OnEnter().Subscribe([&] {
        a.Wrap(numbers.Stream()).Subscribe(&a, [this](int number) { heard.push_back(number * 10); });
    });
    Subscription enabling = a.OnEnable().Subscribe([&] {
        a.Wrap(numbers.Stream(), [](int number) { return number > 2; }).Subscribe(&a, [this](int number) {
            heard.push_back(number * 100);
        });
    });
    numbers.Push(1);
    Push();
    numbers.Push(2);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(2, 20));
    numbers.Push(3);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(3, 300, 30));
    machine->PushState<B>();
    machine->Update();
    numbers.Push(4);
    EXPECT_THAT(heard, ElementsAre());
    Pop();
    numbers.Push(5);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(5, 50, 500));
    Pop();
    Push();
    numbers.Push(6);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(6, 600, 60));

    bool mayPass = false;
    machine->SetWrapFunc([&] { return mayPass; });
    a.Wrap(numbers.Stream()).Subscribe(&a, [this](int number) { heard.push_back(-number); });
    numbers.Push(7);
    mayPass = true;
    numbers.Push(8);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(7, 700, 70, 8, 800, 80, -8));
    machine->Dispose();
    EXPECT_FALSE(numbers.HasSubscribers());
}

TEST_F(StateTest, BehaviorWrapRepeatsTheLatestValueAtEachEnabling) {
    ObservableValue<int> value(1);
    a.BehaviorWrap(value.Reader()).Subscribe(&a, hear);
    value.Set(2);
    Push();
    value.Set(3);
    Pop();
    value.Set(4);
    Push();
    EXPECT_THAT(heard, ElementsAre(2, 3, 4, 4));
}

TEST_F(StateTest, TransitionsListenWhileTheStateIsActive) {
    Subject<> go;
    Subject<> back;
    a.RegisterPushTransition<B>(go.Stream());
    machine->RegisterPopTransition<B>(back.Stream());
    go.Push();
    Push();
    go.Push();
    go.Push();
    machine->Update();
    // Both were asked for while A was on top.
    EXPECT_EQ(machine->StackedStateCount(), 3);
    EXPECT_TRUE(machine->CurrentStateIs<B>());
    go.Push();
    back.Push();
    machine->Update();
    machine->PopState();
    machine->Update();
    EXPECT_TRUE(machine->CurrentStateIs<A>());
    go.Push();
    machine->Update();
    EXPECT_TRUE(machine->CurrentStateIs<B>());
}

TEST_F(StateTest, ATransitionMadeOnEntryIsMadeAnewWithTheNext) {
    Subject<> go;
    int count = 0;
    Subscription entering = a.OnEnter().Subscribe([&] {
        a.RegisterPopTransition(go.Stream());
        a.AddTransition(go, [&] { count++; });
    });
    Push();
    go.Push();
    machine->Update();
    EXPECT_EQ(machine->StackedStateCount(), 0);
    machine->PushState<B>();
    Push();
    go.Push();
    machine->Update();
    EXPECT_TRUE(machine->CurrentStateIs<B>());
    EXPECT_EQ(count, 3);
}

TEST_F(StateTest, AStepThatHasWaitedPopsItsStateOnce) {
    Subject<> back;
    a.OnEnterAsync([&]() -> Task<> {
        co_await WaitFrames(1);
        a.Wrap(back.Stream(), a.OnLeave()).Subscribe(&a, [&] { a.PopState(); });
    });
    a.OnEnterAsync([&]() -> Task<> {
        co_await First(a.Wrap(back.Stream()));
        events.push_back("back");
    });
    for (int entry = 0; entry < 3; entry++) {
        machine->PushState<B>();
        Push();
        Step();
        machine->Update();
        Events();
        back.Push();
        machine->Update();
        EXPECT_THAT(Events(), ElementsAre("back", "A disable", "A leave", "B enable", "B resume"));
    }
}

TEST_F(StateTest, WhoFailsKeepsNobodyFromHearing) {
    int count = 0;
    Subject<> go;
    a.AddTransition(go, [&] { count++; });
    auto fail = [](const auto&...) { throw FormatError("no track"); };
    Subscription failures[] = {a.Active().SubscribeToChanges(fail), a.OnFinalize().Subscribe(fail)};
    EXPECT_THROW(Push(), FormatError);
    go.Push();
    EXPECT_THROW(Pop(), FormatError);
    go.Push();
    EXPECT_EQ(count, 1);
    EXPECT_THAT(Events(), ElementsAre("A enable", "A enter", "A disable", "A leave"));

    auto grid = a.BindActive(SceneObject::Create("Grid"));
    EXPECT_THROW(machine->Dispose(), FormatError);
    EXPECT_TRUE(grid->OnEnabled().HasEnded());
}

TEST_F(StateTest, NoStepBeginsInAStateThatWasLeftWhileItWasEntered) {
    machine->SetFrameTimingChangeState(false);
    int steps = 0;
    auto step = [&]() -> Task<> {
        steps++;
        co_return;
    };
    Subscription leaving = a.Active().SubscribeToChanges([&](bool on) {
        if (on) machine->PopState();
    });
    a.OnEnableAsync(step);
    a.OnEnterAsync(step);
    machine->PushState<A>();
    EXPECT_EQ(machine->CurrentState(), nullptr);
    EXPECT_EQ(steps, 0);
    EXPECT_THAT(Events(), ElementsAre("A disable", "A leave"));

    // The same when those who hear of the entry before the step have it left.
    leaving = machine->GetState<B>().OnEnter().Subscribe([&] { machine->PopState(); });
    machine->GetState<B>().OnEnterAsync(step);
    machine->PushState<B>();
    EXPECT_EQ(steps, 0);
}

TEST_F(StateTest, StepsAreCancelledWhenTheStateIsLeft) {
    struct Steps : State {
        std::string log;
        void OnInitialize() override {
            OnEnterAsync([this] { return Run("enter "); });
            OnEnableAsync([this] { return Run("enable "); });
        }
        Task<> Run(std::string name) {
            log += name;
            try {
                co_await WaitFrames(3);
                log += "end-of-" + name;
            } catch (const OperationCancelled&) {
                log += "no-" + name;
                throw;
            }
        }
    };
    auto host = std::make_shared<StateMachine>();
    host->RegisterState<Steps>();
    host->RegisterState<B>();
    host->InitializeAsync(nullptr).Forget();
    host->Start();
    std::string& log = host->GetState<Steps>().log;
    host->PushState<Steps>();
    host->Update();
    EXPECT_EQ(std::exchange(log, ""), "enable enter ");
    host->PushState<B>();
    host->Update();
    Step();
    EXPECT_EQ(std::exchange(log, ""), "no-enable ");
    Step(3);
    EXPECT_EQ(std::exchange(log, ""), "end-of-enter ");
    host->PopState();
    host->Update();
    auto steps = std::static_pointer_cast<Steps>(host->GetState<Steps>().shared_from_this());
    host->Dispose();
    Step();
    EXPECT_EQ(steps->log, "enable no-enable ");
}

TEST_F(StateTest, ShowsObjectsWhileItIsActive) {
    Ref<SceneObject> grid = SceneObject::Create("Grid");
    Ref<SceneObject> menu = SceneObject::Create("Menu");
    a.BindActive(grid);
    a.BindActive(menu, false);
    machine->GetState<B>().BindActive(menu);
    ControlTokenTable<> covers;
    covers.Register(true)->BindTo(&a);
    EXPECT_FALSE(covers.Enabled());
    auto isShown = [&] { return std::pair(grid->IsActive(), menu->IsActive()); };
    EXPECT_EQ(isShown(), std::pair(false, false));
    Push();
    EXPECT_EQ(isShown(), std::pair(true, false));
    EXPECT_TRUE(covers.Enabled());
    machine->EnableState<B>();
    machine->Update();
    // Who asked first decides.
    EXPECT_EQ(isShown(), std::pair(true, false));
    Pop();
    EXPECT_EQ(isShown(), std::pair(false, true));
    machine->Dispose();
    EXPECT_EQ(isShown(), std::pair(false, false));
}

TEST_F(StateTest, CountsTheTimeSinceItsEntry) {
    Time::SetScale(2);
    Push();
    Step(64);
    EXPECT_DOUBLE_EQ(a.UnscaledTime(), 1);
    EXPECT_DOUBLE_EQ(a.ScaledTime(), 2);
    machine->PushState<B>();
    machine->Update();
    Pop();
    EXPECT_DOUBLE_EQ(a.UnscaledTime(), 1);
    Time::SetScale(1);
}

}  // namespace
}  // namespace Zelk
