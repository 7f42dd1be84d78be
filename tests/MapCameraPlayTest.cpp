#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "FullTown.h"
#include "Player.h"
#include "engine/base/Text.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/watching/ViewState.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
namespace RandExt = Zelk::RandExt;

namespace {

/// Drives the map's camera low through a town, and notes how that feels. MAP_DRIVES=500 drives longer, and
/// MAP_TOYS=200 through a full town.
class MapCameraPlayTest : public testing::Test {
protected:
    MapCameraPlayTest() {
        constexpr int greenValley = 3;  // In the master data.
        LayoutMode::CreateParameters(greenValley)->PushScene();
        player.WaitUntil("the layout", [] {
            Ref<LayoutMode> layout = Scenes::TryFindFirst<LayoutMode>();
            return layout && layout->CurrentStateIs<LayoutMode::ViewState>() &&
                   !Zelk::SceneTransitionManager::Instance()->IsTransitionNow();
        });
        player.DrawSeldom();
        Zelk::FramerateManager::Instance()->SetTargetFramerate(1);
        if (int toys = NumberOr(0, "MAP_TOYS")) FillTown(player, std::size_t(toys));
    }

    static int NumberOr(int usual, const char* variable) {
        const char* value = std::getenv(variable);
        return value ? std::atoi(value) : usual;
    }
    static constexpr float sky = 200;
    static QueryOptions Solids(float length = sky) {
        return {.layers = Layers::Mask({"Default", "Parts"}), .length = length};
    }
    static bool IsInside(Vector3 place) { return Physics::IsInside(place, Solids().layers); }
    static Transform& Eye() { return *Zelk::VirtualCameraManager::Instance()->ActiveVC()->GetTransform(); }
    /// Of what is in the middle of the picture.
    static float Far() {
        auto seen = Physics::Raycast({Eye().Position(), Eye().Forward()}, Solids());
        return seen ? seen->distance : 0;
    }
    float Random(float from, float to) { return RandExt::Range(random, from, to); }

    /// Low over the ground or a roof, with room around and open sky above.
    void Start(float x, float z, Vector3 angles) {
        Vector3 above{x, sky, z};
        auto found = Physics::Cast(Solid::Sphere(above, 0.8f), -Vector3::Up(), Solids());
        float down = found ? found->distance - Random(2, 9) : sky / 2;
        Eye().SetPose(begin = above - Vector3::Up() * down, Quaternion::Euler(angles));
        player.Wait(3);
    }
    void StartSomewhere() {
        do Start(Random(-80, 70), Random(-35, 35), {Random(35, 60), Random(0, 360), 0});
        while (Far() < 5.5f);
    }
    /// Answers how quick the eye was at most, in its distances from the table a second: so quick is the
    /// picture.
    float Go(int frames) {
        float quickest = 0;
        for (int i = 0; i < frames; i++) {
            Vector3 before = Eye().Position();
            player.Wait();
            float far = Eye().Position().y / -Eye().Forward().y;
            quickest = std::max(quickest, 60 * Distance(Eye().Position(), before) / far);
            inside += IsInside(Eye().Position());
        }
        return quickest;
    }
    std::string Where() const {
        Vector3 angles = Eye().Rotation().ToEuler();
        return Format("begun at {0} {1} {2}, turned {3} {4}", begin.x, begin.y, begin.z, angles.x, angles.y);
    }
    static void Send(const std::string& event) { Input::Send(InputEvent::FromText(event)); }

    void Drag(Vector2 way) {
        Vector2 from = Vector2{320, 190} - way / 2;
        for (int i = 0; i <= 20; i++) {
            Vector2 finger = from + way * (float(i) / 20);
            Send(Format("touch 0 {0} {1} {2}", i == 0 ? "down" : "move", finger.x, finger.y));
            Go(1);
        }
        Go(20);
        Send(Format("touch 0 up {0} {1}", from.x + way.x, from.y + way.y));
        Go(20);
    }
    void TurnWheel(float notch) {
        Send("mouse move 320 180");
        for (int i = 0; i < 8; i++) {
            Send(Format("wheel 0 {0}", notch));
            Go(4);
        }
        Go(90);
    }

    Zelk::Xor128 random{1};
    Vector3 begin;
    int inside = 0;
    Player player{"SelectLayout", {640, 360}};
};

TEST_F(MapCameraPlayTest, TheStickGoesCalmlyOverHouses) {
    Send("gamepad 0 connect Some Controller");
    for (int i = NumberOr(6, "MAP_DRIVES"); i > 0; i--) {
        // Backwards over the bakery, from the grass behind it.
        do Start(Random(-21, -15), Random(12, 16), {Random(35, 60), Random(-20, 20), 0});
        while (begin.y > 9);
        Send("gamepad 0 LeftY -1");
        EXPECT_LT(Go(200), 2) << Where();
        Send("gamepad 0 LeftY 0");
        EXPECT_LT(Go(60), 2) << Where();
    }
    EXPECT_EQ(inside, 0);
}

TEST_F(MapCameraPlayTest, TheWheelLeadsOutOfEveryCornerAndBack) {
    for (int i = NumberOr(8, "MAP_DRIVES"); i > 0; i--) {
        StartSomewhere();
        Vector2 way{Random(-200, 200), Random(-120, 120)};
        for (int drag = 0; drag < 3; drag++) Drag(way);
        Vector3 before = Eye().Position();
        float far = Far();
        TurnWheel(-1);
        EXPECT_GT(Distance(Eye().Position(), before), far / 2) << Where();
        TurnWheel(1);
        EXPECT_LT(Eye().Position().y - before.y, 5) << Where();
    }
    EXPECT_EQ(inside, 0);
}

}  // namespace
