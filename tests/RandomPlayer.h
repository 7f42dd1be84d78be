#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "HomeFolder.h"
#include "KitBuilder.h"
#include "Player.h"
#include "engine/base/Stream.h"
#include "engine/device/TemporaryDataFolder.h"
#include "zelk/core/numbers/Xor128.h"

/// Somebody who presses whatever there is, as small children and testers do, and does several things at once:
/// the fixture of tests that play at random, which begin at home. tools/play lets them play for an hour. The
/// same seed plays the same way.
class RandomPlayer : public testing::Test {
protected:
    RandomPlayer();
    /// There is time for more.
    static bool GoesOn();

    static std::string Where();
    static bool IsChanging();
    void Tell(const std::string& action) const;
    int Number(int from, int to);
    bool IsLucky(float chance);

    // What he does.

    Engine::Vector2 SomePoint();
    /// On something that can be touched, and rather on what he has not touched yet.
    Engine::Vector2 SomeThing();
    void Begin(const std::string& name, Engine::Task<> action);

    void Tap();
    void TapAnywhere();
    void TapTwice();
    void Hold();
    void Drag();
    void DragAnywhere();
    /// Up first, as toys come out of their trays.
    void PullOut();
    void Pinch();
    void TurnWheel();
    void PressKey();
    void PressGamepad();
    void MoveStick();
    void Unplug();
    void TurnBack();
    void SlideBack();
    /// Skilfully, some one after the other.
    void PlaceParts();
    void LookAway();
    void ResizeWindow();
    /// Any of these.
    void DoSomething();
    void FinishActions();
    void WaitForScreen();

    // What must always be possible.

    void GoHome();
    void GoBack();

private:
    static double NumberOr(double usual, const char* variable);
    /// A key or a button of the gamepad, with its name.
    template <class Control>
    auto Any();

protected:
    static constexpr Engine::PixelSize usual{480, 270};
    Engine::TemporaryDataFolder data;
    HomeFolder home;
    Player player{"InitializeScene", usual};
    /// What is read beside the game comes in the same frame each time.
    Engine::Subscription steady;
    KitBuilder builder{player};
    Zelk::Xor128 random{std::int32_t(NumberOr(1, "PLAY_SEED"))};
    /// How often he waits for what he has begun, and for what comes then.
    float patience = 1;
    std::vector<Engine::Task<>> actions;
    std::map<std::string, int> touched;
};
