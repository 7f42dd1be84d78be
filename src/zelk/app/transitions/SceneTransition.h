#pragma once

#include "zelk/app/transitions/TransitionCanvasParams.h"
#include "zelk/core/objects/ManagedQuorvel.h"

namespace Zelk {

class SceneTransitionManager;

/// A transition of the screen with a name, for as long as its scene is there. Of several with one name, each
/// is chosen as often as its priority says.
class SceneTransition final : public ManagedQuorvel<std::string, SceneTransition, SceneTransitionManager> {
public:
    static const Type<SceneTransition> type;

    // Saved.
    TransitionCanvasParams value;
};

}  // namespace Zelk
