#include "zelk/rendering/targets/RenderTextureUtil.h"

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/rendering/materials/ShaderParams.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/passes/GaussianBlur.h"
#include "zelk/rendering/passes/GraphicsUtil.h"
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

using RenderTextureUtilTest = CaptureFixture;
using enum RenderFormat;

TEST_F(RenderTextureUtilTest, FindsFormatsThatTheDeviceHas) {
    struct {
        std::vector<RenderFormat> missing;
        RenderFormat half, fixed, twoHalves;
    } const devices[] = {
        {{}, RHalf, R8, RgHalf},
        {{RHalf, R8}, RgHalf, Rg8, RgHalf},
        {{RHalf, RgHalf, R8, Rg8}, RFloat, Argb32, ArgbHalf},
        {{RHalf, RgHalf, ArgbHalf, RFloat, RgFloat}, Argb32, R8, ArgbFloat},
    };
    for (const auto& device : devices) {
        GraphicsDevice::Shutdown();
        GraphicsDevice::Start({.missingFormats = device.missing});
        EXPECT_EQ(RenderTextureUtil::RTF_RHalf(), device.half);
        EXPECT_EQ(RenderTextureUtil::RTF_RFixed(), device.fixed);
        EXPECT_EQ(RenderTextureUtil::RTF_RGHalf(), device.twoHalves);
    }
    GraphicsDevice::Shutdown();
    GraphicsDevice::Start();
}

TEST_F(RenderTextureUtilTest, ClearsAndConverts) {
    Ref<RenderTexture> active = New<RenderTexture>(1, 1), texture = New<RenderTexture>(4, 2, 24);
    RenderTexture::SetActive(active);
    RenderTextureUtil::ClearColorAndDepth(texture, Color::Hex(0xFF0000), 0.25f);
    EXPECT_EQ(PixelOf(texture), red);
    EXPECT_NEAR(texture->Depth()->ReadColors()[0].r, 0.25f, 0.001f);
    RenderTextureUtil::ClearAlpha(texture);
    EXPECT_EQ(PixelOf(texture), Color32(255, 0, 0, 0));
    EXPECT_EQ(RenderTexture::Active(), active);
    RenderTexture::SetActive(nullptr);

    Ref<Texture2D> rows = New<Texture2D>(1, 2);
    rows->SetPixels(std::vector<Color32>{red, blue});
    rows->Apply();
    Ref<Texture2D> copy = RenderTextureUtil::Convert(rows, Argb32, PixelFormat::Rgb8, {6, 4});
    EXPECT_EQ(copy->Pixels().Pixel(5, 0), red);
    EXPECT_EQ(copy->Pixels().Pixel(5, 3), blue);
    EXPECT_EQ(RenderTextureUtil::ConvertInvert(rows, Argb32, PixelFormat::Rgb8, {1, 2})->Pixels().Pixel(0, 0),
              blue);
}

TEST_F(RenderTextureUtilTest, SavesPictures) {
    RecordingDevice device;
    Device::Replace(&device);
    Ref<RenderTexture> texture = New<RenderTexture>(4, 2);
    RenderTextureUtil::ClearColor(texture, Color(1, 0, 0, 0.2f));
    for (bool withAlpha : {false, true}) {
        RenderTextureUtil::SavePNG(texture, withAlpha);
        std::vector<std::string> files = Files::List(device.PersistentFolder());
        ASSERT_EQ(files.size(), 1u);
        EXPECT_THAT(files[0], testing::StartsWith("ScreenShot_20"));
        std::string path = device.PersistentFolder() + "/" + files[0];
        EXPECT_EQ(Image::Load(path).Pixel(0, 0), withAlpha ? Color32(255, 0, 0, 51) : red);
        Files::Delete(path);
    }
    EXPECT_THROW(RenderTextureUtil::SavePNG(texture, "/no/such/folder/a.png", false), IoError);
    Device::Replace(nullptr);
}

TEST_F(RenderTextureUtilTest, ABlurIsAsWideAsItIsHigh) {
    Ref<RenderTexture> dot = New<RenderTexture>(200, 100), result = New<RenderTexture>(200, 100),
                       byName = New<RenderTexture>(200, 100);
    Ref<Material> reader = Fill("result = texture(_Blur1, uv);", "texture _Blur1");
    Graphics::Blit({}, dot, Fill("result = vec4(distance(uv * vec2(200, 100), vec2(100, 50)) < 10.0);"));
    for (bool isTemporary : {true, false}) {
        SCOPED_TRACE(isTemporary);
        GaussianBlur blur;
        CommandBuffer commands;
        blur.Ready(commands, {200, 100}, dot, 4, isTemporary);
        commands.Blit(blur.GetTexture(), result);
        commands.Blit({}, byName, reader);
        blur.Finish(commands);
        Graphics::Execute(commands);
        EXPECT_EQ(byName->ReadColors(), result->ReadColors());

        std::vector<Color> before = dot->ReadColors(), after = result->ReadColors();
        auto sum = [](const std::vector<Color>& pixels) {
            float total = 0;
            for (Color pixel : pixels) total += pixel.r;
            return total;
        };
        EXPECT_NEAR(sum(after), sum(before), 5);
        for (int distance : {0, 6, 12, 16}) {
            EXPECT_NEAR(after[std::size_t(50 * 200 + 100 + distance)].r,
                        after[std::size_t((50 + distance) * 200 + 100)].r, 0.01f)
                << distance;
        }
        EXPECT_GT(after[50 * 200 + 113].r, 0.05f);
    }
}

TEST_F(RenderTextureUtilTest, ASlightBlurReachesTheNextPixels) {
    Ref<Texture2D> dot = New<Texture2D>(8, 8);
    for (int i = 0; i < 64; i++) dot->SetPixel(i % 8, i / 8, i == 27 ? Color32(255, 255, 255) : black);
    dot->Apply();
    Ref<RenderTexture> result = New<RenderTexture>(8, 8);
    SimpleBlur blur;
    CommandBuffer commands;
    blur.Ready(commands, {8, 8}, dot);
    commands.Blit(blur.GetTexture(), result);
    blur.Finish(commands);
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(result, 3, 3).r, 64);
    EXPECT_EQ(PixelOf(result, 4, 3).r, 32);
    EXPECT_EQ(PixelOf(result, 2, 4).r, 16);
    EXPECT_EQ(PixelOf(result, 5, 3).r, 0);
}

TEST_F(RenderTextureUtilTest, FullScreenDrawsCanBeLimited) {
    Ref<RenderTexture> texture = New<RenderTexture>(8, 4);
    GraphicsUtil::SetPartialBlitRange({0.25f, -1, 0.5f, 3});
    Graphics::Blit({}, texture, Fill("result = vec4(1.0);"));
    EXPECT_EQ(PixelOf(texture, 1, 0).r, 0);
    EXPECT_EQ(PixelOf(texture, 2, 0).r, 255);
    EXPECT_EQ(PixelOf(texture, 5, 3).r, 255);
    EXPECT_EQ(PixelOf(texture, 6, 3).r, 0);
    GraphicsUtil::ResetPartialBlitRange();
    Graphics::Blit({}, texture, Fill("result = vec4(1.0);"));
    EXPECT_EQ(PixelOf(texture, 0, 0).r, 255);
}

TEST_F(RenderTextureUtilTest, ACamerasViewFitsTheTexture) {
    Ref<Camera> eye = MakeCamera({.isOrthographic = true, .orthographicSize = 1});
    for (bool isTemporary : {false, true}) {
        SCOPED_TRACE(isTemporary);
        Ref<RenderTexture> texture = New<RenderTexture>(16, 4);
        RenderTarget target("View");
        CommandBuffer commands;
        if (isTemporary) {
            target.GetTemporaryRT(commands, {.width = 16, .height = 4});
            CommandBufferExt::SetView(commands, *eye, target);
            commands.ClearRenderTarget();
        } else {
            CommandBufferExt::SetView(commands, *eye, texture);
        }
        commands.DrawMesh(Square(), Matrix4x4::Translate({0, 0, 5}), Paint(Color::White()));
        if (isTemporary) {
            commands.Blit(target, texture);
            target.ReleaseTemporaryRT(commands);
        }
        Graphics::Execute(commands);
        EXPECT_EQ(PixelOf(texture, 5, 0).r, 0);
        EXPECT_EQ(PixelOf(texture, 6, 0).r, 255);
        EXPECT_EQ(PixelOf(texture, 9, 3).r, 255);
        EXPECT_EQ(PixelOf(texture, 10, 3).r, 0);
    }
}

TEST_F(RenderTextureUtilTest, ShowsPicturesToWhoeverLooks) {
    Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescription{4, 2, 0, R8}, "Ink");
    RenderTextureSnapshotEx::Snapshot(texture);
    std::vector<std::string> seen;
    RenderTextureSnapshotEx::Action listener = [&](CommandBuffer&,
                                                   const RenderTextureSnapshotEx::Picture& picture) {
        seen.push_back(std::string(picture.name) + " " + std::to_string(picture.size.width) +
                       (picture.format == R8 ? " R8" : ""));
    };
    RenderTextureSnapshotEx::AddListener(listener);
    RenderTextureSnapshotEx::Snapshot(texture);
    RenderTextureSnapshotEx::Snapshot(Texture::White(), "Paper");
    RenderTextureSnapshotEx::Snapshot(RenderTarget("Nothing"));
    RenderTextureSnapshotEx::RemoveListener(listener);
    RenderTextureSnapshotEx::Snapshot(texture);
    EXPECT_THAT(seen, testing::ElementsAre("Ink 4 R8", "Paper 1"));
}

TEST_F(RenderTextureUtilTest, ShadersLearnTheShapeOfTheScreen) {
    EXPECT_TRUE(AreClose(ShaderParams::CalcAspect({1920, 1080}), Vector4{1.777778f, 0.5625f, 0, 1}));
    EXPECT_TRUE(AreClose(ShaderParams::CalcAspect({1080, 1920}), Vector4{0.5625f, 1.777778f, 1, 0}));
    EXPECT_EQ(ShaderParams::CalcAspect({5, 5}), (Vector4{1, 1, 0, 1}));
}

}  // namespace
}  // namespace Zelk
