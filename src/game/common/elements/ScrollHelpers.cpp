/*
 * Two components for scroll views: a click on one shifts its target's vertical position by a small
 * step, and the other asks for 60 frames a second each time its scroll view reports movement.
 */
#include "game/common/elements/ScrollHelpers.h"

#include "engine/base/Time.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<ScrollButton> ScrollButton::type{
    "ScrollButton", Component::type, {{"target", &ScrollButton::target}, {"factor", &ScrollButton::factor}}};
const Type<MirokUIUtil::ScrollFramerateUpper> MirokUIUtil::ScrollFramerateUpper::type{
    "MirokUIUtil::ScrollFramerateUpper", Component::type};

void ScrollButton::OnCreate() {
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] {
        Vector2 position = target->NormalizedPosition();
        // With a factor of 1 and a frame of 0.02 seconds, a click at 0.5 leads to 0.52; the clamp
        // stops it at 0 and 1.
        position.y = Clamp01(position.y + factor * Time::Delta());
        target->SetNormalizedPosition(position);
    });
}

void MirokUIUtil::ScrollFramerateUpper::OnStart() {
    ExpectComponent<ScrollView>(this)->OnMoved().Subscribe(this, [](Vector2) { OnChangedScrollPosition(); });
}

void MirokUIUtil::ScrollFramerateUpper::OnChangedScrollPosition() {
    FramerateManager::Instance()->OneShotUpper(60);
}
