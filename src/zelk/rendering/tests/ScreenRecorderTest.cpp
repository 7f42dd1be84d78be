#include "zelk/rendering/video/ScreenRecorder.h"

#include <cmath>
#include <cstdlib>
#include <numbers>
#include <thread>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/video/VideoSource.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

/// Its films are in a folder of its own: those that other tests take at the same time have the same names.
class ScreenRecorderTest : public CaptureFixture {
protected:
    void SetUp() override {
        CaptureFixture::SetUp();
        SetScreen(64, 32);
        MakeScene();
        Step();
        setenv("XDG_CACHE_HOME", std::getenv("XDG_DATA_HOME"), true);
    }
    void TearDown() override {
        unsetenv("XDG_CACHE_HOME");
        CaptureFixture::TearDown();
    }

    static ScreenRecorder::Options RealTime() {
        return {.videoSize{64, 32}, .thumbnailSize{16, 8}, .fps = 30, .movieFPS = 30, .audio = true};
    }

    static Ref<AudioClip> Tone() {
        std::vector<float> samples(48000);
        for (std::size_t i = 0; i < samples.size(); i++)
            samples[i] = .4f * float(std::sin(2 * std::numbers::pi * double(i) / 160));
        return AudioClip::FromSamples("tone", samples);
    }

    std::string Finish(ScreenRecorder& recorder) {
        recorder.StopRecording(0);
        while (recorder.Film().IsProcessing()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(recorder.Film().Error(), "");
        return recorder.Film().OutputVideoPath();
    }

    /// Plays the film from now on, until it ends.
    struct Seen {
        double length = 0;
        float loudness = 0;
        std::string first, last;
    };
    Seen Watch(const std::string& path) {
        Seen seen;
        Ref<VideoSource> source = SceneObject::Create("Projector")->AddComponent<VideoSource>();
        source->Play(path);
        for (double start = clock.Seconds(); source->IsPlaying(); seen.length = clock.Seconds() - start) {
            Step();
            float samples[AudioOutput::window];
            AudioOutput::ReadSamples(0, samples);
            for (float sample : samples) seen.loudness = std::max(seen.loudness, std::abs(sample));
            if (seen.first.empty() && source->Picture()) seen.first = Quarters(source->Picture()->Pixels());
        }
        seen.last = Quarters(source->Picture()->Pixels());
        return seen;
    }

private:
    TemporaryDataFolder data;
};

TEST_F(ScreenRecorderTest, FilmsWhatIsSeenAndHeard) {
    Ref<AudioSource> source = SceneObject::Create("Speaker")->AddComponent<AudioSource>();
    source->SetClip(Tone());
    source->SetLooping(true);
    source->Play();

    ScreenRecorder recorder;
    EXPECT_EQ(recorder.GetThumbnail(0), nullptr);
    recorder.StartRecording(RealTime());
    Step(7 + 60);
    ASSERT_TRUE(recorder.IsThumbnailAvailable());
    EXPECT_EQ(Quarters(recorder.GetThumbnail(3)), "RGBW");
    squares[0]->SetSharedMaterials({Paint(Color::White())});
    Step(30);
    std::string path = Finish(recorder);
    source->Stop();
    Step(10);

    Seen seen = Watch(path);
    EXPECT_NEAR(seen.length, 1.5, .1);
    EXPECT_NEAR(seen.loudness, .4, .05);
    EXPECT_EQ(seen.first, "RGBW");
    EXPECT_EQ(seen.last, "WGBW");
}

TEST_F(ScreenRecorderTest, MakesFasterFilms) {
    ScreenRecorder recorder;
    recorder.StartRecording({.videoSize{64, 32}, .thumbnailSize{16, 8}, .fps = 15, .movieFPS = 30});
    Step(7 + 120);
    EXPECT_NEAR(Watch(Finish(recorder)).length, 1, .1);
}

TEST_F(ScreenRecorderTest, AWindowThatGetsAnotherShapeStretchesNothing) {
    for (const Ref<MeshRenderer>& square : squares) square->SetEnabled(false);
    MakeSquare({0, 0, 5}, Paint(Color::White()), 0.125f);
    SetScreen(128, 64);
    ScreenRecorder recorder;
    ScreenRecorder::Options options = RealTime();
    options.videoSize = {128, 64};
    recorder.StartRecording(options);
    Step(7);
    for (auto [width, height] : {std::pair(128, 64), {64, 128}, {256, 64}, {64, 32}, {128, 64}}) {
        SetScreen(width, height);
        Step(20);
    }
    Ref<VideoSource> film = SceneObject::Create("Projector")->AddComponent<VideoSource>();
    film->Play(Finish(recorder));
    for (int seen = 0; film->IsPlaying(); Step()) {
        if (film->PictureCount() == seen) continue;
        seen = film->PictureCount();
        const Image& picture = film->Picture()->Pixels();
        int across = 0, up = 0;
        for (int x = 0; x < 128; x++) across += LetterOf(Color32(picture.Pixel(x, 32))) == 'W';
        for (int y = 0; y < 64; y++) up += LetterOf(Color32(picture.Pixel(64, y))) == 'W';
        EXPECT_GT(across, 4) << seen;
        EXPECT_NEAR(across, up, 2) << seen;
    }
    EXPECT_GT(film->PictureCount(), 40);
}

TEST_F(ScreenRecorderTest, BeginsAndEndsLater) {
    ScreenRecorder recorder;
    ScreenRecorder::Options later = RealTime();
    later.delay = .5f;
    recorder.StartRecording(later);
    Step(20);
    recorder.StopRecording(1);
    EXPECT_FALSE(recorder.IsThumbnailAvailable());
    EXPECT_EQ(recorder.Film().OutputVideoPath(), "");

    recorder.StartRecording(later);
    Step(30 + 30);
    recorder.StopRecording(.5f);
    Step(60);
    EXPECT_FALSE(recorder.Film().IsRecording());
    EXPECT_NEAR(Watch(Finish(recorder)).length, 1, .1);
}

}  // namespace
}  // namespace Zelk
