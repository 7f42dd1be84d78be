/*
 * XORs the name hashes of the loaded scenes into a seed; no scenes give 0, and two equal names
 * cancel out.
 */
#include "core/objects/SceneUtil.h"

#include "core/numbers/HashExt.h"
#include "engine/scene/Scene.h"

namespace Zelk::SceneUtil {

int SceneUniqueSeed() {
    int seed = 0;
    for (const Ref<Scene>& scene : Scenes::Loaded()) seed ^= HashExt::GetSimpleHashCode(scene->Name());
    return seed;
}

Xor128 SceneUnique() { return Xor128(SceneUniqueSeed()); }

}  // namespace Zelk::SceneUtil
