#pragma once

#include "engine/base/Stream.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/MethodCalls.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Its children lie on an arc, fanned out around the selected one. A finger spins them, a click brings one to
/// the selection, and they always come to rest on one of them. Angles in degrees, counter-clockwise from the
/// right; speeds are those of a frame.
class TurntableLayoutGroup final : public UiComponent, public LayoutController, public DragHandler {
public:
    static const Type<TurntableLayoutGroup> type;

    /// From a to b the short way round.
    static float SubAngle(float a, float b);

    int SelectedIndex() const { return selectedIndex; }
    /// Hears the index of each selection, also when the layout is worked out anew.
    Observable<int> OnSelectedItem() const { return selected; }
    void SetIndex(int index);
    /// Selects the child that is nearest to the selection.
    void SetAngle();

    void Arrange(Axis axis) override;
    void OnDrag(PointerEvent& event) override;

private:
    void OnEnable() override;
    void OnChildrenChanged() override;
    void OnUpdate() override;
    int Count() const;
    float OffsetOf(int index) const;
    int NearestIndex() const;
    void ListenToClicks();
    void PlaceChildren();

    // Saved.
    float distance = 100;
    float selectedDistance = 100;
    float offset = 0;
    float speed = 0;
    int selectedIndex = 0;
    float targetAngle = 135;  // Where the selected child is.
    float targetAngleRange = 110;
    float minAngle = 20;  // Between neighbours.
    float maxAngle = 40;
    MethodCalls onSelectedItem;

    // This run only.
    int selectTarget = -1;  // The clicked child on its way to the selection.
    std::vector<Ref<SceneObject>> registeredEvents;
    Subject<int> selected;
};

/// Its active children stand evenly on a circle, the first one at the top, the others counter-clockwise.
class SimpleCircleLayoutGroup final : public UiComponent, public LayoutController {
public:
    static const Type<SimpleCircleLayoutGroup> type;
    void Arrange(Axis axis) override;

private:
    void OnEnable() override;
    void OnChildrenChanged() override;

    // Saved.
    float radius = 100;
    float offsetAngle = 0;
};

}  // namespace Zelk
