/*
 * Draws all enabled lamps twice: as discs into a map of the ground seen from above, and as halos
 * into the picture itself. Update() fills the map with its own command buffer and executes that at
 * once, then tells shaders where to find it. Execute() only records the halos into the commands of
 * the pass.
 */
#include "engine/lighting/detail/LampLight.h"

#include <algorithm>

#include "engine/graphics/Graphics.h"
#include "engine/lighting/Lamp.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"

namespace Engine::Detail {
namespace {

constexpr int side = 512;

/// From -1 to 1 along x and the other axis.
Ref<Mesh> MakeSquare(Vector3 up) {
    Ref<Mesh> mesh = New<Mesh>("Lamp");
    Vector3 right = Vector3::Right();
    // The corners go lower left, upper left, lower right, upper right as seen along right and up,
    // so both triangles share the edge from 1 to 2 and wind the same way.
    mesh->Set(VertexAttribute::Position,
              std::vector<Vector3>{-right - up, up - right, right - up, right + up});
    mesh->SetTriangles(std::vector<int>{0, 1, 2, 2, 1, 3});
    return mesh;
}

Ref<Material> MakeMaterial(const char* shader) { return New<Material>(Shader::TryFind(shader)); }

}  // namespace

void LampLight::Update(const EnvironmentSettings& settings) {
    // The map is square, so the longer side decides, with 4 metres to spare. An area of 184 by 100
    // gives 96: 192 metres across 512 texels, or 0.375 metres for each.
    float reach = std::max(settings.area.x, settings.area.y) / 2 + 4;
    Ref<RenderTexture> ground = map.Require([] { return New<RenderTexture>(side, side); });
    commands.SetRenderTarget(ground);
    commands.ClearRenderTarget({.depth = false});
    // Looks straight down from a height of 1 with +z as up. The depth range of 2 puts the discs,
    // at height 0, in its middle.
    commands.SetViewProjection(Matrix4x4::LookAt({0, 1, 0}, {}, Vector3::Forward()),
                               Matrix4x4::Orthographic(-reach, reach, -reach, reach, 0, 2));
    Ref<Mesh> mesh = disc.Require([] { return MakeSquare(Vector3::Forward()); });
    Ref<Material> material = discMaterial.Require([] { return MakeMaterial("Zelk/Light/Lamp"); });
    for (Lamp* lamp : Lamp::Enabled()) {
        Vector3 place = lamp->GetTransform()->Position();
        // The lamp's height is left out: its disc lies flat on the ground, and its radius is the
        // same however high it hangs.
        Matrix4x4 below = Matrix4x4::Compose({place.x, 0, place.z}, {}, {lamp->radius, 1, lamp->radius});
        commands.DrawMesh(mesh, below, material, 0, 0, lamp->Properties());
    }
    Graphics::Execute(commands);
    commands.Clear();

    PropertyBlock& globals = Graphics::Globals();
    // Compared with the globals themselves, so a value that other code has put there is replaced
    // as well.
    if (globals.GetTexture("_LampMap") == ground && globals.GetFloat("_LampMapScale") == 0.5f / reach) return;
    globals.SetTexture("_LampMap", ground);
    globals.SetFloat("_LampMapScale", 0.5f / reach);
}

void LampLight::Execute(PassContext& context) {
    Ref<Mesh> mesh = square.Require([] { return MakeSquare(Vector3::Up()); });
    Ref<Material> material = haloMaterial.Require([] { return MakeMaterial("Zelk/Light/Halo"); });
    for (Lamp* lamp : Lamp::Enabled()) {
        // A lamp skipped here still lights the ground, as Update() looks at neither halo nor
        // layer.
        if (lamp->halo <= 0 || !(context.camera.cullingMask >> lamp->GetSceneObject()->Layer() & 1)) continue;
        Matrix4x4 at = Matrix4x4::Compose(lamp->GetTransform()->Position(), {}, Vector3::One() * lamp->halo);
        context.commands.DrawMesh(mesh, at, material, 0, 0, lamp->Properties());
    }
}

}  // namespace Engine::Detail
