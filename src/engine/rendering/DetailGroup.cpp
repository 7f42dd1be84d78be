/*
 * Decides which renderers of a group are drawn, by the share of the picture's height that the
 * group takes up. Claim writes the group into its renderers, or takes it out, when the levels
 * change or the component is switched on or off. Shows then answers for one renderer at a time and
 * relies on levels sorted by falling height.
 */
#include "engine/rendering/DetailGroup.h"

#include <algorithm>

#include "engine/scene/Transform.h"

namespace Engine {

const Type<DetailLevel> DetailLevel::type{"DetailLevel",
                                          {{"height", &DetailLevel::height},
                                           {"fadeWidth", &DetailLevel::fadeWidth},
                                           {"renderers", &DetailLevel::renderers}}};
const Type<DetailGroup> DetailGroup::type{
    "DetailGroup",
    Component::type,
    {{"size", &DetailGroup::size}, {"levels", &DetailGroup::Levels, &DetailGroup::SetLevels}},
    {.onePerObject = true}};

void DetailGroup::SetLevels(std::vector<DetailLevel> newLevels) {
    // Must come before the old list is replaced: a renderer missing from the new one would
    // otherwise keep pointing to this group.
    Claim(nullptr);
    levels = std::move(newLevels);
    if (IsActiveAndEnabled()) Claim(this);
}

void DetailGroup::Claim(const Ref<DetailGroup>& group) {
    for (const DetailLevel& level : levels)
        for (const Ref<Renderer>& renderer : level.renderers)
            if (renderer) renderer->detailGroup = group;
}

bool DetailGroup::Shows(const Renderer& renderer, float metre, bool staysWhenSmall) const {
    auto contains = [&](const DetailLevel& level) {
        return std::ranges::any_of(level.renderers, [&](const auto& each) { return each == &renderer; });
    };
    // A number beyond the end takes the last level: 7 among three levels shows the one at index 2.
    if (forcedLevel >= 0 && !levels.empty())
        return contains(levels[std::min(std::size_t(forcedLevel), levels.size() - 1)]);
    float share = size * GetTransform()->LocalToWorld().LossyScale().y * metre;
    // Lifts the share to the lower limit of the last level, so that the loop finds that level
    // however small the group is.
    if (staysWhenSmall && !levels.empty()) share = std::max(share, levels.back().height);
    float nearEnd = std::numeric_limits<float>::infinity();  // Of the level.
    // With heights 0.3 and 0.02 and a fadeWidth of 0.1, the first level's nearEnd becomes 0.3 +
    // 0.1 * (1 - 0.3) = 0.37, so both are drawn from 0.3 up to 0.37. The first level has no near
    // end; counting it as 1 keeps infinity out of the product.
    for (const DetailLevel& level : levels) {
        if (share >= level.height && share < nearEnd && contains(level)) return true;
        // The next one begins a little earlier than this one ends.
        nearEnd = level.height + level.fadeWidth * (std::min(nearEnd, 1.f) - level.height);
    }
    return false;
}

}  // namespace Engine
