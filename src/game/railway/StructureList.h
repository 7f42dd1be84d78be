#pragma once

#include "engine/assets/Assets.h"
#include "game/master_data/Fwd.h"
#include "game/railway/IPartsList.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tokens/ControlToken.h"

/// What can be put onto a layout, by its id in MStructure, in the categories of MStructureCategory. Models
/// are loaded ahead from the start of the game on, so that the palette and saved layouts open quickly.
///
/// A structure whose model cannot be loaded comes as an invisible box.
class StructureList final : public Engine::Object, public IPartsList {
public:
    static const Engine::Type<StructureList> type;
    static const Engine::Ref<StructureList>& Instance() {
        return Zelk::SingletonUtil::Require<StructureList>();
    }
    StructureList();

    Engine::Task<Engine::Ref<Engine::SceneObject>> Instatiate(int id) override;

    /// None: a cell shows the structure itself.
    std::string GetName(int /*id*/) const override { return ""; }
    std::string GetCategory(int id) const override;
    std::string GetInformation(int id) const override;
    int GetCost(int /*id*/) const override { return -1; }
    std::vector<int> GetList() const override;
    std::vector<std::string> GetCategories() const override;

    /// Loads all models ahead, a few at a time, and makes way for structures that are wanted now. Goes on
    /// where an earlier call has stopped.
    Engine::Task<> Loading();
    /// Has Loading end with the models that are on their way.
    void FinishLoading() { finishLoading = true; }
    // While somebody waits for the models, more of each frame goes into loading them.
    void BoostLoading();
    void FinishBoostLoading();

private:
    using Holder = std::shared_ptr<Zelk::IControlToken>;
    using Callback = Engine::Function<void(const Engine::Ref<Engine::SceneObject>& model)>;

    void OnEnd() override;
    /// Null when there is no such structure.
    const MStructure* TryFind(int id) const;
    /// The callback gets the model or what stands in for it, maybe inside the call. It stays loaded until the
    /// holder is disposed.
    Holder Load(const MStructure& structure, Callback callback);

    std::vector<const MStructure*> structures;
    Engine::Ref<Engine::SceneObject> dummy;

    /// The last one is the next.
    std::vector<const MStructure*> preloadingStructures;
    std::vector<Holder> chached;  // Of the models that were loaded ahead.
    int loadingCount = 0;         // Of those that are wanted now.
    bool finishLoading = false;
    bool finish = false;
    std::shared_ptr<Zelk::ControlToken<Engine::LoadingPriority>> boost;
};
