#include "zelk/ui/lists/WindowPanel.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

namespace Zelk {

class WindowPanel::WindowPanelDraggable final : public UiComponent, public DragHandler {
public:
    static const Type<WindowPanelDraggable> type;

    void SetPanel(WindowPanel* newPanel) { panel = newPanel; }
    void OnBeginDrag(PointerEvent& event) override { isDragging = TryFind(event, offset); }
    void OnDrag(PointerEvent& event) override {
        Vector2 point;
        if (!isDragging || !TryFind(event, point) || !panel->isExpanded) return;
        panel->sequence.Complete();  // It may still be opening.
        panel->Move(point - offset);
        offset = point;
    }

private:
    bool TryFind(const PointerEvent& event, Vector2& point) const {
        auto* parent =
            panel ? dynamic_cast<const RectTransform*>(panel->GetTransform()->Parent().Get()) : nullptr;
        return parent && TryScreenToLocal(*parent, event.position, event.pressCamera, point);
    }

    Ref<WindowPanel> panel;
    Vector2 offset;  // Where the finger was.
    bool isDragging = false;
};

const Type<WindowPanel::WindowPanelDraggable> WindowPanel::WindowPanelDraggable::type{
    "Zelk::WindowPanelDraggable", UiComponent::type};
const Type<WPanelSettings> WPanelSettings::type{
    "Zelk::WPanelSettings",
    SavedRecord::type,
    {{"expand", &WPanelSettings::expand}, {"floating", &WPanelSettings::floating}}};
const Type<WindowPanel> WindowPanel::type{"Zelk::WindowPanel",
                                          UiComponent::type,
                                          {{"saveDataKey", &WindowPanel::saveDataKey},
                                           {"expand", &WindowPanel::expand},
                                           {"draggable", &WindowPanel::draggable},
                                           {"button", &WindowPanel::button},
                                           {"view", &WindowPanel::view},
                                           {"shadow", &WindowPanel::shadow}}};

namespace {

constexpr float seconds = 0.25f;

struct Corner {
    Vector2 side;
    float angle;
};
/// Of the button, by Expand.
constexpr Corner corners[] = {{{0, 0}, 0}, {{1, -1}, 90}, {{1, 1}, 180}, {{-1, -1}, 0}, {{-1, 1}, 270}};

}  // namespace

WindowPanel::Expand WindowPanel::CalcInverse(Expand corner) {
    return corner == Expand::None ? corner : Expand(5 - int(corner));
}

Quaternion WindowPanel::CalcRot(Expand corner) {
    return Quaternion::Euler({0, 0, corners[std::size_t(corner)].angle});
}

Vector2 WindowPanel::CalcPos(Expand corner) const {
    return corners[std::size_t(corner)].side * (GetRect().Size() / 2 - Vector2{20, 20});
}

bool WindowPanel::IsOpen() const { return view && view->IsActive(); }

void WindowPanel::OnStart() {
    if (shadow) shadow->SetActive(false);
    if (draggable) RequireComponent<WindowPanelDraggable>(view)->SetPanel(this);
    UISimpleButtonExt::OnClick(button).Subscribe(this, [this] {
        bool opens = !isExpanded;
        if (Ref<WPanelSettings> settings = Settings()) settings->SetExpand(opens);
        ExpandPanel(opens);
    });
}

void WindowPanel::OnEnable() {
    Hide();
    closePosition = openPosition = GetRect().AnchoredPosition();
    StartTaskEndingWith(this, [this] { return Appear(); });
}

Task<> WindowPanel::Appear() {
    // Until then layouts may still move it.
    co_await WaitFrames(2);
    if (!IsActiveAndEnabled() || isExpanded) co_return;
    closePosition = openPosition = GetRect().AnchoredPosition();
    if (Ref<WPanelSettings> settings = Settings(); settings && settings->Expand()) ExpandPanel(true);
}

void WindowPanel::Hide() {
    sequence.Kill();
    isExpanded = false;
    view->SetActive(false);
    auto& rect = dynamic_cast<RectTransform&>(*button->GetTransform());
    rect.SetAnchoredPosition(CalcPos(CalcInverse(expand)));
    rect.SetLocalRotation(CalcRot(CalcInverse(expand)));
}

void WindowPanel::ExpandPanel(bool open) {
    if (open == isExpanded) return;
    isExpanded = open;
    UIAnimUtil::UIAnim(view, open);
    sequence.Kill();
    TweenSequence steps;
    if (open)
        steps.Append(MoveTo(openPosition))
            .Append(MoveButton(CalcPos(expand), Ease::OutCubic))
            .Append(TurnButton(CalcRot(expand)));
    else
        steps.Append(TurnButton(CalcRot(CalcInverse(expand))))
            .Append(MoveButton(CalcPos(CalcInverse(expand)), Ease::InCubic))
            .Append(MoveTo(closePosition));
    sequence = steps.SetUnscaled().EndWith(this);
}

void WindowPanel::FloatPanel() {
    if (!shadow) return;
    bool floats = !shadow->IsActive();
    UIAnimUtil::UIAnim(shadow, floats);
    if (Ref<WPanelSettings> settings = Settings()) settings->SetFloating(floats);
}

void WindowPanel::Move(Vector2 delta) {
    openPosition = GetRect().AnchoredPosition() + delta;
    GetRect().SetAnchoredPosition(openPosition);
}

Tween WindowPanel::MoveTo(Vector2 position) {
    return Tween::To(&GetRect(), &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition,
                     position, seconds)
        .SetEase(Ease::OutCubic);
}

Tween WindowPanel::MoveButton(Vector2 position, Ease ease) const {
    Ref<RectTransform> rect = button->TryGetComponent<RectTransform>();
    return Tween::To(rect, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, position,
                     seconds)
        .SetEase(ease);
}

Tween WindowPanel::TurnButton(Quaternion rotation) const {
    return Tween::To(button->GetTransform(), &Transform::LocalRotation, &Transform::SetLocalRotation,
                     rotation, seconds)
        .SetEase(Ease::OutCubic);
}

}  // namespace Zelk
