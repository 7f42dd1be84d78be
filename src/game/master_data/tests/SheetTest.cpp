/*
 * Checks the binary form of the master database from both sides: what DatabaseBuilder and
 * MessagePackWriter write, and what Load and MessagePackReader accept. A sheet is a map from table
 * name to an offset and a length, followed by the bytes of the tables. A table is a list of rows,
 * and a row is a map from column name to value. Expected bytes are mostly spelled out by hand, so
 * that an error shared by writer and reader cannot cancel itself out. Small helpers wrap such
 * bytes into a complete sheet, which then goes through Load like a real one.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "Samples.h"

namespace MasterData {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Zelk::TabuloDummyTable;

// Starts a new writer per call, so the result holds nothing but what the callback wrote. Callers
// may pass a lambda that takes `auto&`, since std::function fixes the argument to
// MessagePackWriter.
std::string Packed(const std::function<void(MessagePackWriter&)>& write) {
    MessagePackWriter writer;
    write(writer);
    return writer.Bytes();
}

// The name is a literal of its own because the escape \xaa would otherwise swallow the hex digit
// 'd' after it. The map header and the name take 1 + 11 bytes, the pair of offset 0 and length 9
// takes 11 more, so the table begins at byte 23. Other tests cut the sheet at 12 and 23 and depend
// on this layout. Both numbers of the pair use the five-byte form d2, though they would fit in one
// byte.
const std::string smallestSheet =
    "\x81\xaa"
    "dummytable" +
    Bytes({0x92, 0xd2, 0, 0, 0, 0, 0xd2, 0, 0, 0, 9}) + Bytes({0x91, 0x81, 0xa5}) + "Dummy\x05";

TEST(SheetTest, SmallestSheetIsWrittenAndReadByteForByte) {
    std::string written = DatabaseBuilder(RowResolver()).Append(MakeRows<TabuloDummyTable>({5})).Build();
    EXPECT_EQ(written, smallestSheet);
    EXPECT_EQ(written.size(), 32u);

    auto database = Load(smallestSheet);
    EXPECT_THAT(KeysOf(database->TabuloDummyTableTable().All()), ElementsAre(5));
    // Adding up the rows of every type also shows that tables which the sheet does not name are
    // there and empty: the sum is the single dummy row.
    int rows = 0;
    ForEachRowType([&]<class Row>() { rows += database->Get<Row>()->Count(); });
    EXPECT_EQ(rows, 1);
}

TEST(SheetTest, EmptySheetHasTenEmptyTables) {
    EXPECT_EQ(DatabaseBuilder(RowResolver()).Build(), "\x80");
    auto database = Load("\x80");
    ForEachRowType([&]<class Row>() { EXPECT_EQ(database->Get<Row>()->Count(), 0) << Row::tableName; });
}

TEST(SheetTest, IntegersTakeTheirShortestForm) {
    // The values sit at the limits where the form changes. Numbers from 0 on use the unsigned
    // forms, so 128 is cc 80 and 300, which is 0x012c, is cd 01 2c. Negative ones down to -32 fit
    // in a single byte; -33 needs d0 and -129 needs d1.
    struct Case {
        std::int32_t value;
        std::string bytes;
    } cases[] = {{0, Bytes({0})},
                 {127, Bytes({0x7f})},
                 {128, Bytes({0xcc, 0x80})},
                 {300, Bytes({0xcd, 1, 0x2c})},
                 {65536, Bytes({0xce, 0, 1, 0, 0})},
                 {-1, Bytes({0xff})},
                 {-32, Bytes({0xe0})},
                 {-33, Bytes({0xd0, 0xdf})},
                 {-129, Bytes({0xd1, 0xff, 0x7f})},
                 {-32769, Bytes({0xd2, 0xff, 0xff, 0x7f, 0xff})},
                 {INT32_MIN, Bytes({0xd2, 0x80, 0, 0, 0})}};
    for (const Case& each : cases) {
        EXPECT_EQ(Packed([&](auto& writer) { writer.WriteInteger(each.value); }), each.bytes) << each.value;
        EXPECT_EQ(MessagePackReader(each.bytes).ReadInteger(), each.value);
    }
    // The reader also takes the 64-bit forms, signed and unsigned, as long as the value itself
    // fits: both spell 300 in eight bytes.
    EXPECT_EQ(MessagePackReader(Bytes({0xd3, 0, 0, 0, 0, 0, 0, 1, 0x2c})).ReadInteger(), 300);
    EXPECT_EQ(MessagePackReader(Bytes({0xcf, 0, 0, 0, 0, 0, 0, 1, 0x2c})).ReadInteger(), 300);
}

TEST(SheetTest, TextsAndListsGrowTheirHeaders) {
    auto start = [](std::size_t size) {
        return Packed([&](auto& writer) { writer.WriteText(std::string(size, 'a')); });
    };
    // Up to 31 bytes the length is part of the first byte, 0xa0 + 31 = 0xbf. From 32 on a separate
    // length of one, two or four bytes follows d9, da or db.
    EXPECT_THAT(start(31), testing::StartsWith(Bytes({0xbf, 'a'})));
    EXPECT_THAT(start(32), testing::StartsWith(Bytes({0xd9, 32, 'a'})));
    EXPECT_THAT(start(256), testing::StartsWith(Bytes({0xda, 1, 0, 'a'})));
    EXPECT_THAT(start(65536), testing::StartsWith(Bytes({0xdb, 0, 1, 0, 0, 'a'})));
    // Lengths on both sides of each limit, and the empty text, have to survive the way back.
    for (std::size_t size : {0, 31, 32, 255, 256, 65535, 65536})
        EXPECT_EQ(MessagePackReader(start(size)).ReadText().size(), size);

    // Rows of many columns begin with a longer header.
    auto firstBytes = []<class Row>(const Row& row) {
        return Packed([&](auto& writer) { Serialize(writer, row, {RowResolver()}); }).substr(0, 3);
    };
    // A map of up to 15 entries has its count in the first byte, a larger one has de and two
    // bytes. MStructure with 15 columns is the last that fits, 0x80 + 15 = 0x8f, and the start of
    // its first column name follows at once.
    EXPECT_EQ(firstBytes(MTrain()), Bytes({0xde, 0, 22}));
    EXPECT_EQ(firstBytes(MTrainSeries()), Bytes({0xde, 0, 19}));
    EXPECT_EQ(firstBytes(MStructure()), Bytes({0x8f, 0xab, 'S'}));
}

TEST(SheetTest, TablesFrom64BytesOnArePacked) {
    // Gives back the table's bytes without the 23 bytes before them. That cut holds for every key
    // list, because offset and length are written at a fixed width. The sheet is loaded on the
    // way, so the packed form is proved readable too.
    auto table = [](std::initializer_list<std::int32_t> keys) {
        std::string sheet = DatabaseBuilder(RowResolver()).Append(MakeRows<TabuloDummyTable>(keys)).Build();
        EXPECT_EQ(Load(sheet)->TabuloDummyTableTable().Count(), int(keys.size()));
        return sheet.substr(23);
    };
    // A row takes 7 bytes for its map header and column name, plus the key: 1 byte up to 127, 2 up
    // to 255, 3 for 256. Here that is 1 + 2 * 8 + 4 * 9 + 10 = 63, one short of the limit.
    std::string plain = table({1, 2, 128, 129, 130, 131, 256});
    EXPECT_EQ(plain.size(), 63u);
    EXPECT_EQ(plain[0], '\x97');

    // With 132 in place of 2 a key grows by one byte and the table reaches 64, so it becomes a
    // single extension of type 99. Its payload begins with the unpacked length, as d2 and four
    // bytes, and the packed block follows.
    std::string packed = table({1, 128, 129, 130, 131, 132, 256});
    MessagePackReader reader(packed);
    MessagePackReader::Extension extension = reader.ReadExtension();
    EXPECT_EQ(extension.type, 99);
    EXPECT_EQ(extension.payload.substr(0, 5), Bytes({0xd2, 0, 0, 0, 64}));
    EXPECT_TRUE(reader.IsAtEnd());

    // An appended table without rows is still written, as an empty list.
    EXPECT_EQ(table({}), "\x90");
}

/// Packs each part on its own.
std::string InBlocks(std::initializer_list<std::string> parts, int claimedMore = 0) {
    // The result is a list: first an extension of type 98 with the unpacked lengths, then the
    // blocks in the same order. `claimedMore` is added to each length, to make the lengths
    // disagree with the blocks.
    MessagePackWriter lengths, blocks;
    for (const std::string& part : parts) {
        lengths.WriteInteger(std::int32_t(part.size()) + claimedMore);
        // Few letters stand in a block as they are.
        std::string block = char(part.size() << 4) + part;
        // The upper half of a block's first byte counts the letters that follow, so a part of 5
        // bytes begins with 0x50. This works for parts of up to 14 bytes, as 15 would call for
        // further length bytes.
        blocks.WriteRaw(Bytes({0xc4, int(block.size())}) + block);
    }
    MessagePackWriter writer;
    writer.WriteArrayHeader(parts.size() + 1);
    writer.WriteExtension(98, lengths.Bytes());
    writer.WriteRaw(blocks.Bytes());
    return writer.Bytes();
}

TEST(SheetTest, TablesInSeveralBlocksAreRead) {
    // The cut after 4 bytes falls inside the column name "Dummy". The blocks therefore have to be
    // joined before the rows can be read.
    std::string table = smallestSheet.substr(23);
    std::string blocks = InBlocks({table.substr(0, 4), table.substr(4)});
    EXPECT_EQ(Load(SheetWith("dummytable", blocks))->TabuloDummyTableTable().All()[0].Dummy, 5);
    EXPECT_THROW(Load(SheetWith("dummytable", InBlocks({table.substr(0, 4), table.substr(4)}, 1))),
                 Engine::FormatError);
}

/// A table of one row, whose entries are written by hand.
template <class Row>
std::string TableWith(int entries, const std::function<void(MessagePackWriter&)>& write) {
    // `entries` goes into the map header as it is, so the callback has to write exactly that many
    // pairs of name and value.
    return SheetWith(Row::tableName, Packed([&](MessagePackWriter& writer) {
                         writer.WriteArrayHeader(1);
                         writer.WriteMapHeader(std::size_t(entries));
                         write(writer);
                     }));
}

TEST(SheetTest, RowsAreReadWhateverTheirColumns) {
    // Another order, a column twice, and one that is unknown.
    std::string sheet = TableWith<MLayoutBase>(5, [](MessagePackWriter& writer) {
        // The last value of a repeated column wins, so 7 replaces 3.
        writer.WriteText("Priority");
        writer.WriteInteger(3);
        writer.WriteText("Later");
        // The unknown column holds nested maps, a list, a nil and both kinds of floating point
        // number. The reader has to step over the whole value to find the next name; a wrong
        // length would spoil all columns behind it.
        writer.WriteRaw(
            Bytes({0x82, 1, 0x92, 0xc0, 0x81, 0xa1, 'x', 0xca, 0, 0, 0, 0, 2, 0xcb, 0, 0, 0, 0, 0, 0, 0, 0}));
        writer.WriteText("Name_ja");
        writer.WriteText("みどりの谷");
        writer.WriteText("LayoutBaseId");
        writer.WriteInteger(300);
        writer.WriteText("Priority");
        writer.WriteInteger(7);
    });
    MLayoutBase base = Load(sheet)->MLayoutBaseTable().FindByLayoutBaseId(300);
    EXPECT_EQ(base.Priority, 7);
    EXPECT_EQ(base.Name_ja, "みどりの谷");
    EXPECT_TRUE(base.Name_en.IsAbsent());

    // A missing column is absent, whatever a new row begins with.
    EXPECT_EQ(MTrainSeries().IntMaxSpeed(), 80);
    // The 120 in the sheet does not come back. The loaded row answers 60 because its MaxSpeed is
    // absent, while a new row answers 80.
    std::string series = TableWith<MTrainSeries>(1, [](MessagePackWriter& writer) {
        writer.WriteText("IntMaxSpeed");
        writer.WriteInteger(120);
    });
    MTrainSeries loaded = Load(series)->MTrainSeriesTable().All()[0];
    EXPECT_TRUE(loaded.MaxSpeed.IsAbsent());
    EXPECT_EQ(loaded.IntMaxSpeed(), 60);
}

TEST(SheetTest, WhateverIsWrongIsRefused) {
    // A table of one row with one column, whose value may be any bytes at all.
    auto withValue = [](std::string_view table, const char* column, std::string value) {
        return SheetWith(
            table, Bytes({0x91, 0x81}) + Packed([&](auto& writer) { writer.WriteText(column); }) + value);
    };
    std::string header = smallestSheet.substr(0, 12);
    // The valid counterpart to the block cases below: 7 bytes of type 99, an unpacked length of 1,
    // then 0x10 for one plain letter and 0x90, the empty list. It has to load, or the refusals
    // would prove nothing about the byte that each case changes.
    std::string packed = SheetWith("MTrain", Bytes({0xc7, 7, 99, 0xd2, 0, 0, 0, 1}) + Bytes({0x10, 0x90}));
    ASSERT_EQ(Load(packed)->MTrainTable().Count(), 0);

    // Each sheet must end in a FormatError, also where a count is absurd: the list of 0x7fffffff
    // rows has one byte behind it. Numbers are refused by their form as well as their size, so a
    // float is no integer even when it is 0.
    struct Case {
        const char* name;
        std::string sheet;
    } cases[] = {
        {"nothing", ""},
        {"a header that is nil", "\xc0"},
        {"a header that is a list", "\x90"},
        {"a place that is nil", header + "\xc0"},
        {"a place of three numbers", header + Bytes({0x93, 0, 0, 0})},
        {"a place that is a text", header + Bytes({0x92, 0xa0, 0})},
        {"a header that breaks off", smallestSheet.substr(0, 20)},
        {"a table that is nil", SheetWith("MTrain", "\xc0")},
        {"a row that is nil", SheetWith("MTrain", Bytes({0x91, 0xc0}))},
        {"more rows than bytes", SheetWith("MTrain", Bytes({0xdd, 0x7f, 0xff, 0xff, 0xff, 0x80}))},
        {"an integer of 2^31", withValue("dummytable", "Dummy", Bytes({0xce, 0x80, 0, 0, 0}))},
        {"an integer of 2^63", withValue("dummytable", "Dummy", Bytes({0xcf, 0x80, 0, 0, 0, 0, 0, 0, 0}))},
        {"a number with a fraction", withValue("dummytable", "Dummy", Bytes({0xca, 0, 0, 0, 0}))},
        {"a text that is a number", withValue("MTrain", "Name_ja", Bytes({1}))},
        {"a flag that is a number", withValue("MTutorial", "Tips", Bytes({1}))},
        {"a column without a name", SheetWith("MTrain", Bytes({0x91, 0x81, 1, 1}))},
        {"a block that says too much",
         SheetWith("MTrain", Bytes({0xc7, 7, 99, 0xd2, 0, 0, 0, 2, 0x10, 0x90}))},
        {"a block that says too little",
         SheetWith("MTrain", Bytes({0xc7, 7, 99, 0xd2, 0, 0, 0, 0, 0x10, 0x90}))},
        {"a block that cannot hold it",
         SheetWith("MTrain", Bytes({0xc7, 7, 99, 0xd2, 0x7f, 0, 0, 0, 0x10, 0x90}))},
        {"a block with something behind",
         SheetWith("MTrain", Bytes({0xc7, 8, 99, 0xd2, 0, 0, 0, 1, 0x10, 0x90, 0}))},
    };
    for (const Case& each : cases) EXPECT_THROW(Load(each.sheet), Engine::FormatError) << each.name;
}

TEST(SheetTest, TablesOutsideOfTheSheetAreRefused) {
    // Writes offset and length in their short form, which makes this header 15 bytes long instead
    // of 23. That (0, 9) still finds the table shows that offsets count from the end of the
    // header.
    auto placed = [](std::int32_t offset, std::int32_t length) {
        MessagePackWriter writer;
        writer.WriteMapHeader(1);
        writer.WriteText("dummytable");
        writer.WriteArrayHeader(2);
        writer.WriteInteger(offset);
        writer.WriteInteger(length);
        writer.WriteRaw(smallestSheet.substr(23));
        return writer.Bytes();
    };
    EXPECT_EQ(Load(placed(0, 9))->TabuloDummyTableTable().Count(), 1);
    // Nine bytes follow the header. (10, 0) is refused though it asks for nothing, as it begins
    // behind the end, and the last pair would overflow if its sum were taken in 32 bits.
    for (auto [offset, length] :
         {std::pair(0, 10), {1, 9}, {10, 0}, {-1, 9}, {0, -1}, {INT32_MAX, INT32_MAX}})
        EXPECT_THROW(Load(placed(offset, length)), Engine::ArgumentOutOfRangeError)
            << offset << ", " << length;
}

TEST(SheetTest, RowsComeBackAsTheyWere) {
    // The rows are given as 11, 10 and are expected back in key order. An empty text and an absent
    // one must stay different, hence Name_ja against Name_en.
    auto trains = RowArray<MTrain>{MakeRow<MTrain>(11,
                                                   [](MTrain& train) {
                                                       train.Name_ja = "";
                                                       train.Symbol_en = "Middle";
                                                       train.SellPrice = -70000;
                                                   }),
                                   MakeRow<MTrain>(10)};
    auto tutorials = RowArray<MTutorial>{MakeRow<MTutorial>("Tip", [](MTutorial& tip) { tip.Tips = true; })};
    std::string sheet = DatabaseBuilder(RowResolver()).Append(trains).Append(tutorials).Build();

    for (bool internString : {true, false}) {
        auto database = Load(sheet, internString);
        EXPECT_THAT(KeysOf(database->MTrainTable().All()), ElementsAre(10, 11));
        const MTrain& train = database->MTrainTable().FindByTrainId(11);
        EXPECT_EQ(train.Name_ja, "");
        EXPECT_TRUE(train.Name_en.IsAbsent());
        EXPECT_EQ(train.Symbol_en, "Middle");
        EXPECT_EQ(train.SellPrice, -70000);
        EXPECT_TRUE(database->MTutorialTable().FindByKey("Tip").Tips);
        // Equal texts are one in memory.
        const char* again =
            Load(sheet, internString)->MTrainTable().FindByTrainId(11).Symbol_en.View().data();
        // Two separate loads share a text only if interning is on; without it the test makes no
        // claim about the addresses.
        if (internString) EXPECT_EQ(train.Symbol_en.View().data(), again);

        // Written again, all ten tables are there.
        std::string whole = database->ToDatabaseBuilder(RowResolver()).Build();
        EXPECT_EQ(whole[0], '\x8a');
        EXPECT_EQ(Load(whole)->ToDatabaseBuilder(RowResolver()).Build(), whole);
        EXPECT_EQ(Load(whole)->MTrainTable().FindByTrainId(11).SellPrice, -70000);
    }
}

TEST(SheetTest, BuilderTakesEachTableOnce) {
    DatabaseBuilder builder(RowResolver());
    // A null array is passed over and does not count as appended, so the real rows can follow.
    // Once the table is there, even a null array is refused, as the end of this test shows.
    builder.Append<MTrain>(nullptr)
        .Append(MakeRows<MTrain>({3, 1, 2}))
        .Append(MakeRows<MTutorial>({"B", "a", "A"}));
    std::string sheet = builder.Build();
    EXPECT_THAT(KeysOf(Load(sheet)->MTrainTable().All()), ElementsAre(1, 2, 3));
    EXPECT_THAT(KeysOf(Load(sheet)->MTutorialTable().All()), ElementsAre("A", "B", "a"));
    try {
        builder.Append<MTrain>(nullptr);
        FAIL();
    } catch (const Engine::InvalidOperationError& error) {
        EXPECT_STREQ(error.what(), "TableName is already appended in builder. TableName: MTrain Type:MTrain");
    }
    // A refused Append leaves the builder as it was, and Build can be repeated with the same
    // result.
    EXPECT_EQ(builder.Build(), sheet);
    std::ostringstream stream;
    builder.WriteToStream(stream);
    EXPECT_EQ(stream.str(), sheet);
}

TEST(SheetTest, EachResolverServesItsOwnTypes) {
    const ResolverPointer& tables = Resolvers::TabuloResolver::Instance();
    const ResolverPointer& rows = Resolvers::GeneratedResolver::Instance();
    // The two resolvers divide the work: one knows arrays of rows, the other single rows, and
    // neither answers for the other's types. A type they don't know gives a null formatter; the
    // error comes from SerializerOptions.
    ForEachRowType([&]<class Row>() {
        EXPECT_TRUE(tables->GetFormatter<RowArray<Row>>());
        EXPECT_FALSE(tables->GetFormatter<Row>());
        EXPECT_TRUE(rows->GetFormatter<Row>());
        EXPECT_FALSE(rows->GetFormatter<RowArray<Row>>());
    });
    EXPECT_FALSE(tables->GetFormatter<RowText>() || tables->GetFormatter<std::vector<MTrain>>());
    EXPECT_EQ(RowResolver()->GetFormatter<MTrain>(), rows->GetFormatter<MTrain>());
    EXPECT_THROW(SerializerOptions().GetFormatter<MTrain>(), Engine::InvalidOperationError);
}

}  // namespace
}  // namespace MasterData
