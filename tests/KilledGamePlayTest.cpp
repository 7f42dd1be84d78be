#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>

#include "Player.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/ViewState.h"
#include "game/railway/NowTimeSettings.h"
#include "zelk/app/program/ApplicationPath.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;

namespace {

constexpr int greenValley = 3;  // In the master data.

Ref<LayoutMode> Open(Player& player) {
    LayoutMode::CreateParameters(greenValley)->PushScene();
    player.WaitUntil("the layout", [&] { return player.Sees("EditButton"); });
    player.WaitForTransition();
    return Scenes::TryFindFirst<LayoutMode>();
}

/// Turns a house, makes it evening, leaves the editor, and pulls the plug as soon as the saving mark has
/// gone.
void BuildAndDie() {
    Player player("SelectLayout", {320, 180});
    Ref<LayoutMode> layout = Open(player);
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    layout->PlacedModels().front()->rotation = 33;
    NowTimeSettings::Instance()->Value().Set(LayoutTime::Evening);
    layout->changed = true;
    player.WaitSeconds(0.5);
    player.Tap("BackButton");
    player.WaitUntil("the end of saving", [&] {
        return layout->CurrentStateIs<LayoutMode::ViewState>() &&
               !Zelk::SavingMark::Instance()->OnShow().Get();
    });
    std::raise(SIGKILL);
}

TEST(KilledGamePlayTest, LosesNothingThatWasSaved) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The game that dies is another process, which gets here, too, and is told where to keep its data.
    constexpr const char* folder = "KILLED_GAME_DATA";
    TemporaryDataFolder data;
    if (const char* given = std::getenv(folder))
        setenv("XDG_DATA_HOME", given, true);
    else
        setenv(folder, std::getenv("XDG_DATA_HOME"), true);
    EXPECT_EXIT(BuildAndDie(), testing::KilledBySignal(SIGKILL), "");
    unsetenv(folder);

    Player player("SelectLayout", {320, 180});
    Ref<LayoutMode> layout = Open(player);
    EXPECT_EQ(layout->PlacedModels().front()->rotation, 33);
    EXPECT_GT(layout->PlacedModels().size(), 30);
    EXPECT_EQ(NowTimeSettings::Instance()->Value().Get(), LayoutTime::Evening);
}

/// The first layout stands there when the file of all layouts cannot be read, and must not take its place.
TEST(UnreadableFilePlayTest, TheLayoutComesBackWithItsFile) {
    TemporaryDataFolder data;
    {
        Player player("SelectLayout", {320, 180});
        Ref<LayoutMode> layout = Open(player);
        layout->PlacedModels().front()->rotation = 33;
        layout->changed = true;
        player.Do(layout->Save());
    }
    std::string path = Zelk::FileBox::GetPath(Zelk::ApplicationPath::internalPersistentDataPath(), "");
    Files::Rename(path, path + ".away");
    Files::CreateFolder(path);

    Log::Listener quiet([](const Log::Entry&) {});
    Player player("SelectLayout", {320, 180});
    Ref<LayoutMode> layout = Open(player);
    EXPECT_NE(layout->PlacedModels().front()->rotation, 33);
    player.WaitUntil("the warning", [&] { return player.Sees("OKButton"); });
    EXPECT_EQ(player.TextOf("InformationText"), Zelk::TextUtil::Localized("text/いまはひらけません"));
    player.WaitSeconds(0.5);
    player.Look("LayoutUnreadable");
    player.Tap("OKButton");
    player.WaitSeconds(0.5);
    layout->changed = true;
    player.Do(layout->Save());  // Without another word.
    layout->changed = true;
    Files::Delete(path);
    Files::Rename(path + ".away", path);
    Application::SetPaused(true);
    Application::SetPaused(false);
    player.WaitForTransition();
    player.WaitUntil("the layout", [&] {
        return !layout->PlacedModels().empty() && layout->PlacedModels().front()->rotation == 33;
    });
    EXPECT_FALSE(layout->changed);
}

}  // namespace
