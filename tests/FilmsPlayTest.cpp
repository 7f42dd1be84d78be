#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "Player.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/ui/RawImage.h"
#include "rendering/video/ScreenRecorderManager.h"
#include "ui/dialogs/DialogLayers.h"

using namespace Engine;

namespace {

/// On the sample scene, with an empty home.
class FilmsPlayTest : public testing::Test {
protected:
    FilmsPlayTest() { setenv("HOME", home.c_str(), true); }
    ~FilmsPlayTest() override {
        setenv("HOME", homeBefore.c_str(), true);
        Files::Delete(home);
    }

    static std::string HomeBefore() {
        const char* value = std::getenv("HOME");
        return value ? value : "/";
    }
    void WaitFor(const std::string& thing) {
        player.WaitUntil(thing, [&] { return player.Sees(thing); });
        player.WaitSeconds(.3);
    }
    void WaitForEndOfDialog() {
        player.WaitUntil("the dialog is gone",
                         [] { return !Zelk::OverlayDialogLayer::Instance()->IsCover().Get(); });
        EXPECT_EQ(Time::Scale(), 1);
    }
    std::vector<std::string> Kept(const std::string& folder) const {
        std::string path = home + "/" + folder + "/toy-railway";
        return Files::Exists(path) ? Files::List(path) : std::vector<std::string>();
    }

    std::string homeBefore = HomeBefore();
    std::string home = testing::TempDir() + "home" + std::to_string(getpid());
    Player player{"Films", {640, 360}};
};

TEST_F(FilmsPlayTest, KeepsAFilmOfTheTown) {
    player.Tap("Record");
    WaitFor("Show/Panel");
    player.WaitSeconds(2);
    player.Look("FilmsRecording");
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

TEST_F(FilmsPlayTest, KeepsAPicture) {
    player.Tap("Photo");
    WaitFor("Save");
    player.WaitSeconds(1);
    player.Look("FilmsPhoto");
    player.Tap("Save");
    player.WaitUntil("the picture is kept", [&] { return !Kept("Pictures").empty(); });
    player.WaitSeconds(1);
    player.Tap("ScreenShotDialog");
    WaitForEndOfDialog();
}

TEST_F(FilmsPlayTest, SaysWhatGoesWrong) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors.push_back(entry.text);
    });
    auto waitForNotice = [&](const std::string& notice) {
        player.WaitUntil(notice,
                         [&] { return player.TryFind("BG/Text") && player.TextOf("BG/Text") == notice; });
    };

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit full{20000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    player.Tap("Record");
    waitForNotice("The film could not be written. Is the disk full?");
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(Files::List(Device::Current().TemporaryFolder()).empty());
    EXPECT_EQ(errors.size(), 1u);
}

}  // namespace
