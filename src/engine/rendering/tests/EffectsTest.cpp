// Lines, particles, debug shapes and the profiler: what is drawn beside the models.
#include <thread>

#include "engine/base/Data.h"
#include "engine/base/Text.h"
#include "engine/base/tests/Allocations.h"
#include "engine/rendering/DebugDraw.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/rendering/Profiler.h"
#include "engine/rendering/tests/RenderingTest.h"

namespace Engine {
namespace {

using testing::HasSubstr;
using testing::Not;

class LineRendererTest : public RenderingTest {};

TEST_F(LineRendererTest, TurnsItsWidthToEveryCamera) {
    Ref<LineRenderer> line = SceneObject::Create("Line")->AddComponent<LineRenderer>();
    line->SetSharedMaterials({New<Material>(Shader::TryFind("Zelk/Line"))});
    // The doubled point makes a piece without length or direction, which must not leave a gap or
    // spoil its neighbours.
    line->SetPoints(std::vector<Vector3>{{-50, 0, 0}, {0, 0, 0}, {0, 0, 0}, {50, 0, 0}});
    line->SetWidth(2);
    line->SetColors({red, red, green});
    Ref<Camera> camera = MakeCamera({.isOrthographic = true, .orthographicSize = 2});
    for (bool isOrthographic : {true, false})
        for (float pitch : {0.f, 60.f, 90.f, -45.f}) {
            SCOPED_TRACE(pitch);
            camera->isOrthographic = isOrthographic;
            // At a distance of 10 this shows 2 metres above and below the middle, so the same
            // pixels are expected from both projections.
            camera->fieldOfView = 2 * Degrees(std::atan(2 / 10.f));  // As much as the orthographic one.
            Quaternion rotation = Quaternion::Euler({pitch, 0, 0});
            // The camera circles the line at a constant distance of 10. A flat band would look
            // thinner from some of these angles. It looks at x = -10, in the half of the line that
            // goes from red to red, so the colour there is pure.
            camera->GetTransform()->SetPose(rotation * Vector3{-10, 0, -10}, rotation);
            Step();
            // Four pixels high, each of one metre: the line covers the two in the middle.
            EXPECT_EQ(Shown(4, 0), black);
            EXPECT_EQ(Shown(4, 1), red);
            EXPECT_EQ(Shown(4, 2), red);
            EXPECT_EQ(Shown(4, 3), black);
        }

    // A pixel is one metre wide, so the middle of pixel 3 is at 49.4, almost at the green end, and
    // that of pixel 7 at 53.4, beyond the last point.
    camera->GetTransform()->SetPose({49.9f, 0, -10}, {});
    Step();
    EXPECT_GT(Shown(3, 1).g, 230);
    EXPECT_EQ(Shown(7, 1), black) << "It ends at its last point.";
}

class ParticleSystemTest : public RenderingTest {
protected:
    static Ref<ParticleSystem> Make() {
        Ref<SceneObject> object = SceneObject::Create("Particles");
        // Inactive while the component is added, so that a test can set its values before the
        // system starts.
        object->SetActive(false);
        Ref<ParticleSystem> system = object->AddComponent<ParticleSystem>();
        system->SetSharedMaterials({New<Material>(Shader::TryFind("Zelk/Particle"))});
        return system;
    }
    void Run(float seconds, int frames) {
        for (int i = 0; i < frames; i++) {
            // The clock moves before each step. Run(0, 1) is thus one frame in which no time
            // passes, enough for a system to start.
            clock.Advance(seconds / float(frames));
            FrameLoop::Step();
        }
    }
};

TEST_F(ParticleSystemTest, ComeByRateAndBurstsAndAreTheSameForTheSameSeed) {
    Ref<ParticleSystem> a = Make(), b = Make(), other = Make();
    for (const Ref<ParticleSystem>& each : {a, b, other}) {
        each->duration = 1;
        each->rate = 20;
        each->bursts = {{.time = 0.5f, .count = 7}};
        // Longer than the counted part of the test, so no particle dies before the counts are
        // compared.
        each->lifetime = {10, 12};
        each->GetSceneObject()->SetActive(true);
    }
    Run(0, 1);
    Run(0.4f, 3);
    // 0.4 seconds at 20 a second are 8. At 0.6 there are 12 and the burst of 0.5 has come. At 1.6
    // there are 32 and two bursts, as the second round has its own at 1.5.
    EXPECT_EQ(a->Count(), 8);
    Run(0.2f, 1);
    EXPECT_EQ(a->Count(), 12 + 7);
    Run(1, 7);
    EXPECT_EQ(a->Count(), 32 + 14) << "It begins anew after its duration.";
    // Equal boxes mean equal random places and speeds, as both systems have run through the same
    // frames.
    EXPECT_EQ(a->WorldBounds(), b->WorldBounds());

    a->Stop();
    b->Clear();
    b->limit = 5;
    Run(1, 5);
    // Stop ends the supply but keeps the living, while Clear removes them and lets new ones come:
    // 20 in this second, of which the limit admits 5.
    EXPECT_EQ(a->Count(), 32 + 14);
    EXPECT_EQ(b->Count(), 5);
    EXPECT_TRUE(a->IsAlive());
    // As long as the longest lifetime, so that none of the stopped system's particles is left.
    Run(12, 50);
    EXPECT_FALSE(a->IsAlive());

    // Switched off and on, one begins anew.
    other->GetSceneObject()->SetActive(false);
    other->GetSceneObject()->SetActive(true);
    EXPECT_EQ(other->Count(), 0);
    Run(0.6f, 3);
    // Again 12 and one burst, so its time has started from 0 and not from where it was switched
    // off.
    EXPECT_EQ(other->Count(), 12 + 7);
}

TEST_F(ParticleSystemTest, AFastEmitterLeavesAnEvenTrail) {
    Ref<ParticleSystem> train = Make();
    train->shape = EmitterShape::Point;
    // Without speed and size, the bounds are exactly those of the places where particles came into
    // being.
    train->speed = {0, 0};
    train->rate = 50;
    train->lifetime = {100, 100};
    train->size = {0, 0};
    train->GetSceneObject()->SetActive(true);
    // Lets it start at the origin, so that the jump to 100 counts as a movement.
    Run(0, 1);
    train->GetTransform()->SetPosition({100, 0, 0});
    Run(0.2f, 1);
    ASSERT_EQ(train->Count(), 10);
    // 50 a second for 0.2 seconds make 10 particles on 100 metres, at 10, 20 and so on to 100. If
    // they all appeared where the frame ends, the smallest x would be 100.
    EXPECT_NEAR(train->WorldBounds().Min().x, 10, 0.1);
    EXPECT_NEAR(train->WorldBounds().Max().x, 100, 0.1);
}

TEST_F(ParticleSystemTest, DrawsWhatItsMaterialShowsAndNeedsNoNewMemory) {
    Ref<Camera> camera = MakeCamera();
    Ref<ParticleSystem> system = Make();
    system->GetTransform()->SetPosition({0, 0, 5});
    system->size = {20, 20};
    system->speed = {0, 0};
    system->lifetime = {0.1f, 0.2f};
    system->rate = 100;
    system->colorOverLife = {blue};
    system->GetSceneObject()->SetActive(true);
    Run(0.5f, 20);
    EXPECT_EQ(Shown(), blue);
    EXPECT_EQ(Shown(0, 3), blue);

    // Without a camera, what is counted below is the work of the frame and the particles, not that
    // of drawing.
    camera->SetEnabled(false);
    // Lets the buffers reach their full size before the count starts. Some 50 particles come and
    // go in the counted half second, so places must be used again.
    Run(0.5f, 20);
    Allocations allocations;
    Run(0.5f, 20);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_GT(system->Count(), 5);
}

class DebugDrawTest : public RenderingTest {
protected:
    // A shape with seconds left would otherwise appear in the next test.
    ~DebugDrawTest() override { DebugDraw::Clear(); }
};

TEST_F(DebugDrawTest, ShapesStayAsLongAsWantedAndMayBeHidden) {
    Ref<Camera> camera = MakeCamera({.isOrthographic = true, .orthographicSize = 2});
    camera->GetSceneObject()->SetTag("MainCamera");
    MakeSquare({-2, 0, 10}, Paint(blue), 2);  // Covers the left half.
    // At a distance of 20, behind the square at 10. The height of 0.5 falls into row 2, which
    // spans 0 to 1.
    Vector3 left{-4, 0.5f, 20}, right{4, 0.5f, 20};

    DebugDraw::Line(left, right, {.color = red});
    Step();
    EXPECT_EQ(Shown(1, 2), blue);
    EXPECT_EQ(Shown(6, 2), red);
    // Without `seconds` a shape lasts for a single frame.
    Step();
    EXPECT_EQ(Shown(6, 2), black);

    // Not hidden by what stands before it, so it shows in pixel 1, where the blue square covered
    // the red line.
    DebugDraw::Line(left, right, {.color = green, .seconds = 0.1f, .isHidden = false});
    for (int i = 0; i < 6; i++) {
        Step();
        EXPECT_EQ(Shown(1, 2), green);
    }
    Step();
    Step();
    EXPECT_EQ(Shown(1, 2), blue);

    // The near side of the box is the outermost ring of pixels.
    DebugDraw::Box({{0, 0, 20}, {3.5f, 1.5f, 1}}, {.color = red, .isHidden = false});
    Step();
    EXPECT_EQ(Shown(0, 1), red);
    EXPECT_EQ(Shown(7, 1), red);
    EXPECT_EQ(Shown(5, 1), black);
}

class ProfilerTest : public RenderingTest {
protected:
    // The profiler is shared by the whole program and would go on measuring in later tests.
    ~ProfilerTest() override { Profiler::SetOn(false); }
};

TEST_F(ProfilerTest, TellsHowLongNamedPartsTook) {
    struct Busy final : Component {
        void OnLateUpdate() override {
            ProfileScope scope("Busy");
            // Opened while "Busy" is still open, which makes it a part of that one in the report.
            ProfileScope inner("Sleeping");
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
        }
    };
    static const Type<Busy> type{"BusyComponent", Component::type};
    Ref<Camera> camera = MakeCamera();
    SceneObject::Create("Busy")->AddComponent(type);
    Step();
    Profiler::SetOn(true);
    for (int i = 0; i < 4; i++) Step();
    std::string report = Profiler::Report();
    EXPECT_THAT(report, HasSubstr("last 3 frames"));
    // Each stands below what it is a part of.
    std::size_t late = report.find("\nLate updates"), busy = report.find("\n  Busy"),
                sleeping = report.find("\n    Sleeping"), next = report.find("\nVirtual cameras");
    EXPECT_LT(late, busy);
    EXPECT_LT(busy, sleeping);
    EXPECT_LT(sleeping, next);
    double mean = 0;
    // The text found has 13 characters, so 14 leads past the name and the character behind it.
    // Trim removes the blanks before the number.
    ASSERT_TRUE(ParseNumber(Trim(report.substr(sleeping + 14, 30)), mean)) << report;
    // sleep_for waits for at least the time given, so the mean cannot be below 3 milliseconds,
    // though it may be well above.
    EXPECT_GE(mean, 3);
    EXPECT_THAT(report, HasSubstr("On the graphics side\n  Camera"));

    Profiler::SetOn(false);
    Step();
    // One frame after switching off, the earlier figures must be gone from the report, too.
    EXPECT_THAT(Profiler::Report(), Not(HasSubstr("Busy")));
}

}  // namespace
}  // namespace Engine
