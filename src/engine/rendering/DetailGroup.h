#pragma once

#include <vector>

#include "engine/rendering/Renderer.h"

namespace Engine {

/// One stage of a DetailGroup.
struct DetailLevel {
    static const Type<DetailLevel> type;
    /// The least share of the picture's height that the group takes up at this level.
    float height = 0;
    /// In so large a part of the level, towards its far end, the next one is drawn as well: neither appears
    /// out of nothing.
    float fadeWidth = 0;
    std::vector<Ref<Renderer>> renderers;
};

/// Shows other renderers the farther away the object is, and none at last. For more than the near and the far
/// mesh that each MeshRenderer has by itself.
///
///     Tower:
///       +DetailGroup: {size: 12, levels: [{height: 0.3, renderers: [Carved]}, {height: 0.02, renderers:
///       [Plain]}]}
class DetailGroup final : public Component {
public:
    static const Type<DetailGroup> type;

    /// The nearest one first.
    const std::vector<DetailLevel>& Levels() const { return levels; }
    void SetLevels(std::vector<DetailLevel> newLevels);

    /// Whether the renderer is seen from a distance at which one metre fills that share of the picture's
    /// height. The last level may stay when the group is too small for it.
    bool Shows(const Renderer& renderer, float metre, bool staysWhenSmall = false) const;

    /// Metres from the bottom to the top, before the object is scaled. Saved.
    float size = 1;
    /// One of the levels, whatever the distance, or -1.
    int forcedLevel = -1;

private:
    void OnEnable() override { Claim(this); }
    void OnDisable() override { Claim(nullptr); }
    void Claim(const Ref<DetailGroup>& group);

    std::vector<DetailLevel> levels;  // Saved.
};

}  // namespace Engine
