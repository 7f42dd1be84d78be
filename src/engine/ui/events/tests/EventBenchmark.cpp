#include <benchmark/benchmark.h>

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/events/EventSystem.h"

namespace Engine {
namespace {

/// What a resting mouse costs on a screen of 500 elements, with nothing below it.
void LookPastFiveHundred(benchmark::State& state) {
    Ref<SceneObject> ui = SceneObject::CreateRect("UI");
    ui->AddComponent<Canvas>();
    for (int i = 0; i < 500; i++) {
        Ref<SceneObject> element = SceneObject::CreateRect("Element", ui->GetTransform());
        element->AddComponent<TouchArea>();
        dynamic_cast<RectTransform&>(*element->GetTransform()).SetAnchoredPosition({float(i), 50});
    }
    Canvas::UpdateAll();
    for (auto _ : state) benchmark::DoNotOptimize(EventSystem::Raycast({1, 1}));
    DestroyNow(ui);
}
BENCHMARK(LookPastFiveHundred);

}  // namespace
}  // namespace Engine
