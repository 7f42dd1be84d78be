/*
 * Lets the player edit a text by typing, keys, clipboard, pointer and input method, and draws
 * caret and selection over a label. BeginWriting opens a typing session that EndWriting closes; in
 * between, OnUpdate takes the composed piece, then typed characters, then keys. These edits go
 * through Insert to Edit, which shows the text and tells subscribers. caret and anchor are the two
 * ends of the selection, counted in UTF-16 units, and are equal when nothing is selected. The
 * composed piece stays outside the text until KeepComposed inserts it.
 */
#include "engine/ui/controls/TextField.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/TextMarks.h"
#include "engine/ui/events/PointerEvent.h"

namespace Engine {
namespace {

// The second unit of a surrogate pair. Steps and cuts below use this to keep both units of a
// character together.
bool IsSecondHalf(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

// The place behind the character that starts here. With a letter and then a pair, the places go 0,
// 1, 3.
std::size_t After(std::u16string_view text, std::size_t place) {
    if (place >= text.size()) return text.size();
    return place + (place + 1 < text.size() && IsSecondHalf(text[place + 1]) ? 2 : 1);
}

/// The room that some characters take, line by line.
std::vector<Rect> AreasOf(const TextLayout& layout, std::size_t first, std::size_t last) {
    // Takes the characters whose index lies from first up to, but not including, last. A line
    // without any gives no area; otherwise its area runs from the first such character to the end
    // of the last.
    std::vector<Rect> areas;
    for (const TextLine& line : layout.lines) {
        float from = 0, to = 0;
        bool isAny = false;
        for (int i = line.first; i < line.first + line.count; i++) {
            const TextCharacter& character = layout.characters[std::size_t(i)];
            if (std::size_t(character.index) < first || std::size_t(character.index) >= last) continue;
            if (!std::exchange(isAny, true)) from = line.left + character.x;
            to = line.left + character.x + character.advance;
        }
        if (isAny)
            areas.push_back({from, line.baseline - line.descent, to - from, line.ascent + line.descent});
    }
    return areas;
}

bool IsHeld(Key left, Key right) { return Input::IsHeld(left) || Input::IsHeld(right); }

}  // namespace

// The text goes through its accessors because the member holds UTF-16 and they speak UTF-8.
const Type<TextField> TextField::type{"TextField",
                                      Selectable::type,
                                      {{"text", &TextField::GetText, &TextField::SetTextQuietly},
                                       {"label", &TextField::label},
                                       {"placeholder", &TextField::placeholder},
                                       {"marks", &TextField::marks},
                                       {"limit", &TextField::limit},
                                       {"hasLines", &TextField::hasLines},
                                       {"onFinished", &TextField::onFinished}}};

std::string TextField::GetText() const { return ToUtf8(text); }

// May leave the field as it was, when it is not interactable, so callers look at isWriting
// afterwards.
void TextField::BeginWriting() {
    if (isWriting || !IsInteractable()) return;
    Input::BeginTyping(ScreenArea());
    isWriting = true;
    RevealSelection();
    MoveCaret(text.size(), false);
}

void TextField::EndWriting() {
    // The piece is inserted while the field still writes. That tells subscribers, who may end the
    // writing themselves, so the flag is tested again below and the end is told only once.
    if (isWriting) KeepComposed();
    if (!std::exchange(isWriting, false)) return;
    Input::EndTyping();
    ShowMarks();
    onFinished.Run();
    finished.Push(GetText());
}

void TextField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!isWriting) return;
    // The base class has just hidden the selection, as for any touch, but a field that is being
    // written in keeps showing it.
    RevealSelection();
    if (!composed.empty()) {
        // The piece becomes part of the text, and a new typing session makes the input method
        // begin afresh instead of going on with it.
        KeepComposed();
        Input::EndTyping();
        Input::BeginTyping(ScreenArea());
    }
    MoveCaret(PlaceAt(event), false);
}

void TextField::OnPointerClick(PointerEvent& event) {
    // While writing, OnPointerDown has already placed the caret.
    if (isWriting) return;
    BeginWriting();
    if (isWriting) MoveCaret(PlaceAt(event), false);
}

void TextField::OnDrag(PointerEvent& event) {
    // What an input method is working on lies between the text and cannot be selected.
    if (isWriting && composed.empty()) MoveCaret(PlaceAt(event), true);
}

void TextField::OnSubmit() {
    if (isWriting)
        EndWriting();
    else
        BeginWriting();
}

void TextField::OnSelect() {
    Selectable::OnSelect();
    // Players who come with this key have a keyboard before them.
    if (Input::WasPressed(Key::Tab)) BeginWriting();
}

void TextField::OnDeselect() {
    EndWriting();
    Selectable::OnDeselect();
}

void TextField::OnEnable() {
    Selectable::OnEnable();
    // Markup that the player types is to appear as it stands.
    if (label && label->Style().isRich) {
        TextStyle plain = label->Style();
        plain.isRich = false;
        label->SetStyle(plain);
    }
    Show();
}

void TextField::OnDisable() {
    // Comes before the base class, so that the typing session does not outlast the field and a
    // composed piece is kept.
    EndWriting();
    Selectable::OnDisable();
}

void TextField::OnUpdate() {
    if (!isWriting) return;
    // The player has sent the keyboard away.
    if (!Input::IsTyping()) return EndWriting();
    // The keys belong to an input method that has something to work on, also the one with which it ends.
    bool areKeysFree = composed.empty();
    Compose(Input::Composed());
    // Both before and after must be empty. An Escape that cancels a composition finds a piece
    // before and none after, so it does not end the writing as well.
    areKeysFree &= composed.empty();
    if (areKeysFree && Input::WasPressed(Key::Escape)) return EndWriting();
    if (!Input::Typed().empty()) Write(std::string(Input::Typed()));
    // Tested again, since a typed line feed may have ended the writing.
    if (isWriting && areKeysFree) UseKeys();
    ShowMarks();
}

void TextField::Set(std::string_view newText, bool tells) {
    std::u16string wanted = ToUtf16(newText);
    // The limit counts UTF-16 units. If the first unit cut off is a second half, its first half
    // goes, too: with a limit of 4 and a pair at 3 and 4, three units stay.
    if (limit > 0 && wanted.size() > std::size_t(limit))
        wanted.resize(std::size_t(limit) - (IsSecondHalf(wanted[std::size_t(limit)]) ? 1 : 0));
    if (wanted == text) return;
    text = std::move(wanted);
    caret = std::min(caret, text.size());
    anchor = std::min(anchor, text.size());
    Show();
    if (tells) changed.Push(GetText());
}

void TextField::Edit(std::u16string newText, std::size_t newCaret) {
    text = std::move(newText);
    caret = anchor = newCaret;
    caretTime = Time::UnscaledNow();
    Show();
    // Comes last, so that subscribers find text, caret and label in agreement.
    changed.Push(GetText());
}

// Replaces the selection; an empty piece deletes it. Nothing is told when there is neither a piece
// nor a selection.
void TextField::Insert(std::u16string_view piece) {
    // std::minmax returns references, so both names stand for the members caret and anchor and
    // change with them. The new caret is therefore worked out before Edit writes them.
    auto [first, last] = std::minmax(caret, anchor);
    if (limit > 0) {
        // What is selected makes room: with a limit of 10, a full text and 3 units selected, 3
        // more fit.
        std::size_t room = std::size_t(std::max(limit - int(text.size() - (last - first)), 0));
        if (piece.size() > room) piece = piece.substr(0, room - (room > 0 && IsSecondHalf(piece[room])));
    }
    if (piece.empty() && first == last) return;
    std::u16string edited = text;
    edited.replace(first, last - first, piece);
    Edit(std::move(edited), first + piece.size());
}

void TextField::Write(std::string_view typed) {
    // A line feed or a subscriber may end the writing on the way, and the rest is then dropped. In
    // a field without lines, "ab", a backspace, "c" and a line feed leave "ac" and finish.
    while (!typed.empty() && isWriting) {
        std::size_t end = std::min(typed.find_first_of("\b\n"), typed.size());
        if (end > 0) Insert(ToUtf16(typed.substr(0, end)));
        if (end == typed.size()) return;
        if (typed[end] == '\b') {
            // With nothing selected, the character before the caret is selected first and then
            // deleted. At the start of the text both places stay 0 and nothing happens.
            if (caret == anchor) anchor = Before(caret);
            Insert({});
        } else if (hasLines) {
            Insert(u"\n");
        } else {
            EndWriting();
        }
        typed.remove_prefix(end + 1);
    }
}

// The composition counts whole characters, the members count units. In a piece of a pair and two
// letters, first 1 and count 1 become 2 and 3.
void TextField::Compose(const Composition& composition) {
    std::u16string piece = ToUtf16(composition.text);
    std::size_t first = 0;
    for (int i = 0; i < composition.first; i++) first = After(piece, first);
    std::size_t last = first;
    for (int i = 0; i < composition.count; i++) last = After(piece, last);
    // Called in each frame while writing. Without this, the caret's time would start anew each
    // time and it would not blink.
    if (piece == composed && first == chosenFirst && last == chosenLast) return;
    composed = std::move(piece);
    chosenFirst = first;
    chosenLast = last;
    caretTime = Time::UnscaledNow();
    Show();
}

void TextField::KeepComposed() {
    // Emptied before Insert shows the text, or the piece would appear twice.
    if (!composed.empty()) Insert(std::exchange(composed, {}));
}

void TextField::UseKeys() {
    bool selects = IsHeld(Key::LeftShift, Key::RightShift);
    if (IsHeld(Key::LeftControl, Key::RightControl)) UseCommands();
    constexpr double firstPause = 0.4, nextPause = 0.04;
    for (Key key : {Key::Left, Key::Right, Key::Up, Key::Down, Key::Home, Key::End, Key::Delete}) {
        bool isNew = Input::WasPressed(key);
        if (!isNew && !(Input::IsHeld(key) && Time::UnscaledNow() >= nextRepeat)) continue;
        // A held key acts at once, again after 0.4 seconds and then about every 0.04, at most once
        // a frame. The time is shared, so a newly pressed key also delays the others.
        nextRepeat = Time::UnscaledNow() + (isNew ? firstPause : nextPause);
        auto [first, last] = std::minmax(caret, anchor);
        // Without shift, left and right only drop a selection and go to its edge: from 2 to 5,
        // left leads to 2 and right to 5.
        bool leaves = first != last && !selects;
        if (key == Key::Left) MoveCaret(leaves ? first : Before(caret), selects);
        if (key == Key::Right) MoveCaret(leaves ? last : After(text, caret), selects);
        if (key == Key::Up) MoveCaretAcross(-1, selects);
        if (key == Key::Down) MoveCaretAcross(1, selects);
        if (key == Key::Home) MoveCaret(0, selects);
        if (key == Key::End) MoveCaret(text.size(), selects);
        if (key == Key::Delete) {
            if (caret == anchor) anchor = After(text, caret);
            Insert({});
        }
    }
}

void TextField::UseCommands() {
    if (Input::WasPressed(Key::A)) {
        anchor = 0;
        MoveCaret(text.size(), true);
    }
    // Read after select all, so that a copy in the same frame takes the whole text.
    auto [first, last] = std::minmax(caret, anchor);
    if (first != last && (Input::WasPressed(Key::C) || Input::WasPressed(Key::X))) {
        Device::Current().SetClipboard(ToUtf8(std::u16string_view(text).substr(first, last - first)));
        if (Input::WasPressed(Key::X)) Insert({});
    }
    if (Input::WasPressed(Key::V)) {
        std::string pasted = ReplaceAll(Device::Current().Clipboard(), "\r\n", "\n");
        // A field without lines gets spaces for line feeds. Inserted directly and not through
        // Write, a pasted line feed does not end the writing.
        Insert(ToUtf16(hasLines ? pasted : ReplaceAll(pasted, "\n", " ")));
    }
}

void TextField::MoveCaret(std::size_t place, bool selects) {
    caret = place;
    if (!selects) anchor = place;
    // Starts the blinking anew, so the caret can be seen while it moves.
    caretTime = Time::UnscaledNow();
    ShowMarks();
}

void TextField::MoveCaretAcross(int lines, bool selects) {
    if (!label || text.empty()) return;
    const std::vector<TextLine>& all = label->GetLayout().lines;
    // Line and x are those that ShowMarks found last. Above the first line the caret goes to the
    // start, below the last to the end.
    int line = caretLine + lines;
    if (line < 0 || line >= int(all.size()))
        MoveCaret(line < 0 ? 0 : text.size(), selects);
    else
        MoveCaret(PlaceAt(Vector2{caretX, all[std::size_t(line)].baseline}), selects);
}

std::size_t TextField::Before(std::size_t place) const {
    if (place == 0) return 0;
    return place - (place > 1 && IsSecondHalf(text[place - 1]) ? 2 : 1);
}

std::size_t TextField::PlaceAt(const PointerEvent& event) const {
    Vector2 point;
    if (!label || text.empty() ||
        !TryScreenToLocal(label->GetRect(), event.position, event.pressCamera, point))
        return text.size();
    Rect area = label->GetRect().Rect();
    // The layout is measured from the top left corner of the label, the point from its pivot.
    return PlaceAt(point - Vector2{area.x, area.y + area.height});
}

std::size_t TextField::PlaceAt(Vector2 point) const {
    const TextLayout& layout = label->GetLayout();
    std::size_t best = text.size();
    for (const TextLine& line : layout.lines) {
        if (line.count == 0) continue;
        const TextCharacter& last = layout.characters[std::size_t(line.first + line.count - 1)];
        // The end of a line lies before its line feed; behind it, the caret would stand in the
        // next line.
        bool isLineFeed = text[std::size_t(last.index)] == '\n';
        best = std::size_t(last.index) + (isLineFeed ? 0 : 1);
        // Runs from right to left, so the leftmost character whose middle is right of the point
        // wins. With widths of 10 and x at 14, the middles are 5, 15 and 25, and the place is 1.
        for (int i = line.first + line.count - 1; i >= line.first; i--) {
            const TextCharacter& character = layout.characters[std::size_t(i)];
            if (point.x < line.left + character.x + character.advance / 2)
                best = std::size_t(character.index);
        }
        // Lines come from top to bottom, so the first one whose lower edge is below the point is
        // meant. A point under all of them keeps the last.
        if (point.y > line.baseline - line.descent) break;
    }
    return best < text.size() && IsSecondHalf(text[best]) ? best - 1 : best;
}

// The piece covers the selection only in the label. If the input method gives it up, text and
// selection are still there.
void TextField::Show() {
    std::u16string shown = text;
    if (!composed.empty())
        shown.replace(std::min(caret, anchor), std::max(caret, anchor) - std::min(caret, anchor), composed);
    if (label) label->SetText(ToUtf8(shown));
    if (placeholder) placeholder->SetActive(shown.empty());
    ShowMarks();
}

void TextField::ShowMarks() {
    if (!marks || !label || !GetSceneObject() || !IsActiveAndEnabled()) return;
    if (!isWriting) return marks->Show({}, {});

    // An empty text has a caret as high as a letter.
    bool isEmpty = text.empty() && composed.empty();
    const TextLayout& layout = isEmpty ? label->LayoutOf(u"|") : label->GetLayout();
    if (layout.lines.empty()) return;

    std::size_t first = std::min(caret, anchor), last = std::max(caret, anchor), place = caret;
    std::vector<Rect> lines;
    constexpr float width = 3, blink = 0.53f;
    if (!composed.empty()) {
        for (const Rect& area : AreasOf(layout, first, first + composed.size()))
            lines.push_back({area.x, area.y, area.width, width});
        // Both are counted from the start of the piece, so first must move only afterwards. With
        // the piece at 4 and 1 to 3 chosen, the caret stands at 7 and 5 to 7 is marked.
        last = place = first + chosenLast;
        first += chosenFirst;
    }
    caretLine = 0;
    caretX = layout.lines[0].left;
    for (const TextCharacter& character : layout.characters) {
        if (isEmpty || std::size_t(character.index) >= place) break;
        caretLine = character.line;
        caretX = layout.lines[std::size_t(caretLine)].left + character.x + character.advance;
    }
    // After a line feed it stands at the beginning of the next line.
    bool isInComposed = !composed.empty() && chosenLast > 0;
    // Within a composed piece, the unit before the caret is not in the text, so it must not be
    // looked up there. The layout has to hold a line after each line feed.
    if (place > 0 && !isInComposed && text[place - 1] == '\n')
        caretX = layout.lines[std::size_t(++caretLine)].left;
    const TextLine& line = layout.lines[std::size_t(caretLine)];
    Rect mark{caretX - width / 2, line.baseline - line.descent, width, line.ascent + line.descent};
    // Seen for 0.53 seconds and hidden for as long, from the last change on.
    if (std::fmod(Time::UnscaledNow() - caretTime, 2 * blink) < blink) lines.push_back(mark);
    marks->Show(isEmpty ? std::vector<Rect>() : AreasOf(layout, first, last), lines);

    if (!hasLines) KeepInView(caretX);
    TellInputMethod(mark);
}

void TextField::KeepInView(float x) {
    // A line that is longer than its room follows the caret.
    RectTransform& rect = label->GetRect();
    Vector2 position = rect.AnchoredPosition();
    // The bounds put the caret at the left and the right edge, and the inner max keeps them in the
    // order that clamp needs. With a width of 200 and the caret at 260, 0 becomes -60; back at
    // 100, it stays -60. The text never moves right of its start.
    float shift = std::clamp(position.x, -x, std::max(rect.Size().x - x, -x));
    if (shift = std::min(shift, 0.f); shift != position.x) rect.SetAnchoredPosition({shift, position.y});
}

void TextField::TellInputMethod(const Rect& caretArea) const {
    const RectTransform& rect = label->GetRect();
    // Leads from the layout's origin back to the label's own coordinates, the reverse of what
    // PlaceAt takes off.
    Vector2 corner{rect.Rect().x, rect.Rect().y + rect.Rect().height};
    Ref<Canvas> canvas = GetCanvas();
    Ref<Camera> camera = canvas ? canvas->EventCamera() : nullptr;
    auto toScreen = [&](Vector2 point) {
        point += corner;
        return WorldToScreen(rect.LocalToWorld().Point({point.x, point.y, 0}), camera);
    };
    Input::MoveTyping(Rect::FromCorners(toScreen(caretArea.Min()), toScreen(caretArea.Max())));
}

}  // namespace Engine
