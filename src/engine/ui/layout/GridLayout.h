#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Engine {

/// Arranges children in cells of one size, row by row.
class GridLayout final : public LayoutGroup {
public:
    static const Type<GridLayout> type;

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    /// In a row.
    int Count() const;

    // Saved.
    Vector2 cellSize{100, 100};
    Vector2 spacing;
    int columns = 0;  // 0 is as many as there is room for.
};

}  // namespace Engine
