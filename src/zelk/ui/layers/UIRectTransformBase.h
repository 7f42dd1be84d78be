#pragma once

#include "engine/ui/UiComponent.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Base of components that lay their own rectangle out by the screen. They do so when they are switched on
/// and when their parent changes; UIRectTransformManager has all of them do it again whenever the screen
/// changes.
class UIRectTransformBase : public UiComponent {
public:
    static const Type<UIRectTransformBase> type;
    /// Does nothing while it is not active and enabled.
    void Apply();

protected:
    virtual void OnApply() = 0;
    void OnEnable() override { Apply(); }
    void OnParentChanged() override { Apply(); }
};

/// Watches size and safe area of the screen.
class UIRectTransformManager final : public Object {
public:
    static const Type<UIRectTransformManager> type;
    static const Ref<UIRectTransformManager>& Instance();
    UIRectTransformManager();

    void UpdateUIRectTransform();

private:
    void Update();

    Vector2 size;
    Rect safeArea;
};

}  // namespace Zelk
