/*
 * Checks that clips from Ogg, WAV and FLAC files play alike, whether they are short or decoded
 * while they play, and that damaged or missing files are reported. The fixture writes its files
 * into a folder of its own, and the tests that load by name point Assets to that folder first. The
 * sounds are a plain sine, so what is heard can be compared with a formula. Log listeners collect
 * the messages.
 */
#include "engine/audio/AudioClip.h"

#include <sndfile.h>

#include <filesystem>
#include <fstream>

#include "engine/assets/Assets.h"
#include "engine/audio/SoundFile.h"
#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

using testing::HasSubstr;

class AudioClipTest : public AudioTest {
protected:
    AudioClipTest() { std::filesystem::create_directories(folder / "sounds"); }
    // Assets lets go of the folder before it is removed.
    ~AudioClipTest() override {
        Assets::SetFolders({});
        std::filesystem::remove_all(folder);
    }

    std::string Path(const std::string& file) const { return folder / "sounds" / file; }

    /// 300 Hz: whole waves fill each hundredth of a second.
    static std::vector<float> Samples(double seconds) {
        std::vector<float> samples(std::size_t(seconds * 44100));
        for (std::size_t i = 0; i < samples.size(); i++)
            samples[i] = .5f * float(std::sin(2 * std::numbers::pi * double(i) / 147));
        return samples;
    }

    void Write(const std::string& file, double seconds) {
        std::vector<float> samples = Samples(seconds);
        if (file.ends_with(".ogg")) return SoundFile::Write(Path(file), samples, 1, 44100, .6f);
        SF_INFO info{.frames = 0,
                     .samplerate = 44100,
                     .channels = 1,
                     .format = SF_FORMAT_PCM_16 | (file.ends_with(".wav") ? SF_FORMAT_WAV : SF_FORMAT_FLAC),
                     .sections = 0,
                     .seekable = 0};
        SNDFILE* written = sf_open(Path(file).c_str(), SFM_WRITE, &info);
        sf_write_float(written, samples.data(), sf_count_t(samples.size()));
        sf_close(written);
    }

    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("clips" + std::to_string(getpid()));
};

TEST_F(AudioClipTest, PlaysShortAndLongFilesAlike) {
    for (const char* ending : {"ogg", "wav", "flac"}) {
        Write(std::string("short.") + ending, .2);
        // So long that it is read while it plays.
        Write(std::string("long.") + ending, 12);
        Assets::SetFolders({folder});
        for (const char* name : {"short", "long"}) {
            SCOPED_TRACE(std::string(name) + "." + ending);
            Ref<AudioClip> clip = Assets::TryLoad<AudioClip>(name);
            ASSERT_TRUE(clip);
            EXPECT_EQ(clip->Length(), std::string(name) == "short" ? .2 : 12);
            Ref<AudioSource> source = MakeSource(clip);
            source->SetLooping(true);
            source->Play(clip->Length() - .1);
            // Over the seam.
            std::vector<float> heard = Hear(.3).left;
            // The start lies a whole number of waves into the sound, so the expected sine begins
            // at phase 0 and runs on over the seam at frame 4800. The first 480 frames are left
            // out because a start in the middle of a sound fades in over 240.
            for (int i = 480; i < 14000; i++)
                ASSERT_NEAR(heard[i], .5 * std::sin(2 * std::numbers::pi * 300 * i / 48000), .02) << i;
            Step(60.05);
            // The odd .05 s keep the expected time off the seam, where a tiny difference would
            // look like a whole length: the short clip stands at 60.45 mod .2 = .05, the long one
            // at 72.25 mod 12 = .25.
            EXPECT_NEAR(source->PlaybackTime(), std::fmod(clip->Length() - .1 + 60.35, clip->Length()), 1e-3);
            EXPECT_NEAR(Peak(Hear(.1).left), .5, .02);

            // Its memory is given back, and what plays does not care.
            clip->Unload();
            EXPECT_NEAR(Peak(Hear(.1).left), .5, .02);
            source->Stop();
            Hear(.1);
            source->Play();
            EXPECT_NEAR(Peak(Hear(.1).left), .5, .02);
            DestroyNow(source->GetSceneObject());
            Hear(.1);
        }
        // Clips are asked for without an ending, so this kind must be gone before the next one is
        // written.
        std::filesystem::remove(Path(std::string("short.") + ending));
        std::filesystem::remove(Path(std::string("long.") + ending));
    }
}

TEST_F(AudioClipTest, RefusesDamagedFiles) {
    struct Case {
        const char* name;
        const char* ending;
        double seconds;
        Function<void(std::string&)> damage;
    };
    auto cut = [](std::string& bytes) { bytes.resize(bytes.size() * 2 / 3); };
    // One changed bit leaves the size as it is. Only Ogg and FLAC get this case: both carry
    // checksums, while a plain WAV file has none to show it.
    auto flip = [](std::string& bytes) { bytes[bytes.size() / 2] ^= 16; };
    auto empty = [](std::string& bytes) { bytes.clear(); };
    auto nonsense = [](std::string& bytes) { std::ranges::fill(bytes, 'x'); };
    for (const Case& each :
         {Case{"cut", "ogg", 1, cut}, Case{"cut long", "ogg", 12, cut}, Case{"flip", "ogg", 1, flip},
          Case{"flip long", "ogg", 12, flip}, Case{"empty", "ogg", 1, empty},
          Case{"nonsense", "ogg", 1, nonsense}, Case{"cut", "wav", 1, cut}, Case{"cut long", "wav", 12, cut},
          Case{"nonsense", "wav", 1, nonsense}, Case{"cut", "flac", 1, cut},
          Case{"cut long", "flac", 12, cut}, Case{"flip", "flac", 1, flip},
          Case{"flip long", "flac", 12, flip}, Case{"nothing in it", "wav", 0, [](std::string&) {}}}) {
        SCOPED_TRACE(std::string(each.name) + "." + each.ending);
        std::string file = std::string("damaged.") + each.ending;
        Write(file, each.seconds);
        std::string bytes;
        {
            std::ifstream in(Path(file), std::ios::binary);
            bytes.assign(std::istreambuf_iterator<char>(in), {});
        }
        each.damage(bytes);
        std::ofstream(Path(file), std::ios::binary) << bytes;

        Assets::SetFolders({folder});
        std::vector<std::string> lines;
        Log::Listener listener([&](const Log::Entry& entry) { lines.push_back(entry.text); });
        // Even a long file has to be refused here, not later while it plays.
        EXPECT_FALSE(Assets::TryLoad<AudioClip>("damaged"));
        ASSERT_EQ(lines.size(), 1u);
        EXPECT_THAT(lines[0], HasSubstr("The AudioClip 'damaged' cannot be loaded: "));
        // Behind the fixed text there must be more than the path and 5 characters, so a reason has
        // to be given as well.
        EXPECT_GT(lines[0].size(),
                  std::string("The AudioClip 'damaged' cannot be loaded: ").size() + Path(file).size() + 5);
        std::filesystem::remove(Path(file));
    }
}

TEST_F(AudioClipTest, KeepsItsTimeWhenTheFileIsGone) {
    Write("long.wav", 12);
    Assets::SetFolders({folder});
    Ref<AudioClip> clip = Assets::TryLoad<AudioClip>("long");
    Ref<AudioSource> source = MakeSource(clip);
    source->Play();
    // The samples took 12 * 44100 * 2 = 1058400 bytes. What is left holds little more than a
    // second, while the clip keeps its length of 12 s.
    std::filesystem::resize_file(Path("long.wav"), 100000);
    std::vector<std::string> lines;
    Log::Listener listener([&](const Log::Entry& entry) { lines.push_back(entry.text); });
    Hear(11.9);
    EXPECT_TRUE(source->IsPlaying());
    Hear(.2);
    EXPECT_FALSE(source->IsPlaying());
    // One line in all, though almost 11 s of the sound are lacking.
    EXPECT_THAT(lines, testing::ElementsAre(HasSubstr("long.wav: the sound breaks off while it plays")));

    std::filesystem::remove(Path("long.wav"));
    // A new start needs the file again and fails: the source does not play, and one more line is
    // logged.
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(lines.size(), 2u);
}

TEST_F(AudioClipTest, WritesTheSameBytesForTheSameSound) {
    // Both rounds use the same path and samples, so only the encoding could make a difference, for
    // instance by a random serial number of the stream.
    auto read = [&] {
        Write("a.ogg", 2);
        std::ifstream in(Path("a.ogg"), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    std::string first = read();
    EXPECT_EQ(first, read());
}

TEST_F(AudioClipTest, TakesOnlyWholeFramesOfSamples) {
    EXPECT_THROW(AudioClip::FromSamples("odd", {1, 2, 3}, 2), ArgumentError);
    EXPECT_THROW(AudioClip::FromSamples("empty", {}), ArgumentError);
    // Three samples do fill one frame of three channels, so here it is the number of channels that
    // is refused.
    EXPECT_THROW(AudioClip::FromSamples("many", {1, 2, 3}, 3), ArgumentError);
}

}  // namespace
}  // namespace Engine
