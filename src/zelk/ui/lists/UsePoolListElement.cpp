#include "zelk/ui/lists/UsePoolListElement.h"

#include "engine/scene/RectTransform.h"

namespace Zelk {

const Type<UsePoolListElement> UsePoolListElement::type{
    "Zelk::UsePoolListElement", UiComponent::type, {{"pool", &UsePoolListElement::pool}}};

namespace {

/// What the template itself says about its size; null when it says nothing.
const LayoutItem* ItemOf(const Ref<GameObjectPool>& pool) {
    const LayoutItem* item = nullptr;
    if (pool && pool->Key())
        pool->Key()->ForEachComponent<LayoutItem>(
            [&](const LayoutItem& each) { item = item ? item : &each; });
    return item;
}

}  // namespace

Ref<UsePoolListElement> UsePoolListElement::AddToContent(const Ref<GameObjectPool>& pool,
                                                         const Ref<Transform>& parent) {
    Ref<SceneObject> object = SceneObject::CreateRect(pool->Key()->Name(), parent);
    if (auto* original = dynamic_cast<RectTransform*>(pool->Key()->GetTransform().Get()))
        static_cast<RectTransform&>(*object->GetTransform()).SetSizeDelta(original->Size());
    auto element = object->AddComponent<UsePoolListElement>();
    element->SetPool(pool);
    return element;
}

Ref<SceneObject> UsePoolListElement::Copy() const { return gobj ? gobj->GetSceneObject() : nullptr; }

void UsePoolListElement::SetVisible(bool visible) {
    if (!visible) {
        if (gobj) gobj->Return();
        gobj = nullptr;
        return;
    }
    if (gobj || !pool) return;
    gobj = pool->Rent(GetTransform(), false);
    if (!gobj) return;
    const Ref<Transform>& copy = gobj->GetTransform();
    copy->SetLocalPose({}, {});
    copy->SetLocalScale(Vector3::One());
}

SizeWish UsePoolListElement::Wish(Axis axis) const {
    if (const LayoutItem* item = ItemOf(pool)) return item->Wish(axis);
    auto* original =
        pool && pool->Key() ? dynamic_cast<RectTransform*>(pool->Key()->GetTransform().Get()) : nullptr;
    if (!original) return {};
    float size = original->Size()[int(axis)];
    return {size, size};
}

int UsePoolListElement::LayoutPriority() const {
    const LayoutItem* item = ItemOf(pool);
    return item ? item->LayoutPriority() : 1;
}

}  // namespace Zelk
