/*
 * Turns the fields of a component into one call to the scene transition manager. Execute is
 * registered by name beside the fields, and kind picks the call; nextScene counts only for Replace
 * and Push.
 */
#include "app/scenes/ChangeSceneAction.h"

#include "app/scenes/SceneLoader.h"

namespace Zelk {

const Type<ChangeSceneAction> ChangeSceneAction::type{"Zelk::ChangeSceneAction",
                                                      Component::type,
                                                      {{"kind", &ChangeSceneAction::kind},
                                                       {"nextScene", &ChangeSceneAction::nextScene},
                                                       {"transitionName", &ChangeSceneAction::transitionName},
                                                       {"parameters", &ChangeSceneAction::parameters},
                                                       {"Execute", &ChangeSceneAction::Execute}}};

void ChangeSceneAction::Execute() {
    // A request during loading is dropped, not kept for later.
    if (SceneLoader::IsLoading()) return;
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    // Null stands for no parameters. Otherwise the transition gets a copy of its own, which does
    // not depend on this component.
    auto given = parameters.IsEmpty() ? nullptr : std::make_shared<ParameterDictionary>(parameters);
    switch (kind) {
        case Kind::Replace:
            return manager.ReplaceScene(nextScene, given, transitionName);
        case Kind::Push:
            return manager.PushScene(nextScene, given, transitionName);
        case Kind::Pop:
            return manager.PopScene(given, transitionName);
        // Takes no parameters, so those that are set have no effect here.
        case Kind::Reload:
            return manager.ReloadScene(transitionName);
    }
}

}  // namespace Zelk
