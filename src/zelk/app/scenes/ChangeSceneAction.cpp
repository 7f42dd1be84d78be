#include "zelk/app/scenes/ChangeSceneAction.h"

#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<ChangeSceneAction> ChangeSceneAction::type{
    "Zelk::ChangeSceneAction",
    Component::type,
    {{"kind", &ChangeSceneAction::kind},
     {"nextScene", &ChangeSceneAction::nextScene, ScenePath{}},
     {"transitionName", &ChangeSceneAction::transitionName},
     {"parameters", &ChangeSceneAction::parameters},
     {"Execute", &ChangeSceneAction::Execute}}};

void ChangeSceneAction::Execute() { SceneTransitionManager::Instance()->Execute(*this); }

}  // namespace Zelk
