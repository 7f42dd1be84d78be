/*
 * Checks the database in memory: lookup by key, ranges, order, validation, the description of the
 * tables, and changes through ImmutableBuilder. Tables are built from unsorted or doubled keys and
 * then asked for rows by key. Many checks compare addresses instead of values, because rows are
 * shared between tables, views and databases and not copied. The builder tests run as a chain,
 * where each change works on the result of the one before.
 */
#include <gmock/gmock.h>

#include "Samples.h"

namespace MasterData {
namespace {

using Tables::MTrainTable;
using Tables::MTutorialTable;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(MasterTableTest, FindsTheRowOrItsNeighbours) {
    MTrainTable table(MakeRows<MTrain>({10, 20, 30}));
    EXPECT_EQ(table.FindByTrainId(20).TrainId, 20);
    EXPECT_EQ(table.TryFindByTrainId(25), nullptr);
    // The two lookups differ for a missing key: FindBy throws and names the type and the key,
    // TryFindBy gives a null pointer.
    try {
        table.FindByTrainId(5);
        FAIL();
    } catch (const Engine::KeyNotFoundError& error) {
        EXPECT_STREQ(error.what(), "DataType: MTrain, Key: 5");
    }

    struct Case {
        int key, lower, upper;  // 0 means that there is no such row.
    };
    // With true the nearest row at or below the key is wanted, with false the one at or above. 25
    // lies between 20 and 30, 20 is its own neighbour on both sides, and 5 and 35 have a row on
    // one side only.
    for (auto [key, lower, upper] : {Case{25, 20, 30}, {20, 20, 20}, {5, 0, 10}, {35, 30, 0}}) {
        const MTrain* below = table.FindClosestByTrainId(key, true);
        const MTrain* above = table.FindClosestByTrainId(key, false);
        EXPECT_EQ(below ? below->TrainId : 0, lower) << key;
        EXPECT_EQ(above ? above->TrainId : 0, upper) << key;
    }
}

TEST(MasterTableTest, RangesAreViews) {
    MTrainTable table(MakeRows<MTrain>({10, 20, 30}));
    // Both ends belong to the range and need not exist as keys, so 15 to 30 gives 20 and 30. The
    // third argument turns the order around. Ends that are swapped give an empty range and no
    // error.
    EXPECT_THAT(KeysOf(table.FindRangeByTrainId(15, 30)), ElementsAre(20, 30));
    EXPECT_THAT(KeysOf(table.FindRangeByTrainId(15, 30, false)), ElementsAre(30, 20));
    EXPECT_THAT(KeysOf(table.FindRangeByTrainId(0, 100)), ElementsAre(10, 20, 30));
    EXPECT_THAT(KeysOf(table.FindRangeByTrainId(31, 40)), IsEmpty());
    EXPECT_THAT(KeysOf(table.FindRangeByTrainId(30, 10)), IsEmpty());
    // The same address, not just an equal row: a range points into the table.
    EXPECT_EQ(&table.FindRangeByTrainId(20, 20)[0], &table.FindByTrainId(20));
    EXPECT_THROW(table.All()[3], Engine::IndexOutOfRangeError);
    EXPECT_THROW(table.All()[-1], Engine::IndexOutOfRangeError);

    // A table without rows has to answer every kind of question without an error.
    MTrainTable empty(RowArray<MTrain>{});
    EXPECT_EQ(empty.TryFindByTrainId(0), nullptr);
    EXPECT_EQ(empty.FindClosestByTrainId(0, true), nullptr);
    EXPECT_EQ(empty.FindClosestByTrainId(0, false), nullptr);
    EXPECT_THAT(KeysOf(empty.FindRangeByTrainId(0, 9)), IsEmpty());
    EXPECT_EQ(empty.All().Count(), 0);
}

TEST(MasterTableTest, TextsAreOrderedByTheirUtf16Units) {
    // The face is two units that begin with d83d, and the letter before it is one of ff21.
    auto database = MakeDatabase<MTutorial>(MakeRows<MTutorial>({"Ａ", "🚂", "a", "あ", "A", "ab", ""}));
    const MTutorialTable& table = database->MTutorialTable();
    // By UTF-8 bytes the last two would change places, since the wide letter begins with ef and
    // the engine with f0. Sorting the stored bytes directly would therefore break this order.
    EXPECT_THAT(KeysOf(table.All()), ElementsAre("", "A", "a", "ab", "あ", "🚂", "Ａ"));
    // Finding every row by its own key shows that lookup and sorting agree on the order. Case
    // counts, so "AB" does not find "ab".
    for (const MTutorial& row : table.All()) EXPECT_EQ(&table.FindByKey(row.Key), &row);
    EXPECT_EQ(table.TryFindByKey("AB"), nullptr);
}

TEST(MasterTableTest, DoubledKeysAreReported) {
    // Doubled keys can be loaded; they come to light only in Validate. Each row after the first
    // with the same key is one failure, so three rows with key 2 give two.
    auto database = MakeDatabase<MTrain>(MakeRows<MTrain>({1, 2, 2, 2, 3}));
    ValidateResult result = database->Validate();
    ASSERT_EQ(result.failures.size(), 2u);
    EXPECT_TRUE(result.IsFailed());
    EXPECT_EQ(result.Text(),
              "MTrain - Unique failed: TrainId, value = 2\nMTrain - Unique failed: TrainId, value = 2\n");
    EXPECT_FALSE(MakeDatabase<MTrain>(MakeRows<MTrain>({1, 2}))->Validate().IsFailed());
}

TEST(MasterTableTest, TablesAreFoundAndDescribedByName) {
    auto database = Load("\x80");
    EXPECT_EQ(MemoryDatabase::GetTable(*database, "MTrain"), &database->MTrainTable());
    // Tables go by their table name, with case, and not by the name of the row type. The two
    // differ for TabuloDummyTable, whose table is "dummytable".
    EXPECT_EQ(MemoryDatabase::GetTable(*database, "dummytable"), &database->TabuloDummyTableTable());
    EXPECT_EQ(MemoryDatabase::GetTable(*database, "mtrain"), nullptr);
    EXPECT_EQ(MemoryDatabase::GetTable(*database, "TabuloDummyTable"), nullptr);

    const MetaDatabase& meta = MemoryDatabase::GetMetaDatabase();
    std::vector<std::string_view> names;
    for (const MetaTable& table : meta.tables) names.push_back(table.tableName);
    EXPECT_THAT(
        names, ElementsAre("MLayoutBase", "MPlamoMode", "MPlamoModeScene", "MStructure", "MStructureCategory",
                           "MTrain", "MTrainCompany", "MTrainSeries", "MTutorial", "dummytable"));
    // The properties hold more than columns: "Table" stands here before the first column, and
    // MTrain has "All" in second place.
    EXPECT_THAT(meta.TryFind("MTrainCompany")->properties,
                ElementsAre("Table", "TrainCompanyId", "CountryType", "Name_ja", "Name_en", "LogoImage"));
    EXPECT_THAT(meta.TryFind("dummytable")->properties, ElementsAre("Dummy"));
    EXPECT_EQ(meta.TryFind("MTrain")->properties[1], "All");
    EXPECT_EQ(meta.TryFind("MTrain")->indexes[0].column, "TrainId");
    EXPECT_TRUE(meta.TryFind("MTutorial")->indexes[0].isOrdinalText);
}

TEST(ImmutableBuilderTest, ChangesMakeNewDatabases) {
    auto before = MakeDatabase<MTrain>(MakeRows<MTrain>({1, 2, 3}));
    ImmutableBuilder builder = before->ToImmutableBuilder();
    // Without a change Build gives back the very database it started from.
    EXPECT_EQ(builder.Build(), before);

    RowArray<MTrain> changes = MakeRows<MTrain>({4, 2});
    builder.Diff(changes);
    auto after = builder.Build();
    EXPECT_THAT(KeysOf(after->MTrainTable().All()), ElementsAre(1, 2, 3, 4));
    // Diff replaces the row with key 2 by the given object and adds 4, which is new. Row 1 is
    // shared by both databases, and the old one keeps its three rows.
    EXPECT_EQ(&after->MTrainTable().FindByTrainId(2), changes[1].get());
    EXPECT_EQ(&after->MTrainTable().FindByTrainId(1), &before->MTrainTable().FindByTrainId(1));
    EXPECT_THAT(KeysOf(before->MTrainTable().All()), ElementsAre(1, 2, 3));
    ForEachRowType([&]<class Row>() {
        // Tables of the other types are taken over as they are; the one for MTrain is the only new
        // object.
        EXPECT_EQ(after->Get<Row>() == before->Get<Row>(), !(std::is_same_v<Row, MTrain>)) << Row::tableName;
    });

    // Keys that are unknown or named twice are passed over. The builder still holds the rows 1 to
    // 4 from Diff, so 1, 2 and 4 remain.
    builder.RemoveMTrain(std::vector{3, 99, 3});
    EXPECT_THAT(KeysOf(builder.Build()->MTrainTable().All()), ElementsAre(1, 2, 4));
    builder.ReplaceAll(MakeRows<MTrain>({7, 5, 6}));
    EXPECT_THAT(KeysOf(builder.Build()->MTrainTable().All()), ElementsAre(5, 6, 7));
    builder.ReplaceAll(RowArray<MTrain>());
    EXPECT_EQ(builder.Build()->MTrainTable().Count(), 0);
}

TEST(ImmutableBuilderTest, TwoRowsCannotTakeOnePlace) {
    ImmutableBuilder builder = MakeDatabase<MTrain>(MakeRows<MTrain>({2}))->ToImmutableBuilder();
    auto before = builder.Build();
    // Both rows want to replace the same existing row, which is refused before anything changes.
    // The Build after it still gives the same database.
    EXPECT_THROW(builder.Diff(MakeRows<MTrain>({2, 2})), Engine::ArgumentError);
    EXPECT_EQ(builder.Build(), before);
    // New ones are both added.
    builder.Diff(MakeRows<MTrain>({7, 7}));
    // Key 7 had no row yet, so nothing is replaced and the table ends up with a doubled key. Diff
    // leaves that to Validate.
    EXPECT_THAT(KeysOf(builder.Build()->MTrainTable().All()), ElementsAre(2, 7, 7));

    builder.ReplaceAll(MakeRows<MTutorial>({"A", "a"}));
    builder.RemoveMTutorial(std::vector<std::string_view>{"a"});
    EXPECT_THAT(KeysOf(builder.Build()->MTutorialTable().All()), ElementsAre("A"));
}

}  // namespace
}  // namespace MasterData
