/*
 * Feeds arbitrary bytes to the JSON reader under libFuzzer and traps when writing and reading
 * again changes the text. Each input is parsed as a plain value first and, if that is not refused,
 * as a Record. A FormatError counts as a refusal; any other exception gets out and ends the run.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/json_datamap/json/Json.h"
#include "zelk/json_datamap/json/JsonBuilder.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {
namespace {

// Mixes plain members, lists, a dictionary and a pointer, and holds further Records, so that an
// input can nest them.
struct Record {
    static const Type<Record> type;
    bool flag = false;
    std::int64_t ticks = 0;
    float speed = 0;
    std::string text;
    std::vector<Record> inner;
    std::vector<double> numbers;
    SerializableDictionary<int, std::string> signs;
    std::shared_ptr<Record> next;
};
const Type<Record> Record::type{"Record",
                                {{"flag", &Record::flag},
                                 {"ticks", &Record::ticks},
                                 {"speed", &Record::speed},
                                 {"text", &Record::text},
                                 {"inner", &Record::inner},
                                 {"numbers", &Record::numbers},
                                 {"signs", &Record::signs},
                                 {"next", &Record::next}}};

/// What is written once more stays the same.
template <class T>
void CheckText(const T& value, auto parse) {
    // The first writing is not compared, as it may still differ in form. The second is kept, and
    // the third must equal it.
    std::string text = JsonBuilder().Build(parse(JsonBuilder().Build(value).RawData())).ToString();
    if (JsonBuilder().Build(parse(text)).RawData() != text) __builtin_trap();
}

}  // namespace
}  // namespace Zelk

/// Any text is either read or refused, as a value and as a described object; what was read can be written.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    using namespace Zelk;
    Log::Listener quiet([](const Log::Entry&) {});
    std::string_view text(bytes, size);
    try {
        CheckText(Json::Parse(text), [](std::string_view written) { return Json::Parse(written); });
    } catch (const FormatError&) {
        return 0;
    }
    auto parseRecord = [](std::string_view written) { return Json::Parse<Record>(written); };
    Record usual;
    // Reading over an object that already holds something takes another way than making a new one.
    // Its result is not compared: it only has to end normally or with a FormatError.
    usual.numbers = {1};
    try {
        CheckText(parseRecord(text), parseRecord);
        Json::Parse(text, usual);
    } catch (const FormatError&) {
    }
    return 0;
}
