/*
 * Starts the game at various early scenes and follows the way from there: logo to title, the
 * choice of a layout, home, and what happens when data is missing or broken. Each test creates its
 * player itself, because the first scene and the window differ and some tests must listen to the
 * log before the game starts. Broken data is laid over the real files with AddContent, and it has
 * to be there before the scene that reads it is opened.
 */
#include <gmock/gmock.h>

#include "Player.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioOutput.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "game/common/layouts/MyFavoriteLayoutSaveData.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PrevSelectLayoutSaveData.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"

using namespace Engine;
using testing::ElementsAre;
using Zelk::SceneTransitionManager;

namespace {

// Ids of layouts: 3 opens the scene Layout06_pA and 1 opens Layout01_bBsBpB.
constexpr int greenValley = 3, playroom = 1;

class FirstScreensPlayTest : public testing::Test {
protected:
    static SceneTransitionManager& Manager() { return *SceneTransitionManager::Instance(); }
    // Names all loaded scenes, so a test can also show that nothing else was left behind.
    static std::vector<std::string> ScenesThere() {
        std::vector<std::string> names;
        for (const Ref<Scene>& scene : Scenes::Loaded()) names.push_back(scene->Name());
        return names;
    }

    TemporaryDataFolder data;
    std::optional<Player> player;
};

TEST_F(FirstScreensPlayTest, ATouchGoesOnToTheNextMoment) {
    player.emplace("Logo", PixelSize{320, 180});
    player->Wait(10);
    // In, shown and out, for both panels.
    for (int touch = 0; touch < 6; touch++) {
        // Touches 0 to 2 belong to the first panel and 3 to 5 to the second. Each touch must move
        // on by one step only, or the expected panel would be missing in a later round.
        EXPECT_TRUE(player->TryFind(touch < 3 ? "Stage" : "Information")) << touch;
        player->Tap("TouchArea");
        player->Wait(4);
    }
    player->WaitForScene("Title");
    EXPECT_LT(Time::UnscaledNow(), 3);
    // The chime has gone before the title's music begins.
    float heard[AudioOutput::window];
    AudioOutput::ReadSamples(0, heard);
    EXPECT_EQ(*std::ranges::max_element(heard), 0);
}

TEST_F(FirstScreensPlayTest, WhatIsMissingIsToldAndCanBeTriedAgain) {
    // Takes the errors that this test provokes on purpose, and stands before the player so that
    // the early ones reach it, too.
    Log::Listener errors([](const Log::Entry&) {});
    player.emplace("InitializeScene", PixelSize{480, 270});
    // An empty file in place of the data sheet: it is found, but it ends before anything can be
    // read.
    player->AddContent("master/DataSheet.bytes", "");
    player->WaitUntil("a word about it", [&] { return player->Sees("RetryButton"); });
    player->WaitSeconds(1.5);
    player->Look("LogoFailure");
    EXPECT_THAT(player->TextOf("Reason"), testing::HasSubstr("the data breaks off"));
    // The sheet is still empty, so this try must fail again and offer the button once more.
    player->Tap("RetryButton");
    player->Wait(20);
    EXPECT_TRUE(player->Sees("RetryButton"));

    // Leaves only the program's own folder to read from. The empty sheet no longer covers the real
    // one, and the next try succeeds.
    Assets::SetFolders({Assets::FolderOfProgram()});
    player->Tap("RetryButton");
    player->WaitUntil("the logo", [&] { return bool(player->TryFind("Stage")); });
    EXPECT_FALSE(player->TryFind("RetryButton"));
}

TEST_F(FirstScreensPlayTest, HomeShowsTheFavoriteAndTakesItAlong) {
    player.emplace("SelectLayout", PixelSize{480, 270});
    player->Wait(30);
    // Asks for the saved data anew at each call, so it shows changes made by taps in between.
    auto favorite = [] { return MyFavoriteLayoutSaveData::Instance()->Id(); };
    EXPECT_EQ(favorite(), greenValley);
    EXPECT_TRUE(player->TryFind("MyFavorite/On"));
    player->Tap("MyFavorite");  // There is always one.
    player->WaitSeconds(0.5);
    EXPECT_TRUE(player->TryFind("MyFavorite/On"));

    // Pulling the list to the left brings up the next layout. Looking at another one must not
    // change the favorite; only the tap on MyFavorite does, from 3 to 1.
    player->Drag("Viewport/Content/Layout06_pA", {-200, 0}, 20);
    player->WaitSeconds(1.5);
    EXPECT_FALSE(player->TryFind("MyFavorite/On"));
    EXPECT_EQ(favorite(), greenValley);
    player->Look("SelectLayoutSecond");
    player->Tap("MyFavorite");
    player->WaitSeconds(0.5);
    EXPECT_TRUE(player->TryFind("MyFavorite/On"));
    EXPECT_EQ(favorite(), playroom);

    // The narrower the screen, the farther away is what shows the whole board.
    Device::Current().SetResolution({360, 270}, false);
    Manager().PushScene("Home");
    player->WaitForScene("Home");
    // Home has loaded the scene of the new favorite, so the choice was taken along.
    EXPECT_TRUE(Scenes::TryFind("Layout01_bBsBpB"));
    const Camera& camera = *Camera::Main();
    // The board lies around the origin, so the camera's distance from there has to be within the
    // far end of the sharp range.
    EXPECT_GT(camera.focusRange.y, Length(camera.GetTransform()->Position())) << "the board is blurred";
    player->Look("HomePlayroom");

    // Leaving while the layout is still on its way.
    for (int frames : {1, 2, 4, 8, 16}) {
        SCOPED_TRACE(frames);
        Manager().PushScene("Home");
        // Waits for Home itself and an idle loader; the frames counted after that decide how far
        // the layout has come when Home is left. Doubling them from 1 to 16 tries early and late
        // moments.
        player->WaitUntil("the screen",
                          [&] { return Scenes::TryFind("Home") && !Zelk::SceneLoader::IsLoading(); });
        player->Wait(frames);
        Manager().ReplaceScene("Option");
        player->WaitForScene("Option");
        // Gives a layout that arrives late the time to show up beside Option, where it would be
        // noticed.
        player->Wait(30);
        EXPECT_THAT(ScenesThere(), ElementsAre("Option"));
    }
}

TEST_F(FirstScreensPlayTest, TheChoiceBeginsWithTheLastLayout) {
    player.emplace("SelectLayout", PixelSize{480, 270});
    player->Wait(30);
    // The last layout now differs from the favorite, which is still 3. When the scene is opened
    // again, the missing mark shows that it began with the last one.
    PrevSelectLayoutSaveData::Instance()->SetLayoutId(playroom);
    Manager().ReplaceScene("SelectLayout");
    player->WaitForScene("SelectLayout");
    player->WaitSeconds(0.3);
    EXPECT_FALSE(player->TryFind("MyFavorite/On"));
    player->Tap("Content/Layout01_bBsBpB");
    player->WaitForScene("Layout01_bBsBpB");
}

TEST_F(FirstScreensPlayTest, ABoardWithoutItsFirstCameraSaysSo) {
    std::string all;
    // The listener writes into the text above, which therefore has to be declared first and
    // outlive it.
    Log::Listener errors([&](const Log::Entry& entry) { all += entry.text; });
    player.emplace("Option", PixelSize{480, 270});
    std::string board = Files::Read(Assets::FolderOfProgram() + "/scenes/Layout06_pA.yaml");
    // Renaming the key leaves the rest of the board whole, so the scene still loads and only the
    // camera's place is not found.
    player->AddContent("scenes/Layout06_pA.yaml", ReplaceAll(board, "FirstCamPosition:", "Elsewhere:"));
    LayoutMode::CreateParameters(greenValley)->PushScene();
    player->WaitForScene("Layout06_pA");
    player->WaitSeconds(1);
    EXPECT_THAT(all, testing::HasSubstr("Layout06_pA has no first camera"));
}

TEST_F(FirstScreensPlayTest, HomeLeadsOnWithoutALayout) {
    Log::Listener errors([](const Log::Entry&) {});
    player.emplace("Option", PixelSize{480, 270});
    player->Wait(10);
    // The first text has unclosed braces and cannot be parsed; the second can, but holds an empty
    // board. Both must leave Home usable.
    for (const char* broken : {"Board: {+Nonsense: ", "Board: {}"}) {
        SCOPED_TRACE(broken);
        player->AddContent("scenes/Layout06_pA.yaml", broken);
        Manager().PushScene("Home");
        player->WaitForScene("Home");
        player->WaitSeconds(1);
        player->Look("HomeWithoutLayout");
        // Leads back to where the round began, so the second text is tried from the same state.
        player->Tap("GotoOptionButton");
        player->WaitForScene("Option");
    }
}

}  // namespace
