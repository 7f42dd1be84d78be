/*
 * Tests the list of structures: its texts, its loading ahead and what it does when a model cannot
 * be found. Loading is a task that goes on only while frames run, so the tests hold the tasks,
 * step the scene until they are done and read the log to see in which way they ended. The order in
 * which tasks are started matters here, as a wanted structure and the loading ahead compete.
 */
#include "game/railway/StructureList.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/physics/BoxCollider.h"
#include "game/common/MirokLoadManager.h"
#include "game/railway/Structure.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/ui/texts/TextManager.h"

using namespace Engine;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

/// The structures of the game itself.
class StructureListTest : public RailwayTest {
protected:
    // Runs before the destructor of RailwayTest, so the singletons end while the frame loop and
    // the content folders are still there.
    ~StructureListTest() override { Zelk::SingletonUtil::FinishAll(); }

    template <class T>
    T Finish(Task<T> task) {
        // Gives up after 3000 frames, which is 50 seconds of game time. Taking the result also
        // throws the error a task ended with, and the checks for KeyNotFoundError rest on that.
        for (int i = 0; i < 3000 && !task.IsDone(); i++) Step(1 / 60.);
        EXPECT_TRUE(task.IsDone());
        return task.await_resume();
    }
    // Empties the log as well, so that the next check sees new entries alone.
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    std::vector<std::string> log;
    // Declared after the log and therefore destroyed before it: no entry can reach a list that is
    // gone.
    Log::Listener listener{[this](const Log::Entry& entry) { log.push_back(entry.text); }};
};

TEST_F(StructureListTest, OffersStructuresByCategory) {
    Zelk::TextManager::Instance()->ChangeLanguage("en", "US");
    const StructureList& list = *StructureList::Instance();
    EXPECT_THAT(list.GetCategories(), ElementsAre("Homes", "Shops", "Station", "Plants", "Street", "People"));
    EXPECT_EQ(list.GetList().front(), 101);
    EXPECT_EQ(list.GetList().size(), 50);
    EXPECT_EQ(list.GetCategory(201), "Shops");
    EXPECT_EQ(list.GetInformation(201), "The first good smell of the day.");
    // An unknown id has empty texts, whereas making a structure of it throws.
    EXPECT_EQ(list.GetCategory(12345), "");
    EXPECT_EQ(list.GetInformation(12345), "");
}

TEST_F(StructureListTest, LoadsAheadAndMakesWayForWhatIsWanted) {
    const Ref<StructureList>& list = StructureList::Instance();
    LoadingPriority usual = Assets::GetLoadingPriority();

    Task<> first = list->Loading();
    EXPECT_EQ(Assets::GetLoadingPriority(), LoadingPriority::High);
    // Asks the running task to stop. It still needs frames to end, and only then is the usual
    // priority back.
    list->FinishLoading();
    Finish(std::move(first));
    EXPECT_EQ(Assets::GetLoadingPriority(), usual);
    EXPECT_THAT(TakeLog(), AllOf(Contains("Stopped Loading"), Not(Contains("Finished Loading"))));

    // The first in the list is the last that is loaded ahead.
    Task<Ref<SceneObject>> wanted = list->Instatiate(101);
    // Started while structure 101 is still being made, so it waits. The log must hold that one
    // entry and nothing of the loading itself.
    Task<> second = list->Loading();
    EXPECT_THAT(TakeLog(), ElementsAre("Wait StructureLoading"));
    Ref<SceneObject> house = Finish(std::move(wanted));
    EXPECT_TRUE(house->IsActive());
    Finish(std::move(second));
    EXPECT_THAT(TakeLog(), Contains("Finished Loading"));

    // From now on all are there at once.
    for (int id : list->GetList()) EXPECT_TRUE(list->Instatiate(id).IsDone()) << id;
    EXPECT_THROW(Finish(list->Instatiate(12345)), KeyNotFoundError);
    Task<> third = list->Loading();
    EXPECT_TRUE(third.IsDone());
}

TEST_F(StructureListTest, ABoxStandsInForAMissingModel) {
    // Nothing is found any more.
    const Ref<StructureList>& list = StructureList::Instance();
    Assets::SetFolders({});
    Ref<SceneObject> house = Finish(list->Instatiate(101));
    // The box comes inactive, unlike a structure made from its model, but with the components that
    // others look for.
    EXPECT_FALSE(house->IsActive());
    EXPECT_TRUE(house->TryGetComponent<Structure>());
    EXPECT_TRUE(house->TryGetComponent<BoxCollider>());
    EXPECT_THAT(TakeLog(), Contains("StructureLoadError! house_a"));
    // That does not keep the others from being loaded ahead.
    Finish(list->Loading());
    EXPECT_THAT(TakeLog(), Contains("Finished Loading"));
}

}  // namespace
