/*
 * Measures triangulating outlines, cutting a mesh and stepping a flow field. Inputs are built
 * before the timed loops, and each benchmark reports a counter beside its time, which shows
 * whether the work itself has changed.
 */
#include <benchmark/benchmark.h>

#include "zelk/geometry/MeshBuilderUtil.h"
#include "zelk/geometry/MeshCutter.h"
#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/fields/CPUFlowField.h"
#include "zelk/geometry/tests/RandomPolygon.h"

namespace Zelk {
namespace {

// Outlines of 1000 corners.

std::vector<Vector2> Star() {
    // A fixed seed gives the same outline in each run, so that times can be compared.
    std::mt19937 random(1);
    std::vector<Vector2> points;
    for (int i = 0; i < 1000; i++) {
        float angle = float(i) * 2 * pi / 1000, radius = std::uniform_real_distribution<float>(1, 10)(random);
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return points;
}

std::vector<Vector2> Spiral() {
    std::vector<Vector2> points;
    for (int i = 0; i < 1000; i++) {
        // Goes outward for 500 points and back over the same angles, 2 nearer to the middle. A
        // full turn adds about 6.3 to the radius, so this band of width 2 does not run into
        // itself.
        float way = float(i < 500 ? i : 999 - i) / 10, radius = way + (i < 500 ? 4 : 2);
        points.push_back({radius * std::cos(way), radius * std::sin(way)});
    }
    return points;
}

std::vector<Vector2> Tangle() {
    std::mt19937 random(1);
    return RandomPolygon(random, 1000);
}

void Triangulate(benchmark::State& state, std::vector<Vector2> (*make)()) {
    std::vector<Vector2> points = make();
    bool isCounterClockwise = false;
    std::size_t triangles = 0;
    for (auto _ : state) triangles = TriangulatorXY::Triangulate(points, isCounterClockwise).size() / 3;
    state.counters["triangles"] = double(triangles);
}
BENCHMARK_CAPTURE(Triangulate, Star, Star)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Triangulate, Spiral, Spiral)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Triangulate, Tangle, Tangle)->Unit(benchmark::kMillisecond);

void CutMesh(benchmark::State& state) {
    Ref<Mesh> ball = New<Mesh>();
    MeshBuilderUtil::CreatePlane(*ball, 1, 1, 100, 50);
    ball->RecalculateTangents();
    MeshCutter cutter;
    for (auto _ : state) {
        benchmark::DoNotOptimize(cutter.Cut(ball, Plane{Normalized(Vector3{1, 0.4f, 0}), 0.1f}));
        // Each cut makes new meshes. Sweeping in every round keeps them from piling up, and the
        // pause keeps that out of the measured time.
        state.PauseTiming();
        SweepObjects();
        state.ResumeTiming();
    }
    state.counters["triangles"] = double(ball->Indices().size() / 3);
}
BENCHMARK(CutMesh)->Unit(benchmark::kMillisecond);

void FlowStep(benchmark::State& state) {
    CPUFlowField field({0, 0}, {1, 1}, {128, 128});
    // A wall in column 40, from row 30 to 89. That is at x = 0.31, just beyond the reach of the
    // push, which ends at 0.2 + 0.1.
    for (int i = 0; i < 60; i++) field.SetBoundary(40 + (30 + i) * 128);
    for (auto _ : state) {
        field.AddFlow({0.2f, 0.5f}, 0.1f, {0.05f, 0});
        field.Update();
    }
    state.counters["speed"] = double(Length(field.Vel4Cells({0.2f, 0.5f})));
}
BENCHMARK(FlowStep)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Zelk
