#include "zelk/json_datamap/json/JsonParser.h"

#include <charconv>
#include <limits>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "zelk/json_datamap/json/IJsonObjectBuilder.h"
#include "zelk/json_datamap/json/detail/JsonText.h"

namespace Zelk {
namespace {

/// Each level costs some stack.
constexpr int deepest = 1000;

/// One character of a message. The end of the text shows as U+FFFF.
std::string ToMessage(int ch) {
    std::string text;
    AppendCodePoint(text, ch < 0 ? 0xFFFF : char32_t(ch));
    return text;
}

/// A number that no double can hold: infinite, or 0 when its first digit stands too far behind the point.
double ToExtreme(std::string_view digits) {
    std::size_t first = digits.find_first_of("123456789");
    std::size_t exponentSign = digits.find_first_of("eE");
    std::size_t point = std::min(digits.find('.'), std::min(exponentSign, digits.size()));
    double order = first < point ? double(point - first) : -double(first - point);
    if (exponentSign != std::string_view::npos) {
        double exponent = 0;
        bool isNegative = digits[exponentSign + 1] == '-';
        for (char c : digits.substr(exponentSign + 1))
            if (c >= '0' && c <= '9') exponent = exponent * 10 + (c - '0');
        order += isNegative ? -exponent : exponent;
    }
    return order > 0 ? std::numeric_limits<double>::infinity() : 0;
}

double ToDouble(std::string_view number) {
    double value = 0;
    auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    if (error == std::errc()) return value;
    return number[0] == '-' ? -ToExtreme(number.substr(1)) : ToExtreme(number);
}

}  // namespace

JsonParser& JsonParser::InitText(std::string_view newText) {
    text = newText;
    return *this;
}

void JsonParser::Parse(IJsonObjectBuilder& builder) {
    position = 0;
    EatWhiteSpace();
    ParseValue(builder, 0);
}

void JsonParser::Fail(std::string_view what) const { throw FormatError(std::string(what)); }

std::string_view JsonParser::Line() const {
    std::size_t at = std::min(position, text.size() - 1);
    std::size_t begin = at == 0 ? std::string_view::npos : text.rfind('\n', at - 1);
    begin = begin == std::string_view::npos ? 0 : begin + 1;
    return text.substr(begin, text.find('\n', at) - begin);
}

bool JsonParser::EatCh(char ch) {
    if (PeekCh() != ch) return false;
    position++;
    return true;
}

void JsonParser::ExpectCh(char ch) {
    if (EatCh(ch)) return;
    std::string line;
    Fail(Format("Expect {0} : {1} in {2}", std::string(1, ch), ToMessage(PeekCh()),
                Detail::ValidText(Line(), line)));
}

void JsonParser::EatWhiteSpace() {
    while (position < text.size() && (text[position] == ' ' || text[position] == '\n' ||
                                      text[position] == '\r' || text[position] == '\t'))
        position++;
}

void JsonParser::ParseValue(IJsonObjectBuilder& builder, int depth) {
    if (depth > deepest) Fail("The values are nested too deeply.");
    switch (int ch = PeekCh()) {
        case '{':
            return ParseObject(builder, depth);
        case '[':
            return ParseArray(builder, depth);
        case '"':
            return builder.String(ParseString());
        case 'n':
            ParseWord("null");
            return builder.Null();
        case 't':
            ParseWord("true");
            return builder.Bool(true);
        case 'f':
            ParseWord("false");
            return builder.Bool(false);
        default:
            if (ch == '-' || (ch >= '0' && ch <= '9')) return ParseNumber(builder);
            Fail(Format("Bad Charactor {0} {1}", ToMessage(ch), ch));
    }
}

void JsonParser::ParseWord(std::string_view word) {
    for (char ch : word) ExpectCh(ch);
}

void JsonParser::ParseObject(IJsonObjectBuilder& builder, int depth) {
    ExpectCh('{');
    EatWhiteSpace();
    if (EatCh('}')) return builder.EmptyObject();
    builder.BeginObject();
    while (true) {
        EatWhiteSpace();
        builder.Label(ParseString());
        EatWhiteSpace();
        ExpectCh(':');
        EatWhiteSpace();
        ParseValue(builder, depth + 1);
        EatWhiteSpace();
        if (EatCh('}')) return builder.EndObject();
        ExpectCh(',');
    }
}

void JsonParser::ParseArray(IJsonObjectBuilder& builder, int depth) {
    ExpectCh('[');
    EatWhiteSpace();
    if (EatCh(']')) return builder.EmptyArray();
    builder.BeginArray();
    while (true) {
        EatWhiteSpace();
        ParseValue(builder, depth + 1);
        EatWhiteSpace();
        if (EatCh(']')) return builder.EndArray();
        ExpectCh(',');
    }
}

void JsonParser::ParseNumber(IJsonObjectBuilder& builder) {
    std::size_t begin = position;
    EatCh('-');
    ParseInteger();
    if (EatCh('.')) ParseInteger();
    if (EatCh('e') || EatCh('E')) {
        if (!EatCh('-')) EatCh('+');
        ParseInteger();
    }
    std::string_view number = text.substr(begin, position - begin);
    builder.Number(ToDouble(number), number);
}

void JsonParser::ParseInteger() {
    std::size_t begin = position;
    while (position < text.size() && text[position] >= '0' && text[position] <= '9') position++;
    if (position == begin) Fail("A number lacks its digits.");
}

std::string JsonParser::ParseString() {
    ExpectCh('"');
    std::string value;
    while (true) {
        std::size_t begin = position;
        while (position < text.size() && text[position] != '"' && text[position] != '\\') position++;
        value.append(text, begin, position - begin);
        if (position == text.size()) Fail("A string has no end.");
        if (text[position++] == '"') break;
        ParseEscape(value);
    }
    std::string mended;
    return Detail::ValidText(value, mended).data() == value.data() ? value : mended;
}

void JsonParser::ParseEscape(std::string& out) {
    constexpr std::string_view letters = "\"\\/bfnrt";
    constexpr std::string_view meanings = "\"\\/\b\f\n\r\t";
    if (EatCh('u')) {
        char32_t c = ParseHex();
        // Two halves of a pair make one character; one half alone is an error of the text.
        bool isFirstHalf = c >= 0xD800 && c < 0xDC00;
        if (isFirstHalf && text.substr(position).starts_with("\\u")) {
            std::size_t between = position;
            position += 2;
            char32_t second = ParseHex();
            if (second >= 0xDC00 && second < 0xE000)
                c = 0x10000 + ((c - 0xD800) << 10) + (second - 0xDC00);
            else
                position = between;
        }
        AppendCodePoint(out, c);
        return;
    }
    std::size_t which = position < text.size() ? letters.find(text[position]) : std::string_view::npos;
    if (which == std::string_view::npos) Fail("A string has a backslash that means nothing.");
    out += meanings[which];
    position++;
}

char32_t JsonParser::ParseHex() {
    std::uint32_t code = 0;
    std::string_view digits = text.substr(position, 4);
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
    if (digits.size() < 4 || error != std::errc() || end != digits.data() + 4)
        Fail("A string has a \\u without four hexadecimal digits.");
    position += 4;
    return code;
}

}  // namespace Zelk
