#include "engine/lighting/detail/PhotoFinish.h"

#include <algorithm>

#include "engine/lighting/Environment.h"
#include "engine/rendering/Camera.h"

namespace Engine::Detail {
namespace {

// How far the two smaller levels are blurred, in hundredths of the picture's height.
constexpr float softly = 0.35f, strongly = 1.1f;

}  // namespace

void PhotoFinish::Execute(PassContext& context) {
    static const PropertyId picture("_PhotoPicture"), half("_PhotoHalf"), quarter("_PhotoQuarter"),
        between("_PhotoBetween"), blurScale("_BlurScale");
    CommandBuffer& commands = context.commands;
    // Each level must be exactly half as large as the one before.
    int width = (context.target.width + 3) & ~3, height = (context.target.height + 3) & ~3;
    Ref<Material> gaussian =
        blur.Require([] { return New<Material>(Shader::TryFind("Zelk/Blur/Gaussian")); });
    commands.GetTemporary(picture, {.width = width, .height = height, .mipCount = 3}, FilterMode::Trilinear);
    commands.Blit(context.color, picture);
    commands.GenerateMips(picture);  // What the blur begins with.

    TargetId from = picture;
    auto addLevel = [&](int level, PropertyId result, float reach) {
        RenderTextureDescription size{.width = width >> level, .height = height >> level};
        commands.GetTemporary(result, size);
        commands.GetTemporary(between, size);
        commands.SetGlobalVector(blurScale, {reach * float(height) / float(width), 0, 0, 0});
        commands.Blit(from, between, gaussian);
        commands.SetGlobalVector(blurScale, {0, reach, 0, 0});
        commands.Blit(between, result, gaussian);
        commands.CopyTexture(result, 0, 0, picture, 0, level);
        commands.ReleaseTemporary(between);
        from = result;
    };
    addLevel(1, half, softly);
    addLevel(2, quarter, strongly);

    const Camera& camera = context.camera;
    Ref<Material> material =
        finish.Require([] { return New<Material>(Shader::TryFind("Zelk/Finish/Photo")); });
    Vector2 sharp = camera.focusRange;
    material->SetVector("_Focus",
                        {camera.nearClip, camera.farClip, (sharp.x + sharp.y) / 2, (sharp.y - sharp.x) / 2});
    // Lamps glow, the sky of a sunny day does not.
    material->SetFloat("_Glow", 1.1f * std::min(2 * Environment::Current().lampStrength, 1.f));
    commands.Blit(picture, context.color, material);
    for (PropertyId id : {half, quarter, picture}) commands.ReleaseTemporary(id);
}

}  // namespace Engine::Detail
