/*
 * Checks a manager that looks after the current EventSystem: it gives it the largest drag
 * threshold among the enabled requests and supplies an EventSystem when the scene has no active
 * one. The manager does its work during frames, so tests step before they look.
 */
#include "zelk/app/scenes/EventSystemManager.h"

#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class EventSystemManagerTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        manager = EventSystemManager::Instance();
    }
    // Steps first, because requests reach the EventSystem in a frame and not at once.
    float Threshold() {
        Step();
        return EventSystem::Current()->DragThreshold();
    }

    Ref<EventSystemManager> manager;
};

TEST_F(EventSystemManagerTest, TheLongestWayThatIsAskedForCounts) {
    EXPECT_EQ(Threshold(), 30);
    // The request for 80 starts disabled, so 40 counts until it is enabled.
    auto wide = manager->RegisterDragThreshold(80, false), narrow = manager->RegisterDragThreshold(40, true);
    EXPECT_EQ(Threshold(), 40);
    wide->SetEnabled(true);
    EXPECT_EQ(Threshold(), 80);
    // Also on the next screen.
    DestroyNow(EventSystem::Current()->GetSceneObject());
    SceneObject::Create("Next")->AddComponent<EventSystem>();
    EXPECT_EQ(Threshold(), 80);
    wide->Dispose();
    narrow->Dispose();
    EXPECT_EQ(Threshold(), 30);
}

TEST_F(EventSystemManagerTest, LendsAnEventSystemWhereThereIsNone) {
    Ref<EventSystem> own = EventSystem::Current();
    manager->Activate();
    EXPECT_EQ(Scenes::FindAll<EventSystem>().size(), 1u);
    // A switched-off EventSystem is not found by FindAll, so the one counted below is the
    // manager's own.
    own->GetSceneObject()->SetActive(false);
    Step(2);
    EXPECT_EQ(Scenes::FindAll<EventSystem>().size(), 1u);
    EXPECT_TRUE(EventSystem::Current());
    manager->Deactivate();
    Step();
    EXPECT_FALSE(EventSystem::Current());
}

}  // namespace
}  // namespace Zelk
