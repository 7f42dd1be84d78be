/*
 * Checks the pictures that CaptureManager takes of a single object: what they show, which area of
 * the screen they cover, how much of them is empty and how long they live. The scene is scaled so
 * that metres and pixels agree, which lets every expected number be worked out by hand. Each test
 * moves the same two-coloured part, captures it and reads the area and transparency that Capture
 * writes back.
 */
#include "game/puzzle/CaptureManager.h"

#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Sprite.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

/// A screen of 200 x 100 pixels, each of which is a metre.
class CaptureManagerTest : public RenderingTest {
protected:
    void SetUp() override {
        Device::Current().SetResolution({200, 100}, false);
        Layers::SetNames({"Default", "UI", "Capture"});
        camera = MakeCamera({.background = Color::White(), .isOrthographic = true, .orthographicSize = 50});
        // Hides the part from the camera in the first test, so a picture that shows red and blue
        // was not just cut from the screen.
        MakeSquare({0, 0, 30}, Paint(green), 80);  // In front of everything.
        part = SceneObject::Create("Part");
        // The part still stands at the origin, so the squares lie 5 below and 5 above its centre:
        // together 10 wide and 20 high.
        MakeSquare({0, -5, 60}, Paint(red), 5)->GetTransform()->SetParent(part->GetTransform());
        MakeSquare({0, 5, 60}, Paint(blue), 5)->GetTransform()->SetParent(part->GetTransform());
    }
    // The layer names are global and would otherwise reach the next test.
    ~CaptureManagerTest() override {
        Layers::SetNames({"Default"});
        Zelk::SingletonUtil::FinishAll();
    }

    // The reference points into the texture, so the picture has to outlive its use.
    const Image& PicturePixels(const Ref<Sprite>& picture) const {
        return static_cast<Texture2D&>(*picture->GetTexture()).Pixels();
    }

    Ref<Camera> camera;
    Ref<SceneObject> part;
    CaptureManager captures;
    // Capture fills this and transparency.
    Rect area;
    float transparency = 0;
};

TEST_F(CaptureManagerTest, APictureShowsThePartAlone) {
    part->GetTransform()->SetPosition({-30, 10, 0});
    // A part that is switched off has to be captured too, and is expected to be active afterwards.
    part->SetActive(false);
    Ref<Sprite> picture = captures.Capture(camera, part, area, transparency);
    // 10 pixels wide and 20 high, around (70, 60).
    EXPECT_EQ(area, Rect(45, 90, 50, 60));
    const Image& pixels = PicturePixels(picture);
    ASSERT_EQ(Zelk::Size2D(picture->Size()), Zelk::Size2D(50, 60));
    // The part's centre is at (25, 30) of the picture and rows count upwards, so red is 5 below it
    // and blue 5 above. Column 10 lies in the margin of 20 around the part.
    EXPECT_EQ(pixels.Pixel(25, 25), red);
    EXPECT_EQ(pixels.Pixel(25, 35), blue);
    EXPECT_EQ(pixels.Pixel(10, 30).a, 0);
    // The part covers 10 x 20 = 200 of 50 x 60 = 3000 pixels.
    EXPECT_FLOAT_EQ(transparency, 1 - 200.f / 3000);

    // All is as it was.
    EXPECT_TRUE(part->IsActive());
    EXPECT_EQ(part->Layer(), 0);
    EXPECT_FALSE(camera->targetTexture);
    EXPECT_EQ(camera->background, Color::White());

    Ref<Sprite> outline = captures.CreateOutline(picture);
    EXPECT_EQ(outline->Size(), picture->Size());
    const Image& line = PicturePixels(outline);
    EXPECT_EQ(line.Pixel(1, 1).a, 0);
    int count = 0;
    // Walks along the middle row from the left edge to the centre, where the outline has to be
    // crossed.
    for (int x = 0; x < 25; x++) count += line.Pixel(x, 30).a > 100;
    EXPECT_GT(count, 0);
}

TEST_F(CaptureManagerTest, WhatIsNotOnTheScreenIsTransparent) {
    struct Case {
        Vector3 place;
        Rect area;
        float transparency;
    };
    // Areas are left, top, width and height. In the first case 5 x 10 pixels remain on the screen;
    // with 20 around them that makes 45 x 50 = 2250. When nothing can be seen, only the margins
    // are left, 40 x 40 around the corner (0, 0).
    const Case cases[] = {
        // Half of it is beyond the left and the lower edge.
        {{-100, -50, 0}, {-20, 30, 45, 50}, 1 - 50.f / 2250},
        {{500, 0, 0}, {-20, 20, 40, 40}, 1},
        {{0, 0, -100}, {-20, 20, 40, 40}, 1},
    };
    for (const Case& each : cases) {
        part->GetTransform()->SetPosition(each.place);
        Ref<Sprite> picture = captures.Capture(camera, part, area, transparency);
        EXPECT_LT(Distance(area.Min(), each.area.Min()), 1e-3f) << each.place.x;
        EXPECT_EQ(picture->Size(), each.area.Size()) << each.place.x;
        EXPECT_FLOAT_EQ(transparency, each.transparency);
    }
}

TEST_F(CaptureManagerTest, PicturesGoWithTheirMaker) {
    Ref<Sprite> picture;
    {
        CaptureManager others;
        picture = others.Capture(camera, part, area, transparency);
    }
    // The maker is gone after the block; a frame passes before the picture is looked for.
    Step();
    EXPECT_FALSE(picture);
}

}  // namespace
