#include "engine/lighting/detail/SunShadows.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace Engine::Detail {
namespace {

constexpr int width = 3072, height = 2048;
/// Texels along the edges that stay lit: they stand for everything outside.
constexpr int border = 2;
/// Something that has moved belongs to the kept picture again after so many frames at rest.
constexpr int restingFrames = 90;
/// Heights between which things have shadows, in metres: from below the table to above the hills. Shadows
/// fall on what is lower than the second.
constexpr float lowest = -6, highest = 50, highestShaded = 14;

}  // namespace

SunShadows::SunShadows() {
    query.filter = [this](const Renderer& renderer) {
        auto caster = casters.find(Ref<const Renderer>(&renderer).Id());
        return caster != casters.end() && caster->second.isStill == isDrawingStill;
    };
}

void SunShadows::Update(const EnvironmentSettings& settings, const Camera& camera) {
    static const PropertyId shadowMap("_ShadowMap");
    if (camera.hasShadows) {
        // One map serves all cameras of a frame, so it has what the main one shows.
        Ref<Camera> main = Camera::Main();
        LookForChanges(main ? main->cullingMask : camera.cullingMask);
        if (sun != SunDirection(settings) || area != settings.area || !map.Get()) {
            PointAtSun(settings);
            isStillStale = true;
        }
        if (isStillStale) DrawStill();
        if (isStillStale || isMapStale) DrawMoving();
        isStillStale = isMapStale = false;
    }
    Ref<RenderTexture> shown = camera.hasShadows ? map.Get() : nullptr;
    PropertyBlock& globals = Graphics::Globals();
    if (globals.GetTexture(shadowMap) != shown) globals.SetTexture(shadowMap, shown);
}

void SunShadows::LookForChanges(unsigned layers) {
    isStillStale |= std::exchange(shownLayers, layers) != layers;
    std::int64_t frame = Time::Frame();
    std::size_t count = 0;
    looks++;
    for (Renderer* renderer : Renderer::Enabled()) {
        if (!renderer->castsShadows || !(layers >> renderer->GetSceneObject()->Layer() & 1)) continue;
        count++;
        Ref<Mesh> mesh = renderer->DrawnMesh();
        // Changing its form is moving, too.
        unsigned version = renderer->GetTransform()->Version() + (mesh ? mesh->Version() : 0);
        auto [place, isNew] = casters.try_emplace(Ref<Renderer>(renderer).Id());
        Caster& caster = place->second;
        caster.seenIn = looks;
        bool isOther = std::exchange(caster.mesh, mesh.Id()) != mesh.Id();
        if (isNew || isOther) (caster.isStill ? isStillStale : isMapStale) = true;
        if (isNew || isOther) {
            caster.version = version;
        } else if (std::exchange(caster.version, version) != version) {
            isStillStale |= std::exchange(caster.isStill, false);
            isMapStale = true;
            caster.movedIn = frame;
        } else if (!caster.isStill && frame - caster.movedIn > restingFrames) {
            caster.isStill = isStillStale = true;
        }
    }
    if (count == casters.size()) return;
    std::erase_if(casters, [&](const auto& entry) {
        const Caster& caster = entry.second;
        if (caster.seenIn == looks) return false;
        (caster.isStill ? isStillStale : isMapStale) = true;
        return true;
    });
}

void SunShadows::PointAtSun(const EnvironmentSettings& settings) {
    sun = SunDirection(settings);
    area = settings.area;
    // Metres that a shadow moves for each metre of height. No sun is lower than 6 degrees.
    Vector2 slant = Vector2{sun.x, sun.z} / std::max(sun.y, 0.1f);
    query.view.columns[0] = {1, 0, 0, 0};
    query.view.columns[1] = {-slant.x, -slant.y, -1, 0};
    query.view.columns[2] = {0, 1, 0, 0};
    query.view.columns[3] = {0, 0, highest, 1};

    Vector2 min, max;
    for (int axis = 0; axis < 2; axis++) {
        auto [low, high] = std::minmax({-slant[axis] * highestShaded, -slant[axis] * lowest, 0.f});
        min[axis] = low - area[axis] / 2;
        max[axis] = high + area[axis] / 2;
    }
    query.projection = Matrix4x4::Orthographic(min.x, max.x, min.y, max.y, 0, highest - lowest);

    // From -1 to 1 to texels inside the border; a little nearer to the sun, against rounding.
    constexpr float acrossScale = 0.5f - float(border) / width, upScale = 0.5f - float(border) / height;
    constexpr float bias = 0.06f / (highest - lowest);
    toTexture = Matrix4x4::Translate({0.5f, 0.5f, 0.5f - bias}) *
                Matrix4x4::Scale({acrossScale, upScale, 0.5f}) * query.projection * query.view;
    Graphics::Globals().SetMatrix("_ShadowMatrix", toTexture);
}

void SunShadows::DrawStill() {
    auto make = [] {
        return New<RenderTexture>(RenderTextureDescription{width, height, 16, RenderFormat::Depth},
                                  "Shadows");
    };
    Ref<RenderTexture> kept = still.Require(make), shown = map.Require(make);
    commands.SetName("Still shadows");
    commands.SetRenderTarget({}, kept);
    commands.ClearRenderTarget({.color = false});
    Draw(true);
    commands.CopyTexture(kept, shown);
    Graphics::Execute(commands);
    commands.Clear();
    added.clear();
    added.reserve(casters.size());
}

void SunShadows::DrawMoving() {
    commands.SetName("Moving shadows");
    commands.SetRenderTarget({}, map.Get());
    Ref<Material> back =
        restore.Require([] { return New<Material>(Shader::TryFind("Zelk/Light/RestoreShadow")); });
    back->SetTexture("_StillShadows", still.Get());
    for (const Rect& place : added) {
        commands.SetViewport(place);
        commands.Fill(back);
    }
    Draw(false);
    Graphics::Execute(commands);
    commands.Clear();
}

void SunShadows::Draw(bool isStill) {
    isDrawingStill = isStill;
    query.layers = shownLayers;
    list.Find(query);
    commands.SetViewport({border, border, width - 2 * border, height - 2 * border});
    commands.SetViewProjection(query.view, query.projection);
    Ref<Material> whole = shadow.Require([] { return New<Material>(Shader::TryFind("Zelk/Light/Shadow")); });
    for (const RenderItem& item : list.Opaque()) {
        // What is cut out draws its shadow itself.
        const Shader* shader = item.material ? item.material->GetShader().Get() : nullptr;
        int ownPass = shader ? shader->ShadowPass() : -1;
        commands.DrawMesh(item.mesh, item.renderer->DrawnAt(), ownPass < 0 ? whole : item.material,
                          item.subMesh, std::max(ownPass, 0), item.renderer->SharedProperties());
    }
    if (!isStill) {
        added.clear();
        for (const RenderItem& item : list.Opaque()) added.push_back(PlaceOf(item.renderer->WorldBounds()));
    }
    list.Clear();
}

Rect SunShadows::PlaceOf(const Bounds& box) const {
    Vector3 middle = toTexture.Point(box.center);
    Vector2 place{middle.x * width, middle.y * height}, reach;
    for (int axis = 0; axis < 3; axis++) {
        reach.x += std::abs(toTexture.columns[axis].x) * box.extents[axis] * width;
        reach.y += std::abs(toTexture.columns[axis].y) * box.extents[axis] * height;
    }
    auto texel = [](float at, int size) { return std::clamp(std::floor(at), 0.f, float(size)); };
    return Rect::FromCorners({texel(place.x - reach.x, width), texel(place.y - reach.y, height)},
                             {texel(place.x + reach.x + 1, width), texel(place.y + reach.y + 1, height)});
}

}  // namespace Engine::Detail
