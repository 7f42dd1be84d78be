#include <benchmark/benchmark.h>

#include "zelk/core/numbers/LinearInterp.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {
namespace {

class Manager : public Object {
public:
    static const Type<Manager> type;
    static const Ref<Manager>& Instance() { return SingletonUtil::Require<Manager>(); }
    int value = 1;
};
const Type<Manager> Manager::type{"Manager", Object::type};

void ReadSingleton(benchmark::State& state) {
    Manager::Instance();
    for (auto _ : state) benchmark::DoNotOptimize(Manager::Instance()->value);
    SingletonUtil::FinishAll();
    SweepObjects();
}
BENCHMARK(ReadSingleton);

void SwitchTokenAmongTen(benchmark::State& state) {
    ControlTokenTable<float> table([](float value) { return value; });
    for (int i = 0; i < 9; i++) table.Register(float(i), i % 2);
    auto token = table.Register(10);
    float heard = 0;
    Subscription subscription = table.OnParams().Subscribe([&](float value) { heard = value; });
    bool isOn = false;
    for (auto _ : state) token->SetEnabled(isOn = !isOn);
    benchmark::DoNotOptimize(heard);
}
BENCHMARK(SwitchTokenAmongTen);

void RentAndReturnList(benchmark::State& state) {
    for (auto _ : state) {
        auto list = ListPool<int>::Rent();
        list->push_back(1);
        benchmark::DoNotOptimize(list->data());
    }
}
BENCHMARK(RentAndReturnList);

void EvaluateTableOf1000Keys(benchmark::State& state) {
    LinearInterpVector3 table;
    Xor128 random(1);
    for (int i = 0; i < 1000; i++) table.AddKeyframe(float(i), {float(i), 0, 1});
    float keys[256];
    for (float& key : keys) key = RandExt::Range(random, 0.f, 999.f);
    for (unsigned i = 0; auto _ : state) benchmark::DoNotOptimize(table.Evaluate(keys[i++ % 256]));
}
BENCHMARK(EvaluateTableOf1000Keys);

}  // namespace
}  // namespace Zelk
