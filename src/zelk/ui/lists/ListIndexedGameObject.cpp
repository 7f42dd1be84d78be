/*
 * Keeps a list index on an object in a ListIndexedGameObject component. All three functions go
 * through RequireComponent, so even reading gives an object the component, with index -1.
 */
#include "zelk/ui/lists/ListIndexedGameObject.h"

#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<ListIndexedGameObject> ListIndexedGameObject::type{"Zelk::ListIndexedGameObject", Component::type};

int GetListIndex(const ObjectOrComponent& object) {
    return RequireComponent<ListIndexedGameObject>(object)->index;
}

void SetListIndex(const ObjectOrComponent& object, int index) {
    RequireComponent<ListIndexedGameObject>(object)->index = index;
}

// Tells a list whether an entry needs new content: with -1 stored, index 3 returns true, and a
// second call with 3 returns false. With `force` it returns true for the same index too.
bool CheckListIndex(const ObjectOrComponent& object, int index, bool force) {
    int& stored = RequireComponent<ListIndexedGameObject>(object)->index;
    if (!force && stored == index) return false;
    stored = index;
    return true;
}

}  // namespace Zelk
