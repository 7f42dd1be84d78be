#pragma once

#include <array>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

/// Tells the shaders which images are pressed, and how far, as `_Zelk_UIPressing`. Images go by their panel
/// index; 0 and less means an image without one, and is passed over.
///
/// Holds only what is moving, and shows the first eight.
class UISelectionStateManager final : public Component {
public:
    static const Type<UISelectionStateManager> type;
    static const Ref<UISelectionStateManager>& Instance();

    /// Looks pressed for a moment.
    void Click(int panelIndex);
    void ChangeSelectionState(int panelIndex, SelectionState state);
    /// Its colours glide from those of another set, which is given as ColorPalette::NameToIndexF has it.
    void ChangePaletteIndex(int panelIndex, float from);
    void Delete(int panelIndex);

private:
    struct Item {
        int index = 0;
        SelectionState state = SelectionState::Normal;
        float pressingValue = 0;
        bool click = false;
        float clickingValue = 0;
        bool translatePaletteIndex = false;
        float translatingValue = 0;
        float translatingFrom = 0;
        Vector2 lastTouchPos;  // From 0 to 1 on the screen.

        bool IsAtRest() const;
        void Move(float step);
        void EndTranslation() {
            translatePaletteIndex = false;
            translatingValue = 0;
        }
        Vector4 ToVector() const;
    };

    void OnLateUpdate() override;
    Item* TryFind(int panelIndex);
    Item& Require(int panelIndex);
    void Remove(std::size_t place);

    std::vector<Item> list;
    std::array<Vector4, 8> pressingValues;
    bool changed = true;
};

}  // namespace Zelk
