/*
 * Converts text between UTF-8 and UTF-16 and offers small helpers to format, split, join, trim,
 * replace and compare it. Both conversions go through single code points: one is decoded from the
 * source and appended in the other encoding. Malformed input is not reported but turned into the
 * replacement character, so conversions run to the end of the text. The helpers work on bytes and
 * know only ASCII blanks and letters, and the functions share no changing state.
 */
#include "engine/base/Text.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Data.h"

namespace Engine {
namespace {

constexpr char32_t replacement = 0xFFFD;
constexpr std::string_view blanks = " \t\r\n\v\f";

bool IsSurrogate(char32_t c) { return c >= 0xD800 && c < 0xE000; }

/// The code point at the beginning of a text and how many bytes it takes; 0 when they are not valid.
std::pair<char32_t, int> Decode(std::string_view text) {
    // Unsigned, since a plain char may be negative from 0x80 on and would spoil the comparisons.
    // The text must not be empty, as byte 0 is read unchecked.
    auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    unsigned char first = byte(0);
    if (first < 0x80) return {first, 1};
    int length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    // Bytes 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could only begin overlong ones,
    // and anything above 0xF4 would exceed 0x10FFFF.
    if (first < 0xC2 || first > 0xF4 || text.size() < std::size_t(length)) return {replacement, 0};
    // Keeps the payload bits of the first byte. For E2 82 AC the length is 3 and the mask 0x0F,
    // which leaves 2; the loop makes that 0x82 and then 0x20AC.
    char32_t c = first & (0x7F >> length);
    for (int i = 1; i < length; i++) {
        if ((byte(std::size_t(i)) & 0xC0) != 0x80) return {replacement, 0};
        c = c << 6 | (byte(std::size_t(i)) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    // Refuses code points written with more bytes than they need: E0 80 80 would give 0, below the
    // 0x800 that three bytes start from.
    if (c < smallest[length] || c > 0x10FFFF || IsSurrogate(c)) return {replacement, 0};
    return {c, length};
}

// Leaves bytes from 0x80 on alone, so multi-byte characters stay intact.
char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }

}  // namespace

char32_t TakeCodePoint(std::string_view& text) {
    auto [c, length] = Decode(text);
    // Skips one byte even when decoding failed, or loops over the text would never end. A cut-off
    // E2 82 thus gives two replacements.
    text.remove_prefix(std::size_t(std::max(length, 1)));
    return c;
}

void AppendCodePoint(std::string& text, char32_t c) {
    if (c > 0x10FFFF || IsSurrogate(c)) c = replacement;
    if (c < 0x80) {
        text += char(c);
        return;
    }
    int length = c < 0x800 ? 2 : c < 0x10000 ? 3 : 4;
    // The shift yields the length mark: 0xC0, 0xE0 or 0xF0 for 2, 3 or 4 bytes. For 0x20AC that is
    // 0xE0 | 2 = 0xE2, and the loop adds 0x82 and 0xAC.
    text += char((0xF00 >> length & 0xFF) | c >> 6 * (length - 1));
    for (int i = length - 2; i >= 0; i--) text += char(0x80 | (c >> 6 * i & 0x3F));
}

void AppendCodePoint(std::u16string& text, char32_t c) {
    if (c >= 0x10000) {
        // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that pairs leave out. 0x1F600
        // becomes D83D DE00. Unlike the UTF-8 overload, this one does not check its code point.
        text += char16_t(0xD7C0 + (c >> 10));
        c = 0xDC00 + (c & 0x3FF);
    }
    text += char16_t(c);
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    // Always enough: no sequence gives more units than it has bytes, four bytes giving two.
    result.reserve(text.size());
    while (!text.empty()) AppendCodePoint(result, TakeCodePoint(text));
    return result;
}

std::string ToUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); i++) {
        char32_t c = text[i];
        // A surrogate without its partner is passed on alone, and AppendCodePoint replaces it.
        bool isPair =
            c >= 0xD800 && c < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
        if (isPair) c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00u);
        AppendCodePoint(result, c);
    }
    return result;
}

void Detail::FormatArgument::AppendTo(std::string& out) const {
    switch (kind) {
        case Signed:
            out += NumberText(std::int64_t(bits));
            return;
        case Unsigned:
            out += std::to_string(bits);
            return;
        case Float:
            out += NumberText(single);
            return;
        case Double:
            out += NumberText(number);
            return;
        case Text:
            out += text;
            return;
    }
}

std::string Detail::Format(std::string_view pattern, std::initializer_list<FormatArgument> arguments) {
    std::string result;
    while (!pattern.empty()) {
        std::size_t open = pattern.find('{');
        result += pattern.substr(0, open);
        if (open == std::string_view::npos) break;
        pattern.remove_prefix(open);
        std::size_t place = 0;
        const char* last = pattern.data() + pattern.size();
        auto [end, error] = std::from_chars(pattern.data() + 1, last, place);
        // Anything but a closed number with an argument to it stays as written: "{1}-{x}" with the
        // arguments a and b gives "b-{x}". Inserted text goes straight to the result, so braces in
        // it are not read as places.
        if (error == std::errc() && end != last && *end == '}' && place < arguments.size()) {
            arguments.begin()[place].AppendTo(result);
            pattern.remove_prefix(std::size_t(end + 1 - pattern.data()));
        } else {
            result += '{';
            pattern.remove_prefix(1);
        }
    }
    return result;
}

std::string FixedText(double number, int decimals) {
    // The longest double has 309 digits before the point.
    char text[400];
    // With at most 50 decimals, sign and point included, 361 characters are needed, so the buffer
    // suffices and the error can be ignored.
    auto [end, error] = std::to_chars(text, text + sizeof text, number, std::chars_format::fixed,
                                      std::clamp(decimals, 0, 50));
    return std::string(text, end);
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        // An empty separator would be found at 0 for ever, so the text then stays whole. The parts
        // are views into the caller's text and must not outlive it. "a,,b" gives three parts, an
        // empty text one empty part.
        std::size_t end = separator.empty() ? std::string_view::npos : text.find(separator);
        parts.push_back(text.substr(0, end));
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + separator.size());
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string result;
    for (const std::string& part : parts) {
        // Compares addresses, not contents, so a later part equal to the first still gets its
        // separator.
        if (&part != &parts.front()) result += separator;
        result += part;
    }
    return result;
}

std::string_view Trim(std::string_view text) {
    std::size_t first = text.find_first_not_of(blanks);
    // For a text of blanks alone, substr would throw at this position.
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view by) {
    // An empty search text would match at 0 without end.
    if (what.empty()) return std::string(text);
    std::string result;
    for (std::size_t at; (at = text.find(what)) != std::string_view::npos;) {
        result += text.substr(0, at);
        result += by;
        // Goes on behind the match, so inserted text is not searched again: replacing "aa" by "a"
        // in "aaa" gives "aa".
        text.remove_prefix(at + what.size());
    }
    result += text;
    return result;
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    // Texts of different length are unequal; letters beyond ASCII must match byte for byte.
    return std::ranges::equal(a, b, {}, Lower, Lower);
}

}  // namespace Engine
