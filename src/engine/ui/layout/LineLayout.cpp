/*
 * Lines children up along one axis and sizes them across the other. Measuring adds the children's
 * wishes along the line and takes the largest across it, then puts padding and gaps on top.
 * Arranging takes these off again to find how far the room goes between the minimum and the
 * preferred sizes.
 */
#include "engine/ui/layout/LineLayout.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"

namespace Engine {

const Type<LineLayout> LineLayout::type{
    "LineLayout",
    LayoutGroup::type,
    {{"spacing", &LineLayout::Spacing, &LineLayout::SetSpacing}, {"stretches", &LineLayout::stretches}}};
const Type<RowLayout> RowLayout::type{"RowLayout", LineLayout::type};
const Type<ColumnLayout> ColumnLayout::type{"ColumnLayout", LineLayout::type};

void LineLayout::SetSpacing(float newSpacing) {
    if (newSpacing == spacing) return;
    spacing = newSpacing;
    Mark();
}

void LineLayout::Measure(Axis axis) {
    LayoutGroup::Measure(axis);
    SizeWish sum{0, 0, 0};
    for (const Ref<RectTransform>& child : Children()) {
        SizeWish wish = WishOf(*child, axis);
        if (axis == along) {
            sum.minimum += wish.minimum;
            sum.preferred += wish.preferred;
            sum.flexible += wish.flexible;
        } else {
            sum.minimum = std::max(sum.minimum, wish.minimum);
            sum.preferred = std::max(sum.preferred, wish.preferred);
            sum.flexible = std::max(sum.flexible, wish.flexible);
        }
    }
    float around = PaddingAlong(axis);
    // There is one gap fewer than children, and none for an empty line.
    if (axis == along) around += spacing * float(std::max(int(Children().size()) - 1, 0));
    SetWish(axis, {sum.minimum + around, sum.preferred + around, sum.flexible});
}

void LineLayout::Arrange(Axis axis) {
    float room = Room(axis);
    if (axis != along) {
        for (const Ref<RectTransform>& child : Children()) {
            SizeWish wish = WishOf(*child, axis);
            // Across the line, a child that does not stretch gets its preferred size within
            // minimum and room. Ordering the two limits keeps the clamp valid when the minimum
            // exceeds the room: minimum 50, preferred 100 and room 30 give 50.
            float size =
                stretches || wish.flexible > 0
                    ? room
                    : std::clamp(wish.preferred, std::min(wish.minimum, room), std::max(wish.minimum, room));
            Place(*child, axis, StartOffset(axis, size), size);
        }
        return;
    }
    float gaps = spacing * float(std::max(int(Children().size()) - 1, 0));
    SizeWish all = Wish(axis);
    float least = all.minimum - gaps - PaddingAlong(axis), wanted = all.preferred - gaps - PaddingAlong(axis);
    // The same share for all children, from 0 at the minimum to 1 at the preferred size. With room
    // 150, gaps 20, least 110 and wanted 160 it is 20 / 50 = 0.4, so a child from 50 to 100 gets
    // 70.
    float comfort = wanted > least ? Clamp01((room - gaps - least) / (wanted - least)) : 1;
    float left = std::max(room - gaps - wanted, 0.f);
    // Flexible children fill the room, which leaves nothing to align. Contents that are too long
    // count as the room, so they start at the padding.
    float offset = StartOffset(axis, all.flexible > 0 ? room : std::min(wanted + gaps, room));
    for (const Ref<RectTransform>& child : Children()) {
        SizeWish wish = WishOf(*child, axis);
        float size = Mix(wish.minimum, wish.preferred, comfort);
        if (all.flexible > 0) size += left * wish.flexible / all.flexible;
        Place(*child, axis, offset, size);
        offset += size + spacing;
    }
}

}  // namespace Engine
