/*
 * Measures saving a record, reading one from a freshly started manager, and looking up a
 * dictionary key. The two store benchmarks run against a recording device that Store installs for
 * their duration. Preparation and clean-up inside the loops sit between PauseTiming and
 * ResumeTiming, so they stay out of the result.
 */
#include <benchmark/benchmark.h>

#include "engine/base/Log.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {
namespace {

// The closing 0 takes up the comma left by the last multiple: number 2 gives 0,2,4 up to 398 and
// then 0.
std::string MakeRecord(int number) {
    std::string text = R"({"stars":)" + std::to_string(number) + R"(,"cars":[)";
    for (int i = 0; i < 200; i++) text += std::to_string(i * number) + ",";
    return text + "0]}";
}

/// A player's store, in a folder of its own.
struct Store {
    Store() { Device::Replace(&device); }
    ~Store() {
        // The singletons finish while the device is still in place; the members are destroyed only
        // after this body.
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
    }
    RecordingDevice device;
    Log::Listener quiet{[](const Log::Entry&) {}};
};

/// What saving one record costs the main thread.
void SaveRecord(benchmark::State& state) {
    Store store;
    // Declared after the store, so this reference is released before ~Store finishes the
    // singletons.
    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    int number = 0;
    for (auto _ : state) {
        state.PauseTiming();
        std::string text = MakeRecord(++number);
        if (number % 100 == 0) manager->Commit(10'000);
        state.ResumeTiming();
        // The names repeat after 50 passes, so later ones save a different text under a name
        // already used.
        manager->SetData({"Game", "Record" + std::to_string(number % 50)},
                         SaveRawData(std::make_shared<TextSaveRawData>(std::move(text)), {}), 1024);
    }
}
BENCHMARK(SaveRecord)->Unit(benchmark::kMicrosecond);

/// Opening a namespace with 500 entries, with its clean-up, and reading one record.
void OpenStore(benchmark::State& state) {
    Store store;
    for (int i = 0; i < 250; i++)
        SaveDataManager::Instance()->SetData({"Game", "Record" + std::to_string(i)},
                                             SaveRawData(ByteRange(MakeRecord(i))), 1024);
    SingletonUtil::FinishAll();
    for (auto _ : state) {
        state.PauseTiming();
        Ref<SaveDataManager> manager = SaveDataManager::Instance();
        state.ResumeTiming();
        benchmark::DoNotOptimize(manager->GetData({"Game", "Record7"}).GetStringData());
        state.PauseTiming();
        SingletonUtil::FinishAll();
        // The library stops the timer itself after the last pass, so it must be running again
        // here.
        state.ResumeTiming();
    }
}
BENCHMARK(OpenStore)->Unit(benchmark::kMillisecond);

void DictionaryLookup(benchmark::State& state) {
    SerializableDictionary<std::string, int> dictionary;
    for (int i = 0; i < 1000; i++) dictionary.Add("key" + std::to_string(i), i);
    // Built once, so that the timed loop makes no key string.
    const std::string key = "key777";
    for (auto _ : state) benchmark::DoNotOptimize(dictionary[key]);
}
BENCHMARK(DictionaryLookup);

}  // namespace
}  // namespace Zelk
