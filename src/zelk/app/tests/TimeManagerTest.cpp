#include "zelk/app/time/TimeManager.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/ShaderTimeUpdater.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class TimeManagerTest : public FrameFixture {
protected:
    TimeManagerTest() {
        manager = TimeManager::Instance();
        ApplicationUtil::Initialize();
        Step();
    }
    void StepSeconds(double seconds) {
        clock.Advance(seconds);
        FrameLoop::Step();
    }

    Ref<TimeManager> manager;
};

TEST_F(TimeManagerTest, AHitchCountsAsAShortFrame) {
    double before = TimeManager::SmoothUnscaledTime();
    StepSeconds(0.015625);
    EXPECT_EQ(TimeManager::SmoothUnscaledDeltaTime(), 0.015625);
    StepSeconds(2);
    EXPECT_EQ(TimeManager::SmoothUnscaledDeltaTime(), 0.05);
    manager->SetDinamicFramerateValue(32);
    StepSeconds(2);
    EXPECT_EQ(TimeManager::SmoothUnscaledDeltaTime(), 0.03125);
    EXPECT_NEAR(TimeManager::SmoothUnscaledTime() - before, 0.015625 + 0.05 + 0.03125, 1e-9);
}

TEST_F(TimeManagerTest, TellsWholeIntervals) {
    std::vector<double> scaled, unscaled, frames;
    auto writeTo = [](std::vector<double>& heard) { return [&](double value) { heard.push_back(value); }; };
    Subscription subscriptions[] = {manager->OnIntervalSeconds(0.25, false).Subscribe(writeTo(scaled)),
                                    manager->OnIntervalSeconds(0.25, true).Subscribe(writeTo(unscaled)),
                                    manager->OnIntervalFrames(10).Subscribe(writeTo(frames)),
                                    manager->OnIntervalFrames(0).Subscribe(writeTo(frames))};
    Time::SetScale(0);
    Step(24);
    Time::SetScale(1);
    Step(16);
    EXPECT_THAT(scaled, ElementsAre(0, 0.25));
    EXPECT_THAT(unscaled, ElementsAre(0, 0.25, 0.5));
    EXPECT_THAT(frames, ElementsAre(0, 0, 10, 20, 30, 40));
}

TEST_F(TimeManagerTest, AFailingListenerChangesNothingForOthers) {
    int errors = 0, frames = 0;
    Log::Listener listener([&](const Log::Entry&) { errors++; });
    Subscription failing = manager->OnIntervalSeconds(0.001, true).Skip(1).Subscribe([](double) {
        throw ArgumentError("broken");
    });
    Subscription counting = manager->OnIntervalFrames(1).Subscribe([&](std::int64_t) { frames++; });
    double before = TimeManager::SmoothUnscaledTime();
    Step(64);
    EXPECT_NEAR(TimeManager::SmoothUnscaledTime() - before, 1, 1e-9);
    EXPECT_EQ(frames, 65);
    EXPECT_EQ(errors, 64);
}

TEST_F(TimeManagerTest, ShadersKnowTheSmoothTime) {
    ShaderTimeUpdater::Instance();
    Step();
    float t = TimeManager::SmoothUnscaledTimef();
    EXPECT_EQ(Graphics::Globals().GetVector("_Zelk_RealTime"), Vector4(t / 20, t, 2 * t, 3 * t));
    EXPECT_EQ(Graphics::Globals().GetVector("_Zelk_Counter").y, float(Time::Frame() % 2));
}

}  // namespace
}  // namespace Zelk
