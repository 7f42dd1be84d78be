#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "zelk/geometry/fields/CellFieldRect.h"

namespace Zelk {

/// A number for each cell of a grid: how much of something is there.
class CPUDencityField {
public:
    CPUDencityField(Vector2 min, Vector2 max, Vector2Int num)
        : cellFieldRect(min, max, num), dencityCells(std::size_t(cellFieldRect.CellCount())) {}

    const CellFieldRect& Cells() const { return cellFieldRect; }

    /// Between the cells; 0 outside.
    float GetDencity(Vector2 pos) const;
    float GetDencity(Vector2Int pos) const { return GetDencity(cellFieldRect.IndexOf(pos)); }
    float GetDencity(int index) const {
        cellFieldRect.CheckIndex(index);
        return dencityCells[std::size_t(index)];
    }
    /// Down the slope, with z toward the viewer. It has the length 1.
    Vector3 GetNormal(Vector2 pos) const;
    /// Down the slope: the difference across two cells.
    Vector2 GetNormal2(Vector2 pos) const;
    /// The same at a cell; zero at the border.
    Vector2 GetCellNormal2(int x, int y) const;

    void Clear() { std::ranges::fill(dencityCells, 0.f); }
    void SetDencity(int n, float value) {
        cellFieldRect.CheckIndex(n);
        dencityCells[std::size_t(n)] = value;
    }
    void SetDencity(int x, int y, float value) { SetDencity(cellFieldRect.IndexOf({x, y}), value); }
    /// A round hill over whatever was there: `factor` in the middle, 0 at the radius.
    void SetDencity(Vector2 pos, float radius, float factor);

    /// A new picture with a pixel for each cell, white for 1 and more.
    Ref<Texture2D> CreateGrayScale() const;

private:
    CellFieldRect cellFieldRect;
    std::vector<float> dencityCells;
};

}  // namespace Zelk
