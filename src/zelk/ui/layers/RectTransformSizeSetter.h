#pragma once

#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/ui/layers/UIRectTransformBase.h"

namespace Zelk {

/// Gives its rectangle a size that is the same on every screen, such as one by one centimetre.
class RectTransformSizeSetter final : public UIRectTransformBase {
public:
    static const Type<RectTransformSizeSetter> type;

private:
    void OnApply() override;

    // Saved.
    ScreenUnit screenUnit = ScreenUnit::CM;
    Vector2 sizeDelta{1, 1};
};

}  // namespace Zelk
