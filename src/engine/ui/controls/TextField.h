#pragma once

#include <string>
#include <string_view>

#include "engine/base/Stream.h"
#include "engine/input/Fwd.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/MethodCalls.h"

namespace Engine {

/// A text of one or several lines that the player can write. Begins with a touch or a submit, which also
/// shows the keyboard of a phone; ends with the enter key, a touch elsewhere or Escape.
///
/// What an input method is still composing shows in its place, underlined, and is no part of the text yet.
class TextField final : public Selectable,
                        public ClickHandler,
                        public DragHandler,
                        public SubmitHandler,
                        public CancelHandler {
public:
    static const Type<TextField> type;

    std::string GetText() const;
    /// Cut at the limit. Subscribers are told when that is a change.
    void SetText(std::string_view newText) { Set(newText, true); }
    void SetTextQuietly(std::string_view newText) { Set(newText, false); }

    Observable<std::string> OnChanged() const { return changed; }
    /// The player is done.
    Observable<std::string> OnFinished() const { return finished; }

    bool IsWriting() const { return isWriting; }
    void BeginWriting();
    void EndWriting();

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnSubmit() override;
    bool WantsCancel() const override { return isWriting; }
    void OnCancel() override { EndWriting(); }
    void OnSelect() override;
    void OnDeselect() override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void Set(std::string_view newText, bool tells);
    void Edit(std::u16string newText, std::size_t newCaret);
    /// In place of the selection.
    void Insert(std::u16string_view piece);
    void Write(std::string_view typed);
    void Compose(const Composition& composition);
    /// As it stands, without the help of the input method.
    void KeepComposed();
    void UseKeys();
    /// Keys together with Control: all, copy, cut, paste.
    void UseCommands();
    void MoveCaret(std::size_t place, bool selects);
    std::size_t Before(std::size_t place) const;
    std::size_t PlaceAt(const PointerEvent& event) const;
    /// In the label's layout.
    std::size_t PlaceAt(Vector2 point) const;
    /// Up or down by that many lines.
    void MoveCaretAcross(int lines, bool selects);
    void Show();
    void ShowMarks();
    void KeepInView(float x);
    /// In the label's layout.
    void TellInputMethod(const Rect& caretArea) const;

    // Saved.
    Ref<Text> label;
    Ref<SceneObject> placeholder;  // Seen while nothing is written.
    Ref<TextMarks> marks;
    int limit = 0;          // In UTF-16 units; 0 means no limit.
    bool hasLines = false;  // The enter key begins a new one.
    MethodCalls onFinished;

    // This run only.
    std::u16string text;
    std::size_t caret = 0;
    std::size_t anchor = 0;   // The selection's other end.
    std::u16string composed;  // Shown in place of the selection.
    std::size_t chosenFirst = 0;
    std::size_t chosenLast = 0;
    int caretLine = 0;
    float caretX = 0;
    bool isWriting = false;
    double caretTime = 0;  // When it last moved: a moving caret does not blink.
    double nextRepeat = 0;
    Subject<std::string> changed;
    Subject<std::string> finished;
};

}  // namespace Engine
