/*
 * Tests small scene objects that follow the time of day, the device or the clock. Some are driven
 * by the shared time setting, some by a direct call to Process, and the sky by whole frames. What
 * they do is read from where it takes effect: the active state of the object, the global shader
 * values or the list of cameras.
 */
#include <set>

#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "game/railway/Clouds.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/RotateSkybox.h"
#include "game/railway/SwitchDeferredObject.h"
#include "game/railway/SwitchLightObject.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

class TimeOfDayObjectsTest : public RailwayTest {
protected:
    ~TimeOfDayObjectsTest() override { Zelk::SingletonUtil::FinishAll(); }
};

TEST_F(TimeOfDayObjectsTest, LightsShineFromTheEveningOn) {
    Ref<SceneObject> light = SceneObject::Create("Light");
    light->AddComponent<SwitchLightObject>();
    // The order makes each step a change: on at night, off by day, on again in the evening. The
    // last one shows that the object still follows the setting while it is inactive.
    for (LayoutTime time : {LayoutTime::Night, LayoutTime::Daytime, LayoutTime::Evening}) {
        NowTimeSettings::Instance()->Value().Set(time);
        EXPECT_EQ(light->IsActive(), time != LayoutTime::Daytime) << int(time);
    }
}

TEST_F(TimeOfDayObjectsTest, SomeThingsAreOnlyForDevicesWithoutLamps) {
    for (int kinds : {0, 2, 4, 6}) {
        Ref<SceneObject> object = SceneObject::Create("Thing");
        // Inactive until its kind is set, so that the component wakes up with the right value.
        object->SetActive(false);
        object->AddComponent<SwitchDeferredObject>()->Value = SwitchDeferredObject::Kind(kinds);
        object->SetActive(true);
        // The bit with value 2 decides alone: 2 and 6 stay active, 0 and 4 do not, whatever the
        // bit with value 4 says.
        EXPECT_EQ(object->IsActive(), (kinds & 2) != 0) << kinds;
    }
}

TEST_F(TimeOfDayObjectsTest, CloudsAreTheSameInTheSameSceneAndDriftSoFar) {
    std::set<float> amounts;
    for (int i = 0; i < 3; i++) {
        Ref<Clouds> clouds = SceneObject::Create("Clouds")->AddComponent<Clouds>();
        amounts.insert(clouds->amount);
        EXPECT_LE(std::abs(clouds->windx), 0.125f);
        clouds->windx = -0.1f;
        // -0.1 a second for 3 seconds gives -0.3. The 1000 seconds after that would lead to
        // -100.3, but the drift ends at -10.
        clouds->Process(3);
        EXPECT_NEAR(Graphics::Globals().GetVector("_CloudParams").x, -0.3f, 1e-5f);
        clouds->Process(1000);
        EXPECT_EQ(Graphics::Globals().GetVector("_CloudParams").x, -10);
        clouds->Initialize();
        EXPECT_EQ(Graphics::Globals().GetVector("_CloudParams").x, 0);
        // Even while paused, a new draw has to reach the shader at once.
        clouds->SetPause(true);
        clouds->Random();
        EXPECT_EQ(Graphics::Globals().GetVector("_CloudParams").z, clouds->amount);
    }
    // Three draws in one scene gave a single amount.
    EXPECT_EQ(amounts.size(), 1);
}

TEST_F(TimeOfDayObjectsTest, TheSkyTurnsBehindItsCamera) {
    Ref<SceneObject> object = SceneObject::Create("Camera");
    Ref<Camera> camera = object->AddComponent<Camera>();
    Ref<RotateSkybox> sky = object->AddComponent<RotateSkybox>();
    // One frame without time: the sky gets its own camera but does not turn yet.
    Step(0);
    ASSERT_EQ(Camera::Enabled().size(), 2);
    EXPECT_EQ(Camera::Enabled().back(), camera.Get());
    // The camera behind draws first, so this one must keep the picture and clear depth alone.
    EXPECT_EQ(camera->clearMode, ClearMode::Depth);
    const Transform& behind = *Camera::Enabled().front()->GetTransform();
    // 6 degrees a second, at any frame rate.
    Step(0.05, 20);
    EXPECT_NEAR(Angle(behind.Rotation(), {}), 6, 0.1f);
    sky->tilt = 30;
    Step(0.05);
    EXPECT_NEAR(Angle({}, behind.Rotation()), 30, 0.1f);
}

}  // namespace
