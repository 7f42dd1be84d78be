#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {

/// How a plate looks. Lengths are in units of the canvas.
struct PlateStyle {
    static const Type<PlateStyle> type;

    /// At most half of the shorter side.
    float radius = 18;
    /// A line inside the edge.
    float rim = 0;
    Color rimColor = Color::White();
    /// Light from above: 0 is flat, 1 a glossy toy.
    float shine = 0.5f;
    /// How far up a plate of the same shape lies on this one, as a key on its foot; 0 for none. What that
    /// hides is left out here.
    float coverHeight = 0;

    Color shadowColor = Color::Hex(0x3A2A20).WithAlpha(0.35f);
    Vector2 shadowOffset{0, -4};
    /// How far the shadow reaches; 0 for none.
    float shadowSize = 10;

    bool operator==(const PlateStyle&) const = default;
};

/// A box with round corners: what buttons, panels and tabs stand on. Needs no picture.
class Plate final : public Graphic {
public:
    static const Type<Plate> type;

    const PlateStyle& Style() const { return style; }
    void SetStyle(const PlateStyle& newStyle);

private:
    void Populate(MeshBuffer& mesh) override;

    PlateStyle style;  // Saved.
};

}  // namespace Engine
