#pragma once

#include "zelk/core/numbers/Size2D.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/rendering/passes/GaussianBlur.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Makes its object's camera one for scenes before a flat sky: orthographic, and over what earlier cameras
/// have drawn. Brings the sky with it, and a second camera that keeps a transparent picture of the same size.
class Sky2DCamera final : public Component {
public:
    static const Type<Sky2DCamera> type;
    class SkyPass;
    class CloudPass;

    /// A soft blur that gives shaders the normals of what is blurred, too, as `_NormalTex`. Is used like
    /// GaussianBlur.
    class JellyBright {
    public:
        void Ready(CommandBuffer& commands, Size2D size, const TargetId& source, const TargetId& normal) {
            commands.SetGlobalTexture("_NormalTex", normal);
            blur.Ready(commands, size, source, 1);
        }
        void Finish(CommandBuffer& commands) { blur.Finish(commands); }
        const RenderTarget& GetTexture() const { return blur.GetTexture(); }

    private:
        GaussianBlur blur;
    };

    /// Makes the transparent picture anew, as large as the game's. Happens by itself.
    void Make();

private:
    void OnStart() override;
    void OnLateUpdate() override;

    Ref<Camera> maincamera;
    Ref<Camera> transparentcamera;
    Ref<ObjectDestroyerQuorvel> destroyer;
    RenderTarget transparentRT{"_transparentRT"};
};

/// A simpler sky, drawn in every frame, under the light of a Sun. Its clouds are the picture that it is
/// given: beside a Sky2DCamera, the transparent one; in a scene file, a texture into which a CloudPass draws.
class Sky2DCamera::SkyPass final : public Component, public IPass {
public:
    static const Type<SkyPass> type;
    void Setup(const TargetId& transparent) { pass.transparentRT = transparent; }
    void GetPasses(std::vector<RenderPassBase*>& passes) override {
        if (IsActiveAndEnabled()) passes.push_back(&pass);
    }

private:
    const Ref<Texture>& Transparent() const { return pass.transparentRT.GetTexture(); }
    void SetTransparent(const Ref<Texture>& transparent) { Setup(transparent); }

    struct Pass final : RenderPassBase {
        Pass() : RenderPassBase(PassEvent::BeforeOpaques) {}
        void Execute(PassContext& context) override;
        TargetId transparentRT;
        RenderTarget skyRT{"_skyRT"};
    };
    Pass pass;
};

/// Nothing but clouds: how thick they are, for the clouds of a SkyPass.
class Sky2DCamera::CloudPass final : public Component, public IPass {
public:
    static const Type<CloudPass> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override {
        if (IsActiveAndEnabled()) passes.push_back(&pass);
    }

private:
    struct Pass final : RenderPassBase {
        Pass() : RenderPassBase(PassEvent::BeforeOpaques) {}
        void Execute(PassContext& context) override;
    };
    Pass pass;
};

}  // namespace Zelk
