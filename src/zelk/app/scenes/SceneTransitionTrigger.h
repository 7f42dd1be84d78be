#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Has every transition of the screen wait until it has put its things away.
class SceneTransitionTrigger : public Component {
public:
    static const Type<SceneTransitionTrigger> type;
    virtual Task<> OnSceneChange() { co_return; }
};

}  // namespace Zelk
