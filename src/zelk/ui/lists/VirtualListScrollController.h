#pragma once

#include <vector>

#include "engine/base/Function.h"
#include "engine/ui/Sides.h"
#include "engine/ui/UiComponent.h"
#include "zelk/ui/lists/ScrollDirectionOp.h"

namespace Zelk {

/// A list of any length in a scroll view, with objects only for the cells in view; fingers, wheel and gamepad
/// scroll it as any other. Up to some hundred entries, ScrollElement in game/common is simpler. It stands on
/// the view, whose "Content" holds a pattern of the cells:
///
///     Rows:
///       use: UI/ScrollView
///       +VirtualListScrollController: {scrollRect: Rows, spacing: 10, padding: 10}
///       Viewport: {Content: {Row: {use: UI/Button, rect: top 0 0 fill 80, +PrototypeElement: }}}
///
/// Its owner makes and releases them (zelk/ui/lists/PrototypeElement.h, zelk/ui/buttons/UISimpleButtonExt.h).
/// They come and go with the scrolling: what a row says of itself is kept by its index.
///
///     Ref<VirtualListScrollController> list;  // Described with Bind{"%Rows"}.
///     Ref<PrototypeElement> row;              // Bind{"%Row"}
///     ...
///     list->SetOnCellCreate([this](int index, const Ref<Transform>& parent) {
///         Ref<SceneObject> cell = InstantiatePrototype(row, parent)->GetSceneObject();
///         UISimpleButtonExt::OnClick(cell).Subscribe(this, [this, index] { Choose(index); });
///         return cell;
///     });
///     list->SetOnCellRelease([](int, const Ref<SceneObject>& cell) { Destroy(cell); });
///     list->SetCellFixedSize(80);
///     list->SetCount(10000);
///
/// Cells to which nobody subscribes may come from a pool, which is faster: GameObjectPoolManager has the same
/// two functions. It keeps what was subscribed to them.
class VirtualListScrollController final : public UiComponent {
public:
    static const Type<VirtualListScrollController> type;
    using CellCreate = Function<Ref<SceneObject>(int index, const Ref<Transform>& parent)>;
    using CellRelease = Function<void(int index, const Ref<SceneObject>& cell)>;
    using CellSize = Function<float(int index)>;

    void SetOnCellCreate(CellCreate create) { onCellCreate = std::move(create); }
    void SetOnCellRelease(CellRelease release) { onCellRelease = std::move(release); }
    /// Each cell has a length of its own.
    void SetOnCellSize(CellSize size);
    void SetCellFixedSize(float size) { fixedSize = size; }

    /// Releases all cells; the next frame makes them anew.
    void SetCount(int count);
    int GetCount() const { return count; }
    /// Scrolls until the cell begins where the view does.
    void SetPosition(int index);

    float GetCellPosAt(int index) const;
    float GetCellSizeAt(int index) const;
    /// Of everything, with the padding.
    float GetSumSize() const;

private:
    struct Cell {
        Ref<SceneObject> object;
        int index = -1;
    };

    void OnLateUpdate() override;
    ScrollDirectionOp Direction() const;
    /// The cell that begins there; between two, the one before when asked for the upper end, or the one
    /// after.
    int Search(float position, bool isUpperEnd) const;
    void Release(const Cell& cell);
    void Show(int first, int last);
    void Place(const Cell& cell) const;

    // Saved.
    Ref<ScrollView> scrollRect;
    Sides padding;
    int spacing = 2;
    float fixedSize = -1;

    // This run only.
    int count = 0;
    std::vector<Cell> cells;  // In any order.
    bool isFresh = false;     // Nothing has been shown since the count was set.
    float prevPosition = -1;
    Vector2 prevView;
    std::vector<float> sizeList;
    std::vector<float> positionList;
    float sumsize = 0;
    CellCreate onCellCreate;
    CellRelease onCellRelease;
    CellSize onCellSize;
};

}  // namespace Zelk
