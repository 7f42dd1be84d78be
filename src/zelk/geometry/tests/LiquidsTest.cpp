/*
 * Paints with brushes and runs liquid simulations on small textures, then reads single texels back
 * and compares them with values worked out by hand. The brush tests come first, since the later
 * tests use the brush to place pushes, walls, ink and waves. A field records its step into a
 * command buffer, and executing that buffer repeatedly moves the simulation on. Places given to
 * the brush are fractions of the canvas, while the checks count texels, so 0.25 of a canvas 32
 * wide is texel 8.
 */
#include "engine/rendering/tests/RenderingTest.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/geometry/fields/VectorFieldObject.h"
#include "zelk/geometry/fields/WaveField.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

using Mode = Brush::Mode;

class LiquidsTest : public GraphicsTest {
protected:
    static constexpr int size = 32;

    static Ref<RenderTexture> MakeTexture(RenderFormat format = RenderFormat::Argb32,
                                          Color color = Color::Clear()) {
        Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescription{size, size, 0, format});
        RenderTextureUtil::ClearColor(texture, color);
        return texture;
    }
    // Reads the whole texture back and picks one texel, row by row: (24, 16) in a width of 32 is
    // element 16 * 32 + 24 = 536.
    static Color At(const Ref<RenderTexture>& texture, int x, int y) {
        return texture->ReadColors()[std::size_t(y * texture->Width() + x)];
    }
    /// Paints a dot in the middle.
    static void Dot(const Ref<RenderTexture>& texture, Vector4 color, Vector2 at = {0.5f, 0.5f}) {
        Brush brush;
        brush.SetCanvas(texture);
        // This mode changes red and green and leaves blue and alpha alone, which suits velocity
        // textures with two channels as well as masks and heights read from red.
        brush.SetMode(Mode::AddFloat2);
        brush.SetRadius(0.12f);
        brush.SetColor(color);
        brush.Draw(at);
    }
    template <class Field>
    static void Run(Field& field, int steps) {
        CommandBuffer step;
        // Recorded once and executed many times, so the commands must carry the state of one step
        // over to the next by themselves.
        field.AppendCommand(step);
        for (int i = 0; i < steps; i++) Graphics::Execute(step);
    }
};

TEST_F(LiquidsTest, EachModePaintsInItsWay) {
    struct Case {
        Mode mode;
        Color expected;
    };
    // The canvas is {0.2, 0.4, 0.6, 0.5} and the paint {1, 0.4, 0, 0.5}. Blend gives red 0.2 * 0.5
    // + 1 * 0.5 = 0.6 and alpha 0.5 + 0.5 * 0.5 = 0.75. Sums stop at 1 and differences at 0, as
    // the format holds nothing beyond. The Float2 modes keep blue 0.6 and alpha 0.5 of the canvas.
    for (const Case& paint :
         {Case{Mode::None, {0.2f, 0.4f, 0.6f, 0.5f}}, Case{Mode::Blend, {0.6f, 0.4f, 0.3f, 0.75f}},
          Case{Mode::Overwrite, {1, 0.4f, 0, 0.5f}}, Case{Mode::Add, {1, 0.8f, 0.6f, 1}},
          Case{Mode::Sub, {0, 0, 0.6f, 0}}, Case{Mode::BlendAlphaAdd, {0.6f, 0.4f, 0.3f, 1}},
          Case{Mode::BlendAlphaSub, {0.6f, 0.4f, 0.3f, 0}},
          Case{Mode::OverwriteFloat2, {1, 0.4f, 0.6f, 0.5f}}, Case{Mode::AddFloat2, {1, 0.8f, 0.6f, 0.5f}},
          Case{Mode::BlendFloat2, {0.6f, 0.4f, 0.6f, 0.5f}}}) {
        SCOPED_TRACE(int(paint.mode));
        Ref<RenderTexture> canvas = MakeTexture(RenderFormat::Argb32, {0.2f, 0.4f, 0.6f, 0.5f});
        Brush::PaintAll(canvas, paint.mode, {1, 0.4f, 0, 0.5f});
        // Two opposite corners, (0, 31) and (31, 0), show that the paint reaches the edges.
        for (int corner : {0, size - 1})
            EXPECT_LT(Length(At(canvas, corner, size - 1 - corner).ToVector() - paint.expected.ToVector()),
                      0.01f);
    }
}

TEST_F(LiquidsTest, ThePenDrawsLinesWhereTheMaskLetsIt) {
    Ref<RenderTexture> canvas = MakeTexture(), mask = MakeTexture();
    // Red in the mask keeps paint away, here around texel (8, 8), where the line begins.
    Dot(mask, {1, 0, 0, 1}, {0.25f, 0.25f});
    Brush brush;
    brush.SetCanvas(canvas);
    brush.SetRadius(0.1f);
    // A very narrow soft edge, so that texels well inside the line are exactly 1 and those outside
    // exactly 0.
    brush.SetSmoothstep(0, 0.01f);
    brush.SetMask(mask);
    brush.Draw({0.25f, 0.25f}, {0.75f, 0.75f});
    EXPECT_LT(At(canvas, 8, 8).r, 0.2f) << "masked";
    EXPECT_EQ(At(canvas, 16, 16).r, 1);
    EXPECT_EQ(At(canvas, 24, 24).r, 1);
    EXPECT_EQ(At(canvas, 28, 28).r, 0) << "beyond the end";
    EXPECT_EQ(At(canvas, 24, 8).r, 0);

    // The range is the box around the line, widened by the radius: x from 0.5 - 0.1 to 0.75 + 0.1,
    // y from 0.5 - 0.1 to 0.5 + 0.1.
    EXPECT_EQ(brush.CalcRange({0.5f, 0.5f}, {0.75f, 0.5f}), (Vector4{0.4f, 0.4f, 0.85f, 0.6f}));
    // The rate refers to the size of the canvas: 0.25 of 32 texels is 8.
    brush.SetRadiusRate(0.25f);
    EXPECT_EQ(brush.Radius(), 8);
}

TEST_F(LiquidsTest, AStrokeDoesNotDarkenWhereItCrossesItself) {
    struct Case {
        Mode mode;
        bool isStroke;
        float expected;
    };
    // Three separate dots of alpha 0.5 blend to 0.5, 0.75 and 0.875, or add up to 1. Within one
    // stroke they count as a single layer, which stays at 0.5.
    for (const Case& paint : {Case{Mode::Blend, false, 0.875f}, Case{Mode::Blend, true, 0.5f},
                              Case{Mode::Add, false, 1}, Case{Mode::Add, true, 0.5f}}) {
        SCOPED_TRACE(testing::Message() << int(paint.mode) << paint.isStroke);
        Ref<RenderTexture> canvas = MakeTexture(RenderFormat::Argb32, {0, 0, 0, 1});
        Brush brush;
        brush.SetCanvas(canvas);
        brush.SetRadius(0.2f);
        brush.SetSmoothstep(0, 0.01f);
        brush.SetMode(paint.mode);
        brush.SetAlpha(0.5f);
        if (paint.isStroke) brush.BeginStroke();
        for (int draw = 0; draw < 3; draw++) {
            brush.BeginDraw2();
            brush.Draw({0.5f, 0.5f});
            brush.EndDraw2();
        }
        // Read before the stroke ends, so the canvas must show the stroke while it is still being
        // drawn.
        EXPECT_NEAR(At(canvas, 16, 16).r, paint.expected, 0.01f);
        if (paint.isStroke) brush.EndStroke();
    }
}

TEST_F(LiquidsTest, AStrokeLastsOverSeveralDraws) {
    Ref<RenderTexture> canvas = MakeTexture();
    Brush brush;
    brush.SetCanvas(canvas);
    brush.SetRadius(0.2f);
    brush.SetStrokeDetermine(0.5f);
    Ref<Texture> thick;
    // The layer that holds the wet paint is found by watching the executed commands: the last
    // render target set is kept.
    auto listener = Graphics::OnExecute().Subscribe([&](const CommandBuffer* commands) {
        for (const Command& command : commands->List())
            if (auto* set = std::get_if<Commands::SetRenderTarget>(&command)) thick = set->color.GetTexture();
    });
    // The stroke runs from BeginDraw to EndDraw; the pairs with a 2 in between only part its
    // draws.
    brush.BeginDraw(true);
    brush.Draw({0.25f, 0.5f});
    brush.EndDraw2();
    brush.BeginDraw2();
    brush.Draw({0.75f, 0.5f});
    brush.EndDraw2();
    ASSERT_NE(thick, canvas);
    // Held apart from the watched variable, which changes again with the next render target that
    // is set.
    auto layer = static_cast<RenderTexture*>(thick.Get());
    // Half of the wet paint settles after each draw. The first dot has gone through two draws, 1 *
    // 0.5 * 0.5 = 0.25, the second through one.
    EXPECT_NEAR(At(layer, 8, 16).r, 0.25f, 0.05f) << "has settled twice";
    EXPECT_NEAR(At(layer, 24, 16).r, 0.5f, 0.05f);
    // Ending the stroke brings what is still wet onto the canvas, so both dots are nearly full
    // there.
    brush.EndDraw();
    EXPECT_GT(At(canvas, 8, 16).r, 0.9f);
    EXPECT_GT(At(canvas, 24, 16).r, 0.9f);
}

TEST_F(LiquidsTest, ALiquidFlowsAroundWalls) {
    FlowField flow(size, size);
    EXPECT_EQ(At(flow.VelocityTexture(), 9, 9), Color(0, 0, 0, 1));
    Ref<RenderTexture> push = MakeTexture(RenderTextureUtil::RTF_RGHalf()), wall = MakeTexture();
    // A push to the right in the middle; the half float format holds the 4, which a fixed one
    // would cut to 1.
    Dot(push, {4, 0, 0, 1});
    Dot(wall, {1, 0, 0, 1}, {0.75f, 0.5f});
    flow.SetAffectedFlowmap(push);
    Ref<RenderTexture> result = flow.VelocityTexture();
    Run(flow, 20);
    // The velocity stays in the same texture after the steps, so those who hold it need not fetch
    // it again.
    EXPECT_EQ(flow.VelocityTexture(), result);
    EXPECT_GT(At(result, 16, 16).r, 1);
    // The speed where the wall will stand, taken first as the measure for what may be left there
    // later.
    float open = At(result, 24, 16).r;
    EXPECT_GT(open, 0.01f);
    EXPECT_LT(At(result, 16, 26).r, 0) << "it comes back at the sides";

    flow.SetBound(wall);
    Run(flow, 20);
    EXPECT_NEAR(At(result, 24, 16).r, 0, 0.3f * open);
    EXPECT_GT(std::abs(At(result, 22, 20).g), 0.01f) << "it gives way";
}

TEST_F(LiquidsTest, InkGoesWithTheFlowAndFades) {
    Ref<RenderTexture> flow = MakeTexture(RenderTextureUtil::RTF_RGHalf(), {1, 0, 0, 1});
    InkField ink(size, size, RenderFormat::R8);
    Dot(ink.InkTexture(), {1, 0, 0, 1});
    CommandBuffer step;
    ink.AppendCommand(step, flow, 2, 0.05f);
    for (int i = 0; i < 2; i++) Graphics::Execute(step);
    // Each execution makes two steps of two texels, so two executions carry the dot from 16 to 24.
    // Four fades of 0.05 leave about 0.8 of it.
    EXPECT_NEAR(At(ink.InkTexture(), 24, 16).r, 0.8f, 0.1f) << "two steps of two texels, twice";
    EXPECT_EQ(At(ink.InkTexture(), 16, 16).r, 0);
}

TEST_F(LiquidsTest, MudGoesWithTheFlowAndIsLit) {
    Ref<RenderTexture> flow = MakeTexture(RenderTextureUtil::RTF_RGHalf(), {1, 0, 0, 1});
    Ref<RenderTexture> slope = MakeTexture(RenderTextureUtil::RTF_RGHalf());
    MuddyField mud(size, size);
    Ref<RenderTexture> result = mud.MuddyTexture();
    // A copy of the pattern at the start is needed, as the step writes its result into the same
    // texture.
    std::vector<Color> before = result->ReadColors();
    CommandBuffer step;
    mud.AppendCommand(step, flow, slope);
    Graphics::Execute(step);
    EXPECT_EQ(mud.MuddyTexture(), result);
    // One execution shifts the pattern by two texels to the right. Columns start at 4, so that the
    // source at x - 2 lies inside the texture.
    for (int y = 0; y < size; y += 5)
        for (int x = 4; x < size; x += 3)
            EXPECT_NEAR(At(result, x, y).r, before[std::size_t(y * size + x - 2)].r, 0.01f) << x << ", " << y;

    float dark = At(result, 16, 16).g;
    // The recorded commands refer to the slope texture, so clearing it to another value affects
    // the next executions without recording anew. Red carries the mud and green its light.
    RenderTextureUtil::ClearColor(slope, {-1, 1, 0, 1});
    for (int i = 0; i < 10; i++) Graphics::Execute(step);
    EXPECT_GT(At(result, 16, 16).g, dark + 0.05f);
}

TEST_F(LiquidsTest, WavesRunInCirclesAndStopAtWalls) {
    WaveField waves(size, size, true);
    waves.dampingVel = waves.dampingPos = 1;
    Dot(waves.HeightTexture(), {1, 0, 0, 1});
    Run(waves, 12);
    auto height = [&](int x, int y) { return At(waves.HeightTexture(), x, y).r; };
    EXPECT_LT(height(16, 16), 0.5f);
    EXPECT_GT(std::abs(height(24, 16)), 0.01f);
    EXPECT_NEAR(height(24, 16), height(16, 24), 1e-3f);
    // The dot's centre lies between texels 15 and 16, so the mirror image of 24 is 31 - 24 = 7.
    EXPECT_NEAR(height(24, 16), height(7, 16), 1e-3f);
    // The normals are twice as fine as the heights here: (48, 32) belongs to height (24, 16).
    Color normal = At(waves.NormalTexture(), 48, 32);
    // Red is the slope, positive where the height falls to the right.
    EXPECT_NEAR(normal.r, 8 * (height(23, 16) - height(25, 16)), 0.3f);

    WaveField basin(size, size, false);
    basin.boundTexture = MakeTexture();
    // Nine dots, four texels apart with a radius of 0.12 * 32 = 3.84 texels, overlap to a wall
    // without gaps from one edge to the other.
    for (int i = 0; i <= 8; i++) Dot(basin.boundTexture, {1, 0, 0, 1}, {0.75f, float(i) / 8});
    Dot(basin.HeightTexture(), {1, 0, 0, 1}, {0.3f, 0.5f});
    Run(basin, 40);
    EXPECT_EQ(At(basin.HeightTexture(), 24, 16).r, 0);
    EXPECT_EQ(At(basin.HeightTexture(), 30, 16).r, 0) << "behind the wall";
    // Shows that the waves are still alive before the wall, so the zeros above are not those of
    // still water.
    EXPECT_NE(At(basin.HeightTexture(), 18, 16).r, 0);
}

using VectorFieldObjectTest = RenderingTest;

TEST_F(VectorFieldObjectTest, LinesLeadWhereItFlows) {
    Device::Current().SetResolution({64, 64}, false);
    MakeCamera({.isOrthographic = true, .orthographicSize = 1});
    auto flow = New<RenderTexture>(RenderTextureDescription{16, 16, 0, RenderTextureUtil::RTF_RGHalf()});
    RenderTextureUtil::ClearColor(flow, {3, 0, 0, 1});
    Ref<SceneObject> object = SceneObject::Create("Vectors");
    object->GetTransform()->SetPosition({0, 0, 5});
    Ref<VectorFieldObject> lines = object->AddComponent<VectorFieldObject>();
    lines->Create({0, 0}, 1, 2, 2);
    lines->SetFlowTexture(flow);
    Step();
    Image picture = Graphics::ReadFrame();
    // The line lies on the border between two pixel rows and may be drawn in either, so both
    // count.
    auto isLine = [&](int x, int y) { return picture.Pixel(x, y).r > 0 || picture.Pixel(x, y - 1).r > 0; };
    // Three texels of sixteen, from each place of the grid on.
    for (int x : {16, 32, 48})
        for (int y : {16, 32, 48}) {
            // At 32 pixels per unit the grid points are 16 pixels apart, and a line is 3 / 16 of a
            // unit or 6 pixels long. It thus covers x + 2 but neither x - 2 nor x + 8.
            EXPECT_FALSE(isLine(x - 2, y));
            EXPECT_TRUE(isLine(x + 2, y));
            EXPECT_FALSE(isLine(x + 8, y));
        }
}

}  // namespace
}  // namespace Zelk
