/*
 * Turns a part of the scene into a still picture once, at the start. A second camera looks along
 * the six axes in turn and draws each view into a texture of its own, and one skybox material
 * takes these textures. A background camera then fills its picture with that material before the
 * main camera, which no longer clears, draws the rest over it.
 */
#include "zelk/rendering/skies/SkyboxRenderCamera.h"

#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "zelk/core/objects/CameraExt.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/rendering/skies/SkyboxPass.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {
namespace {

struct Face {
    const char* texture;
    const char* depth;
    Vector3 direction;
    Vector3 up;
};
// The texture names belong to the shader, for which the view along +x is the left one. Up and down
// need an `up` along z, because one along y would be parallel to the direction and leave the roll
// open.
constexpr Face faces[] = {{"_LeftTex", "_LeftDepthTex", {1, 0, 0}, {0, 1, 0}},
                          {"_RightTex", "_RightDepthTex", {-1, 0, 0}, {0, 1, 0}},
                          {"_UpTex", "_UpDepthTex", {0, 1, 0}, {0, 0, -1}},
                          {"_DownTex", "_DownDepthTex", {0, -1, 0}, {0, 0, 1}},
                          {"_FrontTex", "_FrontDepthTex", {0, 0, 1}, {0, 1, 0}},
                          {"_BackTex", "_BackDepthTex", {0, 0, -1}, {0, 1, 0}}};

}  // namespace

const Type<SkyboxRenderCamera> SkyboxRenderCamera::type{
    "Zelk::SkyboxRenderCamera",
    Component::type,
    {{"depthWrite", &SkyboxRenderCamera::depthWrite},
     {"renderTextureFormat", &SkyboxRenderCamera::renderTextureFormat},
     {"textureSize", &SkyboxRenderCamera::textureSize}},
    {.needs = &Camera::type}};

void SkyboxRenderCamera::OnStart() {
    unsigned frozen = Layers::Mask({"Freeze"});
    const Ref<SceneObject>& object = GetSceneObject();
    // The scene may have one, with clip planes that suit it.
    cubeCamera = RequireComponent<Camera>(RequireChild(object, "captureSkybox"));
    SetLocalIdentity(cubeCamera->GetTransform());
    // Switched off, it takes no part in the frames and draws when Render6Sides asks it to.
    cubeCamera->SetEnabled(false);
    cubeCamera->cullingMask = frozen;
    // Six square views of 90 degrees close up into a cube without gaps or overlap.
    cubeCamera->fieldOfView = 90;
    cubeCamera->aspect = 1;
    skybox = AddDestroy(
        object, New<Material>(Shader::TryFind(depthWrite ? "Skybox/6SidedWithDepth" : "Skybox/6Sided")));
    // The material has to exist by now. "BG" is hidden later, so that what of it is on the layer
    // still gets into the picture.
    Render6Sides();
    ShowSkybox();

    Camera& mainCamera = object->GetComponent<Camera>();
    mainCamera.clearMode = ClearMode::Nothing;
    mainCamera.cullingMask = ~frozen;
    for (const Ref<SceneObject>& root : object->GetScene()->Roots())
        if (root->Name() == "BG") root->SetActive(false);
}

void SkyboxRenderCamera::Render6Sides() {
    const Ref<SceneObject>& object = GetSceneObject();
    for (const Face& face : faces) {
        RenderTextureDescription description{textureSize, textureSize, 0, renderTextureFormat};
        // A new texture for each face, since the material shows all six later. One shared target
        // would leave the last view on every side.
        cubeCamera->targetTexture = AddDestroy(object, New<RenderTexture>(description));
        skybox->SetTexture(face.texture, cubeCamera->targetTexture);
        if (depthWrite) {
            description = {textureSize, textureSize, 24, RenderFormat::Depth};
            cubeCamera->targetDepth = AddDestroy(object, New<RenderTexture>(description));
            skybox->SetTexture(face.depth, cubeCamera->targetDepth);
        }
        cubeCamera->GetTransform()->SetRotation(Quaternion::LookRotation(face.direction, face.up));
        cubeCamera->Render();
    }
    skybox->SetVector("_Clip", {cubeCamera->nearClip, cubeCamera->farClip, 0, 0});
}

void SkyboxRenderCamera::ShowSkybox() {
    const Camera& mainCamera = GetSceneObject()->GetComponent<Camera>();
    Ref<SceneObject> object = SceneObject::Create("renderSkybox", GetTransform());
    Ref<Camera> background = object->AddComponent<Camera>();
    // One less in depth lets it draw before the main camera, and the empty mask leaves it no
    // objects, just its skybox pass.
    background->SetSettings({.depth = mainCamera.depth - 1,
                             .cullingMask = 0,
                             .clearMode = ClearMode::Color,
                             .nearClip = mainCamera.nearClip,
                             .farClip = mainCamera.farClip});
    CameraExt::CopyCameraProjectionFrom(*background, mainCamera);
    object->AddComponent<SkyboxPass>()->skybox = skybox;
}

}  // namespace Zelk
