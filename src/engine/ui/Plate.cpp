#include "engine/ui/Plate.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/detail/Shapes.h"

namespace Engine {
namespace {

struct Box {
    float shape = Detail::Shape::plate;
    Rect area;
    float radius = 0;
    Color color;
    float softness = 0;
    float shine = 0;
};

void AddPart(MeshBuffer& mesh, const Box& box, Vector2 min, Vector2 max) {
    Vector2 middle = box.area.Center(), half = box.area.Size() / 2;
    UiVertex vertex;
    vertex.color = Color32(box.color);
    vertex.uv0 = {0, 0, std::clamp(box.radius, 0.f, std::max(std::min(half.x, half.y), 0.f)), box.shape};
    vertex.uv1 = {half.x, half.y, box.softness, box.shine};
    mesh.AddQuad(vertex, Rect::FromCorners(min, max), Rect::FromCorners(min - middle, max - middle));
}

/// Whole, with room for the soft edge and for the pixel in which a sharp one fades out.
void Add(MeshBuffer& mesh, const Box& box) {
    Vector2 margin{box.softness + 1, box.softness + 1};
    AddPart(mesh, box, box.area.Min() - margin, box.area.Max() + margin);
}

/// Without what lies well inside a plate above it. So it is quicker to draw, and does not shine through when
/// both fade.
void AddAround(MeshBuffer& mesh, const Box& box, const Rect& plate, float radius) {
    float frame = std::max(radius, 0.f) * 0.3f + 1.5f;
    Vector2 margin{box.softness + 1, box.softness + 1}, inset{frame, frame};
    Vector2 min = box.area.Min() - margin, max = box.area.Max() + margin;
    Vector2 from = plate.Min() + inset, to = plate.Max() - inset;
    if (from.x >= to.x || from.y >= to.y || from.x < min.x || from.y < min.y || to.x > max.x ||
        to.y > max.y) {
        AddPart(mesh, box, min, max);
        return;
    }
    AddPart(mesh, box, min, {from.x, max.y});
    AddPart(mesh, box, {to.x, min.y}, max);
    AddPart(mesh, box, {from.x, min.y}, {to.x, from.y});
    AddPart(mesh, box, {from.x, to.y}, {to.x, max.y});
}

}  // namespace

const Type<PlateStyle> PlateStyle::type{"PlateStyle",
                                        {{"radius", &PlateStyle::radius},
                                         {"rim", &PlateStyle::rim},
                                         {"rimColor", &PlateStyle::rimColor},
                                         {"shine", &PlateStyle::shine},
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
    float rim = std::clamp(style.rim, 0.f, std::min(area.width, area.height) / 2);
    Rect face = Rect::FromCorners(area.Min() + Vector2{rim, rim}, area.Max() - Vector2{rim, rim});
    if (style.shadowSize > 0 && style.shadowColor.a > 0) {
        Box shadow{Detail::Shape::shadow, area, style.radius,
                   style.shadowColor.WithAlpha(style.shadowColor.a * color.a), style.shadowSize};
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
    Add(mesh, {.area = face, .radius = style.radius - rim, .color = color, .shine = style.shine});
}

}  // namespace Engine
