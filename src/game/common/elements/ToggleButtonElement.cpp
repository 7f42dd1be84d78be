/*
 * Turns a button into a switch: a click and outside callers both go through SetOn, which animates
 * the two looks and, if asked, tells the subscribers.
 */
#include "game/common/elements/ToggleButtonElement.h"

#include "game/common/MirokAudioManager.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnim.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/images/UISimpleImages.h"

using namespace Zelk;

const Type<ToggleButtonElement> ToggleButtonElement::type{
    "ToggleButtonElement",
    FadingButton::type,
    {{"On", &ToggleButtonElement::On, Bind{"%On"}},
     {"Off", &ToggleButtonElement::Off, Bind{.path = "%Off", .optional = true}},
     {"InitializeBinded", &ToggleButtonElement::InitializeBinded}}};

void ToggleButtonElement::Initialize() {
    // On doubles as the sign that the fields are bound: OnStart and SetOn both come here, and
    // whichever is first does the work.
    if (!On) BindProperties(this);
}

void ToggleButtonElement::InitializeBinded() {
    if (!GetSceneObject()->TryGetComponent<Graphic>()) RequireComponent<RaycastTarget>(this);
    RequireComponent<UIAnim>(On);
    On->SetActive(false);
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] {
        MirokAudioManager::Instance()->Play("s_push");
        SetOn(!onFlag, true);
    });
}

void ToggleButtonElement::SetOn(bool on, bool notify) {
    Initialize();
    onFlag = on;
    UIAnimUtil::UIAnim(On, on);
    UIAnimUtil::UIAnim(Off, !on);
    if (IsActiveAndEnabled()) ShowState(State(), false);
    // Told last, when the looks are already set, and even if the state is the same as before.
    if (notify) changed.Push(on);
}
