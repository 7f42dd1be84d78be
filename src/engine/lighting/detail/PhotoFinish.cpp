/*
 * Replaces the finished picture by one made from a sharp copy and two smaller, blurred ones.
 * Execute() moves the picture into a temporary texture, records the chain of blits from full size
 * to half and quarter size, and draws the result over the camera's target. Finish() then gives the
 * texture back, so it has to follow Execute().
 */
#include "engine/lighting/detail/PhotoFinish.h"

#include <algorithm>
#include <utility>

#include "engine/graphics/Graphics.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/Camera.h"

namespace Engine::Detail {
namespace {

// How far the smaller picture is blurred, in hundredths of the picture's height.
constexpr float strongly = 1.1f;

Ref<Material> Require(Kept<Material>& material, const char* shader) {
    return material.Require([&] { return New<Material>(Shader::TryFind(shader)); });
}

}  // namespace

// The glow rises with the lamps' strength only up to 0.5, where it reaches 1.1.
void PhotoFinish::Execute(PassContext& context) {
    static const PropertyId half("_PhotoHalf"), quarter("_PhotoQuarter"), between("_PhotoBetween"),
        blurScale("_BlurScale"), focus("_PhotoFocus"), glow("_PhotoGlow");
    CommandBuffer& commands = context.commands;
    const Camera& camera = context.camera;
    Vector2 range = camera.focusRange;
    // The focus range is passed as its middle and half its depth: 10 to 30 becomes 20 and 10.
    commands.SetGlobalVector(
        focus, {camera.nearClip, camera.farClip, (range.x + range.y) / 2, (range.y - range.x) / 2});
    // Lamps glow, the sky of a sunny day does not.
    commands.SetGlobalFloat(glow, 1.1f * std::min(2 * Environment::Current().lampStrength, 1.f));

    // The finish is drawn anew over all of the picture, which until then lies in another texture.
    RenderTextureDescription target = context.target;
    target.depthBits = 0;
    sharp = RenderTexture::GetTemporary(target);
    Graphics::Exchange(RenderTexture::Active(), sharp);
    // Rounds up, so that no side becomes 0: a height of 1081 gives 541 for a half and 271 for a
    // quarter.
    auto share = [&](int part) {
        return RenderTextureDescription{.width = (target.width + part - 1) / part,
                                        .height = (target.height + part - 1) / part};
    };
    commands.GetTemporary(between, share(2));
    commands.Blit(sharp, between, Require(blurred, "Zelk/Finish/Blurred"));
    commands.GetTemporary(half, share(2));
    commands.Blit(between, half, Require(slightBlur, "Zelk/Blur/Slight"));

    Ref<Material> gaussian = Require(blur, "Zelk/Blur/Gaussian");
    commands.GetTemporary(quarter, share(4));
    commands.Blit(half, quarter);
    // The name is used again for a quarter-size texture; the half-size one has been read by then.
    commands.GetTemporary(between, share(4));
    // Scaled by the aspect so that the blur is as wide as it is high. At 1920 by 1080, x is about
    // 0.62 hundredths of the width, which is 11.9 pixels, just like 1.1 hundredths of the height.
    commands.SetGlobalVector(blurScale, {strongly * float(target.height) / float(target.width), 0, 0, 0});
    commands.Blit(quarter, between, gaussian);
    commands.SetGlobalVector(blurScale, {0, strongly, 0, 0});
    // Across first, then up: two passes of a Gaussian give the same as one over the full square,
    // with far fewer samples. The result ends in the quarter-size picture again.
    commands.Blit(between, quarter, gaussian);

    commands.Blit(sharp, context.color, Require(finish, "Zelk/Finish/Photo"));
    for (PropertyId id : {between, half, quarter}) commands.ReleaseTemporary(id);
}

// Execute() only records the commands that read this texture, so it is held until now. The
// exchange leaves no stale reference behind.
void PhotoFinish::Finish(Camera& /*camera*/) { RenderTexture::ReleaseTemporary(std::exchange(sharp, {})); }

}  // namespace Engine::Detail
