#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/input/gamepad/GamepadIcon.h"

namespace Zelk {

/// Knows what the gamepad's keys do now. InputActionWithHelp tells it.
class GamepadInformationBarManager final : public Component {
public:
    static const Type<GamepadInformationBarManager> type;
    static const Ref<GamepadInformationBarManager>& Instance();

    struct Param {
        std::string Key;
        /// The label, or "#" and the id of its text.
        std::string Text;
        int Priority = 0;
        Ref<SceneObject> obj;
        bool operator==(const Param&) const = default;
    };

    /// For as long as the owner is active, and until it ends.
    std::shared_ptr<IControlToken> Register(bool enable, std::string_view key, std::string_view text,
                                            const Ref<SceneObject>& owner);
    Observable<> OnChanged() const { return table.OnAnyChanged(); }
    /// The most important ones first.
    std::vector<Param> Present();

    /// In which the bar shows them: none while nobody uses a gamepad.
    int Rows() const;
    void SetRows(int newRows) { rows = newRows; }

private:
    void OnCreate() override;

    int rows = 1;
    ControlTokenTable<Param> table{[](const Param& param) { return param.Priority; }};
    Ref<GamepadIcon> icon;
};

/// Shows that: a copy of the pattern "Item" for each key, with its "GamepadIcon" and "Text". Where they lie
/// is up to the bar's layout; on a narrow screen many also use its "UpperRow", if it has one. A touch on one
/// does the same as the key, if that belongs to a button; the others do without their "Rim", if they have
/// one.
class GamepadInformationBar final : public Component {
public:
    static const Type<GamepadInformationBar> type;

    /// Shortly, once nothing has changed for some frames.
    void CreateP();
    /// At once, if the bar is empty.
    void Update2();

private:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void Rebuild();
    std::size_t CountInLowerRow(std::size_t count) const;
    void AddItem(const GamepadInformationBarManager::Param& param, const Ref<Transform>& row);

    Ref<SceneObject> item;
    Ref<SceneObject> upperRow;  // May be null.
    std::vector<Ref<SceneObject>> list;
    bool changed = false;
    int count = 0;  // Frames since the last change.
};

}  // namespace Zelk
