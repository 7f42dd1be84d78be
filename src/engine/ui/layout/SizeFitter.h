#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Makes its object as large as its contents want to be: a text, a picture, or a layout group.
class SizeFitter final : public UiComponent, public LayoutController {
public:
    static const Type<SizeFitter> type;

    void Arrange(Axis axis) override;
    bool ArrangesChildren() const override { return false; }

private:
    void OnEnable() override;

    // Saved.
    bool isHorizontal = false;
    bool isVertical = true;
};

/// Makes its object as large as its parent lets it be with a fixed shape, in the middle.
class AspectFitter final : public UiComponent {
public:
    static const Type<AspectFitter> type;

    /// Width by height.
    float Ratio() const { return ratio; }
    void SetRatio(float newRatio);

private:
    void OnEnable() override { Fit(); }
    void OnRectChanged() override { Fit(); }
    void OnParentChanged() override { Fit(); }
    void Fit();

    float ratio = 1;  // Saved.
    bool isFitting = false;
};

}  // namespace Engine
