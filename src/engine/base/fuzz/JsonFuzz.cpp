#include "engine/base/Data.h"
#include "engine/base/Errors.h"

/// What can be read can be written, and is then the same.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    using namespace Engine;
    try {
        std::string text = WriteJson(ReadJson({bytes, size}, "F.json"));
        if (WriteJson(ReadJson(text)) != text) __builtin_trap();
    } catch (const FormatError& error) {
        if (!std::string_view(error.what()).starts_with("F.json:")) __builtin_trap();
    }
    return 0;
}
