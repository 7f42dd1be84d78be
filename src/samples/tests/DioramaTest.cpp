/*
 * Runs the day and the night diorama with the real project settings, and checks that the trains
 * move at the right height and that the night is clearly darker. The fixture prepares the engine,
 * moves the time by hand and puts shared settings back afterwards. Each test loads its own scene
 * and then calls Step, since nothing moves without it.
 */
#include <gtest/gtest.h>

#include "app/ProjectSettings.h"
#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "layout_view/TrainCoach.h"
#include "layout_view/TrainController.h"

namespace Engine {
namespace {

/// The whole scene, with small pictures.
class DioramaTest : public testing::Test {
protected:
    DioramaTest() {
        Clock::Replace(&clock);
        std::string content = Assets::FolderOfProgram();
        Assets::SetFolders({content});
        Shader::SetFolder(content + "/shaders");
        Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
        // Few pixels are enough here, as the pictures are just averaged.
        Device::Current().SetResolution({64, 36}, false);
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    }
    ~DioramaTest() override {
        // The scene ends first; then the settings that the whole process shares go back, so that
        // the next test does not inherit them.
        FrameLoop::Shutdown();
        Assets::SetFolders({});
        Layers::SetNames({});
        Physics::SetTouchingLayers({});
        Scenes::SetBuildOrder({});
        Device::Current().SetResolution({1280, 720}, false);
    }

    void Step(int frames) {
        for (int i = 0; i < frames; i++) {
            // Twenty frames make one second of scene time, so Step(60) passes 3 seconds however
            // long the drawing takes.
            clock.Advance(1 / 20.0);
            FrameLoop::Step();
        }
    }

    // The mean of all bytes of the picture, from 0 to 255, with every channel counting alike.
    static double Brightness() {
        Image frame = Graphics::ReadFrame();
        double sum = 0;
        for (std::uint8_t value : frame.Bytes()) sum += value;
        return sum / double(frame.Bytes().size());
    }

    ManualClock clock;
};

TEST_F(DioramaTest, TrainsRunByDayAndByNight) {
    double brightness[2];
    for (int night : {0, 1}) {
        Scenes::Load(night ? "DioramaNight" : "Diorama");
        Step(2);
        // They stand for a moment before they start.
        Step(60);
        Ref<TrainController> train = Scenes::TryFindFirst<TrainController>();
        // Ends the test here, because the lines below would follow an empty reference.
        ASSERT_TRUE(train);
        ASSERT_GT(train->GetCount(), 2);
        Ref<Transform> head = train->GetTrainCoachs().front()->GetTransform();
        Vector3 before = head->Position();
        Step(5);
        // Five frames are a quarter of a second, so more than 2 in a straight line means faster
        // than 8 per second.
        EXPECT_GT(Distance(head->Position(), before), 2);
        EXPECT_NEAR(head->Position().y, 0.84f, 1e-4f);
        brightness[night] = Brightness();
    }
    // A gap of 40 out of 255 leaves no room for small differences in drawing to pass as night.
    EXPECT_GT(brightness[0], brightness[1] + 40);
}

}  // namespace
}  // namespace Engine
