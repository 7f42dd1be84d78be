#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/audio/detail/Mixdown.h"

namespace Engine {
namespace {

/// One second of sound in each round: the share of one core is the time of a round in seconds.
void MixOneSecond(benchmark::State& state) {
    auto sound = std::make_shared<Sound>(Sound{"", int(state.range(1)), 1, 44100, std::vector<float>(44100)});
    for (int i = 0; i < 44100; i++) sound->samples[i] = .02f * std::sin(float(i) * .05f);
    std::vector<VoiceOrder> orders;
    for (int i = 0; i < state.range(0); i++)
        orders.push_back(
            {.voice = std::make_shared<Voice>(sound, i * 100), .loudness = {0, .5f, .7f}, .isLooping = true});
    Mixdown mixdown;
    mixdown.Publish(orders);
    std::vector<StereoFrame> frames(1024);
    for (auto _ : state)
        for (int i = 0; i < 48000; i += 1000) mixdown.Mix(frames.data(), 1000);
}
BENCHMARK(MixOneSecond)
    ->ArgNames({"sources", "rate"})
    ->Args({32, 48000})
    ->Args({32, 44100})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
