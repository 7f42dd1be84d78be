#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Object.h"
#include "engine/scene/Fwd.h"
#include "game/layout/Fwd.h"
#include "game/railway/Fwd.h"

/// What is on a layout: the structures that the player has placed, and a train for each track. The controller
/// of the layout's scene has one; main thread only.
class LayoutContents {
public:
    /// Cars of a train, without the tail car that it adds by itself.
    static constexpr int MaxCoachNum = 6;
    /// Whether cars with these ids in MTrain make a train: not too many, and all of one series.
    static bool IsValidCoachs(const std::vector<std::int32_t>& coachs);

    /// To be called once, before anything else, when the scene's rails are there. All that comes onto the
    /// layout belongs to that scene.
    void ReadyLayout(const Engine::Ref<Engine::Scene>& layoutScene);
    /// Moves an object that was made for the layout into its scene.
    void SetScene(const Engine::Ref<Engine::SceneObject>& object);

    /// In the order in which they were placed.
    const std::vector<Engine::Ref<PlacedModel>>& PlacedModels() const { return placedList2; }
    /// An id for a structure that the player places.
    std::int64_t TakeUniqueId() { return uniqueIdCounter++; }
    void AddStructure(const Engine::Ref<PlacedModel>& model);
    /// The structure itself stays: it is the caller's to destroy.
    void RemoveStructure(const Engine::Ref<PlacedModel>& model);

    /// By the numbers of their rails, both tracks of a rail one after the other.
    const std::vector<std::shared_ptr<IRail>>& Rails() const { return rails; }
    /// A train without a track and without cars.
    Engine::Ref<TrainController> AddTrainController();
    /// In the order of their tracks, those without cars too.
    std::vector<Engine::Ref<TrainController>> GetTrains() const;
    int CountTrain() const { return int(GetTrains().size()); }
    /// There is a train that has cars.
    bool IsPlacedTrains() const;

    /// Destroys all structures and all cars.
    void AllDelete();

private:
    Engine::Ref<Engine::Scene> scene;
    std::vector<Engine::Ref<PlacedModel>> placedList2;
    std::vector<std::shared_ptr<IRail>> rails;
    std::int64_t uniqueIdCounter = 0;
};
