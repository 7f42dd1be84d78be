// Aims, on one core of a desktop: 10,000 empty updates in 0.2 ms, a copy in 1 µs for each component, a scene
// file of 2,000 objects in 60 ms.

#include <benchmark/benchmark.h>

#include "engine/base/Text.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"

namespace Engine {
namespace {

class Idler : public Component {
public:
    static const Type<Idler> type;
    float speed = 1;
    std::string label;
    Ref<SceneObject> partner;

protected:
    void OnUpdate() override {}
};
const Type<Idler> Idler::type{
    "BenchmarkIdler",
    Component::type,
    {{"speed", &Idler::speed}, {"label", &Idler::label}, {"partner", &Idler::partner}}};

void TenThousandUpdates(benchmark::State& state) {
    for (int i = 0; i < 10'000; i++) SceneObject::Create("Idler")->AddComponent<Idler>();
    FrameLoop::Step();
    for (auto _ : state) FrameLoop::Step();
    FrameLoop::Shutdown();
}
BENCHMARK(TenThousandUpdates)->Unit(benchmark::kMicrosecond);

/// A car with 10 objects below it, each with a component beside its transform.
void InstantiateComponents(benchmark::State& state) {
    std::string yaml = "Car:\n  +BenchmarkIdler: {speed: 5, label: Express, partner: Part3}\n";
    for (int i = 0; i < 9; i++)
        yaml += Format("  Part{0}: {+BenchmarkIdler: {label: Part {0}, partner: Car}}\n", i);
    Ref<SceneObject> pattern = SceneFile::ReadTemplate(ReadYaml(yaml, "Car.yaml"));
    constexpr int copies = 100;
    for (auto _ : state) {
        for (int i = 0; i < copies; i++) Instantiate(pattern);
        state.PauseTiming();
        for (const Ref<SceneObject>& root : Scenes::Active()->Roots()) DestroyNow(root);
        FrameLoop::Step();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * copies * 20);
    FrameLoop::Shutdown();
}
BENCHMARK(InstantiateComponents)->Unit(benchmark::kMicrosecond);

void ReadSceneOfTwoThousandObjects(benchmark::State& state) {
    std::string yaml;
    for (int i = 0; i < 200; i++) {
        yaml +=
            Format("House{0}:\n  position: [{0}, 0.5, -3]\n  +BenchmarkIdler: {speed: 2, label: House}\n", i);
        for (int j = 0; j < 9; j++)
            yaml += Format(
                "  Window{0}:\n    position: [{0}, 1.5, 0]\n    rotation: [0, 90, 0]\n"
                "    +BenchmarkIdler: {speed: 1.5, label: Window, partner: Window0}\n",
                j);
    }
    for (auto _ : state) {
        SceneFile::ReadScene(ReadYaml(yaml, "Town.yaml"), *Scenes::Active());
        state.PauseTiming();
        FrameLoop::Shutdown();
        state.ResumeTiming();
    }
}
BENCHMARK(ReadSceneOfTwoThousandObjects)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
