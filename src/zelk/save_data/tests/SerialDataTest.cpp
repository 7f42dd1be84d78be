/*
 * Records a struct frame by frame into a memory stream and plays it back into a struct laid out
 * differently. StartWrite puts a JSON header into the stream that gives each recorded key an
 * index; each Write then appends the changed fields as index byte and value, closed by 0xFF.
 * StartRead matches the header's keys to the reader's own, so the stream must be rewound first,
 * and each Read then takes one frame.
 */
#include "zelk/save_data/values/SerialData.h"

#include <gmock/gmock.h>

#include <limits>

#include "engine/base/Errors.h"
#include "engine/math/Vector.h"

namespace Zelk {
namespace {

struct Wheel {
    float x = 0;
    static inline const std::vector<SerialField<Wheel>> serial{{"x", &Wheel::x}};
};

struct Vehicle {
    int a = 0;
};
struct Train : Vehicle {
    float b = 0;
    bool isLit = false;
    std::array<int, 4> arr{};
    Wheel p;
    Vector2 place;
    int doors[2] = {};
    // &Train::a has the type int Vehicle::*, so the list covers a member of a base class too. The
    // numbers in braces are half-open ranges: {1, 3} records arr[1] and arr[2]. isLit is listed
    // but gets no key in the header.
    static inline const std::vector<SerialField<Train>> serial{{"a", &Train::a},
                                                               {"b", &Train::b},
                                                               {"isLit", &Train::isLit},
                                                               {"arr", &Train::arr, {1, 3}},
                                                               {"p", &Train::p},
                                                               {"place", &Train::place},
                                                               {"doors", &Train::doors, {0, 2}}};
};

/// A later program.
struct NewTrain {
    Vector2 place;
    Wheel p;
    // Train records no arr[0] and no doors[2], which StartRead accepts; arr[0] then stays 0.
    std::array<int, 3> arr{};
    float b = 0;
    int a = 0;
    int doors[3] = {};
    static inline const std::vector<SerialField<NewTrain>> serial{
        {"place", &NewTrain::place}, {"doors", &NewTrain::doors, {0, 3}},
        {"p", &NewTrain::p},         {"arr", &NewTrain::arr, {0, 3}},
        {"b", &NewTrain::b},         {"a", &NewTrain::a}};
};

TEST(SerialDataTest, RecordsChanges) {
    auto file = std::make_shared<MemoryStream>();
    SerialData<Train> recorder;
    recorder.StartWrite(file);
    const std::string header =
        R"({"version":0,"items":[{"index":0,"key":"a"},{"index":1,"key":"b"},{"index":2,"key":"arr[1]"},)"
        R"({"index":3,"key":"arr[2]"},{"index":4,"key":"p.x"},{"index":5,"key":"place"},)"
        R"({"index":6,"key":"doors[0]"},{"index":7,"key":"doors[1]"}]})";
    EXPECT_EQ(file->View().substr(4), header);

    Train train;
    std::vector<std::string> snapshots;
    auto record = [&] {
        std::size_t start = file->View().size();
        recorder.Value = train;
        recorder.Write();
        snapshots.emplace_back(file->View().substr(start));
    };
    record();
    train.b = 1.5f;
    record();
    // A change this small counts as none, so the frame is just the end byte.
    train.place = {1e-6f, 0};
    record();
    train.a = 7;
    train.isLit = true;
    train.arr = {1, 2, 3, 4};
    train.p.x = 2;
    train.place = {1, 2};
    train.doors[1] = 9;
    record();
    // The explicit length 6 keeps the zero bytes, at which a plain literal would end. The last
    // frame has 35 bytes: five each for a, arr[1], arr[2], p.x and doors[1], nine for place with
    // its two floats, one for the end.
    EXPECT_THAT(snapshots, testing::ElementsAre("\xFF", std::string("\1\0\0\xC0\x3F\xFF", 6), "\xFF",
                                                testing::SizeIs(5 + 5 + 5 + 5 + 9 + 5 + 1)));

    SerialData<NewTrain> player;
    file->SetPosition(0);
    player.StartRead(file);
    for (int i = 0; i < 2; i++) player.Read();
    EXPECT_EQ(player.Value.b, 1.5f);
    for (int i = 0; i < 2; i++) player.Read();
    EXPECT_EQ(player.Value.a, 7);
    EXPECT_EQ(player.Value.arr, (std::array{0, 2, 3}));
    EXPECT_EQ(player.Value.p.x, 2);
    EXPECT_EQ(player.Value.place, Vector2(1, 2));
    EXPECT_THROW(player.Read(), EndOfStreamError);
    file->SetPosition(0);
    // Wheel has only the key x. A recorded key must exist in the reader, while the reader may have
    // more keys than the recording.
    EXPECT_THROW(SerialData<Wheel>().StartRead(file), KeyNotFoundError);
    EXPECT_THROW(BinaryReaderAndWriter::Register(typeid(int), nullptr), ArgumentError);
    EXPECT_THAT([] { BinaryReaderAndWriter().Accept(typeid(Vector3), nullptr, nullptr); },
                testing::ThrowsMessage<ArgumentError>("Nothing ValueUpdater : Engine::Vector3"));
}

enum class Gear : std::uint8_t { First, Second };
struct Lorry {
    Gear gear = Gear::First;
    static inline const std::vector<SerialField<Lorry>> serial{{"gear", &Lorry::gear}};
};

TEST(SerialDataTest, RecordsTypesThatAreRegisteredLater) {
    // When bw is null the value is read without its mark, which must have been consumed before
    // this runs. The registration is static and is not undone at the end of the test.
    BinaryReaderAndWriter::Register(typeid(Gear), [](BinaryReaderAndWriter& brw, void* current, const void*) {
        Gear& gear = *static_cast<Gear*>(current);
        if (!brw.bw) return gear = brw.Read<Gear>(), true;
        brw.Write(brw.mark);
        brw.Write(gear);
        return true;
    });
    auto file = std::make_shared<MemoryStream>();
    SerialData<Lorry> recorder, player;
    recorder.StartWrite(file);
    recorder.Value.gear = Gear::Second;
    recorder.Write();
    file->SetPosition(0);
    player.StartRead(file);
    player.Read();
    EXPECT_EQ(player.Value.gear, Gear::Second);
}

}  // namespace
}  // namespace Zelk
