/*
 * Runs an image effect that is drawn from a copy of the screen and its UI alpha. Requests in
 * cttable lead to Create() and Delete(), which call Begin() and End() as a pair; CreateBase()
 * makes the alpha texture and the picture. In between, OnUpdate() works at its own frame rate: it
 * records the new alpha, lets Draw() add its commands, and runs them. Where the framebuffer has no
 * alpha, nothing is subscribed and no request has an effect.
 */
#include "zelk/ui/effects/UIImageEffectBase.h"

#include "engine/graphics/Graphics.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/passes/GraphicsUtil.h"
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

Ref<RawImage> MakePicture(const ObjectOrComponent& object) {
    Ref<RawImage> image = RequireComponent<RawImage>(object);
    image->SetRaycastTarget(false);
    image->SetEnabled(false);
    return image;
}

}  // namespace

const Type<EffectUIClearAlpha> EffectUIClearAlpha::type{"Zelk::EffectUIClearAlpha", Component::type};
const Type<UIImageEffectBase> UIImageEffectBase::type{
    "Zelk::UIImageEffectBase",
    Component::type,
    {{"clearAlphaLayer", &UIImageEffectBase::clearAlphaLayer},
     {"updateFramerate", &UIImageEffectBase::updateFramerate},
     {"playOnAwake", &UIImageEffectBase::PlaysOnAwake, &UIImageEffectBase::SetPlayOnAwake}}};

void EffectUIClearAlpha::OnCreate() {
    if (!GraphicsUtil::IsSupportedFramebufferAlpha()) return;
    Ref<RawImage> img = MakePicture(this);
    img->SetMaterial(New<Material>(Shader::TryFind("Zelk/UI/ClearAlpha")));
    cttable.OnEnabled().Subscribe(img, [img](bool isWanted) { img->SetEnabled(isWanted); });
}

void UIImageEffectBase::OnCreate() {
    if (!GraphicsUtil::IsSupportedFramebufferAlpha()) return;
    // Asks for the copy of the screen only while the effect is wanted.
    ScreenWithUICopyManager::Instance()->Register(20, true)->BindTo(cttable.OnEnabled());
    if (clearAlphaLayer) clearAlphaLayer->Register(true)->BindTo(cttable.OnEnabled());
    cttable.OnEnabled().Subscribe(this, [this](bool isWanted) { isWanted ? Create() : Delete(); });
    ScreenResolutionManager::Instance()->GameResolution().Skip(1).Subscribe(this, [this](Size2D) {
        // Begin() has not run, so there is nothing to rebuild.
        if (!created) return;
        Delete();
        Create();
    });
    cttable.Register(true)->BindTo(playOnAwake);
}

void UIImageEffectBase::Create() {
    // created makes a repeated call harmless: Begin() and End() take strict turns.
    if (!std::exchange(created, true)) Begin();
}

void UIImageEffectBase::Delete() {
    if (!std::exchange(created, false)) return;
    // Emptied but kept, for CreateBase() to use again.
    if (img) {
        img->SetEnabled(false);
        img->SetTexture(nullptr);
        img->SetMaterial(nullptr);
    }
    updateCmd.Clear();
    End();
}

void UIImageEffectBase::CreateBase(Size2D alphaSize, const Ref<Texture>& shown, std::string_view shader,
                                   bool doubleBuffer) {
    withUIAlpha.Create(
        {.width = alphaSize.width, .height = alphaSize.height, .format = RenderTextureUtil::RTF_RFixed()},
        doubleBuffer);
    // A new texture may hold anything. With two buffers both are cleared, as one may be read
    // before it has been written.
    RenderTextureUtil::ClearColor(withUIAlpha.Raw(), Color::Clear());
    if (doubleBuffer) RenderTextureUtil::ClearColor(withUIAlpha.Raw2(), Color::Clear());
    // For an effect that needs the alpha but shows no picture of its own here.
    if (!shown) return;
    if (!img) img = MakePicture(this);
    img->SetTexture(shown);
    img->SetMaterial(MaterialOrShader::GetMaterial(shader));
    img->SetEnabled(true);
}

void UIImageEffectBase::OnUpdate() {
    if (!created) return;
    if (updateFlowTiming.IsTimingAndNext(false)) {
        Graphics::Execute(updateCmd);
        if (ScreenWithUICopyManager::Instance()->IsRendered()) {
            static CachedMaterial onlyAlpha{"Zelk/UI/CopyFromScreenTexWithUIAlphaOnly"};
            auto commands = CommandBufferPool::Rent("UIImageEffect");
            // Before Draw(), so that it can work with the alpha of this step.
            CommandBufferExt::Blit(*commands, withUIAlpha, onlyAlpha.Value());
            Draw(*commands);
            RenderTextureSnapshotEx::Snapshot(withUIAlpha, *commands);
            if (img) RenderTextureSnapshotEx::Snapshot(img->GetTexture(), *commands);
            // After the recording, so that the blit, Draw() and the snapshot have met the same
            // buffer. With a single buffer there is nothing to flip.
            if (withUIAlpha.Raw2()) withUIAlpha.Flip();
            Graphics::Execute(*commands);
        }
    }
    // Set in each frame, so that a changed updateFramerate takes hold while the effect runs.
    updateFlowTiming.SetFPS(float(updateFramerate));
}

}  // namespace Zelk
