#pragma once

#include <optional>

#include "engine/ui/controls/Button.h"
#include "zelk/ui/images/UISimpleImageBase.h"

namespace Zelk {

/// A button made of the library's images: they show where the finger presses it. Other graphics on it only
/// fade a little while it cannot be used.
class UISimpleButton final : public Button {
public:
    static const Type<UISimpleButton> type;
    UISimpleButton();

    // On the button and everything below it. Found at the first use.
    const std::vector<Ref<UISimpleImageBase>>& Bases();
    const std::vector<Ref<Graphic>>& Graphics();

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;
    /// Has the images look so. The button itself stays as it is.
    void ChangeSelectionState(SelectionState state);

private:
    void ShowState(SelectionState state, bool isInstant) override;
    void ShowClick();

    std::optional<std::vector<Ref<UISimpleImageBase>>> bases;
    std::optional<std::vector<Ref<Graphic>>> graphics;
    bool disabled = false;
};

}  // namespace Zelk
