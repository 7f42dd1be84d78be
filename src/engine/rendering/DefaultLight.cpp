// A plain sunny day for scenes that bring no light of their own: the globals that content/shaders/light.glsl
// lists, and the sky.
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"

namespace Engine {
namespace {

// The hex colour is converted to linear first and scaled afterwards, so strength is a factor of
// light, not of the encoded colour.
Vector4 Light(std::uint32_t color, float strength) {
    return ToLinear(Color::Hex(color)).ToVector() * strength;
}

void SetDaylight(PropertyBlock& globals) {
    Vector3 sun = Quaternion::Euler({-44, 228, 0}) * Vector3::Forward();
    globals.SetVector("_LightDirection", {sun.x, sun.y, sun.z, 0});
    // Written as plain numbers because two of them exceed 1, which a hex colour cannot express.
    globals.SetVector("_LightColor", {1.55f, 1.36f, 1.06f, 0});
    globals.SetVector("_SkyLight", Light(0xA9C4E0, 1));
    globals.SetVector("_EquatorLight", Light(0xCDBFA8, 0.75f));
    globals.SetVector("_GroundLight", Light(0x9A8560, 0.7f));
    globals.SetColor("_FogColor", Color::Hex(0xD9EAEC));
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
    // One global stands for all of them: a scene that sets _LightDirection before this keeps its
    // own light, but must then bring the other values, too. Once set here, the direction is found
    // for later cameras and nothing is written again.
    if (!Graphics::Globals().TryFind("_LightDirection")) SetDaylight(Graphics::Globals());
    // With any other clear mode the camera gets no sky, though the daylight above is still
    // provided.
    if (camera.clearMode == ClearMode::Skybox) passes.push_back(&skyPass);
});

}  // namespace
}  // namespace Engine
