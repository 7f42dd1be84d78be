/*
 * Finds an active scene object by name or path and looks again only when the kept reference is
 * empty.
 */
#include "zelk/core/lookups/CachedObjects.h"

namespace Zelk {

static Ref<SceneObject> TryFind(std::string_view path) {
    // For "Tower/Bell" nameEnd is 5: "Tower" is compared, and "Bell" is looked up below it.
    std::size_t nameEnd = std::min(path.find('/'), path.size());
    for (const Ref<Transform>& each : Scenes::FindAll<Transform>()) {
        if (each->GetSceneObject()->Name() != path.substr(0, nameEnd)) continue;
        Ref<Transform> found = nameEnd == path.size() ? each : each->TryFindChild(path.substr(nameEnd + 1));
        // An inactive match does not end the search, as a later transform may lead to an active
        // one.
        if (found && found->GetSceneObject()->IsActiveInHierarchy()) return found->GetSceneObject();
    }
    return nullptr;
}

const Ref<SceneObject>& CachedGameObjectFind::Value() {
    if (!value) value = TryFind(path);
    return value;
}

}  // namespace Zelk
