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
    if ((before + after) * scale > room) scale = room / (before + after);
    float pixel = coordinates.Size()[axis] / sprite.Size()[axis];
    float first = coordinates.Min()[axis], last = coordinates.Max()[axis];
    return {{low, low + before * scale, high - after * scale, high},
            {first, first + before * pixel, last - after * pixel, last}};
}

Rect Part(const Cuts& x, const Cuts& y, int column, int row, const float (Cuts::*numbers)[4]) {
    return Rect::FromCorners({(x.*numbers)[column], (y.*numbers)[row]},
                             {(x.*numbers)[column + 1], (y.*numbers)[row + 1]});
}

void AddCell(MeshBuffer& mesh, const UiVertex& vertex, const Rect& area, const Rect& coordinates) {
    if (area.width > 0 && area.height > 0) mesh.AddQuad(vertex, area, coordinates);
}

/// Repeats a part of the sprite in its own size, as often as it fits; what sticks out is cut off.
void AddTiles(MeshBuffer& mesh, const UiVertex& vertex, const Rect& area, const Rect& coordinates,
              Vector2 tile) {
    constexpr int most = 4096;
    if (area.width <= 0 || area.height <= 0) return;
    auto count = [](float length, float step) {
        return step > 0 ? std::min(std::ceil(length / step - 0.001f), float(most)) : 1.f;
    };
    int columns = int(std::max(count(area.width, tile.x), 1.f));
    int rows = int(std::max(count(area.height, tile.y), 1.f));
    if (columns * double(rows) > most) {  // Finer than anybody could see.
        mesh.AddQuad(vertex, area, coordinates);
        return;
    }
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            Vector2 from = tile * Vector2{float(column), float(row)};
            Vector2 size{std::min(tile.x, area.width - from.x), std::min(tile.y, area.height - from.y)};
            if (columns == 1) size.x = area.width;
            if (rows == 1) size.y = area.height;
            Vector2 share{std::min(size.x / tile.x, 1.f), std::min(size.y / tile.y, 1.f)};
            mesh.AddQuad(
                vertex, Rect::FromCorners(area.Min() + from, area.Min() + from + size),
                Rect::FromCorners(coordinates.Min(), coordinates.Min() + coordinates.Size() * share));
        }
}

void AddGrid(MeshBuffer& mesh, const UiVertex& vertex, const Rect& area, const Sprite& sprite, bool isTiled,
             bool hasCenter) {
    Cuts x = CutAlong(0, area, sprite), y = CutAlong(1, area, sprite);
    Vector2 inner = (sprite.Size() - sprite.Border().Min() - sprite.Border().Max()) / sprite.PixelsPerUnit();
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++) {
            if (row == 1 && column == 1 && !hasCenter) continue;
            Rect cell = Part(x, y, column, row, &Cuts::at);
            Rect coordinates = Part(x, y, column, row, &Cuts::coordinate);
            if (isTiled && (row == 1 || column == 1))
                AddTiles(mesh, vertex, cell, coordinates,
                         {column == 1 ? inner.x : cell.width, row == 1 ? inner.y : cell.height});
            else
                AddCell(mesh, vertex, cell, coordinates);
        }
}

/// A piece of cake: the part of the area that a hand around its middle has passed, beginning at the top.
void AddTurn(MeshBuffer& mesh, UiVertex vertex, const Rect& area, const Rect& coordinates, float amount,
             bool isClockwise) {
    auto add = [&](Vector2 share) {
        Vector2 place = area.Min() + area.Size() * share,
                coordinate = coordinates.Min() + coordinates.Size() * share;
        vertex.position = {place.x, place.y, 0};
        vertex.uv0 = {coordinate.x, coordinate.y, vertex.uv0.z, vertex.uv0.w};
        mesh.AddVertex(vertex);
    };
    // Where a hand at that part of a turn meets the edge.
    auto edge = [&](float turn) {
        float angle = Radians(turn * 360);
        Vector2 hand{std::sin(angle) * (isClockwise ? 1.f : -1.f), std::cos(angle)};
        return Vector2{0.5f, 0.5f} + hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
    };
    int middle = mesh.VertexCount();
    add({0.5f, 0.5f});
    add(edge(0));
    for (float corner : {0.125f, 0.375f, 0.625f, 0.875f})
        if (corner < amount) add(edge(corner));
    add(edge(amount));
    for (int i = middle + 1; i + 1 < mesh.VertexCount(); i++)
        isClockwise ? mesh.AddTriangle(middle, i, i + 1) : mesh.AddTriangle(middle, i + 1, i);
}

}  // namespace

const Type<Picture> Picture::type{"Picture",
                                  Graphic::type,
                                  {{"sprite", &Picture::GetSprite, &Picture::SetSprite},
                                   {"mode", &Picture::GetMode, &Picture::SetMode},
                                   {"keepsAspect", &Picture::KeepsAspect, &Picture::SetKeepsAspect},
                                   {"fillsCenter", &Picture::FillsCenter, &Picture::SetFillsCenter},
                                   {"fill", &Picture::GetFill, &Picture::SetFill},
                                   {"fillAmount", &Picture::FillAmount, &Picture::SetFillAmount}}};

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
    MarkDirty(GraphicPart::Vertices);
}

void Picture::SetFillsCenter(bool fills) {
    fillsCenter = fills;
    MarkDirty(GraphicPart::Vertices);
}

void Picture::SetFill(Fill newFill) {
    fill = newFill;
    MarkDirty(GraphicPart::Vertices);
}

void Picture::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.f, 1.f);
    if (amount == fillAmount) return;
    fillAmount = amount;
    MarkDirty(GraphicPart::Vertices);
}

void Picture::FitToSprite() {
    if (sprite) GetRect().SetSize(sprite->Size() / sprite->PixelsPerUnit());
}

Ref<Texture> Picture::MainTexture() const { return sprite ? sprite->GetTexture() : Graphic::MainTexture(); }

SizeWish Picture::Wish(Axis axis) const {
    if (!sprite) return {};
    int side = int(axis);
    float border = sprite->Border().Min()[side] + sprite->Border().Max()[side];
    bool isGrid = mode == Mode::Sliced || mode == Mode::Tiled;
    return {.preferred = (isGrid ? border : sprite->Size()[side]) / sprite->PixelsPerUnit()};
}

Rect Picture::DrawnArea() const {
    Rect area = GetRect().Rect();
    if (!sprite) return area;
    const Sides& padding = sprite->Padding();
    Vector2 whole = sprite->Size() + padding.Min() + padding.Max();
    if (keepsAspect && whole.x > 0 && whole.y > 0 && mode != Mode::Sliced && mode != Mode::Tiled) {
        // What is left over lies around the rectangle's pivot.
        Vector2 size = whole * std::min(area.width / whole.x, area.height / whole.y);
        Vector2 corner = area.Min() + (area.Size() - size) * GetRect().Pivot();
        area = {corner.x, corner.y, size.x, size.y};
    }
    Vector2 unit = area.Size() / whole;
    return Rect::FromCorners(area.Min() + padding.Min() * unit, area.Max() - padding.Max() * unit);
}

void Picture::Populate(MeshBuffer& mesh) {
    UiVertex vertex;
    vertex.color = Color32(GetColor());
    Rect area = DrawnArea();
    Rect coordinates = sprite ? sprite->Coordinates() : Rect{0, 0, 1, 1};
    bool hasBorder = sprite && sprite->Border() != Sides();
    if (sprite && (mode == Mode::Tiled || (mode == Mode::Sliced && hasBorder))) {
        AddGrid(mesh, vertex, area, *sprite, mode == Mode::Tiled, fillsCenter);
        return;
    }
    if (mode != Mode::Filled || fillAmount >= 1) {
        mesh.AddQuad(vertex, area, coordinates);
        return;
    }
    if (fillAmount <= 0) return;
    if (fill == Fill::Clockwise || fill == Fill::CounterClockwise) {
        AddTurn(mesh, vertex, area, coordinates, fillAmount, fill == Fill::Clockwise);
        return;
    }
    // Grows from one side: "Right" begins at the left.
    auto cut = [&](Rect whole) {
        Vector2 min = whole.Min(), max = whole.Max(), size = whole.Size() * fillAmount;
        if (fill == Fill::Right) max.x = min.x + size.x;
        if (fill == Fill::Left) min.x = max.x - size.x;
        if (fill == Fill::Up) max.y = min.y + size.y;
        if (fill == Fill::Down) min.y = max.y - size.y;
        return Rect::FromCorners(min, max);
    };
    mesh.AddQuad(vertex, cut(area), cut(coordinates));
}

}  // namespace Engine
