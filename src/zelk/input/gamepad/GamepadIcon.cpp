#include "zelk/input/gamepad/GamepadIcon.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "zelk/input/gamepad/InputMonitor.h"

namespace Zelk {

const Type<GamepadIcon::Devices> GamepadIcon::Devices::type{
    "Zelk::GamepadIconDevices",
    {{"xbox", &Devices::xbox}, {"ps", &Devices::ps}, {"nswitch", &Devices::nswitch}}};
const Type<GamepadIcon> GamepadIcon::type{"Zelk::GamepadIcon",
                                          UiComponent::type,
                                          {{"actionNameToKeyName", &GamepadIcon::actionNameToKeyName},
                                           {"keyNameToImage", &GamepadIcon::keyNameToImage}}};

void GamepadIcon::OnCreate() {
    InputMonitor::Instance()->GamepadType().Subscribe(this, [this](GamepadKind kind) {
        current = kind;
        if (!key.empty()) Show();
    });
}

void GamepadIcon::SetIcon(std::string_view actionKey) {
    key = actionKey;
    Show();
}

void GamepadIcon::Show() {
    Ref<Sprite> sprite = Get(GetDevice(key));
    Picture& picture = GetSceneObject()->GetComponent<Picture>();
    picture.SetSprite(sprite);
    picture.SetEnabled(bool(sprite));
}

const GamepadIcon::Devices* GamepadIcon::GetDevice(const std::string& actionKey) const {
    const std::string* name = actionNameToKeyName.TryFind(actionKey);
    const Devices* devices = name ? keyNameToImage.TryFind(*name) : nullptr;
    if (!devices && actionKey != "Any") Log::Error("Not found Gamepad icon key, " + actionKey);
    return devices;
}

Ref<Sprite> GamepadIcon::Get(const Devices* devices) const {
    if (!devices) return nullptr;
    Ref<Sprite> own = current == GamepadKind::PlayStation ? devices->ps
                      : current == GamepadKind::Switch    ? devices->nswitch
                                                          : nullptr;
    return own ? own : devices->xbox;
}

int GamepadIcon::GetPriority(const std::string& actionKey) const {
    constexpr int highest = 99999;
    const std::string* name = actionNameToKeyName.TryFind(actionKey);
    int index = name ? keyNameToImage.FindIndex(*name) : 0;
    return highest - (index < 0 ? keyNameToImage.Count() : index);
}

}  // namespace Zelk
