/*
 * Checks the timeline tracks and TimelineHelper on a real director. The tests build a timeline
 * from tracks and clips, then either jump to chosen times with Show or let frames pass with Step
 * and StepSeconds. Jumping tests what a mixer makes of one moment; stepping tests what goes on by
 * itself, such as fades, waits and beats.
 */
#include "engine/audio/AudioClip.h"
#include "engine/base/Errors.h"
#include "engine/ui/Text.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/app/timeline/DetectBeatToTimeline.h"
#include "zelk/app/timeline/ScreenEffectTrack.h"
#include "zelk/app/timeline/SubtitlesTrack.h"
#include "zelk/app/timeline/TimelineHelper.h"
#include "zelk/app/timeline/TransitionTrack.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class TimelineTracksTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        director = SceneObject::Create("Director")->AddComponent<TimelineDirector>();
        director->SetTimeline(timeline);
        director->SetEnding(TimelineDirector::Ending::Hold);
        // The director gets a frame of its own before it is stopped.
        Step();
        director->Stop();  // The tests say what they want to see.
    }

    template <class Track>
    std::shared_ptr<Track> AddTrack() {
        auto track = std::make_shared<Track>();
        // Bind finds the track by this name.
        track->name = "Track";
        timeline->tracks.push_back(track);
        return track;
    }
    template <class Clip>
    static std::shared_ptr<Clip> AddClip(TimelineTrack& track, double start, double duration) {
        auto clip = std::make_shared<Clip>();
        clip->start = start;
        clip->duration = duration;
        track.clips.push_back(clip);
        return clip;
    }
    // Evaluate applies the moment without playing, so a test can go to times in any order, also
    // backwards.
    void Show(double time) {
        director->SetTime(time);
        director->Evaluate();
    }

    Ref<Timeline> timeline = New<Timeline>();
    Ref<TimelineDirector> director;
};

// The clips last from 1 to 3 and from 2 to 4, so they overlap between 2 and 3.
TEST_F(TimelineTracksTest, SubtitlesShowTheStrongestClip) {
    Read("UI: {+Canvas: , Words: {rect: fill, +Text: {text: before}}}");
    auto track = AddTrack<SubtitlesTrack>();
    AddClip<SubtitlesClip>(*track, 1, 2)->behaviour.text = "All aboard!";
    AddClip<SubtitlesClip>(*track, 2, 2)->behaviour.text = "Mind the doors.";
    // At 1.4 the first clip is still easing in, yet it is alone and must be readable.
    track->clips[0]->easeIn = 1;
    director->Bind("Track", Find("Words"));
    struct {
        double time;
        const char* text;
    } cases[] = {{0.5, ""},
                 {1.4, "All aboard!"},
                 {2.3, "All aboard!"},
                 {2.7, "Mind the doors."},
                 {3.5, "Mind the doors."}};
    // At 2.3 the first clip still weighs more, at 2.7 the second.
    for (auto [time, text] : cases) {
        Show(time);
        EXPECT_EQ(Get<Engine::Text>("Words").GetText(), text) << time;
    }
    // MakeMixer has named the clip after its text.
    EXPECT_EQ(track->clips[1]->displayName, "Mind the doors.");
    director->Stop();
    // The text "before" is not restored.
    EXPECT_EQ(Get<Engine::Text>("Words").GetText(), "");
}

TEST_F(TimelineTracksTest, AnEffectIsAsStrongAsItsClip) {
    Read("UI: {+Canvas: , Sparks: {rect: fill, +UIEffect: {material: {material: UIEffectSparkles}}}}");
    auto track = AddTrack<ScreenEffectTrack>();
    // With one second of easing, the clip has a weight of 0.25 at 1.25.
    AddClip<ScreenEffectClip>(*track, 1, 2)->easeIn = 1;
    director->Bind("Track", Find("Sparks"));
    Step();
    auto& particles = Get<UISimpleEffectParticles>("Sparks");
    Show(0.5);
    StepSeconds(0.2);
    // No clip has had weight yet, so the mixer holds no token.
    EXPECT_FALSE(particles.IsEnabled());
    // It takes half a second to come and to go.
    for (auto [time, alpha] : {std::pair(1.25, 0.25f), {2.5, 1.f}, {3.5, 0.f}}) {
        Show(time);
        StepSeconds(0.6);
        // This holds at 3.5 too: the clip is over, but the token stays with alpha 0.
        EXPECT_TRUE(particles.IsEnabled());
        EXPECT_NEAR(particles.Alpha(), alpha, 0.01) << time;
    }
    director->Stop();
    // Stopping gives the token back, and 0.6 seconds are enough for the effect to fade out.
    StepSeconds(0.6);
    EXPECT_FALSE(particles.IsEnabled());
}

// The clip lasts from 1 to 4. With the default weights its fade-in starts 1.8 seconds after its
// beginning, at 2.8 on the timeline.
TEST_F(TimelineTracksTest, ATransitionRunsByTheClockOfTheTimeline) {
    AddClip<TransitionClip>(*AddTrack<TransitionTrack>(), 1, 3);
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    Show(1.1);
    Ref<TransitionCanvas> canvas = Scenes::FindAll<TransitionCanvas>().at(0);
    EXPECT_FLOAT_EQ(canvas->param.fadeoutTime, 1.2f);
    EXPECT_FLOAT_EQ(canvas->param.fadeingTime, 0.6f);
    EXPECT_FLOAT_EQ(canvas->param.fadeinTime, 1.2f);
    // Frames pass while the timeline stands still, so the canvas must stay at 1.1 - 1 = 0.1.
    Step(5);
    EXPECT_NEAR(canvas->Time(), 0.1, 1e-5) << "it waits for the timeline";
    int begins = 0;
    Subscription starts = canvas->OnStartFadeout().Subscribe([&] { begins++; });
    auto play = [&](double time) {
        Show(time);
        Step(5);
    };
    for (double time : {1.5, 2.5, 3.4}) play(time);
    // At 3.4 the canvas is at 2.4, which is 0.6 into the fade-in.
    EXPECT_NEAR(canvas->FadeinTime(), 0.6f, 1e-5) << "it does not lag behind";
    play(1.2);
    // Going back to 1.2 puts the canvas at 0.2, before the fade-in.
    EXPECT_FALSE(canvas->IsStartedFadein());
    // Counts afresh, so that what follows shows whether the canvas starts again at its end.
    begins = 0;
    for (double time : {3.9, 4.0, 4.0}) play(time);
    EXPECT_FALSE(manager.IsTransitionNow()) << "nothing is left at its end, where the timeline rests";
    EXPECT_EQ(begins, 0);
    // Back inside the clip after its end, a new canvas is begun.
    play(3.9);
    EXPECT_TRUE(manager.IsTransitionNow());
    // Before the clip no input has full weight, so the mixer finishes the canvas.
    play(0.5);
    EXPECT_FALSE(manager.IsTransitionNow());
}

// The first clip has no duration and the second no weights, so each meets one half of the guard in
// Play. Without it, 1 second would be divided by a sum of 0.
TEST_F(TimelineTracksTest, ATransitionWithoutTimeOrWeightsShowsNothing) {
    auto track = AddTrack<TransitionTrack>();
    AddClip<TransitionClip>(*track, 0, 0);
    TransitionBehaviour& behaviour = AddClip<TransitionClip>(*track, 0, 1)->behaviour;
    behaviour.fadeoutWeight = behaviour.fadeingWeight = behaviour.fadeinWeight = 0;
    for (double time : {0.0, 0.5, 1.0}) Show(time);
    EXPECT_TRUE(Scenes::FindAll<TransitionCanvas>(true).empty());
}

// "Run" lasts from 2 to 6, "All" from 0 to 10, and "Last" has no length at 10. The steps build on
// each other, as each part starts from the time and ending the one before has left.
TEST_F(TimelineTracksTest, LabelsAreFoundAndPlayed) {
    auto track = AddTrack<LabelTrack>();
    AddClip<LabelClip>(*track, 2, 4)->displayName = "Run";
    AddClip<LabelClip>(*track, 0, 10)->displayName = "All";
    AddClip<LabelClip>(*track, 10, 0)->displayName = "Last";
    const TimelineClip& run = TimelineHelper::GetDict(director).FindClip("Run");
    // NormEnd(0.25) is 2 * 0.25 + 6 * 0.75 = 5, a quarter before the end.
    for (auto [point, seconds] : {std::pair(TimeParam(), 2),
                                  {TimeParam::Norm(0.25), 3},
                                  {TimeParam::NormEnd(0.25), 5},
                                  {TimeParam::Sec(1), 3},
                                  {TimeParam::SecEnd(1), 5}})
        EXPECT_EQ(point.GetSec(run), seconds);
    // Without a label the stretch is the whole timeline, here 10 seconds.
    TimelineHelper::Seek(director, TimeParam::NormEnd(0));
    EXPECT_EQ(director->Time(), 10);
    TimelineHelper::Seek(director, "Run", TimeParam::Norm(1));
    EXPECT_TRUE(TimelineHelper::InRange(director, "Run"));
    // The director is at 6, and so is the point: it is neither past nor to come.
    EXPECT_FALSE(TimelineHelper::IsOver(director, "Run", TimeParam::Sec(4)));
    EXPECT_FALSE(TimelineHelper::IsUnder(director, "Run", TimeParam::Sec(4)));
    EXPECT_TRUE(TimelineHelper::IsOver(director, "Run", TimeParam()));
    EXPECT_THROW(TimelineHelper::Seek(director, "Walk", {}), KeyNotFoundError);

    // Must come first: it moves the time from 6 back to 2 and starts playing. Otherwise both waits
    // would be over at once.
    Task<> play = TimelineHelper::PlayRangeAsync(director, {}, "Run");
    Task<> middle = TimelineHelper::WaitArrivalAsync(director, {}, "Run", TimeParam::Norm(0.5));
    Task<> end = TimelineHelper::WaitWhilePlayingAsync(director, {});
    // The middle of the clip is at 4, two seconds away.
    StepSeconds(1.9);
    EXPECT_FALSE(middle.IsDone());
    StepSeconds(0.2);
    EXPECT_TRUE(middle.IsDone() && !play.IsDone());
    StepSeconds(2);
    EXPECT_TRUE(play.IsDone() && end.IsDone());
    // Exactly 6, although 4.1 seconds have passed.
    EXPECT_EQ(director->Time(), 6);

    // Its end is that of the timeline, which would begin anew.
    director->SetEnding(TimelineDirector::Ending::Loop);
    TimelineHelper::Seek(director, TimeParam::Sec(9.9));
    director->Play();
    Task<> arrival = TimelineHelper::WaitArrivalAsync(director, {}, "All", TimeParam::Norm(1));
    // The time has gone round from 9.9 to about 0.1, so the wait has to notice the new round.
    StepSeconds(0.2);
    EXPECT_TRUE(arrival.IsDone());
    Task<> all = TimelineHelper::PlayRangeAsync(director, {}, "All");
    StepSeconds(10.1);
    EXPECT_TRUE(all.IsDone());
    // Despite Loop it rests at 10, because the ending is Hold during the range.
    EXPECT_EQ(director->Time(), 10);
    // The same when another clip was playing.
    CancellationSource leaving;
    TimelineHelper::PlayRangeAsync(director, leaving.Token(), "Run").Forget();
    Step();
    leaving.Cancel();
    // It begins right after the cancel, when the first range may not yet have let go of the
    // ending.
    all = TimelineHelper::PlayRangeAsync(director, {}, "All");
    StepSeconds(10.1);
    EXPECT_TRUE(all.IsDone());
    // Would be Hold if the second range had taken the ending of the first for the usual one.
    EXPECT_EQ(director->GetEnding(), TimelineDirector::Ending::Loop);
    // Of one that begins there, nothing is left to play.
    EXPECT_TRUE(TimelineHelper::PlayRangeAsync(director, {}, "Last").IsDone());
    EXPECT_EQ(director->Time(), 10);

    Task<> lost = TimelineHelper::PlayRangeAsync(director, {}, "All");
    // The coroutine is waiting here; it must return without touching the director.
    DestroyNow(director);
    Step(2);
    EXPECT_TRUE(lost.IsDone());
}

TEST_F(TimelineTracksTest, BeatsBecomeLabels) {
    // The labels are added during play and must not decide how long the timeline lasts.
    timeline->SetDuration(60);
    std::vector<float> samples(std::size_t(4 * AudioOutput::rate));
    for (std::size_t i = 0; i < samples.size(); i++) {
        double passed = std::fmod(double(i) / AudioOutput::rate, 0.5);
        // The first half second stays silent. Then a 60 Hz tone that dies away quickly starts
        // every half second, which makes seven beats, from 0.5 to 3.5.
        if (i >= samples.size() / 8)
            samples[i] = float(std::exp(-passed * 30) * std::sin(2 * 3.14159265 * 60 * passed));
    }
    Read(
        "Drum: {+AudioSource: , +TimelineDirector: , +DetectBeatToTimeline: {timeline: Drum, audioSource: Drum}}");
    Ref<AudioSource> source = Scenes::TryFindFirst<AudioSource>();
    source->GetSceneObject()->GetComponent<TimelineDirector>().SetTimeline(timeline);
    source->SetClip(AudioClip::FromSamples("drum", samples));
    source->SetMixerGroup(AudioVolumeManager::Instance()->GetAudioMixerGroup("BGM"));
    source->Play();
    StepSeconds(4);
    ASSERT_EQ(timeline->tracks.size(), 1u);
    // A reference, so it also sees clips that are added later.
    const auto& kicks = timeline->tracks[0]->tracks.at(1)->clips;
    EXPECT_EQ(timeline->tracks[0]->tracks[1]->name, "Kick");
    // One of the seven may be missed.
    ASSERT_GE(kicks.size(), 6u);
    EXPECT_EQ(kicks[1]->displayName, "1");
    // The beat sounds at 0.5 and is noticed a little later.
    EXPECT_NEAR(kicks[0]->start, 0.53, 0.06);
    EXPECT_TRUE(timeline->tracks[0]->tracks[0]->clips.empty()) << "no cymbals";

    // Somebody turns the music off at a beat.
    source->Play();
    std::size_t count = kicks.size();
    // Stops at the first new kick, or after 120 frames if none comes.
    for (int i = 0; i < 120 && kicks.size() == count; i++) Step();
    AudioVolumeManager::Instance()->VolumeDecibel("BGM")->Set(-80);
    Step(5);
    // The one beat is counted once, and the sudden drop in volume adds none.
    EXPECT_EQ(kicks.size(), count + 1);
}

}  // namespace
}  // namespace Zelk
