#pragma once

#include "engine/scene/Instantiate.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

/// The pattern of a list's entries, as it stands in the scene or template: it hides itself, and the list
/// shows copies of it.
///
///     Ref<PrototypeElement> entry = InstantiatePrototype(pattern, content);
class PrototypeElement : public Component {
public:
    static const Type<PrototypeElement> type;

    bool IsPrototype() const { return isPrototype; }
    void SetPrototype(bool isPattern) { isPrototype = isPattern; }

protected:
    void OnStart() override { GetSceneObject()->SetActive(!isPrototype); }

private:
    bool isPrototype = true;  // Saved.
};

/// An entry of its own, which can be seen. Without a parent it stands at the root of the active scene. T is
/// any component of the pattern.
template <std::derived_from<Component> T>
Ref<T> InstantiatePrototype(const Ref<T>& prototype, const ObjectOrComponent& parent = Ref<SceneObject>(),
                            bool inWorldSpace = false) {
    Ref<T> copy = Instantiate(prototype, parent ? parent->GetTransform() : nullptr, inWorldSpace);
    copy->GetSceneObject()->template ForEachComponent<PrototypeElement>(
        [](PrototypeElement& element) { element.SetPrototype(false); });
    copy->GetSceneObject()->SetActive(true);
    return copy;
}
bool IsPrototypeElement(const ObjectOrComponent& object);
/// All entries, without the pattern. At once, since others may take their places.
void DestroyChildrenWithoutPrototypeElement(const ObjectOrComponent& object);
ObjectList GetChildrenWithoutPrototypeElement(const ObjectOrComponent& object);

}  // namespace Zelk
