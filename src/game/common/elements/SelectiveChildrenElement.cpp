/*
 * Switches an object's direct children, or the "On" part of each, on and off by index. The public
 * methods hand the templates below the part of a child to switch, and a test or an index that
 * picks the children. SetAll goes through the whole list, while SetOne touches a single child.
 */
#include "game/common/elements/SelectiveChildrenElement.h"

#include "zelk/scene_objects/FindObjects.h"

using namespace Zelk;

const Type<SelectiveChildrenElement> SelectiveChildrenElement::type{"SelectiveChildrenElement",
                                                                    Component::type};

namespace {

Ref<SceneObject> Itself(const Ref<SceneObject>& child) { return child; }
Ref<SceneObject> OnOf(const Ref<SceneObject>& child) { return TryFind(child, "%On"); }

/// Those for which the test answers true are shown, the others hidden.
template <class Part, class Test>
void SetAll(const ObjectOrComponent& parent, Part part, Test test) {
    int index = 0;
    for (const Ref<SceneObject>& child : ChildrenListPool(parent)) {
        // The count goes up even for a child without the part, so indices stay those of the
        // children: if child 1 has no "On", child 2 is still tested as 2.
        bool isShown = test(index++);
        if (Ref<SceneObject> found = part(child)) found->SetActive(isShown);
    }
}

template <class Part>
void SetOne(const ObjectOrComponent& parent, Part part, int index, bool on) {
    if (index < 0 || index >= GetChildCount(parent)) return;
    if (Ref<SceneObject> found = part(Child(parent, index))) found->SetActive(on);
}

}  // namespace

void SelectiveChildrenElement::SetLessThen(int count) {
    SetAll(this, Itself, [count](int index) { return index < count; });
}
void SelectiveChildrenElement::SetLessThen_OnOff(int count) {
    SetAll(this, OnOf, [count](int index) { return index < count; });
}
void SelectiveChildrenElement::SetExclusive(int index) {
    SetAll(this, Itself, [index](int each) { return each == index; });
}
void SelectiveChildrenElement::SetExclusive(std::string_view path) {
    // When nothing is found, every child ends up hidden.
    Ref<SceneObject> chosen = TryFind(this, path);
    SetAll(this, Itself, [](int) { return false; });
    if (chosen) chosen->SetActive(true);
}
void SelectiveChildrenElement::SetOn(int index, bool on) { SetOne(this, Itself, index, on); }
void SelectiveChildrenElement::SetOn_OnOff(int index, bool on) { SetOne(this, OnOf, index, on); }
