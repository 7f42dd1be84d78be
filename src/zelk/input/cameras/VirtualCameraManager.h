#pragma once

#include "engine/base/Tween.h"
#include "engine/cameras/Fwd.h"
#include "engine/math/Shapes.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/DragRotator.h"
#include "zelk/scene_objects/StateQuorvel.h"

namespace Zelk {

/// Moves the game's view: it chooses the virtual camera that is shown, aims it, and hands it to the player.
///
///     VirtualCameraManager::Instance()->ChangeCamera(window, 0);
///     VirtualCameraManager::Instance()->StartLookAround([](LookAroundState& state) { state.SetClamp(30); });
///
/// Each way in which the player can move it is a state, which lasts until the next Start, Change, Set or Move
/// of this class. Without a camera brain and an active virtual camera all of this does nothing, and queries
/// answer with zero. Seconds are real time. Main thread only.
class VirtualCameraManager final : public StateQuorvel<VirtualCameraManager>, public ISingletonInitializable {
public:
    static const Type<VirtualCameraManager> type;
    static const Ref<VirtualCameraManager>& Instance();
    void InitializeInstance() override;

    // What is shown.

    /// What shows the virtual cameras. Null without one.
    const Ref<CameraBrain>& TryGetBrain();
    void ResetBrain() { brain = nullptr; }
    /// The virtual camera that is shown, or will be from this frame on. Null without one.
    const Ref<VirtualCamera>& ActiveVC();
    Ray GetWorldRay();
    /// Of its look-at target.
    Vector3 GetLookAtPosition();
    Vector3 GetLookAtDirection();
    /// What of the layout lies in the middle of the view, if there is anything.
    std::optional<Vector3> FindPointInView() { return FindPointIn(GetWorldRay()); }
    /// The same for another part of the picture.
    static std::optional<Vector3> FindPointIn(Ray view);

    // Which one is shown.

    /// It starts from where it stands now, whatever the state that ends has done to it. 0 seconds cut, and
    /// below 0 the last way of going over is used again.
    void ChangeCamera(const Ref<VirtualCamera>& camera, float seconds);
    /// Fires with each ChangeCamera.
    static Observable<> OnChangeCamera();
    /// Shows it, active or not, until another one is chosen; then it gets its own priority back.
    void SetTopPriority(const Ref<VirtualCamera>& camera);
    void ResetTopPriority() { SetTopPriority(nullptr); }
    void SetDefaultBlendTime(float seconds);
    /// Whatever glides in the view is where it is going.
    void ForceUpdate100();
    /// An orthographic picture becomes so many metres wide.
    void SetOrthographicSizeWH(float size);

    // Where it looks and stands.

    /// Slides the aim onto the target, and stays with it.
    void ChangeLookAt(const Ref<Transform>& target, float seconds);
    void ChangeLookAt(Vector3 point, float seconds);
    /// Goes on looking there when the target moves away.
    void UnchainLookAt() { ChangeLookAt(GetLookAtPosition(), 0); }
    void ChangeFollow(const Ref<Transform>& target);
    /// Goes on when the camera is aimed, or another one is shown. Only another move ends it, or a state that
    /// takes the camera.
    void MoveCamera(Vector3 worldPosition, float seconds);

    // How near it is: see KinomaFollowZoom2 and KinomaShaker.

    void SetFollowZoomSize(float width, float height);
    void SetFollowZoomSize(Vector2 size) { SetFollowZoomSize(size.x, size.y); }
    void SetFollowZoomSize(float size) { SetFollowZoomSize(size, size); }
    void SetUnfollowZoom();
    bool IsFollowZooming();
    void MultFollowZoomScale(float scale);
    void SetFollowZoomScale(float scale);
    float GetFollowZoomScale();
    void ResetFollowZoomScale();
    bool IsPinchUpperLimit();
    bool IsPinchLowerLimit();
    void Shake(float duration, float magnitude, float frequency);

    // What the player can do with it. The function adjusts the state, which has its usual settings again.

    void StartNormalCamera();
    void StartFreeLook(const Function<void(FreeLookState&)>& adjust = nullptr);
    void StartLookAround(const Function<void(LookAroundState&)>& adjust = nullptr);
    void StartLookAroundMove(const Function<void(LookAroundMoveState&)>& adjust = nullptr);
    void StartGyroLookAround(const Function<void(GyroLookAroundState&)>& adjust = nullptr);
    void StartMapCamera(const Function<void(MapCameraState&)>& adjust = nullptr);
    void StartTranslateScaleCameraState(const Function<void(TranslateScaleCameraState&)>& adjust = nullptr);

    /// Carries the centre of the free look there.
    void TranslateFreeLook(Vector3 targetPosition, float seconds);
    /// Flies the map's camera until the box is well seen.
    void MapCameraZoomUp(const Bounds& box);
    /// See MapCameraState.
    void KeepInMapView(Vector3 point);

    // For sticks and buttons on the screen, in each frame of StartLookAroundMove. See LookAroundMoveState.

    void MoveLookAroundMovePosition(Vector2 value);
    void RotateLookAroundMovePosition(Vector2 value);
    void JumpLookAroundMovePosition();
    /// Where the walker's feet are.
    Vector3 GetLookAroundMovePosition();
    Quaternion GetLookAroundMoveRotation();
    /// Only which way he looks, not how far up.
    Quaternion GetLookAroundMoveRotationXZ();
    bool IsGoundLookAroundMoveRotation();
    void LandLookAroundMoveRotation();

    /// Lets the gamepad move the map and the flat view, too.
    void SetEnableGamepad(bool enable) { enableGamepad = enable; }
    /// The player has moved the view.
    Observable<> OnOperating() const { return operating; }
    /// Where it looked when the player got it, and where it looks now.
    Quaternion StartingRotation() const { return startRotation; }
    Quaternion CurrentgRotation() { return Pivot()->Rotation(); }
    void SetCurrentgRotation(Quaternion rotation) { Pivot()->SetRotation(rotation); }

    // For the states.

    /// One of four things to look at, in turn, so that one on its way is left alone. Whoever still looks at
    /// it lets go.
    Ref<Transform> GetLookAtDummyTarget(bool advances = true);
    /// Cameras that look at it stay as they are, wherever it goes.
    static void LetGo(const Ref<Transform>& target);
    static constexpr std::string_view lookAtDummyName = "VCam Dummy LookAt";
    /// A point before the pivot, which the pivot swings around itself.
    const Ref<Transform>& FreeRotateLookAtDummyTarget();
    Ref<Transform> Pivot() { return FreeRotateLookAtDummyTarget()->Parent(); }
    /// Ends what MoveCamera has begun, if it moves that camera.
    void EndMove(const Ref<VirtualCamera>& camera);

    CameraLookAroundRotator rotator;  // Of the pivot.
    Quaternion startRotation;
    std::optional<Ref<VirtualCamera>> held;  // By the player. Null when it has gone.
    Subject<> operating;
    Ref<GamepadMapCameraAssist> gamepadMapCameraAssist;
    Ref<GamepadLookAroundCameraAssist> gamepadLookAroundCameraAssist;
    Ref<GamepadLookAroundMoveCameraAssist> gamepadLookAroundMoveCameraAssist;
    Ref<GamepadTranslateScaleCameraAssist> gamepadTranslateScaleCameraAssist;
    bool enableGamepad = false;

private:
    static constexpr int TopPriority = 30000;
    struct LookAtDummy {
        Ref<SceneObject> object;
        Tween slide;
    };

    void OnUpdate() override;
    void OnCameraActivated(const Ref<VirtualCamera>& incoming, const Ref<VirtualCamera>& outgoing);
    template <class T>
    void StartState(const Function<void(T&)>& adjust);
    LookAtDummy& TakeLookAtDummy(bool advances);
    /// Where the aim is before it slides to the end.
    Vector3 PresentAim(Vector3 end);
    /// Null without a virtual camera.
    Ref<KinomaFollowZoom2> RequireFollowZoom();
    Ref<KinomaFollowZoom2> TryGetFollowZoom();

    Ref<CameraBrain> brain;
    Subscription activation;
    Ref<VirtualCamera> activeCamera;
    LookAtDummy lookAtDummyTargets[4];
    int useLookAtDummyTargetsIndex = 0;
    Ref<Transform> freeRotateLookAtDummyTarget;
    Tween move;
    Ref<VirtualCamera> moving;
};

}  // namespace Zelk
