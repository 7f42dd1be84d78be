// Aims, on one core of a desktop: a delivery of a stream in 20 ns, 10,000 tasks that yield every frame in 1
// ms, 500 KB of YAML in 50 ms. Steady work allocates nothing; SteadyStateTest.cpp watches that.

#include <benchmark/benchmark.h>

#include "engine/base/Jobs.h"
#include "engine/base/Saved.h"
#include "engine/base/Text.h"
#include "engine/base/Tween.h"

namespace Engine {
namespace {

struct Part {
    std::string name;
    Vector3 position;
    static const Type<Part> type;
};
const Type<Part> Part::type{"BenchmarkPart", {{"name", &Part::name}, {"position", &Part::position}}};

struct Car : Object {
    float speed = 5;
    float length = 20;
    int seats = 60;
    bool isHead = false;
    std::string label = "Express";
    Vector3 position{1, 2, 3};
    Color paint = Color::White();
    std::vector<Part> parts;
    Ref<Car> next;
    static const Type<Car> type;
};
const Type<Car> Car::type{"BenchmarkCar",
                          {{"speed", &Car::speed},
                           {"length", &Car::length},
                           {"seats", &Car::seats},
                           {"isHead", &Car::isHead},
                           {"label", &Car::label},
                           {"position", &Car::position},
                           {"paint", &Car::paint},
                           {"parts", &Car::parts},
                           {"next", &Car::next}}};

// One push reaches 100 subscribers and each counts as an item, so the time per item is that of a
// single delivery. The vector keeps the subscriptions alive during the loop.
void Delivery(benchmark::State& state) {
    Subject<int> subject;
    std::vector<Subscription> subscriptions;
    int sum = 0;
    for (int i = 0; i < 100; i++)
        subscriptions.push_back(subject.Subscribe([&sum](int value) { sum += value; }));
    for (auto _ : state) subject.Push(1);
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(Delivery);

void ValueWrite(benchmark::State& state) {
    ObservableValue<int> value;
    int sum = 0;
    Subscription subscription = value.Subscribe([&sum](int present) { sum += present; });
    int next = 0;
    // Counting up makes each value differ from the one before, so every Set is a real change.
    for (auto _ : state) value.Set(++next);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(ValueWrite);

void SubscribeAndEnd(benchmark::State& state) {
    Subject<int> subject;
    int sum = 0;
    // The subscription dies at the end of each round, so subscribing and ending are timed
    // together.
    for (auto _ : state) Subscription subscription = subject.Subscribe([&sum](int value) { sum += value; });
}
BENCHMARK(SubscribeAndEnd);

struct Yielder : Object {
    Task<> Run() {
        // Never returns by itself, so a task running this lasts until it is cancelled.
        for (;;) co_await Yield();
    }
    Task<> RunOnce() { co_await Yield(); }
};

// The tasks are started before the timing begins. Each round is then one frame in which all 10,000
// are resumed once and yield again.
void TenThousandYields(benchmark::State& state) {
    Ref<Yielder> yielder = New<Yielder>();
    for (int i = 0; i < 10'000; i++) StartTaskEndingWith(yielder, [&] { return yielder->Run(); });
    for (auto _ : state) TaskLoop::Run(TaskPhase::Update);
    // These tasks have no end of their own and would otherwise still be in the loop when the next
    // benchmark runs it.
    TaskLoop::CancelAll();
}
BENCHMARK(TenThousandYields)->Unit(benchmark::kMicrosecond);

void StartAndEndTask(benchmark::State& state) {
    Ref<Yielder> yielder = New<Yielder>();
    for (auto _ : state) {
        StartTaskEndingWith(yielder, [&] { return yielder->RunOnce(); });
        // Resumes the task after its single Yield and lets it finish, so tasks do not pile up from
        // round to round.
        TaskLoop::Run(TaskPhase::Update);
    }
}
BENCHMARK(StartAndEndTask);

std::vector<Ref<Car>> ManyCars() {
    std::vector<Ref<Car>> cars;
    for (int i = 0; i < 5000; i++) cars.push_back(New<Car>());
    // A fixed shuffle, the same in every run: car 1 changes places with 2919, car 2 with 838.
    // Walking the list then no longer follows the order in which the cars were created, so memory
    // is not visited in a convenient sequence.
    for (std::size_t i = 0; i < cars.size(); i++) std::swap(cars[i], cars[i * 7919 % cars.size()]);
    return cars;
}

void UseReference(benchmark::State& state) {
    std::vector<Ref<Car>> cars = ManyCars();
    for (auto _ : state)
        for (const Ref<Car>& car : cars) benchmark::DoNotOptimize(car->seats++);
    state.SetItemsProcessed(state.iterations() * std::int64_t(cars.size()));
}
BENCHMARK(UseReference);

void CopyReference(benchmark::State& state) {
    std::vector<Ref<Car>> cars = ManyCars();
    for (auto _ : state)
        for (const Ref<Car>& car : cars) {
            // The copy is dropped again at once, so the time covers both taking and releasing a
            // reference.
            Ref<Car> copy = car;
            benchmark::DoNotOptimize(copy);
        }
    state.SetItemsProcessed(state.iterations() * std::int64_t(cars.size()));
}
BENCHMARK(CopyReference);

void CloneCar(benchmark::State& state) {
    Ref<Car> car = New<Car>();
    for (auto _ : state) {
        // A clone is a default Car with the members copied over it, so creating and destroying the
        // object count as well as the copying.
        Ref<Car> copy = New<Car>();
        CopyMembers(Car::type, copy.Get(), car.Get(), {});
        DestroyNow(copy);
        if (state.iterations() % 1000 == 0) SweepObjects();
    }
    SweepObjects();
}
BENCHMARK(CloneCar);

/// 2000 cars with parts, 500 KB.
std::string ManyCarsAsYaml() {
    std::string yaml;
    // For i = 7 this gives Car7 with a speed of 17.5. Only {0} is filled in; the braces around the
    // parts belong to the YAML and have to come through Format unchanged.
    for (int i = 0; i < 2000; i++)
        yaml += Format(R"(Car{0}:
  speed: 1{0}.5
  label: Limited express {0}   # and a comment
  position: [{0}, 0.25, -13.75]
  paint: "#80FFC0"
  parts:
    - {name: Wheel, position: [0.5, 0, 2]}
    - {name: Pantograph, position: [0, 3.25, 12]}
    - {name: Lamp, position: [0.75, 1, 19.5]}
)",
                       i);
    return yaml;
}

void ReadYamlFile(benchmark::State& state) {
    std::string yaml = ManyCarsAsYaml();
    for (auto _ : state) benchmark::DoNotOptimize(ReadYaml(yaml, "Cars.yaml"));
    state.SetBytesProcessed(state.iterations() * std::int64_t(yaml.size()));
}
BENCHMARK(ReadYamlFile)->Unit(benchmark::kMillisecond);

void ReadCars(benchmark::State& state) {
    // The text is parsed once, outside the loop, so only the step from Data to members is timed.
    // All entries are read into the same car, each over the last.
    Data data = ReadYaml(ManyCarsAsYaml(), "Cars.yaml");
    ReadContext context;
    Ref<Car> car = New<Car>();
    for (auto _ : state)
        for (const Data& entry : data.Items()) ReadMembers(Car::type, car.Get(), entry, context);
    state.SetItemsProcessed(state.iterations() * std::int64_t(data.Count()));
}
BENCHMARK(ReadCars)->Unit(benchmark::kMillisecond);

void WriteAndReadJson(benchmark::State& state) {
    struct Layout {
        std::vector<Part> parts;
        // A class inside a function cannot have static data members, so the description lives in a
        // static function instead and is handed to ToJson and FromJsonOverwrite explicitly.
        static const Type<Layout>& Described() {
            static const Type<Layout> type{"BenchmarkLayout", {{"parts", &Layout::parts}}};
            return type;
        }
    };
    Layout layout;
    for (int i = 0; i < 1000; i++) layout.parts.push_back({Format("Part {0}", i), {0.1f * float(i), 1, 2}});
    for (auto _ : state) {
        std::string text = ToJson(Layout::Described(), &layout);
        FromJsonOverwrite(text, Layout::Described(), &layout);
    }
}
BENCHMARK(WriteAndReadJson)->Unit(benchmark::kMicrosecond);

void TenThousandTweens(benchmark::State& state) {
    // The tweens hold references to these elements, so the vector must keep its size while they
    // run.
    std::vector<float> values(10'000);
    for (float& value : values)
        Tween::To([&value] { return value; }, [&value](float x) { value = x; }, 1, 100)
            .SetLoops(Tween::endless, TweenLoop::YoYo);
    for (auto _ : state) Tweens::Update(1 / 60.f, 1 / 60.f);
    // The tweens loop endlessly and refer to values, which is destroyed on return, so they have to
    // be gone before that.
    Tweens::KillAll();
}
BENCHMARK(TenThousandTweens)->Unit(benchmark::kMicrosecond);

void MakeAndEndTween(benchmark::State& state) {
    float value = 0;
    for (auto _ : state) {
        Tween::To([&value] { return value; }, [&value](float x) { value = x; }, 1, 0.01f);
        // One second is far more than the tween's 0.01, so it ends within this update and none are
        // left for the next round.
        Tweens::Update(1, 1);
    }
}
BENCHMARK(MakeAndEndTween);

void FormatLine(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(Format("Initialize singleton [{0}ms] {1}", 12, "Zelk::TimeManager"));
}
BENCHMARK(FormatLine);

void ParallelSum(benchmark::State& state) {
    std::vector<float> values(100'000, 0.5f);
    for (auto _ : state)
        ParallelFor(int(values.size()), 4096, [&](int i) {
            float& value = values[std::size_t(i)];
            // Each index touches only its own element, so no lock is needed. Repeating this step
            // leads towards about 1.618, so the values stay bounded however many rounds are run.
            value = std::sqrt(value + 1);
        });
}
// Real time is used because part of the work may run on other threads, which the processor time of
// this one would not show.
BENCHMARK(ParallelSum)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
}  // namespace Engine
