/*
 * Places children in equal cells. Measuring turns the number of children into a size wish, and
 * arranging turns each child's index into a column or a row. The vertical pass depends on the
 * width that the object has by then, since that decides how many cells fit in a row.
 */
#include "engine/ui/layout/GridLayout.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"

namespace Engine {

const Type<GridLayout> GridLayout::type{"GridLayout",
                                        LayoutGroup::type,
                                        {{"cellSize", &GridLayout::cellSize},
                                         {"spacing", &GridLayout::spacing},
                                         {"columns", &GridLayout::columns}}};

int GridLayout::Count() const {
    if (columns > 0) return columns;
    // At least 1, so that cells without a size do not divide by zero.
    float step = std::max(cellSize.x + spacing.x, 1.f);
    // The last cell needs no gap after it, so the room counts one gap more: 210 with cells of 100
    // and gaps of 10 gives 220 / 110 = 2.
    return std::max(int((Room(Axis::Horizontal) + spacing.x + 0.001f) / step), 1);
}

void GridLayout::Measure(Axis axis) {
    LayoutGroup::Measure(axis);
    int count = int(Children().size()), i = int(axis);
    auto length = [&](int cells) {
        return PaddingAlong(axis) + float(cells) * cellSize[i] + float(std::max(cells - 1, 0)) * spacing[i];
    };
    if (axis == Axis::Vertical) {
        // Rounds up: 3 children at 2 per row need (3 + 1) / 2 = 2 rows.
        float height = length((count + Count() - 1) / Count());
        SetWish(axis, {height, height, 0});
    } else {
        SetWish(axis, {length(std::min(columns > 0 ? columns : 1, count)),
                       length(std::min(columns > 0 ? columns : count, count)), 0});
    }
}

void GridLayout::Arrange(Axis axis) {
    int i = int(axis), perRow = Count(), count = int(Children().size());
    int cells = axis == Axis::Horizontal ? std::min(perRow, count) : (count + perRow - 1) / perRow;
    float length = float(cells) * cellSize[i] + float(std::max(cells - 1, 0)) * spacing[i];
    float start = StartOffset(axis, length);
    for (int child = 0; child < count; child++) {
        int place = axis == Axis::Horizontal ? child % perRow : child / perRow;
        Place(*Children()[std::size_t(child)], axis, start + float(place) * (cellSize[i] + spacing[i]),
              cellSize[i]);
    }
}

}  // namespace Engine
