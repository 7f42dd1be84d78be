#include "zelk/json_datamap/json/Json.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/json_datamap/json/JsonBuilder.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pointee;

enum class Weather : std::uint8_t { Sun, Snow };

struct Stop {
    static const Type<Stop> type;
    std::string name = "?";
    int minutes = 1;
    std::vector<int> doors;
    bool operator==(const Stop&) const = default;
};
const Type<Stop> Stop::type{"JsonTestStop",
                            {{"name", &Stop::name}, {"minutes", &Stop::minutes}, {"doors", &Stop::doors}}};

struct Line {
    static const Type<Line> type;
    int number = 1;
    std::int64_t ticks = 2;
    float speed = 3;
    double length = 4;
    bool isOpen = false;
    std::string text = "5";
    Weather weather = Weather::Sun;
    std::vector<Stop> stops;
    std::vector<int> cars;
    SerializableDictionary<int, std::string> signs;
    std::shared_ptr<Stop> end;
    std::string last = "untouched";
};
const Type<Line> Line::type{"JsonTestLine",
                            {{"number", &Line::number},
                             {"ticks", &Line::ticks},
                             {"speed", &Line::speed},
                             {"length", &Line::length},
                             {"isOpen", &Line::isOpen},
                             {"text", &Line::text},
                             {"weather", &Line::weather},
                             {"stops", &Line::stops},
                             {"cars", &Line::cars},
                             {"signs", &Line::signs},
                             {"end", &Line::end},
                             {"last", &Line::last}}};

struct Errors {
    std::vector<std::string> texts;
    Log::Listener listener{[this](const Log::Entry& entry) { texts.push_back(entry.text); }};
};

}  // namespace
}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::Weather> Engine::enumerationNames<Zelk::Weather>{
    {{"Sun", Zelk::Weather::Sun}, {"Snow", Zelk::Weather::Snow}}};

namespace Zelk {
namespace {

TEST(JsonTest, RecordsComeBack) {
    Line line;
    line.number = -7;
    line.ticks = 9'007'199'254'740'993;  // More than a double holds.
    line.speed = 0.7f;
    line.length = 1234.56789012;
    line.isOpen = true;
    line.text = "でん\n\"12\"";
    line.weather = Weather::Snow;
    line.stops = {{"A", 3, {1, 2}}, {"B", 4, {}}};
    line.signs.Add(2, "two");
    line.signs.Add(-1, "minus one");
    line.end = std::make_shared<Stop>(Stop{"end", 0, {5}});

    JsonBuilder json;
    json.Build(line);
    EXPECT_EQ(json.RawData(),
              R"({"number":-7,"ticks":9007199254740993,"speed":0.7,"length":1234.56789012,"isOpen":true,)"
              R"("text":"でん\n\"12\"","weather":"Snow",)"
              R"("stops":[{"name":"A","minutes":3,"doors":[1,2]},{"name":"B","minutes":4,"doors":[]}],)"
              R"("cars":[],"signs":{"2":"two","-1":"minus one"},)"
              R"("end":{"name":"end","minutes":0,"doors":[5]},"last":"untouched"})");
    auto copy = Json::Parse<Line>(json.RawData());
    EXPECT_EQ(JsonBuilder().Build(copy).RawData(), json.RawData());
    EXPECT_EQ(copy.speed, line.speed);
    EXPECT_EQ(copy.length, line.length);
    EXPECT_EQ(copy.stops, line.stops);
    EXPECT_EQ(Json::Parse<std::vector<Stop>>(JsonBuilder().Build(line.stops).RawData()), line.stops);
}

struct Signboard {
    static const Type<Signboard> type;
    virtual ~Signboard() = default;
    std::string text;
};
const Type<Signboard> Signboard::type{"JsonTestSign", {{"text", &Signboard::text}}};
struct LitSign final : Signboard {
    static const Type<LitSign> type;
    int lamps = 2;
};
const Type<LitSign> LitSign::type{"JsonTestLitSign", Signboard::type, {{"lamps", &LitSign::lamps}}};

class Lorry final : public Object {
public:
    static const Type<Lorry> type;
    int seats = 40;
    Ref<Lorry> next;
};
const Type<Lorry> Lorry::type{
    "JsonTestLorry", Object::type, {{"seats", &Lorry::seats}, {"next", &Lorry::next}}};

struct Depot {
    static const Type<Depot> type;
    int CountSigns() const { return int(signs.size()); }
    std::vector<std::shared_ptr<Signboard>> signs;
    std::unique_ptr<Signboard> roof = std::make_unique<LitSign>();
    Ref<Lorry> lorry;
    JsonValue notes;
    int visitors = 0;
};
const Type<Depot> Depot::type{"JsonTestDepot",
                              {{"signs", &Depot::signs},
                               {"signCount", &Depot::CountSigns},
                               {"roof", &Depot::roof},
                               {"lorry", &Depot::lorry},
                               {"notes", &Depot::notes},
                               {"visitors", &Depot::visitors, Unsaved{}}}};

TEST(JsonTest, AllThatIsWrittenCanBeRead) {
    Depot depot;
    depot.signs = {std::make_shared<Signboard>(), nullptr};
    depot.signs[0]->text = "Exit";
    static_cast<LitSign&>(*depot.roof).lamps = 7;
    depot.lorry = New<Lorry>();
    depot.notes = JsonDictionary{{"a", JsonList{"12", 12.5, true, nullptr}}};
    depot.visitors = 3;
    const std::string text(JsonBuilder().Build(depot).RawData());
    EXPECT_EQ(text, R"({"signs":[{"text":"Exit"},null],"signCount":2,"roof":{"text":"","lamps":7},)"
                    R"("lorry":{"seats":40,"next":null},"notes":{"a":["12",12.5,true,null]},"visitors":3})");

    auto copy = Json::Parse<Depot>(text);
    EXPECT_EQ(copy.signs[0]->text, "Exit");
    EXPECT_EQ(copy.signs[1], nullptr);
    EXPECT_EQ(static_cast<LitSign&>(*copy.roof).lamps, 7) << "of the class that was there";
    EXPECT_EQ(copy.lorry, nullptr) << "nothing here could make one";
    EXPECT_EQ(copy.notes, depot.notes);
    EXPECT_EQ(copy.visitors, 3);
    copy = Json::Parse<Depot>(R"({"signs": [{"JsonTestLitSign": {"lamps": 5}}]})");
    EXPECT_EQ(static_cast<LitSign&>(*copy.signs[0]).lamps, 5);

    depot.lorry->next = depot.lorry;
    EXPECT_THROW(JsonBuilder().Build(depot), InvalidOperationError);
    DestroyNow(depot.lorry);
}

TEST(JsonTest, TakesWhatSaysTheSame) {
    auto line = Json::Parse<Line>(R"({
        "unknown": {"a": [1, {"b": 2}]}, "number": "12", "ticks": 3.0, "speed": 1e1, "length": "0.5",
        "isOpen": "true", "text": 12.0, "weather": 1, "cars": [], "stops": null, "last": null})");
    EXPECT_EQ(line.number, 12);
    EXPECT_EQ(line.ticks, 3);
    EXPECT_EQ(line.speed, 10);
    EXPECT_EQ(line.length, 0.5);
    EXPECT_TRUE(line.isOpen);
    EXPECT_EQ(line.text, "12");
    EXPECT_EQ(line.weather, Weather::Snow);
    EXPECT_EQ(line.last, "");
}

TEST(JsonTest, AMistakeCostsTheRestOfItsObject) {
    Errors errors;
    auto line = Json::Parse<Line>(
        R"({"number": 5, "stops": [{"minutes": "x", "doors": [1]}, {"minutes": 2}], "cars": [3], "last": "new"})");
    EXPECT_THAT(errors.texts, ElementsAre(HasSubstr("JsonTestStop.minutes")));
    EXPECT_THAT(line.stops, ElementsAre(Stop{"?", 1, {}}, Stop{"?", 2, {}}));
    EXPECT_THAT(line.cars, ElementsAre(3));
    EXPECT_EQ(line.last, "new");

    line = Json::Parse<Line>(R"({"number": 5, "cars": {"no": "list"}, "last": "new"})");
    EXPECT_EQ(errors.texts.size(), 2u);
    EXPECT_EQ(line.number, 5);
    EXPECT_EQ(line.last, "untouched");

    line = Json::Parse<Line>(R"({"speed": 1e+1000, "last": "new"})");
    EXPECT_EQ(line.speed, 3) << "infinity says nothing";
    EXPECT_EQ(line.last, "new");
    EXPECT_EQ(errors.texts.size(), 2u);

    EXPECT_THROW(Json::Parse<Line>("[1]"), FormatError);
    for (const char* name : {"name", "unknown"}) {
        std::string member = "\"" + std::string(name) + "\": \"a\"";
        EXPECT_THROW(Json::Parse<Line>("{\"end\": {" + member + ", " + member + "}}"), FormatError) << name;
    }
}

TEST(JsonTest, ADefaultBehindAPointerFillsWhatIsMissing) {
    Line usual;
    usual.end = std::make_shared<Stop>(Stop{"usual", 6, {7}});
    auto line = Json::Parse(R"({"end": {"minutes": 9}})", usual);
    EXPECT_EQ(*line.end, (Stop{"usual", 9, {7}}));
    EXPECT_EQ(usual.end->minutes, 6);
    EXPECT_EQ(Json::Parse(R"({"end": null})", usual).end, nullptr);

    std::vector<std::shared_ptr<Stop>> ends =
        Json::Parse(R"([{"minutes": 9}, {"name": "B"}])", Json::List(usual.end));
    EXPECT_THAT(ends, ElementsAre(Pointee(Stop{"usual", 9, {7}}), Pointee(Stop{"B", 6, {7}})));
}

TEST(JsonTest, ADefaultFillsWhatIsMissing) {
    Line usual;
    usual.number = 8;
    usual.stops = Json::List(Stop{"usual", 6, {7}});
    usual.cars = {1, 2, 3};
    auto line = Json::Parse(R"({"text": "y", "stops": [{"minutes": 9}, {"name": "B", "doors": []}]})", usual);
    EXPECT_EQ(line.number, 8);
    EXPECT_EQ(line.text, "y");
    EXPECT_THAT(line.stops, ElementsAre(Stop{"usual", 9, {7}}, Stop{"B", 6, {}}));
    EXPECT_THAT(line.cars, ElementsAre(1, 2, 3));
    EXPECT_THROW(Json::Parse(R"({"number": null})", usual), FormatError);
    EXPECT_THROW(Json::Parse(R"({"stops": [{"minutes": 1.5}]})", usual), FormatError);
}

}  // namespace
}  // namespace Zelk
