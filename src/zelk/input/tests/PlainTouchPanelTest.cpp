#include "zelk/input/touch/PlainTouchPanel.h"

#include <gtest/gtest.h>

#include "engine/ui/events/PointerEvent.h"
#include "zelk/core/tests/FrameFixture.h"

namespace {

using PlainTouchPanelTest = Zelk::FrameFixture;

TEST_F(PlainTouchPanelTest, KnowsWhetherItIsTouchedAndTheWayOfThisFrame) {
    auto panel = Engine::SceneObject::CreateRect("Lever")->AddComponent<TouchPanel>();
    Engine::Vector2 way;
    panel->drag = [&](Engine::PointerEvent& event) { way = way + event.delta; };
    Engine::PointerEvent event;
    panel->OnPointerDown(event);
    EXPECT_TRUE(panel->IsTouching);

    event.delta = {3, -4};
    panel->OnDrag(event);
    EXPECT_EQ(panel->DragValue, Engine::Vector2(3, -4));
    EXPECT_EQ(way, Engine::Vector2(3, -4));
    Step();
    EXPECT_EQ(panel->DragValue, Engine::Vector2()) << "the finger rests";
    EXPECT_TRUE(panel->IsTouching);

    panel->OnPointerUp(event);
    EXPECT_FALSE(panel->IsTouching);
}

}  // namespace
