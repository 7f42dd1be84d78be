#include "zelk/input/gamepad/NextSelectable.h"

#include <limits>

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/CursorToSelectable.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

const Type<NextSelectable::Target> NextSelectable::Target::type{
    "Zelk::NextSelectableTarget", {{"GObj", &Target::GObj}, {"Priority", &Target::Priority}}};
const Type<NextSelectable> NextSelectable::type{"Zelk::NextSelectable",
                                                Component::type,
                                                {{"up", &NextSelectable::up},
                                                 {"down", &NextSelectable::down},
                                                 {"left", &NextSelectable::left},
                                                 {"right", &NextSelectable::right},
                                                 {"UD", &NextSelectable::UD},
                                                 {"LR", &NextSelectable::LR},
                                                 {"upAuto", &NextSelectable::upAuto},
                                                 {"downAuto", &NextSelectable::downAuto},
                                                 {"leftAuto", &NextSelectable::leftAuto},
                                                 {"rightAuto", &NextSelectable::rightAuto}}};
const Type<ScrollSelectableItem> ScrollSelectableItem::type{
    "Zelk::ScrollSelectableItem",
    Component::type,
    {{"Horizontal", &ScrollSelectableItem::Horizontal}, {"Vertical", &ScrollSelectableItem::Vertical}}};
const Type<FixedMouseModeSelectable> FixedMouseModeSelectable::type{"Zelk::FixedMouseModeSelectable",
                                                                    Selectable::type};
const Type<FreeMouseModeSelectable> FreeMouseModeSelectable::type{"Zelk::FreeMouseModeSelectable",
                                                                  Selectable::type};

void NextSelectable::Refresh() {
    // By then, what has just come has its place.
    DelayFrames(InputMonitor::Instance(), 2, [] {
        Ref<EventSystem> events = EventSystem::Current();
        Ref<SceneObject> selected = events ? events->Selected() : nullptr;
        if (Ref<NextSelectable> next = selected ? selected->TryGetComponent<NextSelectable>() : nullptr)
            next->Link();
    });
}

void NextSelectable::Clear() {
    for (std::vector<Target>* list : {&up, &down, &left, &right, &UD, &LR}) list->clear();
    SetAllAuto(false);
}

void NextSelectable::Link() {
    Ref<Selectable> own = GetSceneObject()->TryGetComponent<Selectable>();
    if (!own) return;
    Navigation links = own->GetNavigation();
    links.mode = Navigation::Mode::Explicit;
    links.down = FindNearest(links.down, downAuto, down, UD, {0, -1});
    links.up = FindNearest(links.up, upAuto, up, UD, {0, 1});
    links.right = FindNearest(links.right, rightAuto, right, LR, {1, 0});
    links.left = FindNearest(links.left, leftAuto, left, LR, {-1, 0});
    own->SetNavigation(links);
}

Ref<Selectable> NextSelectable::FindNearest(const Ref<Selectable>& present, bool isAuto,
                                            const std::vector<Target>& own, const std::vector<Target>& shared,
                                            Vector2 direction) const {
    Vector2 origin = CursorToSelectable::GetScreenCoordinatesCenter(this);
    Ref<Selectable> best;
    float least = std::numeric_limits<float>::infinity();
    auto consider = [&](Selectable& control) {
        if (control.GetSceneObject() == GetSceneObject() || !control.IsActiveAndEnabled()) return;
        Vector2 way = CursorToSelectable::GetScreenCoordinatesCenter(&control) - origin;
        float distance = Length(way);
        constexpr float ahead = 0.3f;  // Within 72 degrees.
        if (distance >= least || Dot(Normalized(way), direction) < ahead) return;
        least = distance;
        best = &control;
    };
    for (const std::vector<Target>* list : {&own, &shared})
        for (const Target& target : *list)
            if (target.GObj) target.GObj->ForEachComponentInChildren<Selectable>(consider);
    if (isAuto)
        for (Selectable* control : Selectable::Enabled()) consider(*control);
    if (present) consider(*present);
    return best;
}

void ScrollSelectableItem::OnSelect() {
    if (InputMonitor::Instance()->IsGamePadMode()) ScrollIn();
}

void ScrollSelectableItem::ScrollIn() {
    Ref<ScrollView> scroll = GetSceneObject()->TryGetComponentInParents<ScrollView>();
    if (!scroll || !scroll->Content()) return;
    const RectTransform& item = GetSceneObject()->GetComponent<RectTransform>();
    const RectTransform& content = *scroll->Content();
    // Of the item, from the content's lower left corner.
    Vector2 corner =
        (content.WorldToLocal() * item.LocalToWorld()).Point({item.Rect().x, item.Rect().y, 0}).Xy() -
        content.Rect().Min();
    Vector2 view = scroll->Viewport().Size(), room = content.Size() - view;
    Vector2 wanted{corner.x + (item.Size().x - view.x) / 2, corner.y + item.Size().y - view.y};
    constexpr float seconds[] = {0.05f, 0.1f};
    for (int axis : {0, 1}) {
        if (!(axis == 0 ? Horizontal : Vertical) || room[axis] <= 0) continue;
        scrolls[axis].Kill();
        scrolls[axis] = Tween::To([=] { return scroll->NormalizedPosition()[axis]; },
                                  [=](float value) {
                                      Vector2 position = scroll->NormalizedPosition();
                                      position[axis] = value;
                                      scroll->SetNormalizedPosition(position);
                                  },
                                  Clamp01(wanted[axis] / room[axis]), seconds[axis])
                            .SetUnscaled()
                            .EndWith(scroll);
    }
}

void FixedMouseModeSelectable::OnSelect() {
    Selectable::OnSelect();
    InputMonitor::Instance()->BeginVirtualMouseMode(GetSceneObject(), true);
}
void FreeMouseModeSelectable::OnSelect() {
    Selectable::OnSelect();
    InputMonitor::Instance()->BeginVirtualMouseMode(GetSceneObject(), false);
}

}  // namespace Zelk
