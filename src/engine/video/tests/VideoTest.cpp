/*
 * Writes short films into a folder of their own, then plays, measures or damages them. Most come
 * from WriteFilm, whose two seconds change in the middle: first silence and the thing on the left,
 * then a tone and the thing on the right. So the picture and the peak of the sound tell which half
 * is playing. The folder is made before each test and removed after it, which lets a test check
 * exactly what was left behind.
 */
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <random>
#include <thread>

#include "engine/audio/SoundFile.h"
#include "engine/audio/detail/OggPages.h"
#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/video/VideoSource.h"
#include "engine/video/VideoWriter.h"
#include "engine/video/detail/Ffmpeg.h"
#include "engine/video/detail/FilmSound.h"

namespace Engine {
namespace {

using testing::HasSubstr;

class VideoTest : public AudioTest {
protected:
    VideoTest() { std::filesystem::create_directories(folder); }
    ~VideoTest() override { std::filesystem::remove_all(folder); }

    std::string Path(const std::string& file) const { return folder / file; }

    static constexpr Color32 sky{70, 130, 220, 255}, meadow{90, 160, 60, 255}, train{210, 60, 40, 255};

    /// Sky above a meadow, and a red thing on the left until there is one on the right.
    static Image Scenery(bool isRight) {
        Image picture(70, 46);
        for (int y = 0; y < 46; y++)
            for (int x = 0; x < 70; x++) picture.SetPixel(x, y, y < 20 ? meadow : sky);
        // Twenty pixels wide from column 4 or 46, so (14, 10) and (56, 10), where ExpectScenery
        // looks, lie in the middle of the two places.
        for (int y = 4; y < 16; y++)
            for (int x = 0; x < 20; x++) picture.SetPixel(x + (isRight ? 46 : 4), y, train);
        return picture;
    }

    // Polls until the writer is over, since the file is complete and the error known only then. An
    // empty result means success.
    static std::string Complete(VideoWriter& film) {
        film.Finish();
        while (!film.IsOver()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return film.Error();
    }

    /// A second without sound and one with a tone, in which the thing is on the right.
    std::string WriteFilm(const std::string& file, const VideoOptions& options) {
        VideoWriter film(Path(file), options);
        // 1600 frames of two channels are 1/30 s at 48000 Hz, so sixty rounds make two seconds of
        // sound beside the sixty picture times.
        std::vector<float> samples(2 * 1600);
        for (int i = 0; i < 60; i++) {
            // Sometimes the game has no new picture.
            if (i % 7 != 5) film.AddPicture(Scenery(i >= 30), i / 30.);
            // k / 2 gives both channels of a frame the same value. A wave of 300 Hz takes 160
            // frames, so each round holds ten whole waves and the rounds join without a jump.
            for (int k = 0; k < 3200; k++)
                samples[k] = i < 30 ? 0 : .5f * float(std::sin(2 * std::numbers::pi * 300 * (k / 2) / 48000));
            film.AddSound(samples);
        }
        return Complete(film);
    }

    // Encoding loses some colour, so each channel may be off by up to 12.
    static void ExpectNear(Color32 seen, Color32 wanted) {
        EXPECT_NEAR(seen.r, wanted.r, 12);
        EXPECT_NEAR(seen.g, wanted.g, 12);
        EXPECT_NEAR(seen.b, wanted.b, 12);
    }

    static void ExpectScenery(const Ref<Texture2D>& picture, bool isRight) {
        // Leaves just this helper when there is no picture, before it is used below; the calling
        // test goes on.
        ASSERT_TRUE(picture);
        EXPECT_EQ(std::pair(picture->Width(), picture->Height()), std::pair(70, 46));
        // Row 40 is near the top, as rows count from the lowest. A film that stands on its head
        // fails here.
        ExpectNear(picture->Pixels().Pixel(35, 40), sky);
        ExpectNear(picture->Pixels().Pixel(14, 10), isRight ? meadow : train);
        ExpectNear(picture->Pixels().Pixel(56, 10), isRight ? train : meadow);
    }

    // The process number keeps runs at the same time out of each other's folder.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("films" + std::to_string(getpid()));
};

TEST_F(VideoTest, PicturesAndSoundAreEquallyLong) {
    ASSERT_EQ(WriteFilm("film.mp4", {.width = 70, .height = 46}), "");
    EXPECT_EQ(Files::List(folder), std::vector<std::string>{"film.mp4"});

    AVFormatContext* file = nullptr;
    ASSERT_EQ(avformat_open_input(&file, Path("film.mp4").c_str(), nullptr, nullptr), 0);
    ASSERT_EQ(file->nb_streams, 2u);
    for (int i = 0; i < 2; i++) {
        const AVStream& track = *file->streams[i];
        // A duration counts in units of its track's time base; the product is in seconds. Both
        // tracks must come within a millisecond of 2.
        EXPECT_NEAR(double(track.duration) * av_q2d(track.time_base), 2, .001);
        EXPECT_EQ(track.codecpar->codec_id, i == 0 ? AV_CODEC_ID_H264 : AV_CODEC_ID_AAC);
    }
    avformat_close_input(&file);
}

TEST_F(VideoTest, PlaysWhatWasWritten) {
    ASSERT_EQ(WriteFilm("film.mp4", {.width = 70, .height = 46}), "");
    Ref<VideoSource> source = SceneObject::Create("Screen")->AddComponent<VideoSource>();
    source->SetLooping(true);
    source->Play(Path("film.mp4"));
    for (int round = 0; round < 2; round++) {
        // A round hears .95 + .1 + .85 + .1 = 2 s, the length of the film, so the second begins
        // where the film starts again. The stretches of .1 s keep the changes in the middle and at
        // the end out of what is measured.
        Ears ears = Hear(.95);
        EXPECT_LT(Peak(ears.left), .02f);
        ExpectScenery(source->Picture(), false);
        Hear(.1);
        ears = Hear(.85);
        EXPECT_NEAR(Peak(ears.left), .5f, .05f);
        EXPECT_NEAR(Peak(ears.right), .5f, .05f);
        ExpectScenery(source->Picture(), true);
        Hear(.1);
    }

    source->Pause();
    int count = source->PictureCount();
    Hear(.5);
    EXPECT_EQ(source->PictureCount(), count);
    EXPECT_FALSE(source->IsPlaying());
    source->Resume();
    // If the half second of the pause counted, the film would be over before the next 1.95 s are.
    // It must still play then, and have ended .2 s later, at 2.15.
    source->SetLooping(false);
    Hear(1.95);
    EXPECT_TRUE(source->IsPlaying());
    Hear(.2);
    EXPECT_FALSE(source->IsPlaying());
    ExpectScenery(source->Picture(), true);
}

TEST_F(VideoTest, PlaysFilmsWithoutSound) {
    ASSERT_EQ(WriteFilm("film.mp4", {.width = 70, .height = 46, .hasSound = false}), "");
    Ref<VideoSource> source = SceneObject::Create("Screen")->AddComponent<VideoSource>();
    source->Play(Path("film.mp4"));
    // With no sound to go by, the second half must still show at 1.5 s and the film be over at
    // 2.1.
    Hear(1.5);
    ExpectScenery(source->Picture(), true);
    Hear(.6);
    EXPECT_FALSE(source->IsPlaying());
}

/// As when its disk is pulled out.
TEST_F(VideoTest, AFilmThatIsTakenAwayKeepsNobodyWaiting) {
    // Too much for what is read ahead.
    VideoWriter film(Path("film.mp4"), {.width = 70, .height = 46});
    // A fixed seed gives the same noise in each run, and noise hardly compresses, which keeps the
    // file large.
    std::mt19937 random(1);
    for (int i = 0; i < 60; i++) {
        Image noise(70, 46);
        for (std::uint8_t& byte : noise.Bytes()) byte = std::uint8_t(random());
        film.AddPicture(std::move(noise), i / 30.);
    }
    ASSERT_EQ(Complete(film), "");
    Ref<VideoSource> source = SceneObject::Create("Screen")->AddComponent<VideoSource>();
    source->SetLooping(true);
    source->Play(Path("film.mp4"));
    Hear(.5);
    // The file is emptied half a second in, while it plays. Four seconds more lead past the film's
    // end, and Hear has to return all the same.
    std::filesystem::resize_file(Path("film.mp4"), 0);
    Hear(4);
    EXPECT_TRUE(source->IsPlaying());
}

TEST_F(VideoTest, SaysWhyAFilmCannotBePlayed) {
    Ref<VideoSource> source = SceneObject::Create("Screen")->AddComponent<VideoSource>();
    ASSERT_EQ(WriteFilm("film.mp4", {.width = 70, .height = 46}), "");
    std::string film = Files::Read(Path("film.mp4"));
    // Half a film, plain text, a playlist and no file at all. The playlist must fail although the
    // film it names lies beside it and can be played.
    Files::Write(Path("half.mp4"), film.substr(0, film.size() / 2));
    Files::Write(Path("letter.mp4"), "Dear grandmother");
    Files::Write(Path("list.mp4"), "#EXTM3U\n#EXTINF:2,\nfilm.mp4\n#EXT-X-ENDLIST\n");
    for (const char* file : {"half.mp4", "letter.mp4", "list.mp4", "missing.mp4"}) {
        try {
            source->Play(Path(file));
            ADD_FAILURE() << file;
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), HasSubstr(Path(file) + " cannot be played: "));
        }
        EXPECT_FALSE(source->IsPlaying());
    }
}

// Unknown encoders, a missing folder, a writer that goes without Finish, a film without pictures
// and a file that cannot grow are tried in turn. The last line then wants the folder empty after
// all of them.
TEST_F(VideoTest, LeavesNoHalfFilm) {
    VideoOptions options{.width = 70, .height = 46};
    VideoOptions unknown = options, wordless = options;
    unknown.pictureEncoder = "drawings";
    wordless.soundEncoder = "shouting";
    EXPECT_THROW(VideoWriter(Path("film.mp4"), unknown), NotSupportedError);
    EXPECT_THROW(VideoWriter(Path("film.mp4"), wordless), NotSupportedError);
    EXPECT_THROW(VideoWriter(Path("missing/film.mp4"), options), IoError);

    {
        VideoWriter givenUp(Path("film.mp4"), options);
        givenUp.AddPicture(Scenery(false), 0);
    }
    VideoWriter empty(Path("film.mp4"), options);
    EXPECT_THAT(Complete(empty), HasSubstr("no picture"));

    // Onto a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    // Writing past RLIMIT_FSIZE raises SIGXFSZ, which would end the process. As it is ignored, the
    // write fails with EFBIG instead, whose text is "File too large".
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit drops, to 2000 bytes. The hard one stays, so the old value can be set
    // again below.
    rlimit full{2000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    std::string error = WriteFilm("film.mp4", options);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_THAT(error, HasSubstr("film.mp4' failed: File too large"));

    EXPECT_TRUE(Files::List(folder).empty());
}

/// Two ogg files one after the other are one, as long as the second.
TEST_F(VideoTest, SoundMayChangeItsFormOnTheWay) {
    std::string joined;
    for (int channels : {2, 1}) {
        // Half a second of two channels, then one of a single channel.
        std::vector<float> samples(48000, .25f);
        SoundFile::Write(Path("part.ogg"), samples, channels, 48000, .5f);
        std::string part = Files::Read(Path("part.ogg"));
        // Streams that follow each other in one Ogg file need different numbers; the channel
        // count, 2 and then 1, serves for that.
        SetOggNumber(part, std::uint32_t(channels));
        joined += part;
    }
    Files::Write(Path("film.ogg"), joined);
    Detail::FilmSound sound(Path("film.ogg"));
    std::vector<float> samples(2 * 48000);
    sound.Seek(0);
    EXPECT_EQ(sound.Read(samples.data(), 48000), 48000);
    // Frame 12000 lies in the part with two channels, 36000 in the one that begins at 24000 with a
    // single channel. The odd index reads the right ear, which the single channel must reach too.
    for (std::size_t frame : {12000, 36000}) EXPECT_GT(samples[2 * frame + 1], .1f) << frame;
}

}  // namespace
}  // namespace Engine
