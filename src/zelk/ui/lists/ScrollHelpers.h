#pragma once

#include <vector>

#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/Fwd.h"
#include "zelk/ui/lists/IScrollElement.h"

// Small components for scroll views and what stands in them.

namespace Zelk {

/// On a child of a long list: what is below it is there only while the child is in view.
class ScrollCullChildrenElement final : public Component, public IScrollElement {
public:
    static const Type<ScrollCullChildrenElement> type;
    void SetVisible(bool visible) override;
};

/// The same, but everything goes on working unseen.
class ScrollCullRendererElement final : public Component, public IScrollElement {
public:
    static const Type<ScrollCullRendererElement> type;
    void SetVisible(bool visible) override;

private:
    // Those that were active at the first call.
    std::vector<Ref<Renderer>> renderers;
    std::vector<Ref<Graphic>> canvasRenderers;
    bool isCollected = false;
};

/// Switches a scroll view off while all of its content can be seen.
class ScrollRectDisabler final : public Component {
public:
    static const Type<ScrollRectDisabler> type;

private:
    void OnCreate() override;
    void OnLateUpdate() override;

    Ref<ScrollView> scroll;  // Saved; without one the nearest above.
    Vector2 size1{-1, -1};   // Of the content and of what it is seen through, when they were last compared.
    Vector2 size2{-1, -1};
};

/// On a scroll view inside another one: drags move both.
class InnerScroll final : public Component, public DragHandler {
public:
    static const Type<InnerScroll> type;
    void OnBeginDrag(PointerEvent& event) override { PassOn(&DragHandler::OnBeginDrag, event); }
    void OnDrag(PointerEvent& event) override { PassOn(&DragHandler::OnDrag, event); }
    void OnEndDrag(PointerEvent& event) override { PassOn(&DragHandler::OnEndDrag, event); }

private:
    void PassOn(void (DragHandler::*callback)(PointerEvent&), PointerEvent& event) const;
};

}  // namespace Zelk
