#include <charconv>
#include <cmath>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

using Arguments = std::span<const TextArg>;

constexpr bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

/// Only places that are a single digit. False when there are others.
bool AppendSimple(std::string& builder, std::string_view format, Arguments arguments) {
    for (std::size_t i = 0; i < format.size(); i++) {
        if (format[i] != '{') {
            builder += format[i];
            continue;
        }
        bool isSimple = i + 2 < format.size() && IsDigit(format[i + 1]) && format[i + 2] == '}';
        std::size_t index = isSimple ? std::size_t(format[i + 1] - '0') : arguments.size();
        if (index >= arguments.size()) return false;
        arguments[index].AppendTo(builder);
        i += 2;
    }
    return true;
}

/// Two places with commas between the thousands, say.
std::string WithCommas(std::string number) {
    auto point = std::ptrdiff_t(std::min(number.find('.'), number.size()));
    std::ptrdiff_t first = number.starts_with('-') ? 1 : 0;
    for (std::ptrdiff_t i = point - 3; i > first; i -= 3) number.insert(std::size_t(i), ",");
    return number;
}

/// `{index,width:kind}`, taken apart.
class Place {
public:
    Place(std::string_view format, std::string_view text) : format(format), rest(text) {
        index = TakeNumber();
        if (Take(',')) {
            isLeft = Take('-');
            width = TakeNumber();
        }
        if (Take(':') && !rest.empty()) {
            kind = rest.front();
            rest.remove_prefix(1);
            if (!rest.empty()) digits = TakeNumber();
        }
        if (!rest.empty()) Fail();
    }

    void AppendTo(std::string& builder, Arguments arguments) const {
        if (index >= int(arguments.size())) Fail();
        std::string text = Write(arguments[std::size_t(index)]);
        std::size_t letters = ToUtf16(text).size();
        std::string blanks(std::size_t(width) > letters ? std::size_t(width) - letters : 0, ' ');
        builder += isLeft ? text + blanks : blanks + text;
    }

private:
    [[noreturn]] void Fail() const {
        throw FormatError("No text can be made of '" + std::string(format) + "' with these arguments.");
    }
    bool Take(char letter) {
        if (!rest.starts_with(letter)) return false;
        rest.remove_prefix(1);
        return true;
    }
    int TakeNumber() {
        int number = 0;
        auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
        if (error != std::errc() || number < 0 || number > 1000) Fail();
        rest.remove_prefix(std::size_t(end - rest.data()));
        return number;
    }

    std::string Write(const TextArg& argument) const {
        if (kind == 0 || (!argument.IsInt() && !argument.IsFloat())) {
            std::string text;
            argument.AppendTo(text);
            return text;
        }
        std::int64_t whole = argument.IsInt() ? argument.ToInt() : 0;
        switch (kind) {
            case 'F':
            case 'f':
                return WriteFixed(argument);
            case 'N':
            case 'n':
                return WithCommas(WriteFixed(argument));
            case 'D':
            case 'd':
                if (argument.IsInt())
                    return whole < 0 ? WithZeros(0 - std::uint64_t(whole), 10, "-")
                                     : WithZeros(std::uint64_t(whole), 10, "");
                break;
            case 'X':
            case 'x':
                if (argument.IsInt())
                    return WithZeros(whole == int(whole) ? std::uint32_t(whole) : std::uint64_t(whole), 16,
                                     "");
                break;
            default:
                break;
        }
        Fail();
    }
    std::string WriteFixed(const TextArg& argument) const {
        int decimals = digits < 0 ? 2 : digits;
        if (!argument.IsInt()) return FixedText(argument.ToDouble(), decimals);
        // As a number with a fraction, a large one would lose its last digits.
        return std::to_string(argument.ToInt()) + FixedText(0, decimals).substr(1);
    }
    std::string WithZeros(std::uint64_t number, int base, std::string sign) const {
        char text[32];
        char* end = std::to_chars(text, std::end(text), number, base).ptr;
        if (kind == 'X') std::transform(text, end, text, [](char c) { return c >= 'a' ? char(c - 32) : c; });
        auto length = int(end - text);
        return sign + std::string(std::size_t(std::max(0, digits - length)), '0') + std::string(text, end);
    }

    std::string_view format, rest;
    int index = 0;
    int width = 0;
    bool isLeft = false;
    char kind = 0;  // 0 for none.
    int digits = -1;
};

void AppendComposite(std::string& builder, std::string_view format, Arguments arguments) {
    for (std::size_t i = 0; i < format.size(); i++) {
        char letter = format[i];
        bool isDouble = i + 1 < format.size() && format[i + 1] == letter;
        if ((letter != '{' && letter != '}') || isDouble) {
            builder += letter;
            if (letter == '{' || letter == '}') i++;
            continue;
        }
        std::size_t end = letter == '{' ? format.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos)
            throw FormatError("A brace stands alone in '" + std::string(format) + "'.");
        Place(format, format.substr(i + 1, end - i - 1)).AppendTo(builder, arguments);
        i = end;
    }
}

template <class T>
void AppendNumber(std::string& builder, T number) {
    char text[24];
    builder.append(text, std::to_chars(text, std::end(text), number).ptr);
}

template <class T>
void AppendFixed(std::string& builder, T number, int digits) {
    if (std::isnan(number)) {
        builder += "[NaN]";
        return;
    }
    if (std::isinf(number)) {
        builder += "[Inf]";
        return;
    }
    T size = std::abs(number);
    if (size >= T(1e100L)) {
        builder += "[Bad Number]";
        return;
    }
    // Without digits, what is left of a small number has no sign either.
    if (number < 0 && (digits > 0 || size >= 1)) builder += '-';
    char whole[128];
    builder.append(whole,
                   std::to_chars(whole, std::end(whole), std::floor(size), std::chars_format::fixed).ptr);
    if (digits <= 0) return;
    builder += '.';
    // Large numbers have no fraction, and become infinite.
    if (size == std::floor(size)) {
        builder.append(std::size_t(digits), '0');
        return;
    }
    T scale = 1;
    for (int i = 0; i < digits; i++) {
        scale *= 10;
        builder += char('0' + int(std::fmod(std::floor(size * scale), T(10))));
    }
}

}  // namespace

void TextUtil::AppendFormatText(std::string& builder, std::string_view format, Arguments arguments) {
    if (arguments.empty()) {
        builder += format;
        return;
    }
    std::size_t before = builder.size();
    if (AppendSimple(builder, format, arguments)) return;
    builder.resize(before);
    std::string text;
    AppendComposite(text, format, arguments);
    builder += text;
}

void TextUtil::AppendInt(std::string& builder, std::int32_t number) { AppendNumber(builder, number); }
void TextUtil::AppendLong(std::string& builder, std::int64_t number) { AppendNumber(builder, number); }
void TextUtil::AppendFloat(std::string& builder, float number, int presition) {
    AppendFixed(builder, number, presition);
}
void TextUtil::AppendDouble(std::string& builder, double number, int presition) {
    AppendFixed(builder, number, presition);
}

}  // namespace Zelk
