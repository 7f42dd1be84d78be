/*
 * Sets up a canvas from its place and keeps what is put on it in the order of priorities.
 * InitializeCanvas comes first, as children take over the layer that it sets. AddChild puts an
 * object either directly on the canvas or into a group that is shared by its priority; both ways
 * lead through AddDirectly, which sorts the canvas's children again.
 */
#include "zelk/ui/layers/CanvasManagerBase.h"

#include "engine/scene/Layers.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasScaler.h"
#include "zelk/core/objects/DontDestroyDefaultRoot.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/layers/SafeAreaStyles.h"
#include "zelk/ui/layers/ScreenSpaceCameraCanvas.h"
#include "zelk/ui/layers/UIScreenOverlayHiddenManager.h"

namespace Zelk {
namespace {

Ref<SceneObject> Make(std::string_view name, const Function<Ref<SceneObject>()>& generate,
                      const Ref<SceneObject>& parent) {
    // A generator has to return an object, since it is used at once; without one an empty
    // rectangle is made.
    Ref<SceneObject> object = generate ? generate() : SceneObject::CreateRect(name, parent->GetTransform());
    object->RequireRect();
    AddChild(parent, object, name);
    object->SetLayer(parent->Layer());
    return object;
}

}  // namespace

const Type<CanvasManagerBasePriorityItem> CanvasManagerBasePriorityItem::type{
    "Zelk::CanvasManagerBasePriorityItem",
    Component::type,
    {{"priority", &CanvasManagerBasePriorityItem::priority}}};
const Type<CanvasLayer> CanvasLayer::type{"Zelk::CanvasLayer", Component::type};

// Order 0 gives 32767 and 10 gives 32757, so larger orders sort lower. Negative ones count up from
// the bottom: -1 gives -32767 and -10 gives -32758.
int CanvasLayer::SortingOrderOf(int order) { return (order < 0 ? -32768 : 32767) - order; }

Ref<SceneObject> CanvasLayer::CreateHome(std::string_view name) {
    return SceneObject::CreateRect(name, DontDestroyDefaultRoot::Instance()->GetTransform());
}

void CanvasLayer::InitializeCanvas(const CanvasPlace& newPlace) {
    place = newPlace;
    // Layer 0 when there is none of this name.
    GetSceneObject()->SetLayer(std::max(Layers::TryFind("UI"), 0));
    canvas = RequireComponent<Canvas>(this);
    canvas->SetMode(place.mode);
    canvas->SetSortingOrder(SortingOrderOf(place.order));
    // UISimpleImageBase keeps size, palette and panel in uv1.
    canvas->SetExtraChannels(Canvas::Uv1);
    RequireComponent<CanvasScaler>(this);
    if (place.staysVisible) RequireComponent<NoUIScreenOverlayHidden>(this);
    canvas->FitToScreen();  // What is put there now finds it as large as it will be.
    OnLateUpdate();
}

void CanvasLayer::OnLateUpdate() {
    if (place.mode == CanvasMode::Camera) ScreenSpaceCameraCanvas::SetCanvas(canvas, place.order);
}

float CanvasLayer::ScaleFactor() const { return GetTransform()->LocalScale().z; }

Ref<SceneObject> CanvasLayer::AddChild(std::string_view name, MatchParent matchParent, int priority,
                                       std::string_view priorityName, const Generator& generate) {
    bool isSafe = matchParent == MatchParent::MatchSafeAreaParentChild;
    if (!isSafe && matchParent != MatchParent::MatchParentChild)
        return AddDirectly(name, matchParent, priority, generate);

    // The first child of a priority makes the group, and so decides its name and whether it keeps
    // to the safe area. Sort orders the groups, not what lies in them.
    Ref<SceneObject>& group = groups[priority];
    if (!group)
        group =
            AddDirectly(priorityName, isSafe ? MatchParent::MatchSafeAreaParent : MatchParent::MatchParent,
                        priority, nullptr);
    return Make(name, generate, group);
}

Ref<SceneObject> CanvasLayer::AddDirectly(std::string_view name, MatchParent matchParent, int priority,
                                          const Generator& generate) {
    Ref<SceneObject> child = Make(name, generate, GetSceneObject());
    RequireComponent<CanvasManagerBasePriorityItem>(child)->priority = priority;
    // The sort is stable, so starting at the front puts the new child before older ones of its
    // priority: with A of 1 and B of 2, a new C of 2 gives A, C, B.
    child->GetTransform()->SetSiblingIndex(0);
    Sort();
    if (matchParent == MatchParent::MatchSafeAreaParent)
        RequireComponent<MatchParentBoundSafeAreaStyle>(child);
    else if (matchParent == MatchParent::MatchParent)
        Zelk::MatchParent(RequireComponent<RectTransform>(child));
    return child;
}

void CanvasLayer::Sort() {
    std::vector<Ref<CanvasManagerBasePriorityItem>> items;
    for (const Ref<SceneObject>& child : ChildrenListPool(this))
        if (auto item = child->TryGetComponent<CanvasManagerBasePriorityItem>()) items.push_back(item);
    std::ranges::stable_sort(items, {}, [](const auto& item) { return item->priority; });
    // Moving each to the end in turn leaves them in sorted order, after all children that have no
    // priority.
    for (const auto& item : items) item->GetTransform()->SetAsLastSibling();
}

}  // namespace Zelk
