#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/collections/VantorObjectHashSet.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// On a canvas that stays when UIScreenOverlayHiddenManager hides the others.
class NoUIScreenOverlayHidden final : public Component {
public:
    static const Type<NoUIScreenOverlayHidden> type;
};

/// Fades out what lies on the screen, so that a change of scene or an effect is not covered by it. What is
/// hidden takes no touches.
class UIScreenOverlayHiddenManager final : public Component {
public:
    static const Type<UIScreenOverlayHiddenManager> type;
    static const Ref<UIScreenOverlayHiddenManager>& Instance();

    /// Hides canvases up to this sorting order. The highest that is asked for counts.
    std::shared_ptr<ControlToken<int>> Register(int sortOrder = 32767, bool enable = false) {
        return table.Register(sortOrder, enable);
    }
    /// Looks at the canvases again: those that have come since the last request are still visible. At once
    /// means without a fade.
    void UpdateHide(bool instant);
    // One canvas, until the canvases are looked at again.
    void Hide(const Ref<Canvas>& canvas);
    void Show(const Ref<Canvas>& canvas);

private:
    void OnCreate() override;

    ControlTokenTable<int> table{[](int sortOrder) { return sortOrder; }};
    VantorObjectHashSet<Canvas> canvases;
};

}  // namespace Zelk
