#pragma once

#include "engine/base/Errors.h"
#include "engine/math/Integers.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"
#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

/// A box divided into equal cells: CellFieldRect in space. A cell stands for its own corner with the smallest
/// numbers.
class CellFieldBox {
public:
    /// Cells from `min` to `max`, both included.
    struct CellRange {
        Vector3Int min;
        Vector3Int max;
    };

    CellFieldBox(Vector3 min, Vector3 max, Vector3Int cellNum) : cellNum(cellNum) {
        if (cellNum.x < 1 || cellNum.y < 1 || cellNum.z < 1 || CellCount() > 1 << 28)
            throw ArgumentOutOfRangeError("CellFieldBox: " + std::to_string(CellCount()) + " cells");
        SetRange(min, max);
    }
    /// Puts the same cells somewhere else. The corners may come in any order.
    void SetRange(Vector3 a, Vector3 b) {
        min = {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
        Vector3 max{std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
        step = (max - min) / Vector3{float(cellNum.x), float(cellNum.y), float(cellNum.z)};
        invStep = Vector3::One() / step;
    }

    Vector3 Step() const { return step; }
    Vector3 InvStep() const { return invStep; }
    Vector3Int CellNum() const { return cellNum; }
    std::int64_t CellCount() const { return std::int64_t(cellNum.x) * cellNum.y * cellNum.z; }

    /// A position in cells.
    Vector3 DivisionF(Vector3 xyz) const { return (xyz - min) * invStep; }
    /// The same without what follows the point.
    Vector3Int DivisionI(Vector3 xyz) const {
        Vector3 cell = DivisionF(xyz);
        return {MathUtil::TruncateToInt(cell.x), MathUtil::TruncateToInt(cell.y),
                MathUtil::TruncateToInt(cell.z)};
    }
    /// Back from cells to a position.
    Vector3 Restore(Vector3 xyz) const { return xyz * step + min; }
    Vector3 Restore(Vector3Int xyz) const {
        return Restore(Vector3{float(xyz.x), float(xyz.y), float(xyz.z)});
    }

    /// The cells that a box touches, with a margin. What lies outside counts to the nearest cells.
    CellRange CalcCellRange(const Bounds& box, Vector3 addSize = {}) const {
        return {NearestCell(box.Min() - addSize), NearestCell(box.Max() + addSize)};
    }
    CellRange CalcCellRange(Vector3 center, float radius) const {
        return CalcCellRange({center, {}}, Vector3::One() * radius);
    }
    /// With an offset, also the last cells of each axis are outside.
    bool IsOutOfRange(Vector3Int n, Vector3Int offset = {}) const {
        return n.x < 0 || n.x >= cellNum.x - offset.x || n.y < 0 || n.y >= cellNum.y - offset.y || n.z < 0 ||
               n.z >= cellNum.z - offset.z;
    }

private:
    Vector3Int NearestCell(Vector3 xyz) const {
        Vector3Int cell = DivisionI(xyz);
        return {std::clamp(cell.x, 0, cellNum.x - 1), std::clamp(cell.y, 0, cellNum.y - 1),
                std::clamp(cell.z, 0, cellNum.z - 1)};
    }

    Vector3 min;
    Vector3 step;
    Vector3 invStep;
    Vector3Int cellNum;
};

}  // namespace Zelk
