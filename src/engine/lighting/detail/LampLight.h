#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/RenderPass.h"

namespace Engine::Detail {

/// What lamps do to a picture. Their light is a soft disc for each in one picture of the ground from above,
/// which all shaders of the toy world read; around the lamps themselves there is a glimmer.
class LampLight final : public RenderPass {
public:
    LampLight() : RenderPass(PassEvent::Transparents) {}

    /// Draws the picture of the ground.
    void Update(const EnvironmentSettings& settings);
    /// The glimmer.
    void Execute(PassContext& context) override;

private:
    CommandBuffer commands{"Lamps"};
    Kept<RenderTexture> map;
    Kept<Mesh> disc, square;
    Kept<Material> discMaterial, haloMaterial;
};

}  // namespace Engine::Detail
