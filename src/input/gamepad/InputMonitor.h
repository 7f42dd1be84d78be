#pragma once

#include <vector>

#include "core/tokens/ControlTokenTable.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

namespace Zelk {

/// Knows whether the player uses the screen or a gamepad, and whether gamepad actions may act now. For a
/// player with a gamepad it sees to it that something is selected: what was selected before, if it can be
/// used again, otherwise what a screen prefers.
class InputMonitor final : public Component {
public:
    static const Type<InputMonitor> type;
    static const Ref<InputMonitor>& Instance();

    /// Until the first touch, and whenever the gamepad was used last.
    bool IsGamePadMode() const { return gamePadMode.Get(); }
    ReadOnlyValue<bool> GamePadModeRP() const { return gamePadMode; }

    /// Whose gamepad actions are live: those of the screen, those of dialogs, or none.
    enum class ActiveType { Default, Dialog, Disable };
    ActiveType CurrentActiveType() const;
    /// The same, whatever else keeps the gamepad from acting.
    ActiveType CurrentActiveTypeRaw() const { return currentActiveType.Get(); }
    ReadOnlyValue<ActiveType> OnCurrentActiveType() const { return currentActiveType; }
    /// For the layer of dialogs, while it covers the screen.
    void SetCurrentActiveType(ActiveType active);
    /// No gamepad action acts until there was an Enable for each Disable.
    void DisableCurrentActiveType() { currentActiveTypeCount++; }
    void EnableCurrentActiveType() { currentActiveTypeCount = std::max(currentActiveTypeCount - 1, 0); }
    /// The player may touch the scene itself.
    bool IsTouchable() const;

    /// What to select when there is nothing better: the object, or the first control below it. The request
    /// rests while the object is not active, and ends with it. Of several, the highest priority wins, then
    /// the first.
    std::shared_ptr<IControlToken> RegisterPrioritySelectable(bool enable, const Ref<SceneObject>& object,
                                                              double priority = 0);
    /// Something else will be selected in this frame, if there is anything.
    void ClearSelectable();
    /// Now, for something that has just appeared: its first control, if the player uses a gamepad.
    void SelectIn(const Ref<SceneObject>& object);

private:
    struct Params {
        double priority = 0;
        Ref<SceneObject> object;
        bool operator==(const Params&) const = default;
    };

    void OnLateUpdate() override;
    void ChooseMode();
    void Remember(const Ref<SceneObject>& selected);
    /// Null when nothing can be used.
    Ref<Selectable> FindSelectable();

    ObservableValue<bool> gamePadMode{true};
    int changedModeCount = 0;
    ObservableValue<ActiveType> currentActiveType{ActiveType::Default};
    int currentActiveTypeCount = 0;
    ControlTokenTable<Params> prioritySelectable{[](const Params& params) { return params.priority; }};
    Ref<Selectable> lastSelected;
    int selectedCount = 0;          // Frames since then.
    Ref<Selectable> neighbours[2];  // On its left and right.
};

}  // namespace Zelk
