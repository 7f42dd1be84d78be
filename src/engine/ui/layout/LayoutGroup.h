#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sides.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Base of what arranges its object's children. Derived classes work out their own wishes in Measure, once
/// the base has collected the children, and place them in Arrange; both first horizontally.
class LayoutGroup : public UiComponent, public LayoutItem, public LayoutController {
public:
    static const Type<LayoutGroup> type;

    const Sides& Padding() const { return padding; }

    void Measure(Axis axis) override;
    SizeWish Wish(Axis axis) const override { return wishes[int(axis)]; }

protected:
    /// The active ones that a layout element does not exempt, in order. Those of the last measurement.
    const std::vector<Ref<RectTransform>>& Children() const { return children; }
    /// What a child wants; one that wants nothing keeps the size that it has.
    static SizeWish WishOf(const RectTransform& child, Axis axis);
    void SetWish(Axis axis, SizeWish wish) { wishes[int(axis)] = wish; }
    /// Between both paddings.
    float Room(Axis axis) const;
    /// From the left or top edge to what has that length altogether, by padding and alignment.
    float StartOffset(Axis axis, float length) const;
    /// At a distance from the left or top edge.
    static void Place(RectTransform& child, Axis axis, float offset, float size);
    float PaddingAlong(Axis axis) const;
    void Mark();

    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnRectChanged() override { Mark(); }
    void OnChildrenChanged() override { Mark(); }

private:
    // Saved.
    Sides padding;
    // Where the children lie together when there is room left.
    HorizontalAlignment horizontal = HorizontalAlignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;

    // This run only.
    std::vector<Ref<RectTransform>> children;
    SizeWish wishes[2];
};

}  // namespace Engine
