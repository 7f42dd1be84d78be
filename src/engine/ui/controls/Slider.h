#pragma once

#include <optional>

#include "engine/base/Stream.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/MethodCalls.h"

namespace Engine {

/// Chooses a number between two others, from left to right: with a finger anywhere on it, or step by step
/// with gamepad and keys while it is selected.
class Slider final : public Selectable, public DragHandler {
public:
    static const Type<Slider> type;

    float Value() const { return value; }
    /// Kept within the limits. Subscribers are told when that is a change.
    void SetValue(float newValue) { Set(newValue, true); }
    void SetValueQuietly(float newValue) { Set(newValue, false); }
    Observable<float> OnChanged() const { return changed; }

    void SetLimits(float newMinimum, float newMaximum);
    /// 0 at the minimum, 1 at the maximum.
    float Share() const;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDragPossible(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnMove(MoveDirection direction) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void Set(float newValue, bool tells);
    void Show();
    void Follow(const PointerEvent& event);

    // Saved.
    float minimum = 0;
    float maximum = 1;
    float value = 0;
    bool isWhole = false;
    /// Ends at the value: its right anchor follows.
    Ref<RectTransform> fill;
    /// Stands at the value, as a child of the way that it goes.
    Ref<RectTransform> knob;
    MethodCalls onChanged;

    std::optional<int> finger;  // Others do not move it.
    Subject<float> changed;
};

}  // namespace Engine
