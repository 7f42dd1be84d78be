#include "game/common/elements/ScrollElement.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/images/UISimpleImages.h"

using namespace Zelk;

const Type<RemoveNotificator> RemoveNotificator::type{"RemoveNotificator", Component::type};
const Type<ScrollElementBase> ScrollElementBase::type{
    "ScrollElementBase",
    Component::type,
    {{"Content", &ScrollElementBase::Content, Bind{.path = "%Content", .optional = true}},
     {"NothingItem", &ScrollElementBase::NothingItem, Bind{.path = "%NothingItem", .optional = true}},
     {"InitializeBinded", &ScrollElementBase::InitializeBinded}}};

void RemoveNotificator::OnDestroy() {
    if (auto* listener = dynamic_cast<IRemoveNotificatable*>(list.Get())) listener->OnRemove(*this);
}

void ScrollElementBase::InitializeBinded() {
    if (!Content) Content = GetSceneObject();
    Ref<SceneObject> pattern = Pattern()->GetSceneObject();
    if (Parent(pattern) != Content) pattern->GetTransform()->SetParent(Content->GetTransform(), false);
    RequireComponent<PrototypeElement>(pattern);
    pattern->SetActive(false);  // It would hide itself, but not before the next frame.

    scrollRect = GetSceneObject()->TryGetComponent<ScrollView>();
    if (scrollRect) {
        if (&scrollRect->Viewport() == &scrollRect->GetRect())
            for (const char* name : {"%.content", "%Viewport"})
                if (Ref<SceneObject> viewport = TryFind(this, name)) {
                    scrollRect->SetViewport(viewport->TryGetComponent<RectTransform>());
                    break;
                }
        if (!scrollRect->Content()) scrollRect->SetContent(Content->TryGetComponent<RectTransform>());
        const Ref<RectTransform>& rect = scrollRect->Content();
        // A finger may take hold of the gaps, too.
        if (!rect->GetSceneObject()->TryGetComponent<Graphic>()) RequireComponent<RaycastTarget>(rect);
        if (scrollRect->ScrollsVertically()) rect->SetPivot({rect->Pivot().x, 1});  // It grows downward.
    }
    Clear();
}

void ScrollElementBase::Clear(bool showsNothing) {
    nothingView = false;  // Not after each of them.
    for (const Ref<SceneObject>& entry : Entries()) DestroyNow(entry);
    nothingView = showsNothing;
    if (NothingItem) UIAnimUtil::UIAnim(NothingItem, showsNothing, !showsNothing);
    ResetScroll();
}

void ScrollElementBase::ResetScroll() {
    if (!scrollRect || scrollRect->ScrollsVertically()) return;
    if (Ref<RectTransform> rect = Content->TryGetComponent<RectTransform>())
        rect->SetAnchoredPosition({0, rect->AnchoredPosition().y});
    scrollRect->SetVelocity({});
}

void ScrollElementBase::HideNothing() { UIAnimUtil::UIAnimOut(NothingItem); }

void ScrollElementBase::Take(const Ref<SceneObject>& entry) {
    RequireComponent<RemoveNotificator>(entry)->Watch(this);
    ResetScroll();
    nothingView = true;
}

std::vector<Ref<SceneObject>> ScrollElementBase::Entries() const {
    std::vector<Ref<SceneObject>> entries = GetChildrenWithoutPrototypeElement(Content).ToList();
    std::erase(entries, NothingItem);
    return entries;
}

void ScrollElementBase::OnRemove(const RemoveNotificator& entry) {
    if (!nothingView || !NothingItem) return;
    std::vector<Ref<SceneObject>> entries = Entries();
    std::erase(entries, entry.GetSceneObject());
    UIAnimUtil::UIAnim(NothingItem, entries.empty());
}
