/*
 * Checks how events of SDL become input and news for the application. A hidden window on SDL's
 * dummy driver receives events pushed by the tests, and a Step takes them from SDL's queue, so
 * their effects can be seen after it. The tests cover positions, fingers, keys and text, focus and
 * pause, resting while minimized, and gamepads plugged in and out. Nothing here needs a real
 * screen or device.
 */
#include "engine/input/SystemEvents.h"

#include <SDL.h>

#include <chrono>
#include <cstring>
#include <thread>

#include "engine/device/RecordingDevice.h"
#include "engine/input/Gamepad.h"
#include "engine/input/tests/InputFixture.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// A hidden window, and events as the system would send them.
class SystemEventsTest : public InputFixture {
protected:
    SystemEventsTest() {
        // Hints for the driver have to be set before the video subsystem starts, as it chooses its
        // driver then.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        // This window never has the focus.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        EXPECT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0) << SDL_GetError();
        window = SDL_CreateWindow("", 0, 0, 200, 100, 0);
        // This frame takes the events that creating the window caused; the reset then forgets what
        // they told the application.
        Step();
        Application::Reset();
    }
    ~SystemEventsTest() override {
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        // Without a window the devices are let go.
        Step();
        EXPECT_EQ(SDL_WasInit(SDL_INIT_GAMECONTROLLER), 0u);
    }

    template <class Fill>
    void Push(Uint32 type, Fill fill) {
        SDL_Event event{};
        event.type = type;
        // Window, key, mouse and text events of SDL have the window's number at the same place, so
        // setting it here serves for all of them. It is set before fill, which may overwrite it.
        event.window.windowID = SDL_GetWindowID(window);
        fill(event);
        SDL_PushEvent(&event);
    }
    void PushWindow(SDL_WindowEventID what) {
        Push(SDL_WINDOWEVENT, [&](SDL_Event& event) { event.window.event = Uint8(what); });
    }
    void PushKey(SDL_Scancode code, bool isRepeated = false, SDL_Keymod held = KMOD_NONE,
                 Uint32 type = SDL_KEYDOWN) {
        Push(type, [&](SDL_Event& event) {
            event.key.keysym.scancode = code;
            event.key.keysym.mod = held;
            event.key.repeat = isRepeated;
        });
    }
    void PushFinger(Uint32 type, SDL_FingerID id, float x, float y) {
        Push(type, [&](SDL_Event& event) {
            // A finger event has its window number at the end and not where Push wrote it, so the
            // whole struct is filled anew. Positions are fractions of the window, from 0 to 1.
            event.tfinger = {type, 0, 1, id, x, y, 0, 0, 1, SDL_GetWindowID(window)};
        });
    }

    SDL_Window* window;
};

TEST_F(SystemEventsTest, PositionsCountFromTheLowerLeftCorner) {
    // SDL counts from the upper left corner. The middle of the pixel 10,0 in a window 100 high is
    // at 10.5 and 100 - 0 - 0.5 = 99.5.
    Push(SDL_MOUSEMOTION, [](SDL_Event& event) { event.motion.x = 10; });
    Step();
    EXPECT_EQ(Input::MousePosition(), (Vector2{10.5f, 99.5f}));
    Push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = 50;
        event.button.y = 99;
    });
    // SDL also reports touches as a mouse with this number. Such events are passed over, or a
    // finger would count twice.
    Push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.which = SDL_TOUCH_MOUSEID;
        event.button.button = SDL_BUTTON_RIGHT;
    });
    Push(SDL_MOUSEWHEEL, [](SDL_Event& event) { event.wheel.preciseY = 1.5f; });
    Step();
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("-1 Began 50,0"));
    EXPECT_FALSE(Input::IsHeld(MouseButton::Right));
    EXPECT_EQ(Input::Wheel().y, 1.5f);
}

TEST_F(SystemEventsTest, AMouseAtRestStaysWhereItIsSeenWhenTheWindowGrows) {
    SDL_WarpMouseInWindow(window, 10, 20);
    Step();
    SDL_SetWindowSize(window, 200, 300);
    Step();
    // No mouse event follows the change of size, yet the height from below does change: 300 - 20 -
    // 0.5 = 279.5, where it was 79.5 before.
    EXPECT_EQ(Input::MousePosition(), (Vector2{10.5f, 279.5f}));
}

TEST_F(SystemEventsTest, FingersCountFromZero) {
    PushFinger(SDL_FINGERDOWN, 7000, 0.5f, 0.25f);
    PushFinger(SDL_FINGERDOWN, 9000, 1, 1);
    Step();
    // The first finger is at half of 200 and at three quarters of 100 from below. The second, on
    // the very edge, is kept within the last pixel, so 200 becomes 199.
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Began 100,75", "1 Began 199,0"));
    PushFinger(SDL_FINGERUP, 7000, 0.5f, 0.25f);
    PushFinger(SDL_FINGERMOTION, 9000, 0, 0);
    // The second frame lets the ended touch disappear, so that its number is free again.
    Step(2);
    PushFinger(SDL_FINGERDOWN, 7001, 0.5f, 0.5f);
    Step();
    // The new finger takes the free number 0, whatever SDL calls it, but stands after the older
    // touch in the list.
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("1 Stationary 0,99", "0 Began 100,50"));
}

TEST_F(SystemEventsTest, KeysComeByTheirPlaceAndTextWhenSomebodyWrites) {
    PushKey(SDL_SCANCODE_AC_BACK);
    PushKey(SDL_SCANCODE_BACKSPACE);
    Step();
    EXPECT_TRUE(Input::WasPressed(Key::Escape) && Input::IsHeld(Key::Backspace));
    // Before BeginTyping, a backspace is a key and no text.
    EXPECT_EQ(Input::Typed(), "");
    Input::BeginTyping({10, 10, 50, 20});
    Push(SDL_TEXTINPUT, [](SDL_Event& event) { std::strcpy(event.text.text, "\xE9\x89\x84"); });
    // A repeated key types again but is not pressed again, so WasPressed stays false below.
    PushKey(SDL_SCANCODE_BACKSPACE, true);
    PushKey(SDL_SCANCODE_RETURN);
    Step();
    // Text and the keys that edit it arrive in one string, in the order of their events: the
    // character in UTF-8, the backspace, the line break.
    EXPECT_EQ(Input::Typed(), "\xE9\x89\x84\b\n");
    EXPECT_FALSE(Input::WasPressed(Key::Backspace));
    Input::EndTyping();
}

TEST_F(SystemEventsTest, WhatIsPressedWithAltOrTheDesktopsKeyIsNotForTheGame) {
    Input::BeginTyping({10, 10, 50, 20});
    PushKey(SDL_SCANCODE_W);
    // Alt with Enter and the desktop's key with D belong to the system, so they neither press a
    // key nor type a line break. Alt itself and keys with Ctrl still count.
    PushKey(SDL_SCANCODE_RETURN, false, KMOD_LALT);
    PushKey(SDL_SCANCODE_D, false, KMOD_RGUI);
    PushKey(SDL_SCANCODE_LALT, false, KMOD_LALT);
    PushKey(SDL_SCANCODE_S, false, KMOD_LCTRL);
    Step();
    EXPECT_TRUE(Input::IsHeld(Key::W) && Input::IsHeld(Key::LeftAlt) && Input::IsHeld(Key::S));
    EXPECT_FALSE(Input::IsHeld(Key::Enter) || Input::IsHeld(Key::D));
    EXPECT_EQ(Input::Typed(), "");
    // A release passes even with Alt held; otherwise W would stay down for good.
    PushKey(SDL_SCANCODE_W, false, KMOD_LALT, SDL_KEYUP);
    for (auto [held, text] : {std::pair{KMOD_LALT, "a"}, {KMOD_RALT, "@"}}) {
        // A text event carries no modifiers, so they are set as SDL's global state. The right Alt
        // is AltGr on many keyboards and writes characters such as @, so its text is kept while
        // that of the left Alt is dropped.
        SDL_SetModState(held);
        Push(SDL_TEXTINPUT, [&](SDL_Event& event) { std::strcpy(event.text.text, text); });
        Step();
        EXPECT_EQ(Input::Typed(), held == KMOD_RALT ? "@" : "");
    }
    // This state is SDL's own and would otherwise reach into later tests.
    SDL_SetModState(KMOD_NONE);
    EXPECT_FALSE(Input::IsHeld(Key::W));
    Input::EndTyping();
}

TEST_F(SystemEventsTest, TheWindowsEventsReachTheApplication) {
    std::vector<std::string> told;
    Subscription focus =
        Application::OnFocus().Subscribe([&](bool has) { told.push_back(has ? "focus" : "no focus"); });
    Subscription pause =
        Application::OnPause().Subscribe([&](bool is) { told.push_back(is ? "pause" : "resume"); });
    Subscription resize = Application::OnResize().Subscribe([&] { told.push_back("resize"); });
    // Held on purpose: losing the focus must release it, since its release may go to another
    // window.
    PushKey(SDL_SCANCODE_W);
    Step();
    PushWindow(SDL_WINDOWEVENT_SIZE_CHANGED);
    // A move to another display counts as a change of size as well, hence "resize" twice.
    PushWindow(SDL_WINDOWEVENT_DISPLAY_CHANGED);
    PushWindow(SDL_WINDOWEVENT_FOCUS_LOST);
    PushWindow(SDL_WINDOWEVENT_MINIMIZED);
    Step();
    EXPECT_TRUE(Input::WasReleased(Key::W));
    PushWindow(SDL_WINDOWEVENT_RESTORED);
    PushWindow(SDL_WINDOWEVENT_FOCUS_GAINED);
    Push(SDL_QUIT, [](SDL_Event&) {});
    // The request is still in the queue and takes effect with the next frame.
    EXPECT_FALSE(Application::IsQuitting());
    Step();
    EXPECT_THAT(told, ElementsAre("resize", "resize", "no focus", "pause", "resume", "focus"));
    EXPECT_TRUE(Application::IsQuitting());
}

TEST_F(SystemEventsTest, AGameThatNobodySeesRestsUnlessSomebodyWantsToQuit) {
    // Rest waits in real time, which the manual clock would not show.
    Clock::Replace(nullptr);
    PushWindow(SDL_WINDOWEVENT_MINIMIZED);
    FrameLoop::Step();
    auto begin = std::chrono::steady_clock::now();
    double now = Clock::Current().Seconds();
    RecordingDevice device;
    Device::Replace(&device);
    // Rest blocks this thread, so another one has to wake it. SDL allows events to be pushed from
    // any thread.
    std::jthread player([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(400));
        PushWindow(SDL_WINDOWEVENT_RESTORED);
    });
    SystemEvents::Rest();
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(400));
    // At least 0.4 s have really passed, but the game's clock leaves them out, so no frame has to
    // catch up with them.
    EXPECT_LT(Clock::Current().Seconds() - now, 0.2) << "No time has passed.";
    EXPECT_FALSE(Application::IsPaused());
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetMaySleep true", "SetMaySleep false"));

    // Saving takes frames.
    Subscription saving =
        Application::OnQuitRequest().Subscribe([](QuitRequest* request) { request->Refuse(); });
    PushWindow(SDL_WINDOWEVENT_MINIMIZED);
    FrameLoop::Step();
    EXPECT_TRUE(Application::CanRest());
    Push(SDL_QUIT, [](SDL_Event&) {});
    // Although minimized, the game goes on with its frames after the request: Rest returns without
    // anyone waking it, and CanRest stays false.
    for (int i = 0; i < 3; i++) {
        SystemEvents::Rest();
        FrameLoop::Step();
        EXPECT_FALSE(Application::CanRest());
    }
    // Being restored and minimized once more ends this exception, and the game may rest again.
    PushWindow(SDL_WINDOWEVENT_RESTORED);
    PushWindow(SDL_WINDOWEVENT_MINIMIZED);
    FrameLoop::Step();
    EXPECT_TRUE(Application::CanRest());
    // Puts the fixture's clock back, the one that Step advances.
    Clock::Replace(&clock);
}

TEST_F(SystemEventsTest, GamepadsCanBePluggedInAndOut) {
    SDL_VirtualJoystickDesc description{};
    description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    description.naxes = SDL_CONTROLLER_AXIS_MAX;
    description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    description.vendor_id = 0x054c;  // A DualSense, which calls itself otherwise.
    description.product_id = 0x0ce6;
    description.name = "Wireless Controller";
    // SDL treats this like a pad that was plugged in, with events and an instance number.
    int index = SDL_JoystickAttachVirtualEx(&description);
    ASSERT_GE(index, 0) << SDL_GetError();
    Step(2);
    ASSERT_TRUE(Input::CurrentGamepad());
    EXPECT_EQ(Input::CurrentGamepad()->Kind(), GamepadKind::PlayStation) << Input::CurrentGamepad()->Name();
    // The pad's Id is SDL's instance number; detaching below takes the device index instead.
    SDL_Joystick* joystick = SDL_JoystickFromInstanceID(Input::CurrentGamepad()->Id());
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_DPAD_UP, 1);
    // In SDL the vertical axis grows downwards, so its lowest value is a full push up and arrives
    // as 1.
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    Step(2);
    EXPECT_TRUE(Input::CurrentGamepad()->IsHeld(GamepadButton::Up));
    EXPECT_EQ(Input::CurrentGamepad()->LeftStick(), (Vector2{0, 1}));
    SDL_JoystickDetachVirtual(index);
    Step(2);
    EXPECT_FALSE(Input::CurrentGamepad());
}

}  // namespace
}  // namespace Engine
