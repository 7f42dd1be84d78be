/*
 * Tests the list of cars: its texts, the making of cars in both directions and the life of their
 * models. Cars are made by tasks that need frames, so Finish steps the scene until one is done. A
 * car keeps its model loaded, which is why the tests destroy their cars before they expect the
 * models to be cleaned away. When the model is missing, the list makes a box where the loader
 * below it throws.
 */
#include "game/railway/TrainList.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "game/common/MirokLoadManager.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/ui/texts/TextManager.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

/// The cars of the game itself.
class TrainListTest : public RailwayTest {
protected:
    ~TrainListTest() override { Zelk::SingletonUtil::FinishAll(); }

    /// Null when that fails.
    Ref<SceneObject> Finish(Task<Ref<SceneObject>> making) {
        // 20 frames, a third of a second, have to be enough for one car.
        for (int i = 0; i < 20 && !making.IsDone(); i++) Step(1 / 60.);
        EXPECT_TRUE(making.IsDone());
        return making.IsDone() ? making.await_resume() : nullptr;
    }
};

TEST_F(TrainListTest, OffersTheCarsOfAllSeries) {
    Zelk::TextManager::Instance()->ChangeLanguage("en", "US");
    const TrainList& list = *TrainList::Instance();
    EXPECT_THAT(list.GetList(), ElementsAre(10, 11, 24, 25, 8, 9));
    EXPECT_THAT(list.GetCategories(), ElementsAre("Scarlet", "Little Leaf", "Skywind"));
    EXPECT_EQ(list.GetCategory(9), "Skywind");
    EXPECT_EQ(list.GetName(10), "Head");
    EXPECT_EQ(list.GetInformation(10), "Scarlet head car");
    EXPECT_EQ(list.GetCategory(12345), "");
    EXPECT_LT(list.GetCost(10), 0);
}

TEST_F(TrainListTest, MakesCarsAndTurnsThemAround) {
    Ref<SceneObject> car = Finish(TrainList::Instance()->Instatiate(10));
    ASSERT_TRUE(car);
    EXPECT_EQ(car->GetComponent<TrainCoach>().Id, 10);
    float length = car->GetComponent<TrainCoach>().Length;

    Ref<SceneObject> turned = Finish(TrainList::Instance()->InstatiateReversed(10));
    ASSERT_TRUE(turned);
    EXPECT_EQ(turned->GetComponent<TrainCoach>().Id, 10);
    EXPECT_EQ(turned->GetComponent<TrainCoach>().Length, length);
    // Inactive children are counted too. A second coach on the inner model would make the car
    // count double.
    EXPECT_EQ(turned->GetComponentsInChildren<TrainCoach>(true).size(), 1);
    const Transform& inner = *turned->GetTransform()->Child(0);
    // The model is moved ahead by its length and turned round, so its point z comes to length - z.
    // The front lands at 0 and the rear at the length: the turned car takes up the same stretch as
    // before, and its origin is still the rear end.
    EXPECT_EQ(inner.LocalPosition(), Vector3(0, 0, length));
    EXPECT_LT((inner.LocalRotation() * Vector3{0, 0, 1}).z, -0.999f);

    EXPECT_THROW(Finish(TrainList::Instance()->Instatiate(12345)), KeyNotFoundError);

    // The model stays as long as one of its cars.
    {
        std::vector<std::string> log;
        Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
        // Both cars are still there, so nothing may be cleaned, and the log says so once.
        EXPECT_FALSE(MirokLoadManager::Instance()->Clean());
        EXPECT_THAT(log, ElementsAre("!trainCargonLoader.Clean()"));
    }
    // Destroyed at once and not at the end of a frame, as the next Clean already counts on it.
    DestroyNow(car);
    DestroyNow(turned);
    EXPECT_TRUE(MirokLoadManager::Instance()->Clean());
}

TEST_F(TrainListTest, ABoxStandsInForAMissingModel) {
    // Nothing is found any more.
    const Ref<TrainList>& list = TrainList::Instance();
    Assets::SetFolders({});
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    Ref<SceneObject> car = Finish(list->Instatiate(10));
    ASSERT_TRUE(car);
    EXPECT_FALSE(car->IsActive());
    // The box has a length of its own, but it keeps the id that was asked for.
    EXPECT_EQ(car->GetComponent<TrainCoach>().Length, 5);
    EXPECT_EQ(car->GetComponent<TrainCoach>().Id, 10);
    EXPECT_THAT(log, testing::Contains("TrainLoadError! train_red_head"));
    // The loader passes the failure on as an error; turning it into a box is the work of the list.
    EXPECT_THROW(Finish(MirokLoadManager::Instance()->LoadTrain("train_red_head", list)),
                 InvalidOperationError);
}

}  // namespace
