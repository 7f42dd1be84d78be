#include "zelk/ui/back/BackButtonManager.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Button.h"
#include "zelk/app/scenes/ChangeSceneAction.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/scene_objects/RectTransformExt.h"

namespace Zelk {

const Type<BackButtonManager> BackButtonManager::type{"Zelk::BackButtonManager", Component::type};
const Type<BackButton> BackButton::type{"Zelk::BackButton", Component::type, {}, {.onePerObject = true}};

const Ref<BackButtonManager>& BackButtonManager::Instance() {
    return SingletonUtil::Require<BackButtonManager>();
}

std::shared_ptr<IControlToken> BackButtonManager::Register(Function<void()> callback,
                                                           const Ref<SceneObject>& target, double priority,
                                                           bool enable) {
    auto token =
        table.Register(std::make_shared<Params>(priority, bool(target), target, std::move(callback)), enable);
    if (target) token->EndWith(target);
    return token;
}

void BackButtonManager::OnUpdate() {
    const std::shared_ptr<Gamepad>& pad = Input::CurrentGamepad();
    bool isPressed = Input::WasPressed(Key::Escape) || (pad && pad->WasPressed(GamepadButton::B));
    // The key that ends a text means nothing else.
    if (!std::exchange(wasTyping, Input::IsTyping()) && !wasTyping && isPressed && Input::TryPress(nullptr))
        Exectute();
    // Whether something lies over a button takes a while to find out.
    constexpr int pause = 10;
    if (Time::Frame() % pause == 0) ShowHint();
}

std::shared_ptr<const BackButtonManager::Params> BackButtonManager::FindWay() {
    if (!table.Enabled()) return nullptr;
    for (const auto& token : table.OrderByPriorityDescendingEnabledTokens())
        if (!token->Params()->uiButton || ClickableUtil::FindClickablePoint(token->Params()->target))
            return token->Params();
    return nullptr;
}

void BackButtonManager::ShowHint() {
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    bool isGamepad = monitor->IsGamePadMode() && !SceneTransitionManager::Instance()->IsTransitionNow();
    // Something that covers the screen for a moment changes nothing.
    if (isGamepad && monitor->CurrentActiveType() == InputMonitor::ActiveType::Disable) return;
    std::shared_ptr<const Params> way = isGamepad ? FindWay() : nullptr;
    if (way == std::exchange(hinted, way)) return;
    if (hint) hint->Dispose();
    if (!way) return;
    Ref<SceneObject> owner = way->target ? way->target : GetSceneObject();
    hint = GamepadInformationBarManager::Instance()->Register(true, "Cancel", "#text/もどる", owner);
}

void BackButtonManager::Exectute(bool force) {
    if (!table.Enabled()) return Log::Information("Nothing BackButton");
    for (const auto& token : table.OrderByPriorityDescendingEnabledTokens()) {
        std::shared_ptr<const Params> way = token->Params();
        if (!way->uiButton) return way->callback();
        std::optional<Vector2> point = ClickableUtil::FindClickablePoint(way->target);
        Ref<RectTransform> rect = way->target->TryGetComponent<RectTransform>();
        if (!point && force && rect) {
            auto [min, max] = GetScreenRange(rect);
            point = (min + max) / 2;
        }
        if (point || force) {
            // Effects begin where the button is.
            if (point) LastTouchPoint::point = point;
            return way->callback();
        }
        Log::Information("Can't Press BackButton" + (rect ? " " + way->target->Name() : ""));
    }
}

Ref<ChangeSceneAction> BackButtonManager::GetNextBackTransition() const {
    std::shared_ptr<const Params> way = table.Enabled() ? table.Params() : nullptr;
    if (!way || !way->target) return nullptr;
    std::optional<Vector2> point = ClickableUtil::FindClickablePoint(way->target);
    if (!point) return nullptr;
    LastTouchPoint::point = point;
    return way->target->TryGetComponent<ChangeSceneAction>();
}

void BackButton::OnStart() {
    auto click = [object = GetSceneObject()] {
        // One that is going away has been pressed already.
        Ref<Button> button = object->TryGetComponent<Button>();
        if (button && button->IsActiveAndEnabled() && button->IsInteractable()) button->Click();
    };
    BackButtonManager::Instance()->Register(click, GetSceneObject())->BindTo(GetSceneObject());
}

}  // namespace Zelk
