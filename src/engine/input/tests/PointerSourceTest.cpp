/*
 * Checks the layer through which pointers are read, which can differ from what Input itself
 * reports. A virtual mouse, steered by a gamepad or set by code, adds its own touch there and
 * replaces the real mouse, while Input stays unaware of it. The source as a whole can also be
 * exchanged.
 */
#include "engine/input/PointerSource.h"

#include "engine/input/VirtualMouse.h"
#include "engine/input/tests/InputFixture.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PointerSourceTest : public InputFixture {
protected:
    std::vector<std::string> Pointers() { return Show(PointerSource::Current().Touches()); }

    Ref<VirtualMouse> mouse = SceneObject::Create("VirtualMouse")->AddComponent<VirtualMouse>();
};

TEST_F(PointerSourceTest, TheVirtualMouseStandsInForTheMouseAndInputDoesNotKnowIt) {
    mouse->SetPosition({100, 200});
    Send({"mouse move 5 6", "touch 0 down 1 2", "gamepad 0 connect Pad", "gamepad 0 A down"});
    Step();
    // The virtual mouse has the finger number -2 and is pressed by the pad's A; real fingers stay
    // beside it.
    EXPECT_THAT(Pointers(), ElementsAre("0 Began 1,2", "-2 Began 100,200"));
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Began 1,2"));
    EXPECT_EQ(PointerSource::Current().MousePosition(), (Vector2{100, 200}));
    EXPECT_TRUE(PointerSource::Current().WasPressed(MouseButton::Left) && !Input::IsHeld(MouseButton::Left));
    Send({"touch 0 up 1 2", "gamepad 0 A up"});
    mouse->SetPosition({110, 200});
    Step();
    EXPECT_THAT(Pointers(), ElementsAre("0 Ended 1,2", "-2 Ended 110,200"));
    Step();
    EXPECT_THAT(Pointers(), IsEmpty());
    DestroyNow(mouse->GetSceneObject());
    // With the virtual mouse destroyed, the real one's place shows again.
    EXPECT_EQ(PointerSource::Current().MousePosition(), (Vector2{5, 6}));
}

TEST_F(PointerSourceTest, TheStickMovesItWithinTheScreenOnly) {
    mouse->SetPosition({950, 250});
    Send({"gamepad 0 connect Pad", "gamepad 0 LeftX 1"});
    Step(2);
    // Two frames move it by 32 pixels, 16 each, which is 800 pixels a second on this screen.
    EXPECT_TRUE(AreClose(mouse->Position(), Vector2{982, 250}));
    Step(10);
    EXPECT_EQ(mouse->Position(), (Vector2{999, 250}));
    // The limit holds for the stick's movement; a place set by code is kept, even with the stick
    // still pushed.
    mouse->SetPosition({10000, 10000});
    Step();
    EXPECT_EQ(mouse->Position(), (Vector2{10000, 10000}));
}

TEST_F(PointerSourceTest, AwayFromTheScreenItPressesNothing) {
    mouse->SetHeld(true);
    Step();
    EXPECT_THAT(Pointers(), IsEmpty());
    // Coming back with the button held is no press either.
    mouse->SetPosition({10, 10});
    Step();
    EXPECT_THAT(Pointers(), IsEmpty());
    mouse->SetHeld(false);
    Step();
    mouse->SetHeld(true);
    Step();
    EXPECT_THAT(Pointers(), ElementsAre("-2 Began 10,10"));
    mouse->SetPosition({10000, 10000});
    Step();
    // Leaving the screen cancels the press at the last place within it.
    EXPECT_THAT(Pointers(), ElementsAre("-2 Cancelled 10,10"));
}

TEST_F(PointerSourceTest, CanBeReplaced) {
    struct NoPointers final : PointerSource {
        std::span<const Touch> Touches() const override { return {}; }
    } none;
    PointerSource::Replace(&none);
    Send({"touch 0 down 1 2"});
    Step();
    EXPECT_THAT(Pointers(), IsEmpty());
    // The replacement lives on this function's stack, so it must be taken out before the function
    // returns.
    PointerSource::Replace(nullptr);
    EXPECT_THAT(Pointers(), ElementsAre("0 Began 1,2"));
}

}  // namespace
}  // namespace Engine
