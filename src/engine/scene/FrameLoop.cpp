/*
 * Drives a frame by interleaving component callbacks, waiting tasks and loading with the steps
 * that other folders register. Constructing a FrameStep sorts its function into the list of its
 * moment, and Step runs those lists at set points. Fixed steps draw on a store of time that lasts
 * from frame to frame. Shutdown resets that store and the render interval but keeps the registered
 * steps.
 */
#include "engine/scene/FrameLoop.h"

#include <algorithm>
#include <limits>

#include "engine/assets/Assets.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Stream.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/scene/ComponentCalls.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

// Holds as long as Present is the last moment of the enum.
constexpr int momentCount = int(FrameMoment::Present) + 1;

struct Step {
    int order;
    Function<void()> run;
};

std::vector<Step>& StepsOf(FrameMoment moment) {
    // Made at first use, because FrameStep objects of static life in other files may be
    // constructed before the variables of this one.
    static std::vector<Step> steps[momentCount];
    return steps[int(moment)];
}

void Run(FrameMoment moment) {
    for (const Step& step : StepsOf(moment)) Log::Guard("A step of the frame", [&] { step.run(); });
}

Subject<>& EndOfFrame() {
    static Subject<> stream;
    return stream;
}

int renderInterval = 1;
// Time not yet used up by fixed steps; less than one step is left after RunFixedSteps.
double timeForFixedSteps = 0;

void RunFixedSteps() {
    timeForFixedSteps += Time::Delta();
    // A long frame must not cause a longer one: what is more than a few steps is dropped.
    constexpr int most = 20;
    for (int i = 0; i < most && timeForFixedSteps >= Time::FixedStep(); i++) {
        timeForFixedSteps -= Time::FixedStep();
        ComponentCalls::Run(ComponentCalls::FixedUpdate);
        Run(FrameMoment::FixedStep);
    }
    // With steps of 0.02, a frame of 0.05 runs two and keeps 0.01. A frame of 1 runs 20, and of
    // the remaining 0.6 only a fraction of a step survives.
    timeForFixedSteps = std::fmod(timeForFixedSteps, double(Time::FixedStep()));
}

}  // namespace

FrameStep::FrameStep(FrameMoment moment, int order, Function<void()> step) {
    std::vector<Step>& steps = StepsOf(moment);
    // The upper bound puts a step behind those of equal order, so these run as they were
    // registered.
    auto place = std::ranges::upper_bound(steps, order, {}, &Step::order);
    steps.insert(place, {order, std::move(step)});
}

void FrameLoop::Step() {
    Time::BeginFrame();
    Run(FrameMoment::Input);
    // One deadline for both: time spent on scenes is missing for assets.
    double endOfLoading = Clock::Current().Seconds() + Assets::SecondsPerFrame();
    Scenes::FinishLoads(endOfLoading);
    Assets::FinishLoads(endOfLoading);
    ComponentCalls::RunStarts();
    RunFixedSteps();

    TaskLoop::Run(TaskPhase::Update);
    // Negative orders run before the pointers are handled, 0 and above after them.
    ComponentCalls::Run(ComponentCalls::Update, std::numeric_limits<int>::min(), -1);
    Run(FrameMoment::Pointers);
    ComponentCalls::Run(ComponentCalls::Update, 0);
    Run(FrameMoment::Animate);
    ComponentCalls::Run(ComponentCalls::LateUpdate);
    Run(FrameMoment::FollowUp);
    TaskLoop::Run(TaskPhase::AfterLateUpdate);

    if (IsRenderingThisFrame()) {
        Run(FrameMoment::Layout);
        Run(FrameMoment::Render);
        Time::MarkRendered();
        Log::Guard("The end of the frame", [] { EndOfFrame().Push(); });
        TaskLoop::Run(TaskPhase::EndOfFrame);
    }
    Run(FrameMoment::Present);
    SweepObjects();
}

int FrameLoop::Shutdown() {
    Scenes::Shutdown();
    Assets::Shutdown();
    TaskLoop::CancelAll();
    Tweens::KillAll();
    FinishJobs();
    SweepObjects();
    renderInterval = 1;
    timeForFixedSteps = 0;
    Time::Restart();
    return CountObjects();
}

// At least 1, as the frame number is divided by it. With 3, frames 0, 3 and 6 are drawn.
void FrameLoop::SetRenderInterval(int frames) { renderInterval = std::max(frames, 1); }
bool FrameLoop::IsRenderingThisFrame() { return Time::Frame() % renderInterval == 0; }
Observable<> FrameLoop::OnEndOfFrame() { return EndOfFrame(); }

}  // namespace Engine
