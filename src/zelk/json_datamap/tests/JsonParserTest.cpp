#include "zelk/json_datamap/json/JsonParser.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "zelk/json_datamap/json/Json.h"
#include "zelk/json_datamap/json/JsonBuilder.h"

namespace Zelk {
namespace {

using testing::HasSubstr;

std::string Error(std::string_view text) {
    try {
        Json::Parse(text);
        return "none";
    } catch (const FormatError& error) {
        return error.what();
    }
}

TEST(JsonParserTest, ReadsHardCases) {
    struct Case {
        std::string_view text;
        JsonValue value;
    };
    const double infinity = std::numeric_limits<double>::infinity();
    const Case cases[] = {
        {" \t\r\n[ 1 , 2.5,\ntrue,null , \"x\" ] ", JsonList{1.0, 2.5, true, nullptr, "x"}},
        {R"({"a":{},"b":[[]],"":false})",
         JsonDictionary{{"a", JsonDictionary()}, {"b", JsonList(1, JsonList())}, {"", false}}},
        {"0.3", 0.3},
        {"-2.5e2", -250.0},
        {"1E-3", 0.001},
        {"123456789.123456789", 123456789.123456789},
        {"1.7976931348623157e308", std::numeric_limits<double>::max()},
        {"5e-324", std::numeric_limits<double>::denorm_min()},
        {"9223372036854775808", 0x1p63},
        {"123456789012345678901234567890", 123456789012345678901234567890.0},
        {"1e+1000", infinity},
        {"-1e1000", -infinity},
        {"0.0000001e400", infinity},
        {"1e-400", 0.0},
        {"1000e-99999999999999999999", 0.0},
        {R"("\"\\\/\b\f\n\r\t")", "\"\\/\b\f\n\r\t"},
        {R"("\u0041\u00e9\u3042")", "Aéあ"},
        {R"("\ud83d\ude82!")", "🚂!"},
        {R"("\ud83d?\ude82\ud83d\u0041")",
         "\uFFFD?\uFFFD\uFFFD"
         "A"},
        {"\"でん\xFF\"", "でん\uFFFD"},
        // More than the standard asks for.
        {"1 2", 1.0},
        {"{} and so on", JsonDictionary()},
        {"007", 7.0},
        {"\"a\n\x01\"", "a\n\x01"},
    };
    for (const Case& each : cases) EXPECT_TRUE(Json::Parse(each.text) == each.value) << each.text;
    EXPECT_EQ(std::get<std::string>(Json::Parse(R"("\u0000.")")), std::string("\0.", 2));
    EXPECT_EQ(std::get<double>(Json::Parse(R"({"a":{"b":5}})")["a"]["b"]), 5);
}

TEST(JsonParserTest, SaysWhatIsWrong) {
    EXPECT_EQ(Error("{\"a\": 1,\n\"b\": 2, }\n"), "Expect \" : } in \"b\": 2, }");
    EXPECT_EQ(Error("[1 2]"), "Expect , : 2 in [1 2]");
    EXPECT_EQ(Error("nul"), "Expect l : \uFFFF in nul");
    EXPECT_EQ(Error("+1"), "Bad Charactor + 43");
    EXPECT_EQ(Error(".5"), "Bad Charactor . 46");
    EXPECT_EQ(Error(""), "Bad Charactor \uFFFF -1");
    EXPECT_EQ(Error("[é"), "Bad Charactor Ã 195");
    EXPECT_THAT(Error(R"({"a":1,"a":2})"), HasSubstr("'a' stands twice"));
    for (const char* text : {"-", "1.", "1e", "1e+", "\"", "\"\\", "\"\\x\"", "\"\\u12\"", "\"\\u12g4\"", "[",
                             "[1,", "{", "{\"a\"", "{\"a\":", "{1:2}", "tru", "[1,]", "\"\\ud83d\\u12\""})
        EXPECT_NE(Error(text), "none") << text;

    EXPECT_EQ(Error(std::string(1000, '[') + std::string(1000, ']')), "none");
    EXPECT_THAT(Error(std::string(1'000'000, '[')), HasSubstr("too deeply"));
}

}  // namespace
}  // namespace Zelk
