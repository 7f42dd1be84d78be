/*
 * Runs CheckCut on each input of libFuzzer with a quiet log, sweeps objects afterwards, and traps
 * on a fault.
 */
#include <cstdio>

#include "engine/base/Log.h"
#include "zelk/geometry/fuzz/CheckCut.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Engine::Log::Listener quiet([](const Engine::Log::Entry&) {});
    const char* fault = Zelk::CheckCut(data, size);
    Engine::SweepObjects();
    if (!fault) return 0;
    std::puts(fault);
    __builtin_trap();
}
