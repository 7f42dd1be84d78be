/*
 * Runs recorded command buffers and direct Graphics calls on the device and checks the resulting
 * pixels, above all when and in what order commands take effect. The usual path is to record into
 * a CommandBuffer, sometimes change a material or object afterwards, call Graphics::Execute, and
 * read a small render texture or the frame back. Targets are a few pixels in size, so that the
 * expected colour of a pixel can be worked out by hand. Row 0 is the bottom row in images and in
 * what is read back.
 */
#include "engine/graphics/CommandBuffer.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

// Adds the shapes, shaders and colours the tests share to the helpers of GraphicsTest. Each helper
// makes new objects, so a test may change or destroy them without touching another.
class CommandBufferTest : public GraphicsTest {
protected:
    /// Two rows: red above green.
    static Ref<Texture2D> RedAboveGreen() {
        Image image(1, 2);
        image.SetPixel(0, 0, {0, 255, 0});
        image.SetPixel(0, 1, {255, 0, 0});
        Ref<Texture2D> texture = New<Texture2D>(image, Texture2D::Mips::None);
        // Point filtering keeps the two rows pure when they are stretched; blended rows would
        // match neither expected colour.
        texture->SetFilter(FilterMode::Point);
        return texture;
    }
    /// The square from 0 to 1 of x and y, facing a viewer who looks along +z.
    static Ref<Mesh> Square() {
        Ref<Mesh> mesh = New<Mesh>();
        mesh->Set(VertexAttribute::Position,
                  std::vector<Vector3>{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}});
        // Both triangles run clockwise as seen by that viewer. A changed order would turn the
        // square's back to the camera.
        mesh->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
        return mesh;
    }
    // The lines are placed after the colour property and before the vertex stage, which is where
    // further properties or pass states such as "depth off" belong. A material whose _Color is
    // never set draws white, and DepthTexturesAreTargetsAndCanBeReadAndCompared relies on that.
    static Ref<Material> Plain(const std::string& lines = {}) {
        return New<Material>(Shader::FromText("shader Plain\ncolour _Color\n" + lines + R"(
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = _Color; }
)",
                                              "plain.shader"));
    }

    // Clear has alpha 0, unlike the opaque others, so a pixel nobody drew to can be told from one
    // painted black.
    const Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, white{255, 255, 255}, clear{0, 0, 0, 0};
};

// Recording must have no effect on the global properties: _V stays unknown because the buffer is
// never executed. The frame buffer is recorded as the property id -1, so it travels in the same
// TargetId as textures and named temporaries.
TEST_F(CommandBufferTest, RecordsAPlainListAndChangesNothing) {
    CommandBuffer commands("Test");
    Ref<Texture2D> picture = RedAboveGreen();
    commands.SetGlobalVector("_V", {1, 2, 3, 4});
    commands.Blit(picture, TargetId::FrameBuffer(), nullptr, 3);
    ASSERT_EQ(commands.List().size(), 2u);
    const auto& blit = std::get<Commands::Blit>(commands.List()[1]);
    EXPECT_EQ(blit.source, TargetId(picture));
    EXPECT_EQ(blit.target, TargetId(PropertyId(-1)));
    EXPECT_EQ(blit.pass, 3);
    EXPECT_EQ(Graphics::Globals().TryFind("_V"), nullptr);
    // A wrong target is reported by the recording call itself, not later by Execute.
    EXPECT_THROW(commands.Blit({}, picture), ArgumentError);
}

// The frame is 8 x 4, so the picture's two rows become green in rows 0 and 1 and red in rows 2 and
// 3. A plain copy from the frame buffer into a texture comes out upside down, and shaders that
// read it have to allow for this.
TEST_F(CommandBufferTest, ABlitFromTheFrameBufferArrivesTopRowFirst) {
    Graphics::Blit(RedAboveGreen(), TargetId::FrameBuffer());
    Image frame = Graphics::ReadFrame();
    EXPECT_EQ(frame.Pixel(0, 0), green);
    EXPECT_EQ(frame.Pixel(7, 3), red);

    Ref<RenderTexture> copy = New<RenderTexture>(8, 4);
    // This shader turns the picture over once more, so the copy has green at the bottom like the
    // frame.
    Ref<Material> upright = New<Material>(Shader::TryFind("Zelk/Util/CopyRGBUVStartsAtTop"));
    Graphics::Blit(TargetId::FrameBuffer(), copy);
    EXPECT_EQ(PixelOf(copy, 0, 0), red);
    Graphics::Blit(TargetId::FrameBuffer(), copy, upright);
    EXPECT_EQ(PixelOf(copy, 0, 0), green);
}

// Climbs the order of precedence one step at a time, then back down. Each candidate lights a
// different channel, so the pixel tells which texture was read.
TEST_F(CommandBufferTest, TheSourceOfABlitWinsOverMaterialTemporaryGlobalAndDefault) {
    Ref<Material> show = Fill("result = texture(_MainTex, uv);", "texture _MainTex = black");
    Ref<RenderTexture> target = New<RenderTexture>(1, 1);
    auto pixel = [&](std::uint8_t r, std::uint8_t g, std::uint8_t b) {
        Image image(1, 1);
        image.SetPixel(0, 0, {r, g, b});
        return New<Texture2D>(image);
    };
    Ref<Texture2D> global = pixel(10, 0, 0), own = pixel(0, 10, 0), source = pixel(0, 0, 10);

    // An empty source leaves _MainTex to the material, the globals and finally the default named
    // in the shader, here black.
    Graphics::Blit({}, target, show);
    EXPECT_EQ(PixelOf(target), Color32(0, 0, 0));
    Graphics::Globals().SetTexture("_MainTex", global);
    Graphics::Blit({}, target, show);
    EXPECT_EQ(PixelOf(target), Color32(10, 0, 0));
    show->SetMainTexture(own);
    Graphics::Blit({}, target, show);
    EXPECT_EQ(PixelOf(target), Color32(0, 10, 0));
    Graphics::Blit(source, target, show);
    EXPECT_EQ(PixelOf(target), Color32(0, 0, 10));
    // The source counted for that one blit and was not stored in the material, so its own texture
    // shows again.
    Graphics::Blit({}, target, show);
    EXPECT_EQ(PixelOf(target), Color32(0, 10, 0));
    // What is destroyed counts as unset.
    DestroyNow(own);
    Graphics::Blit({}, target, show);
    EXPECT_EQ(PixelOf(target), Color32(10, 0, 0));
}

// The same shader reads _Lent twice, once while the temporary exists and once after its release,
// where it falls back to the default white.
TEST_F(CommandBufferTest, TemporariesAreReadByNameUntilReleased) {
    Ref<Material> show = Fill("result = texture(_Lent, uv);", "texture _Lent = white");
    Ref<Material> paint = Fill("result = vec4(0.0, 1.0, 0.0, 1.0);");
    Ref<RenderTexture> during = New<RenderTexture>(1, 1), after = New<RenderTexture>(1, 1);
    CommandBuffer commands;
    commands.GetTemporary("_Lent", {2, 2});
    commands.Blit({}, PropertyId("_Lent"), paint);
    commands.Blit({}, during, show);
    commands.ReleaseTemporary("_Lent");
    commands.Blit({}, after, show);
    // Running it repeatedly shows that a run leaves no temporary behind: otherwise a later run
    // could start with _Lent still lent or fail to lend it again.
    for (int i = 0; i < 3; i++) Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(during), green);
    EXPECT_EQ(PixelOf(after), white);
}

// Two things with opposite timing: a global set by a command holds for the commands after it,
// whereas a material is looked up when the buffer runs.
TEST_F(CommandBufferTest, GlobalsChangeInTheOrderOfTheCommandsAndMaterialsAreReadWhenTheyRun) {
    Ref<Material> show = Fill("result = vec4(_Global.rgb * _Own, 1.0);", "number _Own = 1\nvector _Global");
    Ref<RenderTexture> first = New<RenderTexture>(1, 1), second = New<RenderTexture>(1, 1);
    CommandBuffer commands;
    commands.SetGlobalVector("_Global", {1, 0, 0, 0});
    commands.Blit({}, first, show);
    commands.SetGlobalVector("_Global", {0, 0, 1, 0});
    commands.Blit({}, second, show);
    // Set after both blits were recorded, yet both use it: 0.2 * 255 = 51 in the channel that the
    // global vector selects.
    show->SetFloat("_Own", .2f);
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(first), Color32(51, 0, 0));
    EXPECT_EQ(PixelOf(second), Color32(0, 0, 51));
    // Globals outlive the buffer that set them, so the last value remains.
    EXPECT_EQ(Graphics::Globals().GetVector("_Global"), (Vector4{0, 0, 1, 0}));
}

// The two switches are joined by "or": neither can turn off what the other turned on. All four
// combinations are tried, and the message prints the pair that failed.
TEST_F(CommandBufferTest, AKeywordIsOnWhenMaterialOrGlobalsSwitchItOn) {
    Ref<Material> show = Fill("result = NIGHT ? vec4(0.0) : vec4(1.0);", "keyword NIGHT");
    Ref<RenderTexture> target = New<RenderTexture>(1, 1);
    for (auto [own, global] : {std::pair{false, false}, {true, false}, {false, true}, {true, true}}) {
        show->SetKeyword("NIGHT", own);
        Graphics::Globals().SetKeyword("NIGHT", global);
        Graphics::Blit({}, target, show);
        EXPECT_EQ(PixelOf(target), own || global ? clear : white) << own << global;
    }
}

// Covers placement, depth test, property block and viewport in one target. The clear colour is
// blue, so any pixel no draw reached stays recognisable.
TEST_F(CommandBufferTest, MeshesAreDrawnWhereMatrixViewAndViewportPutThem) {
    Ref<RenderTexture> target = New<RenderTexture>(4, 4, 16);
    Ref<Material> material = Plain();
    material->SetColor("_Color", {1, 0, 0, 1});
    // Overrides the material's red for the one draw it is passed to. It hides the colour constant
    // of the same name, hence this->green below.
    auto green = std::make_shared<PropertyBlock>();
    green->SetColor("_Color", {0, 1, 0, 1});
    Ref<Mesh> square = Square();

    CommandBuffer commands;
    commands.SetRenderTarget(target);
    commands.ClearRenderTarget({.background = {0, 0, 1, 1}});
    // One unit is one pixel, x right and y up.
    commands.SetViewProjection(Matrix4x4::LookAt({0, 0, -5}, {0, 0, 0}),
                               Matrix4x4::Orthographic(0, 4, 0, 4, 0, 10));
    commands.DrawMesh(square, Matrix4x4::Translate({1, 0, 0}), material);
    // Farther away: hidden where both are.
    commands.DrawMesh(square, Matrix4x4::Translate({1, 0, 2}) * Matrix4x4::Scale({1, 2, 1}), material, 0, 0,
                      green);
    // From behind.
    commands.DrawMesh(square, Matrix4x4::Scale({-1, 1, 1}), material);
    // The projection still spans 4 units, but now over 2 pixels, so a unit is half a pixel. The
    // square of 2 x 2 units therefore fills just pixel (2, 2) and leaves (3, 3) blue.
    commands.SetViewport({2, 2, 2, 2});
    commands.DrawMesh(square, Matrix4x4::Scale({2, 2, 1}), material);
    Graphics::Execute(commands);

    EXPECT_EQ(PixelOf(target, 1, 0), red);
    EXPECT_EQ(PixelOf(target, 1, 1), this->green);
    EXPECT_EQ(PixelOf(target, 0, 0), blue);
    EXPECT_EQ(PixelOf(target, 2, 2), red);
    EXPECT_EQ(PixelOf(target, 3, 3), blue);
    // What a buffer binds ends with it.
    Graphics::Clear({.background = {1, 1, 1, 1}});
    EXPECT_EQ(Graphics::ReadFrame().Pixel(0, 0), white);
    EXPECT_EQ(PixelOf(target, 1, 0), red);
}

// Guards the record of what is bound. The middle draw has no triangles but brings a black texture
// for the same shader; the last draw must still show red, whether or not black got bound in
// between. The shader samples at height 0.75, the centre of the upper row, which is red.
TEST_F(CommandBufferTest, AnEmptyMeshLeavesNoTextureBehind) {
    Ref<Material> above = New<Material>(Shader::FromText(R"(shader Pictured
texture _MainTex
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = texture(_MainTex, vec2(0.5, 0.75)); }
)",
                                                         "pictured.shader"));
    above->SetMainTexture(RedAboveGreen());
    Ref<Material> other = New<Material>(above);
    other->SetMainTexture(Texture::Black());
    Ref<RenderTexture> target = New<RenderTexture>(2, 1);
    CommandBuffer commands;
    commands.SetRenderTarget(target);
    commands.SetViewProjection({}, Matrix4x4::Orthographic(0, 2, 0, 1, -1, 1));
    commands.DrawMesh(Square(), {}, above);
    commands.DrawMesh(New<Mesh>(), {}, other);
    commands.DrawMesh(Square(), Matrix4x4::Translate({1, 0, 0}), above);
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(target, 0), red);
    EXPECT_EQ(PixelOf(target, 1), red);
}

// Paints (200, 0, 0, 200) and draws (51, 102, 204, 128) over it with the state under test. For
// "blend alpha" the source weighs 128 / 255, about 0.502, so red is 51 * 0.502 + 200 * 0.498,
// about 125. Alpha is not weighted by itself: 128 + 200 * 0.498 is about 228. "Subtract" takes the
// source from what is there, and sums are cut off at 0 and 255.
TEST_F(CommandBufferTest, StatesOfPassesBlendMaskAndOffset) {
    struct {
        const char* lines;
        Color32 expected;
    } cases[] = {{"blend off", {51, 102, 204, 128}},
                 {"blend alpha", {126, 51, 102, 228}},
                 {"blend premultiplied", {151, 102, 204, 228}},
                 {"blend add", {251, 102, 204, 255}},
                 {"blend subtract", {149, 0, 0, 72}},
                 {"blend max", {200, 102, 204, 200}},
                 {"blend multiply", {40, 0, 0, 100}},
                 {"blend alpha keep", {126, 51, 102, 200}},
                 {"channels g", {200, 102, 0, 200}},
                 {"channels none", {200, 0, 0, 200}}};
    Ref<RenderTexture> target = New<RenderTexture>(1, 1);
    for (const auto& [lines, expected] : cases) {
        // Repainted for each case, since the previous one has changed the pixel.
        Graphics::Blit({}, target, Fill("result = vec4(200.0, 0.0, 0.0, 200.0) / 255.0;"));
        Graphics::Blit({}, target, Fill("result = vec4(51.0, 102.0, 204.0, 128.0) / 255.0;", lines));
        Color32 result = PixelOf(target);
        // Drivers may round a blend either way, so one step of difference is allowed.
        auto isClose = [](int a, int b) { return std::abs(a - b) <= 1; };
        EXPECT_TRUE(isClose(result.r, expected.r) && isClose(result.g, expected.g) &&
                    isClose(result.b, expected.b) && isClose(result.a, expected.a))
            << lines << ": " << int(result.r) << " " << int(result.g) << " " << int(result.b) << " "
            << int(result.a);
    }
}

// The mask marks the right pixel with 1 in the stencil and writes no colour; the content then
// covers both pixels but passes only where it finds the 1.
TEST_F(CommandBufferTest, StencilsMaskWhatFollows) {
    Ref<RenderTexture> target = New<RenderTexture>(2, 1, 24);
    // Both squares lie at the same depth, so the depth test is off to keep the first from hiding
    // the second. The content is made before the mask gets its stencil and stops writing colour,
    // and so still draws visibly.
    Ref<Material> mask = Plain("depth off"), content = New<Material>(mask);
    mask->SetStencil({.reference = 1, .operation = Stencil::Operation::Replace});
    mask->SetWritesColor(false);
    content->SetStencil({.reference = 1, .comparison = Comparison::Equal});
    content->SetColor("_Color", {0, 1, 0, 1});
    CommandBuffer commands;
    commands.SetRenderTarget(target);
    commands.ClearRenderTarget();
    commands.SetViewProjection({}, Matrix4x4::Orthographic(0, 2, 0, 1, -1, 1));
    commands.DrawMesh(Square(), Matrix4x4::Translate({1, 0, 0}), mask);
    commands.DrawMesh(Square(), Matrix4x4::Scale({2, 1, 1}), content);
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(target, 0), clear);
    EXPECT_EQ(PixelOf(target, 1), green);
}

// Follows one depth texture through its uses: as target, read back, compared in a shader, copied
// as the camera's depth and converted to fewer bits.
TEST_F(CommandBufferTest, DepthTexturesAreTargetsAndCanBeReadAndCompared) {
    Ref<RenderTexture> color = New<RenderTexture>(2, 1), shown = New<RenderTexture>(2, 1);
    Ref<RenderTexture> depth = New<RenderTexture>(RenderTextureDescription{2, 1, 24, RenderFormat::Depth});
    CommandBuffer commands;
    commands.SetRenderTarget(color, depth);
    commands.ClearRenderTarget();
    commands.SetViewProjection({}, Matrix4x4::Orthographic(0, 2, 0, 1, 0, 4));
    commands.DrawMesh(Square(), Matrix4x4::Translate({0, 0, 1}), Plain());
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(color, 0), white);
    // The square is at z = 1 in a range from 0 to 4, so its depth is 0.25; the other pixel keeps
    // the cleared depth of 1.
    EXPECT_NEAR(depth->ReadColors()[0].r, .25f, 1e-6f);
    EXPECT_EQ(depth->ReadColors()[1].r, 1);

    // A shadow sampler returns the result of a comparison, not the depth. The reference 0.5 is not
    // in front of 0.25, giving 0, but is in front of 1, giving 1.
    Ref<Material> compare = New<Material>(Shader::FromText(
        "shader T\nfragment\nuniform sampler2DShadow _Shadow;\nvoid main() { result = vec4(texture(_Shadow, vec3(uv, 0.5))); }\n",
        "t"));
    compare->SetTexture("_Shadow", depth);
    Graphics::Blit({}, shown, compare);
    EXPECT_EQ(PixelOf(shown, 0), clear);
    EXPECT_EQ(PixelOf(shown, 1), white);

    Ref<RenderTexture> kept = New<RenderTexture>(RenderTextureDescription{2, 1, 24, RenderFormat::Depth});
    // The shader below takes its input from the camera targets, not from the source of the blit,
    // which is empty.
    Graphics::SetCameraTargets(color, depth);
    Graphics::Blit({}, kept, New<Material>(Shader::TryFind("Zelk/Util/CopyDepthFromCameraDepth")));
    EXPECT_NEAR(kept->ReadColors()[0].r, .25f, 1e-6f);

    // Drivers copy neither between depths of different bits nor from colours.
    Ref<RenderTexture> coarse = New<RenderTexture>(RenderTextureDescription{2, 1, 16, RenderFormat::Depth});
    Graphics::Blit(depth, coarse);
    // One step of 16 bits is about 0.000015, so the tolerance is wider than for 24 bits.
    EXPECT_NEAR(coarse->ReadColors()[0].r, .25f, 1e-4f);
    // From a colour texture the red channel becomes the depth, here 0.
    Graphics::Blit(Texture::Black(), coarse);
    EXPECT_EQ(coarse->ReadColors()[0].r, 0);
}

// The levels measure 8, 4 and 2 pixels. All start red, then level 1 is replaced by a green picture
// made from the copy itself.
TEST_F(CommandBufferTest, TheHardestRecordingFillsEachLevelOfACopy) {
    Ref<RenderTexture> camera = New<RenderTexture>(8, 8);
    Graphics::Blit({}, camera, Fill("result = vec4(1.0, 0.0, 0.0, 1.0);"));
    Graphics::SetCameraTargets(camera, nullptr);
    Ref<RenderTexture> copy =
        New<RenderTexture>(RenderTextureDescription{.width = 8, .height = 8, .mipCount = 3});
    CommandBuffer commands;
    commands.Blit(TargetId::CameraColor(), copy);
    // Has to come before CopyTexture: run later, it would compute level 1 afresh from the red
    // level 0 and lose the green.
    commands.GenerateMips(copy);
    commands.GetTemporary("_Half", {4, 4});
    commands.Blit(copy, PropertyId("_Half"),
                  Fill("result = vec4(0.0, texture(_MainTex, uv).r, 0.0, 1.0);", "texture _MainTex"));
    // The temporary is 4 x 4 because that is the size of level 1. Level 2 was made earlier and
    // stays red.
    commands.CopyTexture(PropertyId("_Half"), 0, 0, copy, 0, 1);
    commands.ReleaseTemporary("_Half");
    Graphics::Execute(commands);

    Ref<Material> level = New<Material>(Shader::TryFind("Zelk/Util/CopyRGBLod"));
    Ref<RenderTexture> shown = New<RenderTexture>(1, 1);
    EXPECT_EQ(copy->MipCount(), 3);
    for (auto [lod, expected] : {std::pair{0, red}, {1, green}, {2, red}}) {
        level->SetFloat("_Lod", float(lod));
        Graphics::Blit(copy, shown, level);
        EXPECT_EQ(PixelOf(shown), expected) << lod;
    }
}

// Objects may be destroyed between recording and running. Commands that need them are then skipped
// without an exception, and the rest go on.
TEST_F(CommandBufferTest, WhatIsGoneIsLeftOut) {
    Ref<RenderTexture> target = New<RenderTexture>(1, 1), lost = New<RenderTexture>(1, 1);
    Ref<Material> white = Fill("result = vec4(1.0);"), lostMaterial = New<Material>(white);
    Ref<Mesh> mesh = Square();
    CommandBuffer commands;
    commands.Blit({}, target, lostMaterial);
    // When this target is gone, the white clear and draw that follow must not land on the frame
    // buffer or on the target used before.
    commands.SetRenderTarget(lost);
    commands.ClearRenderTarget({.background = Color::White()});
    commands.DrawMesh(mesh, {}, white);
    commands.Blit(lost, lost, white);
    for (const Ref<Object>& object : {Ref<Object>(lost), Ref<Object>(lostMaterial), Ref<Object>(mesh)})
        DestroyNow(object);
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(target), clear);
    EXPECT_EQ(Graphics::ReadFrame().Pixel(0, 0), clear);
}

// The buffer keeps the renderer, not its mesh, place or properties. Both changes below come after
// recording, so the square appears in the right pixel and in green.
TEST_F(CommandBufferTest, RendererIsAskedWhenTheCommandsRun) {
    class Renderer : public Object, public Drawable {
    public:
        Ref<Mesh> DrawnMesh() const override { return mesh; }
        Matrix4x4 DrawnAt() const override { return Matrix4x4::Translate({place, 0, 0}); }
        const PropertyBlock* DrawnWith() const override { return &properties; }
        Ref<Mesh> mesh = Square();
        float place = 0;
        PropertyBlock properties;
    };
    Ref<Renderer> renderer = New<Renderer>();
    Ref<RenderTexture> target = New<RenderTexture>(2, 1);
    CommandBuffer commands;
    commands.SetRenderTarget(target);
    commands.SetViewProjection({}, Matrix4x4::Orthographic(0, 2, 0, 1, -1, 1));
    commands.DrawRenderer(renderer, Plain());
    renderer->place = 1;
    renderer->properties.SetColor("_Color", {0, 1, 0, 1});
    Graphics::Execute(commands);
    EXPECT_EQ(PixelOf(target, 0), clear);
    EXPECT_EQ(PixelOf(target, 1), green);
}

// Counts belong to the frame that Present ends. The square and the blit are one draw of two
// triangles each, which makes 2 draws and 4 triangles.
TEST_F(CommandBufferTest, FramesAreCountedAndTimed) {
    CommandBuffer commands;
    commands.BeginSample("Outer");
    commands.BeginSample("Inner");
    commands.DrawMesh(Square(), {}, Plain());
    commands.EndSample();
    commands.Blit({}, TargetId::FrameBuffer(), Fill("result = vec4(1.0);"));
    commands.EndSample();
    Graphics::Execute(commands);
    GraphicsDevice::Present();
    EXPECT_EQ(GraphicsDevice::Statistics().draws, 2);
    EXPECT_EQ(GraphicsDevice::Statistics().triangles, 4);
    ASSERT_EQ(GraphicsDevice::Samples().size(), 2u);
    // Samples are listed in the order they began, so the enclosing one comes first and lasts at
    // least as long as the one inside it.
    EXPECT_EQ(GraphicsDevice::Samples()[0].id, PropertyId("Outer"));
    EXPECT_GE(GraphicsDevice::Samples()[0].milliseconds, GraphicsDevice::Samples()[1].milliseconds);
    // The frame buffer stays.
    EXPECT_EQ(Graphics::ReadFrame().Pixel(0, 0), white);
    GraphicsDevice::Present();
    // Nothing was drawn between the two calls of Present, so the counts begin again at zero.
    EXPECT_EQ(GraphicsDevice::Statistics().draws, 0);
}

}  // namespace
}  // namespace Engine
