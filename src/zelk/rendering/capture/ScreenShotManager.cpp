#include "zelk/rendering/capture/ScreenShotManager.h"

#include <limits>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyRenderTexture.h"
#include "zelk/rendering/capture/UIHiddenManager.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/ui/covers/ScreenCover.h"

namespace Zelk {
namespace {

/// Stands until the end of the scope, also when an error or a cancellation ends it.
class Request {
public:
    explicit Request(std::shared_ptr<IControlToken> token) : token(std::move(token)) {}
    Request(const Request&) = delete;
    ~Request() {
        if (token) token->Dispose();
    }

private:
    std::shared_ptr<IControlToken> token;
};

class HiddenUI {
public:
    explicit HiddenUI(ScreenShotUI ui)
        : isMarked(ui == ScreenShotUI::Recommended),
          all(ui == ScreenShotUI::All ? UIHiddenManager::Instance()->Register(true) : nullptr) {
        if (isMarked) WithoutScreenshot::Hide();
    }
    HiddenUI(const HiddenUI&) = delete;
    ~HiddenUI() {
        if (isMarked) WithoutScreenshot::Show();
    }

private:
    bool isMarked;
    Request all;
};

}  // namespace

const Type<ScreenShotManager> ScreenShotManager::type{"Zelk::ScreenShotManager", Object::type};

const Ref<ScreenShotManager>& ScreenShotManager::Instance() {
    return SingletonUtil::Require<ScreenShotManager>();
}

/// One picture at a time: what one hides the other may want to see.
Task<> ScreenShotManager::WaitForTurn(CancellationToken token) {
    while (isTaking) co_await WaitFrames(1, token);
}

Task<Ref<Texture2D>> ScreenShotManager::StartScreenShot(CancellationToken token, ScreenShotUI ui) {
    co_await WaitForTurn(token);
    TemporaryChange turn(false, [this](bool value) { isTaking = value; });
    isTaking = true;
    Request cover(ScreenCover::Instance()->Register(0, true));
    Request stop(TimeScaleManager::Instance()->Register(
        {.timeScale = 0, .priority = std::numeric_limits<std::int32_t>::max()}, true));
    HiddenUI hidden(ui);

    co_await WaitAfterLateUpdate(token);  // A frame that is drawn already still shows what is hidden now.
    co_await WaitEndOfFrame(token);
    Rect area = ScreenResolutionManager::GetSafeArea();
    Size2D size(area.Size());
    Log::Information("ssize " + std::to_string(size.width) + ", " + std::to_string(size.height));
    Ref<Texture2D> picture = New<Texture2D>(size.width, size.height, PixelFormat::Rgb8);
    {
        GraphicsScope restore;
        RenderTexture::SetActive(nullptr);
        picture->ReadPixels(area);
    }
    picture->Apply();
    co_await WaitFrames(1, token);
    co_return picture;
}

Task<Ref<Texture2D>> ScreenShotManager::StartScreenShotSlowShutter(CancellationToken token, ScreenShotUI ui) {
    static CachedMaterial add{"Zelk/Util/Add"};
    static CachedMaterial ltos{"Zelk/Util/LinerToSRGB"};
    constexpr int frames = 15;

    co_await WaitForTurn(token);
    TemporaryChange turn(false, [this](bool value) { isTaking = value; });
    isTaking = true;
    auto frame = std::make_shared<ScreenWithUICopyRenderTexture>();
    RenderTarget sum("StartScreenShotSlowShutterTemp"), result("StartScreenShotSlowShutter");
    Size2D size = ScreenCopyManager::TargetSize();
    sum.Create(size, RenderFormat::ArgbHalf);
    result.Create(size);
    RenderTextureUtil::ClearColor(sum.Raw(), Color::Black());
    HiddenUI hidden(ui);

    co_await WaitSecUnscaled(0.5f, token);
    for (int i = 0; i < frames; i++) {
        co_await frame->CaptureAsync(1);
        Graphics::Blit(frame->GetTexture(), sum, add.Value());
        co_await WaitFrames(1, token);
    }
    ltos.Value()->SetFloat("_Factor", 1.f / frames);
    Graphics::Blit(sum, result, ltos.Value());
    co_return RenderTextureUtil::ConvertToTexture2D(result.Raw(), PixelFormat::Rgb8);
}

}  // namespace Zelk
