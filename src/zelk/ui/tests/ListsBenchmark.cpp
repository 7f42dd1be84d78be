/*
 * Measures the time of whole frames for a scrolling column that holds all its entries and for a
 * virtual list that asks for cells by callback. SetUp builds the same view, list and pool for each
 * run, a benchmark then fills one of the two, and PlayFrames does the timed part. Time comes from
 * a ManualClock, so a frame is 1/60 of a second for the program however long it really takes.
 */
#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/base/Data.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/tests/EndOfRun.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/GameObjectPool.h"
#include "zelk/ui/lists/ScrollContentCore.h"
#include "zelk/ui/lists/UsePoolListElement.h"
#include "zelk/ui/lists/VirtualListScrollController.h"

namespace Zelk {
namespace {

/// Whole frames of lists in which about twenty entries are in view. What a long list takes longer than a
/// short one is the price of its length.
class ListsBenchmark : public benchmark::Fixture {
public:
    // The benchmark library calls this before each run of a benchmark, outside the timed loop, and
    // may run one several times to find its number of iterations. That is why the graphics device
    // is started only if it is not running yet.
    void SetUp(benchmark::State&) override {
        Assets::SetFolders({Assets::FolderOfProgram()});
        Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
        Clock::Replace(&clock);
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
        Device::Current().SetResolution({320, 180}, false);
        ApplicationUtil::Initialize();
        TimeManager::Instance();

        SceneFile::ReadScene(ReadYaml(R"(
UI:
  +Canvas:
  View: {rect: centre 0 0 300 180, +RectMask: , +ScrollView: {content: Content}, Content: {rect: top 0 0 300 180}}
  List: {+VirtualListScrollController: {scrollRect: View, fixedSize: 8, spacing: 1}}
Entry: {rect: centre 0 0 280 8, +Plate: }
)",
                                      "lists"),
                             *Scenes::Active());
        content = Find(":UI%Content");
        list = Find<VirtualListScrollController>(":UI%List");
        pool = GameObjectPool::Create(SceneObject::Create("Pool"), Find(":Entry"));
    }
    void TearDown(benchmark::State&) override { EndRun(); }

    // The clock goes first, so that the frame already sees the new time.
    void Step() {
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
    }
    void PlayFrames(benchmark::State& state, bool moves) {
        // Layout and the first filling happen in these frames, before the loop over state starts
        // the timing.
        for (int i = 0; i < 60; i++) Step();
        auto& rect = static_cast<RectTransform&>(*content->GetTransform());
        for (int frame = 0; auto _ : state) {
            // Three pixels a frame, down and up again.
            if (moves) rect.SetAnchoredPosition({0, float(std::abs(++frame % 200 - 100)) * 3});
            Step();
        }
    }

    // Every entry becomes a real object here, in view or not. The spacing of 1 is that of the
    // virtual list, which keeps the two comparable.
    void FillColumn(int count) {
        content->AddComponent<ScrollListLayoutGroup>()->SetSpacing(1);
        for (int i = 0; i < count; i++) UsePoolListElement::AddToContent(pool, content->GetTransform());
    }

    // Handed to Clock::Replace by address, so it has to live as long as the fixture and not just
    // during SetUp.
    ManualClock clock;
    Ref<SceneObject> content;
    Ref<VirtualListScrollController> list;
    Ref<GameObjectPool> pool;
};

BENCHMARK_DEFINE_F(ListsBenchmark, MovingColumn)(benchmark::State& state) {
    FillColumn(int(state.range(0)));
    PlayFrames(state, true);
}
BENCHMARK_DEFINE_F(ListsBenchmark, StillColumn)(benchmark::State& state) {
    FillColumn(int(state.range(0)));
    PlayFrames(state, false);
}
BENCHMARK_DEFINE_F(ListsBenchmark, MovingVirtualList)(benchmark::State& state) {
    // Both callbacks are set before SetCount gives the list something to show. Cells are rented
    // from the pool and returned to it, so those that scroll out can serve again.
    list->SetOnCellCreate(
        [this](int, const Ref<Transform>& parent) { return pool->Rent(parent, false)->GetSceneObject(); });
    list->SetOnCellRelease(
        [](int, const Ref<SceneObject>& cell) { cell->GetComponent<RentedGameObject>().Return(); });
    list->SetCount(int(state.range(0)));
    PlayFrames(state, true);
}
BENCHMARK_REGISTER_F(ListsBenchmark, MovingColumn)->Arg(60)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(ListsBenchmark, StillColumn)->Arg(60)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK_REGISTER_F(ListsBenchmark, MovingVirtualList)->Arg(60)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Zelk
