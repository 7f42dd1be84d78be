/*
 * Works through a saved list once, when the component is created: each enabled entry becomes an
 * inactive copy, which is renamed if need be and handed to a scene. The type tables above the
 * method name the fields for the engine.
 */
#include "zelk/core/objects/TemplateInstantiater.h"

#include "engine/scene/Scene.h"
#include "zelk/core/objects/InactiveGameObject.h"

namespace Zelk {

const Type<TemplateInstantiater::Item> TemplateInstantiater::Item::type{
    "Zelk::TemplateInstantiater::Item",
    {{"enabled", &Item::enabled},
     {"template", &Item::templateObject},
     {"name", &Item::name},
     {"dontDestroyOnLoad", &Item::dontDestroyOnLoad}}};
const Type<TemplateInstantiater> TemplateInstantiater::type{
    "Zelk::TemplateInstantiater",
    Component::type,
    {{"requiredObjects", &TemplateInstantiater::requiredObjects}}};

void TemplateInstantiater::OnCreate() {
    for (const Item& item : requiredObjects) {
        if (!item.enabled) continue;
        // Its callbacks run when it has its name and its place.
        Ref<SceneObject> copy = InactiveGameObject::InstantiateDeactivated(item.templateObject);
        if (!item.name.empty()) copy->SetName(item.name);
        (item.dontDestroyOnLoad ? Scenes::Persistent() : GetSceneObject()->GetScene())->Take(copy);
    }
    // Reached even when the list is empty or every entry is disabled, so the object goes in any
    // case. The copies stay, since each was given to a scene of its own accord and not placed
    // below this object.
    Destroy(GetSceneObject());
}

}  // namespace Zelk
