/*
 * Turns described objects into JSON and back, and copies them member by member. Each class has a
 * static Type that lists its members by name and may name hooks to run before saving and after
 * loading. The records below combine nested members, lists, shared pointers, enumerations and a
 * base class, so that one round trip passes through them all. Problems with single members go to
 * the log, which the tests read through a Listener, while a text that is broken as a whole throws
 * FormatError.
 */
#include "engine/base/Saved.h"

#include <gmock/gmock.h>

#include <limits>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

// The gap before Rain makes its number differ from its position. JSON holds the number 4, neither
// the name nor the index 1.
enum class Weather : std::uint8_t { Sun, Rain = 4 };

}  // namespace

// A specialization must stand in a namespace that encloses its template, so the unnamed namespace
// is closed around this one.
template <>
inline const EnumerationNames<Weather> enumerationNames<Weather>{
    {{"Sun", Weather::Sun}, {"Rain", Weather::Rain}}};

namespace {

/// A map as records hold it, which reads an older form too.
template <class K, class V>
struct Dictionary {
    struct Pair {
        K k{};
        V v{};
        static const Type<Pair> type;
    };
    std::vector<K> keys;
    std::vector<V> values;
    std::vector<Pair> data;

    // Runs after loading and folds the older form into the newer: keys [1,2] with values [10,20]
    // become the pairs {1,10} and {2,20}. Both old lists are then emptied, so the next save writes
    // data alone.
    void Upgrade() {
        // Without values there is no older form to convert, and data must stay as it was loaded.
        if (values.empty()) return;
        data.clear();
        for (std::size_t i = 0; i < keys.size(); i++) data.push_back({keys[i], values[i]});
        keys.clear();
        values.clear();
    }
    static const Type<Dictionary> type;
};
template <class K, class V>
const Type<typename Dictionary<K, V>::Pair> Dictionary<K, V>::Pair::type{"Pair",
                                                                         {{"k", &Pair::k}, {"v", &Pair::v}}};
template <class K, class V>
const Type<Dictionary<K, V>> Dictionary<K, V>::type{
    "Dictionary",
    {{"keys", &Dictionary::keys}, {"values", &Dictionary::values}, {"data", &Dictionary::data}},
    {.afterLoad = &Dictionary::Upgrade}};

/// Its text is only made when it is saved, and it knows where it was loaded.
struct Ticket {
    int number = 0;
    std::string text;
    const Ticket* place = nullptr;

    // Changes the object that is being saved, so the text can be seen in it after the save.
    void MakeText() { text = std::to_string(number); }
    // Notes the address at which the hook ran. If loading ran it on a temporary and moved the
    // result afterwards, place would point elsewhere.
    void Loaded() { place = this; }
    static const Type<Ticket> type;
};
const Type<Ticket> Ticket::type{"Ticket",
                                {{"number", &Ticket::number}, {"text", &Ticket::text}},
                                {.beforeSave = &Ticket::MakeText, .afterLoad = &Ticket::Loaded}};

struct BaseRecord {
    std::int64_t ticks = 0;
    static const Type<BaseRecord> type;
};
const Type<BaseRecord> BaseRecord::type{"BaseRecord", {{"ticks", &BaseRecord::ticks}}};

struct Record : BaseRecord {
    bool flag = false;
    float speed = 0;
    double factor = 0;
    std::string text;
    // Defaults that are not empty show whether loading replaced the list, added to it or left it
    // alone.
    std::vector<int> list{1, 2};
    Weather weather = Weather::Rain;
    Ticket ticket;
    std::vector<Ticket> tickets;
    std::shared_ptr<Ticket> shared;
    static const Type<Record> type;
};
// The members of the base come first, which is why ticks leads the JSON.
const Type<Record> Record::type{"Record",
                                BaseRecord::type,
                                {
                                    {"flag", &Record::flag},
                                    {"speed", &Record::speed},
                                    {"factor", &Record::factor},
                                    {"text", &Record::text},
                                    {"list", &Record::list},
                                    {"weather", &Record::weather},
                                    {"ticket", &Record::ticket},
                                    {"tickets", &Record::tickets},
                                    {"shared", &Record::shared},
                                }};

TEST(Saved, WritesExactJson) {
    Record record;
    // This is beyond 2^53, where a double no longer holds every whole number, so it must be
    // written as an integer.
    record.ticks = 3155378975999999999;
    // The float has to be written with the digits that a float needs. Widened to a double first,
    // it would come out as 0.10000000149011612.
    record.speed = 0.1f;
    record.factor = 0.1;
    record.text = "a\"b\n駅";
    record.tickets.resize(1);
    record.tickets[0].number = 5;
    EXPECT_EQ(
        ToJson(record),
        R"({"ticks":3155378975999999999,"flag":false,"speed":0.1,"factor":0.1,"text":"a\"b\n駅","list":[1,2],)"
        R"("weather":4,"ticket":{"number":0,"text":"0"},"tickets":[{"number":5,"text":"5"}],"shared":null})");
    EXPECT_EQ(record.tickets[0].text, "5") << "hooks work on the object itself";
}

TEST(Saved, ReadsBackWhatItWrote) {
    Record record;
    record.shared = std::make_shared<Ticket>(Ticket{7, "", nullptr});
    // Among these are the smallest and the largest positive double, and below them the same two
    // for float. Each must come back as the very same number.
    const double numbers[] = {0.1, -0.0, 1e22, 5e-324, 1.7976931348623157e308, 1 / 3.0};
    const float singles[] = {0.1f, 16777216, 1e-45f, 3.4028235e38f, 1 / 3.f, 123456.79f};
    for (int i = 0; i < 6; i++) {
        record.factor = numbers[i];
        record.speed = singles[i];
        // Even rounds take the largest 64-bit number and odd rounds the smallest, neither of which
        // may pass through a double.
        record.ticks =
            i % 2 ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
        std::unique_ptr<Record> copy = FromJson<Record>(ToJson(record));
        EXPECT_EQ(copy->factor, numbers[i]);
        EXPECT_EQ(copy->speed, singles[i]);
        EXPECT_EQ(copy->ticks, record.ticks);
        EXPECT_EQ(copy->weather, Weather::Rain);
        EXPECT_EQ(copy->shared->number, 7);
        EXPECT_EQ(copy->shared->place, copy->shared.get());
    }
}

struct Curve {
    std::vector<float> heights;
    double length = 0;
    static const Type<Curve> type;
};
const Type<Curve> Curve::type{"Curve", {{"heights", &Curve::heights}, {"length", &Curve::length}}};

TEST(Saved, ReadsBackWhatIsInfiniteOrNoNumber) {
    // JSON has no literal for infinity or for what is no number, so these take a form of their
    // own, in lists as well as in single members.
    Curve curve{{1, INFINITY, -INFINITY, NAN}, double(INFINITY)};
    std::unique_ptr<Curve> copy = FromJson<Curve>(ToJson(curve));
    EXPECT_THAT(copy->heights, testing::ElementsAre(1, INFINITY, -INFINITY, testing::IsNan()));
    EXPECT_EQ(copy->length, INFINITY);
}

TEST(Saved, CopiesRunTheHooksOnce) {
    Record record;
    record.ticket.number = 5;
    record.tickets.resize(2);
    record.shared = std::make_shared<Ticket>(Ticket{7, "", nullptr});
    Record copy;
    CopyMembers(Record::type, &copy, &record, {});
    // The text was empty before the call, so "5" shows that MakeText has run. The places below
    // show that Loaded ran on the copies where they finally lie.
    EXPECT_EQ(copy.ticket.text, "5");
    EXPECT_EQ(copy.ticket.place, &copy.ticket);
    EXPECT_EQ(copy.tickets[1].place, &copy.tickets[1]);
    EXPECT_EQ(copy.shared->text, "7");
    EXPECT_EQ(copy.shared->place, copy.shared.get());
}

TEST(Saved, OverwritesOnlyWhatIsThere) {
    Record record;
    record.factor = 3;
    record.tickets = {{1, "old", nullptr}, {2, "old", nullptr}};
    // The local copy keeps the old ticket alive. Its address therefore cannot be used again for
    // the new one, which would spoil the comparison below.
    auto shared = record.shared = std::make_shared<Ticket>();
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // The text opens with a UTF-8 byte order mark, which is skipped. 9223372036854775808 is one
    // more than the largest 64-bit number, and 300 does not fit the 8-bit enumeration. Unknown
    // members are passed over without a word, and of the two values for text the later null wins.
    EXPECT_TRUE(FromJsonOverwrite(
        "\xEF\xBB\xBF{\"list\":[7],\"unknown\":{\"a\":1},\"flag\":\"no\",\"ticks\":9223372036854775808,"
        "\"weather\":300,\"speed\":\"1\",\"ticket\":5,\"tickets\":[{\"number\":3},{\"text\":\"new\"}],"
        "\"shared\":{\"number\":4},\"text\":\"a\",\"text\":null}",
        record));
    EXPECT_EQ(record.list, std::vector<int>{7});
    // A member that the text does not name keeps its value.
    EXPECT_EQ(record.factor, 3);
    EXPECT_EQ(record.text, "");
    EXPECT_FALSE(record.flag);
    EXPECT_EQ(record.weather, Weather::Rain);
    ASSERT_EQ(record.tickets.size(), 2u);
    EXPECT_EQ(record.tickets[0].text, "") << "elements are always new";
    EXPECT_EQ(record.tickets[1].text, "new");
    EXPECT_EQ(record.tickets[1].place, &record.tickets[1]) << "hooks work on the object itself";
    EXPECT_NE(record.shared, shared) << "others may hold the old one";
    EXPECT_EQ(record.shared->number, 4);
    // The problems come in the order of the text. None of them stops the loading, and the members
    // concerned keep their old values.
    EXPECT_THAT(problems, testing::ElementsAre("Record.flag: true or false is wanted here",
                                               "Record.ticks: a whole number is wanted here",
                                               "Record.weather: '300' is none of Sun, Rain",
                                               "Record.speed: a number is wanted here",
                                               "Record.ticket: the members of a Ticket are wanted here"));
}

TEST(Saved, EmptyTextsAreNothingAndBrokenOnesAreErrors) {
    Record record;
    // Nothing, blanks, null and a lone byte order mark all count as no object, which is told apart
    // from an error.
    for (const char* text : {"", "  \n", "null", "\xEF\xBB\xBF"}) {
        EXPECT_EQ(FromJson<Record>(text), nullptr) << text;
        EXPECT_FALSE(FromJsonOverwrite(text, record)) << text;
    }
    // In turn these are cut off, closed once too often, a list, a number, not valid UTF-8, and
    // lacking quotes around a name.
    for (const char* text :
         {"{\"list\":[8],", "{\"list\":[8]}}", "[]", "5", "{\"list\":[8],\"text\":\"\xFF\"}", "{list:[8]}"}) {
        EXPECT_THROW(FromJsonOverwrite(text, record), FormatError) << text;
        // Several of these texts hold a readable list [8] before the fault. It must not arrive, so
        // the whole text has to be checked before the first member is written.
        EXPECT_EQ(record.list, (std::vector<int>{1, 2})) << text;
    }
}

TEST(Saved, DictionariesReadTheirOlderForm) {
    using Numbers = Dictionary<int, int>;
    auto numbers = FromJson<Numbers>(R"({"keys":[1,2],"values":[10,20]})");
    EXPECT_EQ(ToJson(*numbers), R"({"keys":[],"values":[],"data":[{"k":1,"v":10},{"k":2,"v":20}]})");
    // With no values Upgrade returns early, so the keys stay where they are.
    EXPECT_EQ(ToJson(*FromJson<Numbers>(R"({"keys":[1],"values":[]})")),
              R"({"keys":[1],"values":[],"data":[]})");

    using Nested = Dictionary<std::string, Numbers>;
    // The outer dictionary has the newer form and the one inside it the older. The hook has to run
    // for each nested object too.
    auto nested = FromJson<Nested>(R"({"data":[{"k":"a","v":{"keys":[3],"values":[4]}}]})");
    EXPECT_EQ(
        ToJson(*nested),
        R"({"keys":[],"values":[],"data":[{"k":"a","v":{"keys":[],"values":[],"data":[{"k":3,"v":4}]}}]})");
}

TEST(Saved, MakesClassesThatAreKnownOnlyAtRunTime) {
    // The name looked up is the one given in the definition of Ticket::type. The caller has to
    // cast to the matching class, since a static cast checks nothing.
    const TypeInfo* type = TypeInfo::TryFind("Ticket");
    auto ticket = std::static_pointer_cast<Ticket>(FromJson("{\"number\":8}", *type));
    EXPECT_EQ(ticket->number, 8);
    EXPECT_EQ(FromJson("null", *type), nullptr);
    EXPECT_THROW(FromJson("{", *type), FormatError);
}

}  // namespace
}  // namespace Engine
