#include <gmock/gmock.h>

#include "Player.h"
#include "engine/base/Log.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/common/layouts/TrainViewer.h"
#include "game/common/layouts/TrainViewerManager.h"
#include "game/layout/LayoutMode.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

class TrainViewerPlayTest : public testing::Test {
protected:
    TrainViewerPlayTest() {
        Ref<SceneObject> canvas = SceneObject::CreateRect("Paper");
        canvas->AddComponent<Canvas>()->SetSortingOrder(100);
        photo = SceneObject::CreateRect("Photo", canvas->GetTransform());
        dynamic_cast<RectTransform&>(*photo->GetTransform()).SetSizeDelta({480, 270});
        viewer = photo->AddComponent<TrainViewer>();
    }
    static std::vector<int> Cars() {
        std::vector<int> ids;
        Ref<LayoutMode> layout = Scenes::TryFindFirst<LayoutMode>();
        if (!layout || layout->Rails().empty()) return ids;
        if (Ref<TrainController> train = layout->Rails()[0]->Train())
            for (const Ref<TrainCoach>& coach : train->GetTrainCoachs()) ids.push_back(coach->Id);
        return ids;
    }
    bool IsShown() const { return photo->IsActiveInHierarchy(); }

    TemporaryDataFolder data;
    Player player{"SelectLayout", {640, 360}};
    Ref<SceneObject> photo;
    Ref<TrainViewer> viewer;
};

TEST_F(TrainViewerPlayTest, ShowsOneTrainAfterTheOther) {
    Ref<Scene> screen = Scenes::Active();
    // The second one waits for the first.
    viewer->ShowTrain("Layout06_pA:8,9");
    viewer->ShowTrain("Layout06_pA:10,11");
    player.WaitUntil("the second train", [&] { return IsShown() && Cars() == std::vector{10, 11, 10}; });
    player.WaitUntil("the film", [&] {
        return Zelk::VirtualCameraManager::Instance()->ActiveVC()->GetSceneObject()->Name() !=
               "FirstCamPosition";
    });
    player.WaitSeconds(1);
    player.Look("TrainOnPaper");
    EXPECT_GT(Scenes::TryFindFirst<LayoutMode>()->PlacedModels().size(), 30) << "the town of that base";
    EXPECT_EQ(Scenes::Loaded().size(), 2);
    TrainViewerManager& manager = *TrainViewerManager::Instance();
    EXPECT_TRUE(manager.Contains("Layout06_pA"));
    EXPECT_FALSE(manager.Contains(screen));
    Ref<SceneObject> root = manager.GetRootGameObjects().front();
    manager.DeactivateAll();
    EXPECT_FALSE(root->IsActive());
    manager.ActivateAll();
    EXPECT_TRUE(root->IsActive());

    viewer->ShowTrain("");
    player.WaitUntil("an empty picture", [&] { return !IsShown() && Scenes::Loaded().size() == 1; });
    EXPECT_EQ(Scenes::Active(), screen);

    viewer->ShowTrain("Layout06_pA:8,9");
    player.WaitUntil("another train", [&] { return IsShown(); });
    player.Do(TrainViewerManager::Instance()->UnloadAll());
    EXPECT_EQ(Scenes::Loaded(), std::vector{screen});
    player.WaitUntil("an empty picture", [&] { return !IsShown(); });

    // There is one film, which moves to the picture that asks for it last.
    viewer->ShowTrain("Layout06_pA:8,9");
    player.WaitUntil("another train", [&] { return IsShown(); });
    Ref<SceneObject> other = SceneObject::CreateRect("Other", photo->GetTransform()->Parent());
    other->AddComponent<TrainViewer>()->ShowTrain("Layout06_pA:10,11");
    player.WaitUntil("the other picture", [&] { return Cars() == std::vector{10, 11, 10}; });
    player.WaitSeconds(0.5);
    EXPECT_TRUE(other->IsActiveInHierarchy());
    EXPECT_FALSE(IsShown());
}

TEST_F(TrainViewerPlayTest, WhatFailsIsPutAway) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) log.push_back(entry.text);
    });
    for (const char* bad : {"Layout06_pA:77777", "Layout06_pA:8,", "NoSuchLayout:8", "Logo:8"}) {
        log.clear();
        viewer->ShowTrain(bad);
        player.WaitUntil(bad, [&] { return !log.empty(); });
        player.Wait(2);
        EXPECT_FALSE(IsShown()) << bad;
        EXPECT_EQ(Scenes::Loaded().size(), 1) << bad;
    }
    // The screen goes while the layout is on its way.
    viewer->ShowTrain("Layout06_pA:8,9");
    Zelk::SceneTransitionManager::Instance()->PushScene("Home");
    player.WaitForScene("Home");
    player.WaitSeconds(1);
    EXPECT_FALSE(TrainViewerManager::Instance()->HasLoadedScene());
}

TEST(TrainsPlayTest, TrainsFollowOneAnotherOnThePhoto) {
    TemporaryDataFolder data;
    Player player{"Trains", {640, 360}};
    player.WaitUntil("a train", [&] { return bool(player.TryFind("Photo/TrainViewer")); });
    EXPECT_EQ(player.TextOf("Sign"), "Skywind");
    player.WaitUntil("a rest", [&] { return !player.TryFind("Photo/TrainViewer"); });
    EXPECT_EQ(player.TextOf("Sign"), "A short rest");
    player.WaitUntil("the next train", [&] { return bool(player.TryFind("Photo/TrainViewer")); });
    EXPECT_EQ(player.TextOf("Sign"), "Little Leaf");
}

}  // namespace
