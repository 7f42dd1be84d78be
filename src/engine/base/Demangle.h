#pragma once

#include <string>

namespace Engine {

/// A name as it stands in the sources, from what the compiler has made of it: the name() of a type, or that
/// of a function in a call stack. For messages about what has no description.
std::string Demangle(const char* name);

}  // namespace Engine
