/*
 * Tests the desktop device against the real environment, file system and processes, with HOME
 * moved to a temporary folder. The fixture's Set changes variables and remembers their old values,
 * which the destructor puts back. A RecordingDevice lends its folders to all tests and takes the
 * device's place in the last one.
 */
#include "engine/device/Device.h"

#include <gmock/gmock.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/device/detail/DesktopFolders.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

/// The desktop's own answers, with a home folder of the test.
class DeviceTest : public testing::Test {
protected:
    // Removes what the computer's own settings would decide, so that the defaults apply until a
    // test sets something.
    DeviceTest() {
        for (const char* variable :
             {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME", "LC_ALL", "LC_MESSAGES", "LANG"})
            Set(variable, nullptr);
        Set("HOME", home.c_str());
    }
    ~DeviceTest() override {
        // An empty optional means that the variable did not exist, which is not the same as an
        // empty value.
        for (const auto& [variable, value] : before)
            value ? setenv(variable.c_str(), value->c_str(), 1) : unsetenv(variable.c_str());
        Application::Reset();
    }

    void Set(const char* variable, const char* value) {
        const char* old = std::getenv(variable);
        // emplace keeps the first entry: if a test sets HOME again, the value from before the test
        // remains the one to restore. The text is copied before setenv can overwrite it.
        before.emplace(variable, old ? std::optional<std::string>(old) : std::nullopt);
        value ? setenv(variable, value, 1) : unsetenv(variable);
    }
    static void Write(const fs::path& path, const std::string& text) {
        fs::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    // A missing file reads as an empty string, so a comparison fails instead of throwing.
    static std::string Read(const fs::path& path) {
        std::ifstream file(path);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // The order matters: home is initialised from folders. The device is fetched here once, so it
    // remains the desktop's even while a test has replaced the current one.
    RecordingDevice folders;
    std::string home = folders.TemporaryFolder();
    Device& device = Device::Current();
    std::map<std::string, std::optional<std::string>> before;
};

TEST_F(DeviceTest, FoldersFollowTheDesktopsRules) {
    EXPECT_EQ(device.PersistentFolder(), home + "/.local/share/toy-railway");
    EXPECT_EQ(device.CacheFolder(), home + "/.cache/toy-railway");
    Set("XDG_DATA_HOME", (home + "/elsewhere").c_str());
    // A relative path is ignored, so the cache stays below the home folder.
    Set("XDG_CACHE_HOME", "not/from/the/root");
    EXPECT_EQ(device.PersistentFolder(), home + "/elsewhere/toy-railway");
    EXPECT_EQ(device.CacheFolder(), home + "/.cache/toy-railway");
    // Nothing here has made these folders; asking for them does.
    EXPECT_TRUE(fs::is_directory(device.PersistentFolder()) && fs::is_directory(device.TemporaryFolder()));
}

TEST_F(DeviceTest, WithoutHomeTheAccountHasOne) {
    Set("HOME", nullptr);
    auto find = [] { return Detail::FindBaseFolder("XDG_DATA_HOME", ".local/share"); };
    if (const passwd* account = getpwuid(getuid()); account && fs::is_directory(account->pw_dir))
        EXPECT_EQ(find(), (fs::path(account->pw_dir) / ".local/share").string());
    // What comes before this runs for every user; only the rest needs the right to change the user
    // id.
    if (getuid() != 0) GTEST_SKIP() << "Only the superuser can be nobody.";
    testing::FLAGS_gtest_death_test_style = "fast";
    // The id changes in the child only, so the tests after this one keep their rights. For a user
    // without an account just the temporary folder is left. The child reports by its exit code.
    EXPECT_EXIT(
        {
            Log::Listener listener([](const Log::Entry& entry) { std::fputs(entry.text.c_str(), stderr); });
            bool isNobody = setuid(4'000'000) == 0;
            // Without what tests before this one have left for the end.
            std::_Exit(isNobody && find() == find() && find().starts_with(fs::temp_directory_path().string())
                           ? 0
                           : 1);
        },
        testing::ExitedWithCode(0), "^There is no home folder[^:]*$");
}

// While the object lives, the device answers with another folder. Its end removes that folder with
// its contents, and the home folder was never touched.
TEST_F(DeviceTest, RunsWithoutAPlayerLeaveHisDataAlone) {
    std::string folder;
    {
        TemporaryDataFolder data;
        folder = device.PersistentFolder();
        Write(folder + "/saved", "something");
    }
    EXPECT_FALSE(fs::exists(folder));
    EXPECT_FALSE(fs::exists(home + "/.local"));
}

TEST_F(DeviceTest, LanguageAndCountryComeFromTheEnvironment) {
    // LC_ALL goes before LANG, but an empty one counts as unset. The encoding and what follows the
    // @ are cut off: "de_AT@euro" gives "de" and "AT". Without a country the text ends in a blank,
    // and "C" means the default, even beside a Japanese LANG.
    struct {
        const char* all;
        const char* lang;
        const char* expected;
    } cases[] = {
        {nullptr, nullptr, "en US"}, {nullptr, "ja_JP.UTF-8", "ja JP"}, {"de_AT@euro", "ja_JP", "de AT"},
        {"", "fr", "fr "},           {"C.UTF-8", "ja_JP", "en US"},
    };
    for (const auto& [all, lang, expected] : cases) {
        Set("LC_ALL", all);
        Set("LANG", lang);
        Locale locale = device.GetLocale();
        EXPECT_EQ(locale.language + " " + locale.country, expected);
    }
}

TEST_F(DeviceTest, SharedPicturesLieWhereThePlayerLooksForThem) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    std::string picture = folders.CacheFolder() + "/train.png";
    Write(picture, "one");
    EXPECT_TRUE(device.ShareFile(picture, "Look!"));
    EXPECT_EQ(Read(home + "/Pictures/toy-railway/train.png"), "one");

    // From now on the settings file names the folder. Its first line has to be skipped, and the
    // folder's name goes beyond ASCII.
    Write(home + "/.config/user-dirs.dirs",
          "# Written by a tool.\nXDG_PICTURES_DIR=\"$HOME/\xE7\xB5\xB5\"\n");
    Write(picture, "two");
    // The new folder is empty, so the first copy becomes train.png and the second "train (2).png".
    EXPECT_TRUE(device.ShareFile(picture, "") && device.ShareFile(picture, ""));
    EXPECT_EQ(Read(home + "/\xE7\xB5\xB5/toy-railway/train (2).png"), "two");

    // Only the two failures below shall be in the log, one entry each, in this order.
    log.clear();
    EXPECT_FALSE(device.ShareFile(home + "/missing.png", ""));
    EXPECT_FALSE(device.ShareText("There is no clipboard without a window."));
    EXPECT_THAT(log, ElementsAre(HasSubstr("missing.png cannot be copied"), HasSubstr("no clipboard")));
}

TEST_F(DeviceTest, OpensPagesOfTheWebOnly) {
    // Stands in for the desktop's own way to show a page.
    fs::path opener = home + "/bin/xdg-open";
    // Writes each argument followed by a bar, so a link that was split would show several. The
    // file gets its final name when it is complete, so the test cannot read half of it.
    Write(opener,
          "#!/bin/sh\nprintf '%s|' \"$@\" > " + home + "/new && mv " + home + "/new " + home + "/opened\n");
    fs::permissions(opener, fs::perms::owner_all);
    Set("PATH", (home + "/bin:" + std::getenv("PATH")).c_str());
    EXPECT_TRUE(device.OpenLink("https://example.com/a b?q=$(id)&x='1';\xE9\x89\x84"));
    // The opener runs beside the test, which waits up to 500 times 10 ms, five seconds.
    for (int i = 0; i < 500 && !fs::exists(home + "/opened"); i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // The blank and the bytes beyond ASCII are escaped. The characters that mean something to a
    // shell arrive unchanged, and the single bar at the end shows one argument.
    EXPECT_EQ(Read(home + "/opened"), "https://example.com/a%20b?q=$(id)&x='1';%E9%89%84|");

    int refused = 0;
    Log::Listener listener([&](const Log::Entry&) { refused++; });
    // Only web addresses with something after the scheme pass. Each refusal leaves one log entry,
    // hence the six.
    for (const char* link :
         {"", "https://", "file:///etc/passwd", "javascript:alert(1)", "example.com", "--help"})
        EXPECT_FALSE(device.OpenLink(link)) << link;
    EXPECT_EQ(refused, 6);
    // The opener lies in the bin folder below, so none is found now and even a good link fails.
    Set("PATH", home.c_str());
    EXPECT_FALSE(device.OpenLink("https://example.com/"));
}

TEST_F(DeviceTest, WithoutAWindowThePictureHasTheSizeThatWasSet) {
    int resized = 0;
    Subscription resize = Application::OnResize().Subscribe([&] { resized++; });
    PixelSize usual = device.ScreenSize();
    device.SetResolution({300, 400}, false);
    // The same size again is no change and must not be announced.
    device.SetResolution({300, 400}, false);
    EXPECT_EQ(resized, 1);
    EXPECT_EQ(device.ScreenSize(), (PixelSize{300, 400}));
    EXPECT_EQ(device.SafeArea(), (Rect{0, 0, 300, 400}));
    EXPECT_EQ(device.GetOrientation(), Orientation::Portrait);
    EXPECT_EQ(device.GetDisplayMode().size, (PixelSize{300, 400}));
    EXPECT_THROW(device.SetResolution({0, 400}, false), ArgumentOutOfRangeError);
    // The device outlives the test, so later tests would otherwise find the small size.
    device.SetResolution(usual, false);
}

TEST_F(DeviceTest, KnowsHowMuchMemoryThereIs) {
    MemoryFigures before = device.Memory();
    // Filled with ones, so that the 50 MiB are really in use and not just reserved. The 40 MiB
    // expected below leave 10 for other changes.
    std::vector<char> block(50 << 20, 1);
    MemoryFigures after = device.Memory();
    EXPECT_GT(after.used, before.used + (40 << 20));
    EXPECT_GT(after.limit, after.used);
}

TEST_F(DeviceTest, ADeviceForTestsWritesDownWhatItIsAsked) {
    Device::Replace(&folders);
    Device& phone = Device::Current();
    EXPECT_EQ(phone.GetOrientation(), Orientation::Portrait);
    phone.SetOrientation(Orientation::LandscapeLeft);
    phone.SetStatusBarVisible(false);
    // The recording device turns its picture along with the orientation. The hidden status bar
    // shows up among the calls as window flags.
    EXPECT_EQ(phone.ScreenSize(), (PixelSize{2340, 1080}));
    EXPECT_THAT(folders.TakeCalls(),
                ElementsAre("SetOrientation LandscapeLeft", "SetWindowFlags 1024 of 3072"));
    // Null brings the desktop's device back.
    Device::Replace(nullptr);
    EXPECT_FALSE(Device::Current().IsHandheld());
}

}  // namespace
}  // namespace Engine
