#include "game/railway/RotateSkybox.h"

#include "engine/base/Time.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/rendering/skies/SkyboxPass.h"

using namespace Engine;

const Type<RotateSkybox> RotateSkybox::type{
    "RotateSkybox",
    Component::type,
    {{"mat", &RotateSkybox::mat}, {"rotateSpeed", &RotateSkybox::rotateSpeed}, {"tilt", &RotateSkybox::tilt}},
    {.needs = &Camera::type}};

void RotateSkybox::OnStart() {
    Camera& front = GetSceneObject()->GetComponent<Camera>();
    front.clearMode = ClearMode::Depth;
    sky = SceneObject::Create("RotateSkybox", GetTransform())->GetTransform();
    Ref<Camera> behind = sky->GetSceneObject()->AddComponent<Camera>();
    behind->SetSettings({.depth = front.depth - 1,
                         .cullingMask = 0,
                         .clearMode = ClearMode::Color,
                         .fieldOfView = front.fieldOfView,
                         .nearClip = front.nearClip,
                         .farClip = front.farClip});
    sky->GetSceneObject()->AddComponent<Zelk::SkyboxPass>()->skybox = mat;
}

void RotateSkybox::OnUpdate() {
    if (tilt != prevTilt) sky->SetRotation(Quaternion::AngleAxis(tilt, {-1, 0, 0}));
    prevTilt = tilt;
    sky->SetLocalRotation(sky->LocalRotation() *
                          Quaternion::AngleAxis(rotateSpeed * 60 * Time::Delta(), Vector3::Up()));
}
