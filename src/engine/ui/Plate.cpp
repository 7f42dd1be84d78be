#include "engine/ui/Plate.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/detail/Shapes.h"

namespace Engine {
namespace {

struct Box {
    Rect area;
    float radius;
    Color color;
    float softness = 0;
    float shine = 0;
};

void Add(MeshBuffer& mesh, const Box& box) {
    // Room for the soft edge, and for the pixel in which a sharp one fades out.
    float margin = box.softness + 1;
    Vector2 half = box.area.Size() / 2, reach = half + Vector2{margin, margin};
    UiVertex vertex;
    vertex.color = Color32(box.color);
    vertex.uv0 = {0, 0, std::clamp(box.radius, 0.f, std::min(half.x, half.y)), Detail::Shape::plate};
    vertex.uv1 = {half.x, half.y, box.softness, box.shine};
    mesh.AddQuad(vertex, Rect::FromCorners(box.area.Center() - reach, box.area.Center() + reach),
                 Rect::FromCorners(-reach, reach));
}

Rect Grown(const Rect& area, float by) {
    return {area.x - by, area.y - by, area.width + 2 * by, area.height + 2 * by};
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
    if (style.shadowSize > 0 && style.shadowColor.a > 0) {
        Rect below = area;
        below.x += style.shadowOffset.x;
        below.y += style.shadowOffset.y;
        Color shadow = style.shadowColor.WithAlpha(style.shadowColor.a * color.a);
        Add(mesh, {below, style.radius, shadow, style.shadowSize});
    }
    if (style.rim > 0) {
        Color rim = style.rimColor.WithAlpha(style.rimColor.a * color.a);
        Add(mesh, {area, style.radius, rim});
    }
    Add(mesh, {Grown(area, -style.rim), style.radius - style.rim, color, 0, style.shine});
}

}  // namespace Engine
