/*
 * Measures what it costs to update a canvas full of plates and labels, at rest and after several
 * kinds of change, and what whole frames cost. SetUp builds the scene and updates it once, so that
 * the first building stays out of the timing. The benchmarks then change something in their loop
 * and call Canvas::UpdateAll for the work of the canvas alone, or FrameLoop::Step for a frame with
 * everything in it. Their argument is the number of graphics, half of them plates and half labels.
 */
#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Plate.h"
#include "engine/ui/Text.h"
#include "engine/ui/layout/SizeFitter.h"

namespace Engine {
namespace {

/// A screen full of plates with a label on each.
class UiBenchmark : public benchmark::Fixture {
public:
    void SetUp(benchmark::State& state) override {
        std::string content = Assets::FolderOfProgram();
        Assets::SetFolders({content});
        Shader::SetFolder(content + "/shaders");
        // TearDown leaves the device running, so a later run finds it started.
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
        Device::Current().SetResolution({1280, 720}, false);

        canvas = SceneObject::CreateRect("UI")->AddComponent<Canvas>();
        list = SceneObject::CreateRect("List", canvas->GetTransform());
        // Each round adds two graphics, a plate and its label: 300 makes 150 cells.
        for (int i = 0; i < state.range(0) / 2; i++) {
            Ref<SceneObject> cell = SceneObject::CreateRect("Cell", list->GetTransform());
            auto& rect = static_cast<RectTransform&>(*cell->GetTransform());
            rect.SetSizeDelta({78, 62});
            // Fifteen cells to a row, with column 7 in the middle. Cell 17 is in column 2 of row 1
            // and lands at (-420, -280). The steps of 84 and 70 leave gaps of 6 and 8 between
            // cells.
            rect.SetAnchoredPosition({float(i % 15 - 7) * 84, float(i / 15 - 5) * 70});
            cell->AddComponent<Plate>()->SetColor(Color::Hex(0xFFF6E0));
            Ref<SceneObject> label = SceneObject::CreateRect("Label", cell->GetTransform());
            labels.push_back(label->AddComponent<Text>());
            // Multiplying by 37 spreads the digits, and no number comes twice in the first
            // thousand cells.
            labels.back()->SetText(std::to_string(i * 37 % 1000) + "両");
            labels.back()->SetStyle({.size = 20, .color = Color::Hex(0x5A4636)});
        }
        Canvas::UpdateAll();
    }
    void TearDown(benchmark::State&) override {
        // The references are let go first, so that the sweep at the end can clear away what they
        // held.
        labels.clear();
        canvas = nullptr;
        list = nullptr;
        FrameLoop::Shutdown();
        Graphics::Reset();
        SweepObjects();
    }

    void Write(int label, int number) {
        // Keeps to three digits, from 100 to 999, so that the text changes but not its length: 905
        // becomes 105.
        labels[std::size_t(label)]->SetText(std::to_string(number % 900 + 100) + "両");
    }

    Ref<Canvas> canvas;
    Ref<SceneObject> list;
    std::vector<Ref<Text>> labels;
};

BENCHMARK_DEFINE_F(UiBenchmark, StandStill)(benchmark::State& state) {
    // Nothing changes, so this is what it costs to find that out.
    for (auto _ : state) Canvas::UpdateAll();
}
BENCHMARK_DEFINE_F(UiBenchmark, ChangeOneLabel)(benchmark::State& state) {
    for (int number = 0; auto _ : state) {
        Write(7, number++);
        Canvas::UpdateAll();
    }
}
BENCHMARK_DEFINE_F(UiBenchmark, ChangeAllLabels)(benchmark::State& state) {
    for (int number = 0; auto _ : state) {
        // The number runs on across labels and rounds, so each label gets a text that differs from
        // its last one.
        for (int i = 0; i < int(labels.size()); i++) Write(i, number++);
        Canvas::UpdateAll();
    }
}
BENCHMARK_DEFINE_F(UiBenchmark, Scroll)(benchmark::State& state) {
    for (int number = 0; auto _ : state) {
        // Only the parent moves, by one unit a round and back to the start after 50; the cells
        // keep their sizes and their places within it.
        list->GetTransform()->SetLocalPosition({0, float(++number % 50), 0});
        Canvas::UpdateAll();
    }
}
BENCHMARK_DEFINE_F(UiBenchmark, SwitchOneObject)(benchmark::State& state) {
    for (auto _ : state) {
        // Rounds switch off and on in turn, so the time is a mean of both.
        labels[7]->SetEnabled(!labels[7]->IsEnabled());
        Canvas::UpdateAll();
    }
}
/// A whole frame, with the drawing.
BENCHMARK_DEFINE_F(UiBenchmark, Draw)(benchmark::State& state) {
    for (int number = 0; auto _ : state) {
        // Label 7 is the eighth, so these benchmarks need an argument of at least 16.
        Write(7, number++);
        FrameLoop::Step();
    }
    state.counters["draws"] = GraphicsDevice::Statistics().draws;
}
/// The whole frame in which 300 KB of licences open, in a window that scrolls.
BENCHMARK_DEFINE_F(UiBenchmark, OpenLongText)(benchmark::State& state) {
    Ref<SceneObject> window = SceneObject::CreateRect("Window", canvas->GetTransform());
    static_cast<RectTransform&>(*window->GetTransform()).SetSizeDelta({1000, 600});
    window->AddComponent<RectMask>();
    std::string licences;
    // Every eighth piece ends a paragraph, the others run on, so the text has both long lines to
    // wrap and line feeds.
    for (int i = 0; licences.size() < 300000; i++)
        licences += "Permission is hereby granted, free of charge, to person " + std::to_string(i) +
                    (i % 8 ? " " : ".\n\n");
    // Gets the new window through its first frame before the clock runs.
    FrameLoop::Step();
    for (auto _ : state) {
        Ref<SceneObject> label = SceneObject::CreateRect("Licences", window->GetTransform());
        static_cast<RectTransform&>(*label->GetTransform()).SetSizeDelta({900, 100});
        label->AddComponent<SizeFitter>();
        label->AddComponent<Text>()->SetText(licences);
        FrameLoop::Step();
        // Taking the label away and the frame after it are not timed; without them one long text
        // after another would pile up in the window.
        state.PauseTiming();
        Destroy(label);
        FrameLoop::Step();
        state.ResumeTiming();
    }
}
BENCHMARK_REGISTER_F(UiBenchmark, StandStill)->Arg(300)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(UiBenchmark, ChangeOneLabel)->Arg(300)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(UiBenchmark, ChangeAllLabels)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(UiBenchmark, Scroll)->Arg(300)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(UiBenchmark, SwitchOneObject)->Arg(300)->Unit(benchmark::kMicrosecond);
// With only eight cells around it, the long text makes up nearly all of the work.
BENCHMARK_REGISTER_F(UiBenchmark, OpenLongText)->Arg(16)->Unit(benchmark::kMillisecond);
BENCHMARK_REGISTER_F(UiBenchmark, Draw)->Arg(16)->Arg(300)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
