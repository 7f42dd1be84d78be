/*
 * Plays the scene "Films" through a Player that taps, presses and waits, and judges the outcome by
 * what is visible on screen, which files are kept and what is logged. Each test gets its own home
 * folder, which HOME names while the test runs and which is deleted afterwards, so a file found
 * there was written by that test. The waiting helpers poll a condition first and then often add a
 * fixed pause before the next tap. MakeFilm supplies a real little film wherever a test needs one
 * to play rather than to record.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <thread>

#include "Player.h"
#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/video/VideoWriter.h"
#include "engine/web/tests/AnsweringServer.h"
#include "game/common/sharing/ShareButtons.h"
#include "zelk/rendering/video/ScreenRecorderManager.h"
#include "zelk/rendering/video/VideoPlayer.h"
#include "zelk/ui/dialogs/DialogLayers.h"

using namespace Engine;

namespace {

/// On the sample scene, with an empty home.
class FilmsPlayTest : public testing::Test {
protected:
    // Members are built before this body runs, so homeBefore still holds the old HOME and the
    // player starts under it. What asks for HOME later gets the test's folder.
    FilmsPlayTest() { setenv("HOME", home.c_str(), true); }
    ~FilmsPlayTest() override {
        setenv("HOME", homeBefore.c_str(), true);
        Files::Delete(home);
    }

    // Falls back to "/" when HOME is unset, because a std::string must not be made from a null
    // pointer.
    static std::string HomeBefore() {
        const char* value = std::getenv("HOME");
        return value ? value : "/";
    }
    void WaitFor(const std::string& thing) {
        player.WaitUntil(thing, [&] { return player.Sees(thing); });
        player.WaitSeconds(.3);
    }
    // Besides the cover being gone, time has to run at its normal pace again, so a dialog that
    // slowed or stopped it must have given it back.
    void WaitForEndOfDialog() {
        player.WaitUntil("the dialog is gone",
                         [] { return !Zelk::OverlayDialogLayer::Instance()->IsCover().Get(); });
        EXPECT_EQ(Time::Scale(), 1);
    }
    void WaitForNotice(const std::string& notice) {
        // TryFind comes first, so the text is asked for only once the notice is there.
        player.WaitUntil(notice,
                         [&] { return player.TryFind("BG/Text") && player.TextOf("BG/Text") == notice; });
    }
    // Collects what is logged from this call on, apart from plain information. A test calls it
    // just before the step that may fail, so earlier entries do not count.
    void ExpectErrors() {
        listener.emplace([this](const Log::Entry& entry) {
            if (entry.level != Log::Level::Information) errors.push_back(entry.text);
        });
    }
    /// Gives its path.
    static std::string MakeFilm() {
        // The process number keeps test programs that run side by side from writing the same file.
        std::string path = testing::TempDir() + "film" + std::to_string(getpid()) + ".mp4";
        VideoWriter film(path, {.width = 64, .height = 36});
        // Thirty pictures, the last at 29/30 of a second, make a film of about one second.
        for (int i = 0; i < 30; i++) film.AddPicture(Image(64, 36), i / 30.);
        // Finishing goes on in the background; the path is given out only when the film is over,
        // since callers read or play it at once.
        film.Finish();
        while (!film.IsOver()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return path;
    }
    // A folder that does not exist yet counts as empty, so a test can poll this before anything
    // has been saved.
    std::vector<std::string> Kept(const std::string& folder) const {
        std::string path = home + "/" + folder + "/toy-railway";
        return Files::Exists(path) ? Files::List(path) : std::vector<std::string>();
    }

    std::string homeBefore = HomeBefore();
    std::string home = testing::TempDir() + "home" + std::to_string(getpid());
    Player player{"Films", {640, 360}};
    std::vector<std::string> errors;
    // Declared after errors and therefore destroyed before it: the listener never writes into a
    // list that is gone.
    std::optional<Log::Listener> listener;
};

TEST_F(FilmsPlayTest, KeepsAFilmOfTheTown) {
    player.Tap("Record");
    WaitFor("Show/Panel");
    player.WaitSeconds(2);
    player.Look("FilmsRecording");
    // While recording, the tap on the panel is what leads on to the dialog with Save.
    player.Tap("Show/Panel");
    WaitFor("Save");
    player.WaitUntil("the film runs", [&] { return player.Sees("ScreenShotDialog/Panel/Image"); });
    player.WaitSeconds(1);
    player.Look("FilmsRecorded");
    player.Tap("Save");
    player.WaitUntil("the film is kept", [&] { return !Kept("Videos").empty(); });
    EXPECT_TRUE(Kept("Videos")[0].ends_with(".mp4"));
    player.WaitSeconds(1);
    player.Tap("ScreenShotDialog/Close");
    WaitForEndOfDialog();
}

TEST_F(FilmsPlayTest, FilmsATownInAHurry) {
    const Ref<Zelk::ScreenRecorderManager>& recorder = Zelk::ScreenRecorderManager::Instance();
    player.Tap("Fast");
    WaitFor("Show/Panel");
    player.WaitSeconds(1);
    player.Look("FilmsFast");
    EXPECT_TRUE(recorder->IsRecording());
    // The recording must outlast this call: a tenth of a second later it still runs, and the film
    // has to come without another tap.
    player.Get<SimpleShareButton>("Photo").TestStop();
    player.WaitSeconds(.1f);
    EXPECT_TRUE(recorder->IsRecording());
    player.WaitUntil("the film", [&] { return recorder->IsRecordingAvailable(); });
    EXPECT_EQ(recorder->Error(), "");
}

TEST_F(FilmsPlayTest, KeepsAPicture) {
    player.Tap("Photo");
    WaitFor("Save");
    player.WaitSeconds(1);
    player.Look("FilmsPhoto");
    player.Tap("Save");
    player.WaitUntil("the picture is kept", [&] { return !Kept("Pictures").empty(); });
    player.WaitSeconds(1);
    // Here the tap goes to the dialog itself, not to its Close button, and has to end it as well.
    player.Tap("ScreenShotDialog");
    WaitForEndOfDialog();
}

TEST_F(FilmsPlayTest, AGamepadKeepsAPicture) {
    player.Tap("Photo");
    WaitFor("Save");
    player.WaitSeconds(1);
    // The first press only shows where one is.
    for (int press = 0; press < 2; press++) {
        player.Press(GamepadButton::A);
        player.WaitSeconds(.3);
    }
    player.WaitUntil("the picture is kept", [&] { return !Kept("Pictures").empty(); });
    player.WaitSeconds(1);
    player.Press(GamepadButton::B);
    WaitForEndOfDialog();
}

TEST_F(FilmsPlayTest, AFilmBeginsWhenItsPlaceIsShown) {
    std::string path = MakeFilm();
    Ref<SceneObject> place = SceneObject::Create("Place");
    place->SetActive(false);
    Ref<Zelk::VideoPlayer> video = Zelk::VideoPlayer::Create(place->GetTransform());
    video->SetDirectAudioMute(true);
    video->Play(path);
    bool isThere = false;
    // Subscribing after Play is early enough, because the film is not to begin while its place is
    // inactive.
    video->OnPlay().Subscribe(place, [&] { isThere = true; });
    player.WaitSeconds(.3);
    EXPECT_FALSE(isThere);
    place->SetActive(true);
    player.WaitUntil("the film runs", [&] { return isThere; });
    // 64 is the width that MakeFilm gives its pictures, so the texture really comes from that
    // film.
    EXPECT_EQ(video->Texture()->Width(), 64);
    Files::Delete(path);
}

TEST_F(FilmsPlayTest, ShowsFilmsOfTheWeb) {
    std::string path = MakeFilm();
    const std::string fine = "HTTP/1.0 200 OK\r\n\r\n";
    // Two answers for two taps on Watch: first the bytes of a film, then a page that is no film.
    // The file can be deleted right after, as its bytes are already in the answer.
    AnsweringServer server({fine + Files::Read(path), fine + "<html>A page about trains</html>"});
    Files::Delete(path);
    player.Get<PlayYoutubeURL>("Web").URL = "https://example.org/?video_id=" + server.link;

    player.Tap("Watch");
    player.WaitUntil("the film runs", [&] { return player.Sees("ScreenShotDialog/Panel/Image"); });
    player.WaitSeconds(.5);
    // A film from the web is shown in the same dialog, but without the offer to save it.
    EXPECT_FALSE(player.TryFind("ScreenShotDialog/Keys/Save"));
    player.Tap("ScreenShotDialog/Close");
    WaitForEndOfDialog();
    player.WaitSeconds(.5);

    ExpectErrors();
    player.Tap("Watch");
    WaitForNotice("This film cannot be watched");
    WaitForEndOfDialog();
    // One failed film gives exactly one error, however many steps noticed it.
    EXPECT_EQ(errors.size(), 1u);
}

TEST_F(FilmsPlayTest, NothingStaysOfAFilmThatNobodyWaitsFor) {
    AnsweringServer server({"HTTP/1.0 200 OK\r\n\r\nA film"});
    Ref<Zelk::VideoPlayer> video = Zelk::VideoPlayer::Create(player.Find("Show")->GetTransform());
    video->PlayYoutube(server.link);
    // The player goes away straight after asking for the film, while the answer may still be on
    // its way. The frames and FinishJobs let that work run out before the temporary folder is
    // looked at.
    DestroyNow(video->GetSceneObject());
    player.Wait(2);
    FinishJobs();
    EXPECT_TRUE(Files::List(Device::Current().TemporaryFolder()).empty());
}

TEST_F(FilmsPlayTest, SaysThatTheDiskIsFull) {
    ExpectErrors();
    // A write beyond the size limit raises SIGXFSZ, which by default ends the process. When it is
    // ignored, the write fails with an error instead, much as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit drops, to 20000 bytes per file; the hard one stays, so the old value can
    // be set again. It holds for every file of the process, hence only errors that name an .mp4
    // are counted below.
    rlimit full{20000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    player.Tap("Record");
    WaitForNotice("The film could not be written. Is the disk full?");
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(Files::List(Device::Current().TemporaryFolder()).empty());
    // Saved data may have wanted to be written meanwhile, too.
    EXPECT_THAT(errors, testing::Contains(testing::HasSubstr(".mp4")).Times(1));
}

}  // namespace
