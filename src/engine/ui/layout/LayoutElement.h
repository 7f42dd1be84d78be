#pragma once

#include "engine/math/Vector.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Says how large its object wants to be, over what its texts and pictures say. Negative numbers say nothing.
class LayoutElement final : public UiComponent, public LayoutItem {
public:
    static const Type<LayoutElement> type;

    /// Layout groups leave it where it is.
    bool IsIgnored() const { return isIgnored; }
    void SetPreferred(Vector2 size);

    SizeWish Wish(Axis axis) const override;
    int LayoutPriority() const override { return priority; }

private:
    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void Mark();

    // Saved.
    bool isIgnored = false;
    Vector2 minimum{-1, -1};
    Vector2 preferred{-1, -1};
    /// Shares of what is left over.
    Vector2 flexible{-1, -1};
    int priority = 1;
};

}  // namespace Engine
