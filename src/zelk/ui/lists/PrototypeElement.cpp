/*
 * Sorts a list's pattern from its entries by the component's flag; a child without that component
 * counts as an entry. Destruction walks a filtered list gathered beforehand, so removing children
 * does not disturb the loop.
 */
#include "zelk/ui/lists/PrototypeElement.h"

namespace Zelk {

const Type<PrototypeElement> PrototypeElement::type{
    "Zelk::PrototypeElement", Component::type, {{"IsPrototype", &PrototypeElement::isPrototype}}};

bool IsPrototypeElement(const ObjectOrComponent& object) {
    Ref<PrototypeElement> element = object->TryGetComponent<PrototypeElement>();
    return element && element->IsPrototype();
}

ObjectList GetChildrenWithoutPrototypeElement(const ObjectOrComponent& object) {
    ObjectList children = ChildrenListPool(object);
    std::erase_if(*children, IsPrototypeElement);
    return children;
}

void DestroyChildrenWithoutPrototypeElement(const ObjectOrComponent& object) {
    for (const Ref<SceneObject>& child : GetChildrenWithoutPrototypeElement(object)) DestroyNow(child);
}

}  // namespace Zelk
