/*
 * Drives the game with weighted random input. DoSomething picks a habit, and most habits start an
 * input task that Begin keeps in actions, so several gestures can overlap while frames go by.
 * FinishActions waits for those tasks and drops them; GoHome does so first, then steps back screen
 * by screen until home is free of dialogs. Choices are drawn from the shared generator random, so
 * an added or removed draw changes everything that follows.
 */
#include "RandomPlayer.h"

#include <algorithm>
#include <cstdio>

#include "engine/base/Jobs.h"
#include "engine/device/Application.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/input/touch/ClickableUtil.h"

using namespace Engine;
using Zelk::SceneTransitionManager;
namespace RandExt = Zelk::RandExt;

// Jobs are finished at every early update. The generator of Zelk gets its seed from random, so it
// follows from the same sequence as the player's choices.
RandomPlayer::RandomPlayer()
    : steady(Zelk::ApplicationUtil::OnEarlyUpdate().Subscribe([] { FinishJobs(); })) {
    Zelk::Xor128::Instance().SetSeed(std::int32_t(random.NextUInt()));
    player.DrawSeldom();
    player.WaitSeconds(9);  // The logo.
    player.WaitUntil("the title", [&] { return player.Sees("StartButton") && !IsChanging(); });
    GoHome();
}

// PLAY_MINUTES=5 gives 300 seconds; unset, it is 60. Text that is no number reads as 0 and ends
// the play at once.
bool RandomPlayer::GoesOn() {
    return Time::UnscaledNow() < 60 * NumberOr(1, "PLAY_MINUTES") && !HasFailure();
}

double RandomPlayer::NumberOr(double usual, const char* variable) {
    const char* value = std::getenv(variable);
    return value ? std::atof(value) : usual;
}

// Keeps what follows the last ':' or '@', so "a:b@Home" gives "Home". Without either, npos + 1
// wraps to 0 and the whole name stays. With no current scene the result is empty.
std::string RandomPlayer::Where() {
    auto scene = SceneTransitionManager::Instance()->GetCurrentSceneInfo();
    return scene ? scene->sceneName.substr(scene->sceneName.find_last_of(":@") + 1) : "";
}

bool RandomPlayer::IsChanging() {
    return SceneTransitionManager::Instance()->IsTransitionNow() || Zelk::SceneLoader::IsLoading();
}

// Both ends are included, hence the + 1: Number(1, 8) can give 8.
int RandomPlayer::Number(int from, int to) { return RandExt::Range(random, from, to + 1); }

bool RandomPlayer::IsLucky(float chance) { return RandExt::NextFloat(random) < chance; }

void RandomPlayer::Tell(const std::string& action) const {
    std::printf("%8.2f %s: %s\n", Time::UnscaledNow(), Where().c_str(), action.c_str());
    std::fflush(stdout);  // It may be the last one.
}

Vector2 RandomPlayer::SomePoint() {
    PixelSize screen = Device::Current().ScreenSize();
    return {float(Number(0, screen.width - 1)), float(Number(0, screen.height - 1))};
}

// Favours what has been touched least on this screen. Of one draw and three more, the lowest count
// wins and a tie keeps the earlier: counts 5, 2, 2, 0 end at the last. Counts are kept by screen
// and name, so things of the same name share one.
Vector2 RandomPlayer::SomeThing() {
    const std::vector<Ref<SceneObject>>& things = Zelk::ClickableUtil::FindClickableObjects(true);
    if (things.empty()) return SomePoint();
    auto count = [this](const Ref<SceneObject>& thing) -> int& {
        return touched[Where() + "/" + thing->Name()];
    };
    Ref<SceneObject> thing = RandExt::Choose(random, things);
    for (int i = 0; i < 3; i++)
        if (Ref<SceneObject> other = RandExt::Choose(random, things); count(other) < count(thing))
            thing = other;
    count(thing)++;
    Tell("at " + thing->Name());
    // The fallback is evaluated even when a point is found, so two numbers are drawn either way.
    return Zelk::ClickableUtil::FindClickablePoint(thing).value_or(SomePoint());
}

// Returns without waiting for the action; the task stays in actions until FinishActions.
void RandomPlayer::Begin(const std::string& name, Task<> action) {
    Tell(name);
    actions.push_back(std::move(action));
}

void RandomPlayer::Tap() { Begin("taps", InputPlayer::Tap(SomeThing(), Number(1, 8))); }

void RandomPlayer::TapAnywhere() { Begin("taps anywhere", InputPlayer::Tap(SomePoint(), Number(1, 8))); }

void RandomPlayer::TapTwice() {
    // Kept for both taps, as a second SomeThing() could choose something else.
    Vector2 point = SomeThing();
    Begin("taps twice", InputPlayer::Tap(point));
    player.Wait(Number(1, 6));
    actions.push_back(InputPlayer::Tap(point));
}

void RandomPlayer::Hold() { Begin("holds", InputPlayer::Tap(SomeThing(), Number(30, 150))); }

void RandomPlayer::Drag() { Begin("drags", InputPlayer::Drag(SomeThing(), SomePoint(), Number(2, 40))); }

void RandomPlayer::DragAnywhere() {
    Begin("drags anywhere", InputPlayer::Drag(SomePoint(), SomePoint(), Number(2, 40)));
}

void RandomPlayer::PullOut() {
    Vector2 from = SomeThing();
    // The lambda must capture nothing: it is gone once PullOut returns, while the coroutine runs
    // on with its own copies of the parameters.
    auto pull = [](Vector2 from, Vector2 to, int frames) -> Task<> {
        constexpr int finger = 9;
        auto send = [](InputEvent::Kind kind, Vector2 at) {
            Input::Send({kind, finger, 0, {at.x, at.y, 0}});
        };
        // The finger goes up 90 first, then across to the target. With frames = 5, steps 1 to 5
        // climb and 6 to 10 cross, the last landing exactly on the target.
        Vector2 above = from + Vector2{0, 90};
        send(InputEvent::Kind::TouchDown, from);
        for (int i = 1; i <= 2 * frames; i++) {
            co_await WaitFrames(1);
            send(InputEvent::Kind::TouchMove, i <= frames
                                                  ? Mix(from, above, float(i) / float(frames))
                                                  : Mix(above, to, float(i - frames) / float(frames)));
        }
        // The finger rests at the target before it lets go.
        co_await WaitFrames(20);
        send(InputEvent::Kind::TouchUp, to);
        co_await WaitFrames(2);
    };
    Begin("pulls out", pull(from, SomePoint(), Number(5, 12)));
}

void RandomPlayer::Pinch() {
    Begin("pinches", InputPlayer::Drag(SomePoint(), SomePoint(), Number(5, 40)));
    // Started without waiting for the first drag, so two fingers move at once.
    actions.push_back(InputPlayer::Drag(SomePoint(), SomePoint(), Number(5, 40)));
}

void RandomPlayer::TurnWheel() {
    Vector2 point = SomePoint();
    Tell("turns the wheel");
    // The wheel event carries no position, so the mouse has to be moved there first.
    Input::Send({InputEvent::Kind::MouseMove, 0, 0, {point.x, point.y, 0}});
    Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, float(Number(-3, 3)), 0}});
    player.Wait(2);
}

template <class Control>
auto RandomPlayer::Any() {
    // The table must not be empty, or the range would run from 0 to -1.
    const auto& names = enumerationNames<Control>.names;
    return *(names.begin() + Number(0, int(names.size()) - 1));
}

void RandomPlayer::PressKey() {
    auto [name, key] = Any<Key>();
    Begin("presses key " + std::string(name), InputPlayer::Press(key, Number(1, 20)));
}

void RandomPlayer::PressGamepad() {
    for (int i = Number(1, 6); i > 0; i--) {
        auto [name, button] = Any<GamepadButton>();
        Begin("presses button " + std::string(name), InputPlayer::Press(button, Number(1, 10)));
        // A press can last longer than this wait, so buttons may overlap.
        player.Wait(Number(1, 20));
    }
}

void RandomPlayer::MoveStick() {
    // One of the nine combinations is the centre, which leaves the stick at rest.
    Vector2 way{float(Number(-1, 1)), float(Number(-1, 1))};
    Begin("moves a stick", IsLucky(0.5f) ? InputPlayer::MoveLeftStick(way, Number(5, 60))
                                         : InputPlayer::MoveRightStick(way, Number(5, 60)));
}

void RandomPlayer::Unplug() {
    if (!Input::CurrentGamepad()) return;
    Tell("unplugs the gamepad");
    Input::Send({InputEvent::Kind::GamepadDisconnect, Input::CurrentGamepad()->Id()});
}

void RandomPlayer::TurnBack() { Begin("turns back", InputPlayer::Press(Key::Escape)); }

void RandomPlayer::SlideBack() {
    PixelSize screen = Device::Current().ScreenSize();
    float height = SomePoint().y;
    // Runs level from the left edge to 80% of the width: 1 to 800 on a screen 1000 wide.
    Begin("slides back", InputPlayer::Drag({1, height}, {float(screen.width) * 0.8f, height}, Number(5, 30)));
}

void RandomPlayer::PlaceParts() {
    for (int i = Number(1, 12); i > 0; i--) {
        KitBuilder::Card card = builder.Choose(true);
        // The empty card must be ruled out before its point is looked up. A card that can't be
        // reached ends the whole series.
        if (!card || !Zelk::ClickableUtil::FindClickablePoint(card)) return;
        Tell("places a part");
        builder.Carry(card);
        builder.LetGo(Number(2, 60));
    }
}

void RandomPlayer::LookAway() {
    Tell("looks at something else");
    Application::SetPaused(true);
    player.Wait(3);
    Application::SetPaused(false);
}

void RandomPlayer::ResizeWindow() {
    // The usual size is listed twice to make it likelier than the others.
    constexpr PixelSize sizes[] = {usual, usual, {640, 288}, {400, 300}};
    Tell("resizes the window");
    Device::Current().SetResolution(RandExt::Choose(random, sizes), false);
}

void RandomPlayer::DoSomething() {
    struct Habit {
        float frequency;
        void (RandomPlayer::*action)();
    };
    // Frequencies are relative and needn't add up to 100. They now sum to 104, so Tap comes up
    // about 38% of the time.
    static constexpr Habit habits[] = {
        {40, &RandomPlayer::Tap},        {5, &RandomPlayer::TapAnywhere},  {3, &RandomPlayer::TapTwice},
        {3, &RandomPlayer::Hold},        {6, &RandomPlayer::Drag},         {4, &RandomPlayer::DragAnywhere},
        {8, &RandomPlayer::PullOut},     {4, &RandomPlayer::Pinch},        {2, &RandomPlayer::TurnWheel},
        {2, &RandomPlayer::PressKey},    {5, &RandomPlayer::PressGamepad}, {3, &RandomPlayer::MoveStick},
        {2, &RandomPlayer::Unplug},      {4, &RandomPlayer::TurnBack},     {1, &RandomPlayer::SlideBack},
        {10, &RandomPlayer::PlaceParts}, {1, &RandomPlayer::LookAway},     {1, &RandomPlayer::ResizeWindow}};
    Habit habit = RandExt::Choose(random, habits, [](const Habit& each) { return each.frequency; });
    (this->*habit.action)();
    // Higher patience means finishing gestures more often and pausing longer: at 0.5 the usual
    // pause is 0 to 20. Above six tasks he always waits, so they can't pile up.
    if (IsLucky(patience) || actions.size() > 6) FinishActions();
    player.Wait(IsLucky(0.05f) ? Number(100, 400) : Number(0, int(40 * patience)));
    if (IsLucky(patience)) WaitForScreen();
}

// With no actions the condition holds at once. The tasks are cleared only after the wait, since
// they own the running gestures.
void RandomPlayer::FinishActions() {
    player.WaitUntil("the end of what he does",
                     [&] { return std::ranges::all_of(actions, &Task<>::IsDone); });
    actions.clear();
}

void RandomPlayer::WaitForScreen() {
    player.WaitUntil("the screen", [] { return !IsChanging(); });
}

// Gestures end first, so that none disturbs the way back. Each of up to 60 steps lets the screen
// settle, checks for home and otherwise goes back once.
void RandomPlayer::GoHome() {
    FinishActions();
    for (int i = 0; i < 60 && !HasFailure(); i++) {
        WaitForScreen();
        // Home with a dialog on top doesn't count, as it would catch the next taps.
        if (Where() == "Home" && !player.TryFind("OKButton") && !player.TryFind("TutorialDialog")) return;
        GoBack();
        player.WaitSeconds(1);
    }
    // An earlier failure is enough; being stuck would only be its consequence.
    if (HasFailure()) return;
    player.Look("Stuck");
    std::string things;
    for (const Ref<SceneObject>& thing : Zelk::ClickableUtil::FindClickableObjects(true))
        things += " " + thing->Name();
    ADD_FAILURE() << "There is no way home from " << Where() << ", where he can touch" << things;
}

// Taps the first clickable thing whose name leads onward and otherwise presses Escape. During a
// tutorial dialog only NextButton counts.
void RandomPlayer::GoBack() {
    // Where back means no, or leads nowhere.
    std::vector<std::string_view> onward{"StartButton", "OKButton"};
    if (player.TryFind("TutorialDialog")) onward = {"NextButton"};
    for (const Ref<SceneObject>& thing : Zelk::ClickableUtil::FindClickableObjects(true))
        if (std::ranges::find(onward, thing->Name()) != onward.end()) {
            Tell("taps " + thing->Name());
            return player.Do(InputPlayer::Tap(*Zelk::ClickableUtil::FindClickablePoint(thing), 3));
        }
    Tell("turns back");
    player.Press(Key::Escape);
}
