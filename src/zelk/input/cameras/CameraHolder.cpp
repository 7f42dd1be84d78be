/*
 * Keeps one current camera for the game and falls back to a dummy of its own when no other is
 * enabled. Set chooses and switches the dummy, Main repeats that when the choice no longer holds,
 * and the update calls Main, so a lost camera is replaced without anyone asking. The update also
 * requests a higher frame rate while the camera moves.
 */
#include "zelk/input/cameras/CameraHolder.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/DummyCamera.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {
namespace {

Ref<Camera> present;
Ref<Camera> dummyCamera;

}  // namespace

const Type<CameraHolder> CameraHolder::type{"Zelk::CameraHolder", Component::type, {}, {.startUp = 0}};

const Ref<CameraHolder>& CameraHolder::Instance() { return SingletonUtil::Require<CameraHolder>(); }

void CameraHolder::OnCreate() {
    dummyCamera = SceneObject::Create("DummyCamera", GetTransform())->AddComponent<Camera>();
    dummyCamera->SetEnabled(false);
    DummyCamera::OffSettings(*dummyCamera);
    int layer = Layers::TryFind("UI");
    // Without a layer named UI the mask is 0, and the dummy shows plain black.
    dummyCamera->cullingMask = layer >= 0 ? 1u << layer : 0;
    dummyCamera->clearMode = ClearMode::Color;
    dummyCamera->background = Color::Black();

    framerateHandle = FramerateManager::Instance()->RegisterUpper()->BindTo(GetSceneObject());
}

Ref<Camera> CameraHolder::Dummy() { return dummyCamera; }

Ref<Camera> CameraHolder::Get() {
    if (Ref<Camera> tagged = Camera::Main()) return tagged;
    for (CameraBrain* brain : CameraBrain::Enabled())
        if (Ref<Camera> output = brain->OutputCamera(); output && output->IsActiveAndEnabled()) return output;
    return nullptr;
}

void CameraHolder::Set() {
    present = Get();
    if (!dummyCamera) return;
    dummyCamera->SetEnabled(!present);
    if (!present) present = dummyCamera;
}

const Ref<Camera>& CameraHolder::Main() {
    // While the dummy is present, each call looks for a game camera again. An active game camera
    // stays until Set is called.
    if (!present || present == dummyCamera || !present->IsActiveAndEnabled()) Set();
    return present;
}

void CameraHolder::OnUpdate() {
    const Ref<Camera>& camera = Main();
    if (!camera) return;
    const Ref<Transform>& transform = camera->GetTransform();
    Vector3 position = transform->Position();
    Quaternion rotation = transform->Rotation();
    // The dot product is the cosine of half the turn, so about 0.16 degrees count as movement. The
    // zero quaternion at the start gives 0, which makes the first frame count, too.
    framerateHandle->SetEnabled(!AreClose(position, prevPosition) ||
                                Dot(rotation, prevRotation) <= 0.999999f);
    prevPosition = position;
    prevRotation = rotation;
}

}  // namespace Zelk
