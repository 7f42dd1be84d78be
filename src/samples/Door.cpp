#include "samples/Door.h"

#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Text.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<Door> Door::type{"Door",
                            Component::type,
                            {{"open", &Door::open},
                             {"smooth", &Door::smooth},
                             {"DoorOpenAngle", &Door::DoorOpenAngle},
                             {"txt", &Door::txt}}};

void Door::OnStart() {
    defaulRot = GetTransform()->LocalRotation();
    openRot = defaulRot * Quaternion::Euler({0, DoorOpenAngle, 0});
}

void Door::OnUpdate() {
    GetTransform()->SetLocalRotation(
        Slerp(GetTransform()->LocalRotation(), open ? openRot : defaulRot, Time::Delta() * smooth));
    if (!trig || !Input::WasPressed(Key::E)) return;
    open = !open;
    ShowHint();
}

void Door::OnTriggerEnter(const Ref<Component>& collider) {
    if (collider->GetSceneObject()->Tag() != "Player") return;
    trig = true;
    ShowHint();
}

void Door::OnTriggerExit(const Ref<Component>& collider) {
    if (collider->GetSceneObject()->Tag() != "Player") return;
    trig = false;
    TextUtil::SetText(txt, " ");
}

void Door::ShowHint() { TextUtil::SetTextLocalized(txt, open ? "text/しめるE" : "text/あけるE"); }
