#include <benchmark/benchmark.h>

#include "engine/base/Saved.h"
#include "zelk/json_datamap/json/Json.h"
#include "zelk/json_datamap/json/JsonBuilder.h"

/// The same text and the same object for this library and for the engine's saved records.

namespace Zelk {
namespace {

struct Stop {
    static const Type<Stop> type;
    std::string name;
    int platform = 0;
    float distance = 0;
    double time = 0;
    bool isOpen = false;
    std::vector<int> tracks;
};
const Type<Stop> Stop::type{"JsonBenchmarkStop",
                            {{"name", &Stop::name},
                             {"platform", &Stop::platform},
                             {"distance", &Stop::distance},
                             {"time", &Stop::time},
                             {"isOpen", &Stop::isOpen},
                             {"tracks", &Stop::tracks}}};

struct Line {
    static const Type<Line> type;
    std::vector<Stop> stops;
};
const Type<Line> Line::type{"JsonBenchmarkLine", {{"stops", &Line::stops}}};

Line MakeLine() {
    Line line;
    for (int i = 0; i < 1000; i++)
        line.stops.push_back({i % 3 ? "Station \"" + std::to_string(i) + "\"" : "さくらえき",
                              i,
                              float(i) * .37f,
                              i * 1234.5678,
                              i % 2 == 0,
                              {i, i + 1, i + 2}});
    return line;
}

const std::string& Text() {
    static const std::string text = JsonBuilder().Build(MakeLine()).ToString();
    return text;
}

void Measure(benchmark::State& state, auto action) {
    for (auto _ : state) benchmark::DoNotOptimize(action());
    state.SetBytesProcessed(state.iterations() * std::int64_t(Text().size()));
}

void Read(benchmark::State& state) {
    Measure(state, [] { return Json::Parse(Text()); });
}
void ReadByEngine(benchmark::State& state) {
    Measure(state, [] { return ReadJson(Text()); });
}
void Write(benchmark::State& state) {
    JsonBuilder json;
    Measure(state, [&, value = Json::Parse(Text())] { return json.Build(value).Length(); });
}
void WriteByEngine(benchmark::State& state) {
    Measure(state, [value = ReadJson(Text())] { return WriteJson(value).size(); });
}
void ReadObject(benchmark::State& state) {
    Measure(state, [] { return Json::Parse<Line>(Text()).stops.size(); });
}
void ReadObjectByEngine(benchmark::State& state) {
    Measure(state, [] { return FromJson<Line>(Text())->stops.size(); });
}
void WriteObject(benchmark::State& state) {
    JsonBuilder json;
    Measure(state, [&, line = MakeLine()] { return json.Build(line).Length(); });
}
void WriteObjectByEngine(benchmark::State& state) {
    Measure(state, [line = MakeLine()]() mutable { return ToJson(line).size(); });
}
BENCHMARK(Read);
BENCHMARK(ReadByEngine);
BENCHMARK(Write);
BENCHMARK(WriteByEngine);
BENCHMARK(ReadObject);
BENCHMARK(ReadObjectByEngine);
BENCHMARK(WriteObject);
BENCHMARK(WriteObjectByEngine);

}  // namespace
}  // namespace Zelk
