#pragma once

#include <string>
#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/Fwd.h"

/// A catalogue of what the player can put onto the layout: structures, or cars of trains. Things are known by
/// the ids of their master rows, and categories by their names in the player's language.
class IPartsList {
public:
    virtual ~IPartsList() = default;

    /// A new one, which belongs to the caller. Fails when there is no such id.
    virtual Engine::Task<Engine::Ref<Engine::SceneObject>> Instatiate(int id) = 0;

    /// The text on its cell.
    virtual std::string GetName(int id) const = 0;
    virtual std::string GetCategory(int id) const = 0;
    virtual std::string GetInformation(int id) const = 0;
    /// Below 0 when it has no cost.
    virtual int GetCost(int id) const = 0;

    // In the order in which they are shown.
    virtual std::vector<int> GetList() const = 0;
    virtual std::vector<std::string> GetCategories() const = 0;
};
