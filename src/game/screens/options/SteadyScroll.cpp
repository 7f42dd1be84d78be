#include "game/screens/options/SteadyScroll.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/ScrollView.h"

using namespace Engine;

const Type<SteadyScroll> SteadyScroll::type{
    "SteadyScroll", Component::type, {{"speed", &SteadyScroll::speed}}};

void SteadyScroll::OnPointerDown(PointerEvent&) { fingers++; }

void SteadyScroll::OnPointerUp(PointerEvent&) { fingers = std::max(fingers - 1, 0); }

void SteadyScroll::OnUpdate() {
    auto& view = GetSceneObject()->GetComponent<ScrollView>();
    float hidden = view.Content()->Size().y - view.Viewport().Size().y;
    if (hidden <= 0 || fingers > 0 || view.IsDragging() || view.Velocity() != Vector2()) return;
    Vector2 position = view.NormalizedPosition();
    position.y = std::max(position.y - speed * Time::UnscaledDelta() / hidden, 0.f);
    view.SetNormalizedPosition(position);
}
