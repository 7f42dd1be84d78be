#include "zelk/input/cameras/VirtualCameraManager.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/FreeLookState.h"
#include "zelk/input/cameras/GyroLookAroundState.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/LookAroundState.h"
#include "zelk/input/cameras/MapCameraState.h"
#include "zelk/input/cameras/TranslateScaleCameraState.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {
namespace {

/// The player has no hand on the view.
class NormalState final : public VirtualCameraManager::State {};

/// What a virtual camera was before it was put above all others.
class StashCameraPriority final : public Component {
public:
    static const Type<StashCameraPriority> type;

    static void GiveBack(const Ref<VirtualCamera>& camera) {
        if (!camera) return;
        Ref<SceneObject> object = camera->GetSceneObject();
        Ref<StashCameraPriority> stash = object->TryGetComponent<StashCameraPriority>();
        if (!stash) return;
        camera->priority = stash->priority;
        bool wasActive = stash->active;
        // At once, so that it can be put on top again in the same frame.
        DestroyNow(stash);
        object->SetActive(wasActive);
    }

    int priority = 0;
    bool active = false;
};
const Type<StashCameraPriority> StashCameraPriority::type{
    "Zelk::StashCameraPriority", Component::type, {}, {.onePerObject = true}};

Subject<>& CameraChanges() {
    static Subject<> changes;
    return changes;
}

/// The farther away it is, the better depths are told apart far off, where things would flicker otherwise.
float NearClipFor(Vector3 eye, float fieldOfView) {
    // What is looked at through a long lens is far away.
    float nearClip = std::clamp(100 / (fieldOfView * fieldOfView), 0.01f, 2.f);
    // But whoever sits in a car or stands before a wall still sees that. No eye comes nearer to it.
    constexpr float besideEye = 0.3f, toCorner = 1.1f;
    bool isFree = nearClip <= besideEye || !Physics::OverlapAny(Solid::Sphere(eye, nearClip * toCorner));
    return isFree ? nearClip : besideEye;
}

template <class T>
Ref<T> AddAssist(const Ref<SceneObject>& object) {
    Ref<T> assist = RequireComponent<T>(object);
    assist->SetEnable(false);
    return assist;
}

}  // namespace

const Type<VirtualCameraManager> VirtualCameraManager::type{"Zelk::VirtualCameraManager",
                                                            StateQuorvelBase::type};

const Ref<VirtualCameraManager>& VirtualCameraManager::Instance() {
    return SingletonUtil::Require<VirtualCameraManager>();
}

void VirtualCameraManager::InitializeInstance() {
    gamepadMapCameraAssist = AddAssist<GamepadMapCameraAssist>(GetSceneObject());
    gamepadLookAroundCameraAssist = AddAssist<GamepadLookAroundCameraAssist>(GetSceneObject());
    gamepadLookAroundMoveCameraAssist = AddAssist<GamepadLookAroundMoveCameraAssist>(GetSceneObject());
    gamepadTranslateScaleCameraAssist = AddAssist<GamepadTranslateScaleCameraAssist>(GetSceneObject());

    SetFrameTimingChangeState(false);
    // Not while a dialog covers the screen.
    GetStateMachine().SetWrapFunc(
        [] { return InputMonitor::Instance()->CurrentActiveTypeRaw() == InputMonitor::ActiveType::Default; });
    RegisterState<NormalState>();
    RegisterState<FreeLookState>();
    RegisterState<LookAroundState>();
    RegisterState<LookAroundMoveState>();
    RegisterState<GyroLookAroundState>();
    RegisterState<MapCameraState>();
    RegisterState<TranslateScaleCameraState>();
    StartTaskEndingWith(this, [this] { return InitializeAsync(); });
    StartNormalCamera();
}

void VirtualCameraManager::OnUpdate() {
    // It has gone with its scene.
    if (held && !*held) StartNormalCamera();
    // What a finger has begun does not go on after a dialog.
    if (InputMonitor::Instance()->CurrentActiveTypeRaw() != InputMonitor::ActiveType::Default) rotator.Stop();
    StateQuorvel::OnUpdate();
    const Ref<VirtualCamera>& camera = ActiveVC();
    Ref<Camera> output = TryGetBrain() ? brain->OutputCamera() : nullptr;
    if (!camera || !output || output->isOrthographic) return;
    camera->lens.nearClip = NearClipFor(camera->GetTransform()->Position(), output->fieldOfView);
}

// What is shown.

const Ref<CameraBrain>& VirtualCameraManager::TryGetBrain() {
    if (brain && brain->IsActiveAndEnabled()) return brain;
    Ref<CameraBrain> found;
    if (const Ref<Camera>& main = CameraHolder::Main())
        found = main->GetSceneObject()->TryGetComponent<CameraBrain>();
    if (!found && !CameraBrain::Enabled().empty()) found = CameraBrain::Enabled().front();
    brain = found;
    activation = {};
    if (brain)
        activation = brain->OnActivated().Subscribe([this](const CameraBrain::Activated& change) {
            OnCameraActivated(change.incoming, change.outgoing);
        });
    return brain;
}

void VirtualCameraManager::OnCameraActivated(const Ref<VirtualCamera>& incoming,
                                             const Ref<VirtualCamera>& outgoing) {
    StashCameraPriority::GiveBack(outgoing);
    activeCamera = incoming;
}

const Ref<VirtualCamera>& VirtualCameraManager::ActiveVC() {
    if (!activeCamera && TryGetBrain()) activeCamera = brain->Live();
    return activeCamera;
}

Ray VirtualCameraManager::GetWorldRay() {
    const Ref<VirtualCamera>& camera = ActiveVC();
    if (!camera) return {};
    return {camera->GetTransform()->Position(), camera->GetTransform()->Forward()};
}

Vector3 VirtualCameraManager::GetLookAtPosition() {
    const Ref<VirtualCamera>& camera = ActiveVC();
    return camera && camera->lookAt ? camera->lookAt->Position() : Vector3();
}

Vector3 VirtualCameraManager::GetLookAtDirection() {
    return ActiveVC() ? Normalized(GetLookAtPosition() - GetWorldRay().origin) : Vector3();
}

std::optional<Vector3> VirtualCameraManager::FindPointIn(Ray view) {
    static const CachedLayerMask raycastMask{"Default", "Train", "Rail", "Parts"};
    auto hit = Physics::Raycast(view, {.layers = raycastMask.Mask(), .length = 10000});
    return hit ? std::optional(hit->point) : std::nullopt;
}

// Which one is shown.

Observable<> VirtualCameraManager::OnChangeCamera() { return CameraChanges(); }

void VirtualCameraManager::ChangeCamera(const Ref<VirtualCamera>& camera, float seconds) {
    CameraChanges().Push();
    if (!camera) return StartNormalCamera();
    TransformState pose = TransformState::MakeFromWorld(camera->GetTransform());
    StartNormalCamera();
    pose.ToWorld(camera->GetTransform());
    if (auto zoom = camera->GetSceneObject()->TryGetComponent<KinomaFollowZoom2>()) zoom->EnableSize = false;
    if (seconds >= 0) SetDefaultBlendTime(seconds);
    SetTopPriority(camera);
    ForceUpdate100();
}

void VirtualCameraManager::SetTopPriority(const Ref<VirtualCamera>& camera) {
    StartNormalCamera();
    Ref<VirtualCamera> before = ActiveVC();
    if (camera && camera == before) return;
    StashCameraPriority::GiveBack(before);
    if (!camera) return;

    Ref<SceneObject> object = camera->GetSceneObject();
    if (!object->TryGetComponent<StashCameraPriority>()) {
        auto stash = RequireComponent<StashCameraPriority>(object);
        stash->priority = camera->priority;
        stash->active = object->IsActive();
    }
    camera->priority = TopPriority;
    object->SetActive(true);
    activeCamera = camera;
}

void VirtualCameraManager::SetDefaultBlendTime(float seconds) {
    if (!TryGetBrain()) return;
    brain->defaultBlend = {seconds == 0 ? CameraBlend::Style::Cut : CameraBlend::Style::EaseOut, seconds};
    brain->UpdateNow();
}

void VirtualCameraManager::ForceUpdate100() {
    constexpr float longEnough = 5;
    if (Ref<VirtualCamera> camera = ActiveVC()) camera->Update(longEnough);
    if (TryGetBrain()) brain->UpdateNow();
}

void VirtualCameraManager::SetOrthographicSizeWH(float size) {
    if (!TryGetBrain()) return;
    Ref<Camera> output = brain->OutputCamera();
    if (!output) return;
    output->orthographicSize = size * 0.5f / output->Aspect();
    if (const Ref<VirtualCamera>& camera = ActiveVC())
        camera->lens.orthographicSize = output->orthographicSize;
}

// What the player can do with it.

template <class T>
void VirtualCameraManager::StartState(const Function<void(T&)>& adjust) {
    T& state = GetState<T>();
    state.InitializeSettings();
    if (adjust) adjust(state);
    ReplaceState(state);
}

void VirtualCameraManager::StartNormalCamera() { ReplaceState<NormalState>(); }
void VirtualCameraManager::StartFreeLook(const Function<void(FreeLookState&)>& adjust) { StartState(adjust); }
void VirtualCameraManager::StartLookAround(const Function<void(LookAroundState&)>& adjust) {
    StartState(adjust);
}
void VirtualCameraManager::StartLookAroundMove(const Function<void(LookAroundMoveState&)>& adjust) {
    StartState(adjust);
}
void VirtualCameraManager::StartGyroLookAround(const Function<void(GyroLookAroundState&)>& adjust) {
    StartState(adjust);
}
void VirtualCameraManager::StartMapCamera(const Function<void(MapCameraState&)>& adjust) {
    StartState(adjust);
}
void VirtualCameraManager::StartTranslateScaleCameraState(
    const Function<void(TranslateScaleCameraState&)>& adjust) {
    StartState(adjust);
}

void VirtualCameraManager::MapCameraZoomUp(const Bounds& box) {
    GetState<MapCameraState>().MapCameraZoomUp(box);
}
void VirtualCameraManager::KeepInMapView(Vector3 point) { GetState<MapCameraState>().KeepInView(point); }
void VirtualCameraManager::TranslateFreeLook(Vector3 targetPosition, float seconds) {
    GetState<FreeLookState>().Translate(targetPosition, seconds);
}

void VirtualCameraManager::MoveLookAroundMovePosition(Vector2 value) {
    GetState<LookAroundMoveState>().Move(value);
}
void VirtualCameraManager::RotateLookAroundMovePosition(Vector2 value) {
    GetState<LookAroundMoveState>().Rotate(value / 2);
}
void VirtualCameraManager::JumpLookAroundMovePosition() { GetState<LookAroundMoveState>().Jump(); }
Vector3 VirtualCameraManager::GetLookAroundMovePosition() {
    return GetState<LookAroundMoveState>().GetFootPoint();
}
Quaternion VirtualCameraManager::GetLookAroundMoveRotation() {
    return GetState<LookAroundMoveState>().GetRotation();
}
Quaternion VirtualCameraManager::GetLookAroundMoveRotationXZ() {
    return Quaternion::Euler({0, GetLookAroundMoveRotation().ToEuler().y, 0});
}
bool VirtualCameraManager::IsGoundLookAroundMoveRotation() {
    return GetState<LookAroundMoveState>().IsGround();
}
void VirtualCameraManager::LandLookAroundMoveRotation() { GetState<LookAroundMoveState>().Land(); }

}  // namespace Zelk
