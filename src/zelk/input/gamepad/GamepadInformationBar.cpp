#include "zelk/input/gamepad/GamepadInformationBar.h"

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Button.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"
#include "zelk/ui/texts/ZelkTextExt.h"

namespace Zelk {

const Type<GamepadInformationBarManager> GamepadInformationBarManager::type{
    "Zelk::GamepadInformationBarManager", Component::type};
const Type<GamepadInformationBar> GamepadInformationBar::type{"Zelk::GamepadInformationBar", Component::type};

const Ref<GamepadInformationBarManager>& GamepadInformationBarManager::Instance() {
    return SingletonUtil::Require<GamepadInformationBarManager>();
}

void GamepadInformationBarManager::OnCreate() {
    if (Ref<SceneObject> keys = Assets::TryLoad<SceneObject>("GamepadIcon"))
        icon = keys->TryGetComponent<GamepadIcon>();
}

std::shared_ptr<IControlToken> GamepadInformationBarManager::Register(bool enable, std::string_view key,
                                                                      std::string_view text,
                                                                      const Ref<SceneObject>& owner) {
    std::string name(key);
    int priority = icon ? icon->GetPriority(name) : 0;
    return table.Register({name, std::string(text), priority, owner}, enable)->BindTo(owner);
}

int GamepadInformationBarManager::Rows() const {
    return InputMonitor::Instance()->IsGamePadMode() ? rows : 0;
}

std::vector<GamepadInformationBarManager::Param> GamepadInformationBarManager::Present() {
    std::vector<Param> present;
    for (const auto& token : table.OrderByPriorityDescendingEnabledTokens()) {
        const Param& param = token->Params();
        // Several may do the same.
        bool isKnown = std::ranges::any_of(
            present, [&](const Param& each) { return each.Key == param.Key && each.Text == param.Text; });
        if (!isKnown) present.push_back(param);
    }
    return present;
}

void GamepadInformationBar::OnCreate() {
    item = Find(this, "%Item");
    item->SetActive(false);
    upperRow = TryFind(this, "%UpperRow");
}

void GamepadInformationBar::OnStart() {
    GamepadInformationBarManager::Instance()->OnChanged().Subscribe(this, [this] { CreateP(); });
    TextManager::Instance()->OnChanged().Subscribe(this, [this] { CreateP(); });
    Application::OnResize().Subscribe(this, [this] { CreateP(); });
    CreateP();
}

void GamepadInformationBar::CreateP() {
    changed = true;
    count = 0;
}

void GamepadInformationBar::Update2() {
    if (list.empty()) Rebuild();
}

void GamepadInformationBar::OnUpdate() {
    // What is being pressed shall not vanish below the finger, which has just ended the use of the gamepad.
    if (!Input::Touches().empty()) return;
    constexpr int patience = 5;
    if (changed && ++count > patience) Rebuild();
}

void GamepadInformationBar::Rebuild() {
    changed = false;
    const Ref<GamepadInformationBarManager>& manager = GamepadInformationBarManager::Instance();
    if (!manager) return;
    for (const Ref<SceneObject>& each : std::exchange(list, {})) DestroyNow(each);
    constexpr std::size_t most = 11;
    std::vector<GamepadInformationBarManager::Param> params = manager->Present();
    if (params.size() > most) params.resize(most);
    std::erase_if(params, [](const GamepadInformationBarManager::Param& param) {
        return param.Key.empty() || param.Text.empty() || param.Key == "Tutorial";
    });
    std::size_t inLowerRow = CountInLowerRow(params.size());
    // While none can act for a moment, whatever stands above the hints stays there.
    if (!params.empty()) manager->SetRows(inLowerRow < params.size() ? 2 : 1);
    for (std::size_t i = 0; i < params.size(); i++)
        AddItem(params[i], i < inLowerRow ? GetTransform() : upperRow->GetTransform());
}

std::size_t GamepadInformationBar::CountInLowerRow(std::size_t count) const {
    // A narrow screen has room above, and nobody could read more in one row there.
    constexpr std::size_t readable = 7;
    constexpr float narrow = 1.4f;
    PixelSize screen = Device::Current().ScreenSize();
    bool isNarrow = float(screen.width) < narrow * float(screen.height);
    return upperRow && isNarrow && count > readable ? (count + 1) / 2 : count;
}

void GamepadInformationBar::AddItem(const GamepadInformationBarManager::Param& param,
                                    const Ref<Transform>& row) {
    Ref<SceneObject> hint = Instantiate(item, row);
    list.push_back(hint);
    hint->SetActive(true);
    TextUtil::SetText(Find(hint, "%Text"), param.Text.starts_with("#")
                                               ? TextUtil::Localized(param.Text.substr(1))
                                               : ZelkTextExt::Localized(param.Text, "keymap/"));
    Find<GamepadIcon>(hint, "%GamepadIcon")->SetIcon(param.Key);
    // The others let touches through to what they lie over.
    Ref<Button> button = param.obj ? param.obj->TryGetComponentInParents<Button>() : nullptr;
    if (Ref<SceneObject> rim = TryFind(hint, "%Rim")) rim->SetActive(button != nullptr);
    if (!button) return;
    if (Ref<Graphic> face = hint->TryGetComponent<Graphic>()) face->SetRaycastTarget(true);
    // Its own click must not keep the player from that of the button.
    hint->GetComponent<Button>().OnClick().Subscribe(hint, [button] {
        if (button && button->IsActiveAndEnabled() && button->IsInteractable()) button->Click();
    });
}

}  // namespace Zelk
