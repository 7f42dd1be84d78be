#include "LayoutTour.h"
#include "RandomPlayer.h"
#include "TownBuilder.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/Scene.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/master_data/MLayoutBase.h"
#include "zelk/core/numbers/RandExt.h"

using namespace Engine;
namespace RandExt = Zelk::RandExt;

namespace {

/// Between tours of a layout, he leaves the way in every direction.
class RandomVisitPlayTest : public RandomPlayer {
protected:
    static bool IsInLayout() {
        Ref<LayoutMode> layout = Scenes::TryFindFirst<LayoutMode>();
        return layout && !layout->IsViewOnly();
    }
    void OpenLayout() {
        const MLayoutBase* base = RandExt::Choose(random, MLayoutBase::All());
        LayoutMode::CreateParameters(base->LayoutBaseId)->PushScene();
        player.WaitForScene(std::string(base->ModelName));
        player.WaitSeconds(1);
        Tell("comes in");
    }
    /// Not at the edges, where there are keys and a slide leads back.
    Vector2 SomePointOfView() {
        PixelSize screen = Device::Current().ScreenSize();
        return Mix({float(screen.width) / 2, float(screen.height) / 2}, SomePoint(), 0.5f);
    }
    void DragMouse() {
        auto drag = [](Vector2 from, Vector2 to, int button, int frames) -> Task<> {
            auto send = [button](InputEvent::Kind kind, Vector2 at) {
                Input::Send({kind, 0, button, {at.x, at.y, 0}});
            };
            send(InputEvent::Kind::MouseMove, from);
            co_await WaitFrames(2);
            send(InputEvent::Kind::MouseDown, from);
            for (int i = 1; i <= frames; i++) {
                co_await WaitFrames(1);
                send(InputEvent::Kind::MouseMove, Mix(from, to, float(i) / float(frames)));
            }
            send(InputEvent::Kind::MouseUp, to);
            co_await WaitFrames(2);
        };
        Begin("drags with the mouse", drag(SomePointOfView(), SomePoint(), Number(0, 2), Number(5, 40)));
    }
    void MoveView() {
        auto drag = [this] { return InputPlayer::Drag(SomePointOfView(), SomePoint(), Number(5, 40)); };
        for (int i = Number(1, 4); i > 0; i--) {
            switch (Number(1, 5)) {
                case 1:
                    Begin("drags", drag());
                    break;
                case 2:
                    Begin("pinches", drag());
                    actions.push_back(drag());
                    break;
                case 3:
                    TurnWheel();
                    break;
                case 4:
                    DragMouse();
                    break;
                default:
                    MoveStick();
            }
            FinishActions();
        }
        player.WaitSeconds(1);
    }
    LayoutTour::View GoSomewhere() {
        LayoutTour::Row row = RandExt::Choose(random, tour.Rows());
        LayoutTour::View view = RandExt::Choose(random, row);
        Tell("goes to " + view.name);
        somewhere = " in " + view.name;
        tour.Go(view.way);
        return view;
    }
    void LookAround() {
        LayoutTour::View view = GoSomewhere();
        MoveView();
        if (!view.keptCamera.empty()) tour.Note(view);
    }
    void TakePhoto() {
        // Where one builds there is no key for it.
        do GoSomewhere();
        while (!player.TryFind("PhotographerModeButton"));
        tour.Tap("PhotographerModeButton");
        player.WaitUntil("the shutter", [&] { return player.Sees("ShutterButton"); });
        MoveView();
        if (IsLucky(0.5f))
            for (const char* key : {"ShutterButton", "OKButton"}) tour.Tap(key);
        tour.Tap("BackButton");
        WaitForScreen();
    }
    void ChangeTimes() {
        constexpr const char* times[] = {"EveningToggle", "NightToggle", "DayTimeToggle"};
        tour.Go({"EditButton", "ChangeEnvButton"});
        for (int i = Number(1, 3); i > 0; i--) tour.Tap(RandExt::Choose(random, times));
        tour.Tap("DayTimeToggle");
        player.WaitSeconds(1);
    }
    void CarryToy() {
        bool isCar = IsLucky(0.5f);
        tour.Go({"EditButton", isCar ? "Train1Button" : "StructureButton"});
        TownBuilder builder(player);
        builder.WaitForPalette();
        builder.Take(RandExt::Choose(random, builder.Cards()));
        if (IsLucky(0.5f)) TurnWheel();
        builder.CarryTo(SomePoint());
        player.LiftFinger();
        tour.ForgetKeptViews();
    }
    void ReadHelp() {
        GoSomewhere();
        for (const char* key : {"TutorialButtonLayoutMode", "TutorialButtonLayoutModeEdit"})
            if (player.TryFind(key)) tour.Tap(key);
        for (int i = 0; i < 20; i++) {
            player.WaitSeconds(0.5);
            if (!player.TryFind("TutorialDialog")) break;
            IsLucky(0.8f) ? GoBack() : MoveStick();
            // A stick that is still held as the help closes would move the view behind it.
            FinishActions();
        }
    }
    void LookAwayForAMoment() {
        GoSomewhere();
        LookAway();
    }
    void PlayInOtherWindow() {
        ResizeWindow();
        player.WaitSeconds(0.5);
        GoSomewhere();
        player.WaitSeconds(1);
    }
    void DoAnything() {
        GoSomewhere();
        patience = RandExt::NextFloat(random);
        for (int i = Number(3, 20); i > 0 && !HasFailure(); i--) DoSomething();
        FinishActions();
        Device::Current().SetResolution(usual, false);
        for (int i = 0; i < 20 && !HasFailure(); i++) {
            WaitForScreen();
            player.WaitSeconds(1);
            if (player.Sees("FarCameraButton") || !IsInLayout()) break;
            GoBack();
        }
        if (IsInLayout()) tour.ForgetKeptViews();
    }

    /// Says what he has done.
    std::string MakeDetour() {
        struct Detour {
            const char* name;
            void (RandomVisitPlayTest::*action)();
        };
        static constexpr Detour detours[] = {
            {"looked around", &RandomVisitPlayTest::LookAround},
            {"taken a photo", &RandomVisitPlayTest::TakePhoto},
            {"changed the time of day", &RandomVisitPlayTest::ChangeTimes},
            {"carried a toy", &RandomVisitPlayTest::CarryToy},
            {"read the help", &RandomVisitPlayTest::ReadHelp},
            {"looked at something else", &RandomVisitPlayTest::LookAwayForAMoment},
            {"resized the window", &RandomVisitPlayTest::PlayInOtherWindow},
            {"done anything", &RandomVisitPlayTest::DoAnything}};
        Detour detour = RandExt::Choose(random, detours);
        Tell(detour.name);
        (this->*detour.action)();
        FinishActions();
        Device::Current().SetResolution(usual, false);
        player.WaitSeconds(1);
        return detour.name + std::exchange(somewhere, "");
    }

    LayoutTour tour{player};
    /// Where the present detour leads.
    std::string somewhere;
};

TEST_F(RandomVisitPlayTest, FindsEachViewOfALayoutAsItWas) {
    OpenLayout();
    tour.AcceptTown();
    tour.GoThroughAll(random, "coming in");
    while (GoesOn()) {
        std::string detour;
        for (int i = Number(1, 3); i > 0 && IsInLayout(); i--)
            detour += (detour.empty() ? "" : ", ") + MakeDetour();
        if (!IsInLayout()) {
            GoHome();
            OpenLayout();
            tour.ForgetAll();
        }
        tour.AcceptTown();
        Tell("goes through all views");
        tour.GoThroughAll(random, detour);
    }
}

}  // namespace
