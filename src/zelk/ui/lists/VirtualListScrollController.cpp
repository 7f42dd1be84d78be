#include "zelk/ui/lists/VirtualListScrollController.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/core/numbers/MathUtil.h"
#include "zelk/ui/lists/ListIndexedGameObject.h"

namespace Zelk {

// Late, so that the scroll view has moved the content by then.
const Type<VirtualListScrollController> VirtualListScrollController::type{
    "Zelk::VirtualListScrollController",
    UiComponent::type,
    {{"scrollRect", &VirtualListScrollController::scrollRect},
     {"padding", &VirtualListScrollController::padding},
     {"spacing", &VirtualListScrollController::spacing},
     {"fixedSize", &VirtualListScrollController::fixedSize}},
    {.order = 100}};

ScrollDirectionOp VirtualListScrollController::Direction() const {
    return {scrollRect->ScrollsVertically() ? Axis::Vertical : Axis::Horizontal};
}

void VirtualListScrollController::SetOnCellSize(CellSize size) {
    onCellSize = std::move(size);
    fixedSize = -1;
}

float VirtualListScrollController::GetCellPosAt(int index) const {
    float start = Direction().GetDir0(padding);
    return start + (fixedSize >= 0 ? (fixedSize + float(spacing)) * float(index)
                                   : positionList.at(std::size_t(index)));
}

float VirtualListScrollController::GetCellSizeAt(int index) const {
    return fixedSize >= 0 ? fixedSize : sizeList.at(std::size_t(index));
}

float VirtualListScrollController::GetSumSize() const {
    return sumsize + Direction().GetDir0(padding) + Direction().GetDir1(padding);
}

void VirtualListScrollController::SetCount(int newCount) {
    for (const Cell& cell : std::exchange(cells, {})) Release(cell);
    count = std::max(newCount, 0);
    isFresh = true;
    sizeList.clear();
    positionList.clear();
    float gaps = float(spacing) * float(std::max(count - 1, 0));
    sumsize = fixedSize * float(count) + gaps;
    if (fixedSize < 0) {
        float end = 0;
        for (int i = 0; i < count; i++) {
            sizeList.push_back(onCellSize(i));
            positionList.push_back(end + float(i * spacing));
            end += sizeList.back();
        }
        sumsize = end + gaps;
    }
    RectTransform& content = *scrollRect->Content();
    bool isVertical = Direction().IsVertical();
    content.SetAnchorMin(isVertical ? Vector2{0, 1} : Vector2{0, 0});
    content.SetAnchorMax(isVertical ? Vector2{1, 1} : Vector2{0, 1});
    content.SetPivot({0, 1});
    // At once, or the scroll view would go back to the start of a list without length.
    content.SetSizeDelta(Direction().NewVec(GetSumSize(), 0));
}

void VirtualListScrollController::SetPosition(int index) {
    RectTransform& content = *scrollRect->Content();
    content.SetAnchoredPosition(Direction().NewVec(Direction().GetSign() * GetCellPosAt(index),
                                                   Direction().GetCrs(content.AnchoredPosition())));
}

int VirtualListScrollController::Search(float position, bool isUpperEnd) const {
    int low = 0, high = count - 1;
    while (low <= high) {
        int middle = low + (high - low) / 2;
        float start = GetCellPosAt(middle);
        if (start == position) return middle;
        if (position < start)
            high = middle - 1;
        else
            low = middle + 1;
    }
    return isUpperEnd ? high : low;
}

void VirtualListScrollController::OnLateUpdate() {
    if (count == 0 || !scrollRect || !scrollRect->Content()) return;
    float lower = Direction().GetSign() * Direction().GetDir(scrollRect->Content()->AnchoredPosition());
    Vector2 view = scrollRect->Viewport().Size();
    if (!isFresh && view == prevView && MathUtil::Approximately(lower, prevPosition)) return;
    bool isOtherView = std::exchange(prevView, view) != view;
    isFresh = false;
    prevPosition = lower;
    int first = std::max(Search(lower, false) - 1, 0);
    // A gamepad also gets to what lies behind the gap at the end of the view.
    float upper = lower + Direction().GetDir(view) + float(std::max(spacing, 0));
    int last = std::min(Search(upper, true) + 1, count);
    Show(first, last);
    if (isOtherView)
        for (const Cell& cell : cells) Place(cell);
}

void VirtualListScrollController::Show(int first, int last) {
    // Released before others are made, so that a pool has them ready.
    std::vector<Cell> gone;
    std::erase_if(cells, [&](const Cell& cell) {
        bool stays = cell.object && cell.index >= first && cell.index < last;
        if (!stays) gone.push_back(cell);
        return !stays;
    });
    for (const Cell& cell : gone) Release(cell);
    // Both functions may set another count. Then all begins anew with the next frame.
    for (int index = first; index < last && onCellCreate && !isFresh; index++) {
        if (std::ranges::find(cells, index, &Cell::index) != cells.end()) continue;
        Cell cell{onCellCreate(index, scrollRect->Content()), index};
        if (isFresh) return Release(cell);
        if (!cell.object) continue;
        cells.push_back(cell);
        SetListIndex(cell.object, index);
        Place(cell);
    }
}

void VirtualListScrollController::Release(const Cell& cell) {
    if (cell.object && onCellRelease) onCellRelease(cell.index, cell.object);
}

void VirtualListScrollController::Place(const Cell& cell) const {
    auto* rect = cell.object ? dynamic_cast<RectTransform*>(cell.object->GetTransform().Get()) : nullptr;
    if (!rect) return;
    using Edge = RectTransform::Edge;
    ScrollDirectionOp direction = Direction();
    float across = direction.GetCrs0(padding) + direction.GetCrs1(padding);
    rect->SetInsetAndSize(direction.IsVertical() ? Edge::Top : Edge::Left, GetCellPosAt(cell.index),
                          GetCellSizeAt(cell.index));
    rect->SetInsetAndSize(direction.IsVertical() ? Edge::Left : Edge::Top, direction.GetCrs0(padding),
                          direction.GetCrs(scrollRect->Content()->Size()) - across);
}

}  // namespace Zelk
