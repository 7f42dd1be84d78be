#pragma once

#include <vector>

#include "engine/base/Ease.h"
#include "engine/base/Function.h"
#include "engine/base/Stream.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A carousel: shows some of many items, and comes to rest with one of them in the middle. Its owner makes
/// and releases the cells, of which there are only as many as can be seen:
///
///     carousel->SetOnCellCreate([this](int index, const Ref<Transform>& parent) { return Show(index); });
///     carousel->SetOnCellRelease([this](int, const Ref<SceneObject>& cell) { pool->Return(cell); });
///     carousel->SetCount(30);
///     carousel->OnSelection().Subscribe(this, [this](const auto& item) { Choose(item.index); });
///
/// Positions count items: at 3 the item 3 is in the middle. Cells hear theirs as a part of the viewport,
/// from 0 at its start to 1 at its end. Everything runs in real time.
class ScrollController : public UiComponent, public DragHandler {
public:
    static const Type<ScrollController> type;

    enum class ScrollDirection : unsigned char { Vertical, Horizontal };
    enum class MovementType : unsigned char {
        Unrestricted,  // There are no ends.
        Elastic,       // Beyond the ends it gives like rubber, and springs back.
        Clamped
    };
    /// How it comes to rest on a whole item.
    struct Snap {
        static const Type<Snap> type;
        bool Enable = true;
        float VelocityThreshold = 0.5f;  // Items a second. Slower than this it snaps.
        float Duration = 0.1f;
        Ease Easing = Ease::OutCubic;
        bool OneStop = false;  // A flick goes no farther than to the next item.
    };
    struct Item {
        int index = -1;
        Ref<SceneObject> object;  // Null while it cannot be seen.
    };
    using CellCreate = Function<Ref<SceneObject>(int index, const Ref<Transform>& parent)>;
    using CellRelease = Function<void(int index, const Ref<SceneObject>& cell)>;
    using CellPosition = Function<void(int index, const Ref<SceneObject>& cell, float position,
                                       const RectTransform& viewport)>;

    ScrollController() { countChanged.Push(0); }

    static int CircularIndex(int index, int size);
    static float CircularPosition(float position, int size);

    int GetCount() const { return totalCount; }
    /// The ring of cells; some may be null.
    const std::vector<Ref<SceneObject>>& GetCells() const { return cells; }
    int SelectedIndex() const { return selectedIndex; }
    Ref<SceneObject> SelectedObject() const { return CellOf(selectedIndex); }
    float Position() const { return currentScrollPosition; }
    /// After the last item comes the first.
    bool IsLoop() const { return loop; }
    /// By itself, to a place that is known.
    bool IsScrolling() const;

    /// Subscribers hear the last selection at once.
    Observable<Item> OnSelection() const;
    /// The item that is nearest to the middle.
    Observable<Item> OnNearSelection() const;
    Observable<int> OnCountChanged() const { return countChanged; }

    void SetOnCellCreate(CellCreate create) { onCellCreate = std::move(create); }
    void SetOnCellRelease(CellRelease release) { onCellRelease = std::move(release); }
    void SetOnCellPosition(CellPosition place);
    /// Makes all cells anew and tells that the first one is selected. It stands where it stood:
    /// SetSelectedIndex brings it there.
    void SetCount(int count);
    /// Makes all cells anew.
    void Refresh() { UpdatePosition(currentScrollPosition, true); }
    void SetSelectedIndex(int index) { SelectCell(index, 0); }
    /// Does nothing when there is no such item.
    void SelectCell(int index, float duration);
    void ScrollTo(int index, float duration, Ease easing = Ease::OutCubic);
    void JumpTo(int index);
    /// Tells the selection again.
    void Reselect();

    void OnDragPossible(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    /// Seconds from one item to the next, when it goes on by itself. Not above 0: it does not. They begin
    /// anew when the player lets it go.
    float autoScrollBetween = -1;
    /// The cells in the middle lie above the others.
    bool adjustOrder = false;
    /// How many items fit into the viewport.
    int showCount = 5;

protected:
    void OnDisable() override { dragging = false; }
    void OnDestroy() override;
    void OnUpdate() override;
    /// Where it snaps to from here.
    virtual int RestingIndex() const;
    /// Without a callback: in a row from the left to the right edge. Vertical ones stay where they are.
    virtual void PlaceCell(const Ref<SceneObject>& cell, float position, const RectTransform& view) const;
    /// Items a second, also while a finger drags it.
    float Velocity() const { return velocity; }

    Snap snap;                       // Saved.
    float decelerationRate = 0.03f;  // Saved. What is left of the speed after a second.
    float fingerGrip = 10;           // How fast the speed becomes that of the finger; 60 is at once.

private:
    struct AutoScroll {
        bool isOn = false;
        bool isElastic = false;  // On the way back from beyond an end.
        float duration = 0;
        Ease easing = Ease::OutCubic;
        double startTime = 0;
        float end = 0;
        bool isSnap = false;  // The end of a glide.
    };

    /// After a flick.
    bool IsGliding() const;
    int Shown() const { return showCount > 1 ? showCount : 1; }
    Ref<SceneObject> CellOf(int index) const;
    /// What is missing to bring a position back within the ends.
    float CalculateOffset(float position) const;
    int CalculateClosestIndex(int index) const;
    int CalculateDestinationIndex(int index) const;

    void UpdatePosition(float position, bool forceRefresh);
    /// The same while it moves, which wants all frames that there can be.
    void MoveTo(float position);
    void UpdateCells(float firstPosition, int firstIndex, bool force);
    void Place(int index, const Ref<SceneObject>& cell, float position) const;
    void UpdateSelection(int index);
    bool IsAtRest() const;
    void SnapToNearest();
    void StepAutoScroll(float back, float seconds);
    void StepInertia(float back, float seconds);

    // Saved.
    Ref<RectTransform> viewport;
    Ref<Transform> content;
    ScrollDirection direction = ScrollDirection::Horizontal;
    MovementType movementType = MovementType::Elastic;
    bool inertia = true;
    float elasticity = 0.1f;  // About how many seconds the way back from beyond an end takes.
    float scrollSensitivity = 1;
    bool loop = false;

    // This run only.
    AutoScroll autoScroll;
    Vector2 viewSize;
    int finger = 0;
    Vector2 pointerStart;
    float dragStartScrollPosition = 0;
    float prevScrollPosition = 0;
    float currentScrollPosition = 0;
    int totalCount = 0;
    int prevRoundPosition = -1;
    bool dragging = false;
    float velocity = 0;  // Items a second.
    float autoScrollTime = 0;
    int selectedIndex = 0;
    int prevNear = -1;
    std::vector<Ref<SceneObject>> cells;  // The cell of index i is at i modulo the size.
    int updates = 0;                      // Of the cells.
    CellCreate onCellCreate;
    CellRelease onCellRelease;
    CellPosition onCellPosition;
    ReplaySubject<Item> selection;
    ReplaySubject<Item> nearSelection;
    ReplaySubject<int> countChanged;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ScrollController::ScrollDirection>
    Engine::enumerationNames<Zelk::ScrollController::ScrollDirection>{
        {{"Vertical", Zelk::ScrollController::ScrollDirection::Vertical},
         {"Horizontal", Zelk::ScrollController::ScrollDirection::Horizontal}}};
template <>
inline const Engine::EnumerationNames<Zelk::ScrollController::MovementType>
    Engine::enumerationNames<Zelk::ScrollController::MovementType>{
        {{"Unrestricted", Zelk::ScrollController::MovementType::Unrestricted},
         {"Elastic", Zelk::ScrollController::MovementType::Elastic},
         {"Clamped", Zelk::ScrollController::MovementType::Clamped}}};
