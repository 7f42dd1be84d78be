#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/TimelineDirector.h"

namespace Engine {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;

/// What was shown last, and how often it was taken back.
struct Shown {
    std::vector<double> weights;
    double time = -1;  // Of the first clip with a weight.
    Ref<SceneObject> binding;
    int frames = 0;
    int stops = 0;
    Function<void()> during;
};
Shown shown;

class ProbeMixer final : public TimelineMixer {
    void ProcessFrame(const std::vector<Input>& inputs, const Ref<SceneObject>& binding) override {
        shown.weights.clear();
        shown.time = -1;
        for (const Input& input : inputs) {
            shown.weights.push_back(input.weight);
            if (input.weight > 0 && shown.time < 0) shown.time = input.time;
        }
        shown.binding = binding;
        shown.frames++;
        if (shown.during) shown.during();
    }
    void OnStop() override { shown.stops++; }
};

class ProbeTrack final : public TimelineTrack {
public:
    static const Type<ProbeTrack> type;
    std::unique_ptr<TimelineMixer> MakeMixer() override { return std::make_unique<ProbeMixer>(); }
    bool CanBlend() const override { return blends; }
    bool blends = false;
};
const Type<ProbeTrack> ProbeTrack::type{"ProbeTrack", TimelineTrack::type, {{"blends", &ProbeTrack::blends}}};

/// A timeline of two clips, in frames of an eighth of a second.
class TimelineTest : public testing::Test {
protected:
    TimelineTest() {
        Clock::Replace(&clock);
        FrameLoop::Step();
        shown = {};
        track->clips = {MakeClip(0, 1), MakeClip(1, 2)};
        timeline->tracks = {std::make_shared<TimelineTrack>()};
        timeline->tracks[0]->tracks = {track};
        director = SceneObject::Create("Director")->AddComponent<TimelineDirector>();
        director->SetTimeline(timeline);
    }
    ~TimelineTest() override {
        shown = {};
        FrameLoop::Shutdown();
    }

    static std::shared_ptr<TimelineClip> MakeClip(double start, double duration) {
        auto clip = std::make_shared<TimelineClip>();
        clip->start = start;
        clip->duration = duration;
        return clip;
    }
    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(0.125);
            FrameLoop::Step();
        }
    }

    ManualClock clock;
    std::shared_ptr<ProbeTrack> track = std::make_shared<ProbeTrack>();
    Ref<Timeline> timeline = New<Timeline>();
    Ref<TimelineDirector> director;
};

TEST_F(TimelineTest, IsPlayedFromTheFirstMomentToTheLast) {
    Step();
    EXPECT_EQ(director->Time(), 0);
    EXPECT_THAT(shown.weights, ElementsAre(1, 0));
    Step(10);
    EXPECT_EQ(director->Time(), 1.25);
    EXPECT_THAT(shown.weights, ElementsAre(0, 1));
    EXPECT_EQ(shown.time, 0.25);
    director->Pause();
    Step(4);
    EXPECT_EQ(director->Time(), 1.25);
    director->SetTime(0.5);
    director->Evaluate();
    EXPECT_THAT(shown.weights, ElementsAre(1, 0));
    EXPECT_EQ(shown.stops, 0);
    director->Play();
    Step(21);
    EXPECT_EQ(director->Time(), 3);
    EXPECT_THAT(shown.weights, ElementsAre(0, 1)) << "the last moment belongs to the last clip";
    EXPECT_FALSE(director->IsPlaying());
    EXPECT_EQ(shown.stops, 1);
    director->Play();
    Step();
    EXPECT_EQ(director->Time(), 0);
    DestroyNow(director);
    EXPECT_EQ(shown.stops, 2);
}

TEST_F(TimelineTest, HoldsOrLoopsWhenToldSo) {
    director->SetEnding(TimelineDirector::Ending::Hold);
    Step(30);
    EXPECT_EQ(director->Time(), 3);
    EXPECT_EQ(shown.stops, 0);
    director->SetEnding(TimelineDirector::Ending::Loop);
    director->Play();
    Step(26);
    EXPECT_EQ(director->Time(), 0.125);
    EXPECT_TRUE(director->IsPlaying());
}

TEST_F(TimelineTest, AtItsEndAClipHasLastedItsDuration) {
    // Which 0.2 + 0.5 - 0.2 is not.
    track->clips = {MakeClip(0.2, 0.5)};
    director->SetTime(director->Duration());
    director->Evaluate();
    EXPECT_EQ(shown.time, 0.5);
}

TEST_F(TimelineTest, ClipsCrossFadeWhereTheyOverlap) {
    track->clips = {MakeClip(0, 2), MakeClip(1, 3)};
    track->clips[1]->easeOut = 2;
    struct {
        double time;
        double first, second;
    } cases[] = {{0.5, 1, 0}, {1.25, 0.75, 0.25}, {1.75, 0.25, 0.75}, {2, 0, 1}, {3, 0, 0.5}, {4, 0, 0}};
    for (auto [time, first, second] : cases) {
        for (bool blends : {true, false}) {
            track->blends = blends;
            director->SetTime(time);
            director->Evaluate();
            if (!blends) {
                first = time < 2;
                second = time >= 1;
            }
            EXPECT_THAT(shown.weights, ElementsAre(DoubleNear(first, 1e-9), DoubleNear(second, 1e-9)))
                << time << " " << blends;
        }
    }
}

TEST_F(TimelineTest, WhatIsAddedMeanwhileIsPlayedToo) {
    Step(2);
    track->clips.push_back(MakeClip(0, 5));
    auto second = std::make_shared<ProbeTrack>();
    second->name = "Second";
    timeline->tracks.push_back(second);
    director->Bind("Second", director->GetSceneObject());
    int before = shown.frames;
    Step();
    EXPECT_EQ(shown.frames, before + 2);
    EXPECT_EQ(shown.binding, director->GetSceneObject());
    EXPECT_EQ(director->Duration(), 5);
}

TEST_F(TimelineTest, OneThatSwitchesItselfOffDelaysNoOther) {
    Ref<TimelineDirector> other = SceneObject::Create("Other")->AddComponent<TimelineDirector>();
    other->SetTimeline(New<Timeline>());
    other->GetTimeline()->SetDuration(9);
    shown.during = [this] { director->SetEnabled(false); };
    Step(3);
    EXPECT_FALSE(director->IsPlaying());
    EXPECT_EQ(other->Time(), 0.25);
}

TEST_F(TimelineTest, IsWrittenAsAFile) {
    std::string folder = testing::TempDir() + "timelines" + std::to_string(getpid());
    Files::CreateFolder(folder + "/timelines");
    Files::Write(
        folder + "/timelines/Opening.yaml",
        "duration: 7\n"
        "tracks:\n"
        "  - ProbeTrack: {name: A, blends: true, clips: [TimelineClip: {displayName: Intro, start: 2}]}\n");
    Assets::SetFolders({folder});
    Ref<Timeline> opening = Assets::TryLoad<Timeline>("Opening");
    Assets::SetFolders({});
    Files::Delete(folder);
    ASSERT_TRUE(opening && opening->tracks.size() == 1);
    EXPECT_TRUE(opening->tracks[0]->CanBlend());
    EXPECT_EQ(opening->tracks[0]->clips.at(0)->displayName, "Intro");
    EXPECT_EQ(opening->Duration(), 7);
}

}  // namespace
}  // namespace Engine
