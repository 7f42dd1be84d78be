#pragma once

#include "engine/ui/Sides.h"
#include "zelk/ui/layers/UIRectTransformBase.h"

// For children of things that are as large as the screen.

namespace Zelk {

/// Fills the safe area, where nothing of the device hides the UI.
class MatchParentBoundSafeAreaStyle final : public UIRectTransformBase {
public:
    static const Type<MatchParentBoundSafeAreaStyle> type;

    const Sides& Margin() const { return margin; }
    /// Moves the right edge to the right, and the upper one up by the lower margin. The others do nothing.
    void SetMargin(const Sides& newMargin);

private:
    void OnApply() override;
    Sides margin;  // Saved.
};

/// The background of what stands at the upper edge: from there up to the end of the screen.
class MatchParentBoundSafeAreaHeaderBGStyle final : public UIRectTransformBase {
public:
    static const Type<MatchParentBoundSafeAreaHeaderBGStyle> type;

private:
    void OnApply() override;
};

/// The same for the lower edge.
class MatchParentBoundSafeAreaFooterBGStyle final : public UIRectTransformBase {
public:
    static const Type<MatchParentBoundSafeAreaFooterBGStyle> type;

private:
    void OnApply() override;
};

}  // namespace Zelk
