/*
 * Fills a list with copies of a pattern: InitializeBinded prepares the container, Clear empties it
 * and AddItem puts one more copy in.
 */
#include "front_end/elements/RepeatElement.h"

using namespace Zelk;

const Type<RepeatElement> RepeatElement::type{"RepeatElement",
                                              Component::type,
                                              {{"Content", &RepeatElement::Content, Bind{"%Content"}},
                                               {"Item", &RepeatElement::Item, Bind{"%Item"}},
                                               {"InitializeBinded", &RepeatElement::InitializeBinded}}};

void RepeatElement::InitializeBinded() {
    // A pattern that stands elsewhere is moved into Content before the container is cleared of its
    // other children.
    if (Parent(Item) != Content) Item->GetTransform()->SetParent(Content->GetTransform(), false);
    Clear();
}

void RepeatElement::Clear() { DestroyChildrenWithoutPrototypeElement(Content); }

Ref<PrototypeElement> RepeatElement::AddItem() { return InstantiatePrototype(Item, Content); }
