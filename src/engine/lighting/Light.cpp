// What every picture needs to be lit, before it is drawn: the globals that content/shaders/light.glsl lists,
// shadows, lamplight and the sky.
#include "engine/graphics/Graphics.h"
#include "engine/lighting/Environment.h"
#include "engine/lighting/detail/LampLight.h"
#include "engine/lighting/detail/PhotoFinish.h"
#include "engine/lighting/detail/SunShadows.h"
#include "engine/rendering/Camera.h"

namespace Engine {
namespace {

class SkyPass final : public RenderPass {
public:
    SkyPass() : RenderPass(PassEvent::Skybox) {}
    void Execute(PassContext& context) override {
        context.commands.Fill(material.Require([] { return New<Material>(Shader::TryFind("Zelk/Sky")); }));
    }

private:
    Kept<Material> material;
};

Vector4 Light(Color color, float strength = 1) { return ToLinear(color).ToVector() * strength; }

/// Code may set the shaders' values directly, too. So each is written only when its setting has changed.
class Globals {
public:
    void Update(const EnvironmentSettings& settings) {
        PropertyBlock& globals = Graphics::Globals();
        Ref<Environment> main = Environment::Main();
        bool isNew = source != main || !globals.TryFind("_LightDirection");
        if (isNew || written.emissionStrength != settings.emissionStrength)
            globals.SetFloat("_EmissionStrength", settings.emissionStrength);
        if (isNew || written.glassBright != settings.glassBright)
            globals.SetColor("_GlassBright", settings.glassBright);
        if (globals.GetTexture("_Reflection") != settings.reflection)
            globals.SetTexture("_Reflection", settings.reflection);
        EnvironmentSettings others = settings;
        others.reflection = nullptr;  // Kept alive by its environment alone.
        if (!isNew && written == others) return;
        source = main;
        written = others;

        Vector3 sun = SunDirection(settings);
        globals.SetVector("_LightDirection", {sun.x, sun.y, sun.z, 0});
        globals.SetVector("_LightColor", Light(settings.sunColor, settings.sunStrength));
        globals.SetVector("_SkyLight", Light(settings.ambientSky));
        globals.SetVector("_EquatorLight", Light(settings.ambientEquator));
        globals.SetVector("_GroundLight", Light(settings.ambientGround));
        globals.SetColor("_FogColor", settings.skyHorizon);
        globals.SetFloat("_FogDensity", settings.haze);
        globals.SetFloat("_LampStrength", settings.lampStrength);
        globals.SetColor("_SkyTop", settings.skyTop);
        globals.SetColor("_SkyHorizon", settings.skyHorizon);
        globals.SetColor("_SkyGround", settings.skyHorizon);
        globals.SetColor("_SunGlow", settings.sunGlow);
        globals.SetFloat("_Stars", settings.stars);
    }

private:
    EnvironmentSettings written;
    Ref<Environment> source;
};

Globals globals;
Detail::SunShadows shadows;
Detail::LampLight lamps;
SkyPass sky;
Detail::PhotoFinish photoFinish;

const RenderFeature light(-100, [](Camera& camera, std::vector<RenderPass*>& passes) {
    // The sun stands behind the viewer, a little to the right: that is where toys in a row turn their faces.
    static const EnvironmentSettings plainDay{.sunAzimuth = 168, .sunHeight = 35};
    const EnvironmentSettings& settings = Environment::Current();
    globals.Update(camera.hasOwnDaylight ? plainDay : settings);
    shadows.Update(settings, camera);
    if (camera.clearMode == ClearMode::Skybox) passes.push_back(&sky);
    if (settings.lampStrength > 0 && !camera.hasOwnDaylight) {
        lamps.Update(settings);
        passes.push_back(&lamps);
    }
    if (camera.hasPhotoFinish) passes.push_back(&photoFinish);
});

}  // namespace
}  // namespace Engine
