#pragma once

#include <memory>
#include <vector>

#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/input/touch/PinchEventData.h"

namespace Zelk {

/// Where somebody tells of touches, and others listen.
using TouchEvent = Subject<TouchEventData>;

/// Tells what the fingers do on its object, which needs a graphic that takes touches. ScreenTouchPanel is the
/// one behind the whole UI: what happens there is meant for the world.
///
///     const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
///     panel->OnSingleDrag().Subscribe(this, [this](const TouchEventData& touch) { ... });
///
/// A finger that is alone is the single finger. When another one joins it, it is cancelled and both begin a
/// pinch, until one of them leaves; the other one then is neither. Fingers beyond that only show in the Multi
/// streams. The mouse's left button is a finger, too. Its right button moves two fingers together, and the
/// wheel pinches with them.
///
/// Downs, ups and drags are told at once, all else after the frame's updates. The data belongs to the panel
/// and is used again: copy what you keep. Main thread only.
class TouchPanel final : public Component, public PressHandler, public DragHandler, public RaycastFilter {
public:
    static const Type<TouchPanel> type;

    using Touches = Observable<TouchEventData>;
    using Pinches = Observable<PinchEventData>;

    Touches OnSingleDown() const { return ssdown; }
    Touches OnSingleUp() const { return ssup; }
    /// It has become part of a pinch, or the system has taken the touch away.
    Touches OnSingleCancel() const { return sscancel; }
    Touches OnSingleUpOrCancel() const { return Merge(ssup.Stream(), sscancel.Stream()); }
    Touches OnSingleDrag() const { return ssdrag; }
    /// In each frame.
    Touches OnSinglePressing() const { return sspressing; }
    /// In each frame; null without a single finger.
    Observable<const TouchEventData*> OnSingleUpdate() const { return update; }

    // All fingers.
    Touches OnMultiDown() const { return mmdown; }
    Touches OnMultiUp() const { return mmup; }
    Touches OnMultiDrag() const { return mmdrag; }
    Touches OnMultiPressing() const { return mmpressing; }

    Pinches OnPinchBegin() const { return pinchBegin; }
    /// The fingers have moved.
    Pinches OnPinch() const { return pinch; }
    /// In each frame.
    Pinches OnPinchPressing() const { return pinchPressing; }
    /// In each frame; null without a pinch.
    Observable<const PinchEventData*> OnPinchUpdate() const { return pinchUpdate; }
    /// With the values of the last frame.
    Pinches OnPinchEnd() const { return pinchEnd; }

    /// Asks whether a touch there is for the panel, also when none has come. Who answers `valid = false` lets
    /// it through to what lies behind.
    struct RaycastEventResult {
        bool valid = true;
    };
    struct TouchAndRaycastEventData {
        const TouchEventData& touch;
        RaycastEventResult& raycst;
    };
    Observable<TouchAndRaycastEventData> OnRaycast() const { return raycast; }

    /// One that is just told to go up still counts.
    int FingerCount() const { return int(fingerList.size()); }
    /// In the order in which they came.
    const TouchEventData& FingerData(int index) const { return fingerList[std::size_t(index)]->data; }
    bool IsNowPinching() const { return nowPinching; }
    /// Through which the touches are seen: the panel's own camera, or the main one.
    const Ref<Camera>& TargetCamera() const;

    /// While a request is enabled, the touches of fingers lie a little above them, where they can be seen.
    std::shared_ptr<ControlToken<>> RegisterFingerOffset(bool enable) {
        return fingerTouchList.Register(enable);
    }
    bool HasFingerOffset() const { return fingerTouchList.Enabled(); }

    /// For a panel that lies before another one, around something that a single finger moves: two fingers,
    /// one or both of them here, pinch on the other panel. There they come as if they had just been put down.
    void LeavePinchesTo(const Ref<TouchPanel>& other);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool Takes(Vector2 screenPoint, const Ref<Camera>& camera) const override;

private:
    struct FingerEventData2 {
        explicit FingerEventData2(TouchPanel& panel) : data(panel) {}
        TouchEventData data;
        /// 0 and 1 in a pinch, otherwise -1.
        int pinchNumber = -1;
        /// Who is told of it still finds it in the list. It does not go up again.
        bool isLeaving = false;
        /// Until it has left. Null for the two that the mouse moves.
        PointerEvent* event = nullptr;
    };

    void OnUpdate() override;
    void OnDisable() override;

    ViewportPoint PointOf(Vector2 pixel) const;
    void Down(int pointer, Vector2 pixel, PointerEvent* event = nullptr);
    void Drag(int pointer, Vector2 pixel);
    void Up(int pointer, bool isCancelled = false);
    void LeaveFingers();
    /// The panel behind has it from now on, and hears of it whatever becomes of this one.
    void Leave(PointerEvent& event);
    FingerEventData2* Find(int pointer) const;
    FingerEventData2* FindLast() const;
    FingerEventData2* FindPinching(int number) const;
    /// With the mouse. Answers whether it did.
    bool MoveTwoFingers();
    bool IsTopmostAt(Vector2 pixel) const;
    void TellPinch();

    Ref<Camera> worldCamera;  // Saved.

    // This run only.
    TouchEvent ssdown, ssup, sscancel, ssdrag, sspressing;
    TouchEvent mmdown, mmup, mmdrag, mmpressing;
    Subject<const TouchEventData*> update;
    Subject<PinchEventData> pinchBegin, pinch, pinchPressing, pinchEnd;
    Subject<const PinchEventData*> pinchUpdate;
    Subject<TouchAndRaycastEventData> raycast;

    ControlTokenTable<> fingerTouchList;
    std::vector<std::unique_ptr<FingerEventData2>> fingerList;
    std::vector<std::unique_ptr<FingerEventData2>> fingerEventDataPool;
    FingerEventData2* singleFinger = nullptr;
    bool nowPinching = false;
    bool isPinchTold = false;  // Not yet while the single finger hears that it has become one of two.
    PinchEventData pinchData{*this};
    mutable TouchEventData raycastEvent{*this};
    // Of two panels that share their pinches, each knows the other.
    Ref<TouchPanel> behind, before;
    Vector2 prevInputMousePos;
    /// Where the right button went down, the panel was the topmost thing.
    bool isRightButtonHere = false;
};

}  // namespace Zelk
