/*
 * Turns the components registered under a key into a list of their objects, on request limited to
 * one part of the hierarchy.
 */
#include "zelk/scene_objects/ids/Id.h"

namespace Zelk {

const Type<Id> Id::type{"Zelk::Id", ManagedQuorvel<std::string, Id, IdManager>::type};
const Type<IdManager> IdManager::type{"Zelk::IdManager",
                                      ManagedQuorvelManager<std::string, Id, IdManager>::type};

ObjectList Id::ObjectsWith(const std::string& key, const Transform* above) {
    ObjectList objects = ListPool<Ref<SceneObject>>::Rent();
    const Ref<IdManager>& manager = IdManager::Instance();
    // Without a manager the list is empty, not null, so callers can convert it.
    if (!manager) return objects;
    for (const Ref<Id>& id : manager->GetValues(key))
        if (!above || id->GetTransform()->IsChildOf(*above)) objects->push_back(id->GetSceneObject());
    return objects;
}

}  // namespace Zelk
