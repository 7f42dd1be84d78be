#pragma once

#include <vector>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/math/Color.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"

namespace Engine {

enum class SelectionState : unsigned char { Normal, Highlighted, Pressed, Selected, Disabled };

/// Multiplies the colour of what shows the state.
struct StateColors {
    static const Type<StateColors> type;
    Color Of(SelectionState state) const;

    Color normal;
    Color highlighted{1.06f, 1.06f, 1.06f, 1};
    Color pressed{0.9f, 0.9f, 0.9f, 1};
    Color selected;
    Color disabled{1, 1, 1, 0.45f};
    /// In seconds of real time.
    float fade = 0.08f;
};

/// Take the place of the picture's sprite; where one is null, that sprite stays.
struct StateSprites {
    static const Type<StateSprites> type;
    const Ref<Sprite>& Of(SelectionState state) const;

    Ref<Sprite> highlighted;
    Ref<Sprite> pressed;
    Ref<Sprite> selected;
    Ref<Sprite> disabled;
};

/// Where gamepad and keys lead from a control. Automatic finds the nearest one in each direction, unless one
/// is named.
struct Navigation {
    static const Type<Navigation> type;
    enum class Mode : unsigned char { None, Automatic, Explicit };

    Ref<Selectable>& To(MoveDirection direction);

    Mode mode = Mode::Automatic;
    Ref<Selectable> left;
    Ref<Selectable> up;
    Ref<Selectable> right;
    Ref<Selectable> down;
};
template <>
inline const EnumerationNames<Navigation::Mode> enumerationNames<Navigation::Mode>{
    {{"None", Navigation::Mode::None},
     {"Automatic", Navigation::Mode::Automatic},
     {"Explicit", Navigation::Mode::Explicit}}};

/// Base of all controls, and a control that does nothing by itself: can be touched and selected, and shows
/// it. Takes no notice of the player while it, or a canvas group above it, is not interactable.
class Selectable : public UiComponent,
                   public HoverHandler,
                   public PressHandler,
                   public SelectHandler,
                   public MoveHandler {
public:
    static const Type<Selectable> type;

    /// How the states are shown; custom leaves it to the derived class.
    enum class Transition : unsigned char { Custom, Color, Sprite };

    /// All active and enabled ones, in the order in which they became it.
    static const std::vector<Selectable*>& Enabled();

    bool IsInteractable() const { return isInteractable && isAllowedByGroups; }
    void SetInteractable(bool interactable);
    SelectionState State() const;

    const StateColors& Colors() const { return colors; }
    void SetColors(const StateColors& newColors);

    const Navigation& GetNavigation() const { return navigation; }
    void SetNavigation(const Navigation& newNavigation) { navigation = newNavigation; }
    /// Null when nothing lies there. Prefers what is in view to what must be scrolled there first, except in
    /// the scroll view around this control.
    Ref<Selectable> FindNeighbour(MoveDirection direction);

    /// Makes it the event system's selection.
    void Select();
    /// Scrolls it into view as well.
    void SelectInView();

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnMove(MoveDirection direction) override;

protected:
    Transition GetTransition() const { return transition; }
    void SetTransition(Transition newTransition) { transition = newTransition; }
    /// Called with each new state; at once when the control has just come.
    virtual void ShowState(SelectionState state, bool isInstant);
    /// What the colours change; null when there is nothing.
    Ref<Graphic> Target() const;
    virtual void TintTarget(Color color);

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { OnCanvasGroupChanged(); }
    void OnCanvasGroupChanged() override;
    /// Looks pressed for a moment, as after a submit.
    void Flash();
    /// A control that was selected by touch does not show it until gamepad or keys are used.
    void RevealSelection();

private:
    void Refresh(bool isInstant = false);
    void ShowColor(Color color);
    void MoveFace(float amount);
    Task<> EndFlash();

    // Saved.
    bool isInteractable = true;
    Transition transition = Transition::Color;
    Ref<Graphic> graphic;  // Null means that of the face, or the object's own.
    StateColors colors;
    /// Takes the colours' alpha, for a control that fades as a whole.
    Ref<CanvasGroup> whole;
    StateSprites sprites;
    Navigation navigation;
    /// The part that moves when the control is pressed, like a key. When it is not pressed, it lies in the
    /// middle of its anchors.
    Ref<RectTransform> face;
    Vector2 pressedShift{0, -5};
    Ref<Graphic> ring;  // Seen while it is selected.

    // This run only.
    bool isAllowedByGroups = true;
    bool isPointerInside = false;
    bool isPointerDown = false;
    bool isSelected = false;
    bool isSelectionSeen = false;
    bool isFlashing = false;
    SelectionState shown = SelectionState::Normal;
    float faceAmount = 0;
    Color shownColor;
    Ref<Sprite> ownSprite;
    bool hasOwnSprite = false;
    Tween fade;
    Tween faceMove;
};

template <>
inline const EnumerationNames<Selectable::Transition> enumerationNames<Selectable::Transition>{
    {{"Custom", Selectable::Transition::Custom},
     {"Color", Selectable::Transition::Color},
     {"Sprite", Selectable::Transition::Sprite}}};

}  // namespace Engine
