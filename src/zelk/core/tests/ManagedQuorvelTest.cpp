/*
 * Tests components that a manager keeps under a key. A chime joins the manager when its object
 * becomes active, moves when its key changes and leaves when it is destroyed. The tests then ask
 * the manager for one chime, for those of a key, or for a random one weighted by priority. Frames
 * and the cleanup of singletons come from the fixture underneath.
 */
#include "zelk/core/objects/ManagedQuorvel.h"

#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::IsEmpty;
using testing::UnorderedElementsAre;

class ChimeManager;
// Key type, component and manager are passed to the base as template arguments, which is why the
// manager is declared ahead.
class Chime : public ManagedQuorvel<std::string, Chime, ChimeManager> {
public:
    static const Type<Chime> type;
};
class ChimeManager : public ManagedQuorvelManager<std::string, Chime, ChimeManager> {
public:
    static const Type<ChimeManager> type;
};
const Type<Chime> Chime::type{"Chime", ManagedQuorvel::type};
const Type<ChimeManager> ChimeManager::type{"ChimeManager", ManagedQuorvelManager::type};

/// Also knows chimes that sleep.
class ChimeCollector : public ManagedQuorvelManager<std::string, Chime, ChimeManager> {
public:
    static const Type<ChimeCollector> type;
    // A chime whose object was never active has not joined by itself, so it has to be searched for
    // when the manager is created.
    void OnCreate() override { Collect(); }
};
const Type<ChimeCollector> ChimeCollector::type{"ChimeCollector", ManagedQuorvelManager::type};

class ManagedQuorvelTest : public FrameFixture {
protected:
    // The object sleeps while the settings are read, so that the chime wakes with its key and
    // priority already in place. Activating it earlier would let it join before they are known.
    Ref<Chime> Make(const std::string& key, double priority = 1000) {
        Ref<SceneObject> object = SceneObject::Create(key);
        object->SetActive(false);
        Ref<Chime> chime = object->AddComponent<Chime>();
        ReadContext context;
        std::string settings = "{key: " + key + ", priority: " + std::to_string(priority) + "}";
        ReadMembers(TypeOf<Chime>(), chime.Get(), ReadYaml(settings, "test"), context);
        object->SetActive(true);
        return chime;
    }
    // Copies the manager's values into a vector that the matchers can compare. Their order is left
    // open, hence UnorderedElementsAre in the tests.
    static std::vector<Ref<Chime>> Values(const std::string& key) {
        std::vector<Ref<Chime>> found;
        for (const Ref<Chime>& chime : ChimeManager::Instance()->GetValues(key)) found.push_back(chime);
        return found;
    }
};

TEST_F(ManagedQuorvelTest, StandsUnderItsKeyAsLongAsItExists) {
    Ref<Chime> first = Make("station"), second = Make("station"), other = Make("harbour");
    EXPECT_THAT(Values("station"), UnorderedElementsAre(first, second));
    // Changing the key of a live chime moves it at once from one group to the other.
    second->SetKey("harbour");
    EXPECT_EQ(ChimeManager::Instance()->Get("station"), first);
    EXPECT_THAT(Values("harbour"), UnorderedElementsAre(other, second));
    DestroyNow(first);
    // No frame has to pass before a destroyed chime is gone.
    EXPECT_THAT(Values("station"), IsEmpty());
    EXPECT_EQ(ChimeManager::Instance()->Get("station"), nullptr);
    int count = 0;
    // An empty reference would add 100, so a sum of 2 means two live chimes and no dead entry.
    for (const Ref<Chime>& chime : *ChimeManager::Instance()) count += chime ? 1 : 100;
    EXPECT_EQ(count, 2);
    EXPECT_EQ(ChimeManager::Instance()->Count(), 2);
}

TEST_F(ManagedQuorvelTest, AManagerCanCollectThoseThatSleep) {
    Ref<SceneObject> object = SceneObject::Create("Shelf");
    object->SetActive(false);
    Ref<Chime> chime = object->AddComponent<Chime>();
    Ref<ChimeCollector> collector = SceneObject::Create("Collector")->AddComponent<ChimeCollector>();
    // No settings were read, so the chime stands under the key it was made with.
    EXPECT_EQ(collector->Get(""), chime);
}

TEST_F(ManagedQuorvelTest, IsChosenAsOftenAsItsPrioritySays) {
    // The weights add up to 4000, so 4000 draws should give the first about 1000. The standard
    // deviation is near 27, which makes a miss by 200 very unlikely. A priority of zero must not
    // be drawn at all.
    Ref<Chime> rare = Make("station", 1000), common = Make("station", 3000), never = Make("station", 0);
    std::map<std::size_t, int> counts;
    for (int i = 0; i < 4000; i++) counts[ChimeManager::Instance()->WeightedRandomChoice("station").Id()]++;
    EXPECT_NEAR(counts[rare.Id()], 1000, 200);
    EXPECT_EQ(counts[never.Id()], 0);
    // Without a chime under the key there is nothing to choose.
    EXPECT_EQ(ChimeManager::Instance()->WeightedRandomChoice("harbour"), nullptr);
}

}  // namespace
}  // namespace Zelk
