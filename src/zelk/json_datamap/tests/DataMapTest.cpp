#include "zelk/json_datamap/maps/DataMap.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/RecordingDevice.h"
#include "engine/scene/SceneFile.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/json_datamap/nodes/DynamicValue.h"
#include "zelk/json_datamap/nodes/FlagKeyChecker.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/records/SaveDataManager.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class DataMapTest : public FrameFixture {
protected:
    DataMapTest() { Device::Replace(&device); }
    ~DataMapTest() override {
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
    }

    /// As a scene file says.
    static void Read(const std::string& text) {
        SceneFile::ReadScene(ReadYaml(text, "T.yaml"), *Scenes::Active());
    }
    static Ref<SceneObject> Find(std::string_view name) {
        for (const Ref<Transform>& each : Scenes::FindAll<Transform>(true))
            if (each->GetSceneObject()->Name() == name) return each->GetSceneObject();
        return nullptr;
    }
    static DataMapValue Value(std::string_view object, const std::string& name) {
        return DynamicDataMap::Find(object.empty() ? nullptr : Find(object), {"C", name});
    }
    static std::string Text(std::string_view object, const std::string& name) {
        return Value(object, name).GetValue().ToString("none");
    }
    /// Everything that an observer hears.
    struct Heard {
        Heard(std::string_view object, const std::string& name)
            : subscription(
                  DynamicDataMap::OnValue(Find(object), {"C", name}).Subscribe([this](const AnyValue& value) {
                      texts.push_back(value.ToString("none"));
                  })) {}
        std::vector<std::string> Take() { return std::exchange(texts, {}); }
        std::vector<std::string> texts;
        Subscription subscription;
    };

    RecordingDevice device;
};

TEST_F(DataMapTest, FindsTheNearestAndThenThoseOfTheScene) {
    Read(R"(
Top:
  active: false
  +DataMap: {category: C, data: {own: {Int: {value: 1}}, top: {Int: {value: 1}}}}
  Middle:
    +DataMap: {category: Other, data: {own: {Int: {value: 2}}}}
    Bottom:
      +DataMap: {category: C, data: {own: {Int: {value: 3}}, top: }}
Map:
  +SceneDataMap: {category: C, data: {top: {Int: {value: 4}}, scene: {Ref: {flag: {category: C, name: local}}}, local: {Int: {value: 5}}}}
Hidden: {active: false, +SceneDataMap: {category: C, data: {hidden: Int}}}
Reader: {+DataMap: {category: C, data: {local: {Int: {value: 6}}}}}
)");
    EXPECT_EQ(Text("Bottom", "own"), "3");
    EXPECT_EQ(Text("Bottom", "top"), "1") << "a name without a value is passed over";
    EXPECT_EQ(Text("Reader", "top"), "4");
    EXPECT_EQ(Text("", "top"), "4");
    EXPECT_EQ(Text("Reader", "scene"), "5") << "seen from where it stands";
    EXPECT_EQ(Text("Reader", "hidden"), "none");
    EXPECT_EQ(Value("Bottom", "own").target, Find("Bottom"));

    auto& map = Find("Bottom")->GetComponent<DataMap>();
    EXPECT_TRUE(map.Get({"C", "own"}));
    EXPECT_FALSE(map.Get({"Other", "own"}));
    map.Register("own", "hidden by this");
    map.Register("new", 7);
    EXPECT_THAT(map.GetValues(), ElementsAre(testing::Key("own"), testing::Key("new"), testing::Key("top")));
    std::vector<std::string> names;
    for (const DataMapKey& key : DynamicDataMap::CollectKeys(Find("Bottom")))
        names.push_back(key.category + "." + key.name);
    EXPECT_THAT(names, ElementsAre("C.own", "C.new", "C.top", "Other.own", "C.scene", "C.local"));
}

TEST_F(DataMapTest, TellsEveryChange) {
    Read(R"(
Top:
  +DataMap: {category: C, data: {speed: {Int: {value: 1}}}}
  Below: {Deep: }
)");
    Heard first("Deep", "speed"), second("Deep", "speed"), missing("Deep", "nobody has it");
    EXPECT_EQ(Find("Deep")->GetComponent<DynamicDataMap>().Category(), "C");
    Value("Top", "speed").SetInt(2);
    Value("Top", "speed").SetInt(2);
    EXPECT_THAT(first.Take(), ElementsAre("1", "2"));
    EXPECT_THAT(second.Take(), ElementsAre("1", "2"));

    Ref<DynamicDataMap> between = DynamicDataMap::Require(Find("Below"), "C");
    between->Register("speed", "fast");
    Value("Top", "speed").SetInt(3);
    between->Unregister("speed");
    between->Unregister("speed");
    EXPECT_THAT(first.Take(), ElementsAre("fast", "3", "3"));
    Find("Below")->SetActive(false);
    between->Register("nobody has it", true);
    EXPECT_THAT(missing.Take(), ElementsAre("none", "true")) << "also while it is hidden";
    between->GetSceneObject()->SetActive(true);

    DestroyNow(&Find("Top")->GetComponent<DataMap>());
    EXPECT_THAT(first.Take(), IsEmpty());
    EXPECT_THAT(Heard("Deep", "speed").Take(), ElementsAre("3")) << "the last that was heard";
}

TEST_F(DataMapTest, ListenersMayChangeWhatTheyHear) {
    Read("Top: {+DataMap: {category: C, data: {speed: {Int: {value: 1}}, other: Int}}, Below: }");
    Ref<DynamicDataMap> map = DynamicDataMap::Require(Find("Top"), "C");
    Heard heard("Below", "speed");
    Subscription brake =
        DynamicDataMap::OnValue(Find("Below"), {"C", "speed"}).Subscribe([&](const AnyValue& speed) {
            if (speed.ToInt() > 5) map->Register("speed", 5);
        });
    map->Register("speed", 9);
    EXPECT_THAT(heard.Take(), ElementsAre("1", "9", "5"));
    map->Unregister("speed");
    Value("Top", "speed").SetInt(2);
    EXPECT_THAT(heard.Take(), ElementsAre("1", "2")) << "bound to what was found last";

    Subscription end =
        DynamicDataMap::OnValue(Find("Below"), {"C", "speed"}).Subscribe([](const AnyValue& speed) {
            if (speed.ToInt() == 7) DestroyNow(Find("Top"));
        });
    Value("Top", "speed").SetInt(7);
    EXPECT_EQ(Find("Top"), nullptr);
}

TEST_F(DataMapTest, WorksConditionsOut) {
    Read(R"(
Map:
  +SceneDataMap:
    category: C
    data:
      yes: {Bool: {value: true}}
      no: Bool
      undecided: {TriBool: {value: Unknown}}
      five: {Int: {value: 5}}
      half: {Float: {value: 0.5}}
      name: {String: {value: Sakura}}
)");
    const std::string five = "flag: {category: C, name: five}, ", half = "flag: {category: C, name: half}, ",
                      yes = "flag: {category: C, name: yes}, ", name = "flag: {category: C, name: name}, ";
    const std::string yesNode = "{Ref: {flag: {category: C, name: yes}}}",
                      noNode = "{Ref: {flag: {category: C, name: no}}}";
    const std::pair<std::string, bool> cases[] = {
        {yesNode, true},
        {noNode, false},
        {"{Ref: {flag: {category: C, name: undecided}}}", false},
        {"{ConstTriBool: {value: True}}", true},
        {"{And: {}}", true},
        {"{Or: {}}", false},
        {"{And: {flags: [" + yesNode + ", null, " + yesNode + "]}}", true},
        {"{And: {flags: [" + yesNode + ", " + noNode + "]}}", false},
        {"{Or: {flags: [" + noNode + ", " + yesNode + "]}}", true},
        {"{Or: {flags: [{ConstInt: {value: 1}}]}}", false},
        {"{Compare: {" + five + "operation: LT, criteriaValue: {ConstInt: {value: 4}}}}", true},
        {"{Compare: {" + five + "operation: GT, criteriaValue: {ConstInt: {value: 4}}}}", false},
        {"{Compare: {" + five + "operation: LE, criteriaValue: {ConstInt: {value: 5}}}}", true},
        {"{Compare: {" + five + "operation: GE, criteriaValue: {ConstInt: {value: 6}}}}", true},
        {"{Compare: {" + five + "criteriaValue: {ConstFloat: {value: 5}}}}", true},
        {"{Compare: {" + half + "operation: GT, criteriaValue: {ConstInt: {value: 1}}}}", true},
        {"{Compare: {" + half + "operation: NE, criteriaValue: {ConstFloat: {value: 0.5}}}}", false},
        {"{Compare: {" + yes + "criteriaValue: {ConstBool: {value: true}}}}", true},
        {"{Compare: {" + five + "criteriaValue: ConstBool}}", true},
        {"{Compare: {" + five + "operation: LT, criteriaValue: {ConstBool: {value: true}}}}", true},
        {"{Compare: {" + name + "criteriaValue: {ConstString: {value: Sakura}}}}", true},
        {"{Compare: {" + name + "operation: LT, criteriaValue: {ConstString: {value: Azusa}}}}", true},
        {"{Compare: {" + five + "operation: LT, criteriaValue: {ConstString: {value: \"10\"}}}}", true},
        {"{Compare: {" + five + "}}", false},
        {"{Compare: {" + five + "criteriaValue: DynamicValue}}", false},
    };
    for (const auto& [text, isTrue] : cases) {
        Read("Condition: {+DataMap: {category: C, data: {condition: " + text + "}}}");
        EXPECT_EQ(Value("Condition", "condition").GetValue().ToBool(), isTrue) << text;
        DestroyNow(Find("Condition"));
    }
}

TEST_F(DataMapTest, ConditionsHearWhatTheyDependOn) {
    Read(R"(
Map: {+SceneDataMap: {category: C, data: {bakery: Bool, trains: Int}}}
House:
  Window:
    +DataMapVisibleObject:
      value:
        And:
          flags:
            - Ref: {flag: {category: C, name: bakery}}
            - Compare: {flag: {category: C, name: trains}, operation: LE, criteriaValue: {ConstInt: {value: 2}}}
)");
    Step();
    Ref<SceneObject> window = Find("Window");
    EXPECT_FALSE(window->IsActive());
    Value("", "bakery").SetBool(true);
    EXPECT_FALSE(window->IsActive());
    Value("", "trains").SetInt(2);
    EXPECT_TRUE(window->IsActive());
    Value("", "bakery").SetString("no");
    EXPECT_FALSE(window->IsActive());
}

TEST_F(DataMapTest, ACircleOfReferencesIsAnError) {
    Read(R"(
Map: {+SceneDataMap: {category: C, data: {a: {Ref: {flag: {category: C, name: b}}}, b: {Ref: {flag: {category: C, name: a}}}}}}
Reader: )");
    auto error = [](auto action) -> std::string {
        try {
            action();
            return "none";
        } catch (const InvalidOperationError& error) {
            return error.what();
        }
    };
    EXPECT_EQ(error([] { Text("", "a"); }), "Error GetValue overflow");
    EXPECT_EQ(error([] { Heard heard("Reader", "a"); }), "Error OnChanged overflow");
}

TEST_F(DataMapTest, VariablesTakeEveryKindAndComeBackAsTexts) {
    struct Case {
        const char* node;
        AnyValue value;
        const char* text;
        const char* read;
    };
    const Case cases[] = {
        {"Bool", 2, "True", "true"},
        {"Bool", " tRUE ", "True", "true"},
        {"Bool", "yes", "False", "false"},
        {"TriBool", true, "true", "true"},
        {"TriBool", 5, "unknown", "false"},
        {"TriBool", "whatever", "unknown", "false"},
        {"Int", true, "1", "1"},
        {"Int", " -12 ", "-12", "-12"},
        {"Int", "1.5", "0", "0"},
        {"Int", "3000000000", "0", "0"},
        {"Int", 2.5, "8", "8"},
        {"Float", 3, "3", "3"},
        {"Float", "0.1", "0.1", "0.1"},
        {"Float", "1e-7", "1e-07", "1e-07"},
        {"Float", "nan", "0", "0"},
        {"String", true, "True", "True"},
        {"String", -3, "-3", "-3"},
        {"String", " a ", " a ", " a "},
    };
    for (const Case& each : cases) {
        Read(std::string("Map: {+SceneDataMap: {category: C, data: {v: ") + each.node + "}}}");
        DataMapValue node = Value("", "v");
        node.SetInt(8);
        node.SetValue(each.value);
        EXPECT_EQ(node.Serialize(), each.text) << each.node;
        EXPECT_EQ(node.GetValue().ToString(), each.read) << each.node;
        node.SetInt(8);
        node.Deserialize(each.text);
        EXPECT_EQ(node.Serialize(), each.text) << each.node;
        DestroyNow(Find("Map"));
    }
}

TEST_F(DataMapTest, AnItemHasTheValueOfAnotherNode) {
    Read("Map: {+SceneDataMap: {category: C, data: {key: {EscapeGameItem: {name: Key, baseValue: Bool}}}}}");
    Heard key("Map", "key");
    Value("Map", "key").SetBool(true);
    EXPECT_EQ(key.Take().back(), "true");
    EXPECT_EQ(Text("Map", "key"), "true");
    Value("Map", "key").Deserialize("False");
    EXPECT_EQ(key.Take().back(), "false");
    EXPECT_EQ(Value("Map", "key").Serialize(), "False");
}

TEST_F(DataMapTest, ScenesSayConditionsThatCodeWorksOut) {
    FlagKeyCheckers checkers;
    ReadContext context;
    ValueTypeOf<FlagKeyCheckers>().read(&checkers,
                                        ReadYaml(R"(
- {value: {category: C, name: stars}, pred: GE, criteriaValue: {ConstInt: {value: 3}}}
- {value: {category: C, name: stars}, pred: RefLT, otherFlag: {category: C, name: goal}}
)",
                                                 "T.yaml"),
                                        context);
    std::vector<FlagKeyChecker> read;
    for (const FlagKeyChecker& checker : checkers) read.push_back(checker);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].pred, FlagKeyChecker::Pred::GE);
    EXPECT_EQ(read[0].criteriaValue->GetValue(nullptr, 0).ToInt(), 3);
    EXPECT_EQ(read[1].otherFlag, ItemKey("C", "goal"));
}

TEST_F(DataMapTest, ContractsDecideADynamicValue) {
    Read("Map: {+SceneDataMap: {category: C, data: {who: DynamicValue}}}");
    auto node = std::dynamic_pointer_cast<Flags::DynamicValue>(Value("", "who").value);
    Heard who("Map", "who");
    auto first = node->Contract("first"), second = node->Contract("second");
    EXPECT_EQ(Text("", "who"), "none");
    auto hears = [&] { return who.Take().back(); };
    second->SetEnabled();
    EXPECT_EQ(hears(), "second");
    first->SetEnabled();
    EXPECT_EQ(hears(), "first");
    first->SetParams("changed");
    EXPECT_EQ(hears(), "changed");
    first->SetEnabled(false);
    EXPECT_EQ(hears(), "second");
    second->Dispose();
    EXPECT_EQ(hears(), "none");
    EXPECT_EQ(Text("", "who"), "none");
}

struct Timetable {
    static const Type<Timetable> type;
    int trains = 3;
    std::int64_t ticks = 4;
    std::string name = "Express";
    Vector2 place{1, 2};
};
const Type<Timetable> Timetable::type{"DataMapTestTimetable",
                                      {{"trains", &Timetable::trains},
                                       {"ticks", &Timetable::ticks},
                                       {"name", &Timetable::name},
                                       {"place", &Timetable::place, Unsaved{}}}};

TEST_F(DataMapTest, ObjectsShowTheirMembers) {
    Ref<SceneObject> train = SceneObject::Create("Train");
    DynamicDataMap::InjectProperties(train, "C", Timetable());
    EXPECT_EQ(Value("Train", "trains").GetValue().ValueType(), AnyValueType::Int);
    EXPECT_EQ(Value("Train", "ticks").GetValue().ValueType(), AnyValueType::Long);
    EXPECT_EQ(Text("Train", "name"), "Express");
    EXPECT_EQ(*Value("Train", "place").GetValue().GetInnerValue<Vector2>(), (Vector2{1, 2}));
}

class SavedDataMapTest : public DataMapTest {
protected:
    static constexpr const char* village = R"(
Map:
  +SceneDataMap:
    category: C
    saveGroup: Village
    data: {bakery: Bool, trains: {Int: {value: 3}}, mood: {String: {value: calm, persistent: false}}}
)";
    void Begin() {
        Read(village);
        Step();
    }
    std::string State() { return Text("", "bakery") + " " + Text("", "trains") + " " + Text("", "mood"); }
    void Set(bool bakery, int trains) {
        Value("", "bakery").SetBool(bakery);
        Value("", "trains").SetInt(trains);
        Value("", "mood").SetString("merry");
    }
    static SaveDataManager& Manager() { return *SaveDataManager::Instance(); }
    static inline const SaveDataManager::Key key{"Village", "C"};
};

TEST_F(SavedDataMapTest, IsThereAgainInTheNextScene) {
    Begin();
    Set(true, 4);
    EXPECT_FALSE(Manager().HasData(key));
    Manager().NotifySave(SaveDataManager::Importance::High);
    EXPECT_FALSE(Manager().HasData(key));
    Manager().NotifySave(SaveDataManager::Importance::Medium);
    EXPECT_EQ(Manager().GetData(key).GetStringData(),
              R"({"keys":[],"values":[],"data":[{"k":"bakery","v":"True"},{"k":"trains","v":"4"}]})");
    Value("", "trains").SetInt(5);
    DestroyNow(Find("Map"));
    // Nobody has looked at this one: it goes without a trace.
    Read(village);
    DestroyNow(Find("Map"));

    SingletonUtil::Delete<SaveDataManager>();
    Read(village);
    EXPECT_EQ(State(), "true 5 calm") << "also before the first frame";
}

TEST_F(SavedDataMapTest, KeepsWhatWasRegisteredBeforeItBegan) {
    Read(village);
    Find("Map")->GetComponent<SceneDataMap>().Register("mood", "early");
    EXPECT_EQ(Text("", "mood"), "early");
    Step();
    EXPECT_EQ(Text("", "mood"), "early");
}

TEST_F(SavedDataMapTest, EverySlotHasItsOwnValues) {
    Begin();
    Set(true, 4);
    Heard trains("Map", "trains");
    trains.Take();
    Manager().ChangeSlot("Village", "Second");
    EXPECT_EQ(State(), "false 3 merry") << "a slot without a record begins anew";
    EXPECT_EQ(trains.Take().back(), "3");
    Set(false, 9);
    Manager().ChangeSlot("Village", "");
    EXPECT_EQ(State(), "true 4 merry");
    Manager().ChangeSlot("Village", "Second");
    EXPECT_EQ(State(), "false 9 merry");
    Manager().DeleteSlot("Village", "Second");
    EXPECT_EQ(State(), "false 3 merry");
}

TEST_F(SavedDataMapTest, GoesBackToAnOlderVersion) {
    Begin();
    Set(true, 4);
    Manager().NotifySave(SaveDataManager::Importance::None);
    clock.Advance(3600);
    Set(false, 10);
    Find("Map")->GetComponent<SceneDataMap>().Register("trains", "hidden");
    Manager().NotifySave(SaveDataManager::Importance::None);
    EXPECT_EQ(State(), "false hidden merry");
    Heard trains("Map", "trains");
    Find("Map")->GetComponent<SceneDataMap>().Load(Manager().GetData(key, 1));
    EXPECT_EQ(State(), "true 4 merry");
    EXPECT_EQ(trains.Take().back(), "4");
}

TEST_F(SavedDataMapTest, AnUnchangedOneNeverReplacesWhatAnotherGameHasSaved) {
    Begin();
    auto other = FileBoxCreator(device.PersistentFolder(), "Village", 0x20000, 128).Create();
    other->Write("C@2401010000", SaveRawData(ByteRange(R"({"data":[{"k":"trains","v":"8"}]})")));
    other->Dispose();
    Manager().NotifySave(SaveDataManager::Importance::None);
    DestroyNow(Find("Map"));
    SingletonUtil::Delete<SaveDataManager>();
    Begin();
    EXPECT_EQ(State(), "false 8 calm");
}

TEST_F(SavedDataMapTest, OfSeveralWithOneNameEachSavesOnlyItsOwnChanges) {
    constexpr const char* station =
        "Station: {+SceneDataMap: {category: C, saveGroup: Village, data: {trains: Int, clock: Int}}}";
    Begin();
    Read(station);
    Step();
    Value("Map", "bakery").SetBool(true);
    Value("Station", "trains").SetInt(5);
    for (int request = 0; request < 2; request++) Manager().NotifySave(SaveDataManager::Importance::None);
    for (const char* name : {"Map", "Station"}) DestroyNow(Find(name));

    // One scene after the other, each with its own flags.
    Read(station);
    Value("Station", "clock").SetInt(12);
    DestroyNow(Find("Station"));
    Begin();
    EXPECT_EQ(State(), "true 5 calm");
    Value("", "trains").SetInt(3);
    DestroyNow(Find("Map"));
    SingletonUtil::Delete<SaveDataManager>();
    Read(station);
    EXPECT_EQ(Text("", "trains") + " " + Text("", "clock"), "3 12");
}

TEST_F(SavedDataMapTest, ReadsRecordsOfOlderPrograms) {
    // Keys and values apart; one name is gone, one is not there yet.
    auto save = [](std::string text) { Manager().SetData(key, SaveRawData(ByteRange(std::move(text))), 0); };
    save(R"({"keys":["gone","bakery"],"values":["1","true"]})");
    Begin();
    EXPECT_EQ(State(), "true 3 calm");
    DestroyNow(Find("Map"));

    save("{damaged");
    Manager().Commit(10'000);
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors.push_back(entry.text);
    });
    Begin();
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Loading the data map Village/C")));
    EXPECT_EQ(State(), "false 3 calm");
    EXPECT_TRUE(Files::Exists(FileBox::GetPath(device.PersistentFolder(), "Village") + ".damaged"));
    Set(true, 4);
    auto& map = Find("Map")->GetComponent<SceneDataMap>();
    EXPECT_THROW(map.Load(SaveRawData(ByteRange("{damaged"))), FormatError);
    EXPECT_EQ(State(), "true 4 merry");
}

}  // namespace
}  // namespace Zelk
