#pragma once

#include <memory>

#include "engine/base/Stream.h"
#include "engine/input/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Keeps what the player can do with a gamepad, the map "GamepadMode" of content/settings/OtherActions.yaml,
/// at work for the whole run. Its actions whose names begin with "M_" are the same for the keyboard.
class GamePadIconButtonManager final : public Component {
public:
    static const Type<GamePadIconButtonManager> type;
    static const Ref<GamePadIconButtonManager>& Instance();

    /// Null when there is no such action.
    std::shared_ptr<InputAction> GetAction(std::string_view name) const;
    /// Whatever is done with a gamepad, or else with the keyboard.
    Observable<> OnDetectedAnyGamepadOperation() const { return detectedAnyGamepadOperation; }
    Observable<> OnDetectedAnyMouseOperation() const { return detectedAnyMouseOperation; }

private:
    void OnCreate() override;

    Ref<InputActions> inputActions;
    Subject<> detectedAnyGamepadOperation;
    Subject<> detectedAnyMouseOperation;
};

}  // namespace Zelk
