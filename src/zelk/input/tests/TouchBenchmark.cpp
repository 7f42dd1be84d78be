#include <benchmark/benchmark.h>

#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {
namespace {

/// A frame in which so many fingers move on the panel and somebody listens to all of them; and one without
/// fingers, to compare.
void MoveFingers(benchmark::State& state) {
    ManualClock clock;
    Clock::Replace(&clock);
    Ref<SceneObject> eye = SceneObject::Create("Camera");
    eye->SetTag("MainCamera");
    eye->AddComponent<Camera>();
    Ref<SceneObject> object = SceneObject::Create("Panel");
    TouchPanel& panel = *object->AddComponent<TouchPanel>();
    float sum = 0;
    auto listen = [&](const TouchEventData& touch) { sum += touch.GetScreenPosition().x; };
    Subscription dragging = panel.OnMultiDrag().Subscribe(listen);
    Subscription pressing = panel.OnMultiPressing().Subscribe(listen);
    std::vector<PointerEvent> events(std::size_t(state.range(0)));
    for (PointerEvent& event : events) {
        event.pointer = int(&event - events.data());
        panel.OnPointerDown(event);
    }
    for (auto _ : state) {
        for (PointerEvent& event : events) {
            event.position += Vector2{1, 1};
            panel.OnDrag(event);
        }
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
    }
    benchmark::DoNotOptimize(sum);
    DestroyNow(object);
    DestroyNow(eye);
    Clock::Replace(nullptr);
}
BENCHMARK(MoveFingers)->Arg(0)->Arg(10);

}  // namespace
}  // namespace Zelk
