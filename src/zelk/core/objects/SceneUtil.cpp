#include "zelk/core/objects/SceneUtil.h"

#include "engine/scene/Scene.h"
#include "zelk/core/numbers/HashExt.h"

namespace Zelk::SceneUtil {

int SceneUniqueSeed() {
    int seed = 0;
    for (const Ref<Scene>& scene : Scenes::Loaded()) seed ^= HashExt::GetSimpleHashCode(scene->Name());
    return seed;
}

Xor128 SceneUnique() { return Xor128(SceneUniqueSeed()); }

}  // namespace Zelk::SceneUtil
