/*
 * Keeps an object active while the layout's time is in its mask and nobody has hidden it through
 * SetDisplay; both conditions meet in Show.
 */
#include "game/railway/SwitchTimeObject.h"

#include "engine/scene/SceneObject.h"
#include "game/railway/NowTimeSettings.h"

using namespace Engine;

const Type<SwitchTimeObject> SwitchTimeObject::type{
    "SwitchTimeObject", Component::type, {{"showTime", &SwitchTimeObject::showTime}}};

void SwitchTimeObject::OnCreate() { Follow(); }

void SwitchTimeObject::SetDisplay(bool displays) {
    display = displays;
    // An object that was hidden from the beginning has not been created yet.
    Follow();
    // Follow subscribes just once, so without this a later change of display would wait for the
    // next change of time.
    Show(NowTimeSettings::Instance()->Value().Get());
}

void SwitchTimeObject::Follow() {
    // OnCreate and SetDisplay may come in either order; a second subscription would run Show twice
    // per change.
    if (std::exchange(isFollowing, true)) return;
    NowTimeSettings::Instance()->Value().Subscribe(this, [this](LayoutTime time) { Show(time); });
}

void SwitchTimeObject::Show(LayoutTime time) {
    GetSceneObject()->SetActive(display && Contains(showTime, time));
}
