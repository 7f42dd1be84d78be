/*
 * Hands each input of libFuzzer to CheckPolygon, and prints a fault before trapping.
 */
#include "zelk/geometry/fuzz/CheckPolygon.h"

#include <cstdio>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const char* fault = Zelk::CheckPolygon(data, size);
    if (!fault) return 0;
    std::puts(fault);
    __builtin_trap();
}
