#pragma once

#include "zelk/app/scenes/SceneSet.h"

namespace Zelk {

/// The scenes that stay when others are replaced. The next scene then comes beside them. Whoever goes to one
/// of them finds it as he left it.
class SceneDontUnloadManager final : public Object, public SceneSet {
public:
    static const Type<SceneDontUnloadManager> type;
    static const Ref<SceneDontUnloadManager>& Instance();
};

}  // namespace Zelk
