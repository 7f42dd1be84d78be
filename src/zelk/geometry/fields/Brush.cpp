/*
 * Paints pen strokes on a canvas by recording commands that run only when the draw ends.
 * BeginDraw2 copies the textures that the shader reads and sets up the view, Draw adds a mesh for
 * each line and notes its placement, and EndDraw2 executes it all. A stroke spans several such
 * rounds: BeginStroke keeps a copy of the canvas and an empty thickness texture, to which EndDraw2
 * adds the noted placements. Whether the thickness texture is empty tells the other methods if a
 * stroke is going on. A canvas must be set before anything is drawn or measured.
 */
#include "zelk/geometry/fields/Brush.h"

#include <map>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Mesh.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

Brush::Brush() = default;

void Brush::Dispose() {
    for (RenderTarget* target : {&canvasCopy, &thickness, &thicknessCopy, &temp}) target->Release();
    commands.Clear();
    drawing = false;
}

void Brush::SetCanvas(const Ref<RenderTexture>& texture, Vector2 center, float scale) {
    canvas = texture;
    canvasCenter = center;
    canvasScale = scale;
}

void Brush::SetCanvas(const Ref<RenderTexture>& texture) {
    // The height is 1 and the width follows the pixels: 1920 x 1080 has its middle at (0.89, 0.5)
    // and reaches to 1.78 on the right.
    SetCanvas(texture, {0.5f * float(texture->Width()) / float(texture->Height()), 0.5f}, 1);
}

float Brush::Radius() const {
    // A negative radius, as SetRadiusRate leaves it, means that the rate counts. A rate of 0.1
    // gives 108 on a canvas of 1920 x 1080.
    return radius >= 0 ? radius : radiusRate * float(std::min(canvas->Width(), canvas->Height()));
}

Vector4 Brush::CalcRange(Vector2 position) const {
    if (mode == Mode::None) return {};
    Vector2 size{canvasScale * float(canvas->Width()) / float(canvas->Height()), canvasScale};
    Vector2 place = position - canvasCenter;
    float reach = Radius();
    // With a scale of 1 on a square canvas, a radius of 0.1 at the middle gives 0.4, 0.4, 0.6,
    // 0.6. Nothing is clamped, so a pen over the edge gives numbers below 0 or above 1.
    return {(place.x - reach) / size.x + 0.5f, (place.y - reach) / size.y + 0.5f,
            (place.x + reach) / size.x + 0.5f, (place.y + reach) / size.y + 0.5f};
}

Vector4 Brush::Union(Vector4 a, Vector4 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.z, b.z), std::max(a.w, b.w)};
}

RenderTextureDescription Brush::LikeCanvas() const {
    return {.width = canvas->Width(), .height = canvas->Height(), .format = canvas->Format()};
}

void Brush::BeginStroke() {
    canvasCopy.GetTemporary(LikeCanvas());
    // This runs at once and is not recorded, so the copy shows the canvas before any draw of the
    // stroke.
    Graphics::Blit(canvas, canvasCopy);
    RenderTextureDescription like = LikeCanvas();
    like.format = RenderTexture::IsSupported(RenderFormat::R8) ? RenderFormat::R8 : RenderFormat::Argb32;
    thickness.GetTemporary(like);
    RenderTextureUtil::ClearColor(thickness.Raw(), Color::Clear());
}

void Brush::EndStroke() {
    canvasCopy.Release();
    thickness.Release();
}

void Brush::BeginDraw2() {
    static const PropertyId penRadius("_PenRadius"), penParam("_PenParam"), thicknessCopyId("_ThicknessCopy"),
        maskId("_Mask"), canvasCopyId("_CanvasCopy");
    penList.clear();
    drawing = true;
    if (!pen) SetCircleBrush(16);
    commands.SetGlobalFloat(penRadius, Radius());
    commands.SetGlobalVector(penParam, {softness.x, softness.y, alpha, 0});
    // The canvas and the thickness are drawn to, so the shader reads copies of them. Without a
    // stroke, the canvas is copied anew for each draw and black stands for no paint so far. Within
    // one, canvasCopy stays as BeginStroke made it, and only the thickness is copied.
    if (thickness.IsEmpty()) {
        canvasCopy.GetTemporaryRT(commands, LikeCanvas());
        commands.Blit(canvas, canvasCopy);
        commands.SetGlobalTexture(thicknessCopyId, Texture::Black());
    } else {
        thicknessCopy.GetTemporaryRT(commands, thickness.Description());
        commands.Blit(thickness, thicknessCopy);
        commands.SetGlobalTexture(thicknessCopyId, thicknessCopy);
    }
    commands.SetGlobalTexture(maskId, mask ? Ref<Texture>(mask) : Texture::Black());
    commands.SetGlobalTexture(canvasCopyId, canvasCopy);

    Vector2 reach{canvasScale * float(canvas->Width()) / float(canvas->Height()) / 2, canvasScale / 2};
    commands.SetRenderTarget(canvas);
    commands.SetViewProjection(
        {}, Matrix4x4::Orthographic(canvasCenter.x - reach.x, canvasCenter.x + reach.x,
                                    canvasCenter.y - reach.y, canvasCenter.y + reach.y, -1, 1));
}

void Brush::Draw(Vector2 start, Vector2 end) {
    static const PropertyId penColor("_PenColor");
    if (mode == Mode::None) return;
    bool isAlone = !drawing;
    if (isAlone) BeginDraw2();
    Vector2 way = end - start;
    // For a single point the way is zero, atan2 gives 0 and the length is 0: the line shrinks to a
    // disc.
    Quaternion turn = Quaternion::AngleAxis(Degrees(std::atan2(way.y, way.x)), Vector3::Forward());
    // The matrix only moves and turns. Radius and length reach the shader as numbers of their own,
    // so a long line does not stretch its round ends.
    Placement placement{Matrix4x4::Compose({start.x, start.y, 0}, turn, Vector3::One()), Length(way)};
    commands.SetGlobalVector(penColor, color);
    DrawPen(placement, int(mode));
    if (mode == Mode::Overwrite) {
        static CachedMaterial alphaMaterial{"Hidden/Paint/PenAlpha"};
        commands.DrawMesh(pen, placement.matrix, alphaMaterial.Value());
    }
    penList.push_back(placement);
    if (isAlone) EndDraw();
}

// The pass is the number of the mode, so the order of Mode and that of the shader's passes must
// agree. Draw leaves early for None, which keeps pass 0 free for the thickness in EndDraw2.
void Brush::DrawPen(const Placement& placement, int pass) {
    static const PropertyId penLength("_PenLength");
    static CachedMaterial material{"Hidden/Paint/Pen"};
    commands.SetGlobalFloat(penLength, placement.length);
    commands.DrawMesh(pen, placement.matrix, material.Value(), 0, pass);
}

void Brush::EndDraw() {
    // This must come first: it looks at the thickness to see whether there is a stroke, and its
    // commands still use the textures that EndStroke releases.
    EndDraw2();
    if (!thickness.IsEmpty()) EndStroke();
}

void Brush::EndDraw2() {
    if (thickness.IsEmpty()) {
        canvasCopy.ReleaseTemporaryRT(commands);
    } else {
        commands.SetRenderTarget(thickness);
        // The thickness is drawn only now, after all lines are on the canvas, so every line of
        // this draw saw the same thickness from before it.
        for (const Placement& placement : penList) DrawPen(placement, 0);
        if (strokeDetermine > 0) SettleStroke();
        thicknessCopy.ReleaseTemporaryRT(commands);
    }
    Graphics::Execute(commands);
    // Otherwise the next draw would record behind these commands and run them again.
    commands.Clear();
    drawing = false;
}

void Brush::SettleStroke() {
    static const PropertyId determineFactor("_DetermineFactor"), first("_Src1"), second("_Src2");
    static CachedMaterial determineColor{"Hidden/Paint/DetermineColor"};
    static CachedMaterial determineDepth{"Hidden/Paint/DetermineDepth"};
    // A share of 0.25 hands 0.75 to both shaders.
    commands.SetGlobalFloat(determineFactor, 1 - strokeDetermine);
    temp.GetTemporaryRT(commands, LikeCanvas());
    commands.SetGlobalTexture(first, canvas);
    commands.SetGlobalTexture(second, canvasCopy);
    // The new canvasCopy is made from the old one, so it takes a detour over temp.
    CommandBufferExt::Blit(commands, temp, determineColor.Value());
    commands.Blit(temp, canvasCopy);
    temp.ReleaseTemporaryRT(commands);
    commands.SetGlobalTexture(first, thickness);
    // The lines have already been drawn into the thickness, so its copy is free to serve as the
    // place between. EndDraw2 releases it only after this.
    CommandBufferExt::Blit(commands, thicknessCopy, determineDepth.Value());
    commands.Blit(thicknessCopy, thickness);
}

void Brush::PaintAll(const Ref<RenderTexture>& target, Mode mode, Vector4 color) {
    Brush brush;
    brush.SetMode(mode);
    // In a canvas of height 1 this radius lies far beyond the edges, and so does the soft rim,
    // which is at most 0.01 of it, or 500, wide.
    brush.SetRadius(50000);
    brush.SetSmoothstep(0, 0.01f);
    brush.SetColor(color);
    brush.SetCanvas(target, {0, 0}, 1);
    brush.Draw({0, 0});
}

Ref<Mesh> Brush::BuildCapsuleMesh(int segments) {
    struct Pens final : Object {
        std::map<int, Ref<Mesh>> bySegments;
    };
    static Kept<Pens> pens;
    // A reference into the map, so that the mesh assigned below is kept for the next call with
    // this number of segments. Callers share it and must not change it.
    Ref<Mesh>& mesh = pens.Require([] { return New<Pens>(); })->bySegments[segments];
    if (mesh) return mesh;

    int n = segments;
    // Points 0 and 1 are the middles of the two ends. The half circle of the start follows as 2 to
    // n + 1, from 90 to 270 degrees, then that of the end as n + 2 to 2n + 1, from -90 to 90. With
    // 16 segments that makes 34 points.
    std::vector<Vector3> ends{{0, 0, 0}, {0, 0, 1}}, ways{{0, 0, 1}, {0, 0, 1}};
    for (int end = 0; end < 2; end++)
        for (int i = 0; i < n; i++) {
            // Both ends of the half circle are included, hence n - 1, and at least two segments
            // are needed.
            float angle = float(i) / float(n - 1) * pi + (end ? -pi / 2 : pi / 2);
            ends.push_back({0, 0, float(end)});
            ways.push_back({std::cos(angle), std::sin(angle), 0});
        }
    std::vector<int> triangles;
    for (int k = 2; k <= n; k++) triangles.insert(triangles.end(), {0, k + 1, k});
    for (int k = 0; k <= n - 2; k++) triangles.insert(triangles.end(), {1, n + k + 3, n + k + 2});
    // The body between the ends: two triangles above the middle line and two below. They run
    // clockwise like the fans.
    triangles.insert(triangles.end(), {0, 2, 1, 1, 2, 2 * n + 1, n + 1, 0, 1, n + 2, n + 1, 1});
    mesh = New<Mesh>("Pen");
    mesh->Set(VertexAttribute::Position, ends);
    mesh->Set(VertexAttribute::Normal, ways);
    mesh->SetTriangles(triangles);
    return mesh;
}

}  // namespace Zelk
