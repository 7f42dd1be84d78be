#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// In a scene that needs others beside it: brings them when it is started by itself, as with `--scene`. The
/// game loads them all together, and then this does nothing; nor beside another screen, which shows the scene
/// as it is.
///
///     Kit: {+RequireScenes: {scenes: "@PuzzleSceneBase"}}
class RequireScenes final : public Component {
public:
    static const Type<RequireScenes> type;

private:
    void OnCreate() override;

    std::string scenes;  // Saved. A list as for SceneLoader, of which none takes the place of this one.
};

}  // namespace Zelk
