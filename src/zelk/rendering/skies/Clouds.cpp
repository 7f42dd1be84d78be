/*
 * Draws weather by lot, tells it to the shaders as global state and blits the clouds. The kind
 * published last is kept for the whole program, and Draw goes by it, so whoever wants certain
 * clouds has to publish them before drawing.
 */
#include "zelk/rendering/skies/Clouds.h"

#include "engine/graphics/Graphics.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/numbers/RandExt.h"

namespace Zelk {
namespace {

Clouds::Kind present = Clouds::Kind::None;

/// What the shaders of clouds are made of, as a texture that repeats without a seam.
Ref<RenderTexture> Stuff() {
    static CachedMaterial material{"Zelk/Skybox/CloudStuff"};
    static Kept<RenderTexture> stuff;
    // Drawn once, at the first call, and then kept for all skies.
    if (!stuff.Get()) {
        stuff.Set(New<RenderTexture>(512, 512));
        stuff.Get()->SetWrap(WrapMode::Repeat);
        Graphics::Blit({}, stuff.Get(), material.Value());
    }
    return stuff.Get();
}

}  // namespace

void Clouds::Weather::DrawWeather(Xor128& random, std::span<const Kind> kinds) {
    windSpeed = RandExt::Range(random, 0.005f, 0.02f);
    windRot = RandExt::Range(random, 0.f, 2 * pi);
    // Clamping makes quite clear and quite covered skies common: a draw of 0.8 gives 1.3 and so 1,
    // one of -0.7 gives 0.
    cloudAmount = Clamp01(RandExt::NormalDistribution(random) + 0.5f);
    cloudRandom = RandExt::NextFloat(random);
    cloudKind = RandExt::Choose(random, kinds);
}

void Clouds::Weather::PublishClouds(float offset) const {
    // The wind goes round a circle of radius 8, so the offset stays bounded however long windRot
    // grows.
    Publish(cloudKind, {8 * std::cos(windRot), 8 * std::sin(windRot) + offset, cloudAmount, cloudRandom});
}

void Clouds::Publish(Kind kind, Vector4 params) {
    static const PropertyId cloudParams("_CloudParams");
    static const CachedShaderKeyword keywords[] = {
        {"ZELK_SKY2D_CLOUD_NONE"},    {"ZELK_SKY2D_CLOUD_RADIATUS"},     {"ZELK_SKY2D_CLOUD_CIRCLE"},
        {"ZELK_SKY2D_CLOUD_CUMULUS"}, {"ZELK_SKY2D_CLOUD_CUMULONIMBUS"}, {"ZELK_SKY2D_CLOUD_TEST"}};
    present = kind;
    // The keywords stand in the order of Kind; setting all of them switches the previous one off.
    for (int i = 0; i < int(std::size(keywords)); i++) keywords[i].Set(i == int(kind));
    Graphics::Globals().SetVector(cloudParams, params);
    PublishStuff();
}

void Clouds::PublishStuff() {
    static const PropertyId stuff("_CloudStuff");
    Graphics::Globals().SetTexture(stuff, Stuff());
}

void Clouds::Draw(CommandBuffer& commands, const TargetId& target, const Ref<Material>& material) {
    if (present == Kind::None || !material) return;
    // None has no pass, so Radiatus (1) takes pass 0. With four passes, Test (5) falls back to the
    // last: min(5, 4) - 1 = 3.
    commands.Blit({}, target, material, std::min(int(present), material->PassCount()) - 1);
}

}  // namespace Zelk
