/*
 * Passes the state of the clouds to shaders through globals: a keyword and a vector from Publish,
 * and from Prepare a texture that is drawn once and then kept.
 */
#include "rendering/skies/Clouds.h"

#include "core/lookups/CachedObjects.h"
#include "core/lookups/CachedShaderKeyword.h"
#include "engine/graphics/Graphics.h"

namespace Zelk {

void Clouds::Publish(Kind kind, float windRot, float offset, float amount, float random) {
    static const PropertyId cloudParams("_CloudParams");
    // In the order of Kind, whose number is the index here: Cumulus is 3 and turns on the fourth
    // alone. A new kind needs its keyword at the same place.
    static const CachedShaderKeyword keywords[] = {
        {"ZELK_SKY2D_CLOUD_NONE"},    {"ZELK_SKY2D_CLOUD_RADIATUS"},     {"ZELK_SKY2D_CLOUD_CIRCLE"},
        {"ZELK_SKY2D_CLOUD_CUMULUS"}, {"ZELK_SKY2D_CLOUD_CUMULONIMBUS"}, {"ZELK_SKY2D_CLOUD_TEST"}};
    for (int i = 0; i < int(std::size(keywords)); i++) keywords[i].Set(i == int(kind));
    // The wind is a point on a circle of radius 8, and the offset moves it along y: windRot 0 and
    // offset 2 give (8, 2).
    Graphics::Globals().SetVector(cloudParams,
                                  {8 * std::cos(windRot), 8 * std::sin(windRot) + offset, amount, random});
}

void Clouds::Prepare(CommandBuffer& commands) {
    static const PropertyId stuffId("_CloudStuff");
    static CachedMaterial material{"Zelk/Skybox/CloudStuff"};
    static Kept<RenderTexture> stuff;
    // Only when no texture is kept; later calls just bind it.
    if (!stuff.Get()) {
        Ref<RenderTexture> texture = stuff.Require([] { return New<RenderTexture>(512, 512); });
        texture->SetWrap(WrapMode::Repeat);
        Graphics::Blit({}, texture, material.Value());
    }
    commands.SetGlobalTexture(stuffId, stuff.Get());
}

}  // namespace Zelk
