#pragma once

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/math/Integers.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"
#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

/// A round part of a field.
struct Circle {
    Vector2 Center;
    float Radius = 0;
};

/// Cells from `min` on, without those in the row and column of `max`.
struct IntRect {
    Vector2Int min;
    Vector2Int max;
};

/// A grid of cells over a rectangle. Cells are counted row by row from the lower left one, and each stands
/// for its own lower left corner: the last ones lie one step before the rectangle's end.
class CellFieldRect {
public:
    /// Cells from `min` to `max`, both included.
    struct CellRange {
        Vector2Int min;
        Vector2Int max;
    };

    CellFieldRect(Vector2 min, Vector2 max, Vector2Int cellNum) : cellNum(cellNum) {
        if (cellNum.x < 1 || cellNum.y < 1 || std::int64_t(cellNum.x) * cellNum.y > 1 << 28)
            throw ArgumentOutOfRangeError("CellFieldRect: " + std::to_string(cellNum.x) + " x " +
                                          std::to_string(cellNum.y) + " cells");
        SetRange(min, max);
    }
    /// Puts the same cells somewhere else. The corners may come in any order.
    void SetRange(Vector2 min, Vector2 max) {
        rect = Rect::FromCorners({std::min(min.x, max.x), std::min(min.y, max.y)},
                                 {std::max(min.x, max.x), std::max(min.y, max.y)});
        step = rect.Size() / Vector2{float(cellNum.x), float(cellNum.y)};
        invStep = Vector2{1, 1} / step;
    }

    Vector2 Step() const { return step; }
    Vector2 InvStep() const { return invStep; }
    Vector2Int CellNum() const { return cellNum; }
    int CellCount() const { return cellNum.x * cellNum.y; }

    /// A position in cells.
    Vector2 DivisionF(Vector2 xy) const { return (xy - rect.Min()) * invStep; }
    /// The same without what follows the point.
    Vector2Int DivisionI(Vector2 xy) const {
        Vector2 cell = DivisionF(xy);
        return {MathUtil::TruncateToInt(cell.x), MathUtil::TruncateToInt(cell.y)};
    }
    /// Back from cells to a position.
    Vector2 Restore(Vector2 xy) const { return xy * step + rect.Min(); }
    Vector2 Restore(Vector2Int xy) const { return Restore(Vector2{float(xy.x), float(xy.y)}); }

    /// The cells that a rectangle touches, with a margin. What lies outside counts to the nearest cells.
    CellRange CalcCellRange(Rect range, Vector2 addSize = {}) const {
        return {NearestCell(range.Min() - addSize), NearestCell(range.Max() + addSize)};
    }
    CellRange CalcCellRange(Vector2 center, float radius) const {
        return CalcCellRange({center.x, center.y, 0, 0}, {radius, radius});
    }
    int IndexOf(Vector2Int cell) const { return cell.x + cell.y * cellNum.x; }
    /// With an offset, also the last columns and rows are outside.
    bool IsOutOfRange(Vector2Int n, Vector2Int offset = {}) const {
        return n.x < 0 || n.x >= cellNum.x - offset.x || n.y < 0 || n.y >= cellNum.y - offset.y;
    }
    void CheckIndex(int index) const {
        if (index < 0 || index >= CellCount())
            throw IndexOutOfRangeError("Cell " + std::to_string(index) + " of " +
                                       std::to_string(CellCount()));
    }

    /// Calls `fun(cellIndex, share)` for the four cells around a point. Without all four, for none; but a
    /// point less than one cell before the first ones gets those, with shares below 0 and above 1.
    template <class Fun>
    void Access4Cells(Vector2 pos, Fun fun) const {
        Vector2 f = DivisionF(pos);
        Vector2Int i = DivisionI(pos);
        if (IsOutOfRange(i, {1, 1})) return;
        float fx = f.x - float(i.x), fy = f.y - float(i.y);
        int k = IndexOf(i);
        fun(k, (1 - fx) * (1 - fy));
        fun(k + 1, fx * (1 - fy));
        fun(k + cellNum.x, (1 - fx) * fy);
        fun(k + cellNum.x + 1, fx * fy);
    }

    /// Calls `fun(cellIndex, cell)` for each cell.
    template <class Fun>
    void AccessCells(Fun fun) const {
        for (int y = 0; y < cellNum.y; y++)
            for (int x = 0; x < cellNum.x; x++) fun(IndexOf({x, y}), Vector2Int{x, y});
    }

    /// Calls `fun(cellIndex, pos, lensq)` for each cell inside the circle, with the cell's position and its
    /// squared distance from the centre.
    template <class Fun>
    void AccessCells(const Circle& shape, Fun fun) const {
        auto [low, high] = CalcCellRange(shape.Center, shape.Radius);
        for (int y = low.y; y <= high.y; y++)
            for (int x = low.x; x <= high.x; x++) {
                Vector2 pos = Restore(Vector2Int{x, y});
                float lensq = SquaredLength(pos - shape.Center);
                if (shape.Radius * shape.Radius > lensq) fun(IndexOf({x, y}), pos, lensq);
            }
    }

private:
    Vector2Int NearestCell(Vector2 xy) const {
        auto nearest = [](float cell, int count) {
            return cell > 0 ? int(std::min(cell, float(count - 1))) : 0;
        };
        Vector2 cell = DivisionF(xy);
        return {nearest(cell.x, cellNum.x), nearest(cell.y, cellNum.y)};
    }

    Rect rect;
    Vector2 step;
    Vector2 invStep;
    Vector2Int cellNum;
};

}  // namespace Zelk
