/*
 * Records twenty values of a small type once, then plays a damaged copy of that recording for each
 * input. Errors are an accepted end; any other exception leaves the function and is reported.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/save_data/fuzz/Damage.h"
#include "zelk/save_data/values/SerialData.h"

namespace Zelk {
namespace {

struct Train {
    int place = 0;
    float speed = 0;
    std::array<int, 8> doors{};
    static inline const std::vector<SerialField<Train>> serial{
        {"place", &Train::place}, {"speed", &Train::speed}, {"doors", &Train::doors, {0, 8}}};
};

std::string Record() {
    auto file = std::make_shared<MemoryStream>();
    SerialData<Train> recorder;
    recorder.StartWrite(file);
    for (int i = 0; i < 20; i++) {
        // Each place comes twice in a row, so the recording has values that stay as well as values
        // that change.
        recorder.Value.place = i / 2;
        recorder.Value.speed = float(i) / 3;
        recorder.Value.doors = {i, 0, i % 3};
        recorder.Write();
    }
    return std::string(file->View());
}

}  // namespace
}  // namespace Zelk

/// A damaged recording plays as something until it ends or throws.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* input, std::size_t size) {
    using namespace Zelk;
    static const std::string whole = Record();
    Log::Listener quiet([](const Log::Entry&) {});
    SerialData<Train> player;
    try {
        player.StartRead(std::make_shared<MemoryStream>(ByteRange(Damage(whole, input, size))));
        // Nothing here tests for the end, so even an undamaged recording leaves the loop by an
        // exception.
        for (;;) player.Read();
    } catch (const Error&) {
    }
    return 0;
}
