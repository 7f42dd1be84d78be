#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <vector>

#include "HomeFolder.h"
#include "KitBuilder.h"
#include "Player.h"
#include "engine/base/Jobs.h"
#include "engine/base/tests/Allocations.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "game/common/tutorials/TutorialButton.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/input/touch/ClickableUtil.h"

using namespace Engine;
using Zelk::SceneTransitionManager;
namespace RandExt = Zelk::RandExt;

namespace {

double NumberOr(double usual, const char* variable) {
    const char* value = std::getenv(variable);
    return value ? std::atof(value) : usual;
}

/// Somebody who presses whatever there is, as small children and testers do, and does several things at once.
/// tools/play lets him play for an hour. The same seed plays the same way.
class RandomPlayTest : public testing::Test {
protected:
    static std::string Where() {
        auto scene = SceneTransitionManager::Instance()->GetCurrentSceneInfo();
        return scene ? scene->sceneName.substr(scene->sceneName.find_last_of(":@") + 1) : "";
    }
    static bool IsChanging() {
        return SceneTransitionManager::Instance()->IsTransitionNow() || Zelk::SceneLoader::IsLoading();
    }
    void Tell(const std::string& action) const {
        std::printf("%8.2f %s: %s\n", Time::UnscaledNow(), Where().c_str(), action.c_str());
        std::fflush(stdout);  // It may be the last one.
    }
    int Number(int from, int to) { return RandExt::Range(random, from, to + 1); }
    bool IsLucky(float chance) { return RandExt::NextFloat(random) < chance; }

    // What he does.

    Vector2 SomePoint() {
        PixelSize screen = Device::Current().ScreenSize();
        return {float(Number(0, screen.width - 1)), float(Number(0, screen.height - 1))};
    }
    /// On something that can be touched, and rather on what he has not touched yet.
    Vector2 SomeThing() {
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
        return Zelk::ClickableUtil::FindClickablePoint(thing).value_or(SomePoint());
    }
    void Begin(const std::string& name, Task<> action) {
        Tell(name);
        actions.push_back(std::move(action));
    }

    void Tap() { Begin("taps", InputPlayer::Tap(SomeThing(), Number(1, 8))); }
    void TapAnywhere() { Begin("taps anywhere", InputPlayer::Tap(SomePoint(), Number(1, 8))); }
    void TapTwice() {
        Vector2 point = SomeThing();
        Begin("taps twice", InputPlayer::Tap(point));
        player.Wait(Number(1, 6));
        actions.push_back(InputPlayer::Tap(point));
    }
    void Hold() { Begin("holds", InputPlayer::Tap(SomeThing(), Number(30, 150))); }
    void Drag() { Begin("drags", InputPlayer::Drag(SomeThing(), SomePoint(), Number(2, 40))); }
    void DragAnywhere() {
        Begin("drags anywhere", InputPlayer::Drag(SomePoint(), SomePoint(), Number(2, 40)));
    }
    /// Up first, as toys come out of their trays.
    void PullOut() {
        Vector2 from = SomeThing();
        auto pull = [](Vector2 from, Vector2 to, int frames) -> Task<> {
            constexpr int finger = 9;
            auto send = [](InputEvent::Kind kind, Vector2 at) {
                Input::Send({kind, finger, 0, {at.x, at.y, 0}});
            };
            Vector2 above = from + Vector2{0, 90};
            send(InputEvent::Kind::TouchDown, from);
            for (int i = 1; i <= 2 * frames; i++) {
                co_await WaitFrames(1);
                send(InputEvent::Kind::TouchMove, i <= frames
                                                      ? Mix(from, above, float(i) / float(frames))
                                                      : Mix(above, to, float(i - frames) / float(frames)));
            }
            co_await WaitFrames(20);
            send(InputEvent::Kind::TouchUp, to);
            co_await WaitFrames(2);
        };
        Begin("pulls out", pull(from, SomePoint(), Number(5, 12)));
    }
    void Pinch() {
        Begin("pinches", InputPlayer::Drag(SomePoint(), SomePoint(), Number(5, 40)));
        actions.push_back(InputPlayer::Drag(SomePoint(), SomePoint(), Number(5, 40)));
    }
    void TurnWheel() {
        Vector2 point = SomePoint();
        Tell("turns the wheel");
        Input::Send({InputEvent::Kind::MouseMove, 0, 0, {point.x, point.y, 0}});
        Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, float(Number(-3, 3)), 0}});
        player.Wait(2);
    }
    /// A key or a button of the gamepad, with its name.
    template <class Control>
    auto Any() {
        const auto& names = enumerationNames<Control>.names;
        return *(names.begin() + Number(0, int(names.size()) - 1));
    }
    void PressKey() {
        auto [name, key] = Any<Key>();
        Begin("presses key " + std::string(name), InputPlayer::Press(key, Number(1, 20)));
    }
    void PressGamepad() {
        for (int i = Number(1, 6); i > 0; i--) {
            auto [name, button] = Any<GamepadButton>();
            Begin("presses button " + std::string(name), InputPlayer::Press(button, Number(1, 10)));
            player.Wait(Number(1, 20));
        }
    }
    void MoveStick() {
        Vector2 way{float(Number(-1, 1)), float(Number(-1, 1))};
        Begin("moves a stick", IsLucky(0.5f) ? InputPlayer::MoveLeftStick(way, Number(5, 60))
                                             : InputPlayer::MoveRightStick(way, Number(5, 60)));
    }
    void Unplug() {
        if (!Input::CurrentGamepad()) return;
        Tell("unplugs the gamepad");
        Input::Send({InputEvent::Kind::GamepadDisconnect, Input::CurrentGamepad()->Id()});
    }
    void TurnBack() { Begin("turns back", InputPlayer::Press(Key::Escape)); }
    void SlideBack() {
        PixelSize screen = Device::Current().ScreenSize();
        float height = SomePoint().y;
        Begin("slides back",
              InputPlayer::Drag({1, height}, {float(screen.width) * 0.8f, height}, Number(5, 30)));
    }
    /// Skilfully, some one after the other.
    void PlaceParts() {
        for (int i = Number(1, 12); i > 0; i--) {
            KitBuilder::Card card = builder.Choose(true);
            if (!card || !Zelk::ClickableUtil::FindClickablePoint(card)) return;
            Tell("places a part");
            builder.Carry(card);
            builder.LetGo(Number(2, 60));
        }
    }
    void LookAway() {
        Tell("looks at something else");
        Application::SetPaused(true);
        player.Wait(3);
        Application::SetPaused(false);
    }
    void ResizeWindow() {
        constexpr PixelSize sizes[] = {usual, usual, {640, 288}, {400, 300}};
        Tell("resizes the window");
        Device::Current().SetResolution(RandExt::Choose(random, sizes), false);
    }

    void DoSomething() {
        struct Habit {
            float frequency;
            void (RandomPlayTest::*action)();
        };
        static constexpr Habit habits[] = {
            {40, &RandomPlayTest::Tap},         {5, &RandomPlayTest::TapAnywhere},
            {3, &RandomPlayTest::TapTwice},     {3, &RandomPlayTest::Hold},
            {6, &RandomPlayTest::Drag},         {4, &RandomPlayTest::DragAnywhere},
            {8, &RandomPlayTest::PullOut},      {4, &RandomPlayTest::Pinch},
            {2, &RandomPlayTest::TurnWheel},    {2, &RandomPlayTest::PressKey},
            {5, &RandomPlayTest::PressGamepad}, {3, &RandomPlayTest::MoveStick},
            {2, &RandomPlayTest::Unplug},       {4, &RandomPlayTest::TurnBack},
            {1, &RandomPlayTest::SlideBack},    {10, &RandomPlayTest::PlaceParts},
            {1, &RandomPlayTest::LookAway},     {1, &RandomPlayTest::ResizeWindow}};
        Habit habit = RandExt::Choose(random, habits, [](const Habit& each) { return each.frequency; });
        (this->*habit.action)();
        if (IsLucky(patience) || actions.size() > 6) FinishActions();
        player.Wait(IsLucky(0.05f) ? Number(100, 400) : Number(0, int(40 * patience)));
        if (IsLucky(patience)) WaitForScreen();
    }
    void FinishActions() {
        player.WaitUntil("the end of what he does",
                         [&] { return std::ranges::all_of(actions, &Task<>::IsDone); });
        actions.clear();
    }
    void WaitForScreen() {
        player.WaitUntil("the screen", [] { return !IsChanging(); });
    }

    // What must always be possible.

    void GoHome() {
        FinishActions();
        for (int i = 0; i < 60 && !HasFailure(); i++) {
            WaitForScreen();
            if (Where() == "Home" && !player.TryFind("OKButton") && !player.TryFind("TutorialDialog")) return;
            GoBack();
            player.WaitSeconds(1);
        }
        if (HasFailure()) return;
        player.Look("Stuck");
        std::string things;
        for (const Ref<SceneObject>& thing : Zelk::ClickableUtil::FindClickableObjects(true))
            things += " " + thing->Name();
        ADD_FAILURE() << "There is no way home from " << Where() << ", where he can touch" << things;
    }
    void GoBack() {
        // Where back means no, or leads nowhere.
        std::vector<std::string_view> onward{"StartButton", "OKButton"};
        if (player.TryFind("TutorialDialog")) onward = {"NextButton", "FinishButton"};
        for (const Ref<SceneObject>& thing : Zelk::ClickableUtil::FindClickableObjects(true))
            if (std::ranges::find(onward, thing->Name()) != onward.end()) {
                Tell("taps " + thing->Name());
                return player.Do(InputPlayer::Tap(*Zelk::ClickableUtil::FindClickablePoint(thing), 3));
            }
        Tell("turns back");
        player.Press(Key::Escape);
    }
    /// The settings need as much each time, wherever he was before.
    void CheckWhatIsInUse() {
        Device::Current().SetResolution(usual, false);
        player.Wait(5);
        WaitForScreen();
        player.Tap("GotoOptionButton");
        player.WaitUntil("the settings", [] { return Where() == "Option" && !IsChanging(); });
        player.WaitSeconds(1);
        EXPECT_EQ(Time::Scale(), 1);
        int objects = CountObjects();
        double megabytes = double(Allocations::InUse()) / 1e6;
        Tell(std::to_string(objects) + " objects, " + std::to_string(int(megabytes)) + " MB");
        if (!firstObjects) {
            firstObjects = objects;
            firstMegabytes = megabytes;
        }
        EXPECT_LT(objects, firstObjects + 2000);
        EXPECT_LT(megabytes, firstMegabytes + 150);
        GoHome();
    }

    static constexpr PixelSize usual{480, 270};
    TemporaryDataFolder data;
    HomeFolder home;
    Player player{"InitializeScene", usual};
    KitBuilder builder{player};
    Zelk::Xor128 random{std::int32_t(NumberOr(1, "PLAY_SEED"))};
    /// How often he waits for what he has begun, and for what comes then.
    float patience = 1;
    std::vector<Task<>> actions;
    std::map<std::string, int> touched;
    int firstObjects = 0;
    double firstMegabytes = 0;
};

TEST_F(RandomPlayTest, NeitherFailsNorGrowsNorGetsStuck) {
    // What is read beside the game comes in the same frame each time.
    Subscription steady = Zelk::ApplicationUtil::OnEarlyUpdate().Subscribe([] { FinishJobs(); });
    Zelk::Xor128::Instance().SetSeed(std::int32_t(random.NextUInt()));
    TutorialButton::SetOpensByItself(true);
    player.DrawSeldom();
    double end = NumberOr(1, "PLAY_MINUTES") * 60;
    player.WaitSeconds(9);  // The logo.
    player.WaitUntil("the title", [&] { return player.Sees("StartButton") && !IsChanging(); });
    GoHome();
    CheckWhatIsInUse();
    while (Time::UnscaledNow() < end && !HasFailure()) {
        patience = RandExt::NextFloat(random);
        for (int i = Number(10, 150); i > 0 && !HasFailure(); i--) DoSomething();
        if (!HasFailure()) GoHome();
        if (!HasFailure()) CheckWhatIsInUse();
    }
}

}  // namespace
