#include "engine/base/Demangle.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace Engine {

std::string Demangle(const char* name) {
    std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr),
                                                         std::free);
    return readable ? readable.get() : name;
}

}  // namespace Engine
