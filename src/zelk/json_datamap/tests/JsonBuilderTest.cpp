#include "zelk/json_datamap/json/JsonBuilder.h"

#include <gmock/gmock.h>

#include <limits>

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

using testing::HasSubstr;

template <class T>
std::string Json(const T& value) {
    return JsonBuilder().Build(value).ToString();
}

TEST(JsonBuilderTest, WritesWhateverItIsGiven) {
    EXPECT_EQ(Json(nullptr), "null");
    EXPECT_EQ(Json(std::unique_ptr<int>()), "null");
    EXPECT_EQ(Json(std::make_shared<int>(3)), "3");
    EXPECT_EQ(Json(std::optional(true)), "true");
    EXPECT_EQ(Json(static_cast<const char*>(nullptr)), "null");
    EXPECT_EQ(Json(""), R"("")");
    EXPECT_EQ(Json(std::string("でんしゃ")), R"("でんしゃ")");
    EXPECT_EQ(Json("\t\"\\é/\v\n"), "\"\\t\\\"\\\\é/\v\\n\"");
    EXPECT_EQ(Json("\xFF!"), "\"\uFFFD!\"") << "one wrong byte must not spoil the rest";
    EXPECT_EQ(Json(std::vector<std::vector<int>>{{}, {1, 2}}), "[[],[1,2]]");
    EXPECT_EQ(Json(std::vector<bool>{true, false}), "[true,false]");
    const int exits[2][2] = {{1, 2}, {3, 4}};
    EXPECT_EQ(Json(exits), "[[1,2],[3,4]]");
    const char* const names[] = {"Ada", nullptr};
    EXPECT_EQ(Json(names), R"(["Ada",null])");
    EXPECT_EQ(Json(std::map<std::string, int>{}), "{}");
    EXPECT_EQ(Json(std::vector<std::pair<std::string, JsonValue>>{
                  {"b", JsonList{1.0, true, nullptr, JsonList{2.5}}}, {"a", JsonDictionary{{"x", "y"}}}}),
              R"({"b":[1,true,null,[2.5]],"a":{"x":"y"}})");
    EXPECT_EQ(Json(JsonRaw(R"({ "raw" : 1 })")), R"({ "raw" : 1 })");
}

TEST(JsonBuilderTest, WritesWholeNumbersExactly) {
    using Limits = std::numeric_limits<std::int64_t>;
    EXPECT_EQ(Json(0), "0");
    EXPECT_EQ(Json(std::int8_t(-5)), "-5");
    EXPECT_EQ(Json(std::numeric_limits<std::int32_t>::min()), "-2147483648");
    EXPECT_EQ(Json(Limits::min()), "-9223372036854775808");
    EXPECT_EQ(Json(std::int64_t(999'999'999'999'999'999)), "999999999999999999");
    EXPECT_EQ(Json(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615");
    EXPECT_EQ(Json(2.0f), "2");
    EXPECT_EQ(Json(-0.0), "0");
    EXPECT_EQ(Json(1e10f), "10000000000");
    EXPECT_EQ(Json(-1e22), "-10000000000000000000000");
    EXPECT_EQ(Json(std::numeric_limits<double>::max()).size(), 309u);
}

TEST(JsonBuilderTest, CutsFractionsOff) {
    EXPECT_EQ(Json(1.5f), "1.5");
    EXPECT_EQ(Json(-0.5f), "-0.5");
    EXPECT_EQ(Json(3.14159f), "3.1415");
    EXPECT_EQ(Json(0.00001f), "0.0");
    EXPECT_EQ(Json(123456.7f), "123456.704");
    EXPECT_EQ(Json(8388607.5f), "8388607.5");
    EXPECT_EQ(Json(0.1), "0.1");
    EXPECT_EQ(Json(0.57), "0.57");
    EXPECT_EQ(Json(1.0 / 3), "0.33333333");
    EXPECT_EQ(Json(2.9999999999999996), "3.0") << "both sides of the point belong together";
    EXPECT_EQ(Json(123456789012.5), "123456789012.5");
    EXPECT_EQ(Json(std::numeric_limits<double>::quiet_NaN()), "1e+1000");
    EXPECT_EQ(Json(-std::numeric_limits<float>::infinity()), "1e+1000");

    JsonBuilder json;
    json.AppendDouble(2.7, 0);
    json.AppendDouble(2.75, 1);
    json.AppendDouble(0.1, 100);
    EXPECT_EQ(json.RawData(), "22.70.1");
}

struct Board {
    static const Type<Board> type;
    virtual ~Board() = default;
    int corners = 4;
};
const Type<Board> Board::type{"JsonBuilderTestBoard", {{"corners", &Board::corners}}};
struct PaintedBoard final : Board {
    static const Type<PaintedBoard> type;
    std::string text = "Stop";
};
const Type<PaintedBoard> PaintedBoard::type{
    "JsonBuilderTestPaintedBoard", Board::type, {{"text", &PaintedBoard::text}}};

TEST(JsonBuilderTest, WritesAllMembersOfWhatAPointerLeadsTo) {
    std::vector<std::shared_ptr<Board>> boards{std::make_shared<PaintedBoard>(), std::make_shared<Board>(),
                                               nullptr};
    EXPECT_EQ(Json(boards), R"([{"corners":4,"text":"Stop"},{"corners":4},null])");
}

TEST(JsonBuilderTest, WritesPieceByPiece) {
    JsonBuilder json;
    {
        auto object = json.BeginObject();
        json.AppendLabel("trains").AppendAny(std::vector{1, 2});
        auto tracks = json.AppendLabel("tracks").BeginArray();
        json.AppendNull();
        json.AppendString("a");
        json.EndScope();
        json.AppendLabel("\n").AppendBool(false);
    }
    EXPECT_EQ(json.RawData(), R"({"trains":[1,2],"tracks":[null,"a"],"\n":false})");

    json.Clear();
    for (int i = 0; i < 2; i++) json.AppendStringAndCache("駅\n");
    EXPECT_EQ(json.RawData(), R"("駅\n""駅\n")");

    json.Clear();
    EXPECT_THROW(json.AppendLabel("alone"), InvalidOperationError);
    try {
        auto list = json.BeginArray();
        json.AppendInt(1);
        json.AppendLabel("no member");
    } catch (const InvalidOperationError&) {
    }
    EXPECT_EQ(json.RawData(), "[1]") << "what an error leaves is complete";
    json.EndScope();
    EXPECT_THROW(json.EndScope(), InvalidOperationError);
    EXPECT_THROW(json.AppendNull(), InvalidOperationError);
    EXPECT_EQ(json.Build(7).RawData(), "7") << "and it can be used again";
}

TEST(JsonBuilderTest, WritesForPeople) {
    JsonBuilder json;
    json.SetPrittyPrint(true);
    EXPECT_EQ(json.Build(std::map<std::string, int>{{"a", 1}}).RawData(), "{\n  \"a\": 1\n}\n");
    EXPECT_EQ(json.Build(std::vector<std::vector<int>>{{1}, {2}}).RawData(),
              "[\n  [\n    1\n  ]\n  ,\n  [\n    2\n  ]\n  \n]\n");
    EXPECT_EQ(json.Build(std::vector<int>()).RawData(), "[]\n");
    EXPECT_EQ(json.SetPrittyPrint(false).Build(std::vector{1}).RawData(), "[1]");
}

}  // namespace
}  // namespace Zelk
