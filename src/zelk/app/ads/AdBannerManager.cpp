/*
 * Lays out the banner's strip and tells ScreenResolutionManager how much height it takes. Changes
 * of the requests, the banner's size and the screen all end in Apply, which works everything out
 * anew from the current state. Video adds a picture and a player inside the strip when the first
 * film is asked for.
 */
#include "zelk/app/ads/AdBannerManager.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/layout/SizeFitter.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/rendering/video/VideoPlayer.h"
#include "zelk/scene_objects/RectTransformExt.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<AdBannerManager> AdBannerManager::type{"Zelk::AdBannerManager", Component::type};

const Ref<AdBannerManager>& AdBannerManager::Instance() { return SingletonUtil::Require<AdBannerManager>(); }

void AdBannerManager::OnCreate() {
    strip = AdCanvasManager::AddUI<RawImage>("AdBannerArea", CanvasLayer::MatchParent::None,
                                             AdPriority::ADBanner);
    strip->SetColor(Color::Black());
    RequireComponent<WithoutScreenshot>(strip);
    RectTransform& rect = strip->GetRect();
    // With the pivot at the lower edge the strip grows upwards. The anchors span the full width,
    // so Apply gives only a height and leaves the extra width at 0.
    rect.SetPivot({0.5f, 0});
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 0});
    rect.SetAnchoredPosition({});
    OnValue().Subscribe(this, [this] { Apply(); });
    ScreenResolutionManager::Instance()->ScreenResolution().Subscribe(this, [this](Size2D) { Apply(); });
}

void AdBannerManager::SetSize(int width, int height, float dpi) {
    // A height of 50 meant for 160 dpi becomes 100 pixels on a screen of 320 dpi.
    size = Size2D(width, height) * (ScreenResolutionManager::Dpi() / dpi);
    Apply();
}

Rect AdBannerManager::RectTransformToScreenSpace(const Ref<RectTransform>& rect) {
    MinMax range = GetScreenRange(rect);
    return Rect::FromCorners(range.min, range.max);
}

void AdBannerManager::Video(const std::string& link) {
    // Picture and player are made once and used again for later films.
    if (!video) {
        content = SceneObject::CreateRect("Content", strip->GetTransform())->AddComponent<RawImage>();
        RequireComponent<AspectFitter>(content);
        video = VideoPlayer::Create(GetTransform());
        video->SetMaxRenderTargetSize(600);
        video->OnPlay().Subscribe(this, [this] {
            // Only when the film plays is its texture asked for the proportions, which are set
            // before the picture is shown.
            const Ref<RenderTexture>& picture = video->Texture();
            ExpectComponent<AspectFitter>(content)->SetRatio(float(picture->Width()) /
                                                             float(picture->Height()));
            content->SetTexture(picture);
            content->GetSceneObject()->SetActive(true);
        });
    }
    // Hidden until OnPlay, or the last film's picture would stand there while the next one loads.
    content->GetSceneObject()->SetActive(false);
    video->PlayYoutube(link);
}

void AdBannerManager::Apply() {
    const Ref<AdCanvasManager>& layer = AdCanvasManager::Instance();
    layer->GetCanvas()->FitToScreen();  // The screen may just have changed.
    strip->GetSceneObject()->SetActive(IsEnable());
    // The canvas scales its units, so 100 pixels at scale 2 are 50 units.
    strip->GetRect().SetSizeDelta({0, float(size.height) / layer->ScaleFactor()});
    ScreenResolutionManager& screen = *ScreenResolutionManager::Instance();
    // A hidden strip takes no room, though its size is kept for the next request.
    float space = IsEnable() ? float(size.height) : 0;
    if (screen.AdBannerSpace() != space) screen.SetAdBannerSpace(space);
}

}  // namespace Zelk
