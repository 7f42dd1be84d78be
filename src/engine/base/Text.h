#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Texts are UTF-8 everywhere. Where something counts in UTF-16 units, it converts at its edge. Each wrong
/// byte or lone surrogate becomes one U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
void AppendCodePoint(std::string& text, char32_t codePoint);
void AppendCodePoint(std::u16string& text, char32_t codePoint);
/// Takes the first code point off a text that is not empty.
char32_t TakeCodePoint(std::string_view& text);

/// `for (char32_t c : CodePoints(text))`
class CodePoints {
public:
    explicit CodePoints(std::string_view text) : text(text) {}

    class Iterator {
    public:
        explicit Iterator(std::string_view rest) : rest(rest) {}
        char32_t operator*() const {
            std::string_view copy = rest;
            return TakeCodePoint(copy);
        }
        Iterator& operator++() {
            TakeCodePoint(rest);
            return *this;
        }
        bool operator==(const Iterator& other) const { return rest.size() == other.rest.size(); }

    private:
        std::string_view rest;
    };
    Iterator begin() const { return Iterator(text); }
    Iterator end() const { return Iterator({}); }

private:
    std::string_view text;
};

namespace Detail {

/// A number or text for Format, which lives only during the call.
class FormatArgument {
public:
    template <std::integral T>
    FormatArgument(T number)
        : kind(std::signed_integral<T> ? Signed : Unsigned), bits(std::uint64_t(number)) {}
    FormatArgument(bool flag) : FormatArgument(std::string_view(flag ? "true" : "false")) {}
    FormatArgument(char letter) = delete;
    FormatArgument(float number) : kind(Float), single(number) {}
    FormatArgument(double number) : kind(Double), number(number) {}
    FormatArgument(std::string_view text) : kind(Text), text(text) {}
    FormatArgument(const std::string& text) : kind(Text), text(text) {}
    FormatArgument(const char* text) : kind(Text), text(text) {}

    void AppendTo(std::string& out) const;

private:
    enum Kind { Signed, Unsigned, Float, Double, Text } kind;
    union {
        std::uint64_t bits;
        float single;
        double number;
        std::string_view text;
    };
};

std::string Format(std::string_view pattern, std::initializer_list<FormatArgument> arguments);

}  // namespace Detail

/// Puts numbers and texts in the places `{0}`, `{1}` of a pattern. Whatever else stands in braces stays.
template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    return Detail::Format(pattern, {Detail::FormatArgument(arguments)...});
}
/// A number with exactly so many decimals.
std::string FixedText(double number, int decimals);

/// The parts lie in the text that was given. An empty text has one empty part.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
/// Without the blanks, tabs and line ends around it.
std::string_view Trim(std::string_view text);
std::string ReplaceAll(std::string_view text, std::string_view what, std::string_view by);
/// Only the letters A to Z have a case here.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

}  // namespace Engine
