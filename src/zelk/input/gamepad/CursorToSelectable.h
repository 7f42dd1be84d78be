#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// The cursor that shows a player with a gamepad what is selected. It glides there and then hops. Its
/// children are the looks that it can have. InputMonitor moves it.
class CursorToSelectable final : public Component {
public:
    static const Type<CursorToSelectable> type;
    /// Null before there is one.
    static Ref<CursorToSelectable> Instance();

    /// By its name; without a name, or with one that is not there, nothing is seen.
    void SetCursor(std::string_view key);
    void SetCursorAnim(bool hops);
    /// Where on the selected thing it points: from its upper left corner, (0, 0), to the lower right one.
    void SetCursorSelectPivot(Vector2 pivot) { selectPivot = pivot; }

    void Move(const Ref<SceneObject>& object, bool instant);
    void Move(Vector2 pixel, bool instant);
    void Hide();

    /// Where an object is seen, in pixels. The part of it counts as for SetCursorSelectPivot; of what has no
    /// rectangle it is the middle.
    static Vector2 GetScreenCoordinatesCenter(const ObjectOrComponent& object, Vector2 part = {0.5f, 0.5f});

private:
    void OnCreate() override;
    void OnUpdate() override;
    /// To which the look hops above the place where it points; in pixels.
    float Height() const;
    void KillAnim();
    void Hop();

    Ref<SceneObject> image;  // The look.
    Vector3 firstPos;
    Vector2 selectPivot{0.5f, 0.5f};
    bool banim = true;
    Tween anim;
    double prevTime = 0;
};

/// On a control: has the cursor point at something else, such as a part of it.
class SelectableTarget final : public Component {
public:
    static const Type<SelectableTarget> type;

    // Saved.
    Ref<SceneObject> target;
    Vector2 rate{0.5f, 0.5f};
};

}  // namespace Zelk
