/*
 * Treats a grid of numbers as a hilly surface that can be read between its cells. Lookups by
 * position blend the four cells around it, and normals come from the difference of lookups one
 * step to either side, lower minus higher coordinate.
 */
#include "zelk/geometry/fields/CPUDencityField.h"

#include "engine/graphics/Texture2D.h"

namespace Zelk {

float CPUDencityField::GetDencity(Vector2 pos) const {
    float dencity = 0;
    cellFieldRect.Access4Cells(
        pos, [&](int cell, float share) { dencity += dencityCells[std::size_t(cell)] * share; });
    return dencity;
}

Vector2 CPUDencityField::GetNormal2(Vector2 pos) const {
    Vector2 aside{cellFieldRect.Step().x, 0}, above{0, cellFieldRect.Step().y};
    return {GetDencity(pos - aside) - GetDencity(pos + aside),
            GetDencity(pos - above) - GetDencity(pos + above)};
}

Vector3 CPUDencityField::GetNormal(Vector2 pos) const {
    Vector2 slope = GetNormal2(pos);
    float step = (cellFieldRect.Step().x + cellFieldRect.Step().y) / 2;
    // The z part is above 0 for any grid with an area, so a flat field gives (0, 0, 1) and the
    // division below is never by zero.
    Vector3 normal{slope.x, slope.y, 2 * step * step};
    return normal / Length(normal);
}

Vector2 CPUDencityField::GetCellNormal2(int x, int y) const {
    // Both neighbours must exist in each direction: of 10 columns, 1 to 8 pass.
    if (cellFieldRect.IsOutOfRange({x - 1, y - 1}, {2, 2})) return {};
    return {GetDencity(Vector2Int{x - 1, y}) - GetDencity(Vector2Int{x + 1, y}),
            GetDencity(Vector2Int{x, y - 1}) - GetDencity(Vector2Int{x, y + 1})};
}

void CPUDencityField::SetDencity(Vector2 pos, float radius, float factor) {
    cellFieldRect.AccessCells({pos, radius}, [&](int cell, Vector2, float lensq) {
        // The hill falls with the square of the distance: a factor of 2 leaves 1.5 at half the
        // radius.
        dencityCells[std::size_t(cell)] = factor * Clamp01(1 - lensq / (radius * radius));
    });
}

Ref<Texture2D> CPUDencityField::CreateGrayScale() const {
    Image image(cellFieldRect.CellNum().x, cellFieldRect.CellNum().y, PixelFormat::Rgb8);
    cellFieldRect.AccessCells([&](int index, Vector2Int cell) {
        float grey = GetDencity(index);
        image.SetPixel(cell.x, cell.y, Color32(Color{grey, grey, grey, 1}));
    });
    Ref<Texture2D> texture = New<Texture2D>(std::move(image), Texture2D::Mips::None);
    texture->ApplyAndForget();
    return texture;
}

}  // namespace Zelk
