#pragma once

#include "engine/base/Enumeration.h"
#include "zelk/app/scenes/SceneTransitionManager.h"

namespace Zelk {

/// A way to another scene, for a button to take:
///
///     GotoPuzzleButton:
///       +ChangeSceneAction: {kind: Push, nextScene: SelectPuzzle}
///       +Button: {onClick: GotoPuzzleButton.ChangeSceneAction.Execute}
class ChangeSceneAction final : public Component {
public:
    static const Type<ChangeSceneAction> type;
    enum class Kind { Replace, Push, Pop, Reload };

    /// Does nothing while another change is on its way.
    void Execute();

private:
    friend class SceneTransitionManager;

    // Saved.
    Kind kind = Kind::Replace;
    std::string nextScene;
    std::string transitionName;
    ParameterDictionary parameters;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ChangeSceneAction::Kind>
    Engine::enumerationNames<Zelk::ChangeSceneAction::Kind>{
        {{"Replace", Zelk::ChangeSceneAction::Kind::Replace},
         {"Push", Zelk::ChangeSceneAction::Kind::Push},
         {"Pop", Zelk::ChangeSceneAction::Kind::Pop},
         {"Reload", Zelk::ChangeSceneAction::Kind::Reload}}};
