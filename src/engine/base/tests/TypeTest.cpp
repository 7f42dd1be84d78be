/*
 * Declares small types with their described members, reads them from YAML, copies them and checks
 * the results and the error messages. A description ties member names to fields or to getter and
 * setter pairs, and marks on a member change how it is read, copied or bound. StationFiles stands
 * between the reader and the objects by turning saved text into references. Further tests cover
 * nesting, repeated names, number text and the lookup of types by name.
 */
#include "engine/base/Type.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

// The gap keeps a name's position in the list from passing for its value.
enum class Season { Spring, Summer = 4 };

}  // namespace

// A specialization has to stand in a namespace that encloses the template, so the unnamed
// namespace is closed before it and opened again after it.
template <>
inline const EnumerationNames<Season> enumerationNames<Season>{
    {{"Spring", Season::Spring}, {"Summer", Season::Summer}}};

namespace {

struct Plan {
    int number = 0;
    // Stations own plans through a pointer to this base, so deleting and the cast to NightPlan
    // both need a virtual function here.
    virtual ~Plan() = default;
    static const Type<Plan> type;
};
const Type<Plan> Plan::type{"Plan", {{"number", &Plan::number}}};

struct NightPlan : Plan {
    std::string lamp;
    static const Type<NightPlan> type;
};
const Type<NightPlan> NightPlan::type{"Railway::NightPlan", Plan::type, {{"lamp", &NightPlan::lamp}}};

struct Timetable : Plan {
    // Pure virtual, so no object can be made from this type's name. Reading one must give an
    // error.
    virtual int Departures() = 0;
    static const Type<Timetable> type;
};
const Type<Timetable> Timetable::type{"Timetable", Plan::type};

// Two types whose names end alike. Looking up "Shed" must find this one and not the one in
// Harbour.
struct Shed {};
const Type<Shed> shed{"Shed"};
struct BoatShed {};
const Type<BoatShed> boatShed{"Harbour::Shed"};

/// A mark of one's own.
struct AtMost {
    double most;
    // Runs while a member is read. Fail reports through the data, which is how the message gets
    // its file and line.
    void Check(const Data& data) const {
        if (data.AsNumber() > most) data.Fail("that is too much");
    }
};

struct Stop {
    std::string name;
    double seconds = 1.5;
    int loads = 0;
    // Named as afterLoad below, so the count shows how often the hook has run for a stop.
    void CountLoad() { loads++; }
    static const Type<Stop> type;
};
const Type<Stop> Stop::type{"Stop",
                            {{"name", &Stop::name}, {"seconds", &Stop::seconds, AtMost{600}}},
                            {.afterLoad = &Stop::CountLoad}};

class Station : public Object {
public:
    static const Type<Station> type;

    float Speed() const { return speed; }
    // Counts its calls, so a test can see that the speed is set through this method, and just
    // once.
    void SetSpeed(float value) {
        speed = value;
        speedChanges++;
    }

    std::vector<Stop> stops;
    std::int64_t ticks = 0;
    Season season = Season::Spring;
    Color paint;
    std::unique_ptr<Plan> plan;
    Ref<Station> next;
    Ref<Station> bound;
    int cache = 0;
    int speedChanges = 0;

private:
    float speed = 2;
};
// The speed has no public field and goes through its getter and setter, and its former name is
// still read. The unsaved cache is neither read nor copied.
const Type<Station> Station::type{"Station",
                                  {
                                      {"speed", &Station::Speed, &Station::SetSpeed, Former{"velocity"}},
                                      {"stops", &Station::stops},
                                      {"ticks", &Station::ticks},
                                      {"season", &Station::season},
                                      {"paint", &Station::paint},
                                      {"plan", &Station::plan},
                                      {"next", &Station::next},
                                      {"bound", &Station::bound, Bind{"%Bound"}},
                                      {"cache", &Station::cache, Unsaved{}},
                                  },
                                  {.order = 3}};

struct StationFiles : ReadContext {
    Ref<Station> target;
    // Knows a single name. Anything else gives a null reference and not an error.
    Ref<Object> FindReference(const Data& data, const TypeInfo&) override {
        return data.IsText() && data.AsText() == "target" ? target : nullptr;
    }
};

TEST(Type, ReadsAndCopiesSavedMembers) {
    StationFiles files;
    files.target = New<Station>();
    Ref<Station> station = New<Station>();
    ReadMembers(TypeOf<Station>(), station.Get(),
                ReadYaml(R"(
velocity: 7.5
stops: [{name: "12"}, {name: Harbour, seconds: 3}]
ticks: 3155378975999999999
season: Summer
plan: {NightPlan: {number: 5, lamp: warm}}
next: target
)",
                         "Station.yaml"),
                files);
    // Set after reading, so that a copied cache would be noticed.
    station->cache = 9;

    Ref<Station> copy = New<Station>();
    // Decides what each reference becomes in the copy. Here the target is exchanged for the copy
    // itself, so its next must point to itself.
    CopyMembers(TypeOf<Station>(), copy.Get(), station.Get(), [&](const Ref<Object>& original) {
        return original == files.target ? Ref<Object>(copy) : original;
    });

    EXPECT_EQ(copy->Speed(), 7.5f);
    // Copying goes through the setter too.
    EXPECT_EQ(copy->speedChanges, 1);
    ASSERT_EQ(copy->stops.size(), 2u);
    EXPECT_EQ(copy->stops[0].name, "12");
    EXPECT_EQ(copy->stops[0].seconds, 1.5);
    EXPECT_EQ(copy->stops[1].seconds, 3);
    EXPECT_EQ(station->stops[1].loads, 1);
    // Far above 2^53 and odd, so a detour through a double would change it.
    EXPECT_EQ(copy->ticks, 3155378975999999999);
    EXPECT_EQ(copy->season, Season::Summer);
    auto* plan = dynamic_cast<NightPlan*>(copy->plan.get());
    ASSERT_TRUE(plan);
    // The copy owns a plan of its own, still of the derived class, and does not share the
    // original's.
    EXPECT_NE(plan, station->plan.get());
    EXPECT_EQ(plan->number, 5);
    EXPECT_EQ(plan->lamp, "warm");
    EXPECT_EQ(copy->next, copy);
    EXPECT_EQ(copy->cache, 0);
    copy->next = nullptr;
}

TEST(Type, NamesFileLineAndWhatIsWrong) {
    struct Case {
        const char* text;
        const char* message;
    };
    // Each line number is that of the wrong value and not of the value around it. Quoted text does
    // not count as a number, and an unsaved member is as unknown to the reader as a misspelt one.
    const Case cases[] = {
        {"ticks: 1\nspeeed: 3", "S.yaml:2: a Station has no member 'speeed'"},
        {"cache: 3", "S.yaml:1: a Station has no member 'cache'"},
        {"\nticks: \"5\"", "S.yaml:2: a whole number is wanted here"},
        {"season: Winter", "S.yaml:1: 'Winter' is none of Spring, Summer"},
        {"stops: [{name: a},\n {nam: b}]", "S.yaml:2: a Stop has no member 'nam'"},
        {"stops: [{name: a},\n {seconds: 601}]", "S.yaml:2: that is too much"},
        {"plan: {DayPlan: {}}", "S.yaml:1: no class is called 'DayPlan'"},
        {"plan: Stop", "S.yaml:1: 'Stop' is no Plan"},
        {"plan: Timetable", "S.yaml:1: 'Timetable' is only a base of others"},
        {"plan:\n NightPlan: {lmp: x}", "S.yaml:2: a NightPlan has no member 'lmp'"},
        {"paint: ''", "S.yaml:1: '' is no colour"},
        {"paint: '#12345'", "S.yaml:1: '#12345' is no colour"},
        {"speed: nan", "S.yaml:1: a number is wanted here"},
        {"speed: '1'", "S.yaml:1: a number is wanted here"},
        {"speed: [1]", "S.yaml:1: a number is wanted here"},
        {"ticks: 1\nticks: 2", "S.yaml:2: 'ticks' stands here twice"},
        {"ticks: [1", "S.yaml:2: did not find expected"},
        {"ticks: 1\n\nseason: \xFF", "S.yaml:3: invalid leading UTF-8 octet"},
        {"stops: &a []", "S.yaml:1: tags and anchors are not used"},
        {"plan: !!map {}", "S.yaml:1: tags and anchors are not used"},
        {"plan: *a", "S.yaml:1: tags and anchors are not used"},
        {"null: 1", "S.yaml:1: a Station has no member 'null'"},
    };
    for (const Case& each : cases) {
        StationFiles files;
        Ref<Station> station = New<Station>();
        try {
            ReadMembers(TypeOf<Station>(), station.Get(), ReadYaml(each.text, "S.yaml"), files);
            ADD_FAILURE() << each.text;
        } catch (const FormatError& error) {
            // Only the beginning is compared, since the parser may add its own words.
            EXPECT_THAT(error.what(), testing::StartsWith(each.message));
        }
    }
}

TEST(Data, DeepNestingIsRefused) {
    std::string deep(100'000, '[');
    // The plus turns the lambda into a function pointer, so that both entries of the list have one
    // type. The depth must be refused before nested calls use up the stack.
    for (auto read :
         {ReadYaml, +[](std::string_view text, std::string_view file) { return ReadJson(text, file); }}) {
        try {
            read(deep, "Deep");
            ADD_FAILURE();
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), testing::MatchesRegex("Deep(:1)?: the values are nested too deeply"));
        }
    }
}

TEST(Data, FindsEqualNamesInLongMapsToo) {
    std::string text;
    for (int i = 0; i < 1000; i++) text += "name" + std::to_string(i) + ": 1\n";
    EXPECT_EQ(ReadYaml(text, "Large.yaml").Count(), 1000u);
    try {
        ReadYaml(text + "name77: 2", "Large.yaml");
        ADD_FAILURE();
    } catch (const FormatError& error) {
        EXPECT_STREQ(error.what(), "Large.yaml:1001: 'name77' stands here twice");
    }
}

template <class Number>
void ExpectReadsBack(Number number) {
    Number read = 0;
    // Compared without tolerance: the text must hold enough digits to give back the very same
    // number.
    EXPECT_TRUE(ParseNumber(NumberText(number), read));
    EXPECT_EQ(read, number) << NumberText(number);
}

TEST(Data, NumbersAreWrittenAsPeopleDoAndReadBackAsTheyWere) {
    for (auto [number, text] : {std::pair(100000.f, "100000"),
                                {-1.1e10f, "-11000000000"},
                                {1e-4f, "0.0001"},
                                {2e15f, "2e+15"},
                                {-3e-5f, "-3e-05"}}) {
        EXPECT_EQ(NumberText(number), text);
        // The same text read as a double must be written alike, although the float and the double
        // nearest to 0.0001 are different numbers.
        EXPECT_EQ(NumberText(std::strtod(text, nullptr)), text);
    }
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; i++) {
        // Few digits and many, from the smallest to the largest.
        double number = std::ldexp(double(random() >> random() % 64), int(random() % 120) - 90);
        ExpectReadsBack(number);
        ExpectReadsBack(float(number));
        // Negative whole numbers, and -0 where the number is below a half.
        ExpectReadsBack(-std::round(float(number)));
    }
}

TEST(Type, KnowsNamesBasesAndMarks) {
    EXPECT_EQ(TypeInfo::TryFind("NightPlan"), &NightPlan::type);
    EXPECT_EQ(TypeInfo::TryFind("Railway::NightPlan"), &NightPlan::type);
    // The short name is enough, but a namespace that is given has to match.
    EXPECT_EQ(TypeInfo::TryFind("Airport::NightPlan"), nullptr);
    for (const TypeInfo* type :
         {static_cast<const TypeInfo*>(&shed), static_cast<const TypeInfo*>(&boatShed)})
        EXPECT_EQ(TypeInfo::TryFind(type->FullName()), type) << type->FullName();
    EXPECT_TRUE(NightPlan::type.Is(Plan::type));
    EXPECT_FALSE(Plan::type.Is(NightPlan::type));
    EXPECT_EQ(Station::type.Order(), 3);
    EXPECT_EQ(Station::type.TryFindMember("bound")->TryGetBind()->path, "%Bound");
    EXPECT_EQ(Stop::type.TryFindMember("seconds")->TryGetMark<AtMost>()->most, 600);
    EXPECT_EQ(Stop::type.TryFindMember("name")->TryGetMark<AtMost>(), nullptr);
    std::vector<std::string> members;
    // Members of the base come before a type's own.
    for (const Member* member : NightPlan::type.AllMembers()) members.push_back(member->Name());
    EXPECT_THAT(members, testing::ElementsAre("number", "lamp"));
}

}  // namespace
}  // namespace Engine
