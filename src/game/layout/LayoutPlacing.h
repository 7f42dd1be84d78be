#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/math/Shapes.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Fwd.h"
#include "game/layout/Fwd.h"

/// How things are found on the layout, and how they come to stand on it. LayoutMode has these functions.
struct LayoutPlacing {
    /// The structure that the player means by that ray. One that he sees up to a finger's width beside it
    /// counts, too, and a train in front of it does not. With a target, only the target can be found. Null
    /// when there is none.
    static Engine::Ref<PlacedModel> Raycast(Engine::Ray ray,
                                            const Engine::Ref<PlacedModel>& target = nullptr);
    using Models = std::vector<Engine::Ref<PlacedModel>>;
    /// What the ray meets first on the layout, other than trains and what belongs to the model. For a wall it
    /// is the ground before it, with room for all of the model.
    static std::optional<Engine::CastHit> FindPlace(Engine::Ray ray,
                                                    const Engine::Ref<Engine::SceneObject>& model);
    /// The same for all that the ray would meet if nothing was in its way: the place nearest to that point
    /// that is not inside of something.
    static std::optional<Engine::CastHit> FindPlaceNear(Engine::Vector3 point, Engine::Ray ray,
                                                        const Engine::Ref<Engine::SceneObject>& model);
    /// The same for something that cannot stay there, but shall be seen: no roof is above it.
    static std::optional<Engine::Vector3> FindPlaceInSight(Engine::Ray ray,
                                                           const Engine::Ref<Engine::SceneObject>& object);
    /// Those that stand on it, and on each other, from the lowest to the highest. It has to be on the layout
    /// still, like all of them.
    static Models FindRiders(const Engine::Ref<PlacedModel>& model, const Models& all);
    /// Lets it down onto what is below it now.
    static void Land(const Engine::Ref<PlacedModel>& model);
    /// The same for one in the player's hand, which may not fall onto a track: then it comes to stand as near
    /// as it can.
    static void LandBesideTracks(const Engine::Ref<PlacedModel>& model);
    /// The ground below that position, or a little above it.
    static std::optional<Engine::Vector3> CheckGround(Engine::Vector3 position);

    /// Turns it by so many degrees, clockwise from above, and leans it with the ground unless that is steep.
    static void AdjustRotation(const Engine::Ref<Engine::Transform>& transform, float rotation,
                               Engine::Vector3 normal);
    /// Around what is seen of the structure. One without a model is as large as it is for others.
    static Engine::Bounds BoundsOf(const Engine::Ref<Engine::SceneObject>& structure);
    /// All of the structure, but for the cameras that it carries.
    static void SetStructureLayer(const Engine::Ref<Engine::SceneObject>& structure, std::string_view layer);

    /// From now on it stands on the layout.
    static Engine::Ref<PlacedModel> RequirePlacedModel(const Engine::Ref<Engine::SceneObject>& structure);
    /// From now on it follows the player's hand, and minds the tracks.
    static Engine::Ref<PlacedModel> RequirePlacingModel(const Engine::Ref<Engine::SceneObject>& structure,
                                                        bool isOutlined);
};
