#include "zelk/ui/texts/ScrollingText.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/lists/StickScroll.h"

namespace Zelk {

const Type<ScrollingText> ScrollingText::type{"Zelk::ScrollingText", UiComponent::type};

void ScrollingText::OnCreate() {
    view = GetSceneObject()->TryGetComponentInParents<ScrollView>(true);
    bar = Find<RectTransform>(view, "%Bar");
    view->SetContent(&GetRect());
    RequireComponent<StickScroll>(view);
    view->OnMoved().Subscribe(this, [this](Vector2) { MoveBar(); });
}

void ScrollingText::Arrange(Axis axis) {
    if (axis == Axis::Horizontal || !view) return;
    RectTransform& rect = GetRect();
    float room = view->Viewport().Size().y;
    float height = GetSceneObject()->GetComponent<Text>().PreferredSize({rect.Size().x, room}).y;
    constexpr float next = 1;  // What sticks out no further is not worth a way.
    bool isTooLong = height > room + next;
    if (!isTooLong) height = room;
    if (rect.Size().y != height) rect.SetInsetAndSize(RectTransform::Edge::Top, 0, height);
    view->SetEnabled(isTooLong);
    bar->GetSceneObject()->SetActive(isTooLong);
    MoveBar();
}

void ScrollingText::MoveBar() {
    float share = view->Viewport().Size().y / GetRect().Size().y;
    float start = (1 - share) * Clamp01(view->NormalizedPosition().y);
    bar->SetAnchorMin({1, start});
    bar->SetAnchorMax({1, start + share});
}

}  // namespace Zelk
