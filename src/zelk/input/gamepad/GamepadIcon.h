#pragma once

#include "engine/input/Gamepad.h"
#include "engine/ui/UiComponent.h"
#include "zelk/input/Fwd.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// Shows a key of the gamepad on its object's picture, as it looks on the gamepad that the player has. The
/// template "GamepadIcon" knows all keys.
class GamepadIcon final : public UiComponent {
public:
    static const Type<GamepadIcon> type;

    /// The pictures of a key. Where one is null, that of an Xbox controller serves.
    struct Devices {
        static const Type<Devices> type;
        Ref<Sprite> xbox;
        Ref<Sprite> ps;
        Ref<Sprite> nswitch;
    };

    /// The key by its action, such as "Submit".
    void SetIcon(std::string_view actionKey);
    /// Null when there is no such key, which is logged.
    const Devices* GetDevice(const std::string& actionKey) const;
    /// For the present gamepad. Null for null.
    Ref<Sprite> Get(const Devices* devices) const;
    /// Keys that stand earlier in the table have a higher one.
    int GetPriority(const std::string& actionKey) const;

private:
    void OnCreate() override;
    void Show();

    // Saved.
    StringDictionary actionNameToKeyName;
    SerializableDictionary<std::string, Devices> keyNameToImage;

    // This run only.
    GamepadKind current = GamepadKind::Xbox;
    std::string key;
};

}  // namespace Zelk
