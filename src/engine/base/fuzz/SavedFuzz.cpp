/*
 * Reads arbitrary bytes as the JSON of a Record and checks that whatever the record then holds
 * survives being written, read and written again. The types are there to exercise the rules for
 * member values: numbers, an enumeration, text, lists, a fixed array, owned objects of a derived
 * class and a record inside a record. A FormatError from the first read is an accepted outcome,
 * and the check runs on the partly filled record all the same.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Saved.h"

namespace Engine {
namespace {

enum class Kind : std::uint8_t { One = 1, Two = 2 };

struct Shape {
    Color paint;
    Bounds box;
    // Makes Shape polymorphic, so the pointers in Record::shapes can hold a Ring and delete it
    // properly.
    virtual ~Shape() = default;
    static const Type<Shape> type;
};
const Type<Shape> Shape::type{"Shape", {{"paint", &Shape::paint}, {"box", &Shape::box}}};

struct Ring : Shape {
    std::array<std::int16_t, 2> sizes{};
    static const Type<Ring> type;
};
const Type<Ring> Ring::type{"Ring", Shape::type, {{"sizes", &Ring::sizes}}};

struct Record {
    bool flag = false;
    std::int64_t ticks = 0;
    std::uint8_t small = 0;
    float speed = 0;
    double factor = 0;
    std::string text;
    Kind kind = Kind::One;
    Vector3 place;
    std::vector<std::string> names;
    std::vector<std::unique_ptr<Shape>> shapes;
    std::shared_ptr<Record> inner;
    static const Type<Record> type;
};
const Type<Record> Record::type{"Record",
                                {{"flag", &Record::flag},
                                 {"ticks", &Record::ticks},
                                 {"small", &Record::small},
                                 {"speed", &Record::speed},
                                 {"factor", &Record::factor},
                                 {"text", &Record::text},
                                 {"kind", &Record::kind},
                                 {"place", &Record::place},
                                 {"names", &Record::names},
                                 {"shapes", &Record::shapes},
                                 {"inner", &Record::inner}}};

}  // namespace
}  // namespace Engine

/// Whatever a damaged save leaves of a record can be saved and read again.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    using namespace Engine;
    Log::Listener quiet([](const Log::Entry&) {});
    Record record;
    try {
        FromJsonOverwrite({bytes, size}, record);
    } catch (const FormatError&) {
    }
    std::string text = ToJson(record);
    // Texts are compared, so Record needs no equality. This stands outside the try block: a
    // refusal to read its own output ends the run just as a difference does.
    if (ToJson(*FromJson<Record>(text)) != text) __builtin_trap();
    return 0;
}
