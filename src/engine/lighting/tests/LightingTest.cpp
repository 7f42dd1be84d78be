/*
 * Renders a small scene frame by frame and judges the light by single pixels, by counts of
 * executed command buffers, by the values shaders are given and by allocations. SetUp lays 32
 * tiles under a camera that looks straight down and puts the sun at 45 degrees, so a thing at
 * height 4 shades the ground 4 metres to its left. Tests change objects or the shared environment,
 * call Step() so that the change reaches the picture, and only then read it. The shadow tests
 * compare pixels with lit ground rather than with a fixed value.
 */
#include "engine/base/tests/Allocations.h"
#include "engine/lighting/Environment.h"
#include "engine/lighting/Lamp.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

/// Grey ground, seen from above: a pixel is two metres wide, and the left one is at x = -7. The ground is
/// made of small tiles, because light is worked out at corners.
class LightingTest : public RenderingTest {
protected:
    void SetUp() override {
        RenderingTest::SetUp();
        toy = New<Material>(Shader::TryFind("Zelk/Toy"));
        toy->SetColor("_Color", {.5f, .5f, .5f, 1});
        // Eight columns by four rows: i = 0 lies at x = -7, z = -3 and i = 31 at x = 7, z = 3.
        // With a half side of 1 the tiles meet without gaps.
        for (int i = 0; i < 32; i++) MakeFlat({float(i % 8) * 2 - 7, 0, float(i / 8) * 2 - 3}, 1);
        Ref<Camera> camera = MakeCamera({.isOrthographic = true, .orthographicSize = 4});
        camera->GetTransform()->SetPose({0, 30, 0}, Quaternion::Euler({90, 0, 0}));
        environment = SceneObject::Create("Light")->AddComponent<Environment>();
        environment->sunAzimuth = 90;
        environment->sunHeight = 45;
    }

    // Each flat gets a mesh of its own, so a test can set new vertices on one without changing the
    // others. The material is shared: a new colour on toy shows on every flat that still uses it.
    Ref<SceneObject> MakeFlat(Vector3 place, float halfSide) {
        Ref<Mesh> mesh = New<Mesh>();
        // The corners are one away from the middle, so the scale below is half the side.
        mesh->Set(VertexAttribute::Position,
                  std::vector<Vector3>{{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}});
        // Seen from above, both triangles run clockwise; turning the flat over reverses that.
        mesh->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
        Ref<SceneObject> object = SceneObject::Create("Flat");
        object->GetTransform()->SetPosition(place);
        object->GetTransform()->SetLocalScale({halfSide, 1, halfSide});
        Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSharedMaterials({toy});
        return object;
    }

    // Takes x from -8 up to, but not including, 8: -7 gives pixel 0, -3 gives 2 and 7 gives 7.
    // Green stands for the brightness because the ground is grey.
    static int BrightnessAt(float x) { return Shown(int((x + 8) / 2)).g; }

    Ref<Material> toy;
    Ref<Environment> environment;
};

TEST_F(LightingTest, ShadowsFollowWhatMoves) {
    // Half a side of 1.5 shades x from -2.5 to 0.5, which holds the middle of the pixel at -1 but
    // not those at -3 and 1. From above, the roof likewise hides only the pixel at 3.
    Ref<SceneObject> roof = MakeFlat({3, 4, 0}, 1.5f);
    Step();
    int sunny = BrightnessAt(-3);
    EXPECT_LT(BrightnessAt(-1), sunny - 50);
    for (float x : {7.f, 5.f, 3.f}) {
        roof->GetTransform()->SetPosition({x, 4, 0});
        Step();
        for (float place : {-5.f, -3.f, -1.f, 1.f, 3.f, 5.f}) {
            SCOPED_TRACE(testing::Message() << "roof at " << x << ", ground at " << place);
            // Here the camera sees the roof itself, not the ground.
            if (place == x) continue;
            // The shadow falls at 3, 1 and -1 in turn. The other places must be lit again, so a
            // shadow left over from the step before would fail.
            if (place == x - 4)
                EXPECT_LT(BrightnessAt(place), sunny - 50);
            else
                EXPECT_NEAR(BrightnessAt(place), sunny, 5);
        }
    }
    // The roof was last at 3, so its shadow at -1 has to go with it.
    roof->SetActive(false);
    Step();
    EXPECT_NEAR(BrightnessAt(-1), sunny, 5);
}

TEST_F(LightingTest, CeilingsShadeWhatTheSunReachesBetweenTiles) {
    // Half a turn about x makes the flat face down, so the sun meets its back, which must cast a
    // shadow too.
    MakeFlat({3, 4, 0}, 1.5f)->GetTransform()->SetRotation(Quaternion::Euler({180, 0, 0}));
    Step();
    EXPECT_LT(BrightnessAt(-1), BrightnessAt(-5) - 50);
}

TEST_F(LightingTest, HolesLetTheSunThrough) {
    // The sun moves the shadow by as much as the card is high: four metres to the left.
    Ref<SceneObject> card = MakeFlat({2, 4, 0}, 2);
    Ref<Texture2D> halves = New<Texture2D>(2, 1);
    halves->SetPixels(std::vector<Color32>{{255, 255, 255}, {0, 0, 0, 0}});
    // Without this the alpha would fade across the card, and the hole would have no sharp edge at
    // its middle.
    halves->SetFilter(FilterMode::Point);
    halves->Apply();
    Ref<Material> paper = New<Material>(Shader::TryFind("Zelk/Paper"));
    paper->SetMainTexture(halves);
    MeshRenderer& renderer = card->GetComponent<MeshRenderer>();
    renderer.SetSharedMaterials({paper});
    // Texture x follows the card's x: the opaque half spans 0 to 2 and shades -4 to -2, while the
    // clear half spans 2 to 4 and leaves -2 to 0 in the sun.
    renderer.GetMesh()->Set(VertexAttribute::Uv0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    Step();
    int sunny = BrightnessAt(-7);
    EXPECT_LT(BrightnessAt(-3), sunny - 50);
    EXPECT_NEAR(BrightnessAt(-1), sunny, 5);
    EXPECT_NEAR(BrightnessAt(3), sunny, 5);  // Seen through the hole.
}

TEST_F(LightingTest, StillSceneryIsDrawnAgainOnlyAfterChanges) {
    int still = 0, moving = 0;
    // Declared after the counters it refers to, so it is destroyed before them.
    Subscription counting = Graphics::OnExecute().Subscribe([&](const CommandBuffer* commands) {
        still += commands->Name() == "Still shadows";
        moving += commands->Name() == "Moving shadows";
    });
    Ref<SceneObject> house = MakeFlat({0, 4, 0}, 1), train = MakeFlat({5, 4, 0}, 1);
    // The change runs before every frame of a phase, and the two numbers are totals for the whole
    // phase. Phases build on each other, so their order matters.
    struct Phase {
        const char* name;
        std::function<void()> change;
        int frames, still, moving;
    };
    // Counts on across both train phases, so that each of their frames brings a position or shape
    // not seen before.
    int at = 0;
    for (const Phase& phase : {
             // Ten frames but one drawing of each kind: what was drawn first has to serve the
             // other nine.
             Phase{"begin", [] {}, 10, 1, 1},
             Phase{"the train sets off", [&] { train->GetTransform()->SetPosition({0, 4, float(++at)}); }, 20,
                   1, 20},
             Phase{"the train has stopped", [] {}, 200, 1, 1},
             Phase{"the train opens up",
                   [&] {
                       // Starts at 1.42, as the drive before has left the counter at 20, and ends
                       // at 1.8. The transform stays as it is, so the new vertices alone must
                       // count as movement.
                       float wide = 1 + float(++at) / 50;
                       train->GetComponent<MeshRenderer>().GetMesh()->Set(
                           VertexAttribute::Position,
                           std::vector<Vector3>{{-1, 0, -1}, {-1, 0, 1}, {wide, 0, 1}, {wide, 0, -1}});
                   },
                   20, 1, 20},
             Phase{"and stays so", [] {}, 200, 1, 1},
             Phase{"the house changes", [&] { house->GetComponent<MeshRenderer>().SetMesh(Square()); }, 1, 1,
                   1},
             Phase{"the house is gone", [&] { house->SetActive(false); }, 10, 1, 1},
             Phase{"sunset", [&] { environment->sunHeight = 10; }, 10, 1, 1},
             Phase{"lamps shine", [&] { environment->lampStrength = 1; }, 10, 0, 0},
         }) {
        SCOPED_TRACE(phase.name);
        // Both start afresh, so drawings of an earlier phase don't count for this one.
        still = moving = 0;
        for (int i = 0; i < phase.frames; i++) {
            phase.change();
            Step();
        }
        EXPECT_EQ(still, phase.still);
        EXPECT_EQ(moving, phase.moving);
    }
}

TEST_F(LightingTest, PartsOfTheShadowsLookLikeTheWholeDrawnAnew) {
    auto look = [] {
        Ref<RenderTexture> picture =
            New<RenderTexture>(RenderTextureDescription{768, 512, 0, RenderFormat::RFloat});
        // Copied into a texture of single floats, whose red channel then holds the map's values
        // for comparison.
        Graphics::Blit(Graphics::Globals().GetTexture("_ShadowMap"), picture);
        return picture->ReadColors();
    };
    std::vector<Ref<SceneObject>> roofs;
    // As 7 and 40 share no factor, the roofs take 40 different columns, two metres apart. At 4.6
    // metres wide they overlap in x, and heights go from 0 to 8. Roof 1, for example, lies at
    // (-26, 1, -4).
    for (int i = 0; i < 40; i++)
        roofs.push_back(MakeFlat({float(i * 7 % 40) * 2 - 40, float(i % 9), float(i * 11 % 30) - 15}, 2.3f));
    Step();
    auto turn = [&](std::size_t roof) {
        roofs[roof]->GetTransform()->SetRotation(Quaternion::Euler({0, 10, 20}));
    };
    struct Change {
        const char* name;
        std::function<void()> change;
        int frames;
    };
    for (const Change& each : {
             Change{"some set off", [&] { turn(3), turn(4), turn(17); }, 1},
             Change{"they rest, another one moves", [&] { turn(8); }, 100},
             Change{"one is gone, one comes", [&] { roofs[5]->SetActive(false), MakeFlat({9, 3, 9}, 3); }, 1},
             Change{"one changes", [&] { roofs[9]->GetComponent<MeshRenderer>().SetMesh(Square()); }, 1},
         }) {
        SCOPED_TRACE(each.name);
        // Happens once, unlike the changes in the test above; the frames after it give turned
        // roofs time to count as still again.
        each.change();
        for (int i = 0; i < each.frames; i++) Step();
        std::vector<Color> parts = look();
        // Another sun height makes the whole map be drawn anew. Going back to 45 restores the
        // light under which the parts were drawn, so the two pictures can be compared.
        for (float height : {44.f, 45.f}) {
            environment->sunHeight = height;
            Step();
        }
        std::vector<Color> whole = look();
        int different = 0, shaded = 0;
        for (std::size_t i = 0; i < whole.size(); i++) {
            different += std::abs(parts[i].r - whole[i].r) > 1e-4f;
            // The map holds 1 where nothing casts a shadow. Counting the rest makes sure that two
            // empty maps don't pass as equal.
            shaded += whole[i].r < 1;
        }
        EXPECT_GT(shaded, 10000);
        EXPECT_LT(different, 10);
    }
}

TEST_F(LightingTest, LampsShineAsStronglyAsTheEnvironmentSays) {
    Ref<SceneObject> lamp = SceneObject::Create("Lamp");
    lamp->GetTransform()->SetPosition({-3, 5, 0});
    lamp->AddComponent<Lamp>()->radius = 4;
    // Without the sun, a difference between two places on the ground comes from the lamp.
    environment->sunStrength = 0;
    Step();
    int dark = BrightnessAt(5);
    // The lamp exists already, but must not show until the environment gives lamps some strength.
    EXPECT_EQ(BrightnessAt(-3), dark);
    environment->lampStrength = 1;
    Step();
    EXPECT_GT(BrightnessAt(-3), dark + 20);
    EXPECT_GT(BrightnessAt(-5), dark + 10);
    // Eight metres to the side of the lamp nothing may change, while two metres to the side, at
    // -5, its light still has to arrive.
    EXPECT_EQ(BrightnessAt(5), dark);
    lamp->SetActive(false);
    // The driver that draws in software may show a picture that was only cleared a frame late.
    for (int i = 0; i < 2; i++) Step();
    EXPECT_EQ(BrightnessAt(-3), dark);
}

TEST_F(LightingTest, ShinyThingsMirrorTheirSurroundings) {
    // Black ground without sun leaves the mirrored surroundings as what can be seen; by default
    // these have some blue.
    toy->SetColor("_Color", Color::Black());
    environment->sunStrength = 0;
    Step();
    EXPECT_GT(Shown().b, 5);
    Image red(1, 1);
    red.SetPixel(0, 0, {255, 0, 0});
    environment->reflection = New<Cubemap>(std::array{red, red, red, red, red, red});
    Step();
    EXPECT_GT(Shown().r, 5);
    EXPECT_EQ(Shown().b, 0);
}

TEST_F(LightingTest, TheActiveScenesEnvironmentCounts) {
    environment->emissionStrength = 2;
    Ref<Scene> first = Scenes::Active(), second = Scenes::Create("Night");
    Scenes::SetActive(second);
    // The new scene has no environment yet, so the one of the first scene still serves.
    EXPECT_EQ(Environment::Main(), environment);
    Ref<Environment> night = SceneObject::Create("Light")->AddComponent<Environment>();
    night->emissionStrength = 3;
    // Steps first, because the globals are set in the course of a frame.
    auto shown = [this] {
        Step();
        return Graphics::Globals().GetFloat("_EmissionStrength");
    };
    EXPECT_EQ(shown(), 3);
    // Code may set what shaders read, and change the rest of the light without losing that.
    Graphics::Globals().SetFloat("_EmissionStrength", 7);
    Environment::Current().ambientSky = Color::White();
    EXPECT_EQ(shown(), 7);
    EXPECT_EQ(Graphics::Globals().GetVector("_SkyLight"), Color::White().ToVector());
    Scenes::SetActive(first);
    // A change of environment does replace the 7 set by hand.
    EXPECT_EQ(shown(), 2);
    DestroyNow(night->GetSceneObject());
    DestroyNow(environment->GetSceneObject());
    // With no environment left, the default strength applies.
    EXPECT_EQ(shown(), 1);
}

TEST_F(LightingTest, ASteadyFrameAllocatesNothing) {
    // The driver takes memory as it likes.
    GraphicsDevice::Shutdown();
    environment->lampStrength = 1;
    // Halo, photo finish, sky and a moving train bring more of the drawing code into the measured
    // frames.
    SceneObject::Create("Lamp")->AddComponent<Lamp>()->halo = 1;
    MakeCamera({.hasPhotoFinish = true})->clearMode = ClearMode::Skybox;
    Ref<SceneObject> train = MakeFlat({3, 4, 0}, 1);
    auto run = [&] {
        for (int i = 0; i < 20; i++) {
            train->GetTransform()->SetPosition({3, 4, float(i)});
            Step();
        }
    };
    // The first run may allocate what is kept for later; the second repeats the same 20 positions
    // and must do without.
    run();
    Allocations allocations;
    run();
    // A failed expectation doesn't leave the test, so the device is started again for those that
    // follow.
    EXPECT_EQ(allocations.Count(), 0);
    GraphicsDevice::Start();
}

TEST_F(LightingTest, PhotosBlurWhatIsOutOfFocus) {
    Device::Current().SetResolution({64, 64}, false);
    Ref<Camera> camera = MakeCamera({.fieldOfView = 90, .hasPhotoFinish = true});
    camera->GetTransform()->SetPosition({0, 0, 100});
    MakeSquare({0, 0, 110}, Paint(Color::White()), 5);
    // The square is 10 away, where the view reaches 10 to each side, so it begins at (10 - 5) *
    // 3.2 = pixel 16. This pixel just inside the edge darkens once blur mixes in the background.
    auto inside = [&](Vector2 focus) {
        camera->focusRange = focus;
        Step();
        return Shown(16, 32).g;
    };
    EXPECT_GT(inside({5, 15}), 230);
    EXPECT_LT(inside({1, 2}), 200);
}

TEST_F(LightingTest, SharpThingsLeaveNoRimInTheBlurBehindThem) {
    Device::Current().SetResolution({64, 64}, false);
    Ref<Camera> camera = MakeCamera({.fieldOfView = 90, .hasPhotoFinish = true});
    camera->focusRange = {5, 15};
    camera->GetTransform()->SetPosition({0, 0, 100});
    // At distance 90 the view reaches 90 to each side, so this square fills it. It lies outside
    // the focus range and is blurred, while the black one at 10 stays sharp.
    MakeSquare({0, 0, 190}, Paint(Color::White()), 200);
    MakeSquare({0, 0, 110}, Paint(Color::Black()), 5);
    Step();
    // The black square begins at 16.
    EXPECT_LT(Shown(16, 32).g, 40);
    EXPECT_GT(Shown(15, 32).g, 230);
}

}  // namespace
}  // namespace Engine
