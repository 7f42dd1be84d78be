#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Text.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a door that the key E opens and closes, while whoever has the tag "Player" is inside its
/// trigger. Turns about its object's place.
class Door final : public Component {
public:
    static const Type<Door> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnTriggerEnter(const Ref<Component>& collider) override;
    void OnTriggerExit(const Ref<Component>& collider) override;
    /// What the key would do.
    void ShowHint();

    // Saved.
    bool open = false;
    float smooth = 2;          // How much of the way it goes in a second.
    float DoorOpenAngle = 90;  // Degrees. NOLINT(readability-identifier-naming)
    Ref<Text> txt;

    // This run only.
    bool trig = false;  // Somebody is there.
    Quaternion defaulRot;
    Quaternion openRot;
};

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
