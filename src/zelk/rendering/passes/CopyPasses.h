#pragma once

#include "engine/scene/Component.h"
#include "zelk/rendering/passes/IPass.h"

namespace Zelk {

/// What both of the following copy from or to. In a scene file it is a texture; code may give anything else.
class CopyPass : public Component, public IPass {
public:
    static const Type<CopyPass> type;
    TargetId target;

private:
    const Ref<Texture>& GetTexture() const { return target.GetTexture(); }
    void SetTexture(const Ref<Texture>& texture) { target = texture; }
};

/// Paints a texture into its camera's picture before everything else.
class BeforeRenderCopyPass final : public CopyPass {
public:
    static const Type<BeforeRenderCopyPass> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(const TargetId& target) : RenderPassBase(PassEvent::BeforeRendering), target(target) {}
        void Execute(PassContext& context) override { context.commands.Blit(target, context.color); }
        const TargetId& target;
    };
    Pass pass{target};
};

/// Copies its camera's finished picture.
///
///     Camera: {+Camera: , +AfterRenderCopyPass: {target: Monitor}}
///     Screen: {rect: fill, +RawImage: {texture: Monitor}}
class AfterRenderCopyPass final : public CopyPass {
public:
    static const Type<AfterRenderCopyPass> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(const TargetId& target) : RenderPassBase(PassEvent::AfterRendering), target(target) {}
        void Execute(PassContext& context) override { context.commands.Blit(context.color, target); }
        const TargetId& target;
    };
    Pass pass{target};
};

/// Leaves its camera's finished picture transparent, with its colours. Also while it is switched off.
class ClearTargetPass final : public Component, public IPass {
public:
    static const Type<ClearTargetPass> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override { passes.push_back(&pass); }

private:
    struct Pass final : RenderPassBase {
        Pass() : RenderPassBase(PassEvent::AfterRendering) {}
        void Execute(PassContext& context) override;
    };
    Pass pass;
};

}  // namespace Zelk
