#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Engine {

/// Arranges children one after the other. Room that is left over goes to the children that ask for a share of
/// it; where there is too little, all shrink alike, as far as they can.
class LineLayout : public LayoutGroup {
public:
    static const Type<LineLayout> type;

    float Spacing() const { return spacing; }
    void SetSpacing(float newSpacing);

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

protected:
    explicit LineLayout(Axis along) : along(along) {}

private:
    // Saved.
    float spacing = 0;
    /// Children are as wide as the column, or as high as the row.
    bool stretches = false;

    Axis along;
};

/// From left to right.
class RowLayout final : public LineLayout {
public:
    static const Type<RowLayout> type;
    RowLayout() : LineLayout(Axis::Horizontal) {}
};

/// From the top downwards.
class ColumnLayout final : public LineLayout {
public:
    static const Type<ColumnLayout> type;
    ColumnLayout() : LineLayout(Axis::Vertical) {}
};

}  // namespace Engine
