/*
 * Tests actions from their YAML text to the calls that listeners receive. Watch() builds a map
 * with one action and notes its calls in told; StepWith() sends lines of input, runs a step and
 * returns what was told during it. Most tests are thus a row of steps in which each relies on what
 * the earlier ones left held. The tests of faulty files and of the game's own asset do without
 * Watch().
 */
#include "engine/input/InputActions.h"

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/input/PlayerInput.h"
#include "engine/input/tests/InputFixture.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class InputActionsTest : public InputFixture {
protected:
    /// Watches one action of an enabled map.
    void Watch(const std::string& definition) {
        // The definition becomes the value of Act, so it can be a plain name, a list or a map in
        // braces.
        actions = InputActions::FromData(ReadYaml("Map: {Act: " + definition + "}", "Test.yaml"));
        action = actions->TryFindAction("Act");
        subscriptions.push_back(action->OnStarted().Subscribe([this] { told.push_back("started"); }));
        subscriptions.push_back(action->OnPerformed().Subscribe([this] { told.push_back("performed"); }));
        subscriptions.push_back(action->OnCanceled().Subscribe([this] { told.push_back("canceled"); }));
        actions->TryFindMap("Map")->Enable();
    }
    ~InputActionsTest() override {
        // Disabling tells "canceled" only in a later step, so the steps run here, while the
        // listeners and told still exist. Tests that never called Watch() have no actions.
        if (actions) actions->TryFindMap("Map")->Disable();
        Step(3);
    }

    std::vector<std::string> StepWith(std::initializer_list<const char*> lines) {
        // Leaves out what steps outside this method have told.
        told.clear();
        Send(lines);
        Step();
        return told;
    }

    Ref<InputActions> actions;
    std::shared_ptr<InputAction> action;
    std::vector<Subscription> subscriptions;
    std::vector<std::string> told;
};

TEST_F(InputActionsTest, AButtonIsPerformedWhenItIsPressed) {
    Watch("[Gamepad/A, Gamepad/RightTrigger, Keyboard/Enter]");
    EXPECT_EQ(action->ToText(), "Map/Act[Gamepad/A,Gamepad/RightTrigger,Keyboard/Enter]");
    EXPECT_THAT(StepWith({"gamepad 0 connect Pad", "gamepad 0 A down"}), ElementsAre("started", "performed"));
    EXPECT_TRUE(action->IsPressed() && action->WasPressedThisFrame());
    // A second button joins the one that is held. The action stays pressed, and nothing is told
    // until the last of them is up.
    EXPECT_THAT(StepWith({"key Enter down"}), IsEmpty());
    EXPECT_TRUE(action->IsPressed() && !action->WasPressedThisFrame());
    EXPECT_THAT(StepWith({"gamepad 0 A up"}), IsEmpty());
    EXPECT_THAT(StepWith({"key Enter up"}), ElementsAre("canceled"));
    EXPECT_TRUE(action->WasReleasedThisFrame());
    // A trigger leaves its rest, is pressed half way, and trembles there.
    EXPECT_THAT(StepWith({"gamepad 0 RightTrigger 0.3"}), ElementsAre("started"));
    // Half way is the limit for pressing, but 0.46 does not yet release: the way back has a lower
    // limit, so that trembling does not press again and again.
    EXPECT_THAT(StepWith({"gamepad 0 RightTrigger 0.51"}), ElementsAre("performed"));
    EXPECT_THAT(StepWith({"gamepad 0 RightTrigger 0.46"}), IsEmpty());
    EXPECT_THAT(StepWith({"gamepad 0 RightTrigger 0.51"}), IsEmpty());
}

TEST_F(InputActionsTest, AValueIsPerformedWithEachChange) {
    Watch(
        "{value: [Gamepad/LeftStick, {up: Keyboard/W, down: Keyboard/S, left: Keyboard/A, right: Keyboard/D}]}");
    // So small a value counts as rest.
    EXPECT_THAT(StepWith({"gamepad 0 connect Pad", "gamepad 0 LeftX 0.05"}), IsEmpty());
    EXPECT_THAT(StepWith({"gamepad 0 LeftX 0.55"}), ElementsAre("started", "performed"));
    EXPECT_THAT(StepWith({}), IsEmpty());
    // What lies beyond the rest is stretched again, so 0.55 on the axis arrives as 0.5.
    EXPECT_TRUE(AreClose(action->Vector(), Vector2{0.5f, 0}));
    EXPECT_THAT(StepWith({"key W down", "key A down"}), ElementsAre("performed"));
    // Up and left together have length 1 and not 1.41, hence the root of 0.5 in each part. They
    // replace the stick's 0.5 and are not added to it.
    EXPECT_TRUE(AreClose(action->Vector(), Vector2{-std::sqrt(0.5f), std::sqrt(0.5f)}));
    EXPECT_FLOAT_EQ(action->Value(), 1);
    // Keys that write move nothing.
    Input::BeginTyping({});
    // The stick's 0.5 counts again as soon as the keys drop out, and that change is what gets
    // performed.
    EXPECT_THAT(StepWith({}), ElementsAre("performed"));
    EXPECT_TRUE(AreClose(action->Vector(), Vector2{0.5f, 0}));
    Input::EndTyping();
    // W and A are still held and come back in this step.
    Step();
    // It takes both to reach zero, since stick and keys each hold the value up.
    EXPECT_THAT(StepWith({"gamepad 0 disconnect", "release all"}), ElementsAre("canceled"));
}

TEST_F(InputActionsTest, OnlyAnEnabledMapWorksAndAHeldButtonIsNoPress) {
    Watch("Keyboard/Enter");
    actions->TryFindMap("Map")->Disable();
    EXPECT_THAT(StepWith({"key Enter down"}), IsEmpty());
    actions->TryFindMap("Map")->Enable();
    // Enter went down while the map was disabled. It has to be let go and pressed anew before it
    // counts.
    EXPECT_THAT(StepWith({}), IsEmpty());
    EXPECT_THAT(StepWith({"key Enter up"}), IsEmpty());
    EXPECT_THAT(StepWith({"key Enter down"}), ElementsAre("started", "performed"));
    actions->TryFindMap("Map")->Disable();
    // Disable() takes effect with the next step, and the listeners hear of it then.
    EXPECT_TRUE(action->IsPressed());
    EXPECT_THAT(StepWith({}), ElementsAre("canceled"));
    EXPECT_TRUE(!action->IsPressed() && action->WasReleasedThisFrame());
    Step();
    EXPECT_FALSE(action->WasReleasedThisFrame());
    actions->TryFindMap("Map")->Enable();
}

TEST_F(InputActionsTest, AListenersMistakeIsLoggedAndMapsMayBeEnabledMeanwhile) {
    Watch("Keyboard/Enter");
    Ref<InputActions> others = InputActions::FromData(ReadYaml("Other: {Act: Keyboard/Enter}", "Other.yaml"));
    // Enables a map while the actions are being worked through.
    Subscription enables = action->OnStarted().Subscribe([&] { others->TryFindMap("Other")->Enable(); });
    // Subscribed after the listener from Watch(), and it must not keep "performed" from being
    // told.
    Subscription fails = action->OnStarted().Subscribe([] { throw InvalidOperationError("broken"); });
    std::string problem;
    Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
    Step();
    EXPECT_THAT(StepWith({"key Enter down"}), ElementsAre("started", "performed"));
    EXPECT_EQ(problem, "The action Map/Act[Keyboard/Enter]: broken");
    Step();
    // The other map was enabled while Enter was down, so this press is not for it. The next one
    // is.
    EXPECT_FALSE(others->TryFindAction("Act")->IsPressed());
    StepWith({"key Enter up"});
    StepWith({"key Enter down"});
    // An action is also found by the name of its map and its own.
    EXPECT_TRUE(others->TryFindAction("Other/Act")->IsPressed());
    // The destructor knows only the map from Watch().
    others->TryFindMap("Other")->Disable();
}

TEST_F(InputActionsTest, MistakesInAFileAreNamedWithTheirLine) {
    // The expected problem is only a part of the message. The line is that of the faulty entry:
    // 'Enter' stands in the third line, though its action begins in the second.
    struct {
        const char* text;
        const char* problem;
    } cases[] = {
        {"Map:\n  Act: Gamepad/C", "T.yaml:2: 'Gamepad/C' names no control"},
        {"Map:\n  Act: [Keyboard/A,\n   Enter]", "T.yaml:3: 'Enter' names no control"},
        {"Map:\n  Act: {value: {up: Keyboard/W}}", "T.yaml:2: 'down' is missing"},
        {"Map: Act", "T.yaml:1: a map of actions"},
    };
    for (const auto& [text, problem] : cases) {
        try {
            InputActions::FromData(ReadYaml(text, "T.yaml"));
            // Reached only when the text was accepted without an exception.
            ADD_FAILURE() << text;
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), HasSubstr(problem));
        }
    }
}

/// The asset that the game ships, enabled the way scenes do it.
TEST_F(InputActionsTest, TheGamesActionsWorkWhileTheirComponentIsEnabled) {
    Assets::SetFolders({"content"});
    Ref<InputActions> asset = Assets::TryLoad<InputActions>("OtherActions");
    ASSERT_TRUE(asset);
    Ref<SceneObject> object = SceneObject::Create("InputActionGameObject");
    Ref<PlayerInput> component = object->AddComponent<PlayerInput>();
    // The component was enabled when it was added, without asset and name. Setting them now
    // enables nothing, as the unpressed M_Jump shows.
    component->SetActions(asset);
    component->SetDefaultMap("GamepadMode");
    Send({"gamepad 0 connect Pad", "key Space down"});
    Step();
    EXPECT_FALSE(asset->TryFindAction("M_Jump")->IsPressed());
    // Off and on again lets OnEnable() find the map by its name.
    object->SetActive(false);
    object->SetActive(true);
    Send({"key Space up", "gamepad 0 A down", "gamepad 0 LeftX 1", "key W down"});
    Step();
    EXPECT_TRUE(asset->TryFindAction("Submit")->WasPressedThisFrame());
    // Stick and key are used in the same step, yet each of the two actions reads only its own
    // device.
    EXPECT_EQ(asset->TryFindAction("CameraTranslate")->Vector(), (Vector2{1, 0}));
    EXPECT_EQ(asset->TryFindAction("M_CameraTranslate")->Vector(), (Vector2{0, 1}));
    // An action without any binding is kept, with an empty list.
    EXPECT_EQ(asset->TryFindAction("Dummy")->ToText(), "GamepadMode/Dummy[]");
    EXPECT_EQ(asset->TryFindAction("Fly"), nullptr);
    // These names have to exist twice, plain and with "M_" in front.
    for (const char* name : {"Submit", "Cancel", "Return", "Jump", "RotateR", "RotateL", "ZoomUp",
                             "CameraRotate", "CameraZoomIn", "CameraZoomOut", "Move"}) {
        EXPECT_TRUE(asset->TryFindAction(name)) << name;
        EXPECT_TRUE(asset->TryFindAction("M_" + std::string(name))) << name;
    }
    object->SetActive(false);
    // Without this step the action would still be pressed, as disabling waits for it.
    Step();
    EXPECT_FALSE(asset->TryFindAction("Submit")->IsPressed());
    Step(2);
    // The folders are not part of the fixture, so they are emptied for the tests that follow.
    Assets::SetFolders({});
}

}  // namespace
}  // namespace Engine
