// The picture by which the player finds the layout again.
#include "game/layout/LayoutMode.h"
#include "engine/base/Log.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/rendering/Camera.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

namespace {

constexpr int width = 1740, height = 980;
/// Things around the board, such as the table, are on the layers above these.
constexpr unsigned layersOfLayout = (1u << 27) - 1;

Image Take(Camera& camera, Color background) {
    camera.background = background;
    camera.Render();
    Ref<Texture2D> picture = RenderTextureUtil::ConvertToTexture2D(camera.targetTexture);
    Image pixels = picture->Pixels();
    DestroyNow(picture);
    return pixels;
}

}  // namespace

std::pair<Image, Image> LayoutMode::Capture() {
    static const CachedLayerMask ui{"UI"};
    Ref<SceneObject> object = TryFind("%ScreenShotCamera");
    if (!object) Log::Error("Not Found ScreenShotCamera");
    Ref<Camera> camera = object ? object->TryGetComponent<Camera>() : nullptr;
    if (!camera) return {};
    Ref<RenderTexture> target = RenderTexture::GetTemporary({width, height, 24});
    TemporaryChange borrowing(target, &RenderTexture::ReleaseTemporary);
    TemporaryChange settings(camera, &Camera::Settings, &Camera::SetSettings);
    camera->targetTexture = target;
    camera->cullingMask = layersOfLayout & ui.InvertedMask();
    camera->clearMode = ClearMode::Color;
    camera->hasPhotoFinish = false;
    Image overRed = Take(*camera, {1, 0, 0, 0});
    return {std::move(overRed), Take(*camera, {0, 1, 0, 1})};
}
