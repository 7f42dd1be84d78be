#pragma once

#include <vector>

#include "engine/base/Tween.h"
#include "engine/math/Vector.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Beside a control: says where the gamepad leads from there, in place of the engine's own search. Of all
/// candidates for a direction, the nearest one that lies that way is taken.
class NextSelectable final : public Component, public SelectHandler {
public:
    static const Type<NextSelectable> type;

    struct Target {
        static const Type<Target> type;
        /// Stands for all controls on it and below it.
        Ref<SceneObject> GObj;
        float Priority = 0;
    };

    /// Looks again from what is selected, shortly: after something has come or gone.
    static void Refresh();

    void AddUp(const Ref<SceneObject>& object, float priority = 0) { up.push_back({object, priority}); }
    void AddDown(const Ref<SceneObject>& object, float priority = 0) { down.push_back({object, priority}); }
    void AddLeft(const Ref<SceneObject>& object, float priority = 0) { left.push_back({object, priority}); }
    void AddRight(const Ref<SceneObject>& object, float priority = 0) { right.push_back({object, priority}); }
    /// All controls of the scene are candidates, too.
    void SetAllAuto(bool isAuto) { upAuto = downAuto = leftAuto = rightAuto = isAuto; }
    void Clear();

    void OnSelect() override { Refresh(); }
    void OnDeselect() override {}

private:
    void Link();
    Ref<Selectable> FindNearest(const Ref<Selectable>& present, bool isAuto, const std::vector<Target>& own,
                                const std::vector<Target>& shared, Vector2 direction) const;

    // Saved.
    std::vector<Target> up, down, left, right;
    std::vector<Target> UD, LR;  // For both directions.
    bool upAuto = false, downAuto = false, leftAuto = false, rightAuto = false;
};

/// On an item of a scroll view: when a player with a gamepad selects it, it comes into the middle, or to the
/// top.
class ScrollSelectableItem final : public Component, public SelectHandler {
public:
    static const Type<ScrollSelectableItem> type;

    void ScrollIn();

    void OnSelect() override;
    void OnDeselect() override {}

private:
    // Saved.
    bool Horizontal = true;
    bool Vertical = true;

    Tween scrolls[2];
};

/// Controls that have the gamepad move a mouse once they are selected; see InputMonitor.
class FixedMouseModeSelectable final : public Selectable {
public:
    static const Type<FixedMouseModeSelectable> type;
    void OnSelect() override;
};
class FreeMouseModeSelectable final : public Selectable {
public:
    static const Type<FreeMouseModeSelectable> type;
    void OnSelect() override;
};

}  // namespace Zelk
