/*
 * Keeps two depth pictures of the same size: one of the casters at rest, and the map that shaders
 * read, which adds the moving ones. Update() first compares all casters with what it remembers of
 * them, which yields boxes where the still picture is out of date. These become rectangles in the
 * map, and only there is the still picture drawn again. Then the map is restored from it wherever
 * the two differ, and the moving casters are drawn on top. When the sun, the area or the layers
 * change, everything is drawn anew.
 */
#include "engine/lighting/detail/SunShadows.h"

#include <algorithm>
#include <numeric>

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
constexpr Rect inside{border, border, width - 2 * border, height - 2 * border};
/// Something that has moved belongs to the kept picture again after so many frames at rest.
constexpr int restingFrames = 90;
/// Heights between which things have shadows, in metres: from below the table to above the hills. Shadows
/// fall on what is lower than the second.
constexpr float lowest = -6, highest = 50, highestShaded = 14;

// Without an overlap, a side becomes 0 rather than negative, so an area of 0 is the test for it.
// From 0 to 10 and from 20 to 30 gives a width of 0; so do rectangles that only touch.
Rect Common(const Rect& a, const Rect& b) {
    Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
    Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
    return {min.x, min.y, std::max(max.x - min.x, 0.f), std::max(max.y - min.y, 0.f)};
}
Rect Around(const Rect& a, const Rect& b) {
    return Rect::FromCorners({std::min(a.x, b.x), std::min(a.y, b.y)},
                             {std::max(a.Max().x, b.Max().x), std::max(a.Max().y, b.Max().y)});
}
float AreaOf(const Rect& rect) { return rect.width * rect.height; }

/// Has a projection to the whole map show this part only.
Matrix4x4 CutOut(const Rect& part) {
    // The part must not be empty, as its size divides. For the right half of the inside, scale is
    // 2 and middle 0.25: x from 0 to 1 is moved to -0.5 to 0.5, then stretched to -1 to 1. For all
    // of the inside, nothing changes.
    Vector2 scale = inside.Size() / part.Size(), middle = (part.Center() - inside.Center()) / inside.Size();
    return Matrix4x4::Scale({scale.x, scale.y, 1}) * Matrix4x4::Translate({-2 * middle.x, -2 * middle.y, 0});
}

}  // namespace

SunShadows::SunShadows() {
    // From the sun, everything is small.
    query.keepsSmallGroups = true;
    // Runs inside list.Find() and reads isDrawingStill and drawnPart, so Draw() sets them first.
    // It holds this, so the object has to stay where it is.
    query.filter = [this](const Renderer& renderer) {
        auto found = casters.find(Ref<const Renderer>(&renderer).Id());
        if (found == casters.end() || found->second.isStill != isDrawingStill) return false;
        // A still caster is needed only if it touches the part being drawn. Moving ones have no
        // current box and all pass.
        return !isDrawingStill || AreaOf(Common(PlaceOf(found->second.box), drawnPart)) > 0;
    };
}

void SunShadows::Update(const EnvironmentSettings& settings, const Camera& camera) {
    static const PropertyId shadowMap("_ShadowMap");
    if (camera.hasShadows) {
        // One map serves all cameras of a frame, so it has what the main one shows.
        Ref<Camera> main = Camera::Main();
        // Cameras with different masks would otherwise make the still picture stale at every turn.
        LookForChanges(main ? main->cullingMask : camera.cullingMask);
        if (sun != SunDirection(settings) || area != settings.area || !map.Get()) {
            PointAtSun(settings);
            isStillStale = true;
        }
        // ChooseParts() has to come first: it also empties the list of changes, which the other
        // order would skip whenever the still picture is stale.
        if (!ChooseParts() || isStillStale) parts = {inside};
        if (!parts.empty()) DrawStill();
        // Renewed parts of the still picture have to reach the map even if nothing moves.
        if (!parts.empty() || isMapStale) DrawMoving();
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
    // Counts calls and not frames, as several cameras may look in one frame.
    looks++;
    for (Renderer* renderer : Renderer::Enabled()) {
        if (!renderer->castsShadows || !(layers >> renderer->GetSceneObject()->Layer() & 1)) continue;
        count++;
        Ref<Mesh> mesh = renderer->DrawnMesh();
        // Changing its form is moving, too.
        unsigned version = renderer->GetTransform()->Version() + (mesh ? mesh->Version() : 0);
        auto [place, isNew] = casters.try_emplace(Ref<Renderer>(renderer).Id());
        Caster& caster = place->second;
        if (isNew) caster.renderer = renderer;
        caster.seenIn = looks;
        // Another mesh does not count as moving: a still caster stays still, and both its old and
        // its new box are drawn again.
        bool isOther = std::exchange(caster.mesh, mesh.Id()) != mesh.Id();
        bool hasMoved = std::exchange(caster.version, version) != version && !isNew && !isOther;
        // With the last move in frame 100, a caster is at rest from frame 191 on. A new one starts
        // out still and goes straight into the kept picture.
        bool isAtRest = caster.isStill || frame - caster.movedIn > restingFrames;
        if (!isNew && !isOther && !hasMoved && caster.isStill == isAtRest) continue;
        // The old box is noted before it is overwritten, so that the shadow there is cleared. A
        // new caster has none yet.
        if (caster.isStill && !isNew) changed.push_back(caster.box);
        if (hasMoved) caster.movedIn = frame;
        caster.isStill = isAtRest && !hasMoved;
        if (caster.isStill)
            changed.push_back(caster.box = renderer->WorldBounds());
        else
            isMapStale = true;
    }
    // Each caster counted has an entry, so equal numbers mean that none is gone.
    if (count == casters.size()) return;
    // What was not seen this time was disabled, has changed its layer or casts no shadow any more.
    // Its shadow has to go from the picture that holds it.
    std::erase_if(casters, [&](const auto& entry) {
        const Caster& caster = entry.second;
        if (caster.seenIn == looks) return false;
        if (caster.isStill)
            changed.push_back(caster.box);
        else
            isMapStale = true;
        return true;
    });
}

bool SunShadows::ChooseParts() {
    // Two trains, their station and whoever waits there; not a new scene.
    constexpr std::size_t most = 300;
    parts.clear();
    bool isLittle = changed.size() <= most;
    if (isLittle)
        for (const Bounds& box : changed) {
            Rect part = Common(PlaceOf(box), inside);
            if (AreaOf(part) == 0) continue;
            // Joins the new part with each one it overlaps. The joined part is larger and may now
            // touch parts already passed, so the search starts over. On one row, 8 to 22 joins 0
            // to 10 into 0 to 22, and then 20 to 30 into 0 to 30.
            for (std::size_t i = 0; i < parts.size();) {
                if (AreaOf(Common(parts[i], part)) == 0) {
                    i++;
                    continue;
                }
                part = Around(parts[i], part);
                parts.erase(parts.begin() + std::ptrdiff_t(i));
                i = 0;
            }
            parts.push_back(part);
        }
    changed.clear();
    float area = 0;
    for (const Rect& part : parts) area += AreaOf(part);
    // When this is false, the parts may be incomplete, and Update() replaces them with the whole
    // inside. Without any changes it is true with no parts, and the still picture is left alone.
    return isLittle && area < AreaOf(inside) / 2;
}

void SunShadows::PointAtSun(const EnvironmentSettings& settings) {
    sun = SunDirection(settings);
    area = settings.area;
    // Metres that a shadow moves for each metre of height. No sun is lower than 6 degrees.
    Vector2 slant = Vector2{sun.x, sun.z} / std::max(sun.y, 0.1f);
    // Takes a point to x - slant.x * y, z - slant.y * y and a depth of highest - y. With a slant
    // of 1 along x, something at x = 5 and 3 metres up lands at x = 2, where its shadow meets the
    // ground at height 0.
    query.view.columns[0] = {1, 0, 0, 0};
    query.view.columns[1] = {-slant.x, -slant.y, -1, 0};
    query.view.columns[2] = {0, 1, 0, 0};
    query.view.columns[3] = {0, 0, highest, 1};

    Vector2 min, max;
    for (int axis = 0; axis < 2; axis++) {
        // Widens the map by how far the heights that can be shaded are shifted. A slant of 1 gives
        // -14 to 6, so 184 metres along x become -106 to 98.
        auto [low, high] = std::minmax({-slant[axis] * highestShaded, -slant[axis] * lowest, 0.f});
        min[axis] = low - area[axis] / 2;
        max[axis] = high + area[axis] / 2;
    }
    query.projection = Matrix4x4::Orthographic(min.x, max.x, min.y, max.y, 0, highest - lowest);

    // From -1 to 1 to texels inside the border; a little nearer to the sun, against rounding.
    constexpr float acrossScale = 0.5f - float(border) / width, upScale = 0.5f - float(border) / height;
    // 6 centimetres, as a share of the 56 metres that the depth covers.
    constexpr float bias = 0.06f / (highest - lowest);
    // Applied from right to left. An x of -1 becomes 2 / 3072, the inner edge of the border.
    // PlaceOf() uses this matrix, so it has to be up to date before ChooseParts().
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
    // Relies on there being at least one part, which Update() checks.
    bool isWhole = parts.front() == inside;
    commands.SetName("Still shadows");
    commands.SetRenderTarget({}, kept);
    for (const Rect& part : parts) {
        // Clearing is what removes the shadows of casters that have left; Draw() then puts back
        // every still one that touches the part.
        commands.ClearRenderTarget({.color = false, .area = isWhole ? Rect() : part});
        Draw(true, part);
    }
    if (isWhole) {
        commands.CopyTexture(kept, shown);
        added.clear();
        added.reserve(casters.size());
    } else {
        // Here the map now differs from the still picture, so DrawMoving() has to restore these
        // parts, too.
        std::ranges::copy(parts, std::back_inserter(added));
    }
    Graphics::Execute(commands);
    commands.Clear();
}

void SunShadows::DrawMoving() {
    commands.SetName("Moving shadows");
    commands.SetRenderTarget({}, map.Get());
    Ref<Material> back =
        restore.Require([] { return New<Material>(Shader::TryFind("Zelk/Light/RestoreShadow")); });
    back->SetTexture("_StillShadows", still.Get());
    // Restores the places of the last moving casters before Draw() replaces the list with those of
    // the current ones. Overlaps do no harm, as each copies the same depths.
    for (const Rect& place : added) {
        commands.SetViewport(place);
        commands.Fill(back);
    }
    Draw(false, inside);
    Graphics::Execute(commands);
    commands.Clear();
}

void SunShadows::Draw(bool isStill, Rect part) {
    isDrawingStill = isStill;
    drawnPart = part;
    query.layers = shownLayers;
    list.Find(query);
    if (!isStill) {
        added.clear();
        for (const RenderItem& item : list.Opaque()) added.push_back(PlaceOf(item.renderer->WorldBounds()));
        // No more than they need: phones load and save all of the map that lies in the viewport.
        part = added.empty() ? Rect()
                             : Common(std::accumulate(added.begin(), added.end(), added[0], Around), inside);
        // Nothing that moves falls on the map, so restoring it was enough.
        if (AreaOf(part) == 0) return list.Clear();
    }
    commands.SetViewport(part);
    commands.SetViewProjection(query.view, CutOut(part) * query.projection);
    Ref<Material> whole = shadow.Require([] { return New<Material>(Shader::TryFind("Zelk/Light/Shadow")); });
    for (const RenderItem& item : list.Opaque()) {
        // What is cut out draws its shadow itself.
        const Shader* shader = item.material ? item.material->GetShader().Get() : nullptr;
        // A shader without a shadow pass, or an item without a material, is drawn with the common
        // shadow material and its pass 0.
        int ownPass = shader ? shader->ShadowPass() : -1;
        commands.DrawMesh(item.mesh, item.renderer->DrawnAt(), ownPass < 0 ? whole : item.material,
                          item.subMesh, std::max(ownPass, 0), item.renderer->SharedProperties());
    }
    list.Clear();
}

Rect SunShadows::PlaceOf(const Bounds& box) const {
    Vector3 middle = toTexture.Point(box.center);
    Vector2 place{middle.x * width, middle.y * height}, reach;
    for (int axis = 0; axis < 3; axis++) {
        // A column tells how far one metre along its axis moves a point in the map. Adding up the
        // absolute values covers all corners of the box, and the height counts, too, because of
        // the slant.
        reach.x += std::abs(toTexture.columns[axis].x) * box.extents[axis] * width;
        reach.y += std::abs(toTexture.columns[axis].y) * box.extents[axis] * height;
    }
    // Rounds outward to whole texels, with the 1 added to the far edge: 10.2 to 12.7 becomes 10 to
    // 13. A box beyond the map is clamped to an edge and gets an area of 0.
    auto texel = [](float at, int size) { return std::clamp(std::floor(at), 0.f, float(size)); };
    return Rect::FromCorners({texel(place.x - reach.x, width), texel(place.y - reach.y, height)},
                             {texel(place.x + reach.x + 1, width), texel(place.y + reach.y + 1, height)});
}

}  // namespace Engine::Detail
