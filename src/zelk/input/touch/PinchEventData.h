#pragma once

#include "zelk/input/touch/TouchEventData.h"

namespace Zelk {

/// Two fingers at once: how they spread, turn and move together, from one frame to the next. Belongs to its
/// TouchPanel, like a TouchEventData.
class PinchEventData {
public:
    explicit PinchEventData(TouchPanel& panel) : centerData(panel) {}

    /// Above 1 while the fingers close in, below 1 while they spread: what a distance or a field of view is
    /// multiplied by.
    float ScaleFactor() const { return prevPinchDistance / pinchDistance; }
    /// In pixels.
    float AbsScaleDelta() const { return std::abs(pinchDistance - prevPinchDistance); }
    float CenterDelta() const;
    /// In degrees, the short way round.
    float RotationDelta() const;
    /// The fingers move together rather than apart, or have just done so.
    bool IsSwiping() const { return centerMoveCount > 0 || AbsScaleDelta() < CenterDelta(); }
    /// A value that follows the pinch wholly (scale 1), partly, or not at all (0).
    float Scale(float value, float min, float max, float scale) const;
    /// Moves and zooms an orthographic camera, so that what the fingers touch of the plane z = 0 stays below
    /// them. Once in each frame of the pinch.
    void ApplyCameraScale2D(Camera& camera) const;

    /// For the panel: the next frame of the pinch, or its first one.
    void MakePinchData(const TouchEventData& a, const TouchEventData& b, const Ref<Camera>& camera,
                       bool first);

    /// Null before the first pinch. The one that was there alone comes first.
    const TouchEventData* fingerData[2] = {};
    /// The point between the fingers, as if it were one itself.
    TouchEventData centerData;
    ViewportPoint pinchCenter;
    ViewportPoint prevPinchCenter;
    /// From the second finger to the first, in degrees.
    float pinchRotation = 0;
    float prevPinchRotation = 0;
    /// In pixels, at least half a centimetre.
    float pinchDistance = 1;
    float prevPinchDistance = 1;
    /// So many seconds the fingers still count as swiping.
    float centerMoveCount = 0;

private:
    void MakeCenterData(const TouchEventData& a, const TouchEventData& b);
};

}  // namespace Zelk
