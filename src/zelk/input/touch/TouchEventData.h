#pragma once

#include <cstdint>
#include <optional>

#include "zelk/input/touch/CameraStateData.h"

namespace Zelk {

/// What one finger, or the mouse, does on a TouchPanel: where it is and was in the last frames, how fast it
/// goes, and what of the world lies below it. With each place it knows how the camera saw the world then, so
/// that things can follow the finger while the camera moves, too.
///
/// The panel fills it, and uses it again for the next touch: copy it to keep it. Positions are in pixels
/// unless told, times in seconds, and velocities per second.
class TouchEventData {
public:
    /// Through which camera an earlier place of the finger is seen: as it was at that time, or as it is now.
    enum class CameraState { Latest, AtTheTime };

    /// Says at which depth the world lies below the finger.
    struct WroldPositionCalcurator {
        enum class Kind { None, CameraPlane, CameraAtPlane, Plane, Collider };

        /// Parallel to the picture: all points that lie so far along the camera's view, counted from the
        /// origin of the world.
        static WroldPositionCalcurator CameraPlane(float distance);
        /// Parallel to the picture, through a point.
        static WroldPositionCalcurator CameraAtPlane(Vector3 target);
        static WroldPositionCalcurator Plane(const Engine::Plane& plane);
        static WroldPositionCalcurator ZPlane(float z) { return Plane({{0, 0, -1}, z}); }
        /// What the finger would hit first. See Layers::Mask.
        static WroldPositionCalcurator Collider(unsigned mask);

        /// None is the plane z = 0.
        Kind kind = Kind::None;
        Vector4 param = {};
        unsigned colliderMask = 0;
    };

    static constexpr int BufferSize = 5;
    /// The place in one frame.
    struct InternalData {
        ViewportPoint pos;
        double time = 0;
        CameraStateData cameraState;
        std::int64_t frameCount = 0;
    };

    explicit TouchEventData(TouchPanel& parent);

    /// The finger's id, -1 for the mouse; see PointerEvent.
    int PointerId() const { return pointerId; }
    /// On the screen itself, not the mouse.
    bool IsFinger() const { return finger; }
    /// It has moved in this frame.
    bool IsDragging() const { return dragging; }
    /// Too far for a tap.
    bool IsMoved() const { return distanceCMSum > 0.3f; }
    /// The way that it has gone, in centimetres of the screen.
    float DistanceCMSum() const { return distanceCMSum; }
    double BeginTime() const { return beginTime; }
    double ElapsedTime() const { return GetInternalData().time - beginTime; }
    /// That of the panel, or the main one.
    const Ref<Camera>& GetCamera() const;

    // Places in the camera's picture. With RegisterFingerOffset, those of a finger lie a little above it,
    // where it does not hide them.

    Vector2 ViewportDownPosition() const { return (downPosition + GetFingerOffset()).vpos; }
    Vector2 ViewportPosition() const { return PositionAt(0); }
    Vector2 ViewportPrevPosition() const { return PositionAt(1); }
    Vector2 ViewportPrev2Position() const { return PositionAt(2); }
    Vector2 ViewportPrev3Position() const { return PositionAt(3); }
    /// The mean of the last three.
    Vector2 ViewportPositionSmooth() const { return SmoothPositionAt(0); }
    Vector2 ViewportPrevPositionSmooth() const { return SmoothPositionAt(1); }
    /// From the sample before to that one; 0 is the last.
    Vector2 GetViewportDelta(int n = 0) const;
    Vector2 ViewportVelocity() const { return GetViewportDelta(0) * CalcInvDeltaTime(0); }
    Vector2 ViewportPrevVelocity() const { return GetViewportDelta(1) * CalcInvDeltaTime(1); }

    // The same on the screen.

    Vector2 GetScreenDownPosition(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPosition(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPrevPosition(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPrev2Position(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPositionSmooth(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPrevPositionSmooth(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenDelta(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenVelocity(ScreenUnit unit = ScreenUnit::Pixel) const;
    Vector2 GetScreenPrevVelocity(ScreenUnit unit = ScreenUnit::Pixel) const;

    float GetDistanceDelta(ScreenUnit unit) const;
    float GetDistancePrevDelta(ScreenUnit unit) const;
    float GetDistanceToDown(ScreenUnit unit) const;
    float GetDistanceVel(ScreenUnit unit) const { return GetDistanceDelta(unit) * CalcInvDeltaTime(0); }
    float GetDistancePrevVel(ScreenUnit unit) const {
        return GetDistancePrevDelta(unit) * CalcInvDeltaTime(1);
    }
    float GetDistanceSmoothVel(ScreenUnit unit) const {
        return (GetDistanceVel(unit) + GetDistancePrevVel(unit)) / 2;
    }

    // Points of the world below the finger. Empty where there is nothing of that depth.

    using WorldPoint = std::optional<Vector3>;
    using Calcurator = WroldPositionCalcurator;
    WorldPoint GetWorldPosition(const Calcurator& depth) const;
    WorldPoint GetWorldPrevPosition(const Calcurator& depth, CameraState state) const;
    WorldPoint GetWorldDownPosition(const Calcurator& depth, CameraState state) const;
    WorldPoint GetWorldDelta(const Calcurator& depth, CameraState state) const;
    WorldPoint GetWorldVelocity(const Calcurator& depth, CameraState state) const;
    WorldPoint GetWorldPositionSmooth(const Calcurator& depth, CameraState state) const;
    WorldPoint GetWorldPrevPositionSmooth(const Calcurator& depth, CameraState state) const;
    WorldPoint ViewportToWorldPoint(const Calcurator& depth, ViewportPoint point,
                                    const CameraStateData& camera, CameraState state) const;
    WorldPoint Calc(const Ray& ray, const Calcurator& depth) const;

    Ray GetWorldRay() const;
    Ray GetWorldPrevRay(CameraState state) const;
    Ray GetWorldPrev2Ray(CameraState state) const;
    Ray GetWorldDownRay(CameraState state) const;
    /// Through what is seen there, also when the camera bends its picture.
    Ray GetCameraWorldRay() const;

    /// Moves a camera along x and y, so that the point of the plane z = 0 from where the finger drags stays
    /// below it.
    void MoveCamera2D(Camera& camera) const;

    /// The sample of n frames before; 0 is the last.
    const InternalData& GetInternalData(int n = 0) const;
    const CameraStateData& DownCameraState() const { return downCameraState; }
    /// In seconds, between a sample and the one before.
    double GetDeltaTime(int n) const { return GetInternalData(n).time - GetInternalData(n + 1).time; }
    /// 0 where no time has passed.
    float CalcInvDeltaTime(int n) const;

    // For the panel.

    /// As if it had always been there.
    void ClearInternalData(ViewportPoint point, const Ref<Camera>& newCamera);
    /// The way up to there was too short for a drag. It shall not count as if it had been gone in one frame.
    void BeginDrag(ViewportPoint start);
    void UpdateInternalData(ViewportPoint point);
    /// So that each frame has a sample.
    void UpdateInternalDataIfNotUpdate();
    void SetCameraIfNone(const Ref<Camera>& camera) {
        if (!ownCamera) ownCamera = camera;
    }

private:
    friend class PinchEventData;
    friend class TouchPanel;

    ViewportPoint GetFingerOffset() const;
    Vector2 PositionAt(int n) const { return (GetInternalData(n).pos + GetFingerOffset()).vpos; }
    Vector2 SmoothPositionAt(int n) const;
    Vector2 ToScreen(Vector2 viewport, ScreenUnit unit) const;
    const CameraStateData& Choose(const CameraStateData& then, CameraState state) const;
    WorldPoint WorldPositionAt(int n, const Calcurator& depth, CameraState state) const;
    WorldPoint SmoothWorldPositionAt(int n, const Calcurator& depth, CameraState state) const;

    Ref<TouchPanel> parent;
    Ref<Camera> ownCamera;
    ViewportPoint downPosition;
    CameraStateData downCameraState;
    // Where the drag has begun.
    ViewportPoint dragPosition;
    CameraStateData dragCameraState;
    int pointerId = 0;
    InternalData samples[BufferSize];
    int current = 0;  // The last of them.
    bool finger = false;
    bool dragging = false;
    float distanceCMSum = 0;
    double beginTime = 0;
};

}  // namespace Zelk
