#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

namespace Engine {

/// Base of all components that work on a canvas: they stand on objects with a rectangle.
class UiComponent : public Component {
public:
    static const Type<UiComponent> type;

    RectTransform& GetRect() const;
    /// The nearest canvas on this object or above it; null without one.
    Ref<Canvas> GetCanvas() const;
    /// Around the rectangle, in pixels of the screen.
    Rect ScreenArea() const;

protected:
    UiComponent() = default;
    friend class CanvasGroup;

    /// A canvas group on this object or above has changed what it allows.
    virtual void OnCanvasGroupChanged() {}
};

}  // namespace Engine
