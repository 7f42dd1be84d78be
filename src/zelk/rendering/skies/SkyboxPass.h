/*
 * Gives a camera a skybox: while the component is active and enabled, GetPasses hands over its one
 * inner pass, which fills the picture.
 */
#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/Component.h"
#include "zelk/rendering/passes/IPass.h"

namespace Zelk {

/// Fills the picture of its object's camera with a skybox, behind everything.
class SkyboxPass final : public Component, public IPass {
public:
    static const Type<SkyboxPass> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override {
        if (IsActiveAndEnabled()) passes.push_back(&pass);
    }

    // Read at each Execute, so it may be set after the component was added.
    Ref<Material> skybox;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(SkyboxPass& parent) : RenderPassBase(PassEvent::Skybox), parent(parent) {}
        void Execute(PassContext& context) override { context.commands.Fill(parent.skybox); }
        SkyboxPass& parent;
    };
    Pass pass{*this};
};

}  // namespace Zelk
