#pragma once

#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/RenderPass.h"

namespace Engine::Detail {

/// The last step of a picture that is to be looked at for a while: smooth edges, blur before and behind what
/// the camera looks at, glow of lamps, darker corners.
class PhotoFinish final : public RenderPass {
public:
    PhotoFinish() : RenderPass(PassEvent::Finish) {}
    void Execute(PassContext& context) override;
    void Finish(Camera& camera) override;

private:
    Kept<Material> blurred, slightBlur, blur, finish;
    Ref<RenderTexture> sharp;
};

}  // namespace Engine::Detail
