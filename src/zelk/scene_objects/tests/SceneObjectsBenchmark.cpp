#include <benchmark/benchmark.h>

#include "engine/scene/FrameLoop.h"
#include "engine/scene/Transform.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/StateMachine.h"

namespace Zelk {
namespace {

/// 500 objects: ten panels of ten rows with four things each.
Ref<SceneObject> MakeScreen() {
    Ref<SceneObject> screen = SceneObject::Create("Screen");
    int number = 0;
    for (int panel = 0; panel < 10; panel++) {
        Ref<SceneObject> parent = AddChild(screen, "Panel" + std::to_string(panel));
        for (int row = 0; row < 10; row++) {
            Ref<SceneObject> line = AddChild(parent, "Row" + std::to_string(row));
            for (int i = 0; i < 4; i++) AddChild(line, "Item" + std::to_string(number++));
        }
    }
    return screen;
}

void FindAmong500(benchmark::State& state, const char* path) {
    Ref<SceneObject> screen = MakeScreen();
    for (auto _ : state) benchmark::DoNotOptimize(Find(screen, path));
    DestroyNow(screen);
    FrameLoop::Shutdown();
}
BENCHMARK_CAPTURE(FindAmong500, Name, "%Item200");
BENCHMARK_CAPTURE(FindAmong500, Chain, "%Panel5%Row3%Item213");
BENCHMARK_CAPTURE(FindAmong500, Steps, "Panel5/Row3/Item213");

/// A holder with so many bound members.
template <int count>
struct Holder : Holder<count - 1> {
    static const Type<Holder> type;
    Ref<SceneObject> item;
};
template <>
struct Holder<0> {
    static const Type<Holder> type;
};
const Type<Holder<0>> Holder<0>::type{"Holder0"};
template <int count>
const Type<Holder<count>> Holder<count>::type{
    "Holder" + std::to_string(count),
    Holder<count - 1>::type,
    {{"item", &Holder<count>::item, Bind{"%Item" + std::to_string(count * 9)}}}};

void BindFortyMembers(benchmark::State& state) {
    Ref<SceneObject> screen = MakeScreen();
    Holder<40> holder;
    for (auto _ : state) BindProperties(&holder, screen);
    DestroyNow(screen);
    FrameLoop::Shutdown();
}
BENCHMARK(BindFortyMembers);

template <int>
struct Mode : State {};

template <int... numbers>
void Register(StateMachine& machine, std::integer_sequence<int, numbers...>) {
    (machine.RegisterState<Mode<numbers>>(), ...);
}

void UpdateMachineOfTen(benchmark::State& state) {
    auto machine = std::make_shared<StateMachine>();
    Register(*machine, std::make_integer_sequence<int, 10>());
    machine->InitializeAsync(nullptr).Forget();
    machine->Start();
    machine->PushState<Mode<5>>();
    int updates = 0;
    machine->GetState<Mode<5>>().OnUpdate().Subscribe(&machine->GetState<Mode<5>>(), [&] { updates++; });
    for (auto _ : state) machine->Update();
    benchmark::DoNotOptimize(updates);
}
BENCHMARK(UpdateMachineOfTen);

}  // namespace
}  // namespace Zelk
