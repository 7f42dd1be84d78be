#pragma once

#include "engine/ui/UiComponent.h"
#include "input/touch/ScreenUnit.h"

namespace Zelk {

/// Gives its rectangle a size that is the same on every screen, such as one by one centimetre.
class RectTransformSizeSetter final : public UiComponent {
public:
    static const Type<RectTransformSizeSetter> type;

private:
    void OnStart() override;
    void Apply() const;

    // Saved.
    ScreenUnit screenUnit = ScreenUnit::CM;
    Vector2 sizeDelta{1, 1};
};

}  // namespace Zelk
