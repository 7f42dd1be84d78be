#include "engine/base/Data.h"
#include "engine/base/Errors.h"

/// Any text is either read or refused with its place.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    try {
        Engine::ReadYaml({bytes, size}, "F.yaml");
    } catch (const Engine::FormatError& error) {
        if (!std::string_view(error.what()).starts_with("F.yaml:")) __builtin_trap();
    }
    return 0;
}
