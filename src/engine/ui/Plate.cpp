/*
 * Builds a plate from up to three boxes, added from back to front: shadow, rim and face. The
 * geometry is coarse, and the round shape travels in the vertices: uv0 holds the offset from the
 * box's centre, the radius and the kind, uv1 the half size, softness and shine. Add makes a plain
 * quad, while AddAround makes a ring that leaves out what the next layer hides. Populate derives
 * all boxes from the graphic's rectangle and the style.
 */
#include "engine/ui/Plate.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/detail/TriangleKind.h"

namespace Engine {
namespace {

// The shadow is initialised by position, so the order of the fields matters.
struct Box {
    float shape = Detail::TriangleKind::plate;
    Rect area;
    float radius = 0;
    Color color;
    float softness = 0;
    float shine = 0;
};

/// Without its place.
UiVertex VertexOf(const Box& box) {
    Vector2 half = box.area.Size() / 2;
    UiVertex vertex;
    vertex.color = Color32(box.color);
    // A radius of 18 on a box of 100 by 20 becomes 10. The inner maximum keeps the upper limit
    // from falling below the lower one, which std::clamp does not allow.
    vertex.uv0 = {0, 0, std::clamp(box.radius, 0.f, std::max(std::min(half.x, half.y), 0.f)), box.shape};
    vertex.uv1 = {half.x, half.y, box.softness, box.shine};
    return vertex;
}

/// With room for the soft edge and for the pixel in which a sharp one fades out.
Rect DrawnArea(const Box& box) {
    // A shadow of softness 10 gets 11 units on each side, a sharp box 1.
    Vector2 margin{box.softness + 1, box.softness + 1};
    return Rect::FromCorners(box.area.Min() - margin, box.area.Max() + margin);
}

void Add(MeshBuffer& mesh, const Box& box) {
    Rect drawn = DrawnArea(box);
    // Offsets from the box's centre serve as uv0: for a sharp box 100 wide they run from -51 to
    // 51.
    mesh.AddQuad(VertexOf(box), drawn,
                 Rect::FromCorners(drawn.Min() - box.area.Center(), drawn.Max() - box.area.Center()));
}

/// Without what lies below a plate, but for the pixel in which that begins. So it is quicker to draw, and
/// does not shine through when both fade.
void AddAround(MeshBuffer& mesh, const Box& box, const Rect& plate, float radius) {
    // The hole is this much smaller than the plate on each side, so the layers overlap under the
    // plate's fading edge.
    constexpr Vector2 hem{0.8f, 0.8f};
    Vector2 from = plate.Min() + hem, to = plate.Max() - hem;
    // A plate too small to leave a hole gets the full box instead.
    if (from.x >= to.x || from.y >= to.y) return Add(mesh, box);
    // Taking the hem off the radius keeps the hole's corners concentric with the plate's.
    radius = std::clamp(radius - hem.x, 0.f, std::min(to.x - from.x, to.y - from.y) / 2);
    Rect drawn = DrawnArea(box);
    // The hole may stick out of the box, as when the cover lies higher than the face. The outer
    // edge then grows with it, or the ring would fold over.
    Vector2 min{std::min(drawn.Min().x, from.x), std::min(drawn.Min().y, from.y)};
    Vector2 max{std::max(drawn.Max().x, to.x), std::max(drawn.Max().y, to.y)};

    UiVertex vertex = VertexOf(box);
    auto add = [&](Vector2 place) {
        vertex.position = {place.x, place.y, 0};
        vertex.uv0.x = place.x - box.area.Center().x;
        vertex.uv0.y = place.y - box.area.Center().y;
        mesh.AddVertex(vertex);
    };
    // Clockwise from the lower left, each corner is a fan from outside to the round corner of the hole.
    constexpr int steps = 6, perCorner = steps + 2;
    constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    int first = mesh.VertexCount();
    for (int corner = 0; corner < 4; corner++) {
        Vector2 side = corners[corner];
        add(min + (max - min) * side);
        // Moves from the hole's corner inwards by the radius along both axes: plus at the lower
        // left, minus at the upper right.
        Vector2 center = from + (to - from) * side + (Vector2{1, 1} - side * 2) * radius;
        for (int step = 0; step <= steps; step++) {
            // Each corner sweeps a quarter turn. The lower left goes from 0 to 90 degrees, from
            // straight below its centre to straight left of it, and the next one goes on from
            // there.
            float angle = Radians(90 * (float(corner) + float(step) / steps));
            add(center - Vector2{std::sin(angle), std::cos(angle)} * radius);
        }
        // Each corner has eight vertices, the outer one and then seven on the arc. The remainder
        // leads the last corner back to the first.
        int outside = first + corner * perCorner, next = first + (corner + 1) % 4 * perCorner;
        for (int step = 1; step <= steps; step++)
            mesh.AddTriangle(outside, outside + step + 1, outside + step);
        // These two fill the straight side between this corner's last arc point and the next one's
        // first.
        mesh.AddTriangle(outside, next, next + 1);
        mesh.AddTriangle(outside, next + 1, outside + steps + 1);
    }
}

}  // namespace

const Type<PlateStyle> PlateStyle::type{"PlateStyle",
                                        {{"radius", &PlateStyle::radius},
                                         {"rim", &PlateStyle::rim},
                                         {"rimColor", &PlateStyle::rimColor},
                                         {"shine", &PlateStyle::shine},
                                         {"coverHeight", &PlateStyle::coverHeight},
                                         {"shadowColor", &PlateStyle::shadowColor},
                                         {"shadowOffset", &PlateStyle::shadowOffset},
                                         {"shadowSize", &PlateStyle::shadowSize}}};
const Type<Plate> Plate::type{"Plate", Graphic::type, {{"style", &Plate::Style, &Plate::SetStyle}}};

void Plate::SetStyle(const PlateStyle& newStyle) {
    if (newStyle == style) return;
    style = newStyle;
    MarkDirty(GraphicPart::Vertices);
}

void Plate::Populate(MeshBuffer& mesh) {
    Rect area = GetRect().Rect();
    Color color = GetColor();
    // A wider rim would turn the face inside out.
    float rim = std::clamp(style.rim, 0.f, std::min(area.width, area.height) / 2);
    Rect face = Rect::FromCorners(area.Min() + Vector2{rim, rim}, area.Max() - Vector2{rim, rim});
    if (style.shadowSize > 0 && style.shadowColor.a > 0) {
        // The alpha is multiplied by the graphic's own, so that the shadow fades along with the
        // plate.
        Box shadow{Detail::TriangleKind::shadow, area, style.radius,
                   style.shadowColor.WithAlpha(style.shadowColor.a * color.a), style.shadowSize};
        // Only the shadow's copy moves. The hole stays where the plate is.
        shadow.area.x += style.shadowOffset.x;
        shadow.area.y += style.shadowOffset.y;
        AddAround(mesh, shadow, area, style.radius);
    }
    if (rim > 0)
        AddAround(mesh,
                  {.area = area,
                   .radius = style.radius,
                   .color = style.rimColor.WithAlpha(style.rimColor.a * color.a)},
                  face, style.radius - rim);
    // With a rim of 4, a radius of 18 becomes 14, so both curves share their centres. A rim wider
    // than the radius makes this negative, and VertexOf turns that into 0.
    Box box{.area = face, .radius = style.radius - rim, .color = color, .shine = style.shine};
    // The hole has the size of the whole plate, not of the face, since the plate on top has the
    // same outer shape.
    Rect cover{area.x, area.y + style.coverHeight, area.width, area.height};
    style.coverHeight != 0 ? AddAround(mesh, box, cover, style.radius) : Add(mesh, box);
}

}  // namespace Engine
