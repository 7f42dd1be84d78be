#include "engine/base/Log.h"
#include "engine/base/Saved.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/ElapsedTime.h"
#include "zelk/app/time/PerformanceInstrumentsManager.h"
#include "zelk/app/time/PlayingTimeManager.h"
#include "zelk/app/time/PlayingTimeSaveData.h"
#include "zelk/app/time/SecondCounter.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class PlayingTimeTest : public FrameFixture {
protected:
    PlayingTimeTest() {
        Device::Replace(&device);
        ApplicationUtil::Initialize();
    }
    ~PlayingTimeTest() override {
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
    }
    void Play(double seconds) {
        clock.Advance(seconds - 1.0 / 64);
        Step();
    }

    /// The program quits and begins again.
    static void Restart() {
        SaveDataManager::Instance()->NotifySave(SaveDataManager::Importance::None);
        SingletonUtil::FinishAll();
        SweepObjects();
        ApplicationUtil::Initialize();
    }

    RecordingDevice device;
};

TEST_F(PlayingTimeTest, TellsEachTwentyMinutes) {
    std::vector<double> told;
    PlayingTimeSaveData::Instance()->OnTime().Subscribe([&](double time) { told.push_back(time); }).Detach();
    Play(1199);
    Play(2);
    Play(600);
    // In the background nothing is played.
    Application::SetPaused(true);
    clock.Advance(5000);
    EXPECT_EQ(PlayingTimeSaveData::Instance()->PlayingTime(), 1801);
    // And the program may end there at any moment.
    std::shared_ptr<IFileBox> file = FileBoxCreator(device.PersistentFolder(), "Zelk", 0x20000, 128).Create();
    EXPECT_EQ(file->Read("PlayingTimeSaveData@2401010030").GetStringData(),
              R"({"playingTime":1801,"prevPlayingTime_":1201})");
    Application::SetPaused(false);
    Play(600);
    EXPECT_THAT(told, ElementsAre(0, 1201));
    Play(1);
    EXPECT_THAT(told, ElementsAre(0, 1201, 2402));

    Restart();
    PlayingTimeSaveData::Instance()->OnTime().Subscribe([&](double time) { told.push_back(time); }).Detach();
    EXPECT_EQ(told.back(), 2402);
}

TEST_F(PlayingTimeTest, CountsByAllClocks) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.text.find("Freeze") != std::string::npos) logged.push_back(entry.text);
    });
    Ref<PlayingTimeManager> manager = PlayingTimeManager::Instance();
    std::vector<double> told;
    Subscription halves =
        manager->OnIntervalSeconds(0.5).Subscribe([&](double time) { told.push_back(time); });
    Time::SetScale(0.5f);
    Step(64);
    Time::SetScale(1);
    EXPECT_THAT(told, ElementsAre(0, 0.5, 1));
    EXPECT_EQ(manager->PlayingTime(), 1);
    EXPECT_EQ(manager->PlayingScaledTime(), 0.5);
    EXPECT_EQ(manager->PlayingUnscaledTime(), 1);
    EXPECT_NEAR(manager->PlayingFixedTime(), 0.5, 0.03);
    EXPECT_EQ(manager->PlayingFrameCount(), 64);

    Application::SetPaused(true);
    clock.Advance(100);
    Application::SetPaused(false);
    EXPECT_EQ(manager->FreezeCount(), 0);
    Play(4);
    EXPECT_THAT(logged, ElementsAre("Inc FreezeCount 1"));
    EXPECT_EQ(manager->PlayingTime(), 5);

    Restart();
    EXPECT_EQ(PlayingTimeManager::Instance()->PlayingTime(), 5);
    EXPECT_EQ(PlayingTimeManager::Instance()->PlayingFrameCount(), 65);
    EXPECT_EQ(PlayingTimeManager::Instance()->FreezeCount(), 1);
}

TEST_F(PlayingTimeTest, SecondCountersCountToTheirEnd) {
    for (auto [start, end, numbers] :
         {std::tuple(5, 2, std::vector{4, 3, 2}), {0, 3, std::vector{1, 2, 3}}}) {
        SecondCounter counter(start, end, true);
        ChangeChecker checker = counter.CreateChecker(false), endChecker = counter.CreateEndChecker();
        std::vector<int> counted;
        for (int frame = 0; frame < 64 * 5; frame++) {
            Step();
            if (checker.IsChangedAndUpdate()) counted.push_back(counter.Sec());
            EXPECT_EQ(endChecker.IsChanged(), counter.Sec() == end);
        }
        EXPECT_EQ(counted, numbers);
    }
}

TEST_F(PlayingTimeTest, ElapsedTimesAreSavedWithTheirClocks) {
    ElapsedDateTime sinceGift;
    sinceGift.Reset();
    EXPECT_EQ(sinceGift.RemainingTime(10), 10);
    sinceGift.AddTimeSpan(5);
    EXPECT_EQ(sinceGift.RemainingTime(10), 15);
    clock.Advance(7);
    std::string text = ToJson(sinceGift);
    clock.Advance(3);
    ElapsedDateTime loaded;
    ASSERT_TRUE(FromJsonOverwrite(text, loaded));
    EXPECT_EQ(loaded.Elapsed(), 5);
    ElapsedTime still;
    ASSERT_TRUE(FromJsonOverwrite(text, still));
    EXPECT_EQ(still.Elapsed(), 2);
    EXPECT_FALSE(loaded.IsOverTimeSpan(5));

    PlayingTimeSaveData::Instance();
    ElapsedPlayingTime sinceHint;
    Play(2);
    EXPECT_EQ(sinceHint.Elapsed(), 2);
}

TEST_F(PlayingTimeTest, TheNewestSampleWeighsMost) {
    WeightedMovingAverage average(5);
    for (float v : {1.f, 2.f, 3.f, 4.f}) average.Add(v);
    EXPECT_FALSE(average.IsEnabled());
    EXPECT_EQ(average.Value(), 0);
    average.Add(5);
    EXPECT_FLOAT_EQ(average.Value(), 55.f / 15);
    average.Add(6);
    EXPECT_FLOAT_EQ(average.Value(), 70.f / 15);
    EXPECT_EQ(average.Near(), 6);
    average.Fill(2);
    EXPECT_TRUE(average.IsEnabled());
    average.Add(5);
    EXPECT_FLOAT_EQ(average.Value(), 3);
}

/// Takes its time in every frame.
class NightWorker final : public Component {
public:
    static const Type<NightWorker> type;
    static inline ManualClock* clock;

private:
    void OnUpdate() override { clock->Advance(1.0 / 128); }
};
const Type<NightWorker> NightWorker::type{"TestWorker", Component::type};

TEST_F(PlayingTimeTest, InstrumentsMeasureFrames) {
    NightWorker::clock = &clock;
    SceneObject::Create("NightWorker")->AddComponent<NightWorker>();
    // What others do at the end of a frame counts, too.
    Subscription drawing = FrameLoop::OnEndOfFrame().Subscribe([&] { clock.Advance(1.0 / 256); });
    Ref<PerformanceInstrumentsManager> instruments = PerformanceInstrumentsManager::Instance();
    EXPECT_EQ(instruments->RealFPS(), -1);
    Step(4);
    EXPECT_EQ(instruments->CpuUpdateTimeMilliSeconds(), -1);
    Step(30);
    EXPECT_FLOAT_EQ(instruments->CpuUpdateTimeMilliSeconds(), 1000.f / 128);
    EXPECT_FLOAT_EQ(instruments->GpuRenderTimeMilliSeconds(), 1000.f / 256);
    EXPECT_FLOAT_EQ(instruments->RealFPS(), 256.f / 7);
    // Of two frames one is drawn, and the other counts half.
    FrameLoop::SetRenderInterval(2);
    Step(40);
    EXPECT_NEAR(instruments->GpuRenderTimeMilliSeconds(), 750.f / 256, 0.5f);
}

}  // namespace
}  // namespace Zelk
