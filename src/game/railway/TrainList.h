#pragma once

#include "game/master_data/Fwd.h"
#include "game/railway/IPartsList.h"
#include "zelk/core/objects/SingletonUtil.h"

/// The cars that trains are made of, by their ids in MTrain, in the categories of their series. Only those
/// whose model's name begins with "train_" are offered.
///
/// A car whose model cannot be loaded comes as an invisible box, so that its train can run all the same.
class TrainList final : public Engine::Object, public IPartsList {
public:
    static const Engine::Type<TrainList> type;
    static const Engine::Ref<TrainList>& Instance() { return Zelk::SingletonUtil::Require<TrainList>(); }
    TrainList();

    Engine::Task<Engine::Ref<Engine::SceneObject>> Instatiate(int id) override;
    /// Turned around in place: its rear end is what was its front.
    Engine::Task<Engine::Ref<Engine::SceneObject>> InstatiateReversed(int id);

    std::string GetName(int id) const override;
    std::string GetCategory(int id) const override;
    std::string GetInformation(int id) const override;
    int GetCost(int /*id*/) const override { return -1; }
    std::vector<int> GetList() const override;
    std::vector<std::string> GetCategories() const override;

private:
    using Finishing = Engine::Ref<Engine::SceneObject> (*)(const Engine::Ref<Engine::SceneObject>& copy,
                                                           int id);

    void OnEnd() override;
    /// Null when it is not offered.
    const MTrain* TryFind(int id) const;
    /// A copy of the car's model, finished by the function. The model stays loaded as long as the result
    /// lives.
    Engine::Task<Engine::Ref<Engine::SceneObject>> Make(int id, Finishing finish);

    std::vector<const MTrain*> cars;
    Engine::Ref<Engine::SceneObject> dummy;
};
