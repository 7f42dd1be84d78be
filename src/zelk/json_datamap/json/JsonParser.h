#pragma once

#include <string>
#include <string_view>

#include "zelk/json_datamap/Fwd.h"

namespace Zelk {

/// Reads one JSON value from UTF-8 text. What follows the value is not looked at; zeros before a number and
/// control characters in a string are accepted. Anything else that is no JSON throws a FormatError. Can be
/// used again. Most callers want Json::Parse.
class JsonParser {
public:
    /// The text must stay until it is parsed.
    JsonParser& InitText(std::string_view newText);
    void Parse(IJsonObjectBuilder& builder);

private:
    int PeekCh() const { return position < text.size() ? static_cast<unsigned char>(text[position]) : -1; }
    bool EatCh(char ch);
    void ExpectCh(char ch);
    void EatWhiteSpace();
    void ParseValue(IJsonObjectBuilder& builder, int depth);
    void ParseObject(IJsonObjectBuilder& builder, int depth);
    void ParseArray(IJsonObjectBuilder& builder, int depth);
    void ParseNumber(IJsonObjectBuilder& builder);
    void ParseInteger();
    void ParseWord(std::string_view word);
    std::string ParseString();
    void ParseEscape(std::string& out);
    char32_t ParseHex();
    [[noreturn]] void Fail(std::string_view what) const;
    /// Where the position is, for messages.
    std::string_view Line() const;

    std::string_view text;
    std::size_t position = 0;
};

}  // namespace Zelk
