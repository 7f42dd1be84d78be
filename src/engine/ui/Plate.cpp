#include "engine/ui/Plate.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/detail/Shapes.h"

namespace Engine {
namespace {

/// A box with round corners, with the numbers that the shader wants for its kind: see detail/Shapes.h.
void Add(MeshBuffer& mesh, float shape, const Rect& area, float radius, Color color, float z, float w) {
    // Room for the soft edge, and for the pixel in which a sharp one fades out.
    float margin = (shape == Detail::Shape::shadow ? z : 0) + 1;
    Vector2 half = area.Size() / 2, reach = half + Vector2{margin, margin};
    UiVertex vertex;
    vertex.color = Color32(color);
    vertex.uv0 = {0, 0, std::clamp(radius, 0.f, std::max(std::min(half.x, half.y), 0.f)), shape};
    vertex.uv1 = {half.x, half.y, z, w};
    mesh.AddQuad(vertex, Rect::FromCorners(area.Center() - reach, area.Center() + reach),
                 Rect::FromCorners(-reach, reach));
}

/// Both numbers in one, to an eighth of a unit.
float PackOffset(Vector2 offset) {
    auto pack = [](float length) { return std::round((std::clamp(length, -255.f, 255.f) + 256) * 8); };
    return pack(offset.x) * 4096 + pack(offset.y);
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
    auto faded = [&](Color other) { return other.WithAlpha(other.a * color.a); };
    if (style.shadowSize > 0 && style.shadowColor.a > 0) {
        Vector2 corner = area.Min() + style.shadowOffset;
        Add(mesh, Detail::Shape::shadow, {corner.x, corner.y, area.width, area.height}, style.radius,
            faded(style.shadowColor), style.shadowSize, PackOffset(style.shadowOffset));
    }
    float rim = std::clamp(style.rim, 0.f, std::min(area.width, area.height) / 2);
    if (rim > 0) Add(mesh, Detail::Shape::plate, area, style.radius, faded(style.rimColor), rim, 0);
    Rect face = Rect::FromCorners(area.Min() + Vector2{rim, rim}, area.Max() - Vector2{rim, rim});
    Add(mesh, Detail::Shape::plate, face, style.radius - rim, color, 0, style.shine);
}

}  // namespace Engine
