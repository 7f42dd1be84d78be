/*
 * Turns SDL's events into InputEvents for Input and into calls of Application. Poll() starts the
 * devices when SDL's video part has come up, hands events to Handle(), which sorts them by type,
 * and stops the devices when video has gone. Places pass through WindowScale on the way, from
 * SDL's window units to pixels from the lower left corner. Finger numbers, missed mouse releases,
 * open sensors and the composing flag outlast single events and are shared by the functions here.
 */
#include "engine/input/SystemEvents.h"

#include <SDL.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/detail/ControlNames.h"

namespace Engine {
namespace {

using Kind = InputEvent::Kind;

// The device is a gamepad's id or a finger's number, and 0 for everything else.
void Send(Kind kind, int device, int control, Vector3 value = {}, std::string text = {}) {
    Input::Send({kind, device, control, value, std::move(text)});
}

/// The system counts from the upper left corner, in units that may be several pixels each.
struct WindowScale {
    /// The system does not always say where it was.
    explicit WindowScale(SDL_Window* window) : size(Device::Current().ScreenSize()) {
        // Without a window the screen size stands and a unit is a pixel. A window of 1280 units
        // and 2560 pixels gives 2 pixels per unit.
        int units = size.width;
        if (window) SDL_GetWindowSize(window, &units, nullptr);
        if (window) SDL_GetWindowSizeInPixels(window, &size.width, &size.height);
        // At least 1, or ToPixels() would call std::clamp with an upper limit below the lower one.
        size = {std::max(size.width, 1), std::max(size.height, 1)};
        pixelsPerUnit = float(size.width) / float(std::max(units, 1));
    }

    /// The middle of the pixel. Also from a place a little outside, as fingers at the edge report it.
    Vector3 ToPixels(float x, float y) const {
        // For a length of 1080 the result lies between 0.5 and 1079.5.
        auto limit = [](float value, int length) { return std::clamp(value, 0.5f, float(length) - 0.5f); };
        // SDL's y grows downward: of 1080 rows the top one, at 0.5, becomes 1079.5.
        return {limit(x, size.width), limit(float(size.height) - y, size.height), 0};
    }

    PixelSize size;
    float pixelsPerUnit = 1;
};

Vector3 MousePosition(Uint32 window, int x, int y) {
    WindowScale scale(SDL_GetWindowFromID(window));
    // The half leads to the middle of the unit and has to come before the scaling: with 2 pixels
    // per unit, x = 10 gives 21, the middle of pixels 20 and 21.
    return scale.ToPixels((float(x) + 0.5f) * scale.pixelsPerUnit, (float(y) + 0.5f) * scale.pixelsPerUnit);
}

constexpr std::pair<int, MouseButton> mouseButtons[] = {{SDL_BUTTON_LEFT, MouseButton::Left},
                                                        {SDL_BUTTON_RIGHT, MouseButton::Right},
                                                        {SDL_BUTTON_MIDDLE, MouseButton::Middle}};
/// Those that were let go while the window was away. SDL takes them for held, and of the next click it tells
/// only the end.
Uint32 missedReleases = 0;

// Motion, button and wheel events have their "which" at the same place, so reading it through
// motion serves for all three.
void HandleMouse(const SDL_Event& event) {
    // Fingers come as fingers.
    if (event.motion.which == SDL_TOUCH_MOUSEID) return;
    if (event.type == SDL_MOUSEMOTION) {
        Send(Kind::MouseMove, 0, 0, MousePosition(event.motion.windowID, event.motion.x, event.motion.y));
    } else if (event.type == SDL_MOUSEWHEEL) {
        // With flipped scrolling SDL reports both axes with the opposite sign; this turns them
        // back.
        float sign = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1.0f : 1.0f;
        Send(Kind::Wheel, 0, 0, {sign * event.wheel.preciseX, sign * event.wheel.preciseY, 0});
    } else {
        for (auto [button, control] : mouseButtons) {
            // Buttons that are not in the table match nothing and are dropped.
            if (button != event.button.button) continue;
            // Goes first, so that the press or release happens where the click was, even if no
            // motion was reported before it.
            Send(Kind::MouseMove, 0, 0, MousePosition(event.button.windowID, event.button.x, event.button.y));
            Uint32 mask = SDL_BUTTON(button);
            // After a missed release only the end of the next click arrives. The button then goes
            // down and up within this one event, and clearing its bit makes later clicks ordinary
            // again.
            if (event.type == SDL_MOUSEBUTTONDOWN || (missedReleases & mask))
                Send(Kind::MouseDown, 0, int(control));
            if (event.type == SDL_MOUSEBUTTONUP) Send(Kind::MouseUp, 0, int(control));
            missedReleases &= ~mask;
        }
    }
}

/// Fingers count from 0, whatever the system calls them.
std::vector<std::optional<SDL_FingerID>> fingers;

// Takes the place that the finger already has, else a free one, and adds a place only when there
// is neither. With fingers 0 and 1 down and 0 lifted, the next new finger is 0 again. The last
// event of a finger frees its place but still returns its number, which TouchUp needs.
int NumberOfFinger(SDL_FingerID id, bool isLast) {
    auto place = std::ranges::find(fingers, std::optional(id));
    if (place == fingers.end()) place = std::ranges::find(fingers, std::optional<SDL_FingerID>());
    // Inserting may move the whole list, so place has to take the new iterator.
    if (place == fingers.end()) place = fingers.insert(place, std::nullopt);
    *place = isLast ? std::nullopt : std::optional(id);
    return int(place - fingers.begin());
}

void HandleFinger(const SDL_TouchFingerEvent& event) {
    // A touch pad moves the mouse.
    SDL_TouchDeviceType type = SDL_GetTouchDeviceType(event.touchId);
    if (type == SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE || type == SDL_TOUCH_DEVICE_INDIRECT_RELATIVE) return;
    WindowScale scale(SDL_GetWindowFromID(event.windowID));
    Kind kind = event.type == SDL_FINGERDOWN ? Kind::TouchDown
                : event.type == SDL_FINGERUP ? Kind::TouchUp
                                             : Kind::TouchMove;
    // SDL gives fingers as parts of the window from 0 to 1, so the size in pixels is the factor
    // and pixelsPerUnit is not needed: 0.5 of 1920 is 960.
    Send(kind, NumberOfFinger(event.fingerId, kind == Kind::TouchUp), 0,
         scale.ToPixels(event.x * float(scale.size.width), event.y * float(scale.size.height)));
}

/// Keys belong to an input method while it has something to work on.
bool isComposing = false;

// An empty text means that the composition is over, which gives Backspace and Enter back to
// HandleKey().
void HandleComposition(const char* text, int first, int count) {
    isComposing = *text != 0;
    // Some methods do not say where they are: then it is the end.
    int length = int(SDL_utf8strlen(text));
    // Both numbers count characters, not bytes, and are kept inside the text. Of 4 characters,
    // first 3 and count 5 become 3 and 1; first -1 becomes 4, with a count of 0.
    first = first < 0 ? length : std::min(first, length);
    count = std::clamp(count, 0, length - first);
    Send(Kind::Composing, 0, 0, {float(first), float(count), 0}, text);
}

void HandleKey(const SDL_KeyboardEvent& event) {
    // Alt and the GUI key hold back presses only. A release still goes out, so a key that was
    // pressed before them does not stay down.
    bool isDown = event.type == SDL_KEYDOWN;
    SDL_Scancode code = event.keysym.scancode;
    // Scancodes below 256 are taken over as the Key of the same number. Of the higher ones only
    // the back button counts.
    Key key = code == SDL_SCANCODE_AC_BACK ? Key::Escape : code < 256 ? Key(code) : Key::None;
    if (Detail::NameOf(key).empty()) return;
    // Whatever else is pressed with these two is for the desktop.
    if (isDown && key < Key::LeftControl && (event.keysym.mod & (KMOD_ALT | KMOD_GUI))) return;
    // A repeat is no new press, but it goes on to the lines below, so that holding Backspace keeps
    // deleting.
    if (!event.repeat) Send(isDown ? Kind::KeyDown : Kind::KeyUp, 0, int(key));
    // The system writes only what can be seen.
    if (!isDown || !SDL_IsTextInputActive() || isComposing) return;
    if (key == Key::Backspace) Send(Kind::Typed, 0, 0, {}, "\b");
    if (key == Key::Enter || key == Key::KeypadEnter) Send(Kind::Typed, 0, 0, {}, "\n");
}

/// Names that players and icons go by, for controllers that report another one.
std::string NameOfGamepad(SDL_GameController* controller) {
    const char* reported = SDL_GameControllerName(controller);
    std::string name = reported ? reported : "Controller";
    // Keeps a name that already contains the family. For a PS4 type, "Wireless Controller" becomes
    // "DualShock (Wireless Controller)".
    auto make = [&](const char* family) {
        return name.find(family) == std::string::npos ? std::string(family) + " (" + name + ")" : name;
    };
    switch (SDL_GameControllerGetType(controller)) {
        case SDL_CONTROLLER_TYPE_PS3:
        case SDL_CONTROLLER_TYPE_PS4:
            return make("DualShock");
        case SDL_CONTROLLER_TYPE_PS5:
            return make("DualSense");
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
            return make("Switch");
        default:
            return name;
    }
}

void HandleGamepad(const SDL_Event& event) {
    switch (event.type) {
        case SDL_CONTROLLERDEVICEADDED:
            // Here "which" is a device index, while later events carry the instance id. The id
            // that is sent therefore comes from the opened controller. One that cannot be opened
            // is not announced.
            if (SDL_GameController* controller = SDL_GameControllerOpen(event.cdevice.which)) {
                int id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(controller));
                Send(Kind::GamepadConnect, id, 0, {}, NameOfGamepad(controller));
            }
            break;
        case SDL_CONTROLLERDEVICEREMOVED:
            SDL_GameControllerClose(SDL_GameControllerFromInstanceID(event.cdevice.which));
            Send(Kind::GamepadDisconnect, event.cdevice.which, 0);
            break;
        case SDL_CONTROLLERAXISMOTION: {
            // The axis reaches from -32768 to 32767, so its lowest value would come out slightly
            // below -1.
            float value = std::max(float(event.caxis.value) / 32767, -1.0f);
            // SDL reports a stick that is pulled down as positive; the sign is turned so that up
            // is positive.
            bool isUpward = event.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY ||
                            event.caxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
            if (event.caxis.axis <= SDL_CONTROLLER_AXIS_TRIGGERRIGHT)
                Send(Kind::GamepadMove, event.caxis.which, event.caxis.axis,
                     {isUpward ? -value : value, 0, 0});
            break;
        }
        // Handle() passes on nothing else than button down and button up here. Buttons outside the
        // table send nothing.
        default: {
            constexpr std::pair<int, GamepadButton> buttons[] = {
                {SDL_CONTROLLER_BUTTON_A, GamepadButton::A},
                {SDL_CONTROLLER_BUTTON_B, GamepadButton::B},
                {SDL_CONTROLLER_BUTTON_X, GamepadButton::X},
                {SDL_CONTROLLER_BUTTON_Y, GamepadButton::Y},
                {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, GamepadButton::LeftShoulder},
                {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, GamepadButton::RightShoulder},
                {SDL_CONTROLLER_BUTTON_LEFTSTICK, GamepadButton::LeftStickPress},
                {SDL_CONTROLLER_BUTTON_RIGHTSTICK, GamepadButton::RightStickPress},
                {SDL_CONTROLLER_BUTTON_BACK, GamepadButton::Select},
                {SDL_CONTROLLER_BUTTON_START, GamepadButton::Start},
                {SDL_CONTROLLER_BUTTON_DPAD_UP, GamepadButton::Up},
                {SDL_CONTROLLER_BUTTON_DPAD_DOWN, GamepadButton::Down},
                {SDL_CONTROLLER_BUTTON_DPAD_LEFT, GamepadButton::Left},
                {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, GamepadButton::Right},
            };
            for (auto [button, control] : buttons)
                if (button == event.cbutton.button)
                    Send(event.type == SDL_CONTROLLERBUTTONDOWN ? Kind::GamepadDown : Kind::GamepadUp,
                         event.cbutton.which, int(control));
        }
    }
}

void HandleSensor(const SDL_SensorEvent& event) {
    // Measured along the device, wanted along the picture.
    float x = event.data[0], y = event.data[1];
    // On its side the device's axes change places: data of (3, 5) becomes (-5, 3) in LandscapeLeft
    // and (5, -3) in LandscapeRight.
    switch (Device::Current().GetOrientation()) {
        case Orientation::Portrait:
            break;
        case Orientation::PortraitUpsideDown:
            x = -event.data[0], y = -event.data[1];
            break;
        case Orientation::LandscapeLeft:
            x = -event.data[1], y = event.data[0];
            break;
        case Orientation::LandscapeRight:
            x = event.data[1], y = -event.data[0];
            break;
    }
    // The third axis stands upright on the screen and is the same in each orientation. At rest
    // with the screen up it measures about 9.8, which the division by negative gravity turns into
    // -1.
    Vector3 value{x, y, event.data[2]};
    SDL_SensorType type = SDL_SensorGetType(SDL_SensorFromInstanceID(event.which));
    if (type == SDL_SENSOR_GYRO) Send(Kind::Turn, 0, 0, value * Degrees(1));
    // The system tells what holds the device up against gravity.
    if (type == SDL_SENSOR_ACCEL) Send(Kind::Acceleration, 0, 0, value / -SDL_STANDARD_GRAVITY);
}

/// A mouse that stands still is at another place of a window that has grown or moved.
void FindMouse(Uint32 window) {
    int x = 0, y = 0;
    SDL_GetMouseState(&x, &y);
    // Others do not tell where the window is.
    if (std::string_view(SDL_GetCurrentVideoDriver()) == "x11") {
        // The place in the window is the global one less the window's corner: 500 on the desktop
        // is 300 in a window that begins at 200.
        int left = 0, top = 0;
        SDL_GetGlobalMouseState(&x, &y);
        SDL_GetWindowPosition(SDL_GetWindowFromID(window), &left, &top);
        x -= left, y -= top;
    }
    Send(Kind::MouseMove, 0, 0, MousePosition(window, x, y));
}

void HandleWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_MOVED:
            FindMouse(event.windowID);
            break;
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            // The size has changed under the mouse as well, so its place is sent before
            // Application hears of the resize.
            FindMouse(event.windowID);
            [[fallthrough]];
        case SDL_WINDOWEVENT_DISPLAY_CHANGED:
            Application::TellResize();
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            // Held according to SDL, but not according to the system. If SDL has left and right (1
            // + 4) and the system only left (1), the 4 of the right button remains for
            // HandleMouse().
            missedReleases = SDL_GetMouseState(nullptr, nullptr) & ~SDL_GetGlobalMouseState(nullptr, nullptr);
            Application::SetFocus(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // What is let go while another window has the focus may not be told here, so nothing
            // stays held.
            Send(Kind::ReleaseAll, 0, 0);
            Application::SetFocus(false);
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
            Application::SetPaused(true);
            break;
        case SDL_WINDOWEVENT_RESTORED:
        // A minimized window may come back maximized, so both end the pause.
        case SDL_WINDOWEVENT_MAXIMIZED:
            Application::SetPaused(false);
            break;
    }
}

// Event types without a case are ignored.
void Handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
        case SDL_APP_TERMINATING:
            return Application::RequestQuit();
        case SDL_APP_WILLENTERBACKGROUND:
            return Application::SetPaused(true);
        case SDL_APP_DIDENTERFOREGROUND:
            return Application::SetPaused(false);
        case SDL_WINDOWEVENT:
            return HandleWindow(event.window);
        case SDL_MOUSEMOTION:
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_MOUSEWHEEL:
            return HandleMouse(event);
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION:
            return HandleFinger(event.tfinger);
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return HandleKey(event.key);
        case SDL_TEXTINPUT:
            // With the right Alt key, many keyboards write "@".
            if (SDL_GetModState() & (KMOD_LALT | KMOD_GUI)) return;
            return Send(Kind::Typed, 0, 0, {}, event.text.text);
        case SDL_TEXTEDITING:
            return HandleComposition(event.edit.text, event.edit.start, event.edit.length);
        case SDL_TEXTEDITING_EXT:
            HandleComposition(event.editExt.text, event.editExt.start, event.editExt.length);
            // The receiver of an extended event has to free its text. That can happen now, as
            // Send() was given a std::string copy.
            return SDL_free(event.editExt.text);
        case SDL_CONTROLLERDEVICEADDED:
        case SDL_CONTROLLERDEVICEREMOVED:
        case SDL_CONTROLLERAXISMOTION:
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            return HandleGamepad(event);
        case SDL_SENSORUPDATE:
            return HandleSensor(event.sensor);
    }
}

// Opened by SetMotionEnabled(), and kept because SDL sends updates only for sensors that are open.
std::vector<SDL_Sensor*> sensors;

/// What the window does not bring by itself.
void StartDevices() {
    // Makes the Android back button arrive as a key, which HandleKey() turns into Escape, instead
    // of leaving the program.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    // Neither kind may imitate the other, or one press would come in twice, as a finger and as a
    // click.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Otherwise texts that are being composed end after ten letters.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // Controllers that are already plugged in are reported as added after this, so there is no
    // need to look for them.
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        Log::Error(std::string("Gamepads do not work: ") + SDL_GetError());
    // If this fails there is just no motion: HasGyroscope() and SetMotionEnabled() ask for the
    // subsystem themselves.
    SDL_InitSubSystem(SDL_INIT_SENSOR);
    // Keys are for playing until the player writes.
    SDL_StopTextInput();
}

void StopDevices() {
    sensors.clear();  // The system closes them.
    fingers.clear();
    // Without a window Poll() fetches no more events, so SDL's own reports of removed controllers
    // would not get through.
    for (const auto& gamepad : Input::Gamepads()) Send(Kind::GamepadDisconnect, gamepad->Id(), 0);
    Send(Kind::ReleaseAll, 0, 0);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_SENSOR);
}

}  // namespace

void SystemEvents::Poll() {
    static bool hadWindow = false;
    bool hasWindow = SDL_WasInit(SDL_INIT_VIDEO);
    // The exchange stores the new state and yields the old one, so devices start or stop once per
    // change and not in each frame.
    if (std::exchange(hadWindow, hasWindow) != hasWindow) hasWindow ? StartDevices() : StopDevices();
    for (SDL_Event event; hasWindow && SDL_PollEvent(&event);) Handle(event);
}

void SystemEvents::Rest() {
    if (!Application::CanRest()) return;
    Clock::SetStopped(true);
    // What nobody sees keeps no display bright.
    bool keepsAwake = !SDL_IsScreenSaverEnabled();
    // The screen saver's state was read before this line changes it, so that it can be put back
    // after the wait.
    Device::Current().SetMaySleep(true);
    // Polling goes on during the rest, as the events that may end it, such as a regained focus,
    // reach Application that way. CanRest() is asked again after each Poll(), about 20 times a
    // second.
    for (; Application::CanRest(); Poll()) Clock::Current().Sleep(0.05);
    if (keepsAwake) Device::Current().SetMaySleep(false);
    Clock::SetStopped(false);
}

void SystemEvents::BeginTyping(const Rect& where) {
    // Comes first, so that the input method already knows the place when it starts.
    MoveTyping(where);
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
}

void SystemEvents::MoveTyping(const Rect& where) {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    // Null when no window has the focus; then the screen size and one pixel per unit are used.
    WindowScale scale(SDL_GetKeyboardFocus());
    auto toUnits = [&](float pixels) { return int(pixels / scale.pixelsPerUnit); };
    // The way back from ToPixels(): SDL wants the upper edge, counted from the top. With 1080
    // pixels at 2 per unit, an upper edge at y = 200 becomes (1080 - 200) / 2 = 440.
    SDL_Rect place{toUnits(where.x), toUnits(float(scale.size.height) - where.Max().y), toUnits(where.width),
                   toUnits(where.height)};
    SDL_SetTextInputRect(&place);
}

void SystemEvents::EndTyping() {
    // Typing can end in the middle of a composition. If the flag stayed, Backspace and Enter would
    // write nothing the next time.
    isComposing = false;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
}

bool SystemEvents::HasGyroscope() {
    if (!SDL_WasInit(SDL_INIT_SENSOR)) return false;
    // Asks by device index, which works without opening a sensor.
    for (int i = 0; i < SDL_NumSensors(); i++)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) return true;
    return false;
}

void SystemEvents::SetMotionEnabled(bool enabled) {
    // Closes the earlier ones first, so that enabling twice does not open a sensor twice.
    for (SDL_Sensor* sensor : std::exchange(sensors, {})) SDL_SensorClose(sensor);
    if (!enabled || !SDL_WasInit(SDL_INIT_SENSOR)) return;
    for (int i = 0; i < SDL_NumSensors(); i++) {
        SDL_SensorType type = SDL_SensorGetDeviceType(i);
        if (type != SDL_SENSOR_GYRO && type != SDL_SENSOR_ACCEL) continue;
        if (SDL_Sensor* sensor = SDL_SensorOpen(i)) sensors.push_back(sensor);
    }
}

}  // namespace Engine
