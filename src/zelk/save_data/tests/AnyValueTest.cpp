#include "zelk/save_data/values/AnyValue.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Saved.h"
#include "zelk/save_data/values/ParameterDictionary.h"
#include "zelk/save_data/values/SerializableDateTime.h"
#include "zelk/save_data/values/SerializableDictionary.h"
#include "zelk/save_data/values/SerializableType.h"

namespace Zelk {
namespace {

struct Ticket {
    static const Type<Ticket> type;
    virtual ~Ticket() = default;
    int price = 0;
};
const Type<Ticket> Ticket::type{"AnyValueTestTicket", {{"price", &Ticket::price}}};
struct DayTicket final : Ticket {
    static const Type<DayTicket> type;
    int days = 1;
};
const Type<DayTicket> DayTicket::type{"AnyValueTestDayTicket", Ticket::type, {{"days", &DayTicket::days}}};

TEST(AnyValueTest, ReadsEveryNumberAsAnyOther) {
    struct Case {
        AnyValue value;
        bool flag;
        std::int32_t small;
        std::int64_t large;
        double number;
        const char* text;
        const char* saved;
    };
    constexpr std::int64_t big = (1ll << 32) + 5;
    const Case cases[] = {
        {{}, true, 7, 7, 7, "none", R"({"type":0,"value":""})"},
        {false, false, 7, 7, 7, "false", R"({"type":1,"value":"false"})"},
        {42, true, 42, 42, 42, "42", R"({"type":2,"value":"42"})"},
        {big, true, 5, big, double(big), "4294967301", R"({"type":3,"value":"4294967301"})"},
        {-2.7f, true, -2, -2, double(-2.7f), "-2.7", R"({"type":4,"value":"-2.7"})"},
        {2.9, true, 2, 2, 2.9, "2.9", R"({"type":5,"value":"2.9"})"},
        {100000.f, true, 100000, 100000, 100000, "100000", R"({"type":4,"value":"100000"})"},
        {1e300, true, -1, INT64_MAX, 1e300, "1e+300", R"({"type":5,"value":"1e+300"})"},
        {-INFINITY, true, 0, INT64_MIN, -INFINITY, "-inf", R"({"type":4,"value":"-inf"})"},
        {double(INFINITY), true, -1, INT64_MAX, INFINITY, "inf", R"({"type":5,"value":"inf"})"},
        {"3", true, 7, 7, 7, "3", R"({"type":6,"value":"3"})"}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.saved);
        AnyValue value = each.value;
        EXPECT_EQ(ToJson(value), each.saved);
        AnyValue loaded = *FromJson<AnyValue>(each.saved);
        for (const AnyValue& same : {value, loaded}) {
            EXPECT_EQ(same.ToBool(true), each.flag);
            EXPECT_EQ(same.ToInt(7), each.small);
            EXPECT_EQ(same.ToLong(7), each.large);
            EXPECT_EQ(same.ToDouble(7), each.number);
            EXPECT_EQ(same.ToFloat(7), float(each.number));
            EXPECT_EQ(same.ToString("none"), each.text);
        }
    }
    for (AnyValue none : {AnyValue(double(NAN)), AnyValue(double(-NAN))})
        EXPECT_TRUE(std::isnan(FromJson<AnyValue>(ToJson(none))->ToDouble()));
    EXPECT_EQ(FromJson<AnyValue>(R"({"type":4,"value":"1e+05"})")->ToInt(), 100000) << "an older file";
    EXPECT_EQ(FromJson<AnyValue>(R"({"type":2,"value":"abc"})")->ToInt(7), 0);
    EXPECT_EQ(FromJson<AnyValue>(R"({"type":2,"value":"5000000000"})")->ToInt(7), 0) << "it does not fit";
    EXPECT_TRUE(FromJson<AnyValue>(R"({"type":1,"value":" True "})")->ToBool());
    AnyValue newer = *FromJson<AnyValue>(R"({"type":9,"value":"later"})");
    EXPECT_EQ(newer.ToString("none"), "none");
    EXPECT_EQ(ToJson(newer), R"({"type":9,"value":"later"})");
    EXPECT_EQ(*newer.GetInnerValue(std::make_shared<int>(7)), 7);
    EXPECT_FALSE(newer == *FromJson<AnyValue>(R"({"type":9,"value":"even later"})"));
}

TEST(AnyValueTest, HoldsObjects) {
    auto ticket = std::make_shared<DayTicket>();
    ticket->price = 3;
    AnyValue saved(std::shared_ptr<Ticket>(ticket), true);
    EXPECT_EQ(saved.GetInnerValue<Ticket>(), ticket);
    EXPECT_EQ(saved.GetInnerValue<DayTicket>(), ticket);
    EXPECT_THROW(saved.GetInnerValue<SerializableDateTime>(), InvalidCastError);
    EXPECT_EQ(saved.ToString(), R"({"price":3,"days":1})");

    std::string text = ToJson(saved);
    AnyValue loaded = *FromJson<AnyValue>(text);
    EXPECT_EQ(ToJson(loaded), text) << "nobody has looked at it";
    EXPECT_EQ(loaded.GetInnerValue<DayTicket>()->price, 3);
    EXPECT_EQ(loaded.GetInnerValue<DayTicket>(), loaded.GetInnerValue<Ticket>());

    const std::string nothing = R"({"type":8,"value":"null"})";
    AnyValue noObject = *FromJson<AnyValue>(nothing);
    EXPECT_EQ(noObject.GetInnerValue<Ticket>(), nullptr);
    EXPECT_EQ(ToJson(noObject), nothing);

    AnyValue none(std::shared_ptr<Ticket>(), true);
    EXPECT_EQ(FromJson<AnyValue>(ToJson(none))->GetInnerValue<Ticket>(), nullptr);

    AnyValue passing(std::make_shared<std::vector<int>>(3), false);
    EXPECT_EQ(passing.GetInnerValue<std::vector<int>>()->size(), 3u);
    EXPECT_EQ(ToJson(passing), R"({"type":7,"value":""})");
    EXPECT_EQ(FromJson<AnyValue>(ToJson(passing))->GetInnerValue<std::vector<int>>(), nullptr);
    EXPECT_THROW(AnyValue(std::make_shared<std::vector<int>>(), true), ArgumentError);
    EXPECT_EQ(*AnyValue(5).GetInnerValue<int>(), 5);
    EXPECT_THROW(AnyValue(5).GetInnerValue<float>(), InvalidCastError);
}

// Such as a screen's parameters, which only its own source knows.
struct Luggage {
    virtual ~Luggage() = default;
    int weight = 20;
};
struct Wheels {
    int count = 4;
};
struct Trolley final : Luggage, Wheels {};

TEST(AnyValueTest, AnObjectIsFoundAsEachOfItsBases) {
    auto trolley = std::make_shared<Trolley>();
    for (const AnyValue& value :
         {AnyValue(trolley, false), AnyValue(std::shared_ptr<Luggage>(trolley), false)})
        EXPECT_EQ(value.GetInnerValue<Luggage>()->weight + value.GetInnerValue<Trolley>()->count, 24);
    AnyValue value(trolley, false);
    EXPECT_EQ(value.GetInnerValue<Wheels>()->count, 4);
    EXPECT_EQ(value.GetInnerValue<Wheels>().get(), static_cast<Wheels*>(trolley.get()));
    EXPECT_THROW(value.GetInnerValue<Ticket>(), InvalidCastError);
}

struct Station {
    static const Type<Station> type;
    Ref<Object> sign;
    std::unique_ptr<Ticket> ticket = std::make_unique<Ticket>();
    std::shared_ptr<Ticket> shared = std::make_shared<Ticket>();
    AnyValue platforms;
    SerializableType kind;
    SerializableDictionary<std::string, int> trains;
};
const Type<Station> Station::type{"AnyValueTestStation",
                                  {{"sign", &Station::sign},
                                   {"ticket", &Station::ticket},
                                   {"shared", &Station::shared},
                                   {"platforms", &Station::platforms},
                                   {"kind", &Station::kind},
                                   {"trains", &Station::trains}}};

TEST(AnyValueTest, APointerIsNotTheObjectThatItLeadsTo) {
    Station station;
    auto create = [&](const char* member) {
        return AnyValue::Create(*Station::type.TryFindMember(member), &station);
    };
    EXPECT_EQ(create("shared").GetInnerValue<Ticket>(), station.shared);
    station.shared = std::make_shared<DayTicket>();
    EXPECT_EQ(create("shared").GetInnerValue<DayTicket>(), station.shared);
    EXPECT_EQ(create("shared").GetInnerValue<Ticket>(), station.shared);
    EXPECT_THROW(create("ticket").GetInnerValue<Ticket>(), InvalidCastError);
    EXPECT_NE(create("ticket").GetInnerValue<std::unique_ptr<Ticket>>(), nullptr);
    EXPECT_THROW(create("sign").GetInnerValue<Object>(), InvalidCastError);
    EXPECT_NE(create("sign").GetInnerValue<Ref<Object>>(), nullptr);
}

// As those of a template are.
TEST(AnyValueTest, CopiedMembersKeepTheirValues) {
    Station station, copy;
    station.platforms = 42;
    station.kind = SerializableType(&Ticket::type);
    station.trains.Add("red", 1);
    copy.trains.Add("blue", 2);
    CopyMembers(Station::type, &copy, &station, {});
    EXPECT_EQ(copy.platforms.ToInt(), 42);
    EXPECT_EQ(copy.kind.HeldType(), &Ticket::type);
    EXPECT_EQ(copy.trains.Get("red"), 1);
    EXPECT_FALSE(copy.trains.ContainsKey("blue"));
}

TEST(ParameterDictionaryTest, CopiesShareWhatWasLoaded) {
    ParameterDictionary saved;
    saved.StoreObject("ticket", std::make_shared<DayTicket>(), true);
    auto loaded = FromJson<ParameterDictionary>(ToJson(saved));
    ParameterDictionary copy;
    copy.CopyFrom(loaded.get());
    EXPECT_EQ(copy.FetchObject<DayTicket>("ticket"), loaded->FetchObject<DayTicket>("ticket"));
    EXPECT_NE(copy.FetchObject<DayTicket>("ticket"), nullptr);
}

TEST(ParameterDictionaryTest, KeepsAKeyInOnePlace) {
    ParameterDictionary parameters;
    parameters.StoreInt("a", 1, true);
    parameters.StoreInt("a", 2);
    EXPECT_TRUE(parameters.IsEmptyPersistent());
    EXPECT_EQ(parameters.FetchInt("a"), 2);
    ParameterDictionary other;
    other.StoreInt("a", 5, true);
    other.StoreFloat("b", 2.7f);
    parameters.CopyFrom(&other);
    EXPECT_EQ(parameters.FetchInt("a"), 2) << "what is of this run only hides the other";
    EXPECT_EQ(parameters.FetchInt("b"), 2);
    parameters.Remove("a");
    EXPECT_FALSE(parameters.ContainsKey("a"));
    parameters.StoreString("b", "x");
    parameters.RemoveFrom(&other);
    EXPECT_TRUE(parameters.IsEmpty());
    EXPECT_EQ(parameters.FetchString("b"), "");

    auto ticket = std::make_shared<DayTicket>();
    parameters.Set(std::shared_ptr<Ticket>(ticket));
    EXPECT_EQ(parameters.Get<Ticket>(), nullptr);
    EXPECT_EQ(parameters.Get<DayTicket>(), ticket);
    EXPECT_TRUE(parameters.IsEmpty());
    EXPECT_THROW(parameters.Set(std::shared_ptr<Ticket>()), ArgumentNullError);
    EXPECT_EQ(parameters.FetchObject("none", ticket), ticket);
}

TEST(ParameterDictionaryTest, MayBeGivenItsOwnKeys) {
    ParameterDictionary parameters;
    parameters.StoreInt("platform of the night train", 1, true);
    parameters.StoreInt(parameters.PersistentData().GetKeyAt(0), 5, true);
    EXPECT_EQ(parameters.FetchInt("platform of the night train"), 5);
    parameters.StoreInt("platform of the milk train", 2);
    parameters.Remove(parameters.NotPersistentData().begin()->first);
    EXPECT_FALSE(parameters.ContainsKey("platform of the milk train"));
}

TEST(SerializableTypeTest, KeepsTheNameOfALostClass) {
    SerializableType type(&Ticket::type);
    EXPECT_EQ(ToJson(type), R"({"value":"AnyValueTestTicket","valid":true})");
    EXPECT_EQ(FromJson<SerializableType>(ToJson(type))->HeldType(), &Ticket::type);
    auto lost = FromJson<SerializableType>(R"({"value":"Zelk::Gone","valid":true})");
    EXPECT_FALSE(lost->IsEmpty());
    EXPECT_EQ(ToJson(*lost), R"({"value":"Zelk::Gone","valid":false})");
    EXPECT_EQ(SerializableType().ToString(), "(None)");
}

TEST(SerializableDateTimeTest, IsSavedAsTicks) {
    SerializableDateTime first;
    EXPECT_EQ(ToJson(first), R"({"ticksValue":0})");
    SerializableDateTime time(CalendarTime{2024, 3, 5, 7, 9}.ToTicks() + 590'000'000);
    EXPECT_EQ(std::int64_t(*FromJson<SerializableDateTime>(ToJson(time))), time.ticksValue);
    EXPECT_EQ(CalendarTime::FromTicks(time).ToText(), "2024-03-05 07:09");
    EXPECT_EQ(CalendarTime::FromTicks(0).ToText(), "0001-01-01 00:00");
    EXPECT_THROW(SerializableDateTime(-1).ToDateTime(), ArgumentOutOfRangeError);
    EXPECT_THROW((CalendarTime{2023, 2, 29, 0, 0}.ToTicks()), ArgumentOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
