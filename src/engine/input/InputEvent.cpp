/*
 * Turns events into lines of text and back, both ways driven by one table of forms. ToText takes
 * the form of the event's kind and fills its places through Write; FromText tries one form after
 * another until TryRead fits the whole line. A new place word has to be added to both Write and
 * Read, since a word they do not know stands for itself.
 */
#include "engine/input/InputEvent.h"

#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/input/detail/ControlNames.h"
#include "engine/input/detail/Words.h"

namespace Engine {
namespace {

using Kind = InputEvent::Kind;

/// The line of each kind. In place of a word in capitals stands the event's device, its control, a part of
/// its value, or its text, which is the rest of the line.
struct Form {
    Kind kind;
    std::string_view words;
};
// A kind without a form here is written as an empty line. TEXT has to be the last place of its
// form, because TryRead stops there and gives it all that is left.
constexpr Form forms[] = {
    {Kind::TouchDown, "touch DEVICE down X Y"},
    {Kind::TouchMove, "touch DEVICE move X Y"},
    {Kind::TouchUp, "touch DEVICE up X Y"},
    {Kind::TouchCancel, "touch DEVICE cancel"},
    {Kind::MouseMove, "mouse move X Y"},
    {Kind::MouseDown, "mouse MOUSE down"},
    {Kind::MouseUp, "mouse MOUSE up"},
    {Kind::Wheel, "wheel X Y"},
    {Kind::KeyDown, "key KEY down"},
    {Kind::KeyUp, "key KEY up"},
    {Kind::Typed, "typed TEXT"},
    {Kind::Composing, "composing X Y TEXT"},
    {Kind::GamepadConnect, "gamepad DEVICE connect TEXT"},
    {Kind::GamepadDisconnect, "gamepad DEVICE disconnect"},
    {Kind::GamepadDown, "gamepad DEVICE BUTTON down"},
    {Kind::GamepadUp, "gamepad DEVICE BUTTON up"},
    {Kind::GamepadMove, "gamepad DEVICE AXIS X"},
    {Kind::Turn, "turn X Y Z"},
    {Kind::Acceleration, "acceleration X Y Z"},
    {Kind::ReleaseAll, "release all"},
};

// Keeps an event on one line, since a line break in its text would end it. The backslash is
// doubled so that a typed backslash followed by an n does not come back as a line break.
std::string Escape(std::string_view text) {
    std::string result;
    for (char c : text)
        result += c == '\n' ? "\\n" : c == '\b' ? "\\b" : c == '\\' ? "\\\\" : std::string(1, c);
    return result;
}

// Undoes Escape. A backslash before any other character is dropped and the character kept; one at
// the very end of the text stays.
std::string Unescape(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\\' && i + 1 < text.size()) {
            i++;
            result += text[i] == 'n' ? '\n' : text[i] == 'b' ? '\b' : text[i];
        } else {
            result += text[i];
        }
    }
    return result;
}

/// What stands in a place of the form.
std::string Write(const InputEvent& event, std::string_view place) {
    if (place == "DEVICE") return std::to_string(event.device);
    if (place == "KEY") return std::string(Detail::NameOf(Key(event.control)));
    if (place == "MOUSE") return std::string(Detail::NameOf(MouseButton(event.control)));
    if (place == "BUTTON") return std::string(Detail::NameOf(GamepadButton(event.control)));
    if (place == "AXIS") return std::string(Detail::NameOf(GamepadAxis(event.control)));
    if (place == "TEXT") return Escape(event.text);
    if (place == "X") return NumberText(event.value.x);
    if (place == "Y") return NumberText(event.value.y);
    if (place == "Z") return NumberText(event.value.z);
    return std::string(place);
}

bool TakeWholeNumber(int& to, std::string_view word) {
    std::int64_t number = 0;
    // The comparison refuses what does not fit an int: 4294967296 would be cut to 0, which differs
    // from the number read.
    if (!ParseNumber(word, number) || number != int(number)) return false;
    to = int(number);
    return true;
}

template <class To, class From>
bool Take(To& to, std::optional<From> found) {
    if (found) to = To(*found);
    return found.has_value();
}

/// False when the word does not fit there.
bool Read(InputEvent& event, std::string_view place, std::string_view word) {
    // A refused word may already have changed the event. That does no harm, because TryRead gives
    // up the whole event then.
    if (place == "DEVICE") return TakeWholeNumber(event.device, word) && event.device >= 0;
    if (place == "KEY") return Take(event.control, Detail::TryFindControl<Key>(word));
    if (place == "MOUSE") return Take(event.control, Detail::TryFindControl<MouseButton>(word));
    if (place == "BUTTON") return Take(event.control, Detail::TryFindControl<GamepadButton>(word));
    if (place == "AXIS") return Take(event.control, Detail::TryFindControl<GamepadAxis>(word));
    if (place == "X") return ParseNumber(word, event.value.x);
    if (place == "Y") return ParseNumber(word, event.value.y);
    if (place == "Z") return ParseNumber(word, event.value.z);
    return place == word;
}

std::optional<InputEvent> TryRead(const Form& form, std::string_view line) {
    InputEvent event{.kind = form.kind};
    std::string_view places = form.words;
    while (!places.empty()) {
        std::string_view place = Detail::TakeWord(places);
        if (place == "TEXT") {
            // "typed" alone is refused, but "typed " with its blank is an empty text. Only that
            // one blank is dropped; further ones belong to the text.
            if (line.empty()) return {};
            event.text = Unescape(line.substr(1));
            return event;
        }
        if (!Read(event, place, Detail::TakeWord(line))) return {};
    }
    // Words left over after the form's end refuse the line, as in "touch 0 cancel now".
    return Detail::TakeWord(line).empty() ? std::optional(event) : std::nullopt;
}

}  // namespace

std::string InputEvent::ToText() const {
    for (const Form& form : forms) {
        if (form.kind != kind) continue;
        std::string line;
        // The blank is added even before an empty text, which TryRead needs to accept the line
        // again.
        for (std::string_view places = form.words; !places.empty();)
            line += (line.empty() ? "" : " ") + Write(*this, Detail::TakeWord(places));
        return line;
    }
    return {};
}

InputEvent InputEvent::FromText(std::string_view line) {
    // The first form that fits wins. Each try begins with a new event, so nothing of a failed one
    // is carried over.
    for (const Form& form : forms)
        if (std::optional<InputEvent> event = TryRead(form, line)) return *event;
    throw FormatError("'" + std::string(line) + "' is nothing that a player can do");
}

}  // namespace Engine
