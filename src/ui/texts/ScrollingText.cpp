/*
 * Makes a text as high as it needs to be inside a scroll view and keeps a bar in step with it.
 * Arrange decides whether there is anything to scroll and enables view and bar accordingly.
 * OnUpdate moves the view by input only while it is enabled, and MoveBar follows each movement.
 */
#include "ui/texts/ScrollingText.h"

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "input/gamepad/InputActionWithHelp.h"
#include "scene_objects/FindObjects.h"

namespace Zelk {

const Type<ScrollingText> ScrollingText::type{"Zelk::ScrollingText", UiComponent::type};

void ScrollingText::OnCreate() {
    view = GetSceneObject()->TryGetComponentInParents<ScrollView>(true);
    bar = Find<RectTransform>(view, "%Bar");
    view->SetContent(&GetRect());
    view->OnMoved().Subscribe(this, [this](Vector2) { MoveBar(); });
}

void ScrollingText::Arrange(Axis axis) {
    // The height depends on the width, so only the vertical pass has work to do.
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
    // With 200 of 800 visible the share is 0.25, and at position 1 the bar spans 0.75 to 1. The
    // clamp keeps it in its track when the view is pulled past an end.
    float start = (1 - share) * Clamp01(view->NormalizedPosition().y);
    bar->SetAnchorMin({1, start});
    bar->SetAnchorMax({1, start + share});
}

void ScrollingText::OnUpdate() {
    if (!view || !view->IsEnabled()) return;
    // Made when first needed, so a text that fits adds no input action.
    if (!scroll)
        scroll = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(
            "Move", "スクロール", InputMonitor::Instance()->CurrentActiveTypeRaw(),
            InputActionWithHelp::ControllType::Both);
    constexpr float perSecond = 1400;
    float way = scroll->ReadValue2().y * perSecond * Time::UnscaledDelta();
    if (way == 0) return;
    Vector2 position = view->NormalizedPosition();
    // Turns pixels into a share of the hidden height: 60 pixels with 600 hidden are 0.1. Arrange
    // enables the view only if more than 1 is hidden, which keeps the divisor above zero.
    position.y = Clamp01(position.y + way / (GetRect().Size().y - view->Viewport().Size().y));
    view->SetNormalizedPosition(position);
}

}  // namespace Zelk
