#pragma once

#include <map>
#include <memory>

#include "engine/base/Task.h"
#include "zelk/save_data/values/ParameterDictionary.h"

/// A change of scene that is prepared first: where to go, what the new scene shall know, and what must be
/// done before. The scene finds its main data in the global parameters, under the key.
///
///     auto changer = std::make_shared<SceneChanger>("LayoutSceneBase:@Layout06_pA", "LayoutMode");
///     changer->StoreMainData(parameters)->PushScene();
class SceneChanger final : public std::enable_shared_from_this<SceneChanger> {
public:
    explicit SceneChanger(std::string_view scene, std::string_view key = {})
        : scene(scene), key(key.empty() ? scene : key) {}

    template <class T>
    std::shared_ptr<SceneChanger> StoreMainData(std::shared_ptr<T> data) {
        pdict->StoreObject(key, std::move(data));
        return shared_from_this();
    }
    enum class ActionId : int {};
    /// Awaited before the scene changes, one after the other. If one fails, the change is given up.
    ActionId SceneChangeAction(Zelk::Function<Engine::Task<>()> action);
    void RemoveSceneChangeAction(ActionId id);
    Engine::Task<> ExecuteSceneChangeAction();

    void PushScene();
    void ReplaceScene();
    /// For the scene that the player is in.
    void SetCurrentSceneParameter();

private:
    Engine::Task<> Change(bool isPush);

    std::string scene;
    std::string key;
    std::shared_ptr<Zelk::ParameterDictionary> pdict = std::make_shared<Zelk::ParameterDictionary>();
    std::map<ActionId, Zelk::Function<Engine::Task<>()>> actions;  // In the order in which they came.
    int nextAction = 0;
};
