// A plain sunny day for scenes that bring no light of their own: the globals that content/shaders/light.glsl
// lists, and the sky.
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"

namespace Engine {
namespace {

Vector4 Light(float red, float green, float blue, float strength) {
    return ToLinear(Color{red, green, blue}).ToVector() * strength;
}

void SetDaylight(PropertyBlock& globals) {
    Vector3 sun = Quaternion::Euler({-44, 228, 0}) * Vector3::Forward();
    globals.SetVector("_LightDirection", {sun.x, sun.y, sun.z, 0});
    globals.SetVector("_LightColor", {1.55f, 1.36f, 1.06f, 0});
    globals.SetVector("_SkyLight", Light(0.663f, 0.769f, 0.878f, 1));
    globals.SetVector("_EquatorLight", Light(0.804f, 0.749f, 0.659f, 0.75f));
    globals.SetVector("_GroundLight", Light(0.604f, 0.522f, 0.376f, 0.7f));
    globals.SetVector("_FogColor", {0.851f, 0.918f, 0.925f, 1});
    globals.SetFloat("_FogDensity", 0.0012f);
    globals.SetVector("_GlassBright", {0, 0, 0, 1});
    globals.SetFloat("_EmissionStrength", 1);
}

class SkyPass final : public RenderPass {
public:
    SkyPass() : RenderPass(PassEvent::Skybox) {}
    void Execute(PassContext& context) override {
        context.commands.Fill(material.Require([] { return New<Material>(Shader::TryFind("Zelk/Sky")); }));
    }

private:
    Kept<Material> material;
};
SkyPass skyPass;

const RenderFeature daylight(-100, [](Camera& camera, std::vector<RenderPass*>& passes) {
    if (!Graphics::Globals().TryFind("_LightDirection")) SetDaylight(Graphics::Globals());
    if (camera.clearMode == ClearMode::Skybox) passes.push_back(&skyPass);
});

}  // namespace
}  // namespace Engine
