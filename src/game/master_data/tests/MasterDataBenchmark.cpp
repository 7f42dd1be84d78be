/*
 * Measures how long a large sheet takes to load and how long a search by id takes. Both use the
 * same made-up sheet, built outside the timed loops.
 */
#include <benchmark/benchmark.h>

#include "Samples.h"

namespace MasterData {
namespace {

/// 1,000 rows in each table, with texts in all their columns.
std::string LargeSheet() {
    DatabaseBuilder builder(RowResolver());
    ForEachRowType([&]<class Row>() {
        RowArray<Row> rows;
        for (int i = 0; i < 1000; i++) {
            auto row = std::make_shared<Row>();
            char* start = reinterpret_cast<char*>(row.get());
            // Fills rows of any type through their description. Columns without an address are
            // worked out and have nothing to set; flags keep their first value. Integers are
            // multiples of 3, so ids run from 0 to 2997.
            for (const Engine::Member& column : Row::type.Members()) {
                void* field = column.TryGetAddress(start);
                if (!field) continue;
                if (column.GetValueType().runTimeType == typeid(RowText))
                    *static_cast<RowText*>(field) = column.Name() + " of number " + std::to_string(i);
                else if (column.GetValueType().runTimeType == typeid(std::int32_t))
                    *static_cast<std::int32_t*>(field) = i * 3;
            }
            rows.push_back(std::move(row));
        }
        builder.Append(std::move(rows));
    });
    return builder.Build();
}

void LoadMasterData(benchmark::State& state) {
    std::string sheet = LargeSheet();
    for (auto _ : state) benchmark::DoNotOptimize(Load(sheet));
    state.SetBytesProcessed(std::int64_t(state.iterations() * sheet.size()));
}
// The first one alone finds no text that is known already.
BENCHMARK(LoadMasterData)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(LoadMasterData)->Unit(benchmark::kMillisecond);

void FindRowById(benchmark::State& state) {
    auto database = Load(LargeSheet());
    std::uint32_t next = 1;
    for (auto _ : state) {
        // A cheap pseudo-random sequence that wraps at 32 bits. Its lowest bits repeat soon, so
        // eight are dropped. The first step gives 1015568748, then 3967065, then 65, and so id
        // 195, which exists like all the others asked for.
        next = next * 1664525 + 1013904223;
        benchmark::DoNotOptimize(database->MTrainTable().FindByTrainId(std::int32_t((next >> 8) % 1000 * 3)));
    }
}
BENCHMARK(FindRowById);

}  // namespace
}  // namespace MasterData
