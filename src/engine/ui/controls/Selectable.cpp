/*
 * Keeps the state of a control, shows it, and finds the control that gamepad or keys go to next.
 * The event handlers write flags and call Refresh, which has State derive a single state from them
 * and passes it to ShowState if it is a new one. ShowState moves the face, lights the ring and
 * changes colours or sprites, partly through tweens that come back by MoveFace and ShowColor.
 * OnEnable and OnDisable keep the shared list that FindNeighbour searches.
 */
#include "engine/ui/controls/Selectable.h"

#include <algorithm>
#include <limits>

#include "engine/base/Task.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/detail/Reach.h"
#include "engine/ui/events/EventSystem.h"

namespace Engine {
namespace {

// Holds bare pointers, so an entry may only stand here between OnEnable and OnDisable. Being local
// to the function, the list is there as soon as the first control asks for it.
std::vector<Selectable*>& AllEnabled() {
    static std::vector<Selectable*> enabled;
    return enabled;
}

// The rows follow the numbers of the enumeration: left, up, right, down, as in Navigation::To. y
// grows upwards.
Vector2 VectorOf(MoveDirection direction) {
    constexpr Vector2 vectors[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}};
    return vectors[int(direction)];
}

}  // namespace

const Type<StateColors> StateColors::type{"StateColors",
                                          {{"normal", &StateColors::normal},
                                           {"highlighted", &StateColors::highlighted},
                                           {"pressed", &StateColors::pressed},
                                           {"selected", &StateColors::selected},
                                           {"disabled", &StateColors::disabled},
                                           {"fade", &StateColors::fade}}};
const Type<StateSprites> StateSprites::type{"StateSprites",
                                            {{"highlighted", &StateSprites::highlighted},
                                             {"pressed", &StateSprites::pressed},
                                             {"selected", &StateSprites::selected},
                                             {"disabled", &StateSprites::disabled}}};
const Type<Navigation> Navigation::type{"Navigation",
                                        {{"mode", &Navigation::mode},
                                         {"left", &Navigation::left},
                                         {"up", &Navigation::up},
                                         {"right", &Navigation::right},
                                         {"down", &Navigation::down}}};
const Type<Selectable> Selectable::type{"Selectable",
                                        UiComponent::type,
                                        {{"interactable", &Selectable::isInteractable},
                                         {"transition", &Selectable::transition},
                                         {"graphic", &Selectable::graphic},
                                         {"colors", &Selectable::colors},
                                         {"whole", &Selectable::whole},
                                         {"sprites", &Selectable::sprites},
                                         {"navigation", &Selectable::navigation},
                                         {"face", &Selectable::face},
                                         {"pressedShift", &Selectable::pressedShift},
                                         {"ring", &Selectable::ring}}};

// The colours must stand in the order of SelectionState, whose number is the index.
Color StateColors::Of(SelectionState state) const {
    const Color all[] = {normal, highlighted, pressed, selected, disabled};
    return all[int(state)];
}

// Normal has no sprite of its own and gives a null one, which makes ShowState put the picture's
// own sprite back. It is static because a reference to it is returned.
const Ref<Sprite>& StateSprites::Of(SelectionState state) const {
    static const Ref<Sprite> usual;
    const Ref<Sprite>* all[] = {&usual, &highlighted, &pressed, &selected, &disabled};
    return *all[int(state)];
}

// Returns the member itself, so a caller can also write the neighbour through it.
Ref<Selectable>& Navigation::To(MoveDirection direction) {
    Ref<Selectable>* all[] = {&left, &up, &right, &down};
    return *all[int(direction)];
}

const std::vector<Selectable*>& Selectable::Enabled() { return AllEnabled(); }

void Selectable::SetInteractable(bool interactable) {
    isInteractable = interactable;
    Refresh();
}

// The order of the tests is the order of precedence. A press counts only while the pointer is
// inside: slide off with the button down and the control no longer looks pressed, slide back and
// it does again.
SelectionState Selectable::State() const {
    if (!IsInteractable()) return SelectionState::Disabled;
    if (isFlashing || (isPointerDown && isPointerInside)) return SelectionState::Pressed;
    if (isSelected && isSelectionSeen) return SelectionState::Selected;
    return isPointerInside ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::SetColors(const StateColors& newColors) {
    colors = newColors;
    // The state is still the same, so without the instant flag Refresh would return before the new
    // colours are seen.
    Refresh(true);
}

// A named neighbour that can be used wins in both modes. If it cannot be used, Explicit gives up,
// while Automatic goes on to measure all enabled controls.
Ref<Selectable> Selectable::FindNeighbour(MoveDirection direction) {
    if (navigation.mode == Navigation::Mode::None) return nullptr;
    Ref<Selectable> named = navigation.To(direction);
    if (named && named->IsActiveAndEnabled() && named->IsInteractable()) return named;
    if (navigation.mode == Navigation::Mode::Explicit) return nullptr;

    // What lies straight ahead is nearer than what lies to the side.
    Vector2 ahead = VectorOf(direction);
    int along = ahead.x != 0 ? 0 : 1, across = 1 - along;
    Rect own = ScreenArea();
    Ref<ScrollView> scroll = GetSceneObject()->TryGetComponentInParents<ScrollView>();
    Selectable* best = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (Selectable* other : AllEnabled()) {
        if (other == this || other->navigation.mode == Navigation::Mode::None) continue;
        Rect area = other->ScreenArea();
        // The reach is half of both sizes together, which is how far apart the centres are when
        // the two areas just touch. Beyond it begins the free space between them.
        Vector2 way = area.Center() - own.Center(), reach = (area.Size() + own.Size()) / 2;
        if (Dot(way, ahead) <= 0) continue;
        float gap = std::max(std::abs(way[along]) - reach[along], 0.f);
        float aside = std::max(std::abs(way[across]) - reach[across], 0.f);
        // One that lies more beside than ahead belongs to another direction.
        if (aside > 0 && gap == 0) continue;
        // The least distance wins. Going down between controls of 100 by 40, one whose centre lies
        // 60 below has a gap of 60 - 40 = 20 and counts 20. One that also lies 150 to the side has
        // 50 aside and counts 20 + 150 + 15 = 185.
        float distance = gap + 3 * aside + 0.1f * std::abs(way[across]);
        // The distance can only grow from here, so one that has lost already need not be asked for
        // its reach. Of equals, the one enabled first stays.
        if (distance >= least) continue;
        Detail::Reach access = Detail::ReachOf(*other);
        if (access == Detail::Reach::Never) continue;
        constexpr float outOfView = 1e6f;
        bool isBesideThis =
            scroll && other->GetSceneObject()->TryGetComponentInParents<ScrollView>() == scroll;
        // The surcharge is far above usual distances, so something that must be scrolled to is
        // taken only when nothing is directly in reach. Inside the same scroll view it does not
        // apply, so that a list can be walked beyond its visible end.
        if (access == Detail::Reach::Indirect && !isBesideThis) distance += outOfView;
        if (distance >= least) continue;
        least = distance;
        best = other;
    }
    return best;
}

// Writes no flag itself: isSelected is set in OnSelect. Does nothing without a current event
// system.
void Selectable::Select() {
    if (Ref<EventSystem> system = EventSystem::Current()) system->SetSelected(GetSceneObject());
}

void Selectable::SelectInView() {
    Select();
    if (Ref<ScrollView> scroll = GetSceneObject()->TryGetComponentInParents<ScrollView>())
        scroll->GlideTo(GetRect());
}

void Selectable::OnPointerEnter(PointerEvent&) {
    isPointerInside = true;
    Refresh();
}

void Selectable::OnPointerExit(PointerEvent&) {
    isPointerInside = false;
    Refresh();
}

void Selectable::OnPointerDown(PointerEvent&) {
    if (IsInteractable() && navigation.mode != Navigation::Mode::None) {
        // OnSelect sets isSelectionSeen, so it has to be cleared after the call, not before.
        Select();
        isSelectionSeen = false;
    }
    // Kept even when the control is not interactable. State tests that first, so the press shows
    // only if the control becomes usable while it is held.
    isPointerDown = true;
    Refresh();
}

void Selectable::OnPointerUp(PointerEvent&) {
    isPointerDown = false;
    Refresh();
}

void Selectable::OnSelect() {
    isSelected = isSelectionSeen = true;
    Refresh();
}

void Selectable::OnDeselect() {
    isSelected = false;
    Refresh();
}

void Selectable::RevealSelection() {
    isSelectionSeen = true;
    Refresh();
}

void Selectable::OnMove(MoveDirection direction) {
    RevealSelection();
    if (Ref<Selectable> neighbour = FindNeighbour(direction)) neighbour->SelectInView();
}

// Pointer flags from before the control was disabled must not survive. The groups are asked again,
// since their answer is only cached. The instant refresh comes last and replaces any fade that the
// one before it began.
void Selectable::OnEnable() {
    AllEnabled().push_back(this);
    isPointerInside = isPointerDown = isFlashing = false;
    OnCanvasGroupChanged();
    Refresh(true);
}

void Selectable::OnDisable() {
    std::erase(AllEnabled(), this);
    Ref<EventSystem> system = EventSystem::Current();
    // Lets go of the selection only if it is still this object, so that one which has already
    // moved on is not lost.
    if (isSelected && system && system->Selected() == GetSceneObject()) system->Choose(nullptr);
    isSelected = false;
}

void Selectable::OnCanvasGroupChanged() {
    isAllowedByGroups = CanvasGroup::StateOf(*GetSceneObject()).isInteractable;
    Refresh();
}

// The flag takes precedence over the pointer in State. The task is bound to this control, and
// EndFlash waits in unscaled time, so the flash also ends while the game's time stands still.
void Selectable::Flash() {
    isFlashing = isSelectionSeen = true;
    Refresh();
    StartTaskEndingWith(this, [this] { return EndFlash(); });
}

Task<> Selectable::EndFlash() {
    co_await WaitUnscaledMilliseconds(120);
    isFlashing = false;
    Refresh();
}

// Nothing is shown while the control is disabled; OnEnable catches up with an instant refresh.
void Selectable::Refresh(bool isInstant) {
    if (!GetSceneObject() || !IsActiveAndEnabled()) return;
    SelectionState state = State();
    if (state == shown && !isInstant) return;
    shown = state;
    ShowState(state, isInstant);
}

void Selectable::ShowState(SelectionState state, bool isInstant) {
    if (ring) ring->SetFadeAlpha(state == SelectionState::Selected ? 1 : 0);
    float seconds = isInstant ? 0 : colors.fade;
    if (face) {
        float amount = state == SelectionState::Pressed ? 1 : 0;
        // A tween that still runs would write faceAmount against the new one.
        faceMove.Kill();
        if (seconds > 0)
            faceMove = Tween::To(this, &Selectable::faceAmount, &Selectable::MoveFace, amount, seconds)
                           .SetUnscaled();
        else
            MoveFace(amount);
    }
    if (transition == Transition::Color) {
        fade.Kill();
        // No colour has this alpha, so ShowColor finds a difference and writes the group's alpha
        // in any case.
        if (isInstant) shownColor.a = -1;  // The group may be a copy of a faded one.
        if (seconds > 0)
            fade = Tween::To(this, &Selectable::shownColor, &Selectable::ShowColor, colors.Of(state), seconds)
                       .SetUnscaled();
        else
            ShowColor(colors.Of(state));
    } else if (transition == Transition::Sprite) {
        auto* picture = dynamic_cast<Picture*>(Target().Get());
        if (!picture) return;
        // Remembered once, before the first state sprite is set. Read later, it could be one of
        // the state sprites.
        if (!std::exchange(hasOwnSprite, true)) ownSprite = picture->GetSprite();
        const Ref<Sprite>& sprite = sprites.Of(state);
        picture->SetSprite(sprite ? sprite : ownSprite);
    }
}

Ref<Graphic> Selectable::Target() const {
    if (graphic) return graphic;
    return (face ? *face->GetSceneObject() : *GetSceneObject()).TryGetComponent<Graphic>();
}

// With a group, the alpha goes there and the target is tinted opaque. Otherwise a target within
// the group would fade twice: 0.45 would look like 0.45 * 0.45, about 0.2.
void Selectable::ShowColor(Color color) {
    // Others may fade the group, too, so it is left alone while this alpha stays.
    if (whole && color.a != shownColor.a) whole->SetAlpha(color.a);
    shownColor = color;
    TintTarget(whole ? color.WithAlpha(1) : color);
}

void Selectable::TintTarget(Color color) {
    if (Ref<Graphic> target = Target()) target->SetTint(color);
}

// Sets the position instead of adding to it, so repeated calls do not drift. With a shift of {0,
// -5}, an amount of 0.5 gives {0, -2.5}, and 0 is the place of rest.
void Selectable::MoveFace(float amount) {
    faceAmount = amount;
    if (face) face->SetAnchoredPosition(pressedShift * amount);
}

}  // namespace Engine
