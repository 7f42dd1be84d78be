#include "layout_view/SwitchTimeObject.h"

#include "engine/scene/SceneObject.h"
#include "layout_mode/NowTimeSettings.h"

using namespace Engine;

const Type<SwitchTimeObject> SwitchTimeObject::type{
    "SwitchTimeObject", Component::type, {{"showTime", &SwitchTimeObject::showTime}}};

void SwitchTimeObject::OnCreate() {
    NowTimeSettings::Instance()->Value().Subscribe(this, [this](LayoutTime time) { Show(time); });
}

void SwitchTimeObject::SetDisplay(bool displays) {
    display = displays;
    Show(NowTimeSettings::Instance()->Value().Get());
}

void SwitchTimeObject::Show(LayoutTime time) {
    GetSceneObject()->SetActive(display && Contains(showTime, time));
}
