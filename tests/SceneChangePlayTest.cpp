#include <gtest/gtest.h>

#include "Player.h"
#include "app/scenes/SceneLoader.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Scene.h"
#include "input/gamepad/InputMonitor.h"

using namespace Engine;
using namespace Zelk;

namespace {

class SceneChangePlayTest : public testing::Test {
protected:
    static SceneTransitionManager& Manager() { return *SceneTransitionManager::Instance(); }
    static std::string Here() { return Scenes::Active()->Name(); }

    /// Whatever happened, the player can go on from here.
    void ExpectAllIsWellIn(const std::string& scene) {
        player.WaitUntil("the transition is over", [] { return !Manager().IsTransitionNow(); });
        EXPECT_EQ(Here(), scene);
        EXPECT_FALSE(SceneLoader::IsLoading());
        EXPECT_EQ(Time::Scale(), 1);
        EXPECT_EQ(InputMonitor::Instance()->CurrentActiveType(), InputMonitor::ActiveType::Default);
        EXPECT_FALSE(TransitionCanvas::IsCapturing);
        EXPECT_TRUE(player.Sees("BackButton"));
    }

    Player player{"Option", {320, 180}};
};

TEST_F(SceneChangePlayTest, EndsOnAScreenThatWorksWhereverItIsStopped) {
    // The transition takes 0.1 s before the fade-out, and 0.25 s for each half. Stopped before the load
    // begins, the player stays; afterwards he arrives.
    for (int frame = 0; frame < 60; frame += 3) {
        SCOPED_TRACE(frame);
        std::string from = Here(), to = from == "Option" ? "SelectPuzzle" : "Option";
        Manager().ReplaceScene(to);
        Ref<TransitionCanvas> canvas = Scenes::FindAll<TransitionCanvas>().front();
        player.Wait(frame);
        bool isCovered = canvas->IsEndedFadeout();
        if (frame % 2)
            canvas->Finish();
        else
            canvas->Cancel();
        player.Wait(10);
        ExpectAllIsWellIn(isCovered ? to : from);
    }
}

TEST_F(SceneChangePlayTest, AMissingSceneLeavesThePlayerWhereHeWas) {
    int errors = 0;
    Log::Listener log([&](const Log::Entry& entry) { errors += entry.level != Log::Level::Information; });
    for (const char* scene : {"Nowhere", "SelectPuzzle:Nowhere", "Nowhere:@SelectPuzzle"}) {
        SCOPED_TRACE(scene);
        Manager().PushScene(scene);
        ExpectAllIsWellIn("Option");
    }
    EXPECT_GE(errors, 3);
    EXPECT_EQ(Manager().StackSize(), 0);
}

TEST_F(SceneChangePlayTest, OneChangeAtATime) {
    Manager().PushScene("SelectPuzzle");
    {
        Log::Listener refusals([](const Log::Entry&) {});
        EXPECT_THROW(Manager().PushScene("SelectLayout"), InvalidOperationError);
        player.Wait(15);
        EXPECT_THROW(Manager().PopScene(), InvalidOperationError);
    }
    // A transition without a change of scene may play over it.
    Manager().Execute("");
    ExpectAllIsWellIn("SelectPuzzle");
    // Back before the new scene is quite there.
    Manager().ReplaceScene("SelectLayout");
    player.WaitUntil("the load is over", [] { return !SceneLoader::IsLoading(); });
    Manager().PopScene();
    ExpectAllIsWellIn("Option");
}

TEST_F(SceneChangePlayTest, TheScreenStaysCoveredWhileSomebodyAsksForIt) {
    auto before = Manager().RegisterPause(true);
    Manager().PushScene("SelectPuzzle");
    player.WaitSeconds(2);
    EXPECT_EQ(Here(), "SelectPuzzle");
    EXPECT_TRUE(Manager().IsBusy());
    auto after = Manager().RegisterPauseAfter(true);
    before->Dispose();
    player.Wait(5);
    EXPECT_FALSE(Manager().IsBusy());
    player.WaitSeconds(2);
    EXPECT_TRUE(Manager().IsTransitionNow());
    after->Dispose();
    ExpectAllIsWellIn("SelectPuzzle");
}

}  // namespace
