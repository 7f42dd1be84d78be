#pragma once

#include <vector>

#include "engine/graphics/CommandBuffer.h"
#include "engine/math/Quaternion.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Paints on a texture with a round pen:
///
///     Brush brush;
///     brush.SetCanvas(texture);
///     brush.SetRadius(0.1f);
///     brush.Draw({0.5f, 0.5f});
///
/// Several draws between BeginDraw and EndDraw cost little more than one. A stroke remembers what the canvas
/// showed at its beginning and how thick the paint lies, over any number of draws. Main thread only.
class Brush {
public:
    /// How the pen changes the canvas. It is also the pass of the pen's shader.
    enum class Mode {
        None,
        /// Toward the colour, as its alpha says.
        Blend,
        Overwrite,
        Add,
        Sub,
        // As Blend, but the canvas' alpha grows or shrinks.
        BlendAlphaAdd,
        BlendAlphaSub,
        // For textures of two numbers: these alone change.
        OverwriteFloat2,
        AddFloat2,
        BlendFloat2
    };

    Brush();
    Brush(const Brush&) = delete;
    ~Brush() { Dispose(); }

    /// The point at the canvas' middle, and the height of the canvas in the same length.
    void SetCanvas(const Ref<RenderTexture>& texture, Vector2 center, float scale);
    /// From 0 to 1 upward, and as far to the right as the canvas is wide.
    void SetCanvas(const Ref<RenderTexture>& texture);
    void SetColor(Vector4 newColor) { color = newColor; }
    void SetColor(Color newColor) { color = newColor.ToVector(); }
    /// The same number in all channels.
    void SetColor(float number) { color = {number, number, number, number}; }
    void SetRadius(float newRadius) { radius = newRadius; }
    /// As a share of the canvas' shorter side in pixels, for canvases that are measured in pixels.
    void SetRadiusRate(float rate) {
        radius = -1;
        radiusRate = rate;
    }
    float Radius() const;
    /// The edge is soft between these distances from it, as shares of the radius.
    void SetSmoothstep(float min, float max) { softness = {min, max}; }
    void SetAlpha(float newAlpha) { alpha = newAlpha; }
    void SetMode(Mode newMode) { mode = newMode; }
    /// Where it is red nothing is painted. Null takes it away.
    void SetMask(const Ref<RenderTexture>& texture) { mask = texture; }
    /// How much of a stroke has dried after each draw.
    void SetStrokeDetermine(float share) { strokeDetermine = share; }
    void SetCircleBrush(int segments) { pen = BuildCapsuleMesh(segments); }

    /// The part of the canvas that a pen there touches, from 0 to 1: left, bottom, right, top.
    Vector4 CalcRange(Vector2 position) const;
    Vector4 CalcRange(Vector2 start, Vector2 end) const { return Union(CalcRange(start), CalcRange(end)); }
    static Vector4 Union(Vector4 a, Vector4 b);

    void BeginStroke();
    void EndStroke();
    void BeginDraw(bool isStroke) {
        if (isStroke) BeginStroke();
        BeginDraw2();
    }
    void EndDraw();
    // The same without beginning and ending strokes.
    void BeginDraw2();
    void EndDraw2();

    // Outside of a draw these are one of their own, which also ends the stroke.
    void Draw(Vector2 position) { Draw(position, position); }
    void Draw(Vector2 start, Vector2 end);

    /// Fills a texture.
    static void PaintAll(const Ref<RenderTexture>& target, Mode mode, Vector4 color);
    /// A line with round ends, for the pen's shader: positions tell the end, normals the way out from there.
    static Ref<Mesh> BuildCapsuleMesh(int segments);

    void Dispose();

private:
    struct Placement {
        Matrix4x4 matrix;
        float length;
    };
    RenderTextureDescription LikeCanvas() const;
    void DrawPen(const Placement& placement, int pass);
    void SettleStroke();

    Ref<RenderTexture> canvas;
    Vector2 canvasCenter;
    float canvasScale = 1;
    Ref<RenderTexture> mask;
    Vector4 color{1, 1, 1, 1};
    float radius = 1;
    float radiusRate = 0.1f;
    Vector2 softness{0, 1};
    float alpha = 1;
    Mode mode = Mode::Blend;
    Ref<Mesh> pen;
    float strokeDetermine = 0;

    RenderTarget canvasCopy{"canvasCopy"};
    RenderTarget thickness{"thickness"};
    RenderTarget thicknessCopy{"thicknessCopy"};
    RenderTarget temp{"paintTemp"};
    CommandBuffer commands{"Brush"};
    std::vector<Placement> penList;
    bool drawing = false;
};

}  // namespace Zelk
