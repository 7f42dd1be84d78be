#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/RenderList.h"

namespace Engine::Detail {

/// The sun's shadow map. For each place on the ground it holds the height of what shades it: things are
/// pushed down along the sun's rays and seen from above. So the whole map serves the board, wherever the sun
/// stands, and level ground never shades itself.
///
/// What has not moved for a while is drawn into a picture of its own, which is kept. When something of that
/// sets off, or comes to rest, the picture is drawn again in that place only. The map is a copy of it with
/// everything else added; in each frame, the copy is only renewed where something was added before.
class SunShadows {
public:
    SunShadows();
    /// Shows the map to shaders, up to date, if the camera wants shadows.
    void Update(const EnvironmentSettings& settings, const Camera& camera);

private:
    struct Caster {
        Ref<const Renderer> renderer;  // So that no other gets its id.
        unsigned version = 0;          // Of its pose and its mesh.
        std::size_t mesh = 0;
        std::int64_t movedIn = 0;
        std::int64_t seenIn = 0;
        bool isStill = true;
        Bounds box;  // Of one that is still.
    };

    void LookForChanges(unsigned layers);
    void PointAtSun(const EnvironmentSettings& settings);
    /// From the boxes that have changed; false when it is better to draw everything.
    bool ChooseParts();
    void DrawStill();
    void DrawMoving();
    void Draw(bool isStill, Rect part);
    /// The part of the map, in texels, that a box may shade.
    Rect PlaceOf(const Bounds& box) const;

    // What the pictures show.
    Vector3 sun;
    Vector2 area;
    unsigned shownLayers = 0;
    std::unordered_map<std::size_t, Caster> casters;  // By the renderer's id.
    std::int64_t looks = 0;
    bool isStillStale = true;
    bool isMapStale = true;
    std::vector<Bounds> changed;  // Where still things have come or gone.
    std::vector<Rect> parts;      // The same in the map, without overlaps.

    bool isDrawingStill = false;
    Rect drawnPart;
    RenderQuery query;
    RenderList list;
    CommandBuffer commands;
    Kept<RenderTexture> still, map;
    Kept<Material> shadow, restore;
    Matrix4x4 toTexture;
    std::vector<Rect> added;  // Where the map differs from what is still.
};

}  // namespace Engine::Detail
