/*
 * Works out the picture of a virtual camera from its transform, its targets and the steps and
 * extensions on its object. Update starts a new state from the transform, sends it through the
 * four stages, and writes the raw pose back, so the next update goes on from there. The
 * corrections stay in the state alone, where the brain reads them.
 */
#include "engine/cameras/VirtualCamera.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/CameraComposer.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

std::vector<VirtualCamera*>& List() {
    static std::vector<VirtualCamera*> enabled;
    return enabled;
}

}  // namespace

const Type<VirtualCamera> VirtualCamera::type{"VirtualCamera",
                                              Component::type,
                                              {
                                                  {"priority", &VirtualCamera::priority},
                                                  {"follow", &VirtualCamera::follow},
                                                  {"lookAt", &VirtualCamera::lookAt},
                                                  {"lens", &VirtualCamera::lens},
                                              },
                                              {.onePerObject = true}};

const std::vector<VirtualCamera*>& VirtualCamera::Enabled() { return List(); }

void VirtualCamera::OnEnable() {
    List().push_back(this);
    // The next Advance then passes -1, so the camera starts in its place instead of drifting in
    // from an old pose.
    hasSettled = false;
}

void VirtualCamera::OnDisable() { std::erase(List(), this); }

void VirtualCamera::Update(float dt) {
    hasSettled = true;
    lens.aspect = CameraBrain::PictureAspect();
    const Ref<Transform>& place = GetTransform();
    Vector3 position = place->Position();
    Quaternion orientation = place->Rotation();
    // The corrections begin empty here, so those of the last picture do not add up.
    state = {.lens = lens, .rawPosition = position, .rawOrientation = orientation};
    if (lookAt) state.lookAtPoint = lookAt->Position();

    steps.clear();
    extensions.clear();
    for (const Ref<Component>& component : GetSceneObject()->Components()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* step = dynamic_cast<CameraStep*>(component.Get()))
            steps.push_back(step);
        else if (auto* extension = dynamic_cast<CameraExtension*>(component.Get()))
            extensions.push_back(extension);
    }
    // The aim needs the position that the body stage has found, and the noise must come after
    // both.
    for (CameraStage stage : {CameraStage::Body, CameraStage::Aim, CameraStage::Noise, CameraStage::Finalize})
        Run(stage, dt);

    // Only what has changed, since others may be in charge of the rest.
    if (state.rawPosition != position) place->SetPosition(state.rawPosition);
    if (state.rawOrientation != orientation) place->SetRotation(state.rawOrientation);
}

void VirtualCamera::Run(CameraStage stage, float dt) {
    bool isDone = false;
    for (const Ref<CameraStep>& step : steps) {
        // A step may have been destroyed by one that ran before it; its Ref is then null.
        if (!step || step->Stage() != stage) continue;
        step->Change(*this, state, dt);
        isDone = true;
    }
    // An enabled aim step replaces this default. It runs before the extensions, so they find the
    // aim already worked out.
    if (stage == CameraStage::Aim && !isDone)
        CameraComposer::Aim(state, CameraComposer::middle, CameraComposer::usualDamping, dt);
    for (const Ref<CameraExtension>& extension : extensions)
        if (extension) extension->AfterStage(*this, stage, state, dt);
}

}  // namespace Engine
