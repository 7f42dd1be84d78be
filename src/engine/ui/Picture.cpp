/*
 * Builds the mesh of a sprite, or of a plain rectangle when there is none, and tells the layout
 * its preferred size. Populate first asks DrawnArea where the visible part goes, then adds either
 * one stretched quad or, for a sliced sprite with a border, up to nine cells. CutAlong finds the
 * cell edges for one axis, as positions and as matching texture coordinates.
 */
#include "engine/ui/Picture.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/Sprite.h"

namespace Engine {
namespace {

/// Where a picture is cut, along one axis: positions and texture coordinates.
struct Cuts {
    float at[4];
    float coordinate[4];
};

Cuts CutAlong(int axis, const Rect& area, const Sprite& sprite) {
    Rect coordinates = sprite.Coordinates();
    float before = sprite.Border().Min()[axis], after = sprite.Border().Max()[axis];
    float low = area.Min()[axis], high = area.Max()[axis];
    // Borders that do not fit shrink together.
    float room = std::max(high - low, 0.f);
    float scale = 1 / sprite.PixelsPerUnit();
    // Borders of 20 and 20 pixels at one pixel per unit in a room of 30 get the scale 0.75, so the
    // cuts lie at 0, 15, 15 and 30. Without borders the left side is 0 and never exceeds the room,
    // so nothing is divided by 0.
    if ((before + after) * scale > room) scale = room / (before + after);
    // Texture coordinates per pixel of the sprite. They ignore the scale above, so a shrunk border
    // still shows its whole picture.
    float pixel = coordinates.Size()[axis] / sprite.Size()[axis];
    float first = coordinates.Min()[axis], last = coordinates.Max()[axis];
    return {{low, low + before * scale, high - after * scale, high},
            {first, first + before * pixel, last - after * pixel, last}};
}

void AddCells(MeshBuffer& mesh, const UiVertex& vertex, const Rect& area, const Sprite& sprite) {
    Cuts x = CutAlong(0, area, sprite), y = CutAlong(1, area, sprite);
    // The member pointer chooses between positions and texture coordinates, so both are cut by the
    // same column and row.
    auto part = [&](int column, int row, const float(Cuts::* numbers)[4]) {
        return Rect::FromCorners({(x.*numbers)[column], (y.*numbers)[row]},
                                 {(x.*numbers)[column + 1], (y.*numbers)[row + 1]});
    };
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++) {
            Rect cell = part(column, row, &Cuts::at);
            // Cells vanish where a side has no border or where the borders use up all the room.
            if (cell.width > 0 && cell.height > 0)
                mesh.AddQuad(vertex, cell, part(column, row, &Cuts::coordinate));
        }
}

}  // namespace

const Type<Picture> Picture::type{"Picture",
                                  Graphic::type,
                                  {{"sprite", &Picture::GetSprite, &Picture::SetSprite},
                                   {"mode", &Picture::GetMode, &Picture::SetMode},
                                   {"keepsAspect", &Picture::KeepsAspect, &Picture::SetKeepsAspect}}};

void Picture::SetSprite(const Ref<Sprite>& newSprite) {
    if (newSprite == sprite) return;
    sprite = newSprite;
    MarkDirty();
}

void Picture::SetMode(Mode newMode) {
    mode = newMode;
    MarkDirty();
}

void Picture::SetKeepsAspect(bool keeps) {
    keepsAspect = keeps;
    // Neither the texture nor the wish depends on this flag, so the vertices are enough.
    MarkDirty(GraphicPart::Vertices);
}

Ref<Texture> Picture::MainTexture() const { return sprite ? sprite->GetTexture() : Graphic::MainTexture(); }

SizeWish Picture::Wish(Axis axis) const {
    // All three values stay negative, which leaves the size to other items.
    if (!sprite) return {};
    int side = int(axis);
    float border = sprite->Border().Min()[side] + sprite->Border().Max()[side];
    // A sliced picture only asks for room for its borders: 12 and 12 pixels at 2 pixels per unit
    // make 12 units.
    return {.preferred = (mode == Mode::Sliced ? border : sprite->Size()[side]) / sprite->PixelsPerUnit()};
}

Rect Picture::DrawnArea() const {
    Rect area = GetRect().Rect();
    if (!sprite) return area;
    const Sides& padding = sprite->Padding();
    // The size with its padding, so that a trimmed sprite keeps the place it had in the whole
    // picture.
    Vector2 whole = sprite->Size() + padding.Min() + padding.Max();
    if (keepsAspect && whole.x > 0 && whole.y > 0 && mode != Mode::Sliced) {
        // What is left over lies around the rectangle's pivot.
        Vector2 size = whole * std::min(area.width / whole.x, area.height / whole.y);
        Vector2 corner = area.Min() + (area.Size() - size) * GetRect().Pivot();
        area = {corner.x, corner.y, size.x, size.y};
    }
    // Units for each pixel of the whole: at 2, a left padding of 10 moves the edge in by 20.
    Vector2 unit = area.Size() / whole;
    return Rect::FromCorners(area.Min() + padding.Min() * unit, area.Max() - padding.Max() * unit);
}

void Picture::Populate(MeshBuffer& mesh) {
    UiVertex vertex;
    vertex.color = Color32(GetColor());
    Rect area = DrawnArea();
    if (sprite && mode == Mode::Sliced && sprite->Border() != Sides())
        AddCells(mesh, vertex, area, *sprite);
    else
        mesh.AddQuad(vertex, area, sprite ? sprite->Coordinates() : Rect{0, 0, 1, 1});
}

}  // namespace Engine
