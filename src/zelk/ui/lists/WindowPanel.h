#pragma once

#include "engine/base/Tween.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/Fwd.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// What a panel remembers from one visit to the next. Panels with the same key share it.
class WPanelSettings final : public SerializableSingleton<WPanelSettings> {
public:
    static const Type<WPanelSettings> type;

    bool Expand() const { return expand; }
    void SetExpand(bool isOpen) { SetValue(expand, isOpen); }
    bool Floating() const { return floating; }
    void SetFloating(bool floats) { SetValue(floating, floats); }

private:
    bool expand = true;
    bool floating = false;
};

/// A small window that the player opens and closes with its button, and drags about while it is open.
class WindowPanel final : public UiComponent {
public:
    static const Type<WindowPanel> type;

    /// Where the window opens to: the button stands in the opposite corner.
    enum class Expand : unsigned char { None, LeftTop, LeftBottom, RightTop, RightBottom };
    /// On the view, which takes the drags.
    class WindowPanelDraggable;

    static Expand CalcInverse(Expand corner);
    static Quaternion CalcRot(Expand corner);
    /// Of the button, from the middle of the panel.
    Vector2 CalcPos(Expand corner) const;

    bool IsOpen() const;
    /// Closed, at once.
    void Hide();
    void ExpandPanel(bool open);
    /// Shows the shadow, or hides it.
    void FloatPanel();
    /// In units of the parent; where it opens from now on.
    void Move(Vector2 delta);

private:
    void OnStart() override;
    void OnEnable() override;
    Task<> Appear();
    Tween MoveTo(Vector2 position);
    Tween MoveButton(Vector2 position, Ease ease) const;
    Tween TurnButton(Quaternion rotation) const;
    Ref<WPanelSettings> Settings() const { return WPanelSettings::GetInstance(saveDataKey); }

    // Saved.
    std::string saveDataKey;
    Expand expand = Expand::None;
    bool draggable = true;
    Ref<SceneObject> button;
    Ref<SceneObject> view;
    Ref<SceneObject> shadow;  // May be null.

    // This run only.
    Vector2 closePosition;
    Vector2 openPosition;
    bool isExpanded = false;  // Or on the way there.
    Tween sequence;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::WindowPanel::Expand>
    Engine::enumerationNames<Zelk::WindowPanel::Expand>{
        {{"None", Zelk::WindowPanel::Expand::None},
         {"LeftTop", Zelk::WindowPanel::Expand::LeftTop},
         {"LeftBottom", Zelk::WindowPanel::Expand::LeftBottom},
         {"RightTop", Zelk::WindowPanel::Expand::RightTop},
         {"RightBottom", Zelk::WindowPanel::Expand::RightBottom}}};
