/*
 * Checks what the output makes of the voices together: the spectrum, the limit on loudness, and
 * how playing goes on while devices come, go and rest. The first two tests mix through Hear. The
 * others choose a driver through SDL's environment variable and let the device's own thread mix,
 * so they wait in real time. There, dummy makes no sound, disk writes a file, and none is no
 * driver at all, so that opening fails. The variables hold for the whole process, so these tests
 * unset them at their end.
 */
#include "engine/audio/AudioOutput.h"

#include <SDL.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <thread>

#include "engine/audio/SoundFile.h"
#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"

namespace Engine {
namespace {

class AudioOutputTest : public AudioTest {
protected:
    struct Spectrum {
        int loudest = 0;
        float amplitude = 0;
        /// Far away from the loudest.
        float elsewhere = 0;
    };

    // Finds the loudest bin and the highest amplitude more than 5 bins away from it. The gap
    // leaves out the neighbours, into which the peak of a single tone spreads.
    static Spectrum Read(int channel, const Ref<AudioSource>& source = nullptr) {
        float amplitudes[AudioOutput::window];
        AudioOutput::ReadSpectrum(channel, amplitudes, source);
        Spectrum spectrum;
        for (int i = 0; i < AudioOutput::window; i++)
            if (amplitudes[i] > amplitudes[spectrum.loudest]) spectrum.loudest = i;
        spectrum.amplitude = amplitudes[spectrum.loudest];
        for (int i = 0; i < AudioOutput::window; i++)
            if (std::abs(i - spectrum.loudest) > 5)
                spectrum.elsewhere = std::max(spectrum.elsewhere, amplitudes[i]);
        return spectrum;
    }
};

TEST_F(AudioOutputTest, ShowsTheSpectrumOfTheMixAndOfOneSource) {
    std::vector<float> samples;
    // A sine with k half waves in 1024 samples lands in bin k, which is k * 48000 / 2048 Hz: bin
    // 100 is 2343.75 Hz.
    for (int i = 0; i < 48000; i++) {
        // Bin 100 on the left, and half as loud, between 200 and 201 on the right.
        samples.push_back(float(std::sin(std::numbers::pi * i * 100 / 1024)));
        samples.push_back(.5f * float(std::sin(std::numbers::pi * i * 200.5 / 1024)));
    }
    Ref<AudioSource> source = MakeSource(AudioClip::FromSamples("two tones", samples, 2));
    source->Play();
    Hear(.1);
    Spectrum left = Read(0);
    EXPECT_EQ(left.loudest, 100);
    EXPECT_NEAR(left.amplitude, 1, .01);

    source->SetVolume(.5f);
    Hear(.1);
    // Bin 400, at 9375 Hz, is far enough from the first tone to show up in elsewhere.
    Ref<AudioSource> other = MakeSource(Tone(48000 / 2048. * 400, 1, .25f));
    other->Play();
    Hear(.1);
    left = Read(0);
    EXPECT_NEAR(left.amplitude, .5, .01);
    EXPECT_NEAR(left.elsewhere, .25, .01);
    left = Read(0, source);
    EXPECT_NEAR(left.amplitude, .5, .01);
    EXPECT_LT(left.elsewhere, 1e-4);
    Spectrum right = Read(1, source);
    EXPECT_THAT(right.loudest, testing::AnyOf(200, 201));
    // Half of .5. The tone lies between two bins, which share its peak, so more tolerance is
    // needed.
    EXPECT_NEAR(right.amplitude, .25, .03);
    EXPECT_EQ(Read(1, other).loudest, 400);

    float last[AudioOutput::window];
    AudioOutput::ReadSamples(1, last, source);
    EXPECT_NEAR(*std::ranges::max_element(last), .25, .01);
    // Longer than what is left of both tones, so that only silence remains in the window.
    Hear(1);
    EXPECT_EQ(Read(0).amplitude, 0);
    EXPECT_EQ(Read(0, source).amplitude, 0);
    EXPECT_THROW(Read(2), ArgumentOutOfRangeError);
}

TEST_F(AudioOutputTest, TurnsDownWhatWouldBeTooLoud) {
    std::vector<Ref<AudioSource>> sources;
    for (int i = 0; i < 8; i++) {
        sources.push_back(MakeSource(Tone(100, 1)));
        sources.back()->Play();
    }
    std::vector<float> heard = Hear(.5).left;
    EXPECT_LE(Peak(heard), 1);
    // Its shape stays: a tone that is cut off has overtones.
    Spectrum spectrum = Read(0);
    // A clipped 100 Hz tone would have a part at 300 Hz, near bin 13. The tone itself is near bin
    // 4, so that part would count as elsewhere.
    EXPECT_LT(spectrum.elsewhere, .01);
}

/// On a device whose thread runs, but which makes no sound.
TEST_F(AudioOutputTest, GoesOnWhenTheDeviceGoes) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(AudioOutput::OpenDevice());
    // A long clip, which a second thread decodes.
    std::vector<float> samples(12 * 48000);
    // 240 frames down and 240 up make a square wave of 100 Hz.
    for (std::size_t i = 0; i < samples.size(); i++) samples[i] = i / 240 % 2 ? .5f : -.5f;
    std::string path = std::filesystem::temp_directory_path() / ("long" + std::to_string(getpid()) + ".ogg");
    SoundFile::Write(path, samples, 1, 48000, .5f);
    Ref<AudioSource> source = MakeSource(AudioClip::FromFile("long", path));
    source->SetLooping(true);
    source->Play(1);
    FrameLoop::Step();
    // The device's thread moves the time, so this waits for it, but gives up after about 5 s.
    for (int i = 0; i < 500 && source->PlaybackTime() < 1.1; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    double reached = source->PlaybackTime();
    EXPECT_GE(reached, 1.1);
    EXPECT_TRUE(AudioOutput::HasDevice());

    std::vector<std::string> lines;
    Log::Listener listener([&](const Log::Entry& entry) { lines.push_back(entry.text); });
    // As when its server ends.
    setenv("SDL_AUDIODRIVER", "none", 1);
    // With no driver to be had, the lost device cannot be replaced at once.
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    Step(0);
    EXPECT_FALSE(AudioOutput::HasDevice());
    EXPECT_THAT(lines, testing::ElementsAre("The sound device has gone."));
    reached = source->PlaybackTime();
    // Without a device, the time of the frames has to move the sound on.
    Step(60.5);
    EXPECT_NEAR(source->PlaybackTime(), std::fmod(reached + 60.5, 12), 1e-3);
    // Lossy coding makes a square wave overshoot its .5, hence the wide range.
    EXPECT_NEAR(Peak(Hear(.1).left), .6, .1);

    setenv("SDL_AUDIODRIVER", "dummy", 1);
    // Gives the output time to try again, which it does by itself as frames go by.
    Step(5);
    EXPECT_TRUE(AudioOutput::HasDevice());
    AudioOutput::CloseDevice();
    EXPECT_FALSE(AudioOutput::HasDevice());
    std::filesystem::remove(path);
    unsetenv("SDL_AUDIODRIVER");
}

/// Somebody switches his headphones on, and puts the game away for a while.
TEST_F(AudioOutputTest, BeginsAsSoonAsThereIsADeviceAndRestsWithTheGame) {
    setenv("SDL_AUDIODRIVER", "none", 1);
    EXPECT_FALSE(AudioOutput::OpenDevice());
    Step(5);
    EXPECT_FALSE(AudioOutput::HasDevice());
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Step(5);
    EXPECT_TRUE(AudioOutput::HasDevice());

    Ref<AudioSource> source = MakeSource(Tone(100, 1));
    source->SetLooping(true);
    source->Play();
    Application::SetPaused(true);
    Step(0);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // What it was about to play.
    double reached = source->PlaybackTime();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(source->PlaybackTime(), reached);
    Application::SetPaused(false);
    Step(0);
    for (int i = 0; i < 500 && source->PlaybackTime() == reached; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_NE(source->PlaybackTime(), reached);
    AudioOutput::CloseDevice();
    unsetenv("SDL_AUDIODRIVER");
}

/// A device that writes a file, which is read as what comes out of the loudspeaker.
TEST_F(AudioOutputTest, NothingThatPlaysBreaksOffWithTheGame) {
    std::string path = testing::TempDir() + "Loudspeaker" + std::to_string(getpid());
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", path.c_str(), 1);
    ASSERT_TRUE(AudioOutput::OpenDevice());
    Ref<AudioSource> source = MakeSource(Tone(100, 1));
    source->SetLooping(true);
    source->Play();
    // Two pauses, each with a stop and a new beginning, give four places for a click, and closing
    // the device gives one more.
    for (bool paused : {false, true, false, true, false}) {
        Application::SetPaused(paused);
        Step(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(120));
    }
    AudioOutput::CloseDevice();

    std::string bytes = Files::Read(path);
    std::vector<float> heard(bytes.size() / sizeof(float));
    std::memcpy(heard.data(), bytes.data(), heard.size() * sizeof(float));
    // One silent frame for both channels, so that a sound cut off by the closing shows as a jump.
    heard.insert(heard.end(), 2, 0.f);  // It is off.
    EXPECT_GT(Peak(heard), .9);
    float jump = 0;
    // Left and right take turns, so the left sample before this one is two floats back.
    for (std::size_t i = 2; i < heard.size(); i += 2)
        jump = std::max(jump, std::abs(heard[i] - heard[i - 2]));
    EXPECT_LT(jump, .03) << "The tone itself begins with steps of 0.023.";
    Files::Delete(path);
    unsetenv("SDL_DISKAUDIOFILE");
    unsetenv("SDL_AUDIODRIVER");
}

}  // namespace
}  // namespace Engine
