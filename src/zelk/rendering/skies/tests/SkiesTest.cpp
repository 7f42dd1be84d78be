/*
 * Checks the skies by what can be seen of them from outside: global shader values, executed
 * commands and the pixels of a small screen. MakeSky gives a paused sky on a camera of its own, a
 * test then sets the sun and the clouds, and Step draws frames. Look and LargestJump reduce
 * pictures to 32 mean colours, so that a limit can be set to their change. Skies that would
 * disturb each other's picture or count are destroyed in between.
 */
#include <set>

#include "zelk/core/objects/SceneUtil.h"
#include "zelk/rendering/materials/SpecShaderManager.h"
#include "zelk/rendering/skies/Sky2DCamera.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/skies/SkyboxRenderCamera.h"
#include "zelk/rendering/skies/Sun.h"
#include "zelk/rendering/skies/SunsetPass.h"
#include "zelk/rendering/tests/CaptureFixture.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/save_data/records/SingleValueSaveData.h"

namespace Zelk {
namespace {

using Clouds::Kind;

// The Apply methods write their values at once, so these can be read without a frame being drawn.
Vector4 Global(const char* name) { return Graphics::Globals().GetVector(name); }
bool IsOn(const char* keyword) { return Graphics::Globals().IsKeywordOn(keyword); }

class SkiesTest : public CaptureFixture {
protected:
    void SetUp() override {
        CaptureFixture::SetUp();
        // SunsetPass draws for cameras with a side of more than 150 pixels, which the 160 here
        // just meets.
        SetScreen(160, 90);
        SpecShaderManager::Instance()->SetSpec(SpecShaderManager::MEDIUM);
    }

    /// On a camera that starts with the next frame. Fixed, paused and without clouds.
    template <class T>
    Ref<T> MakeSky(const CameraSettings& settings = {}) {
        camera = MakeCamera(settings);
        Ref<SceneObject> object = camera->GetSceneObject();
        object->SetActive(false);
        Ref<T> sky = object->AddComponent<T>();
        sky->randomKind = SeededSky::FIXED;
        // The sun stays where a test puts it. Process and Apply still work when a test calls them
        // itself.
        sky->pause = true;
        if constexpr (!std::same_as<T, Sun>) sky->cloudKind = Kind::None;
        object->SetActive(true);
        return sky;
    }

    /// How often that was drawn in a second.
    int TimesASecond(std::string_view sample) {
        int count = 0;
        auto listener = Graphics::OnExecute().Subscribe([&](const CommandBuffer* commands) {
            for (const Command& command : commands->List())
                if (auto* begin = std::get_if<Commands::BeginSample>(&command)) count += begin->id == sample;
        });
        Step(60);
        return count;
    }

    /// The mean colours of 8 x 4 parts of the screen.
    static std::vector<Vector3> Look() {
        Image picture = Graphics::ReadFrame();
        std::vector<Vector3> parts(32);
        // 88 of the 90 rows, so that four times 22 fit exactly. The pixel (45, 30) goes into part
        // 1 * 8 + 2 = 10, where each of 440 pixels has the same weight.
        for (int y = 0; y < 88; y++)
            for (int x = 0; x < 160; x++) {
                Color color = picture.Pixel(x, y);
                parts[std::size_t(y / 22 * 8 + x / 20)] += Vector3{color.r, color.g, color.b} / (20 * 22);
            }
        return parts;
    }
    /// The largest change of a part from one picture to the next, while `move` goes from 0 to 1.
    float LargestJump(int steps, const std::function<void(float)>& move) {
        float largest = 0;
        std::vector<Vector3> before;
        // `steps` + 1 pictures give `steps` comparisons. In the first round `before` is empty, so
        // whatever the first `move` changes does not count as a jump.
        for (int i = 0; i <= steps; i++) {
            move(float(i) / float(steps));
            clock.Advance(0.1);  // So that each frame is drawn anew.
            FrameLoop::Step();
            std::vector<Vector3> now = Look();
            for (std::size_t part = 0; part < before.size(); part++)
                largest = std::max(largest, Length(now[part] - before[part]));
            before = std::move(now);
        }
        return largest;
    }
};

TEST_F(SkiesTest, ASeedAlwaysMeansTheSameSky) {
    Ref<Sky2DPass> flat = MakeSky<Sky2DPass>({.isOrthographic = true});
    Ref<SunsetPass> round = MakeSky<SunsetPass>();
    for (SeededSky* sky : std::initializer_list<SeededSky*>{flat.Get(), round.Get()}) {
        // A fixed sky ignores its seed in Make. Turned to RANDOM after that, it keeps the 5, and
        // the second Make below draws from it.
        sky->seed = 5;
        sky->Make();
        sky->randomKind = SeededSky::RANDOM;
    }
    EXPECT_EQ(flat->windSpeed + round->windSpeed, 0) << "fixed skies stay as they are";
    flat->Make();
    round->Make();
    auto all = [](const auto& sky, Vector2 sun, float own) {
        return std::vector{sky.skyRandom, sun.x,       sun.y,           own,
                           sky.windSpeed, sky.windRot, sky.cloudAmount, sky.cloudRandom};
    };
    using testing::FloatNear, testing::Pointwise;
    // The numbers pin the order in which the lots are drawn. Both skies have the same `skyRandom`,
    // because it is the first number that each takes from the same seed.
    EXPECT_THAT(all(*flat, flat->sunPosition, flat->sunsetHeightFactor),
                Pointwise(FloatNear(1e-5f), {0.867728f, -1.220742f, -0.520238f, 0.763643f, 0.015341f,
                                             1.352362f, 0.505662f, 0.400674f}));
    // The zeros fill the places of what this sky lacks: its sun is an angle, which the lot leaves
    // alone.
    EXPECT_THAT(all(*round, {}, 0), Pointwise(FloatNear(1e-5f), {0.867728f, 0.f, 0.f, 0.f, 0.006439f,
                                                                 3.701884f, 0.297952f, 0.388527f}));
    EXPECT_EQ(flat->cloudKind, Kind::Circle);
    EXPECT_EQ(round->cloudKind, Kind::Radiatus);
    EXPECT_TRUE(flat->circleLine && round->rings);
}

TEST_F(SkiesTest, TheSeedComesFromWhereTheSceneSays) {
    auto seedOf = [&](SeededSky::RandomKind kind) {
        Ref<Sun> sun = SceneObject::Create("Sun")->AddComponent<Sun>();
        sun->randomKind = kind;
        sun->Initialize();
        return sun->seed;
    };
    EXPECT_EQ(seedOf(SeededSky::FIXED), SceneUtil::SceneUniqueSeed());
    EXPECT_EQ(seedOf(SeededSky::SCENE_UNIQUE), SceneUtil::SceneUniqueSeed());
    EXPECT_NE(seedOf(SeededSky::RANDOM), seedOf(SeededSky::RANDOM));
    // The two suns differ as long as nothing is stored under the key. Once 77 is there, it is
    // taken. The key is the one that Sun's constructor hands to FlatSky.
    EXPECT_NE(seedOf(SeededSky::GLOBAL_PARAMETER), seedOf(SeededSky::GLOBAL_PARAMETER));
    GlobalParameterManager::Instance()->StoreInt("Zelk/SunRandomSeed", 77);
    EXPECT_EQ(seedOf(SeededSky::GLOBAL_PARAMETER), 77);
}

TEST_F(SkiesTest, CountsTheSunsThatSet) {
    Ref<Sun> sun = MakeSky<Sun>();
    // Takes the difference, since the counter runs on from case to case. Process gets the whole
    // time in one piece.
    auto countAfter = [&](float from, float velocity, float seconds) {
        int before = AfterSunsetCountSaveData::Value();
        sun->sunPosition = {0, from};
        sun->sunVelocity = {0.5f, velocity};
        sun->Process(seconds);
        return AfterSunsetCountSaveData::Value() - before;
    };
    // From 0.5 down by 1 * 0.5 the sun ends exactly at 0, which already counts as set. Sideways it
    // moves by 0.5 * 0.5 = 0.25.
    EXPECT_EQ(countAfter(0.5f, -1, 0.5f), 1);
    EXPECT_EQ(sun->sunPosition, (Vector2{0.25f, 0}));
    EXPECT_EQ(countAfter(0, -1, 1), 0) << "it has set before";
    EXPECT_EQ(countAfter(-0.5f, 1, 1), 0) << "it rises";
    EXPECT_EQ(sun->sunPosition, (Vector2{-0.5f, 0.5f}));
    // A sun as high as 8 stays put, although its velocity would bring it to 7.
    EXPECT_EQ(countAfter(8, -1, 1), 0);
    EXPECT_EQ(sun->sunPosition.y, 8) << "it is gone for good";
}

TEST_F(SkiesTest, ShadersFollowTheFlatSun) {
    // `night` and `sunset` are shares. Of the last three flags exactly one is true in each row; at
    // -0.46, where the shares are 0.55 and 0.45, it is `isDaytime`.
    struct Case {
        float height;
        float night, sunset;
        bool isNightKeyword, isNight, isSunset, isDaytime;
        Color color;
    };
    Ref<Sun> sun = MakeSky<Sun>();
    sun->horizon = 0.25f;
    sun->sunsetHeightFactor = 0.5f;
    // The colour depends on the height times the factor 0.5. Height 0.5 gives 0.25, halfway
    // between the keys 0 and 0.5 in Sun::Apply, so red is 0.75. Height -0.7 gives -0.35, which is
    // below the first key and takes its colour.
    for (const Case& time : {Case{4, 0, 0, false, false, false, true, {1, 1, 1}},
                             Case{1.5f, 0, 0.625f, false, false, true, false, {1, 0.225f, 0}},
                             Case{0.5f, 0, 0.875f, false, false, true, false, {0.75f, 0.1f, 0}},
                             Case{-0.25f, 0, 1, false, false, true, false, {0.43055f, 0.1f, 0}},
                             Case{-0.46f, 0.55f, 0.45f, false, false, false, true, {0.3f, 0.1f, 0.2f}},
                             Case{-0.7f, 1, 0, true, true, false, false, {0, 0, 0.3f}}}) {
        SCOPED_TRACE(time.height);
        sun->sunPosition = {1, time.height};
        sun->Apply();
        Vector4 params = Global("_SunParams");
        EXPECT_NEAR(params.z, time.night, 1e-3f);
        EXPECT_NEAR(params.w, time.sunset, 1e-3f);
        EXPECT_EQ(IsOn("NIGHT"), time.isNightKeyword);
        EXPECT_EQ(sun->IsNight(), time.isNight);
        EXPECT_EQ(sun->IsSunset(), time.isSunset);
        EXPECT_EQ(sun->IsDaytime(), time.isDaytime);
        EXPECT_LT(Length(Global("_SunColor").Xyz() - time.color.ToVector().Xyz()), 2e-3f);
    }
    EXPECT_EQ(Global("_SkyParams"), (Vector4{0.25f, 0.5f, 2.5f, sun->skyRandom}));
}

TEST_F(SkiesTest, PlacesInTheFlatSkyDoNotDependOnTheScreensShape) {
    Ref<Sky2DPass> sky = MakeSky<Sky2DPass>({.isOrthographic = true, .orthographicSize = 2});
    camera->GetTransform()->SetPosition({0, 1, 0});
    for (bool isPortrait : {false, true}) {
        SetScreen(isPortrait ? 90 : 160, isPortrait ? 160 : 90);
        Step();
        // At height 1 and with a half height of 2 the camera sees from -1 to 3, so the horizon at
        // 0 is a quarter of the way up.
        EXPECT_FLOAT_EQ(sky->horizon, 0.25f);
        EXPECT_FLOAT_EQ(sky->SkyScale(), 2.5f * 9 / 16);
        EXPECT_EQ(sky->ConvertSkyScreenAspect(0.5f, 0.25f), Vector2());
        // From the horizon to the upper edge, and from the left to the right one.
        Vector2 corner = sky->ConvertSkyScreenAspect(1, 1);
        // The shorter side measures 2.8125 and the longer one 5 in both shapes. Above the horizon
        // are 0.75 of the height, so the corner is at about (2.5, 2.11) in landscape and (1.41,
        // 3.75) in portrait.
        float shorter = 2 * sky->SkyScale(), longer = shorter * 16 / 9;
        EXPECT_FLOAT_EQ(corner.x, (isPortrait ? shorter : longer) / 2);
        EXPECT_FLOAT_EQ(corner.y, (isPortrait ? longer : shorter) * 0.75f);
    }
}

TEST_F(SkiesTest, TheRoundSunGoesRoundItsAxis) {
    struct Case {
        Vector3 axis;
        float degrees;
        Vector3 sun;
        bool isNight;
    };
    Ref<SunsetPass> sky = MakeSky<SunsetPass>();
    // At 90 and 270 degrees y is 0, above the limit of -0.1, so it is not night yet. The axis (0,
    // 0, 1) makes Apply use its other direction for the cross product. An axis of zero has to give
    // a sun of zero and no invalid numbers.
    for (const Case& time : {Case{{1, 0, 0}, 0, {0, -1, 0}, true}, Case{{1, 0, 0}, 90, {0, 0, -1}, false},
                             Case{{1, 0, 0}, 180, {0, 1, 0}, false}, Case{{1, 0, 0}, 270, {0, 0, 1}, false},
                             Case{{0, 0, 1}, 0, {-1, 0, 0}, false}, Case{{0, 0, 0}, 50, {0, 0, 0}, false}}) {
        SCOPED_TRACE(time.degrees);
        sky->sunRatationAxis = time.axis;
        sky->sunPosition = time.degrees;
        Step();
        EXPECT_LT(Length(Global("_SunParams").Xyz() - time.sun), 1e-5f);
        EXPECT_EQ(IsOn("NIGHT"), time.isNight);
    }
}

TEST_F(SkiesTest, ASkyThatIsSwitchedOffIsGone) {
    auto expectGone = [&](const Ref<SeededSky>& sky) {
        Step();
        // The camera clears to red, so red here means that nothing was drawn over it.
        EXPECT_NE(Shown(80, 60), red);
        sky->SetEnabled(false);
        Step();
        EXPECT_EQ(Shown(80, 60), red);
        DestroyNow(sky->GetSceneObject());
    };
    CameraSettings plain{.clearMode = ClearMode::Color, .background = Color(red)};
    expectGone(MakeSky<SunsetPass>(plain));
    plain.isOrthographic = true;
    expectGone(MakeSky<Sky2DPass>(plain));

    Ref<SunsetPass> round = MakeSky<SunsetPass>();
    camera->clearMode = ClearMode::Skybox;
    // The clear mode was changed after the sky was made. Switching it off and on lets OnEnable see
    // the new mode.
    round->SetEnabled(false);
    round->SetEnabled(true);
    EXPECT_EQ(camera->clearMode, ClearMode::Color);
    round->SetEnabled(false);
    EXPECT_EQ(camera->clearMode, ClearMode::Skybox);
}

TEST_F(SkiesTest, ClearSkiesForgetTheirClouds) {
    Ref<SunsetPass> sky = MakeSky<SunsetPass>();
    sky->sunPosition = 180;
    sky->cloudAmount = 0.6f;
    Step();
    // The amount is 0.6 already, but without a kind of cloud it must not show. As the sun stands
    // still, exactly the same colours have to come back in the end.
    std::vector<Vector3> clear = Look();
    sky->cloudKind = Kind::Cumulus;
    Step(10);
    EXPECT_NE(Look(), clear);
    sky->cloudKind = Kind::None;
    Step(10);
    EXPECT_EQ(Look(), clear);
}

TEST_F(SkiesTest, TheMorningComesAtOnceOnSlowDevices) {
    SpecShaderManager::Instance()->SetSpec(SpecShaderManager::LOW);
    Ref<SunsetPass> sky = MakeSky<SunsetPass>();
    sky->cloudKind = Kind::Cumulus;
    sky->cloudAmount = 0.6f;
    Step();
    // The timer alone would wait up to 5 seconds here, but the change from night to day is a
    // reason to draw as well. The 6 seconds further down force another drawing: if it looks the
    // same, the first one left nothing out.
    sky->sunPosition = 180;
    Step();
    std::vector<Vector3> morning = Look();
    clock.Advance(6);
    Step();
    EXPECT_EQ(Look(), morning) << "the clouds have their light already";
}

TEST_F(SkiesTest, WhatIsCostlyIsDrawnAsOftenAsTheDeviceAllows) {
    struct Case {
        SpecShaderManager::SpecKind spec;
        int flat, round;
    };
    // For the round sky the rate is 5 + 10 * 0.5 = 10 at MEDIUM and 5 + 10 * 1 = 15 at HIGH. At
    // LOW it is one in 5 seconds, so none falls into the second that is counted.
    for (const Case& device : {Case{SpecShaderManager::LOW, 5, 0}, Case{SpecShaderManager::MEDIUM, 10, 10},
                               Case{SpecShaderManager::HIGH, 15, 15}}) {
        SCOPED_TRACE(device.spec);
        SpecShaderManager::Instance()->SetSpec(device.spec);
        Ref<SceneObject> object = MakeSky<Sky2DPass>({.isOrthographic = true})->GetSceneObject();
        // Takes the first drawing, which is due at once, out of the count.
        Step(2);
        EXPECT_EQ(TimesASecond("P_Sky2DPost"), device.flat);
        DestroyNow(object);

        Ref<SunsetPass> round = MakeSky<SunsetPass>();
        // Without it the post shader fills the screen in each frame under the name "P_Sky2DCopy",
        // and there would be nothing to count.
        round->blitMode = true;
        Step(2);
        EXPECT_EQ(TimesASecond("P_Sky2DPost"), device.round);
        DestroyNow(round->GetSceneObject());
    }
}

// A whole day in a minute, as a player may see it.
TEST_F(SkiesTest, ADayPassesWithoutAJumpInColor) {
    Ref<Sky2DPass> flat = MakeSky<Sky2DPass>({.isOrthographic = true});
    flat->cloudKind = Kind::Cumulus;
    flat->cloudAmount = 0.5f;
    // Each of the 600 steps takes 0.1 seconds. The flat sun sinks from 3 to -4, by about 0.012 a
    // step; the round one below turns by 0.6 degrees.
    EXPECT_LT(LargestJump(600, [&](float time) { flat->sunPosition = {0, 3 - 7 * time}; }), 0.05f);
    DestroyNow(flat->GetSceneObject());

    Ref<SunsetPass> round = MakeSky<SunsetPass>();
    round->cloudKind = Kind::Cumulus;
    round->cloudAmount = 0.5f;
    EXPECT_LT(LargestJump(600, [&](float time) { round->sunPosition = 360 * time; }), 0.05f);
}

TEST_F(SkiesTest, CloudsComeOutOfNothing) {
    Ref<Sky2DPass> sky = MakeSky<Sky2DPass>({.isOrthographic = true});
    for (Kind kind : {Kind::Radiatus, Kind::Circle, Kind::Cumulus, Kind::Cumulonibmus}) {
        SCOPED_TRACE(int(kind));
        sky->cloudKind = kind;
        sky->cloudAmount = 0;
        // The amount grows by 0.015 a step. The new kind and the fall from the 0.6 of the kind
        // before come ahead of the first picture, so they are not compared.
        EXPECT_LT(LargestJump(40, [&](float share) { sky->cloudAmount = 0.6f * share; }), 0.12f);
    }
}

TEST_F(SkiesTest, ATransparentPictureGoesWithTheFlatSkysCamera) {
    Layers::SetNames({"Default", "UI"});
    camera = MakeCamera();
    camera->GetSceneObject()->AddComponent<Sky2DCamera>();
    camera->orthographicSize = 3;
    Step();
    EXPECT_TRUE(camera->isOrthographic);
    EXPECT_TRUE(camera->GetSceneObject()->TryGetComponent<Sky2DPass>());
    Ref<Camera> other = camera->GetTransform()
                            ->TryFindChild("TransparentCamera")
                            ->GetSceneObject()
                            ->TryGetComponent<Camera>();
    EXPECT_EQ(other->orthographicSize, 3);
    EXPECT_EQ(PixelOf(other->targetTexture, 5, 5), Color32(0, 0, 0, 0));
}

TEST_F(SkiesTest, ThereAreSkiesWithoutClouds) {
    Ref<Sun> sun = MakeSky<Sun>({.isOrthographic = true});
    camera->GetSceneObject()->AddComponent<Sky2DCamera::SkyPass>();
    auto skyAt = [&](float height) {
        sun->sunPosition = {0, height};
        // A paused sun does not tell the shaders by itself, so this has to happen before the frame
        // that reads the values.
        sun->Apply();
        Step();
        return Color(Shown(20, 80));
    };
    Color day = skyAt(4), night = skyAt(-4);
    EXPECT_GT(day.b, day.r + 0.3f);
    EXPECT_LT(night.b, 0.3f);
}

TEST_F(SkiesTest, ThereAreCloudsWithoutASky) {
    Ref<Sky2DPass> sky = MakeSky<Sky2DPass>({.isOrthographic = true});
    sky->cloudKind = Kind::Test;
    Step();
    // The frame before has told the shaders about the clouds, and the cloud pass alone now draws
    // from that.
    sky->SetEnabled(false);
    camera->GetSceneObject()->AddComponent<Sky2DCamera::CloudPass>();
    Step();
    std::set<int> shades;
    for (int x = 0; x < 160; x++) shades.insert(Shown(x, 80).r);
    // Both shades have to occur and none between them, so an even picture fails too.
    EXPECT_EQ(shades, (std::set{0, 255}));
}

TEST_F(SkiesTest, TheBackdropIsOnePictureAllAround) {
    Layers::SetNames({"Default", "Freeze"});
    const Vector3 ways[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    const Color colors[] = {
        red, green, blue, Color::White(), Color(Color32(255, 255, 0)), Color(Color32(0, 255, 255))};
    for (bool hasDepth : {false, true}) {
        std::vector<Ref<SceneObject>> walls;
        for (int i = 0; i < 6; i++) {
            // To the right of the middle of each view, when one looks there with the head up.
            Quaternion turn = Quaternion::LookRotation(ways[i]);
            Ref<MeshRenderer> wall = MakeSquare(turn * Vector3{4, 0, 10}, Paint(colors[i]), 4);
            wall->GetTransform()->SetRotation(turn);
            // Layer 1 is "Freeze", the second of the names set above, so the walls get into the
            // backdrop.
            wall->GetSceneObject()->SetLayer(1);
            walls.push_back(wall->GetSceneObject());
        }
        camera = MakeCamera({.fieldOfView = 60});
        Ref<SkyboxRenderCamera> skybox = camera->GetSceneObject()->AddComponent<SkyboxRenderCamera>();
        skybox->depthWrite = hasDepth;
        skybox->textureSize = 64;
        Step();
        // The start in that frame took the picture. From here on the walls can be seen in the
        // backdrop alone.
        for (const Ref<SceneObject>& wall : walls) DestroyNow(wall);
        // Before and behind what was there.
        Ref<MeshRenderer> near = MakeSquare({0, 0, 5}, Paint(Color32(255, 0, 255)), 0.5f);
        Ref<MeshRenderer> far = MakeSquare({0, 0, 20}, Paint(Color32(255, 0, 255)), 2);
        for (int i = 0; i < 6; i++) {
            SCOPED_TRACE(i);
            camera->GetTransform()->SetRotation(Quaternion::LookRotation(ways[i]));
            near->GetTransform()->SetPosition(camera->GetTransform()->Rotation() * Vector3{1, 0, 5});
            far->GetTransform()->SetPosition(camera->GetTransform()->Rotation() * Vector3{10, 0, 20});
            near->GetTransform()->SetRotation(camera->GetTransform()->Rotation());
            far->GetTransform()->SetRotation(camera->GetTransform()->Rotation());
            Step();
            // One unit of x / z is about 78 pixels, counted from the middle at 80: the near square
            // at 1 / 5 is seen at 95 and the far one at 10 / 20 at 119. The point (110, 70) is
            // outside both and shows the backdrop. The walls stood at distance 10, behind the near
            // square and before the far one, which they hide if their depth was kept.
            EXPECT_EQ(Shown(95, 45), Color32(255, 0, 255));
            EXPECT_EQ(Shown(110, 70), Color32(colors[i]));
            EXPECT_EQ(Shown(119, 45), hasDepth ? Color32(colors[i]) : Color32(255, 0, 255));
        }
        DestroyNow(camera->GetSceneObject());
        DestroyNow(near->GetSceneObject());
        DestroyNow(far->GetSceneObject());
    }
}

}  // namespace
}  // namespace Zelk
