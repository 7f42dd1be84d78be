/*
 * Renders one part alone into an off-screen target, reads the pixels around it back and wraps them
 * in a sprite. Capture finds the part's box on the screen to know what to read; CreateOutline
 * draws from a finished picture with a blur and a material. Both end in CreateSprite, which enters
 * the sprite in `generated`, the list that the destructor empties.
 */
#include "game/puzzle/CaptureManager.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Texture2D.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;
using namespace Zelk;

namespace {

constexpr float margin = 20;

/// The part's box on the screen, cut off at the left and lower edge. Empty when nothing of it is there.
Rect FindOnScreen(const Camera& camera, const Ref<SceneObject>& part) {
    auto points = GetMeshBoundsWorldPointsNonAlloc(part);
    // Points at or behind the camera have no usable place on the screen; projected, they would
    // come out mirrored and spoil the range.
    std::erase_if(*points, [&](Vector3 point) { return camera.WorldToScreen(point).z <= 0; });
    MinMax range = GetScreenRange(camera, *points);
    Vector2 screen = camera.TargetSize();
    range.min = {std::max(range.min.x, 0.f), std::max(range.min.y, 0.f)};
    // What reaches up to the camera has no end.
    range.max = {std::min(range.max.x, 2 * screen.x), std::min(range.max.y, 2 * screen.y)};
    // The right and upper ends may lie beyond the screen, up to twice its size, so they are cut to
    // it for this test only. On a screen 1920 wide, a box from 2000 to 2500 fails as 2000 < 1920
    // is false.
    bool isThere =
        range.min.x < std::min(range.max.x, screen.x) && range.min.y < std::min(range.max.y, screen.y);
    return isThere ? Rect::FromCorners(range.min, range.max) : Rect();
}

float ShareOfTransparent(const Image& picture) {
    // Takes every fourth byte from the fourth on, the alpha of RGBA pixels, and counts values
    // below 9 as transparent. One such pixel in 16 bytes gives 1 * 4 / 16 = 0.25. The picture must
    // not be empty; Capture's margin makes it at least 40 pixels wide and high.
    std::span<const std::uint8_t> bytes = picture.Bytes();
    int count = 0;
    for (std::size_t i = 3; i < bytes.size(); i += 4) count += bytes[i] < 9;
    return float(count) * 4 / float(bytes.size());
}

}  // namespace

CaptureManager::~CaptureManager() {
    for (const Ref<Sprite>& sprite : generated) {
        if (!sprite) continue;
        // The texture goes first, because it is reached through the sprite.
        Destroy(sprite->GetTexture());
        Destroy(sprite);
    }
}

Ref<Sprite> CaptureManager::Capture(const Ref<Camera>& camera, const Ref<SceneObject>& part, Rect& area,
                                    float& transparency) {
    static const CachedLayerName layer{"Capture"};
    part->SetActive(true);
    Size2D size = ScreenResolutionManager::GameSize();
    screenCapture.Create({.width = size.width, .height = size.height, .depthBits = 24});

    // Both old states are taken before the lines below change them, and come back at the end of
    // the method. The old layer is then set on the whole tree, so the children should be on the
    // same layer as the part.
    TemporaryChange partLayer(part->Layer(), [=](int number) { part->SetLayerRecursively(number); });
    TemporaryChange settings(camera, &Camera::Settings, &Camera::SetSettings);
    GraphicsScope restore;
    part->SetLayerRecursively(layer.Name());
    camera->cullingMask = layer.Mask();
    camera->clearMode = ClearMode::Color;
    camera->background = Color::Clear();
    camera->hasShadows = false;
    camera->hasPhotoFinish = false;
    camera->targetTexture = screenCapture.Raw();
    camera->Render();

    Rect place = FindOnScreen(*camera, part);
    // The y of `area` is its upper edge, while pixels are read from the lower one. A place from x
    // 100 to 300 and y 50 to 150 gives {80, 170, 240, 140}, and reading starts at 170 - 140 = 30,
    // which is 50 less the margin.
    area = {place.x - margin, place.Max().y + margin, place.width + 2 * margin, place.height + 2 * margin};
    int width = int(area.width), height = int(area.height);
    Ref<Texture2D> texture = New<Texture2D>(width, height);
    if (place.width > 0) {
        RenderTexture::SetActive(screenCapture.Raw());
        // The picture begins at its lower edge.
        texture->ReadPixels(
            {std::trunc(area.x), std::trunc(area.y) - float(height), float(width), float(height)});
    }
    texture->Apply();
    transparency = ShareOfTransparent(texture->Pixels());
    return CreateSprite(texture);
}

Ref<Sprite> CaptureManager::CreateOutline(const Ref<Sprite>& picture) {
    static CachedMaterial outline{"Hidden/MakeOutline"};
    Size2D size(picture->Size());
    RenderTarget target("Outline");
    target.Create(size);
    auto commands = CommandBufferPool::Rent("Outline");
    blur.Ready(*commands, size, picture->GetTexture(), 2);
    commands->Blit(blur.GetTexture(), target, outline.Value());
    blur.Finish(*commands);
    // Up to here the steps are only recorded: the blit has to stand between Ready and Finish,
    // while the blurred texture is in use. The target can be converted only after this call.
    Graphics::Execute(*commands);

    return CreateSprite(RenderTextureUtil::ConvertToTexture2D(target.Raw()));
}

Ref<Sprite> CaptureManager::CreateSprite(const Ref<Texture2D>& texture) {
    Ref<Sprite> sprite = New<Sprite>(texture);
    sprite->SetPixelsPerUnit(100);
    generated.push_back(sprite);
    return sprite;
}
