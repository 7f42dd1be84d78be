#include "engine/lighting/detail/PhotoFinish.h"

#include <algorithm>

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

void PhotoFinish::Execute(PassContext& context) {
    static const PropertyId sharp("_PhotoPicture"), half("_PhotoHalf"), quarter("_PhotoQuarter"),
        between("_PhotoBetween"), blurScale("_BlurScale"), focus("_PhotoFocus"), glow("_PhotoGlow");
    CommandBuffer& commands = context.commands;
    const Camera& camera = context.camera;
    Vector2 range = camera.focusRange;
    commands.SetGlobalVector(
        focus, {camera.nearClip, camera.farClip, (range.x + range.y) / 2, (range.y - range.x) / 2});
    // Lamps glow, the sky of a sunny day does not.
    commands.SetGlobalFloat(glow, 1.1f * std::min(2 * Environment::Current().lampStrength, 1.f));

    const RenderTextureDescription& target = context.target;
    auto share = [&](int part) {
        return RenderTextureDescription{.width = (target.width + part - 1) / part,
                                        .height = (target.height + part - 1) / part};
    };
    commands.GetTemporary(between, share(2));
    commands.Blit(context.color, between, Require(blurred, "Zelk/Finish/Blurred"));
    commands.GetTemporary(half, share(2));
    commands.Blit(between, half, Require(slightBlur, "Zelk/Blur/Slight"));

    Ref<Material> gaussian = Require(blur, "Zelk/Blur/Gaussian");
    commands.GetTemporary(quarter, share(4));
    commands.Blit(half, quarter);
    commands.GetTemporary(between, share(4));
    commands.SetGlobalVector(blurScale, {strongly * float(target.height) / float(target.width), 0, 0, 0});
    commands.Blit(quarter, between, gaussian);
    commands.SetGlobalVector(blurScale, {0, strongly, 0, 0});
    commands.Blit(between, quarter, gaussian);

    RenderTextureDescription whole = share(1);
    whole.format = target.format;
    commands.GetTemporary(sharp, whole);
    commands.CopyTexture(context.color, sharp);
    commands.Blit(sharp, context.color, Require(finish, "Zelk/Finish/Photo"));
    for (PropertyId id : {between, half, quarter, sharp}) commands.ReleaseTemporary(id);
}

}  // namespace Engine::Detail
