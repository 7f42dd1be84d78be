#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/UiComponent.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// On a Text below a ScrollView: fills the view, and goes on below it when it is too long for that even in
/// its smallest letters. Then fingers, the wheel and a gamepad scroll through it, and the view's "Bar" shows
/// where one is.
class ScrollingText final : public UiComponent, public LayoutController {
public:
    static const Type<ScrollingText> type;

    void Arrange(Axis axis) override;
    bool ArrangesChildren() const override { return false; }

private:
    void OnCreate() override;
    void MoveBar();

    Ref<ScrollView> view;
    Ref<RectTransform> bar;
};

}  // namespace Zelk
