/*
 * Each frame turns the vertical value of an input action into a change of the normalized position
 * of the scroll view on the same object.
 */
#include "zelk/ui/lists/StickScroll.h"

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"

namespace Zelk {

const Type<StickScroll> StickScroll::type{"Zelk::StickScroll", Component::type};

void StickScroll::OnUpdate() {
    auto& view = GetSceneObject()->GetComponent<ScrollView>();
    if (!view.IsEnabled() || !view.Content()) return;
    float hidden = view.Content()->Size().y - view.Viewport().Size().y;
    if (hidden <= 0) return;
    if (!scroll)
        scroll = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(
            "Move", "スクロール", InputMonitor::Instance()->CurrentActiveTypeRaw(),
            InputActionWithHelp::ControllType::Both);
    constexpr float perSecond = 1400;
    float way = scroll->ReadValue2().y * perSecond * Time::UnscaledDelta();
    if (way == 0) return;
    Vector2 position = view.NormalizedPosition();
    // The normalized position runs from 0 to 1 over the hidden length, hence the division: with
    // 700 hidden, a full push crosses it in half a second.
    position.y = Clamp01(position.y + way / hidden);
    view.SetNormalizedPosition(position);
}

}  // namespace Zelk
