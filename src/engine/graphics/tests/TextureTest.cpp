#include "engine/graphics/Texture.h"

#include "engine/base/Errors.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

class TextureTest : public GraphicsTest {
protected:
    /// What a shader sees at a point of the texture.
    static Color32 Sample(const Ref<Texture>& texture, float x, float y, float lod = 0) {
        static const char* code = "result = textureLod(_MainTex, _At.xy, _At.z);";
        Ref<Material> material = Fill(code, "texture _MainTex\nvector _At");
        material->SetVector("_At", {x, y, lod, 0});
        Ref<RenderTexture> target = New<RenderTexture>(1, 1);
        Graphics::Blit(texture, target, material);
        return PixelOf(target);
    }
};

TEST_F(TextureTest, ChangesShowAfterApply) {
    for (PixelFormat format : {PixelFormat::Rgba8, PixelFormat::Rgb8, PixelFormat::R8}) {
        Ref<Texture2D> texture = New<Texture2D>(2, 2, format, Texture2D::Mips::Full);
        texture->SetFilter(FilterMode::Point);
        texture->Apply();
        std::uint8_t alpha = format == PixelFormat::Rgba8 ? 0 : 255;
        EXPECT_EQ(Sample(texture, .1f, .1f), Color32(0, 0, 0, alpha));
        texture->SetPixel(1, 0, {255, 0, 0});
        EXPECT_EQ(Sample(texture, .9f, .1f), Color32(0, 0, 0, alpha));
        texture->Apply();
        EXPECT_EQ(Sample(texture, .9f, .1f), Color32(255, 0, 0));
        EXPECT_EQ(Sample(texture, .9f, .9f), Color32(0, 0, 0, alpha));
        EXPECT_NEAR(Sample(texture, .1f, .9f, 1).r, 64, 1);  // The smaller level too.
    }
}

TEST_F(TextureTest, FilterAndWrapFollowTheirSettings) {
    Ref<Texture2D> texture = New<Texture2D>(2, 1);
    texture->SetPixels(std::vector<Color32>{{0, 0, 0}, {200, 0, 0}});
    texture->SetFilter(FilterMode::Point);
    EXPECT_EQ(Sample(texture, .6f, 0).r, 200);
    EXPECT_EQ(Sample(texture, 1.2f, 0).r, 0);
    texture->SetFilter(FilterMode::Bilinear);
    EXPECT_EQ(Sample(texture, .5f, 0).r, 100);
    texture->SetFilter(FilterMode::Point);
    texture->SetWrap(WrapMode::Clamp);
    EXPECT_EQ(Sample(texture, 1.2f, 0).r, 200);
    texture->SetWrap(WrapMode::Mirror);
    EXPECT_EQ(Sample(texture, 1.8f, 0).r, 0);
}

TEST_F(TextureTest, ReadPixelsTakesTheActiveTextureOrTheFrameBuffer) {
    Ref<RenderTexture> target = New<RenderTexture>(4, 4);
    Graphics::Blit({}, target, Fill("result = vec4(gl_FragCoord.xy * 10.0 / 255.0, 0.0, 1.0);"));
    Graphics::Blit({}, TargetId::FrameBuffer(), Fill("result = vec4(0.0, 0.0, 1.0, 1.0);"));
    Ref<Texture2D> texture = New<Texture2D>(3, 3);
    RenderTexture::SetActive(target);
    texture->ReadPixels({1, 2, 9, 1}, 0, 1);
    EXPECT_EQ(texture->Pixels().Pixel(0, 1), Color32(15, 25, 0));
    EXPECT_EQ(texture->Pixels().Pixel(2, 1), Color32(35, 25, 0));
    EXPECT_EQ(texture->Pixels().Pixel(0, 0), Color32(0, 0, 0, 0));
    texture->ReadPixels({-1, -1, 2, 2});
    EXPECT_EQ(texture->Pixels().Pixel(1, 1), Color32(5, 5, 0));
    // Destroying the active texture leaves none active.
    DestroyNow(target);
    texture->ReadPixels({0, 0, 1, 1});
    EXPECT_EQ(texture->Pixels().Pixel(0, 0), Color32(0, 0, 255));
}

TEST_F(TextureTest, AForgottenTextureIsShownButNotRead) {
    Ref<Texture2D> texture = New<Texture2D>(1, 1);
    texture->SetPixel(0, 0, {1, 2, 3});
    texture->ApplyAndForget();
    EXPECT_FALSE(texture->IsReadable());
    EXPECT_THROW(texture->SetPixel(0, 0, {}), InvalidOperationError);
    EXPECT_EQ(Sample(texture, 0, 0), Color32(1, 2, 3));
    texture->Resize(2, 2);
    EXPECT_EQ(Sample(texture, 0, 0), Color32(0, 0, 0, 0));
}

TEST_F(TextureTest, ChangesBeforeAResizeAreForgotten) {
    Ref<Texture2D> texture = New<Texture2D>(64, 64);
    texture->Apply();
    texture->SetPixel(63, 63, {255, 0, 0});
    texture->Resize(1, 1);
    EXPECT_EQ(Sample(texture, 0, 0), Color32(0, 0, 0, 0));
    texture->SetPixel(0, 0, {1, 2, 3});
    texture->Apply();
    EXPECT_EQ(Sample(texture, 0, 0), Color32(1, 2, 3));
}

TEST_F(TextureTest, EachFaceOfACubemapIsUprightFromTheMiddle) {
    // The lower right corner of each face is white, the rest has the face's own colour.
    std::array<Image, 6> faces;
    for (int i = 0; i < 6; i++) {
        faces[i] = Image(2, 2);
        for (int pixel = 0; pixel < 4; pixel++)
            faces[i].SetPixel(pixel % 2, pixel / 2, Color32(i * 20, 0, 0));
        faces[i].SetPixel(1, 0, {255, 255, 255});
        if (i % 2) faces[i] = faces[i].Converted(PixelFormat::Rgb8);
    }
    Ref<Cubemap> cubemap = New<Cubemap>(faces);
    cubemap->SetFilter(FilterMode::Point);
    Ref<Material> look = Fill("result = texture(_Cube, _Direction.xyz);", "cubemap _Cube\nvector _Direction");
    look->SetTexture("_Cube", cubemap);
    Ref<RenderTexture> target = New<RenderTexture>(1, 1);
    auto see = [&](Vector3 direction) {
        look->SetVector("_Direction", {direction.x, direction.y, direction.z, 0});
        Graphics::Blit({}, target, look);
        return PixelOf(target);
    };
    struct {
        Vector3 forward, right, up;
    } views[] = {{{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}},
                 {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
                 {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}}};
    for (int i = 0; i < 6; i++) {
        const auto& view = views[i];
        EXPECT_EQ(see(view.forward + view.right * .5f - view.up * .5f), Color32(255, 255, 255)) << i;
        EXPECT_EQ(see(view.forward - view.right * .5f - view.up * .5f), Color32(i * 20, 0, 0)) << i;
        EXPECT_EQ(see(view.forward + view.right * .5f + view.up * .5f), Color32(i * 20, 0, 0)) << i;
    }
    faces[3] = Image(1, 1);
    EXPECT_THROW(New<Cubemap>(faces), ArgumentError);
}

TEST_F(TextureTest, RenderTexturesHoldWhatTheirFormatCan) {
    using enum RenderFormat;
    Ref<Material> paint = Fill("result = vec4(0.1, 3.5, -2.0, 0.5);");
    struct {
        RenderFormat format;
        Color expected;
        float precision;
    } cases[] = {{Argb32, {.1f, 1, 0, .5f}, .003f},   {R8, {.1f, 0, 0, 1}, .003f},
                 {Rg8, {.1f, 1, 0, 1}, .003f},        {RHalf, {.1f, 0, 0, 1}, .0001f},
                 {RgHalf, {.1f, 3.5f, 0, 1}, .0001f}, {ArgbHalf, {.1f, 3.5f, -2, .5f}, .0001f},
                 {RFloat, {.1f, 0, 0, 1}, 0},         {RgFloat, {.1f, 3.5f, 0, 1}, 0},
                 {ArgbFloat, {.1f, 3.5f, -2, .5f}, 0}};
    for (const auto& [format, expected, precision] : cases) {
        Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescription{2, 2, 0, format});
        EXPECT_EQ(texture->Format(), format);
        EXPECT_EQ(texture->ReadColors()[3].r, 0);
        Graphics::Blit({}, texture, paint);
        Color color = texture->ReadColors()[3];
        EXPECT_NEAR(color.r, expected.r, precision) << int(format);
        EXPECT_NEAR(color.g, expected.g, precision) << int(format);
        EXPECT_NEAR(color.b, expected.b, precision) << int(format);
        EXPECT_NEAR(color.a, expected.a, precision) << int(format);
    }
}

TEST_F(TextureTest, ALesserDeviceGetsTheNearestFormat) {
    using enum RenderFormat;
    GraphicsDevice::Shutdown();
    GraphicsDevice::Start({.missingFormats = {R8, RHalf, RgHalf, RFloat, ArgbHalf, ArgbFloat}});
    EXPECT_FALSE(RenderTexture::IsSupported(R8));
    for (auto [wanted, expected] :
         {std::pair{R8, Rg8}, {RHalf, RgFloat}, {ArgbFloat, Argb32}, {Depth, Depth}})
        EXPECT_EQ(New<RenderTexture>(RenderTextureDescription{1, 1, 0, wanted})->Format(), expected);
    GraphicsDevice::Shutdown();
    GraphicsDevice::Start();
}

TEST_F(TextureTest, WhatIsReadableSurvivesAnotherDevice) {
    Ref<Texture2D> texture = New<Texture2D>(1, 1);
    texture->SetPixel(0, 0, {7, 8, 9});
    texture->Apply();
    EXPECT_EQ(Sample(texture, 0, 0), Color32(7, 8, 9));
    GraphicsDevice::Shutdown();
    EXPECT_EQ(Sample(texture, 0, 0), Color32(0, 0, 0, 0));  // Runs, and draws nothing.
    GraphicsDevice::Start();
    EXPECT_EQ(Sample(texture, 0, 0), Color32(7, 8, 9));
}

TEST_F(TextureTest, ThePoolLendsByDescription) {
    RenderTextureDescription small{2, 2}, large{4, 4};
    Ref<RenderTexture> first = RenderTexture::GetTemporary(small),
                       second = RenderTexture::GetTemporary(small);
    EXPECT_FALSE(first == second);
    RenderTexture::ReleaseTemporary(first);
    RenderTexture::ReleaseTemporary(first);
    EXPECT_FALSE(RenderTexture::GetTemporary(large) == first);
    EXPECT_EQ(RenderTexture::GetTemporary(small), first);
    EXPECT_FALSE(RenderTexture::GetTemporary(small) == first);

    RenderTexture::ReleaseTemporary(second);
    std::size_t id = second.Id();
    second = nullptr;
    for (int frame = 0; frame < 10; frame++) {
        GraphicsDevice::Present();
        SweepObjects();
    }
    EXPECT_NE(RenderTexture::GetTemporary(small).Id(), id);
}

}  // namespace
}  // namespace Engine
