/*
 * Switches between virtual cameras and starts the way of steering that belongs to each. The
 * methods for the views first call Change, which moves to the camera and clears what the last view
 * left behind, and only then start their own state in VirtualCameraManager. If Change says that
 * nothing changed, they stop, so that pressing a button twice does not restart the view. Walking
 * also needs OnUpdate, which feeds the sticks on the screen to the manager, and the device view
 * runs a task that may replay a recording.
 */
#include <string>

#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/input/Motion.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Joystick.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/FreeLookState.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/LookAroundState.h"
#include "zelk/input/cameras/TranslateScaleCameraState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

/// A sample: the scene "Cameras", where each button looks at the diorama in another way, and fingers, the
/// gamepad or the device itself move the view.
class CameraShow final : public Component {
public:
    static const Type<CameraShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    // The replay hangs on this source and not on the component, so it has to be stopped here.
    void OnDestroy() override { playing.Cancel(); }

    void Orbit();
    /// From a seat in the train.
    void Ride();
    /// Through the eyes of somebody on the platform.
    void Walk();
    void Jump();
    void Map();
    void Slide();
    void Device();
    Task<> HoldDevice();
    /// False when it is the present one, which the player has in his hand.
    bool Change(const Ref<VirtualCamera>& camera, float seconds);

    // Saved.
    Ref<VirtualCamera> around;
    Ref<VirtualCamera> front;
    Ref<VirtualCamera> above;
    Ref<VirtualCamera> platform;
    Ref<VirtualCamera> walker;
    /// For the thumbs, while somebody walks.
    Ref<SceneObject> sticks;
    Ref<Joystick> walkingStick;
    Ref<Joystick> lookingStick;
    /// What a gyroscope has told while somebody looked around with it, for devices without one.
    std::string recording;

    // This run only.
    Ref<VirtualCamera> present;
    // Makes the next Change a cut instead of a glide.
    bool isRiding = false;
    // One of the two conditions for the sticks to be shown.
    bool isWalking = false;
    // Asked once, in OnStart. The turn that HoldDevice sends does not alter it, so it goes on
    // telling whether the device had a gyroscope at the start.
    bool hasGyroscope = false;
    CancellationSource playing;  // The recording.
};

// The names under which a scene sets the fields and reaches the private methods. Renaming one here
// cuts off scenes that use the old name.
const Type<CameraShow> CameraShow::type{"CameraShow",
                                        Component::type,
                                        {{"around", &CameraShow::around},
                                         {"front", &CameraShow::front},
                                         {"above", &CameraShow::above},
                                         {"platform", &CameraShow::platform},
                                         {"walker", &CameraShow::walker},
                                         {"sticks", &CameraShow::sticks},
                                         {"walkingStick", &CameraShow::walkingStick},
                                         {"lookingStick", &CameraShow::lookingStick},
                                         {"recording", &CameraShow::recording},
                                         {"Orbit", &CameraShow::Orbit},
                                         {"Ride", &CameraShow::Ride},
                                         {"Walk", &CameraShow::Walk},
                                         {"Jump", &CameraShow::Jump},
                                         {"Map", &CameraShow::Map},
                                         {"Slide", &CameraShow::Slide},
                                         {"Device", &CameraShow::Device}}};

// Seconds from one view to the next, except into and out of the train.
static constexpr float glide = 1;

void CameraShow::OnStart() {
    hasGyroscope = Motion::HasGyroscope();
    VirtualCameraManager::Instance()->SetEnableGamepad(true);
}

void CameraShow::OnUpdate() {
    // Decided in each update, so the sticks go when the player takes up a gamepad and come back
    // when he puts it down, if he is still walking.
    sticks->SetActive(!InputMonitor::Instance()->IsGamePadMode() && isWalking);
    if (!sticks->IsActive()) return;
    VirtualCameraManager::Instance()->MoveLookAroundMovePosition(walkingStick->Direction());
    VirtualCameraManager::Instance()->RotateLookAroundMovePosition(lookingStick->Direction());
}

bool CameraShow::Change(const Ref<VirtualCamera>& camera, float seconds) {
    // Stores the new camera and compares the old one in one go. When they are equal, nothing has
    // changed and the view goes on as it was.
    if (std::exchange(present, camera) == camera) return false;
    playing.Cancel();
    // A cancelled source stays cancelled, so the next replay needs a new one.
    playing = {};
    isWalking = false;
    // Not through the wall of the train.
    VirtualCameraManager::Instance()->ChangeCamera(camera, std::exchange(isRiding, false) ? 0 : seconds);
    // The zoom of the last view must not carry over into this one.
    VirtualCameraManager::Instance()->ResetFollowZoomScale();
    return true;
}

void CameraShow::Orbit() {
    if (!Change(around, glide)) return;
    VirtualCameraManager::Instance()->StartFreeLook([](FreeLookState& state) {
        // Never below the table.
        state.SetClampSettings(-1, 60, -8, 1, 1000).SetTranslateVelocity(20).SetResetTransform(true);
    });
}

void CameraShow::Ride() {
    Ref<SceneObject> seat = TryFind("%InteriorView");
    if (!seat) return;  // The train is still being put together.
    // A cut on the way in too, hence 0 seconds.
    if (!Change(seat->TryGetComponent<VirtualCamera>(), 0)) return;
    VirtualCameraManager::Instance()->StartLookAround();
    // Only after Change, which clears it. Orbit pressed next asks for 1 second but gets 0; the
    // change after that glides again.
    isRiding = true;
}

void CameraShow::Map() {
    if (!Change(above, glide)) return;
    VirtualCameraManager::Instance()->StartMapCamera();
}

void CameraShow::Slide() {
    if (!Change(front, glide)) return;
    VirtualCameraManager::Instance()->StartTranslateScaleCameraState([](TranslateScaleCameraState& state) {
        state.SetResetTransform(true)
            .SetTranslateLimit(30, 10)
            .SetScaleLimit(0.3f, 1.5f)
            .SetTranslateSpeed(20);
    });
}

void CameraShow::Walk() {
    if (!Change(walker, glide)) return;
    VirtualCameraManager::Instance()->StartLookAroundMove();
    // After Change for the same reason: set earlier, it would be lost and the sticks would stay
    // hidden.
    isWalking = true;
}

// No call of Change, since the camera stays the same.
void CameraShow::Jump() { VirtualCameraManager::Instance()->JumpLookAroundMovePosition(); }

void CameraShow::Device() {
    if (!Change(platform, glide)) return;
    // Under the token of `playing`, so that the next Change ends the task.
    AsyncForget(playing.Token(), [this] { return HoldDevice(); });
}

// Without a gyroscope it sends one turn, starts the state, and then plays the recording over and
// over. Nothing in that loop changes its condition, so it goes on until `playing` is cancelled.
// With a gyroscope the loop is skipped and the task ends at once.
Task<> CameraShow::HoldDevice() {
    if (!hasGyroscope) {
        Input::Send({.kind = InputEvent::Kind::Turn});
        co_await WaitFrames(2);  // From now on there is one.
    }
    // Started after the wait, so that a gyroscope is there when the state begins.
    VirtualCameraManager::Instance()->StartGyroLookAround();
    while (!hasGyroscope) co_await InputPlayer::Play(recording);
}
