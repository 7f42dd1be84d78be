/*
 * Checks that the library's settings come from a YAML file in the content folders, and what
 * happens without one. Loading ahead finishes over some frames and accepts a missing file quietly;
 * asking for the instance directly falls back to defaults and logs an error. The settings also
 * name the objects that are created at the start.
 */
#include "zelk/app/program/LibrarySettings.h"

#include <unistd.h>

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class LibrarySettingsTest : public FrameFixture {
protected:
    ~LibrarySettingsTest() override {
        Assets::SetFolders({});
        Files::Delete(folder);
    }
    // The file needs a folder in its name, since the part before the first slash is created as the
    // folder.
    void Write(const std::string& file, const std::string& text) {
        Files::CreateFolder(folder + "/" + file.substr(0, file.find('/')));
        Files::Write(folder + "/" + file, text);
        Assets::SetFolders({folder});
    }

    // The process id keeps test programs that run at the same time apart.
    std::string folder = "/tmp/library-settings-" + std::to_string(getpid());
};

TEST_F(LibrarySettingsTest, ComeFromTheContentWithTheObjectsOfTheStart) {
    for (std::string name : {"Bell", "Lamp", "Clock"}) Write("templates/" + name + ".yaml", name + ": {}");
    Write("texts/Credits.txt", "Built by many hands.");
    Write("settings/More.yaml", "values: [Lamp, null, Credits]");
    // Lists may contain lists: More is opened in its place between Bell and Clock. Its null and
    // its text are no objects to create, so Bell, Lamp and Clock remain.
    Write("settings/Start.yaml", "values: [Bell, More, Clock]");
    Write("settings/LibrarySettings.yaml",
          "{screenOrientaion: StartLandscape, autoLoadList: Start, marks: {savingMark: Bell}, "
          "defaultFramerate: 30, defaultDPI: 320, creditTextList: More, uistyle: {circleSprite: null}}");
    // The load only begins here; it needs frames to finish, as the two checks around Step show.
    StartTaskEndingWith(CancellationToken(), [] { return LibrarySettings::LoadAsyncInstance(); });
    EXPECT_FALSE(LibrarySettings::IsLoaded());
    Step(2);
    ASSERT_TRUE(LibrarySettings::IsLoaded());
    const Ref<LibrarySettings>& settings = LibrarySettings::Instance();
    EXPECT_EQ(settings->screenOrientaion, ScreenOrientationState::StartLandscape);
    EXPECT_EQ(settings->marks.savingMark->Name(), "Bell");
    EXPECT_EQ(settings->defaultFramerate, 30);

    SingletonUtil::Require<FirstLoadObjects>();
    std::vector<std::string> names;
    for (const Ref<SceneObject>& root : Scenes::Persistent()->Roots()) names.push_back(root->Name());
    // The names end in "(Clone)" because copies of the templates are put into the persistent
    // scene.
    EXPECT_THAT(names, ElementsAre("Bell(Clone)", "Lamp(Clone)", "Clock(Clone)"));
}

TEST_F(LibrarySettingsTest, WithoutAFileTheyHaveTheirDefaults) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) { errors.push_back(entry.text); });
    EXPECT_TRUE(LibrarySettings::Instance()->uistyle.bluredBG);
    // Nobody loaded the settings ahead, so the missing file is reported, once.
    EXPECT_EQ(errors.size(), 1u);
}

TEST_F(LibrarySettingsTest, WhoLoadsThemAheadMayDoWithoutAFile) {
    int errors = 0;
    Log::Listener listener([&](const Log::Entry&) { errors++; });
    Task<> load = LibrarySettings::LoadAsyncInstance();
    Step(2);
    EXPECT_TRUE(load.IsDone() && LibrarySettings::IsLoaded());
    EXPECT_EQ(errors, 0);
}

}  // namespace
}  // namespace Zelk
