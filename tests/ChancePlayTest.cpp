#include <gtest/gtest.h>

#include <iostream>
#include <random>

#include "HomeFolder.h"
#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/device/Application.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "front_end/start/SceneChanger.h"
#include "layout_mode/LayoutMode.h"

using namespace Engine;

namespace {

constexpr PixelSize screen{320, 180};

/// Somebody who does not look, and does whatever comes to his hands. For a search, not for each day: plays
/// only when the environment variable ROUNDS says how often. SEED is the number of the first round. Tells
/// what he does, because a round never comes again quite the same.
class ChancePlayTest : public testing::Test {
protected:
    int Draw(int count) { return int(chance() % unsigned(count)); }
    Vector2 DrawPoint() { return {float(Draw(screen.width)), float(Draw(screen.height))}; }

    /// Something that waits for a touch, wherever that is.
    std::string DrawControl(Vector2& place) {
        std::vector<Ref<SceneObject>> all;
        for (const auto& each : Scenes::FindAll<Button>()) all.push_back(each->GetSceneObject());
        for (const auto& each : Scenes::FindAll<Toggle>()) all.push_back(each->GetSceneObject());
        if (all.empty()) return "nothing";
        std::string path = all[std::size_t(Draw(int(all.size())))]->Name();
        if (player->TryFind(path)) place = player->PlaceOf(path);
        return path;
    }

    Task<> DrawAction() {
        Vector2 from = DrawPoint(), to = DrawPoint();
        int length = Draw(25) + 1;
        switch (Draw(12)) {
            case 0:
                Tell("tap", from);
                return InputPlayer::Tap(from, length);
            case 1:
            case 2:
                Tell("drag", from, to, length);
                return InputPlayer::Drag(from, to, length);
            case 3:
                Tell("Escape");
                return InputPlayer::Press(Draw(2) ? Key::Escape : Key::Enter, 2);
            case 4: {
                auto button = GamepadButton(Draw(int(GamepadButton::Right) + 1));
                Tell("gamepad", int(button));
                return InputPlayer::Press(button, 2);
            }
            case 5:
                Tell("stick");
                return Draw(2) ? InputPlayer::MoveLeftStick((to - from) / 480, length)
                               : InputPlayer::MoveRightStick((to - from) / 480, length);
            default:
                Tell("tap", DrawControl(from), from);
                return InputPlayer::Tap(from, 3);
        }
    }

    template <class... Words>
    void Tell(const Words&... words) {
        std::cout << "   ";
        ((std::cout << ' ' << Show(words)), ...);
        std::cout << std::endl;
    }
    static std::string Show(Vector2 place) {
        return std::to_string(int(place.x)) + "," + std::to_string(int(place.y));
    }
    static std::string Show(const std::string& word) { return word; }
    static std::string Show(int number) { return std::to_string(number); }

    void PlayRounds(const std::function<void()>& open) {
        const char* count = std::getenv("ROUNDS");
        const char* seed = std::getenv("SEED");
        if (!count) GTEST_SKIP() << "Only with ROUNDS.";
        int first = seed ? std::atoi(seed) : 0;
        for (int round = first; round < first + std::atoi(count); round++) {
            SCOPED_TRACE(round);
            Tell("Round", round);
            chance.seed(unsigned(round));
            TemporaryDataFolder data;
            HomeFolder home;
            player.emplace("Home", screen);
            open();
            Play(120);
            if (!Application::IsQuitting()) ExpectWayHome();
            player.reset();
        }
    }

    void Play(int actions) {
        std::vector<Task<>> hands;
        for (int i = 0; i < actions && !Application::IsQuitting(); i++) {
            std::erase_if(hands, [](const Task<>& hand) { return hand.IsDone(); });
            if (hands.size() < 3) hands.push_back(DrawAction());
            player->Wait(Draw(3) ? Draw(40) : 1);
        }
    }

    /// Wherever he has come to, going back leads out of there.
    void ExpectWayHome() {
        constexpr const char* answers[] = {"OKButton", "Panel/NextButton", "Panel/FinishButton"};
        auto& manager = *Zelk::SceneTransitionManager::Instance();
        player->WaitSeconds(1);
        for (int i = 0; i < 20; i++) {
            std::string scene = manager.GetCurrentSceneInfo()->sceneName;
            Tell("back from", scene);
            if (!manager.IsTransitionNow() && (scene.ends_with("Home") || scene.ends_with("Title"))) return;
            // Questions and explanations want an answer.
            auto answer = std::ranges::find_if(answers, [&](const char* name) { return player->Sees(name); });
            if (answer != std::end(answers))
                player->Tap(*answer);
            else
                player->Press(Key::Escape);
            player->WaitSeconds(1);
        }
        player->Look("NoWayHome");
        ADD_FAILURE() << "There is no way back from " << manager.GetCurrentSceneInfo()->sceneName;
    }

    std::mt19937 chance;
    std::optional<Player> player;
};

TEST_F(ChancePlayTest, AnywhereInTheGame) {
    PlayRounds([] {});
}

TEST_F(ChancePlayTest, InALayout) {
    PlayRounds([] { LayoutMode::CreateParameters(3)->PushScene(); });
}

}  // namespace
